#pragma once

#include "engine/text.h"

#include <memory>
#include <string>
#include <string_view>

namespace lumivex {

class ItemGrades;
class JsonValue;
class ShopCatalog;
struct ShopItemRecord;
class WingCatalog;

/// A weapon's combat parameters.
struct WeaponMechSpec {
    std::string ClassName;
    float Damage = 220; ///< per pellet
    float FireRate = 5; ///< shots per second
    int Magazine = 30;  ///< 99 for melee weapons
    int ShootBulletCount = 1;
    float ReloadSeconds = 1.5f;
    float CritChance = 0.06f;
    float CritMultiplier = 2;
    float SpreadDeg = 1;
    float SplashRadius = 0; ///< 0 for none
    float Range = 120;
};

/// Parses an object of "weapon_mechanics.json"; an empty class name is taken from it.
WeaponMechSpec ParseWeaponSpec(std::string_view clsName, const JsonValue& wd);
int GetMaxOriginalPcBaseDamageForSubtype(int subType);
int GetEventChestPlus5BaseDamageForSubtype(int subType);
/// The folders ending "_62" and "_88".
bool IsEventChestPlus5Weapon(std::string_view weaponResOrFolder);

/// The mechanics of every weapon: configured, taken from the shop's tooltips, or derived from class and
/// grade.
class WeaponMechanics {
public:
    /// Several keys may share one record, so a change is visible through all of them. Live rules make such
    /// changes.
    using Table = eng::OrderedMap<std::shared_ptr<WeaponMechSpec>>;

    WeaponMechanics(const ShopCatalog& shop, const ItemGrades& grades, WingCatalog& wings)
        : _shop(shop), _grades(grades), _wings(wings) {}

    Table WeaponClassMechanics; ///< by class name
    Table WeaponItemMechanics;  ///< by weapon id and by folder token

    /// Loads "weapon_mechanics.json", then the tooltips of "shop_config.json", which also supply the battle
    /// force of wings, then the built-in defaults. A broken file is logged and only its own data is lost.
    void LoadWeaponMechanics();

    void SeedCanonicalStarterWeaponSpecs();
    /// Also enforces the damage values.
    void SeedExtraPlayableWeaponSpecs();
    void EnforceAuthenticPcAndEventChestWeaponDamages();

    /// Returns the stored record itself; never null.
    std::shared_ptr<WeaponMechSpec> ResolveWeaponMech(std::string_view weaponIdOrModelId) const;

private:
    void LoadFromMechanicsFile();
    void LoadFromTooltips();
    void AddFromTooltip(const JsonValue& item);
    std::shared_ptr<WeaponMechSpec> GeneratedSpec(const std::string& key, const ShopItemRecord& item) const;

    const ShopCatalog& _shop;
    const ItemGrades& _grades;
    WingCatalog& _wings;
};

} // namespace lumivex
