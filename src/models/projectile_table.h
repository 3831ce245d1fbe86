/*
 * Maps weapon folder names to projectile meshes, as plain data that `ResolveProjectileMeshPath`
 * reads from top to bottom. Because the search stops at the first match, narrow rules must stand
 * above wide ones: "grenadelauncher" comes before "grenade", which is a prefix of it, and the
 * "ba01" rule with substrings comes before the one without. A new rule placed below a wider one
 * would never be reached.
 */
#pragma once

#include <array>
#include <string_view>

namespace lumivex {

/// Projectile meshes by weapon folder name; the first matching rule wins.
struct ProjectileRule {
    // Compared with case against the normalized folder name, so it has to be written in that form.
    std::string_view start;       ///< the name's prefix
    // "grenadelauncher_88" is matched whole, so "grenadelauncher_881" passes it by and is caught
    // by the "grenadelauncher" rule further down.
    bool whole;                   ///< the prefix must be the whole name
    // Both must occur, in any order, and an empty one demands nothing. "ba01armlt_003" has "003"
    // and "armlt" and gets the arrow, whereas "ba01armlt_002" falls to the general "ba01" rule.
    std::string_view part, part2; ///< substrings that the name must contain
    /// Model ids below "mesh/weapon/"; {0} is the folder, {1} its number.
    std::array<std::string_view, 3> models;
    // Used only when the first model is missing, and before the second is tried. It is looked for
    // in the full path, so a fragment that is part of the folder's name would accept every mesh
    // there.
    std::string_view
        fragment; ///< substring of an acceptable mesh in the weapon's own folder; no search if empty
};

// clang-format off
inline constexpr ProjectileRule kProjectileRules[] = {
    {"ichigoz1_rpg", true, {}, {}, {"ichigoz1_rpg/rpgbullet_33", "rpg_01/rpgbullet_01"}, "rpgbullet"},
    {"ichigoz1_grenadelauncher", true, {}, {}, {"grenadelauncherbullet_02/rv1_lod0", "grenadelauncherbullet_01/rv1_lod0"}, "grenadelauncherbullet"},
    {"ichigoz1_grenade", true, {}, {}, {"ichigoz1_grenade/rv1_lod0", "grenade_01/rv1_lod0"}, {}},
    {"grenadelauncher_88", true, {}, {}, {"grenadelauncher_88/mz1_lod0", "grenadelauncherbullet_02/rv1_lod0", "grenadelauncherbullet_01/rv1_lod0"}, "grenadelauncherbullet"},
    {"ichigoz1_bow", true, {}, {}, {"ichigoz1_bow/arrow_39", "bow_01/arrow_01"}, "arrow"},
    {"ichigoz1_crossbow", true, {}, {}, {"ichigoz1_crossbow/crossbowbullet_35", "crossbow_01/crossbowbullet_01"}, "crossbowbullet"},
    {"ichigoz1_sprayer", true, {}, {}, {"ichigoz1_sprayer/sprayerbullet_03", "sprayer_01/sprayerbullet_01"}, "sprayerbullet"},
    {"yumi", false, {}, {}, {"{0}/arrow_01", "bow_01/arrow_01"}, "arrow"},
    {"rpg", false, {}, {}, {"{0}/rpgbullet_{1}", "rpg_01/rpgbullet_01"}, "rpgbullet"},
    {"grenadelauncher", false, {}, {}, {"grenadelauncherbullet_{1}/rv1_lod0", "grenadelauncherbullet_01/rv1_lod0"}, "grenadelauncherbullet"},
    {"grenade", false, {}, {}, {"{0}/rv1_lod0", "grenade_01/rv1_lod0"}, {}},
    {"bow", false, {}, {}, {"{0}/arrow_{1}", "bow_01/arrow_01"}, "arrow"},
    {"crossbow", false, {}, {}, {"{0}/crossbowbullet_{1}", "crossbow_01/crossbowbullet_01"}, "crossbowbullet"},
    {"sprayer", false, {}, {}, {"{0}/sprayerbullet_{1}", "sprayer_01/sprayerbullet_01"}, "sprayerbullet"},
    {"ba01", false, "003", "armlt", {"ba01armlt_003/ba01armlt_arrow_003", "ba01armlt_001/ba01armlt_rpgbullet_001"}, "bullet"},
    {"ba01", false, {}, {}, {"ba01armlt_001/ba01armlt_rpgbullet_001", "rpg_01/rpgbullet_01"}, "bullet"},
    {"ba02", false, "grenade", {}, {"{0}/{0}", "ba02arm_grenade_001/ba02arm_grenade_001"}, "bullet"},
    {"ba02", false, "002", {}, {"ba02armrt_002/ba02armrt_bullet_002", "ba02armrt_001/ba02armrt_bullet_001"}, "bullet"},
    {"ba02", false, {}, {}, {"ba02armrt_001/ba02armrt_bullet_001", "rpg_01/rpgbullet_01"}, "bullet"},
    {"ba03", false, "monster", {}, {"ba03monster_grenade_001/ba03monster_grenade_001", "grenade_01/rv1_lod0"}, "bullet"},
    {"ba03", false, "armhlt", {}, {"ba03armhlt_001/ba03armhlt_arrow_001", "ba03armlt_001/ba03armlt_rpgbullet_001"}, "bullet"},
    {"ba03", false, "armhrt", {}, {"ba03armhrt_001/ba03armhrt_arrow_001", "ba03armlt_001/ba03armlt_rpgbullet_001"}, "bullet"},
    {"ba03", false, {}, {}, {"ba03armlt_001/ba03armlt_rpgbullet_001", "ba03armrt_001/ba03armrt_rpgbullet_001"}, "bullet"},
    {"ba04", false, "armrt", {}, {"ba04armrt_bullet/ba04armrt_bullet", "ba04armlt_001/ba04armlt_rpgbullet_001"}, "bullet"},
    {"ba04", false, {}, {}, {"ba04armlt_001/ba04armlt_rpgbullet_001", "rpg_01/rpgbullet_01"}, "bullet"},
};
// clang-format on

} // namespace lumivex
