/*
 * Reduces resource names, paths and ids to canonical keys and looks these up in built-in tables of
 * Vietnamese names. The many spellings of one wing or ring end in a single key, so the rows of
 * those tables must be keyed in exactly that form. FriendlyItemTitle combines the lookups with the
 * configured text and generic labels. The only state read from outside is the store's ring
 * overrides, and only when a store instance exists.
 */
#include "content/catalogs/item_names.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_name_tables.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"

#include <iterator>

namespace lumivex {

namespace {

// The match is exact and the first row wins, so callers normalize the key beforehand.
template <std::size_t N> std::optional<std::string> NameOf(const ItemName (&table)[N], std::string_view key) {
    const auto* row = std::find_if(std::begin(table), std::end(table),
                                   [&](const ItemName& item) { return item.key == key; });
    return row == std::end(table) ? std::nullopt : std::optional<std::string>(row->name);
}

// Removal comes before the change to upper case and is case-sensitive, so both arguments must be
// in lower case: "ring05_indie" without "_indie" gives "RING05".
std::string UpperWithout(std::string_view text, std::string_view part) {
    return eng::upper(eng::replaceAll(text, part, ""));
}

} // namespace

bool ContainsCjk(std::string_view text) {
    // U+4E00 to U+9FFF are E4 B8 80 to E9 BF BF.
    for (std::size_t i = 0; i + 2 < text.size(); ++i) {
        // Bytes E4 to E9 occur in UTF-8 only as the first of a three-byte character, so stepping
        // by single bytes can't match inside one. Accented Vietnamese letters start with lower
        // bytes and don't match.
        const auto first = static_cast<unsigned char>(text[i]);
        if (first >= 0xE4 && first <= 0xE9 &&
            (first != 0xE4 || static_cast<unsigned char>(text[i + 1]) >= 0xB8))
            return true;
    }
    return false;
}

std::string ExtractWingToken(std::string_view wingIdOrName) {
    std::string token = eng::lower(eng::trim(wingIdOrName));
    std::replace(token.begin(), token.end(), '\\', '/');
    DropEnd(token, ".mesh.cache");
    DropEnd(token, ".mesh");
    if (const std::size_t slash = token.rfind('/'); slash != std::string::npos) {
        std::string last = token.substr(slash + 1);
        token.resize(slash);
        // A path may name the wing by its folder: "wing/wing07/mesh" takes "wing07" from the level
        // above.
        if (last == "mesh" || last == "scene") last = FileName(token);
        token = std::move(last);
    }
    DropStart(token, "mesh_");
    // The level-of-detail ending must go first, because "_indie" stands before it:
    // "wing_07_indie_lod0" becomes "wing_07", and the last step joins it to "wing07".
    DropEnd(token, "_lod0");
    DropEnd(token, "_indie");
    return eng::replaceAll(token, "wing_", "wing");
}

std::string NormalizeCanonicalRingKey(std::string_view raw) {
    std::string key = eng::lower(eng::trim(raw));
    std::replace(key.begin(), key.end(), '\\', '/');
    if (!DropEnd(key, ".mesh.cache")) DropEnd(key, ".mesh");
    // The name is a view into key, so it is copied to a temporary string before key is
    // overwritten.
    if (const std::string_view name = FileName(key); !name.empty()) key = std::string(name);
    for (const std::string_view image : {".tga", ".dds", ".png", ".webp"}) {
        if (DropEnd(key, image)) break;
    }
    DropStart(key, "mesh_");
    if (!DropEnd(key, "_l_lod0")) DropEnd(key, "_r_lod0");
    DropEnd(key, "_lod0");

    // Only "ring" plus digits, with or without "_indie", gets the canonical ending: "ring05"
    // becomes "ring05_indie", while "ring05a" is returned as it is. Leading zeros stay, so "ring5"
    // and "ring05" are different keys.
    std::string_view number = key;
    if (number.ends_with("_indie")) number.remove_suffix(6);
    if (!number.starts_with("ring")) return key;
    number.remove_prefix(4);
    const bool digits = !number.empty() && number.find_first_not_of("0123456789") == std::string_view::npos;
    return digits ? "ring" + std::string(number) + "_indie" : key;
}

std::optional<std::string> TryResolveSpecialWeaponVietnameseName(std::string_view resOrPath) {
    if (resOrPath.empty()) return std::nullopt;
    return NameOf(kSpecialWeaponNames, ExtractWeaponFolderToken(resOrPath));
}

std::optional<std::string> TryResolveCanonicalRingVietnameseName(std::string_view resOrToken) {
    const std::string key = NormalizeCanonicalRingKey(resOrToken);
    if (key.empty()) return std::nullopt;
    if (LumivexDataManager* store = LumivexDataManager::Instance()) {
        // A blank override doesn't hide the built-in name.
        const std::string* name = store->Texts().RingDisplayOverrides.find(key);
        if (name && !eng::blank(*name)) return *name;
    }
    return NameOf(kRingNames, key);
}

std::optional<std::string> TryResolveCanonicalWingVietnameseName(std::string_view resOrToken) {
    return NameOf(kWingNames, ExtractWingToken(resOrToken));
}

std::string TryResolveCanonicalPetVietnameseName(std::optional<std::string_view> petId,
                                                 std::optional<std::string_view> shortName) {
    // A short name that is present but empty still wins over the pet id and leads to the generic
    // name below.
    std::string name = eng::lower(eng::trim(shortName ? *shortName : petId.value_or("")));
    name = std::string(FileName(name));
    name = eng::replaceAll(eng::replaceAll(name, "mesh_", ""), "_lod0", "");
    if (name.empty()) return "Thú Cưng 3D";
    if (auto known = NameOf(kPetNames, name)) return *known;
    // Working on code points keeps a multi-byte first letter whole. An unlisted "mesh_bear_lod0"
    // ends as "Thú Cưng Bear". The empty name has already returned, so there is a first letter to
    // split off.
    const std::u32string letters = eng::toUtf32(name);
    return "Thú Cưng " + eng::upper(eng::fromUtf32(letters.substr(0, 1))) + eng::fromUtf32(letters.substr(1));
}

std::string FriendlyItemTitle(std::string_view res, std::string_view disp) {
    const std::string t = eng::lower(res);
    // Built-in wing and ring names outrank the configured text, which is used only if it isn't a
    // text id or Chinese.
    if (Contains(t, "wing")) {
        if (auto name = TryResolveCanonicalWingVietnameseName(t)) return *name;
    }
    if (Contains(t, "ring")) {
        if (auto name = TryResolveCanonicalRingVietnameseName(t)) return *name;
    }
    if (!disp.empty() && !disp.starts_with("id_") && !ContainsCjk(disp)) return std::string(disp);
    // These labels need the resource to begin with the word, unlike the lookups above, which
    // accept it anywhere. A full path to an unlisted wing therefore ends as the whole resource in
    // upper case.
    if (t.starts_with("wing")) return "Cánh Huyền Vũ " + UpperWithout(t, "_indie");
    if (t.starts_with("ring")) return "Nhẫn Chiến Thuật " + UpperWithout(t, "_indie");
    if (t.starts_with("badge")) return "Huy Hiệu Vinh Quang " + eng::upper(t);
    if (t.starts_with("baoxiang")) return "Bảo Rương " + UpperWithout(t, "baoxiang_");
    if (t.starts_with("yaoshi")) return "Chìa Khóa Rương " + UpperWithout(t, "yaoshi_");
    return eng::upper(res);
}

} // namespace lumivex
