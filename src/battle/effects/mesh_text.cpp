/*
 * Turns JSON into a mesh with one submesh. The text is parsed, then checked as a whole, and only a
 * consistent one is copied vertex by vertex. A failed parse or check gives an empty reference, so
 * callers have to test the result.
 */
#include "battle/effects/mesh_text.h"

#include "engine/record.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace lumivex {

namespace {

struct MeshText {
    int vertexCount = 0;
    std::vector<float> positions, normals, uvs;
    std::vector<int> indices;
};
ENG_RECORD(MeshText, vertexCount, positions, normals, uvs, indices)

/// Exporters round the vertex count up, so a few vertices may lack their data.
constexpr std::size_t kMaxPaddingVertices = 4;

// Normals and uvs are not checked, because VectorAt fills their gaps. With 96 positions a count of
// 100 passes and 101 fails.
bool IsConsistent(const MeshText& text) {
    if (text.vertexCount < 3 || text.positions.empty()) return false;
    if (static_cast<std::size_t>(text.vertexCount) > text.positions.size() / 3 + kMaxPaddingVertices)
        return false;
    if (text.indices.empty() || text.indices.size() % 3 != 0) return false;
    // An index outside the range would point past the vertices, so a single bad one rejects the
    // whole text.
    return std::ranges::all_of(text.indices,
                               [&](int index) { return index >= 0 && index < text.vertexCount; });
}

template <class Vector> Vector VectorAt(const std::vector<float>& values, int vertex, const Vector& missing) {
    const std::size_t first = static_cast<std::size_t>(vertex) * Vector::length();
    // The whole vector has to fit: vertex 2 of three floats needs nine values, else the substitute
    // is returned.
    if (first + Vector::length() > values.size()) return missing;
    Vector result;
    for (int axis = 0; axis < Vector::length(); ++axis) result[axis] = values[first + axis];
    return result;
}

} // namespace

eng::Ref<eng::Mesh> ParseMeshText(std::string_view json, std::string_view meshName,
                                  const glm::vec3& missingNormal) {
    std::optional<MeshText> text;
    try {
        text = eng::fromJson<MeshText>(json);
    } catch (const eng::JsonError&) {
        return {};
    }
    if (!text || !IsConsistent(*text)) return {};

    eng::Mesh::Data data;
    for (int vertex = 0; vertex < text->vertexCount; ++vertex) {
        // A padding vertex without data lands at the origin.
        data.positions.push_back(VectorAt(text->positions, vertex, eng::kZero));
        data.normals.push_back(VectorAt(text->normals, vertex, missingNormal));
        data.uv.push_back(VectorAt(text->uvs, vertex, glm::vec2(0)));
    }
    data.submeshes.emplace_back(text->indices.begin(), text->indices.end());
    return eng::Mesh::create(std::move(data), meshName);
}

} // namespace lumivex
