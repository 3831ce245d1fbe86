/*
 * Supplies fixed combat values for a set of weapons and a damage limit for each of the 16
 * subtypes. A row enters the weapon table only when its folder has no record yet, and the limits
 * are applied after that. Only "stick_sh01" exceeds its limit, with 1345 against 616, and the
 * limiting step skips it. Rows hold final values: unlike configured ones, their reload and fire
 * rate are not adjusted by class.
 */
#pragma once

#include <string_view>

namespace lumivex {

/// Default mechanics of starter and signature weapons, used when the configuration has none.
struct WeaponMechRow {
    // `folder` is the lookup key and must equal the lowercase folder token. `className` is stored
    // unchanged.
    std::string_view folder, className;
    // Damage counts for one bullet: "shotgun_01" deals 56 * 8 = 448 when all pellets hit.
    float damage, fireRate;
    int magazine, bulletCount;
    // `critChance` is a fraction, so 0.06 means 6%.
    float reloadSeconds, critChance, spreadDeg, splashRadius, range;
};
// Values are positional, so a field added in the middle shifts those after it in each row. Row
// order is free, but a second row for the same folder would be skipped.
inline constexpr WeaponMechRow kWeaponMechRows[] = {
    {"smg_01", "smg", 180, 5, 35, 1, 1.75f, 0.06f, 0.48f, 0, 132},
    {"shotgun_01", "shotgun", 56, 2, 6, 8, 2.55f, 0.03f, 1.75f, 0, 55},
    {"bow_01", "bow", 395, 0.92f, 1, 1, 1.18f, 0.05f, 0, 5, 95},
    {"machinegun_01", "machinegun", 132, 6.25f, 100, 1, 2.65f, 0.04f, 1.25f, 0, 132},
    {"rpg_01", "rpg", 620, 0.62f, 1, 1, 2.28f, 0.08f, 0, 5, 110},
    {"shield_01", "shield", 330, 1.45f, 99, 1, 0.95f, 0.09f, 0, 0, 4.2f},
    {"sniperrifle_01", "sniperrifle", 600, 1.54f, 10, 1, 2.35f, 0.15f, 0.09f, 0, 132},
    {"pistol_01", "pistol", 198, 3.85f, 12, 1, 1.68f, 0.04f, 0.65f, 0, 120},
    {"knives_01", "knives", 390, 1.55f, 99, 1, 0.95f, 0.1f, 0, 0, 4.2f},
    {"grenadelauncher_01", "grenadelauncher", 420, 1.67f, 5, 1, 2.6f, 0.1f, 0, 5, 85},
    {"sprayer_01", "sprayer", 156, 5.55f, 50, 1, 2.58f, 0.05f, 36, 0, 16.5f},
    {"crossbow_01", "crossbow", 370, 2.22f, 22, 1, 1.48f, 0.1f, 0, 0, 115},
    {"grenade_01", "grenade", 640, 0.75f, 1, 1, 4.8f, 0.03f, 0, 5, 60},
    {"grenade_52", "grenade", 920, 0.8f, 1, 1, 5, 0.05f, 0, 5.5f, 65},
    {"grenade_91", "grenade", 650, 0.8f, 1, 1, 5, 0.05f, 0, 5, 65},
    {"grenade_92", "grenade", 550, 0.8f, 1, 1, 5, 0.05f, 0, 5, 65},
    {"grenade_93", "grenade", 680, 0.8f, 1, 1, 5, 0.05f, 0, 5, 65},
    {"stick_sh01", "knives", 1345, 1.45f, 99, 1, 0.95f, 0.14f, 0, 0, 4.4f},
    {"smg_51", "smg", 267, 6.25f, 35, 1, 1.82f, 0.09f, 0.44f, 0, 135},
    {"machinegun_51", "machinegun", 208, 6.8f, 130, 1, 2.75f, 0.07f, 1.1f, 0, 135},
    {"sniperrifle_51", "sniperrifle", 1010, 1.35f, 6, 1, 2.42f, 0.22f, 0.06f, 0, 145},
    {"grenadelauncher_51", "grenadelauncher", 642, 1.65f, 6, 1, 2.68f, 0.12f, 0, 5, 90},
};

/// The damage cap for ordinary weapons of each subtype, starting at subtype 1.
inline constexpr int kDamageCaps[] = {384, 1010, 283,  113, 365, 616, 384, 384,
                                      384, 920,  1105, 676, 567, 745, 291, 650};

} // namespace lumivex
