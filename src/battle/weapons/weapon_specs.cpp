/*
 * Fills weapon slot records from a model id or an owned weapon, and works out the damage of a slot
 * already in the loadout. Every slot built here ends in CreateSlotFromMechanics, so its floors and
 * caps hold for owned, default and bare models alike. The damage functions read the other way:
 * they prefer the values computed for the owned weapon and fall back to the slot's base damage.
 * Without the content or game-system singleton, plain defaults take over.
 */
#include "battle/weapons/weapon_specs.h"

#include "battle/state/battle_state.h"
#include "battle/state/battle_tables.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "battle/weapons/weapon_shot.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "content/thrown_items.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>

namespace lumivex {

namespace {

// Melee and ordinary guns have only a floor, while bows and explosives have a ceiling too: a rate
// of 2 stays 2 for a gun, but becomes 1.35 for a bow and 1.1 for a launcher.
float FireRateOf(WeaponClass weaponClass, float rate) {
    if (IsMeleeClass(weaponClass)) return std::max(rate, 1.45f);
    if (weaponClass == WeaponClass::Bow) return std::clamp(rate, 0.72f, 1.35f);
    if (weaponClass == WeaponClass::Rpg || weaponClass == WeaponClass::Grenade)
        return std::clamp(rate, 0.45f, 1.1f);
    return std::max(rate, 0.45f);
}

// Weapons that are neither explosive nor bows keep their radius unchanged. A grenade model can
// raise it to a minimum of its own.
float SplashRadiusOf(WeaponClass weaponClass, std::string_view modelId, float radius) {
    if (!IsExplosiveClass(weaponClass) && weaponClass != WeaponClass::Bow) return radius;
    const float own =
        weaponClass == WeaponClass::Grenade ? ThrownItemOf(eng::lower(modelId)).MinWeaponRadius : 0;
    return std::max(UsableSplashRadius(radius), own);
}

} // namespace

WeaponSlotDef CreateSlotFromSpec(std::string_view displayName, std::string_view modelId) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    // The class name given here decides only for an empty model id, since a model id takes
    // precedence in the classification.
    if (!content)
        return CreateSlotFromMechanics(displayName, modelId, {.ClassName = std::string(weapon_class::kSmg)});
    const std::string verified = content->Models().ResolveVerifiedWeaponMeshPath(modelId, -1);
    return CreateSlotFromMechanics(displayName, verified, *content->Weapons().ResolveWeaponMech(verified));
}

WeaponSlotDef CreateSlotFromMechanics(std::string_view displayName, std::string_view modelId,
                                      const WeaponMechSpec& mechanics) {
    const WeaponClass weaponClass =
        ClassifyWeapon(modelId.empty() ? mechanics.ClassName : modelId, ResolveWeaponSubTypeFromId(modelId));
    const int magazine = IsMeleeClass(weaponClass) ? kMeleeMagazine : mechanics.Magazine;
    // A multiplier under 1.8 becomes 2, not 1.8, and the upper limit is 3: 1.5 gives 2, 1.9 stays,
    // 4 gives 3. Damage is rounded before its floor applies, so 5.2 ends as 8.
    return {
        .DisplayName = displayName.empty() ? ShortWeaponTitle(modelId) : std::string(displayName),
        .ModelId = std::string(modelId),
        .WeaponClass = weaponClass,
        .KillIconPath = std::string(ResolveKillWeaponIcon(modelId)),
        .BaseDamage = std::max(eng::roundEven(mechanics.Damage), kMinWeaponDamage),
        .FireRate = FireRateOf(weaponClass, mechanics.FireRate),
        .BaseMagSize = magazine,
        .ShootBulletCount = weaponClass == WeaponClass::Shotgun
                                ? std::max(mechanics.ShootBulletCount, kMinShotgunPellets)
                                : 1,
        .CurrentAmmo = magazine,
        .ReloadSeconds = mechanics.ReloadSeconds,
        .CritChance = mechanics.CritChance,
        .CritMultiplier = mechanics.CritMultiplier < 1.8f ? 2 : std::min(mechanics.CritMultiplier, 3.0f),
        .SpreadDeg = mechanics.SpreadDeg,
        .SplashRadius = SplashRadiusOf(weaponClass, modelId, mechanics.SplashRadius),
        .Range = mechanics.Range,
    };
}

// The index is clamped, so -1 gives the default of slot 0. The empty name makes the slot take the
// short title.
WeaponSlotDef CreateDefaultSlot(Occupation occupation, int slotIdx) {
    return CreateSlotFromSpec({}, ClassBotWeapons[occupation][ClampWeaponSlot(slotIdx)]);
}

WeaponSlotDef CreateClassSlot(Occupation occupation, int slotIdx) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const WeaponRef weapon =
        systems ? systems->Weapons().GetEquippedWeaponInstance(occupation, slotIdx) : nullptr;
    return weapon ? CreateSlotFromSpec(weapon->DisplayName, weapon->Resource)
                  : CreateDefaultSlot(occupation, slotIdx);
}

// The index isn't clamped here and must already be a valid slot; GetWeaponDamageStatRange clamps
// before it calls.
std::optional<WeaponDamage> OwnedWeaponDamage(const BattleState& state, int slotIdx) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const WeaponRef weapon =
        systems ? systems->Weapons().GetEquippedWeaponInstance(state.Setup->SelectedOccupation, slotIdx)
                : nullptr;
    const WeaponSlotDef& slot = state.Loadout->WeaponSlots[slotIdx];
    // Past this line the game systems exist, because a weapon can only have come from them.
    if (!weapon || slot.ModelId == kHeroStickId) return std::nullopt;
    const WeaponStats stats = systems->Stats().ComputeWeaponExactStatDamageAndCrit(*weapon, slot.WeaponClass);
    return WeaponDamage{stats.PerBulletDamage, stats.CritChance, stats.CritMultiplier};
}

WeaponDamageStatRange GetWeaponDamageStatRange(const BattleState& state, int slotIdx) {
    slotIdx = ClampWeaponSlot(slotIdx);
    const std::optional<WeaponDamage> owned = OwnedWeaponDamage(state, slotIdx);
    // The floor applies only to the slot's own damage; the computed value of an owned weapon is
    // taken as it is.
    const int nominal =
        owned ? owned->Nominal : std::max(state.Loadout->WeaponSlots[slotIdx].BaseDamage, kMinWeaponDamage);
    const DamageBand band = ComputeWeaponDamageVarianceBand(nominal);
    return {.Min = band.Min, .Nominal = nominal, .Max = band.Max};
}

} // namespace lumivex
