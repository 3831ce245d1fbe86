#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <array>
#include <string_view>

namespace eng {
class Random;
}

namespace lumivex {

class Arsenal;

/// One attribute that a weapon can get.
struct WeaponFusionAttrDef {
    int Id;
    std::string_view Name;
    std::string_view IconPath;
    std::string_view Format; ///< of its value
    float MinValue, MaxValue;
};
inline constexpr int kFusionAttributes = 9;
extern const std::array<WeaponFusionAttrDef, kFusionAttributes> AllWeaponFusionAttrs;
/// Empty for a type outside the table.
std::string FormatFusionValue(int attrType, float value);

// The cost of one fusion.
inline constexpr int FusionGpCost = 4000;
inline constexpr int FusionNeedSteel = 15, FusionNeedComposite = 15, FusionNeedAbrasive = 10;
inline constexpr int FusionNeedLock = 7; ///< to keep the attribute

struct FusionOutcome : Outcome {
    int AttrType = -1;
    float Value = 0;
};
struct DecomposeOutcome : Outcome {
    int Steel = 0, Composite = 0;
};

/// Buys workshop materials, gives weapons an attribute, and decomposes weapons.
class WeaponWorkshop {
public:
    WeaponWorkshop(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal, eng::Random& chance)
        : _player(player), _changes(changes), _arsenal(arsenal), _random(chance) {}

    /// "luck", "translation", "lock" or "abrasive".
    Outcome TryBuyWorkshopMaterial(std::string_view materialKey);
    /// With the lock, a weapon that has an attribute keeps it, and its value never falls. The overrides force
    /// the attribute and the value.
    FusionOutcome TryFuseWeaponAttribute(std::string_view targetInstanceId, bool usePropertyLock,
                                         int attrOverride = -1, float valueOverride = 0);
    DecomposeOutcome TryDecomposeWeapon(std::string_view instanceId);

private:
    float RollValue(const OwnedWeaponInstance& weapon, const WeaponFusionAttrDef& attribute, bool locked);

    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
    eng::Random& _random;
};

} // namespace lumivex
