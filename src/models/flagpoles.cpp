/*
 * Finds flag poles by clustering the vertices of a level's mesh on the ground plane, and cuts one
 * of them out as an object of its own. The search grows one box per pole and drops the low ones.
 * The instantiating function uses that search to choose a pole, then walks the same mesh again
 * with a `PoleExtractor` that copies the nearby triangles. Submeshes and materials are added in
 * step, so their order must stay the same.
 */
#include "models/flagpoles.h"

#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "content/sprites/sprite_library.h"
#include "engine/mesh.h"
#include "models/material_factory.h"

#include <unordered_map>

namespace lumivex {
namespace {

/// Geometry within this distance of a pole's axis belongs to the pole.
constexpr float kPoleRadius = 3.8f, kMinHeight = 1.8f;

// Ignores height, so a pole's top and foot match alike. An offset of 3 by 2 gives 13, within the
// squared radius of about 14.44.
bool IsNear(const glm::vec3& a, const glm::vec3& b) {
    const glm::vec2 away(a.x - b.x, a.z - b.z);
    return glm::dot(away, away) <= kPoleRadius * kPoleRadius + 1e-4f;
}

// A mesh without submeshes is treated like a missing one, so callers need only test for null.
std::shared_ptr<const ParsedMeshAsset> LoadPoleMesh(std::string_view id) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    auto parsed = store && !id.empty() ? store->Archives().LoadParsedMesh(id) : nullptr;
    return parsed && !parsed->Submeshes.empty() ? parsed : nullptr;
}

/// Collects the vertices near one pole, keeping the source's submeshes separate.
class PoleExtractor {
public:
    explicit PoleExtractor(const glm::vec3& foot) : _foot(foot) {}

    void AddPiece(const ParsedSubmeshData& piece) {
        // Corner numbers start again in each piece, so this map must not outlive the call.
        std::unordered_map<int, std::uint32_t> added;
        // Added even if no triangle qualifies, so that submesh i still belongs to material i.
        std::vector<std::uint32_t>& triangles = _data.submeshes.emplace_back();
        const auto count = static_cast<int>(piece.Vertices.size());
        for (std::size_t i = 0; i + 3 <= piece.Triangles.size(); i += 3) {
            const int* corners = &piece.Triangles[i];
            const auto exists = [&](int corner) { return corner >= 0 && corner < count; };
            if (!exists(corners[0]) || !exists(corners[1]) || !exists(corners[2])) continue;
            // The first corner decides for the whole triangle; the other two may lie outside the
            // radius.
            if (!IsNear(piece.Vertices[static_cast<std::size_t>(corners[0])], _foot)) continue;
            for (int k = 0; k < 3; ++k) triangles.push_back(AddVert(piece, corners[k], added));
        }
    }
    eng::Mesh::Data Take() {
        // One vertex without a source normal is enough to recompute them all. The data is moved
        // out afterwards, so call this once, after the last piece.
        if (!_hasNormals) eng::Mesh::computeNormals(_data);
        return std::move(_data);
    }

private:
    std::uint32_t AddVert(const ParsedSubmeshData& piece, int corner,
                          std::unordered_map<int, std::uint32_t>& added) {
        // The candidate index is the current vertex count, which is exactly where the pushes below
        // put a new vertex. A known corner keeps its first index.
        const auto [known, fresh] =
            added.try_emplace(corner, static_cast<std::uint32_t>(_data.positions.size()));
        if (!fresh) return known->second;
        const auto at = static_cast<std::size_t>(corner);
        _data.positions.push_back(piece.Vertices[at] - _foot);
        _hasNormals = _hasNormals && at < piece.Normals.size();
        // The placeholder keeps normals as long as positions; `Take` replaces it.
        _data.normals.push_back(at < piece.Normals.size() ? piece.Normals[at] : eng::kUp);
        _data.uv.push_back(at < piece.Uvs.size() ? piece.Uvs[at] : glm::vec2(0));
        return known->second;
    }

    glm::vec3 _foot;
    eng::Mesh::Data _data;
    bool _hasNormals = true;
};

eng::Ref<eng::Material> MaterialOf(const ParsedSubmeshData& piece) {
    // Needs an existing data manager, which holds because the piece was loaded through it.
    const auto texture =
        LumivexDataManager::Instance()->Sprites().LoadTexture(piece.ColorMapPath, {512, true});
    SceneSurface surface;
    surface.BlendMode = piece.BlendMode;
    surface.PixelShaderName = piece.PixelShaderName;
    surface.ColorMapPath = piece.ColorMapPath;
    surface.HasExplicitAlpha = HasExplicitAlpha(texture);
    surface.LightMapIntensity = 1.95f;
    return CreateSceneAwareMaterial(texture, surface);
}

// "mesh/scene/level34/flag_pole" gives "level34"; a shorter id falls back to "level7".
std::string LevelOf(std::string_view meshId) {
    const std::vector<std::string> parts = eng::split(meshId, '/');
    return parts.size() < 3 ? "level7" : parts[2];
}

} // namespace

bool TryExtractNativeFlagpoleClusters(std::string_view levelCode, std::string& poleMeshId,
                                      std::vector<eng::Bounds>& poles) {
    poleMeshId.clear();
    poles.clear();
    const std::string key = eng::lower(eng::trim(levelCode));
    if (key.empty()) return false;
    std::shared_ptr<const ParsedMeshAsset> parsed;
    for (const std::string_view name : {"/flag_pole", "/flagpole"}) {
        // Checked before the id is rewritten, so the id stays that of the mesh that loaded.
        if (parsed) break;
        poleMeshId = "mesh/scene/" + key + std::string(name);
        parsed = LoadPoleMesh(poleMeshId);
    }
    if (!parsed) {
        poleMeshId.clear();
        return false;
    }
    for (const ParsedSubmeshData& piece : parsed->Submeshes) {
        for (const glm::vec3& vertex : piece.Vertices) {
            const auto near = std::find_if(poles.begin(), poles.end(), [&](const eng::Bounds& pole) {
                // The centre moves as the box grows, so the grouping depends on vertex order.
                return IsNear(pole.center, vertex);
            });
            if (near != poles.end())
                near->include(vertex);
            else
                poles.emplace_back(vertex, glm::vec3(0));
        }
    }
    // Extents are half sizes: 0.8 means a height of 1.6, which is too low. The mesh id stays set
    // even if no pole remains.
    std::erase_if(poles, [](const eng::Bounds& pole) { return pole.extents.y * 2 < kMinHeight; });
    return !poles.empty();
}

eng::Ref<eng::Object> InstantiateSingleFlagpoleFallback(std::string_view poleMeshId) {
    std::string found;
    std::vector<eng::Bounds> poles;
    for (const std::string_view candidate : {poleMeshId, std::string_view("mesh/scene/level7/flag_pole"),
                                             std::string_view("mesh/scene/level34/flag_pole"),
                                             std::string_view("mesh/scene/level26/flagpole")}) {
        // The candidate only supplies the level; the search builds its own id, so `found` may name
        // a different mesh. The default empty id fails to load and moves on to the known levels.
        if (LoadPoleMesh(candidate) && TryExtractNativeFlagpoleClusters(LevelOf(candidate), found, poles))
            break;
    }
    const auto parsed = poles.empty() ? nullptr : LoadPoleMesh(found);
    if (!parsed) return {};

    // The foot is the centre lowered by half the height: centre 5 and extent 3 put it at 2.
    // Subtracting it from the vertices places the base at the origin.
    PoleExtractor extractor(poles.front().center - glm::vec3(0, poles.front().extents.y, 0));
    std::vector<eng::Ref<eng::Material>> materials;
    for (const ParsedSubmeshData& piece : parsed->Submeshes) {
        extractor.AddPiece(piece);
        materials.push_back(MaterialOf(piece));
    }
    eng::Mesh::Data data = extractor.Take();
    if (data.positions.size() <= 2) return {};
    const auto object = eng::Object::create("SculptedSingleFlagpole");
    object->add<eng::MeshRenderer>(eng::Mesh::create(std::move(data), "SingleFlagpoleFallback"),
                                   std::move(materials));
    return object;
}

} // namespace lumivex
