#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class ArchiveStore;

/// One mesh of the archives.
struct ModelCatalogItem {
    std::string Id;          ///< "mesh/weapon/smg_01/rv1_lod0": lower case, without ".mesh.cache"
    std::string Name;        ///< "smg_01/rv1_lod0"
    std::string Category;    ///< "scene", "weapon", "wing", "pet", "boss", "character" or "other"
    std::string SubCategory; ///< the weapon's family, the scene's folder, …
    std::string PdePath;     ///< as the archive writes it
    int SizeBytes = 0;
    int Grade = 3;
};

/// Derives the categories from an id's path.
void ClassifyModel(std::string_view id, std::string& category, std::string& subCategory,
                   std::string& shortName);

/// Every mesh of the mounted archives by kind, from their directories alone: nothing is unpacked for it.
class ModelCatalog {
public:
    explicit ModelCatalog(const ArchiveStore& archives) : _archives(archives) {}

    std::vector<ModelCatalogItem> AllModels, WingModels, PetModels; ///< by id
    std::vector<std::string> RingResources, BadgeResources;         ///< "ring05_indie", "badge08"

    /// Call after every mount. Empty without the base archive.
    void BuildModelCatalog();

    /// Whether the archives hold a mesh for this weapon. False for a blank id.
    bool HasValidWeaponMesh(std::string_view weaponIdOrRes) const;
    /// The weapon's own mesh where there is one, else the first weapon of its kind, which is not looked up.
    /// A fallback subtype below 1 is taken from the id.
    std::string ResolveVerifiedWeaponMeshPath(std::string_view weaponIdOrRes, int fallbackSubType) const;

private:
    const ArchiveStore& _archives;
};

} // namespace lumivex
