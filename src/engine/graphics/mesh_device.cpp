/*
 * Prepares meshes for drawing: packs vertices for the GPU, finds the bones in use and computes
 * bounds and back-face cones. MeshDevice::of() builds the CPU side and keeps it in the mesh's own
 * cache; geometry() adds the buffers when first asked, and again when the device generation
 * changes. The bone list from useOf() ties the skinning together: packWeights() stores indices
 * into it, and Pose::take() fills one matrix per entry in the same order.
 */
#include "engine/graphics/mesh_device.h"

#include "engine/graphics/draw_list.h"
#include "engine/graphics/view.h"
#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

namespace eng::gfx {
namespace {

// `vertex` comes first, so the offsets into `Vertex` hold in both layouts and only the stride
// differs.
struct SkinVertex {
    Vertex vertex;
    std::array<std::uint8_t, 4> bones{};
    std::array<std::uint16_t, 4> weights{};
};

// The order matters: surfaceLayout() takes the first five entries, skinned meshes take all seven.
constexpr Attribute kAttributes[] = {
    {0, 3, GL_FLOAT, false, false, offsetof(Vertex, position)},
    {1, 4, GL_INT_2_10_10_10_REV, true, false, offsetof(Vertex, normal)},
    {2, 2, GL_FLOAT, false, false, offsetof(Vertex, uv)},
    {3, 2, GL_FLOAT, false, false, offsetof(Vertex, uv2)},
    {4, 4, GL_UNSIGNED_BYTE, true, false, offsetof(Vertex, color)},
    {5, 4, GL_UNSIGNED_BYTE, false, true, offsetof(SkinVertex, bones)},
    {6, 4, GL_UNSIGNED_SHORT, true, false, offsetof(SkinVertex, weights)},
};

/// Bones as indices into the list of used ones, the strongest first.
void packWeights(SkinVertex& vertex, const BoneWeight& from, const std::vector<std::uint8_t>& boneIndices) {
    // The strongest influence goes to slot 0, which absorbs the rounding error below.
    std::array<std::size_t, 4> order{0, 1, 2, 3};
    std::stable_sort(order.begin(), order.end(),
                     [&](std::size_t a, std::size_t b) { return from.weight[a] > from.weight[b]; });
    float sum = 0;
    for (const float weight : from.weight) sum += std::max(weight, 0.0f);
    // Without any positive weight the vertex follows its first bone entirely; useOf() counts that
    // bone as used for the same reason.
    if (!(sum > 0)) {
        vertex.bones[0] = boneIndices[from.bone[0]];
        vertex.weights[0] = 65535;
        return;
    }
    // The weights must add up to exactly 65535. For 0.5, 0.25, 0.25 the two small ones round to
    // 16384 each and the strongest gets the remaining 32767; rounding it too would give 32768 and
    // a sum of 65536.
    int rest = 65535;
    for (std::size_t k = 3; k > 0; --k) {
        const float weight = std::max(from.weight[order[k]], 0.0f) / sum;
        const int fraction = static_cast<int>(weight * 65535 + 0.5f);
        vertex.weights[k] = static_cast<std::uint16_t>(fraction);
        vertex.bones[k] = fraction ? boneIndices[from.bone[order[k]]] : std::uint8_t{0};
        rest -= fraction;
    }
    vertex.bones[0] = boneIndices[from.bone[order[0]]];
    vertex.weights[0] = static_cast<std::uint16_t>(std::max(rest, 0));
}

/// The normal cone of a triangle list, for face decals and similar meshes.
MeshDevice::Part partOf(const std::vector<glm::vec3>& positions, const std::vector<std::uint32_t>& triangles,
                        int first) {
    MeshDevice::Part part{first, static_cast<int>(triangles.size())};
    // The front follows from the winding. Normalising makes each triangle count the same, whatever
    // its area.
    const auto frontOf = [&](std::size_t i) {
        const glm::vec3& a = positions[triangles[i]];
        return normalizeSafe(glm::cross(positions[triangles[i + 1]] - a, positions[triangles[i + 2]] - a));
    };
    glm::vec3 sum(0);
    for (std::size_t i = 0; i + 3 <= triangles.size(); i += 3) sum += frontOf(i);
    part.facing = normalizeSafe(sum);
    float minCosine = 1;
    // Stops at the first triangle turned 90 degrees or more from the axis. `spread` then keeps its
    // default of half a turn, which facesAway() rejects. Two faces 60 degrees apart give an axis
    // midway and a spread of 30 degrees.
    for (std::size_t i = 0; i + 3 <= triangles.size() && minCosine > 0; i += 3)
        minCosine = std::min(minCosine, glm::dot(frontOf(i), part.facing));
    if (minCosine > 0) part.spread = std::acos(std::min(minCosine, 1.0f));
    return part;
}

// An index into the list of used bones must fit in the byte that a vertex has for it.
constexpr std::size_t kMaxBones = 256;

// Collects the bones that move at least one vertex, with the box of those vertices. An empty
// result makes geometry() and the renderers treat the mesh as rigid.
SkinUse useOf(const Mesh::Data& data) {
    SkinUse use;
    if (data.weights.empty()) return use;
    std::vector<Bounds> boneBounds(kMaxBones);
    std::vector<bool> used(kMaxBones);
    for (std::size_t i = 0; i < data.weights.size(); ++i) {
        const BoneWeight& w = data.weights[i];
        const bool none = !(w.weight[0] > 0 || w.weight[1] > 0 || w.weight[2] > 0 || w.weight[3] > 0);
        for (std::size_t k = 0; k < 4; ++k) {
            const std::size_t bone = w.bone[k];
            if (bone >= kMaxBones || !(w.weight[k] > 0 || (none && k == 0))) continue;
            if (!isFinite(data.positions[i])) continue;
            // The first vertex replaces the default box, which would otherwise stretch the result.
            if (used[bone])
                boneBounds[bone].include(data.positions[i]);
            else
                boneBounds[bone] = {data.positions[i], glm::vec3(0)};
            used[bone] = true;
        }
    }
    // Both lists are filled together in ascending bone order, so one index serves for both.
    for (std::size_t bone = 0; bone < kMaxBones; ++bone) {
        if (!used[bone]) continue;
        use.bones.push_back(static_cast<std::uint16_t>(bone));
        use.boneBounds.push_back(boneBounds[bone]);
    }
    return use;
}

} // namespace

Vertex vertexOf(const Mesh::Data& data, std::size_t i) {
    Vertex v;
    v.position = data.positions[i];
    if (!data.normals.empty()) v.normal = Vertex::packNormal(normalizeSafe(data.normals[i]));
    if (!data.uv.empty()) v.uv = data.uv[i];
    // Needs `v.uv` to be set already, as a mesh without a second set repeats the first.
    v.uv2 = data.uv2.empty() ? v.uv : data.uv2[i];
    if (!data.colors.empty()) {
        const auto part = [](float x) { return static_cast<std::uint8_t>(clamp01(x) * 255 + 0.5f); };
        const Color& c = data.colors[i];
        v.color = {part(c.r), part(c.g), part(c.b), part(c.a)};
    }
    return v;
}

const VertexLayout& surfaceLayout() {
    static constexpr VertexLayout kLayout{sizeof(Vertex), std::span(kAttributes, 5)};
    return kLayout;
}

// The cache belongs to the mesh, and setData() and setWeights() reset it. Don't keep the reference
// across those calls.
MeshDevice& MeshDevice::of(const Mesh& mesh) {
    std::shared_ptr<void>& cache = mesh.graphicsCache();
    if (!cache) cache = std::make_shared<MeshDevice>(mesh);
    return *static_cast<MeshDevice*>(cache.get());
}

// `first` adds up the submeshes in the order in which geometry() joins their indices, so each part
// finds its own range.
MeshDevice::MeshDevice(const Mesh& mesh) : _skin(useOf(mesh.data())), _number(mesh.id()) {
    int first = 0;
    for (const auto& triangles : mesh.data().submeshes) {
        _parts.push_back(partOf(mesh.data().positions, triangles, first));
        first += static_cast<int>(triangles.size());
    }
}

// Answers true only if it is certain; a false merely costs a draw that shows nothing.
bool MeshDevice::Part::facesAway(const glm::mat4& transform, const Bounds& bounds, const View& view) const {
    if (spread >= kPi / 2) return false;
    // Non-uniform scale would rotate some normals more than others.
    const glm::vec3 sizes(glm::length(glm::vec3(transform[0])), glm::length(glm::vec3(transform[1])),
                          glm::length(glm::vec3(transform[2])));
    if (std::max({sizes.x, sizes.y, sizes.z}) > std::min({sizes.x, sizes.y, sizes.z}) * 1.01f) return false;
    const glm::vec3 direction = view.orthographic ? view.forward : bounds.center - view.position;
    const float away = glm::length(direction), radius = view.orthographic ? 0 : glm::length(bounds.extents);
    // From inside the bounding sphere, the mesh may be seen from any side.
    if (radius >= away) return false;
    // Adds the cone's angle, the angle by which the view direction varies over the sphere, and a
    // small margin. With spread 0, radius 1 and distance 2 that is 0 + 0.524 + 0.02 = 0.544
    // radians, so the axis must point within about 59 degrees of the view direction.
    const float angle = spread + std::asin(radius / away) + 0.02f;
    return angle < kPi / 2 &&
           glm::dot(normalizeSafe(glm::mat3(transform) * facing), direction) > away * std::sin(angle);
}

// `mesh` must be the one that this object was built from, since the bone list and parts describe
// its data.
const Geometry& MeshDevice::geometry(const Mesh& mesh) {
    if (_geometry && _generation == deviceGeneration()) return *_geometry;
    _generation = deviceGeneration();
    const Mesh::Data& data = mesh.data();
    const std::size_t count = data.positions.size();
    if (_skin.bones.empty()) {
        _geometry = std::make_unique<Geometry>(surfaceLayout());
        std::vector<Vertex> vertices(count);
        for (std::size_t i = 0; i < count; ++i) vertices[i] = vertexOf(data, i);
        _geometry->setVertices(std::span<const Vertex>(vertices), false);
    } else {
        // Maps a bone number to its place in the used list. With at most 256 used bones, the place
        // fits in a byte.
        std::vector<std::uint8_t> boneIndices(65536);
        for (std::size_t i = 0; i < _skin.bones.size(); ++i)
            boneIndices[_skin.bones[i]] = static_cast<std::uint8_t>(i);
        _geometry = std::make_unique<Geometry>(VertexLayout{sizeof(SkinVertex), kAttributes});
        std::vector<SkinVertex> vertices(count);
        for (std::size_t i = 0; i < count; ++i) {
            vertices[i].vertex = vertexOf(data, i);
            packWeights(vertices[i], data.weights[i], boneIndices);
        }
        _geometry->setVertices(std::span<const SkinVertex>(vertices), false);
    }
    std::vector<std::uint32_t> indices;
    for (const auto& triangles : data.submeshes)
        indices.insert(indices.end(), triangles.begin(), triangles.end());
    // The highest index is then 65533, which leaves out 65535, the value OpenGL can take as a
    // primitive restart.
    if (count <= 65534) {
        const std::vector<std::uint16_t> small(indices.begin(), indices.end());
        _geometry->setIndices(std::span<const std::uint16_t>(small), false);
    } else {
        _geometry->setIndices(std::span<const std::uint32_t>(indices), false);
    }
    return *_geometry;
}

// Taking absolute values of the columns gives the tightest axis-aligned box around the turned one.
// A square with half sizes 1 and 1, turned by 45 degrees, gets 0.707 + 0.707 = 1.414 on both axes.
Bounds transformed(const glm::mat4& m, const Bounds& bounds) {
    const glm::vec3& half = bounds.extents;
    return {transformPoint(m, bounds.center), glm::abs(glm::vec3(m[0])) * half.x +
                                                  glm::abs(glm::vec3(m[1])) * half.y +
                                                  glm::abs(glm::vec3(m[2])) * half.z};
}

// A skinned vertex is a weighted mean of points inside its bones' boxes, so the box around all of
// those contains it. This avoids visiting the vertices on each call.
Bounds Pose::take(const SkinnedRenderer& renderer, const Mesh& mesh, const SkinUse& skin) {
    const auto& bones = renderer.bones();
    const auto& bindPoses = mesh.data().bindPoses;
    _matrices.resize(skin.bones.size());
    glm::vec3 low(0), high(0);
    for (std::size_t i = 0; i < skin.bones.size(); ++i) {
        const std::size_t number = skin.bones[i];
        // A missing bone falls back to the root bone, then to the renderer's own object, so that
        // each matrix has a value.
        const Object* bone = number < bones.size() ? bones[number].get() : nullptr;
        if (!bone) bone = renderer.rootBone();
        if (!bone) bone = &renderer.object();
        const glm::mat4& transform = bone->localToWorld();
        _matrices[i] = number < bindPoses.size() ? transform * bindPoses[number] : transform;
        const Bounds boneBounds = transformed(_matrices[i], skin.boneBounds[i]);
        low = i ? glm::min(low, boneBounds.low()) : boneBounds.low();
        high = i ? glm::max(high, boneBounds.high()) : boneBounds.high();
    }
    // The first used bone decides for the whole mesh, since a draw has a single winding.
    _mirrored = !_matrices.empty() && mirrors(_matrices[0]);
    return Bounds::between(low, high);
}

} // namespace eng::gfx
