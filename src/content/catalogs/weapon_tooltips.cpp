/*
 * Turns the shop items' tooltips into combat numbers at load time. LoadFromTooltips walks the
 * items of the shop's categories and hands them one by one to AddFromTooltip, which either records
 * a wing's battle force in the wing catalog or builds a weapon's mechanics. The two helpers before
 * it derive fire rate and reload time by weapon class, with fallbacks for values that the tooltip
 * lacks.
 */
#include "content/catalogs/item_names.h"
#include "content/catalogs/json_values.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/catalogs/wing_catalog.h"
#include "content/configuration.h"
#include "content/weapon_class.h"
#include "engine/space.h"

/// The numbers that the shop's tooltips show, turned into mechanics.
namespace lumivex {

namespace {

float Within(float value, float low, float high) { return eng::clampLow(value, low, high); }

// A fire speed above 0.04 is taken as seconds per shot and wins over the class: 0.1 gives 10
// shots, which AddFromTooltip then limits to 9.5. Otherwise bows, rpgs and grenades derive their
// pause from the cooldown, and other classes get 5.
float ShotsPerSecond(std::string_view className, float fireSpeed, float coolDown) {
    if (fireSpeed > 0.04f) return 1 / fireSpeed;
    if (className == weapon_class::kBow) {
        const float pause = coolDown > 0.1f ? coolDown : 1.1f;
        return pause < 0.75f ? 1.3333334f : 1 / std::min(pause, 1.45f);
    }
    if (className == weapon_class::kRpg || className == weapon_class::kGrenade)
        return 1 / (coolDown > 0.1f ? Within(coolDown * 0.65f, 1.15f, 2.4f) : 1.75f);
    return 5;
}

float ReloadSeconds(std::string_view className, float coolDown) {
    struct Rule {
        std::string_view className;
        float factor, minimum, maximum, missing;
    };
    constexpr Rule kRules[] = {
        {"grenade", 1, 4.6f, 5.2f, 4.8f},
        {"bow", 1, 1.08f, 1.48f, 1.18f},
        {"crossbow", 0.88f, 1.25f, 1.85f, 1.48f},
        {"rpg", 0.95f, 2.2f, 2.75f, 2.28f},
        {"sniperrifle", 0.95f, 2.25f, 2.75f, 2.35f},
        {"machinegun", 0.95f, 2.45f, 3.15f, 2.6f},
        {"shotgun", 0.95f, 2.45f, 3.15f, 2.6f},
        {"grenadelauncher", 0.95f, 2.45f, 3.15f, 2.6f},
        {"sprayer", 0.95f, 2.45f, 3.15f, 2.6f},
        {"", 0.9f, 1.62f, 2.1f, 1.75f},
    };
    for (const Rule& rule : kRules) {
        // A rule without a class name fits every class, so it has to stay behind the named ones. A
        // cooldown of 2 gives a crossbow 2 * 0.88 = 1.76 seconds; one of 0.1 or less counts as
        // missing.
        if (!rule.className.empty() && rule.className != className) continue;
        return coolDown > 0.1f ? Within(coolDown * rule.factor, rule.minimum, rule.maximum) : rule.missing;
    }
    return 1.75f;
}

} // namespace

void WeaponMechanics::LoadFromTooltips() {
    const JsonValue root = PdeMiniJson::Deserialize(TryReadConfigText("shop_config.json").value_or(""));
    for (const auto& category : root["shop"]["categories"].Members()) {
        for (const JsonValue& item : category.Value["items"].Items()) AddFromTooltip(item);
    }
}

void WeaponMechanics::AddFromTooltip(const JsonValue& item) {
    const std::string id = eng::lower(eng::trim(item["resource"].Text()));
    const JsonValue& tip = item["tip"];
    if (id.empty() || !tip.IsObject()) return;
    const int type = RoundedOr(GetFlt(item, "type", 0), 0);
    const int subtype = RoundedOr(GetFlt(item, "subtype", 0), 0);

    // Wings leave here, before the weapon checks. Their force later sets the strength with which
    // ResolveWingFlightSpec tunes the flight.
    if (Contains(id, "wing") && !id.starts_with("piece_")) {
        const int force = RoundedOr(GetTipFirstNumber(tip, "battleForce", 0), 0);
        const std::string token = ExtractWingToken(id);
        if (force >= 1 && !token.empty()) _wings.WingTokenBattleForce.set(token, force);
        return;
    }
    const float output = GetTipFirstNumber(tip, "output", 0);
    // The negated comparison also turns away a NaN output.
    if (type != 2 || subtype > 99 || !(output > 1)) return;

    auto spec = std::make_shared<WeaponMechSpec>();
    const std::string className = ResolveCanonicalWeaponClass(id, subtype);
    const bool melee = className == weapon_class::kKnives || className == weapon_class::kShield;
    const float coolDown = GetTipFirstNumber(tip, "coolDown", 0);
    const float distance = GetTipFirstNumber(tip, "distance", 1200);
    const float critDamage = GetTipFirstNumber(tip, "criticalDamage", 2);
    const int pellets = subtype == 4 || className == weapon_class::kShotgun ? 8 : 1;
    const int shotPellets =
        RoundedOr(GetTipFirstNumber(tip, "shootBulletCount", static_cast<float>(pellets)), pellets);
    const int clip = RoundedOr(GetTipFirstNumber(tip, "ammoOneClip", 0), 0);

    spec->ClassName = className;
    spec->Damage = std::max(output, 15.0f);
    spec->FireRate =
        Within(ShotsPerSecond(className, GetTipFirstNumber(tip, "fireSpeed", 0), coolDown), 0.35f, 9.5f);
    spec->Magazine = melee ? 99 : clip < 2 ? 1 : clip;
    spec->ShootBulletCount = shotPellets > 0 ? shotPellets : pellets;
    spec->ReloadSeconds = melee ? 0.95f : ReloadSeconds(className, coolDown);
    spec->CritChance = eng::clamp01(GetTipFirstNumber(tip, "criticalRate", 0.06f));
    // Below 1.1 the multiplier becomes 2, while 1.15 is raised to 1.2.
    spec->CritMultiplier = critDamage < 1.1f ? 2 : std::max(critDamage, 1.2f);
    spec->SpreadDeg = std::max(GetTipFirstNumber(tip, "shootSpread", 0.8f), 0.0f);
    spec->SplashRadius = std::max(GetTipFirstNumber(tip, "damageRadius", 0), 0.0f);
    // Distances above 100 are scaled: 1200 becomes 132 and 500 becomes 55. Smaller ones are used
    // as they are, but at least 14.
    spec->Range = melee            ? 4.2f
                  : distance > 100 ? Within(distance * 0.11f, 14, 140)
                                   : std::max(distance, 14.0f);

    WeaponItemMechanics.set(id, spec);
    // The folder leads to the same spec. Unlike set, add leaves an existing entry alone, so a
    // later weapon of the folder doesn't replace the first.
    const std::string folder = ExtractWeaponFolderToken(id);
    if (!folder.empty()) WeaponItemMechanics.add(folder, spec);
}

} // namespace lumivex
