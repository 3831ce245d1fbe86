#pragma once

#include "engine/object.h"

#include <string_view>

namespace lumivex {

struct BattleState;
struct WeaponSlotDef;
class EffectsFacade;
class Scope;

/// The bow of a hero who has none in a slot.
inline constexpr std::string_view kDefaultBowModel = "mesh/weapon/bow_01/rv1_lod0";

/// The weapon model that the local hero holds: the active slot's own, or one that a skill shows for a moment.
class HeroHands {
public:
    HeroHands(BattleState& state, EffectsFacade& effects, Scope& sights)
        : _state(state), _effects(effects), _sights(sights) {}

    /// True in a battle whose hero has a hand socket.
    bool CanHoldWeapon() const;
    /// Replaces whatever is in the hands by the active slot's model, with its refit level and its clips.
    void MountActiveWeapon();

    /// Nothing happens while a bow is in the hands.
    void EquipTempBowForRainSkillIfNeeded();
    /// The key is a weapon folder such as "grenade_92".
    void EquipTempGrenadeForThrowIfNeeded(std::string_view grenadeKey);
    /// Puts the slot's own model back after a temporary bow or grenade.
    void RestoreTempBowIfNeeded();
    void RestoreTempSpurtWeaponIfNeeded();

    /// Rocket launchers, bows and crossbows show their round only while it is loaded.
    void SyncEquippedWeaponChamberMeshVisibility(const WeaponSlotDef& slot);

private:
    void Mount(std::string_view modelId, int refitLevel);
    void ShowTemporaryModel(std::string_view modelId, float seconds);

    BattleState& _state;
    EffectsFacade& _effects;
    Scope& _sights;
    eng::Ref<eng::Object> _chamberMesh;
    int _chamberMeshMuzzleId = 0; ///< every mounted model has a muzzle tip of its own
};

} // namespace lumivex
