/*
 * Hands out one mesh per key, building it when it is first asked for.
 */
#include "avatar/parts/shared_meshes.h"

#include "models/content_cache.h"

#include <unordered_map>

namespace lumivex {

PartMesh SharedPartMesh(const std::string& key, const std::function<PartMesh()>& build) {
    using Meshes = std::unordered_map<std::string, PartMesh>;
    static ContentCache<Meshes>& cache = *new ContentCache<Meshes>;
    constexpr std::size_t kTypicalPartCount = 400;
    Meshes& meshes = cache.Get();
    const auto at = meshes.find(key);
    if (at != meshes.end() && at->second.Mesh) return at->second;
    // From 400 entries on, meshes held by nothing but this cache are dropped. Those in use stay,
    // so the count can exceed 400.
    if (meshes.size() >= kTypicalPartCount) {
        std::erase_if(meshes, [](const auto& entry) {
            return !entry.second.Mesh || eng::useCount(entry.second.Mesh.get()) <= 1;
        });
    }
    const PartMesh made = build();
    // A failed build is not kept, so the next call tries again.
    if (made.Mesh) meshes.insert_or_assign(key, made);
    return made;
}

} // namespace lumivex
