#pragma once

#include "engine/space.h"
#include "engine/store.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace lumivex {

/// A vertex's bone indices into `ParsedMeshAsset::Bones`, and their weights.
struct RawVertexBoneWeight {
    std::uint8_t B0 = 0, B1 = 0, B2 = 0, B3 = 0;
    float W0 = 0, W1 = 0, W2 = 0, W3 = 0;
};

/// One visible or invisible submesh and its material data. Arrays absent from the file are empty, as is the
/// path of a missing texture.
struct ParsedSubmeshData {
    std::vector<glm::vec3> Vertices, Normals;
    std::vector<glm::vec2> Uvs;      ///< row 0 at the bottom
    std::vector<glm::vec2> Uv2s;     ///< of scenes
    std::vector<glm::vec2> RawDxUvs; ///< as stored, row 0 at the top
    std::vector<RawVertexBoneWeight> RawBoneWeights;
    std::vector<int> Triangles;
    std::string ColorMapPath, MaskMapPath, DecalMapPath, LightMapPath, NormalMapPath, ReflectMapPath;
    float UvAnimSpeed = 0;
    glm::vec4 TerrainRepeats{22, 22, 22, 22};
    eng::Color WaterShallowColor{0.14f, 0.72f, 0.88f, 0.64f};
    eng::Color WaterDeepColor{0.04f, 0.32f, 0.68f, 0.88f};
    glm::vec2 WaterWaveDir{10, 12};
    float WaterBumpPow = 0.78f;
    std::string PixelShaderName;
    std::uint32_t BlendMode = 0;
};

/// One mesh file of the archives in the scene's handedness.
struct ParsedMeshAsset {
    std::uint32_t Magic = 0;
    std::uint32_t MeshType = 0; ///< 2 with bones
    std::vector<std::string> Bones;
    std::vector<ParsedSubmeshData> Submeshes;
    std::vector<ParsedSubmeshData> PhysicsSubmeshes; ///< collision only
    eng::Bounds Bounds;
    eng::Bounds PhysicsBounds;
    bool HasPhysicsBounds = false;
    int TotalTriangles = 0;
};

/// Parses an unpacked mesh file. Null for fewer than 40 bytes; a damaged file yields the data before the
/// damage.
std::shared_ptr<ParsedMeshAsset> ParseBinaryMesh(eng::ByteView raw);

/// Gives vertices at the same position the same normal, even across seams between triangles that share no
/// vertex.
void SmoothTerrainSubmeshNormals(ParsedSubmeshData& submesh);

} // namespace lumivex
