/*
 * Reduces a weapon's id or path to a folder token and derives class, subtype and permitted
 * occupation from the text alone. Subtypes come from the first keyword found anywhere in the name,
 * while `ClassifyWeapon` wants the class name at an end of the token and turns to the subtype only
 * when its name rules fail. Occupation checks go from name to subtype to table row. The state kept
 * between calls is the two dual-wield tables and a name buffer for each thread.
 */
#include "content/catalogs/weapon_classes.h"

#include "content/catalogs/name_parts.h"
#include "content/catalogs/weapon_class_table.h"
#include "content/occupation.h"
#include "content/thrown_items.h"

#include <iterator>

namespace lumivex {

namespace {

// Null outside 1 to 16, so a subtype received from a caller must be tested after the lookup.
const WeaponSubtypeRow* RowOf(int subType) {
    return subType >= 1 && subType <= static_cast<int>(std::size(kWeaponSubtypes))
               ? &kWeaponSubtypes[subType - 1]
               : nullptr;
}

/// The class keyword alone, or at either end of the token.
bool Is(std::string_view token, std::string_view word) {
    if (token == word) return true;
    // Needed before the indexing below: only a longer token has a character next to the word.
    if (token.size() <= word.size()) return false;
    // The underscore keeps "grenadelauncher_01" from counting as "grenade", while "ichigoz1_rpg"
    // still counts as "rpg".
    return (token.starts_with(word) && token[word.size()] == '_') ||
           (token.ends_with(word) && token[token.size() - word.size() - 1] == '_');
}

template <std::size_t N> bool OneOf(std::string_view text, const std::string_view (&words)[N]) {
    return std::find(std::begin(words), std::end(words), text) != std::end(words);
}

} // namespace

eng::OrderedSet DefaultDualWieldSingleMeshKnives;
// An entry here outranks the default set in both directions: false switches off a knife that the
// set contains.
eng::OrderedMap<bool> HotfixDualWieldOverrides;

std::string ExtractWeaponFolderToken(std::string_view weaponIdOrRes) {
    if (eng::blank(weaponIdOrRes)) return "smg_01";
    std::string token = NormalName(weaponIdOrRes);
    DropEnd(token, ".mesh.cache");
    DropEnd(token, ".mesh");
    constexpr std::string_view kRoot = "mesh/weapon/";
    if (token.starts_with(kRoot)) {
        // "mesh/weapon/smg_01/body.mesh" has its next slash at 18 and the root takes 12
        // characters, so 6 are kept: "smg_01". Without another slash the length becomes huge and
        // `substr` stops at the end.
        token = token.substr(kRoot.size(), token.find('/', kRoot.size()) - kRoot.size());
    } else if (const std::size_t slash = token.rfind('/'); slash != std::string::npos) {
        // Outside the weapon root, the directory that holds the file gives the token. A plain id
        // has no slash and stays whole.
        token = FileName(std::string_view(token).substr(0, slash));
    }
    // Short tokens such as "smg_01" are not tested for a suffix.
    if (token.size() >= 11) DropHexSuffix(token);
    return token;
}

int ResolveWeaponSubTypeFromId(std::string_view weaponResOrPath) {
    // Battles call this several times per frame, so the buffer is reused. The keywords are ASCII.
    thread_local std::string name;
    name = weaponResOrPath;
    for (char& letter : name) {
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    }
    // The whole path is searched, not just its folder token, so a keyword in a parent directory or
    // file name counts too.
    for (const WeaponKeyword& keyword : kWeaponKeywords) {
        if (Contains(name, keyword.word)) return keyword.subType;
    }
    // There is no "smg" keyword, so submachine guns and unknown names both end here.
    return 1;
}

std::string_view WeaponSubtypeToClassKey(int subType) {
    const WeaponSubtypeRow* row = RowOf(subType);
    return row ? row->classKey : "smg";
}

WeaponClass ClassifyWeapon(std::string_view weaponResOrFolder, int fallbackSubType) {
    if (!weaponResOrFolder.empty()) {
        std::string t = ExtractWeaponFolderToken(weaponResOrFolder);
        if (t.empty()) t = NormalName(weaponResOrFolder);
        if (Contains(t, "bazooka") || Contains(t, "rocket")) return WeaponClass::Rpg;
        // The submachine gun is what remains, unless the subtype knows better.
        for (int number = kWeaponClassCount - 1; number > 0; --number) {
            const auto weapon = static_cast<WeaponClass>(number);
            if (Is(t, TraitsOf(weapon).Name)) return weapon;
        }
        if (t.starts_with("yumi")) return WeaponClass::Bow;
        if (t.starts_with("sniper_")) return WeaponClass::SniperRifle;
        if (t.starts_with("katana") || t.starts_with("wakizashi") || t.starts_with("stick_"))
            return WeaponClass::Knives;
    }
    // "smg_01" gets here as well, because the loop stops before class 0, so a fallback of 4 makes
    // it a shotgun. A fallback above 16 has no row and gives "smg".
    const std::string_view key = WeaponSubtypeToClassKey(
        fallbackSubType >= 1 ? fallbackSubType : ResolveWeaponSubTypeFromId(weaponResOrFolder));
    return FindWeaponClass(key).value_or(WeaponClass::Smg);
}

std::string ResolveCanonicalWeaponClass(std::string_view weaponResOrFolder, int fallbackSubType) {
    return std::string(TraitsOf(ClassifyWeapon(weaponResOrFolder, fallbackSubType)).Name);
}

std::string_view GetWeaponSubTypeLabel(int subType) {
    const WeaponSubtypeRow* row = RowOf(subType);
    return row ? row->label : "Vũ Khí";
}

std::string_view GetOccupationShortName(Occupation occ) { return OccNames[occ]; }

Occupation ResolvePrimaryOccupationForWeapon(std::string_view weaponRes) {
    // The row is never null here: the keyword numbers and the default of 1 all lie within the
    // table.
    return RowOf(ResolveWeaponSubTypeFromId(weaponRes))->occupation;
}

std::string WeaponClassLabel(std::string_view resource, std::string_view forAll) {
    const Occupation occ = ResolvePrimaryOccupationForWeapon(resource);
    // Only grenades get `forAll`: no keyword leads to subtypes 8 and 9, the other rows without an
    // occupation.
    return std::string(occ == Occupation::None ? forAll : GetOccupationShortName(occ));
}

bool CanOccupationUseWeaponSubType(Occupation occupation, int subType) {
    // Must precede the row test, where the `None` of the grenade row would turn the classes away.
    if (subType == kGrenadeSubtype) return true;
    const WeaponSubtypeRow* row = RowOf(subType);
    return row && row->occupation == ClampOccupation(occupation);
}

bool CanOccupationUseWeapon(Occupation occ, std::string_view weaponRes) {
    return CanOccupationUseWeaponSubType(occ, ResolveWeaponSubTypeFromId(weaponRes));
}

bool IsUniversalEquippableSpecialWeapon(std::string_view weaponRes) {
    return ResolveWeaponSubTypeFromId(weaponRes) == kGrenadeSubtype;
}

bool IsSpecialOrOtherWeapon(std::string_view weaponRes, int occMask) {
    if (IsUniversalEquippableSpecialWeapon(weaponRes)) return true;
    // Without this an empty name would be judged as "smg_01".
    if (weaponRes.empty()) return false;
    constexpr std::string_view kFamilies[] = {"ichigoz1_", "knives_sh", "stick_sh"};
    constexpr std::string_view kSingles[] = {"smg_901",   "katana_01", "wakizashi_01", "yumi_01",
                                             "knives_47", "knives_48", "knives_49",    "knives_50",
                                             "knives_51", "bow_50"};
    // The underscore is part of the match: "pistol_21" qualifies, "pistol_121" does not.
    constexpr std::string_view kSeries[] = {"_21", "_22", "_25", "_35", "_43", "_46", "_47", "_51", "_52"};
    const std::string folder = ExtractWeaponFolderToken(weaponRes);
    const auto starts = [&](std::string_view family) { return folder.starts_with(family); };
    const auto ends = [&](std::string_view series) { return folder.ends_with(series); };
    if (std::any_of(std::begin(kFamilies), std::end(kFamilies), starts) || OneOf(folder, kSingles) ||
        std::any_of(std::begin(kSeries), std::end(kSeries), ends))
        return true;
    // Numbers from 44 up count only with a mask of 0 or -1: "smg_44" qualifies with mask 0 but not
    // with mask 1.
    return (occMask == 0 || occMask == -1) && TrailingNumber(folder) >= 44;
}

bool IsDeletedSamuraiWeaponFolder(std::string_view folder) {
    constexpr std::string_view kDeleted[] = {"katana_01", "wakizashi_01", "yumi_01"};
    // Compares the whole name, so the argument must already be a folder token; a mesh path never
    // matches.
    return OneOf(eng::lower(folder), kDeleted);
}

bool IsMechanicalPetalGrenadeModel(std::string_view modelIdOrFolder) {
    return ThrownItemOf(eng::lower(modelIdOrFolder)).OpensPetals;
}

bool IsDualWieldSingleMeshKnife(std::string_view resOrPath) {
    if (resOrPath.empty()) return false;
    const std::string folder = ExtractWeaponFolderToken(resOrPath);
    const bool* override = HotfixDualWieldOverrides.find(folder);
    // The pointer tells a stored false from a missing entry; only a missing one leaves the
    // decision to the default set.
    return override ? *override : DefaultDualWieldSingleMeshKnives.contains(folder);
}

} // namespace lumivex
