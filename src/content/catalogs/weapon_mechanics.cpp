/*
 * Builds the table of weapon combat values and looks them up by id, folder or class. Configured
 * items and shop tooltips are loaded first; the built-in rows and the records derived from a class
 * base and a grade then only fill gaps. Damage limits come last so that they cover records from
 * all these sources. Lookups fall back from folder to file name to class and hand out the stored
 * records, so callers share them.
 */
#include "content/catalogs/weapon_mechanics.h"

#include "content/catalogs/item_grades.h"
#include "content/catalogs/json_values.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics_table.h"
#include "content/catalogs/wing_catalog.h"
#include "content/configuration.h"
#include "content/weapon_class.h"
#include "engine/log.h"
#include "engine/space.h"

#include <iterator>

namespace lumivex {

namespace {

float Within(float value, float low, float high) { return eng::clampLow(value, low, high); }

/// Below 2 there is one shot.
int MagazineOf(int shots) { return shots < 2 ? 1 : shots; }

// Classes not named here, such as pistols and knives, use the last line. For "smg" a reload of 1
// gives 1.72 seconds, while 1.5 gives 2.58 and is held to 2.05.
float ReloadOfConfiguration(std::string_view className, float reload) {
    if (className == weapon_class::kGrenade) return Within(reload * 2, 4.6f, 5.2f);
    if (className == weapon_class::kRpg) return Within(reload * 1.24f, 2.2f, 2.75f);
    if (className == weapon_class::kSniperRifle) return Within(reload * 1.56f, 2.25f, 2.75f);
    if (className == weapon_class::kShotgun || className == weapon_class::kMachineGun ||
        className == weapon_class::kGrenadeLauncher || className == weapon_class::kSprayer)
        return Within(reload * 1.36f, 2.45f, 3.15f);
    if (className == weapon_class::kBow || className == weapon_class::kCrossbow)
        return Within(reload * 1.25f, 1.08f, 1.48f);
    return Within(reload * 1.72f, 1.62f, 2.05f);
}

struct GradeBonus {
    // `damage` multiplies the base value; `crit` is added to the chance.
    float damage, crit;
};
// Grades below 3 change nothing, and grades above 5 count as 5.
GradeBonus BonusOf(int grade) {
    if (grade == 3) return {1.09f, 0.01f};
    if (grade == 4) return {1.18f, 0.025f};
    if (grade >= 5) return {1.28f, 0.04f};
    return {1, 0};
}

/// Tests by class keyword, the longer ones before those they contain.
constexpr std::string_view kClassWords[] = {
    "grenadelauncher", "sniperrifle", "machinegun", "crossbow", "shotgun", "sprayer", "knives",
    "pistol",          "shield",      "grenade",    "bow",      "rpg",     "smg"};

} // namespace

WeaponMechSpec ParseWeaponSpec(std::string_view clsName, const JsonValue& wd) {
    WeaponMechSpec spec;
    // A class name passed in wins over "cls". It is trimmed and lowercased because the comparisons
    // below are exact.
    spec.ClassName = eng::lower(eng::trim(clsName.empty() ? GetStr(wd, "cls", "smg") : std::string(clsName)));
    // Limited once here, because both the single-shot fire rates and the class reload are computed
    // from it.
    const float reload = Within(GetFlt(wd, "reload", 1.5f), 0.5f, 4.8f);
    spec.Damage = std::max(GetFlt(wd, "dmg", 220), 15.0f);
    spec.FireRate = std::max(GetFlt(wd, "rate", 5), 0.25f);
    // These shoot once per reload, regardless of any automatic fire rate.
    if (spec.FireRate >= 9.5f) {
        // With a reload of 1.5 the interval is held to 1.3 seconds, which gives about 0.77 shots
        // per second.
        if (spec.ClassName == weapon_class::kBow) spec.FireRate = 1 / Within(reload, 0.88f, 1.3f);
        if (spec.ClassName == weapon_class::kRpg || spec.ClassName == weapon_class::kGrenade)
            spec.FireRate = 1 / Within(reload * 0.95f, 1.35f, 2.35f);
    }
    spec.Magazine = MagazineOf(RoundedOr(GetFlt(wd, "mag", 30), 30));
    // Set by class alone; the configuration has no say in it.
    spec.ShootBulletCount = spec.ClassName == weapon_class::kShotgun ? 8 : 1;
    spec.ReloadSeconds = ReloadOfConfiguration(spec.ClassName, reload);
    spec.CritChance = eng::clamp01(GetFlt(wd, "crit", 0.06f));
    spec.CritMultiplier = std::max(GetFlt(wd, "critDmg", 2), 1.2f);
    spec.SpreadDeg = std::max(GetFlt(wd, "spread", 1), 0.0f);
    spec.SplashRadius = std::max(GetFlt(wd, "splash", 0), 0.0f);
    spec.Range = std::max(GetFlt(wd, "range", 120), 3.0f);
    return spec;
}

int GetMaxOriginalPcBaseDamageForSubtype(int subType) {
    // A subtype without an entry gets the cap of subtype 1, which is 384.
    return kDamageCaps[subType >= 1 && subType <= static_cast<int>(std::size(kDamageCaps)) ? subType - 1 : 0];
}

int GetEventChestPlus5BaseDamageForSubtype(int subType) {
    // For subtype 1, 384 * 1.05 = 403.2 is rounded to 403, so event weapons sit about 5% above the
    // ordinary cap.
    return eng::roundEven(static_cast<float>(GetMaxOriginalPcBaseDamageForSubtype(subType)) * 1.05f);
}

bool IsEventChestPlus5Weapon(std::string_view weaponResOrFolder) {
    if (weaponResOrFolder.empty()) return false;
    const std::string folder = ExtractWeaponFolderToken(weaponResOrFolder);
    return folder.ends_with("_62") || folder.ends_with("_88");
}

// The shop catalog must be filled first, as the last step walks its items. A repeated call starts
// from empty tables, so records handed out earlier are no longer the ones that lookups return.
void WeaponMechanics::LoadWeaponMechanics() {
    WeaponClassMechanics.clear();
    WeaponItemMechanics.clear();
    _wings.WingTokenBattleForce.clear();
    // Each source has its own handler, so a failure here still lets the tooltips and defaults
    // load. Entries stored before the failure stay.
    try {
        LoadFromMechanicsFile();
    } catch (const std::exception& error) {
        eng::logWarning("[Data] Failed to parse weapon_mechanics.json: {}", error.what());
    }
    try {
        LoadFromTooltips();
    } catch (const std::exception& error) {
        eng::logWarning("[Data] Failed to enrich WeaponItemMechanics from shop_config.json: {}",
                        error.what());
    }
    // The starters must come before the shop items, whose derived records copy a class's "_01"
    // entry.
    SeedCanonicalStarterWeaponSpecs();
    SeedExtraPlayableWeaponSpecs();
}

void WeaponMechanics::LoadFromMechanicsFile() {
    const JsonValue root = PdeMiniJson::Deserialize(TryReadConfigText("weapon_mechanics.json").value_or(""));
    for (const auto& [name, weapon] : root["classes"].Members()) {
        if (weapon.IsObject())
            WeaponClassMechanics.set(name, std::make_shared<WeaponMechSpec>(ParseWeaponSpec(name, weapon)));
    }
    for (const auto& [id, weapon] : root["items"].Members()) {
        // Ids containing "wing" are kept out of the weapon table. The key names no class, so the
        // empty argument makes the parser read "cls".
        if (weapon.IsObject() && !Contains(id, "wing"))
            WeaponItemMechanics.set(eng::lower(eng::trim(id)),
                                    std::make_shared<WeaponMechSpec>(ParseWeaponSpec("", weapon)));
    }
}

void WeaponMechanics::SeedCanonicalStarterWeaponSpecs() {
    for (const WeaponMechRow& row : kWeaponMechRows) {
        // An existing record wins as a whole: a row never fills in single fields of it.
        if (WeaponItemMechanics.contains(row.folder)) continue;
        // The rows have no `CritMultiplier`, so it keeps its default of 2.
        WeaponMechSpec spec;
        spec.ClassName = row.className;
        spec.Damage = row.damage;
        spec.FireRate = row.fireRate;
        spec.Magazine = row.magazine;
        spec.ShootBulletCount = row.bulletCount;
        spec.ReloadSeconds = row.reloadSeconds;
        spec.CritChance = row.critChance;
        spec.SpreadDeg = row.spreadDeg;
        spec.SplashRadius = row.splashRadius;
        spec.Range = row.range;
        WeaponItemMechanics.set(row.folder, std::make_shared<WeaponMechSpec>(std::move(spec)));
    }
}

void WeaponMechanics::SeedExtraPlayableWeaponSpecs() {
    for (const ShopItemRecord& item : _shop.ShopItems) {
        if (item.ShopTab != ShopItemKind::Weapon || item.Resource.empty()) continue;
        const std::string id = eng::lower(eng::trim(item.Resource));
        const std::string folder = ExtractWeaponFolderToken(id);
        // The folder's record comes first, so shop items with the same mesh folder share values.
        // The id is tried next, and only then is a record derived.
        std::shared_ptr<WeaponMechSpec> spec = folder.empty() ? nullptr : WeaponItemMechanics.get(folder);
        if (!spec) spec = WeaponItemMechanics.get(id);
        if (!spec) spec = GeneratedSpec(folder.empty() ? id : folder, item);
        WeaponItemMechanics.add(id, spec);
        if (!folder.empty()) WeaponItemMechanics.add(folder, spec);
    }
    // Must follow the loop, since a grade bonus can lift a derived record above its cap.
    EnforceAuthenticPcAndEventChestWeaponDamages();
}

std::shared_ptr<WeaponMechSpec> WeaponMechanics::GeneratedSpec(const std::string& key,
                                                               const ShopItemRecord& item) const {
    const std::string className = ResolveCanonicalWeaponClass(key, item.Subtype);
    // The class's starter is the preferred base, then the class record, then the plain defaults.
    std::shared_ptr<WeaponMechSpec> base = WeaponItemMechanics.get(className + "_01");
    if (!base) base = WeaponClassMechanics.get(className);
    // A copy, so that the bonus does not alter the base and every weapon that shares it.
    auto spec = std::make_shared<WeaponMechSpec>(base ? *base : WeaponMechSpec{});
    if (!base) spec->ClassName = className;
    const GradeBonus bonus = BonusOf(_grades.ResolveItemAuthenticGrade(key, item.Grade));
    // A base damage of 180 at grade 4 gives 212.4, rounded to 212, and a crit chance of 0.06
    // becomes 0.085.
    spec->Damage = static_cast<float>(eng::roundEven(spec->Damage * bonus.damage));
    spec->CritChance = eng::clamp01(spec->CritChance + bonus.crit);
    return spec;
}

void WeaponMechanics::EnforceAuthenticPcAndEventChestWeaponDamages() {
    for (auto& [key, spec] : WeaponItemMechanics) {
        // These keep their own damage: the built-in 1345 would otherwise drop to the knife cap of
        // 616.
        if (eng::containsCaseless(key, "stick_sh")) continue;
        // The subtype is read from the key, not from `ClassName`, so a key without a class keyword
        // is held to 384.
        const int subType = ResolveWeaponSubTypeFromId(key);
        // Event weapons are set to a fixed value, while others are only ever lowered: "smg_62"
        // gets 403 even from 200, and "smg_51" keeps its 267.
        if (IsEventChestPlus5Weapon(key))
            spec->Damage = static_cast<float>(GetEventChestPlus5BaseDamageForSubtype(subType));
        else
            spec->Damage =
                std::min(spec->Damage, static_cast<float>(GetMaxOriginalPcBaseDamageForSubtype(subType)));
    }
}

std::shared_ptr<WeaponMechSpec> WeaponMechanics::ResolveWeaponMech(std::string_view weaponIdOrModelId) const {
    if (!weaponIdOrModelId.empty()) {
        std::string id = eng::lower(weaponIdOrModelId);
        // Must happen before the folder and file name are cut out at forward slashes.
        std::replace(id.begin(), id.end(), '\\', '/');
        const std::string folder = ExtractWeaponFolderToken(id);
        if (auto spec = folder.empty() ? nullptr : WeaponItemMechanics.get(folder)) return spec;
        std::string name(WithoutExtension(FileName(id)));
        // The order matters: "smg_51_1_lod0" loses "_lod0" first, then "_1", and ends as "smg_51".
        DropEnd(name, "_lod0");
        DropEnd(name, "_1");
        if (auto spec = WeaponItemMechanics.get(name)) return spec;
        // These names hold no class word of their own, so the loop below could miss them.
        if (Contains(id, "katana") || Contains(id, "wakizashi")) {
            if (auto spec = WeaponClassMechanics.get("knives")) return spec;
        }
        if (Contains(id, "yumi")) {
            if (auto spec = WeaponClassMechanics.get("bow")) return spec;
        }
        for (const std::string_view word : kClassWords) {
            if (!Contains(id, word)) continue;
            // A word without a record does not end the search: "grenadelauncher_99" can still find
            // "grenade" further on.
            if (auto spec = WeaponClassMechanics.get(word)) return spec;
        }
    }
    if (auto spec = WeaponClassMechanics.get("smg")) return spec;
    // Reached only when there is no "smg" class record. The new one is not stored, so changes to
    // it do not reach later lookups.
    auto spec = std::make_shared<WeaponMechSpec>();
    spec->ClassName = "smg";
    return spec;
}

} // namespace lumivex
