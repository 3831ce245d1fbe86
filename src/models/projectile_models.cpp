/*
 * Finds the mesh that a weapon fires, starting from the weapon's model id. The id is reduced to
 * its folder name, the first matching rule of the projectile table supplies candidate meshes, and
 * the first one present in the archives wins. Between the first candidate and the later ones the
 * weapon's own folder is searched, which walks the archives entry by entry. Results are therefore
 * remembered by id, including the finding that a weapon has no projectile mesh.
 */
#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "models/content_cache.h"
#include "models/model_factory.h"
#include "models/projectile_table.h"

#include <algorithm>
#include <unordered_map>

namespace lumivex {

namespace {

/// The weapon's folder, or the whole string if it is not a path.
std::string FolderOf(std::string_view weaponModelId) {
    // "mesh/weapon/rpg_07/rv1_lod0" has the segments mesh, weapon, rpg_07 and rv1_lod0, so the
    // third one is the folder.
    const std::string id = NormalName(weaponModelId);
    const std::vector<std::string> segments = eng::split(id, '/');
    return segments.size() > 2 ? segments[2] : id;
}

// The text after the last underscore: "rpg_07" gives "07", while "yumi" has none and gives "01".
// An underscore in first place doesn't count by itself.
std::string NumberOf(std::string_view folder) {
    const std::size_t underscore = folder.rfind('_');
    return folder.find('_', 1) == std::string_view::npos ? "01" : std::string(folder.substr(underscore + 1));
}

std::optional<std::string> FirstIn(const PdeArchiveReader* archive, std::string_view folderPrefix,
                                   std::string_view fragment) {
    if (!archive) return std::nullopt;
    // The archive's own entry order decides between several matches. The result keeps the entry's
    // spelling and loses only the extension.
    for (const PdeEntry& entry : archive->Entries()) {
        if (!eng::startsWithCaseless(entry.Path, folderPrefix)) continue;
        if (!fragment.empty() && !eng::containsCaseless(entry.Path, fragment)) continue;
        for (const std::string_view ending : {".mesh.cache", ".mesh"}) {
            if (eng::endsWithCaseless(entry.Path, ending))
                return entry.Path.substr(0, entry.Path.size() - ending.size());
        }
    }
    return std::nullopt;
}

std::optional<std::string> FindProjectileMesh(std::string_view weaponModelId) {
    const std::string folder = FolderOf(weaponModelId);
    // For "rpg_07" the "rpg" rule matches, so the attempts are rpg_07/rpgbullet_07, then a mesh in
    // rpg_07 with "rpgbullet" in its path, then rpg_01/rpgbullet_01.
    const auto* rule = std::find_if(
        std::begin(kProjectileRules), std::end(kProjectileRules), [&](const ProjectileRule& candidate) {
            return folder.starts_with(candidate.start) && (!candidate.whole || folder == candidate.start) &&
                   Contains(folder, candidate.part) && Contains(folder, candidate.part2);
        });
    LumivexDataManager* store = LumivexDataManager::Instance();
    if (rule == std::end(kProjectileRules) || !store) return std::nullopt;

    const ArchiveStore& archives = store->Archives();
    for (const std::string_view pattern : rule->models) {
        // Rules with fewer than three models leave the rest of the array empty.
        if (pattern.empty()) break;
        std::string id = "mesh/weapon/" + eng::format(pattern, folder, NumberOf(folder));
        if (archives.HasPdeEntry(id + ".mesh")) return id;
        // The weapon's own meshes take precedence over borrowed ones.
        if (pattern == rule->models.front() && !rule->fragment.empty()) {
            // The closing slash keeps the search for "rpg_1" out of "rpg_10".
            if (auto own = FindFirstPdeMeshInFolder("mesh/weapon/" + folder + "/", rule->fragment))
                return own;
        }
    }
    return std::nullopt;
}

} // namespace

std::optional<std::string> ResolveProjectileMeshPath(std::string_view weaponModelId) {
    // Called for every shot, and a weapon without a mesh of its own costs a scan of all archives.
    static auto& cache = *new ContentCache<std::unordered_map<std::string, std::optional<std::string>>>;
    // Some of the names come from other players.
    constexpr std::size_t kMaxNames = 1024;
    auto& known = cache.Get();
    // Clearing comes before the insertion, so the entry used below stays valid.
    if (known.size() >= kMaxNames) known.clear();
    const auto [entry, inserted] = known.try_emplace(std::string(weaponModelId));
    if (inserted) entry->second = FindProjectileMesh(weaponModelId);
    return entry->second;
}

std::optional<std::string> FindFirstPdeMeshInFolder(std::string_view folderPrefix,
                                                    std::string_view fragment) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    if (folderPrefix.empty() || !store) return std::nullopt;
    const ArchiveStore& archives = store->Archives();
    const auto& patches = archives.PatchPdes();
    // The last patch in the list is asked first, so its mesh hides those of earlier patches and of
    // the two base archives.
    for (auto patch = patches.rbegin(); patch != patches.rend(); ++patch) {
        if (auto found = FirstIn(patch->get(), folderPrefix, fragment)) return found;
    }
    for (const PdeArchiveReader* base : {archives.ViPde(), archives.MainPde()}) {
        if (auto found = FirstIn(base, folderPrefix, fragment)) return found;
    }
    return std::nullopt;
}

} // namespace lumivex
