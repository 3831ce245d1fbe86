#pragma once

#include "battle/state/hero_loadout.h"
#include "battle/weapons/weapon_shot.h"
#include "content/occupation.h"

#include <algorithm>
#include <optional>
#include <string_view>

/// From weapon models and owned weapons to the numbers of a battle.
namespace lumivex {

struct BattleState;
struct WeaponMechSpec;

inline constexpr int kMinWeaponDamage = 8;
inline constexpr int kMinShotgunPellets = 6;
/// What the HUD shows for weapons without ammunition.
inline constexpr int kMeleeMagazine = 99;

constexpr int ClampWeaponSlot(int slotIdx) { return std::clamp(slotIdx, 0, kBattleWeaponSlots - 1); }

/// A slot for a weapon model, with its base magazine loaded. An empty name takes the weapon's short title.
WeaponSlotDef CreateSlotFromSpec(std::string_view displayName, std::string_view modelId);
/// The same with given mechanics; the model id is taken as it is.
WeaponSlotDef CreateSlotFromMechanics(std::string_view displayName, std::string_view modelId,
                                      const WeaponMechSpec& mechanics);
/// The weapon that a class holds in a slot when it owns none.
WeaponSlotDef CreateDefaultSlot(Occupation occupation, int slotIdx);
/// What class selection puts into a slot: the weapon equipped there, else the class's default.
WeaponSlotDef CreateClassSlot(Occupation occupation, int slotIdx);

/// The stick of an outbreak's last survivors. It takes the place of an owned weapon, whose values the account
/// still has for that slot.
inline constexpr std::string_view kHeroStickId = "stick_sh01";

/// Per bullet, with refit, fusion, rings, gems and skills. None when the slot holds no owned weapon.
std::optional<WeaponDamage> OwnedWeaponDamage(const BattleState& state, int slotIdx);

struct WeaponDamageStatRange {
    int Min = 0, Nominal = 0, Max = 0;
};
/// The band in which a slot's hits fall, without temporary bonuses. The index is clamped.
WeaponDamageStatRange GetWeaponDamageStatRange(const BattleState& state, int slotIdx);

} // namespace lumivex
