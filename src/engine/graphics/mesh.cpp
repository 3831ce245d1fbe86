/*
 * Cleans mesh data on its way in, so that later code can index it with few checks. create() passes
 * its data to setData(), which drops mismatched lists and bad triangles, computes the bounds and
 * resets what graphics and physics have cached. computeNormals() works on bare data that may not
 * have been through this, so it checks indices itself.
 */
#include "engine/mesh.h"

#include <cmath>

namespace eng {
namespace {

// Afterwards a list is either empty or has one entry per vertex, so a test for empty is enough
// before indexing it.
template <class T> void dropIfWrongSize(std::vector<T>& list, std::size_t vertices) {
    if (list.size() != vertices) list.clear();
}

/// Only triangles whose three vertices exist.
void keepValidTriangles(std::vector<std::uint32_t>& triangles, std::size_t vertices) {
    // Compacts in place, as `kept` is never ahead of `i`. With 7 indices and a bad first triangle,
    // the second moves to 0..2 and the loose seventh index is cut off.
    std::size_t kept = 0;
    for (std::size_t i = 0; i + 3 <= triangles.size(); i += 3) {
        if (triangles[i] >= vertices || triangles[i + 1] >= vertices || triangles[i + 2] >= vertices)
            continue;
        for (std::size_t k = 0; k < 3; ++k) triangles[kept + k] = triangles[i + k];
        kept += 3;
    }
    triangles.resize(kept);
}

// Points that are not finite are skipped. If none are left, both corners stay at the origin.
Bounds boundsOf(const std::vector<glm::vec3>& positions) {
    glm::vec3 low{0}, high{0};
    bool any = false;
    for (const glm::vec3& p : positions) {
        if (!isFinite(p)) continue;
        low = any ? glm::min(low, p) : p;
        high = any ? glm::max(high, p) : p;
        any = true;
    }
    return Bounds::between(low, high);
}

} // namespace

Ref<Mesh> Mesh::create(Data data, std::string_view name) {
    const Ref<Mesh> mesh = new Mesh(name);
    mesh->setData(std::move(data));
    return mesh;
}

void Mesh::setData(Data data) {
    const std::size_t vertices = data.positions.size();
    dropIfWrongSize(data.normals, vertices);
    dropIfWrongSize(data.uv, vertices);
    dropIfWrongSize(data.uv2, vertices);
    dropIfWrongSize(data.colors, vertices);
    dropIfWrongSize(data.weights, vertices);
    for (auto& triangles : data.submeshes) keepValidTriangles(triangles, vertices);
    _bounds = boundsOf(data.positions);
    _data = std::move(data);
    _graphicsCache.reset();
    _physicsCache.reset();
}

// Positions and triangles stay as they are, so the bounds and the physics cache remain valid.
void Mesh::setWeights(std::vector<BoneWeight> weights, std::vector<glm::mat4> bindPoses) {
    dropIfWrongSize(weights, _data.positions.size());
    _data.weights = std::move(weights);
    _data.bindPoses = std::move(bindPoses);
    _graphicsCache.reset();
}

int Mesh::triangleCount() const {
    std::size_t indices = 0;
    for (const auto& triangles : _data.submeshes) indices += triangles.size();
    return static_cast<int>(indices / 3);
}

void Mesh::computeNormals(Data& data) {
    data.normals.assign(data.positions.size(), glm::vec3(0));
    for (const auto& triangles : data.submeshes) {
        for (std::size_t i = 0; i + 3 <= triangles.size(); i += 3) {
            const std::uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
            if (std::max({a, b, c}) >= data.positions.size()) continue;
            // Not normalised, so that large triangles weigh more.
            const glm::vec3 normal =
                glm::cross(data.positions[b] - data.positions[a], data.positions[c] - data.positions[a]);
            // One infinite or NaN term would spoil the sums of all three corners.
            if (!isFinite(normal)) continue;
            for (const std::uint32_t corner : {a, b, c}) data.normals[corner] += normal;
        }
    }
    for (glm::vec3& normal : data.normals) {
        const float length = glm::length(normal);
        // Unused vertices, and those whose triangles cancel out, have no direction to normalise.
        normal = length > 1e-20f ? normal / length : kUp;
    }
}

} // namespace eng
