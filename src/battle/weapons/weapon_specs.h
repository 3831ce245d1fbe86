#pragma once

#include "battle/state/hero_loadout.h"

#include <string_view>

/// From weapon models and owned weapons to the numbers of a battle.
namespace lumivex {

struct BattleState;
struct WeaponMechSpec;

/// A slot for a weapon model, with its base magazine loaded. An empty name takes the weapon's short title.
WeaponSlotDef CreateSlotFromSpec(std::string_view displayName, std::string_view modelId);
/// The same with given mechanics; the model id is taken as it is.
WeaponSlotDef CreateSlotFromMechanics(std::string_view displayName, std::string_view modelId,
                                      const WeaponMechSpec& mechanics);
/// What class selection puts into a slot: the weapon equipped there, else the class's default.
WeaponSlotDef CreateClassSlot(int occupation, int slotIdx);

struct WeaponDamageStatRange {
    int Min = 0, Nominal = 0, Max = 0;
};
/// The band in which a slot's hits fall, without temporary bonuses. The index is clamped.
WeaponDamageStatRange GetWeaponDamageStatRange(const BattleState& state, int slotIdx);

} // namespace lumivex
