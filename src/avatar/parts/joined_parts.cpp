/*
 * Merges skinned parts that share a texture and render queue. Parts are grouped by look, the
 * meshes of a group are concatenated by way of the shared mesh cache, and the group's first
 * renderer takes the result while the others are destroyed.
 */
#include "avatar/parts/joined_parts.h"

#include "avatar/parts/shared_meshes.h"

#include <fmt/format.h>

#include <map>
#include <utility>

namespace lumivex {

namespace {

using Renderers = std::vector<eng::Ref<eng::SkinnedRenderer>>;

template <class T> void Append(std::vector<T>& to, const std::vector<T>& more) {
    to.insert(to.end(), more.begin(), more.end());
}

// Weights are copied with their bone indices unchanged and the bind poses are the first part's, so
// the parts must use the same bones in the same order.
eng::Ref<eng::Mesh> JoinMeshes(const Renderers& parts) {
    eng::Mesh::Data joined;
    std::vector<std::uint32_t>& triangles = joined.submeshes.emplace_back();
    for (const auto& part : parts) {
        const eng::Mesh::Data& data = part->mesh()->data();
        // Must be read before the positions are appended: after a part with 100 vertices, corner 5
        // of the next becomes 105.
        const auto offset = static_cast<std::uint32_t>(joined.positions.size());
        for (const std::uint32_t corner : data.submeshes.front()) triangles.push_back(corner + offset);
        Append(joined.positions, data.positions);
        Append(joined.normals, data.normals);
        Append(joined.uv, data.uv);
        Append(joined.weights, data.weights);
    }
    joined.bindPoses = parts.front()->mesh()->data().bindPoses;
    return eng::Mesh::create(std::move(joined), parts.front()->mesh()->name());
}

} // namespace

void JoinParts(const std::vector<eng::Ref<eng::Object>>& parts) {
    // Main texture and render queue determine the material of a part.
    std::map<std::pair<int, int>, Renderers> alike;
    for (const auto& part : parts) {
        const auto renderer = part->get<eng::SkinnedRenderer>();
        // `JoinMeshes` reads just the first submesh, so further ones would be lost.
        if (renderer->mesh()->submeshCount() != 1) continue;
        const auto material = renderer->material();
        alike[{material->mainTexture().id(), material->queue()}].push_back(renderer);
    }
    for (const auto& [look, renderers] : alike) {
        if (renderers.size() < 2) continue;
        std::string key = "joined";
        for (const auto& renderer : renderers) key += fmt::format(" {}", renderer->mesh()->id());
        renderers.front()->setMesh(SharedPartMesh(key, [&] { return PartMesh{JoinMeshes(renderers)}; }).Mesh);
        // The joined mesh has its own copy of the data. The caller's list still refers to the
        // destroyed objects.
        for (std::size_t i = 1; i < renderers.size(); ++i) eng::destroy(&renderers[i]->object());
    }
}

} // namespace lumivex
