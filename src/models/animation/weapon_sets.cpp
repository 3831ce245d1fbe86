/*
 * Maps a weapon's id or mesh path to the folder of its clips and the name of its skeleton, tells
 * from a set's name how the hands hold it, and builds clip paths. A model name is lowered,
 * stripped of its mesh ending and cut down to its folder, then sought in the table of shared sets,
 * next in the archives. For clips, words in the name decide last. Clips and skeletons are resolved
 * separately and can differ for one model.
 */
#include "models/animation/weapon_sets.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "models/animation/name_rules.h"
#include "models/animation/weapon_skeleton_table.h"

#include <fmt/format.h>

namespace lumivex {

namespace {

// Turns the table around into a map from model to set, built once on the first call. The result
// points into that static map, so callers may keep it; it is null for a model that is not in the
// table.
const std::string* AuthoritativeSet(std::string_view key) {
    static const eng::OrderedMap<std::string> map = [] {
        eng::OrderedMap<std::string> all;
        for (const WeaponSkeletonGroup& group : kPcAuthoritativeWeaponSkeletonMap) {
            for (const std::string& model : eng::split(group.Models, ' ')) all.set(model, group.Set);
        }
        return all;
    }();
    return map.find(key);
}

std::string NormalModelName(std::string_view modelIdOrPath) {
    std::string name = eng::lower(NormalArchivePath(modelIdOrPath));
    // Strips one ending at most, since the loop stops after the first that fits.
    for (const std::string_view ending : {".mesh.cache", ".mesh"}) {
        if (!name.ends_with(ending)) continue;
        name.resize(name.size() - ending.size());
        break;
    }
    return name;
}

/// "smg_02" of "mesh/weapon/smg_02/rv1_lod0", else the whole name.
std::string ModelKey(const std::string& normalName) {
    // A path needs at least three parts to be cut: "mesh/weapon/smg_02" gives "smg_02", but
    // "weapon/smg_02" stays whole and so finds nothing in the table.
    const std::vector<std::string> parts = eng::split(normalName, '/');
    return parts.size() >= 3 ? parts[2] : normalName;
}

// Null as long as there is no data manager; callers must test it before asking for entries.
const ArchiveStore* Archives() {
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content ? &content->Archives() : nullptr;
}

} // namespace

// Tries the shared set, then the model's own folder, then the words in its name. An empty name and
// one without a known word both end at "smg_01".
std::string ResolveWeaponAnimFolder(std::string_view weaponModelId) {
    const std::string name = NormalModelName(weaponModelId);
    if (name.empty()) return "smg_01";
    std::string key = ModelKey(name);
    const ArchiveStore* archives = Archives();
    // Dereferences the archives unchecked, so each use below stands behind a null test.
    const auto hasClip = [&](std::string_view set, std::string_view clip) {
        return archives->HasPdeEntry(WeaponClipPath(set, clip));
    };
    const std::string* shared = AuthoritativeSet(key);
    // Without archives the table is taken at its word. With them the shared set must have its idle
    // clip, else the search goes on with the model's own folder.
    if (shared && (!archives || hasClip(*shared, "stdidle"))) return *shared;
    if (archives) {
        // One of these clips is enough to accept the folder; clips it lacks are left to the
        // caller.
        for (const char* clip : {"stdidle", "stdshoot", "stdshoot1", "stdreload", "stdchange"}) {
            if (hasClip(key, clip)) return key;
        }
        if (HasAny(name, {"saw"}) && hasClip("knives_08", "stdidle")) return "knives_08";
    }
    // Words that contain another stand before it: "crossbow" before "bow", "grenadelauncher"
    // before "grenade", "knives_sh" before "knive". Keep that order when adding a family, or the
    // shorter word would claim its models.
    return std::string(FirstMatch(name,
                                  {{"machinegun", "machinegun_01"},
                                   {"sniper", "sniperrifle_01"},
                                   {"shotgun", "shotgun_01"},
                                   {"pistol", "pistol_01"},
                                   {"grenadelauncher", "grenadelauncher_01"},
                                   {"rpg", "rpg_01"},
                                   {"shield", "shield_01"},
                                   {"sprayer", "sprayer_01"},
                                   {"crossbow", "crossbow_03"},
                                   {"knives_sh", "knives_sh03"},
                                   {"saw", "knives_08"},
                                   {"knive", "knives_01"},
                                   {"katana", "knives_01"},
                                   {"wakizashi", "knives_01"},
                                   {"stick", "knives_01"},
                                   {"bow", "bow_01"},
                                   {"yumi", "bow_01"},
                                   {"grenade", "grenade_01"}},
                                  "smg_01"));
}

// Sets listed in kOwnBase are their own base, and the rest go by family. So "knives_47" stays as
// it is, "knives_sh02" gives "knives_sh03", "knives_sh06" gives "knives_sh05" and "knives_12"
// gives "knives_01".
std::string_view ResolveWeaponFamily8WayFallback(std::string_view weaponAnimSet) {
    const std::string set = eng::lower(weaponAnimSet);
    static constexpr std::string_view kOwnBase[] = {"knives_sh01", "knives_sh03", "knives_sh04",
                                                    "knives_47",   "stick_sh01",  "grenade_52"};
    for (const std::string_view own : kOwnBase) {
        // Returns the constant and not the local string, whose memory ends with this call.
        if (set == own) return own;
    }
    if (set == "knives_sh02") return "knives_sh03";
    return FirstMatch(set,
                      {{"crossbow", "crossbow_03"},
                       {"bow", "bow_01"},
                       {"sniper", "sniperrifle_01"},
                       {"pistol", "pistol_01"},
                       {"shield", "shield_01"},
                       {"knives_sh", "knives_sh05"},
                       {"knive", "knives_01"},
                       {"stick", "knives_01"},
                       {"rpg", "rpg_01"},
                       {"grenadelauncher", "grenadelauncher_01"},
                       {"grenade", "grenade_01"},
                       {"sprayer", "sprayer_01"},
                       {"shotgun", "shotgun_01"},
                       {"machinegun", "machinegun_01"}},
                      "smg_01");
}

// Uses the same table as the clips, but some sets borrow the skeleton of another: bow_88 plays the
// clips of bow_09 on the skeleton of bow_08.
std::string ResolveAuthoritativeWeaponSkeletonKey(std::string_view folderOrModelId) {
    const std::string name = NormalModelName(folderOrModelId);
    if (name.empty()) return "smg_01";
    std::string key = ModelKey(name);
    if (const std::string* shared = AuthoritativeSet(key)) {
        if (*shared == "bow_09") return "bow_08";
        if (*shared == "rpg_08") return "rpg_09";
        return *shared;
    }
    if (key.starts_with("crossbow")) return "crossbow_03";
    const ArchiveStore* archives = Archives();
    // The search starts at the second character, so the family before the mark is never empty.
    const std::size_t mark = key.find('_', 1);
    if (mark == std::string::npos || !archives) return key;
    const std::string base = key.substr(0, mark) + "_01";
    const auto has = [&](const std::string& skeleton) {
        return archives->HasPdeEntry("skeleton/" + skeleton + ".skel.cache");
    };
    // The base replaces the key only if the key has no skeleton and the base has one: "smg_77"
    // then becomes "smg_01". If both are missing, the key is returned unchanged.
    return !has(key) && has(base) ? base : key;
}

// Compares the start of the name, which keeps "crossbow_03" out although it contains "bow".
bool IsLeftHandPrimaryWeaponSet(std::string_view animSet) {
    return eng::startsWithCaseless(animSet, "bow") || eng::startsWithCaseless(animSet, "machinegun_08") ||
           eng::startsWithCaseless(animSet, "machinegun_09");
}

bool IsTwoHandedForegripWeaponSet(std::string_view animSet) {
    // Left-handed sets must be ruled out first, since "machinegun_08" would otherwise pass by the
    // word "machinegun" below.
    if (animSet.empty() || IsLeftHandPrimaryWeaponSet(animSet)) return false;
    const std::string set = eng::lower(animSet);
    if (HasAny(set, {"pistol", "knive", "katana", "wakizashi", "shield", "stick", "luoihai"})) return false;
    return HasAny(
        set, {"smg", "shotgun", "machinegun", "sniper", "rpg", "grenadelauncher", "crossbow", "sprayer"});
}

bool IsTwoHandedAnyWeaponSet(std::string_view animSet) {
    return IsLeftHandPrimaryWeaponSet(animSet) || IsTwoHandedForegripWeaponSet(animSet);
}

std::string WeaponClipPath(std::string_view weaponAnimSet, std::string_view clipShortName) {
    return fmt::format("animation/character/thirdperson/male/{}/{}.anim.cache", weaponAnimSet, clipShortName);
}
std::string ChibiClipPath(std::string_view name) {
    return fmt::format("animation/character/lx_chibi/{}.anim.cache", name);
}
std::string AvatarClipPath(std::string_view name) {
    return fmt::format("animation/character/avatar/{}.anim.cache", name);
}
std::string GestureClipPath(std::string_view name) {
    return fmt::format("animation/character/gesture/{}.anim.cache", name);
}

} // namespace lumivex
