/*
 * Merges the submeshes of a parsed archive mesh into single engine meshes for drawing and for
 * collision. Both render builders end in BuildRenderMesh, which keeps one engine submesh per
 * source piece and, when a skeleton is given, sends the vertex weights through BoneMapper. The
 * solid collider takes the drawable pieces that the name rules don't reject, while the physics
 * collider takes the separate physics submeshes and drops ceilings and base plates by their
 * geometry. Source triangles count vertices from the start of their own piece, so the builders
 * shift or renumber them to fit the merged vertex list.
 */
#include "models/mesh_factory.h"

#include "content/catalogs/name_parts.h"
#include "models/animation/name_rules.h"

#include <array>
#include <cmath>
#include <optional>
#include <span>

namespace lumivex {

namespace {

using Words = std::span<const std::string_view>;

// These words make a surface passable whatever its blend mode. "clouds" needs its own entry
// because HasWord doesn't find "cloud" in it.
constexpr std::string_view kNeverSolid[]{"sky",   "cloud",   "clouds", "water", "waterbump",
                                         "ocean", "glowray", "godray", "smoke", "distortion",
                                         "flare", "magma",   "fog"};
// Passable only on transparent surfaces: an opaque "tree_01" stays solid, while the same texture
// with blend mode 1 doesn't.
constexpr std::string_view kPlants[]{
    "tree",   "trees",   "leaf",  "leaves", "palm",     "palmleaves", "plant", "plants", "grass",
    "flower", "flowers", "bush",  "bushes", "shrub",    "shrubs",     "weed",  "weeds",  "fern",
    "ferns",  "vine",    "vines", "branch", "branches", "dandelion",  "lotus", "shu"};
// Passable even when opaque, unless the texture name also speaks of terrain or floor. "tree",
// "palm" and "branch" are left out, so opaque ones keep their collision.
constexpr std::string_view kSoftPlants[]{"plant",   "plants", "leaf",   "leaves", "palmleaves", "flower",
                                         "flowers", "bush",   "bushes", "shrub",  "shrubs",     "weed",
                                         "weeds",   "fern",   "ferns",  "vine",   "vines",      "dandelion",
                                         "lotus",   "reed",   "cao",    "grass"};

/// Whether one of the words occurs in the name as a whole word: not preceded by a letter, and followed by a
/// digit, "_", "." or the end.
bool HasWord(std::string_view name, Words words) {
    for (const std::string_view word : words) {
        // Goes on after a failed match, since a later one may fit: in "street_tree1" the first
        // "tree" follows an "s", but the second stands between "_" and a digit.
        for (std::size_t at = name.find(word); at != std::string_view::npos; at = name.find(word, at + 1)) {
            const std::size_t end = at + word.size();
            const bool begins = at == 0 || name[at - 1] < 'a' || name[at - 1] > 'z';
            const bool ends = end == name.size() || (name[end] >= '0' && name[end] <= '9') ||
                              name[end] == '_' || name[end] == '.';
            if (begins && ends) return true;
        }
    }
    return false;
}

std::size_t At(int index) { return static_cast<std::size_t>(index); }

// Corner 5 of a piece whose vertices begin at 100 becomes 105. Nothing is range-checked, so
// corners must lie within their piece.
void AppendTriangles(std::vector<std::uint32_t>& to, const std::vector<int>& triangles, std::size_t offset) {
    for (const int corner : triangles) to.push_back(static_cast<std::uint32_t>(At(corner) + offset));
}

/// Remaps weights from a file's own bones to the skeleton's bones.
class BoneMapper {
public:
    // The table keeps the order of the file's bone list, because vertices refer to bones by their
    // position in it. Names that the skeleton lacks get the fallback bone.
    BoneMapper(const std::vector<std::string>& names, const MeshBinding& binding)
        : _fallback(static_cast<std::uint16_t>(binding.FallbackBone)) {
        for (const std::string& name : names)
            _table.push_back(
                static_cast<std::uint16_t>(binding.BoneNameToIndex.get(name, binding.FallbackBone)));
    }

    eng::BoneWeight Whole() const { return {{_fallback}, {1}}; }

    // Drops unusable influences and scales the rest to a sum of 1. With weights 0.5, 0.25 and 0.25
    // where the third bone is outside the table, the sum is 0.75 and the result is 0.67, 0.33 and
    // 0.
    eng::BoneWeight Map(const RawVertexBoneWeight& raw) const {
        if (_table.empty()) return Whole();
        const std::array<std::uint8_t, 4> bones{raw.B0, raw.B1, raw.B2, raw.B3};
        std::array<float, 4> weights{raw.W0, raw.W1, raw.W2, raw.W3};
        float sum = 0;
        for (std::size_t i = 0; i < 4; ++i) {
            weights[i] = bones[i] < _table.size() && weights[i] > 0 ? weights[i] : 0;
            sum += weights[i];
        }
        // Avoids dividing by almost nothing; the negated comparison also catches a NaN sum. Such a
        // vertex follows the first bone of the file completely.
        if (!(sum > 0.0001f)) return {{_table[0]}, {1}};
        eng::BoneWeight mapped;
        for (std::size_t i = 0; i < 4; ++i) {
            // A bone outside the table already has weight 0, so the fallback only supplies a valid
            // index there. Number 255 goes to the fallback even if the table is long enough to
            // hold it, and then keeps its weight.
            mapped.bone[i] = bones[i] < _table.size() && bones[i] != kNoBone ? _table[bones[i]] : _fallback;
            mapped.weight[i] = weights[i] / sum;
        }
        return mapped;
    }

private:
    static constexpr std::uint8_t kNoBone = 255;
    std::vector<std::uint16_t> _table;
    std::uint16_t _fallback;
};

// Normals are read for each vertex, as are the UVs and weights that a piece has, so these lists
// must be as long as its vertex list.
eng::Ref<eng::Mesh> BuildRenderMesh(const ParsedMeshAsset* parsed, const MeshBinding* binding,
                                    std::string_view name, const MeshChanges& changes) {
    if (!parsed || parsed->Submeshes.empty()) return {};
    std::size_t count = 0;
    bool secondUvs = false;
    for (const ParsedSubmeshData& piece : parsed->Submeshes) {
        count += piece.Vertices.size();
        // One piece with second UVs obliges the whole mesh to have them, because all pieces share
        // the same vertex arrays.
        secondUvs = secondUvs || !piece.Uv2s.empty();
    }

    eng::Mesh::Data data;
    data.positions.reserve(count);
    data.normals.reserve(count);
    data.uv.reserve(count);
    if (secondUvs) data.uv2.reserve(count);
    std::optional<BoneMapper> mapper;
    if (binding) mapper.emplace(parsed->Bones, *binding);

    for (const ParsedSubmeshData& piece : parsed->Submeshes) {
        // Must be taken before this piece's vertices are appended.
        const std::size_t offset = data.positions.size();
        for (std::size_t i = 0; i < piece.Vertices.size(); ++i) {
            data.positions.push_back(piece.Vertices[i] + piece.Normals[i] * changes.PushOut);
            data.normals.push_back(piece.Normals[i]);
            // The transform applies to the stored UVs only. A piece without them keeps its
            // ordinary UVs unchanged.
            data.uv.push_back(changes.UvTransform && !piece.RawDxUvs.empty()
                                  ? changes.UvTransform(piece.RawDxUvs[i])
                                  : piece.Uvs[i]);
            // Pieces without second UVs repeat the first ones, which keeps the arrays equally
            // long. This relies on the UV having just been appended.
            if (secondUvs) data.uv2.push_back(piece.Uv2s.empty() ? data.uv.back() : piece.Uv2s[i]);
            if (mapper) {
                data.weights.push_back(piece.RawBoneWeights.empty() ? mapper->Whole()
                                                                    : mapper->Map(piece.RawBoneWeights[i]));
            }
        }

        // Added even if no triangle passes the filter below, so that submesh numbers still match
        // the pieces of the file.
        std::vector<std::uint32_t>& triangles = data.submeshes.emplace_back();
        if (!changes.FrontFaceDecalOnly) {
            AppendTriangles(triangles, piece.Triangles, offset);
            continue;
        }
        for (std::size_t i = 0; i + 2 < piece.Triangles.size(); i += 3) {
            const std::span corners(&piece.Triangles[i], 3);
            // Tests the original positions, before the push along the normals. One corner behind
            // the limit drops the whole triangle; its vertices stay in the mesh.
            const bool inFront = std::all_of(corners.begin(), corners.end(), [&](int corner) {
                return piece.Vertices[At(corner)].z >= 0.06f;
            });
            if (!inFront) continue;
            for (const int corner : corners)
                triangles.push_back(static_cast<std::uint32_t>(At(corner) + offset));
        }
    }
    // The mapped weights number the skeleton's bones, so the bind poses must come from the
    // skeleton too.
    if (binding) data.bindPoses = binding->BindPoses;
    return eng::Mesh::create(std::move(data), name);
}

eng::Ref<eng::Mesh> ColliderMesh(std::vector<glm::vec3> positions, std::vector<std::uint32_t> triangles,
                                 std::string_view name) {
    if (positions.size() < 3 || triangles.size() < 3) return {};
    eng::Mesh::Data data;
    data.positions = std::move(positions);
    data.submeshes.push_back(std::move(triangles));
    return eng::Mesh::create(std::move(data), name);
}

/// Analyses a physics submesh triangle by triangle.
class PhysicsPiece {
public:
    // Reads the first vertex at once, so the piece must not be empty. Degenerate triangles have
    // flatness 2 and don't count as steep.
    explicit PhysicsPiece(const ParsedSubmeshData& piece)
        : _piece(piece), _low(piece.Vertices[0]), _high(piece.Vertices[0]) {
        for (const glm::vec3& vertex : piece.Vertices) {
            _low = glm::min(_low, vertex);
            _high = glm::max(_high, vertex);
        }
        for (std::size_t i = 0; i + 2 < piece.Triangles.size(); i += 3) {
            if (Flatness(i) < 0.88f) ++_steep;
        }
    }

    /// A ceiling over the map or a plate below it, which has hardly any walls.
    bool IsCeilingOrBasePlate() const {
        // At most two steep triangles are allowed, and from five triangles on also at most 2
        // percent: one steep triangle needs at least 50 in total, two need 100. Smaller pieces
        // such as a quad are only held to the limit of two.
        const std::size_t triangles = _piece.Triangles.size() / 3;
        const bool mostlyHorizontal =
            _steep <= 2 &&
            (triangles < 5 || static_cast<double>(_steep) <= 0.02 * static_cast<double>(triangles));
        if (!mostlyHorizontal) return false;
        const float length = std::max(_high.x - _low.x, _high.z - _low.z);
        // A flat piece goes if it is very long, if it lies entirely above 25, or if it is fairly
        // long and doesn't rise above 0.25. A floor 30 long at height 0 therefore stays.
        return length > 65 || _low.y > 25 || (_high.y <= 0.25f && length > 40);
    }

    /// Flat ceilings far above the players need no collision.
    bool IsHighCeiling(std::size_t triangle) const {
        for (std::size_t i = 0; i < 3; ++i) {
            if (Corner(triangle + i).y <= 26) return false;
        }
        // The lower limit admits a tilt of about 26 degrees; the upper one excludes degenerate
        // triangles, whose flatness is 2.
        return Flatness(triangle) >= 0.9f && Flatness(triangle) <= 1.5f;
    }

private:
    const glm::vec3& Corner(std::size_t at) const { return _piece.Vertices[At(_piece.Triangles[at])]; }

    /// 1 for a horizontal triangle, 0 for a vertical one, 2 for a degenerate one.
    float Flatness(std::size_t triangle) const {
        const glm::vec3& first = Corner(triangle);
        const glm::vec3 normal = glm::cross(Corner(triangle + 1) - first, Corner(triangle + 2) - first);
        const float squared = glm::dot(normal, normal);
        // The absolute value makes triangles facing up and down equal. The threshold also prevents
        // a division by zero.
        return squared > 1e-8f ? std::abs(normal.y) / std::sqrt(squared) : 2;
    }

    const ParsedSubmeshData& _piece;
    glm::vec3 _low, _high;
    int _steep = 0;
};

} // namespace

eng::Ref<eng::Mesh> BuildCombinedRenderMesh(const ParsedMeshAsset* parsed, std::string_view name) {
    return BuildRenderMesh(parsed, nullptr, name, {});
}

eng::Ref<eng::Mesh> BuildSkinnedRenderMesh(const ParsedMeshAsset* parsed, const MeshBinding& binding,
                                           std::string_view name, const MeshChanges& changes) {
    return BuildRenderMesh(parsed, &binding, name, changes);
}

// The shader decides first, then the texture name, and transparency matters only for the last
// plant rule.
bool IsNonSolidSceneSubmesh(const ParsedSubmeshData& submesh) {
    if (submesh.Vertices.empty() || submesh.Triangles.size() < 3) return true;
    const std::string shader = NormalName(submesh.PixelShaderName);
    if (HasAny(shader, {"s_physic", "s_water", "s_colormap", "s_smoke", "s_godray", "glowray",
                        "s_uvanimation", "distortion", "flare"})) {
        return true;
    }
    const std::string path = NormalName(submesh.ColorMapPath);
    const std::string_view texture = WithoutExtension(FileName(path));
    // Without a texture name there is nothing more to judge by, so the piece counts as solid even
    // if it is transparent.
    if (texture.empty()) return false;
    if (HasWord(texture, kNeverSolid) || texture == "boss_light_d" ||
        HasAny(texture, {"mengteng", "palmleaves", "waterbump", "glowray", "godray", "boss_fire_", "magma0",
                         "_magma"})) {
        return true;
    }
    // An opaque "ground_grass" stays solid through this exception, but a transparent one is still
    // caught by the plant rule below.
    if (!HasAny(texture, {"terrain", "ground", "floor", "road"}) && HasWord(texture, kSoftPlants))
        return true;
    const bool transparent = submesh.BlendMode != 0 || HasAny(shader, {"alpha", "cullnone", "trans"});
    return transparent && HasWord(texture, kPlants);
}

// Searches the whole path, folders included, whereas IsNonSolidSceneSubmesh judges the texture by
// its file name.
bool LooksLikeFoliageOrFenceTexture(std::string_view colorMapPath) {
    return HasAny(eng::lower(colorMapPath),
                  {"leaf", "leaves", "palm", "plant", "tree", "grass", "flower", "vine", "bush", "weed",
                   "fern", "fence", "net", "branch", "shrub"});
}

eng::Ref<eng::Mesh> BuildSceneSolidColliderMesh(const ParsedMeshAsset* parsed, std::string_view name) {
    if (!parsed) return {};
    std::vector<glm::vec3> positions;
    std::vector<std::uint32_t> triangles;
    for (const ParsedSubmeshData& piece : parsed->Submeshes) {
        if (IsNonSolidSceneSubmesh(piece)) continue;
        // Triangles go first, while the size of the vertex list is still the offset of this piece.
        AppendTriangles(triangles, piece.Triangles, positions.size());
        positions.insert(positions.end(), piece.Vertices.begin(), piece.Vertices.end());
    }
    return ColliderMesh(std::move(positions), std::move(triangles), name);
}

eng::Ref<eng::Mesh> BuildPhysicsColliderMesh(const ParsedMeshAsset* parsed, std::string_view name) {
    if (!parsed) return {};
    std::vector<glm::vec3> positions;
    std::vector<std::uint32_t> triangles;
    positions.reserve(1024);
    triangles.reserve(2048);
    constexpr std::uint32_t kUnused = 0xFFFFFFFF;
    std::vector<std::uint32_t> newIndices;
    for (const ParsedSubmeshData& source : parsed->PhysicsSubmeshes) {
        if (source.Vertices.size() < 3 || source.Triangles.size() < 3) continue;
        const PhysicsPiece piece(source);
        if (piece.IsCeilingOrBasePlate()) continue;
        // Indices are local to a submesh, so the table starts afresh for each one and vertices
        // aren't shared between submeshes.
        newIndices.assign(source.Vertices.size(), kUnused);
        for (std::size_t i = 0; i + 2 < source.Triangles.size(); i += 3) {
            if (piece.IsHighCeiling(i)) continue;
            // Keeps only the vertices that triangles use, in order of first use.
            for (std::size_t k = i; k < i + 3; ++k) {
                // With 10 vertices already kept, a first triangle 5, 2, 9 becomes 10, 11, 12, and
                // a following 2, 9, 4 becomes 11, 12, 13.
                std::uint32_t& newIndex = newIndices[At(source.Triangles[k])];
                if (newIndex == kUnused) {
                    newIndex = static_cast<std::uint32_t>(positions.size());
                    positions.push_back(source.Vertices[At(source.Triangles[k])]);
                }
                triangles.push_back(newIndex);
            }
        }
    }
    return ColliderMesh(std::move(positions), std::move(triangles), name);
}

} // namespace lumivex
