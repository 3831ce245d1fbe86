/*
 * Lists the meshes found in the archive directories and finds the mesh of a given weapon.
 * BuildModelCatalog walks the patch archives and then the main one, keeps the first entry for each
 * lower-case id, has ClassifyModel derive its categories, and sorts the results. The two weapon
 * lookups do not read those lists: they reduce the id to a folder token and ask the archive store
 * directly, so they depend on what is mounted and not on an earlier build.
 */
#include "content/catalogs/model_catalog.h"

#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/weapon_classes.h"
#include "content/weapon_class.h"

#include <limits>
#include <unordered_set>

namespace lumivex {

namespace {

constexpr std::string_view kMeshEnd = ".mesh.cache";
constexpr std::string_view kRings = "mesh/character/thirdperson/avatar/indie/ring/";
constexpr std::string_view kBadges = "mesh/character/thirdperson/avatar/indie/badge/";

/// "mesh_ring05_indie_l_lod0" from the path of that mesh, without its kind and hand markers.
std::string CosmeticName(std::string_view path, std::initializer_list<std::string_view> endings) {
    // The path must end in ".cache", which the caller has checked.
    // "mesh_ring05_indie_l_lod0.mesh.cache" loses ".cache", then ".mesh", then "mesh_" and finally
    // "_l_lod0", leaving "ring05_indie".
    std::string name(WithoutExtension(FileName(path.substr(0, path.size() - 6)))); // 6 = ".cache"
    DropStart(name, "mesh_");
    // At most one ending is dropped. Left and right meshes of a ring thus get the same name, which
    // NameList then keeps once.
    for (const std::string_view ending : endings) {
        if (DropEnd(name, ending)) break;
    }
    return name;
}

/// Unique names in discovery order.
struct NameList {
    std::vector<std::string>& names;
    std::unordered_set<std::string> seen;
    void Add(std::string name) {
        // The set stores its own copy, so the name can still be moved into the list afterwards.
        if (!name.empty() && seen.insert(name).second) names.push_back(std::move(name));
    }
};

} // namespace

void ClassifyModel(std::string_view id, std::string& category, std::string& subCategory,
                   std::string& shortName) {
    const std::vector<std::string> segments = eng::split(id, '/');
    // Segments count from 1: number 3 of "mesh/weapon/smg_01/rv1_lod0" is "smg_01". A path that is
    // too short gives the fallback.
    const auto segment = [&](std::size_t number, std::string_view missing) {
        return segments.size() >= number ? segments[number - 1] : std::string(missing);
    };

    shortName = segments.back();
    // These file names recur in many folders, so the parent folder is put in front to tell the
    // models apart.
    if (shortName == "mesh" || shortName == "scene" || shortName.starts_with("rv1") ||
        shortName.starts_with("lv1"))
        shortName = (segments.size() > 1 ? segments[segments.size() - 2] : "") + "/" + shortName;

    const auto is = [&](std::string_view kind, std::string sub) {
        category = kind;
        subCategory = std::move(sub);
    };
    // The order matters. Wings and pets can lie below "mesh/character/", and so do bosses, so the
    // general character test has to come after all three or it would claim them.
    if (id.starts_with("mesh/scene/")) {
        is("scene", segment(3, "scene"));
    } else if (id.starts_with("mesh/weapon/")) {
        const std::string folder = segment(3, "weapon");
        const std::size_t underscore = folder.find('_');
        // "smg_01" gives "smg". A folder without an underscore is kept whole, since substr accepts
        // npos, and so is one that starts with an underscore, which would otherwise give an empty
        // family.
        is("weapon", underscore == 0 ? folder : folder.substr(0, underscore));
    } else if (Contains(id, "/indie/wing/")) {
        is("wing", "wing");
    } else if (Contains(id, "/indie/pet/")) {
        is("pet", "pet");
    } else if (id.starts_with("mesh/character/thirdperson/boss/")) {
        is("boss", segment(5, "boss"));
    } else if (id.starts_with("mesh/character/")) {
        is("character", segment(5, "avatar"));
    } else {
        is("other", "misc");
    }
}

void ModelCatalog::BuildModelCatalog() {
    AllModels.clear();
    WingModels.clear();
    PetModels.clear();
    RingResources.clear();
    BadgeResources.clear();
    if (!_archives.HasLivePde()) return;

    // The topmost archive comes first, so its mesh wins if two have the same id.
    std::vector<const PdeArchiveReader*> readers;
    const auto& patches = _archives.PatchPdes();
    for (auto patch = patches.rbegin(); patch != patches.rend(); ++patch) readers.push_back(patch->get());
    readers.push_back(_archives.MainPde());

    std::unordered_set<std::string> seen;
    seen.reserve(readers.back()->Entries().size() + 160);
    NameList rings{RingResources}, badges{BadgeResources};
    for (const PdeArchiveReader* reader : readers) {
        for (const PdeEntry& entry : reader->Entries()) {
            std::string path = eng::lower(entry.Path);
            if (!path.ends_with(kMeshEnd)) continue;
            // Cosmetic names are collected before the duplicate check and while the path still has
            // its ending, which both the test and CosmeticName need.
            if (path.ends_with("_lod0.mesh.cache")) {
                if (path.starts_with(kRings)) rings.Add(CosmeticName(path, {"_l_lod0", "_r_lod0"}));
                if (path.starts_with(kBadges)) badges.Add(CosmeticName(path, {"_lod0"}));
            }
            path.resize(path.size() - kMeshEnd.size());
            // Paths are compared in lower case, so entries that differ only in case are one model.
            if (!seen.insert(path).second) continue;
            ModelCatalogItem item;
            item.Id = std::move(path);
            ClassifyModel(item.Id, item.Category, item.SubCategory, item.Name);
            item.PdePath = entry.Path;
            // The size is capped before the cast: 3,000,000,000 becomes 2,147,483,647 instead of a
            // negative number.
            item.SizeBytes = static_cast<int>(std::min<std::uint32_t>(
                entry.Size, static_cast<std::uint32_t>(std::numeric_limits<int>::max())));
            if (Contains(item.Id, "/indie/wing/"))
                WingModels.push_back(item);
            else if (Contains(item.Id, "/indie/pet/"))
                PetModels.push_back(item);
            // The move comes last because the wing and pet lists take copies of the same item.
            AllModels.push_back(std::move(item));
        }
    }
    // Sorting makes the result independent of the entry order in the archives. ShopCatalog also
    // numbers the weapons it adds in the order of AllModels.
    for (auto* models : {&AllModels, &WingModels, &PetModels})
        std::sort(models->begin(), models->end(), [](const auto& a, const auto& b) { return a.Id < b.Id; });
    std::sort(RingResources.begin(), RingResources.end());
    std::sort(BadgeResources.begin(), BadgeResources.end());
}

bool ModelCatalog::HasValidWeaponMesh(std::string_view weaponIdOrRes) const {
    if (eng::blank(weaponIdOrRes)) return false;
    const std::string folder = ExtractWeaponFolderToken(weaponIdOrRes);
    if (folder.empty()) return false;
    // Both mesh names count, each with and without ".cache", and one hit is enough.
    for (const std::string_view mesh :
         {"/rv1_lod0.mesh.cache", "/rv1_lod0.mesh", "/rvr1_lod0.mesh.cache", "/rvr1_lod0.mesh"}) {
        if (_archives.HasPdeEntry("mesh/weapon/" + folder + std::string(mesh))) return true;
    }
    return false;
}

// Tries "rv1" before "rvr1" and returns the id without an extension. When neither exists, the path
// is put together from the class key, so a caller that needs an existing mesh must check the
// result.
std::string ModelCatalog::ResolveVerifiedWeaponMeshPath(std::string_view weaponIdOrRes,
                                                        int fallbackSubType) const {
    const std::string folder = ExtractWeaponFolderToken(weaponIdOrRes);
    if (!folder.empty()) {
        for (const std::string_view mesh : {"/rv1_lod0", "/rvr1_lod0"}) {
            const std::string id = "mesh/weapon/" + folder + std::string(mesh);
            if (_archives.HasPdeEntry(id + ".mesh.cache") || _archives.HasPdeEntry(id + ".mesh")) return id;
        }
    }
    const std::string_view kind = WeaponSubtypeToClassKey(
        fallbackSubType >= 1 ? fallbackSubType : ResolveWeaponSubTypeFromId(weaponIdOrRes));
    // Shields use the "rvr1" mesh name; other kinds use "rv1", as in
    // "mesh/weapon/smg_01/rv1_lod0".
    return "mesh/weapon/" + std::string(kind) +
           (kind == weapon_class::kShield ? "_01/rvr1_lod0" : "_01/rv1_lod0");
}

} // namespace lumivex
