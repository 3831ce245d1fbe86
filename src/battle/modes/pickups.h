#pragma once

#include "engine/object.h"

#include <span>
#include <string>
#include <vector>

namespace lumivex {

struct BattleState;
class EffectsFacade;
class HeroBuffs;
class WeaponsFacade;

enum class SupplyKind { Medkit = 0, Ammo = 1, Shield = 2, Haste = 3, Damage = 4, Tactical = 5 };

/// A supply box on the map. It is used up by whoever takes it.
struct BattleSupplyPickup {
    SupplyKind Kind = SupplyKind::Medkit;
    std::string Label;
    eng::Ref<eng::Object> Go;
    eng::Ref<eng::Object> IconBillboardTr; ///< may be none
    glm::vec3 BasePos{0};
    bool BoostsDamage = false; ///< beside what its kind does
};

/// Supply boxes: the hero collects every kind by walking up to it, bots take medkits and shield cores. Only
/// an outbreak drops some.
class Pickups {
public:
    Pickups(BattleState& state, EffectsFacade& effects, HeroBuffs& buffs, WeaponsFacade& weapons)
        : _state(state), _effects(effects), _buffs(buffs), _weapons(weapons) {}

    /// Replaces the list by one box of each kind, spread over the walkable floor. No mode of the game does.
    void SpawnMapSupplyItems();
    void UpdateMapSupplyItems(float dt);

    void Add(BattleSupplyPickup pickup) { _supplyPickups.push_back(std::move(pickup)); }
    std::span<const BattleSupplyPickup> All() const { return _supplyPickups; }
    std::span<BattleSupplyPickup> All() { return _supplyPickups; }
    void ResetForMatch() { _supplyPickups.clear(); }

private:
    std::vector<glm::vec3> ChoosePoints() const;
    void Place(SupplyKind kind, int number, const glm::vec3& point);
    bool TryPlayerPickup(const BattleSupplyPickup& pickup);
    void ApplyToPlayer(SupplyKind kind);
    bool TryBotPickup(const BattleSupplyPickup& pickup);

    BattleState& _state;
    EffectsFacade& _effects;
    HeroBuffs& _buffs;
    WeaponsFacade& _weapons;
    std::vector<BattleSupplyPickup> _supplyPickups;
};

} // namespace lumivex
