/*
 * Finds sprites by deriving several spellings from an item's name and loading the first archive
 * path that exists. Items fall back to a generic picture chosen by keyword, weapons to a rendered
 * view and then to a picture of their class, and pets to a common icon. The public functions here
 * return null without a data manager, and the loading helpers rely on that check because they use
 * the manager unconditionally.
 */
#include "models/item_icons.h"

#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "content/sprites/sprite_library.h"
#include "models/content_cache.h"
#include "models/missing_assets.h"
#include "progression/items/quick_item_catalog.h"

#include <initializer_list>
#include <vector>

namespace lumivex {
namespace {

using Icon = eng::Ref<eng::Sprite>;

constexpr std::string_view kLobby = "ui/skinf/lobby/", kItemIcons = "ui/avatarui/itemicons/",
                           kAmmoIcons = "ui/ingamef/weapon_ammo_icon/";

/// Joins the arguments into one path.
std::string Tga(std::initializer_list<std::string_view> words) {
    std::string path;
    for (const std::string_view word : words) path += word;
    // `Tga({kLobby, "smg_01"})` gives "ui/skinf/lobby/smg_01.tga".
    return path += ".tga";
}

Icon Load(std::string_view path) { return LumivexDataManager::Instance()->Sprites().LoadUiSprite(path); }
// The order of the paths is their priority, as loading stops at the first hit.
Icon FirstOf(std::initializer_list<std::string> paths) {
    for (const std::string& path : paths) {
        if (Icon icon = Load(path)) return icon;
    }
    return {};
}

/// The folder or file of a resource's path that names the item.
std::string ItemNameSegment(std::string_view resource, bool knowsItemFolders) {
    std::string name = NormalName(resource);
    DropEnd(name, ".mesh.cache");
    DropEnd(name, ".mesh");
    const std::vector<std::string> segments = eng::split(name, '/', true);
    // Past this line there are at least two segments, which the access to the last but one below
    // depends on.
    if (segments.size() < 2) return segments.empty() ? std::string() : segments[0];
    if (knowsItemFolders) {
        if (Contains(name, "/indie/wing/") || Contains(name, "/indie/ring/") ||
            Contains(name, "/indie/badge/"))
            return segments.back();
        // For weapons the folder counts, not the file: "mesh/weapon/smg_05/body" gives "smg_05".
        if (name.starts_with("mesh/weapon/")) return segments.size() < 3 ? segments.back() : segments[2];
    }
    // A last segment of "mesh" or "scene" doesn't identify the item, so the folder before it is
    // used: "mesh/pet/cat/scene" gives "cat".
    const bool general = segments.back() == "mesh" || segments.back() == "scene";
    return segments[segments.size() - (general ? 2 : 1)];
}

// `part` must not be empty, or the loop would never end. The search resumes at the gap, so a match
// formed across it stays: removing "ab" from "aabb" leaves "ab".
std::string Without(std::string text, std::string_view part) {
    for (std::size_t at = text.find(part); at != std::string::npos; at = text.find(part, at))
        text.erase(at, part.size());
    return text;
}

void ReportMissingIcon(std::string_view item) {
    // Allocated once and never destroyed, so it stays usable during shutdown.
    static auto& missing = *new ContentCache<MissingAssets>;
    missing.Get().Report("There is no icon for", std::string(item));
}

Icon ChestIcon() { return Load(Tga({kLobby, "baoxiang_jin"})); }

/// A generic icon for that kind of item, chosen by a keyword in its name, or else a chest.
Icon GenericIcon(std::string_view name) {
    struct Kind {
        std::initializer_list<std::string_view> words;
        std::string_view image, otherwise;
    };
    // Row order matters, since words match anywhere in the name: "blood_key" gets the medicine
    // picture because that row precedes the keys.
    static const Kind kKinds[] = {
        {{"wing"}, "choujiang_chibang", "wing01_indie"},
        {{"ring"}, "ring01_indie", ""},
        {{"badge"}, "badge01", ""},
        {{"leechdom", "bandage", "bengdai", "blood"}, "leechdom_cardiac", "cure"},
        {{"food", "cookie", "ham"}, "food_cookies", "cure"},
        {{"key", "yaoshi"}, "yaoshi_jin", "yaoshi_yin"},
        {{"gem"}, "gem_01", ""},
        {{"steel", "composite", "intensify"}, "wim_steel", ""},
    };
    for (const Kind& kind : kKinds) {
        for (const std::string_view word : kind.words) {
            if (!Contains(name, word)) continue;
            const Icon icon = Load(Tga({kLobby, kind.image}));
            // The first matching word settles the result, which is null if neither picture loads.
            // The report and the chest are for names without a keyword.
            return icon || kind.otherwise.empty() ? icon : Load(Tga({kLobby, kind.otherwise}));
        }
    }
    ReportMissingIcon(name);
    return ChestIcon();
}

/// "smg" of "smg_05".
std::string ClassWord(const std::string& token) {
    // A token without an underscore, or starting with one, is returned whole, so the class word
    // isn't cut down to nothing.
    const std::size_t end = token.find('_');
    return end == 0 || end == std::string::npos ? token : token.substr(0, end);
}

} // namespace

Icon ResolveItemIconSprite(std::string_view resource) {
    if (!LumivexDataManager::Instance()) return {};
    if (resource.empty()) return ChestIcon();
    const std::string whole = NormalName(resource);
    // A battle item that throws a grenade shows the icon of that weapon model.
    const BattleQuickItemDef* battleItem = FindBattleQuickItemDef(whole);
    if (battleItem && !battleItem->ThrowsGrenadeModel.empty())
        return ResolveWeaponIconSprite(battleItem->ThrowsGrenadeModel);
    if (whole == "christmas_candy") return Load(Tga({kLobby, whole}));

    std::string base = ItemNameSegment(whole, true);
    DropStart(base, "mesh_");
    DropEnd(base, "_lod0");
    DropHexSuffix(base);
    // The spellings get looser step by step: "gem_02_indie" is the base, "gem_02" the plain form
    // and "gem02" the compact one.
    std::string plain = base;
    DropEnd(plain, "_indie");
    const std::string compact = Without(plain, "_");
    // Names without "wing" reuse the compact form, so the wing candidates below need no separate
    // case.
    const std::string wing = Contains(base, "wing") ? ExtractWingToken(base) : compact;
    // Exact names come before looser ones and the lobby folder before the others, so a specific
    // picture wins over an approximate one.
    const Icon icon =
        FirstOf({Tga({kLobby, base}), Tga({kLobby, plain}), Tga({kLobby, plain, "_indie"}),
                 Tga({kLobby, compact}), Tga({kLobby, compact, "_indie"}), Tga({kLobby, wing, "_indie"}),
                 Tga({kLobby, wing}), Tga({kLobby, "wing_", Without(wing, "wing")}),
                 Tga({kLobby, "piece_", wing}), Tga({kItemIcons, base}), Tga({kItemIcons, plain}),
                 Tga({kItemIcons, base, "_lod0"}), Tga({kAmmoIcons, base})});
    return icon ? icon : GenericIcon(base);
}

Icon ResolveIconSprite(const BattleQuickItemDef& item) {
    if (!LumivexDataManager::Instance()) return {};
    if (Icon icon = Load(item.IconPath)) return icon;
    // Reported even if a substitute is found below, because the item's own path didn't load.
    ReportMissingIcon(item.Id);
    const Icon icon = ResolveItemIconSprite(item.Id);
    return icon ? icon : Load(Tga({kLobby, "leechdom_first_aid_kit"}));
}

Icon ResolveWeaponIconSprite(std::string_view weapon) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    if (!store) return {};
    if (weapon.empty()) return Load(Tga({kLobby, "smg_01"}));
    const ModelCatalog& models = store->Models();
    // `token` is derived from the cleaned `id`, so the two must be declared in this order.
    const std::string id = eng::lower(eng::trim(weapon)), token = ExtractWeaponFolderToken(id);
    if (const Icon icon = FirstOf({Tga({kLobby, token}), Tga({kItemIcons, token}), Tga({kAmmoIcons, token})}))
        return icon;
    // Rendering is tried only after all stored pictures, and only for a token with a valid mesh.
    if (models.HasValidWeaponMesh(token)) {
        if (const Icon icon = RenderOffscreenWeaponThumbnailSprite(token)) return icon;
    }
    std::string classWord = ClassWord(token);
    // This word has no class picture of its own to look for here; the class is taken from the
    // folder of the mesh that the id resolves to.
    if (classWord == "fca") {
        classWord = ClassWord(ExtractWeaponFolderToken(
            models.ResolveVerifiedWeaponMeshPath(id, ResolveWeaponSubTypeFromId(id))));
    }
    // The resolved mesh's own picture goes first, then number 01 of the class: "smg_05" tries
    // "smg_01".
    return FirstOf({Tga({kLobby, ExtractWeaponFolderToken(models.ResolveVerifiedWeaponMeshPath(id, -1))}),
                    Tga({kLobby, classWord, "_01"}), Tga({kLobby, "smg_01"})});
}

Icon ResolvePetIconSprite(std::string_view pet) {
    if (!LumivexDataManager::Instance()) return {};
    const std::string last = "ui/skinf/skin_pet_icon01.tga", bird = Tga({kLobby, "bird05"});
    // The item folder rules are off, so only the last segments of the path matter.
    std::string name = ItemNameSegment(pet, false);
    if (name.empty()) return FirstOf({last, bird});
    DropStart(name, "mesh_");
    DropEnd(name, "_lod0");
    // For "cat" the order is cat05, cat, cat04, cat01, then the other folder and the common icons.
    return FirstOf({Tga({kLobby, name, "05"}), Tga({kLobby, name}), Tga({kLobby, name, "04"}),
                    Tga({kLobby, name, "01"}), Tga({kItemIcons, name}), last, bird});
}

Icon LoadOfficialClassBadgeSprite(Occupation occupation) {
    if (!LumivexDataManager::Instance()) return {};
    // Clamped before it becomes part of a file name; the files count from one, the occupations
    // from zero.
    const int number = NumberOf(ClampOccupation(occupation)) + 1;
    return Load(eng::format("ui/skinf/skin_common_icon0{0}.tga", number));
}

Icon LoadOfficialClassPortraitSprite(Occupation occupation) {
    if (!LumivexDataManager::Instance()) return {};
    // The portraits have a numbering of their own, separate from the badges. Any occupation not
    // listed gets 2.
    const int number = occupation == Occupation::Gunner     ? 1
                       : occupation == Occupation::Assassin ? 3
                       : occupation == Occupation::Chemist  ? 4
                                                            : 2;
    return Load(eng::format("ui/skinf/skin_zhiye0{0}_icon.tga", number));
}

Icon LoadWeaponEnhanceLevelBadge(int refitLevel) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    if (!store || refitLevel < 1) return {};
    // Level 17 looks for the picture "17" and then for tier "03"; level 25 is treated as 20, in
    // tier 4.
    const int level = std::min(refitLevel, 20), tier = level >= 20   ? 4
                                                       : level >= 15 ? 3
                                                       : level >= 10 ? 2
                                                                     : 1;
    for (const std::string& path : {eng::format("ui/skinf/skin_tooltips_level{0:00}.tga", level),
                                    eng::format("ui/skinf/skin_common_enhancelv_{0:00}.tga", tier),
                                    eng::format("ui/skinf/skin_enhancelv_{0:00}.tga", tier)}) {
        if (Icon icon = store->Sprites().LoadTrimmedUiSprite(path, 1)) return icon;
    }
    return {};
}

Icon LoadItemGradeSlotBgSprite(int grade) {
    if (!LumivexDataManager::Instance()) return {};
    // Grades outside 2 to 5 use the nearest one: 1 gives "bg02" and 9 gives "bg05".
    return Load(eng::format("ui/skinf/skin_common_weapon_bg0{0}.tga", eng::clampLow(grade, 2, 5)));
}

} // namespace lumivex
