#pragma once

#include "engine/graphics/draw_list.h"
#include "engine/graphics/lighting.h"
#include "engine/graphics/material_set.h"
#include "engine/graphics/mesh_device.h"
#include "engine/graphics/shadows.h"

#include <array>
#include <cstddef>
#include <vector>

/// The internals of a draw list: what `prepare` collects, and the finished draws that the painter executes.
namespace eng::gfx {

/// Per-object data in shader layout. Skinned meshes have no transform of their own: their first value is the
/// row offset of their bones, relative to the draw's.
struct ObjectData {
    glm::vec4 row0{1, 0, 0, 0}, row1{0, 1, 0, 0}, row2{0, 0, 1, 0};
    glm::uvec4 lights{0};
};
inline constexpr std::size_t kObjectsPerDraw = 64;
inline constexpr std::uint32_t kBoneRows = 256 * 3; ///< the max that one draw can access
inline constexpr std::size_t kBonesBlock = kBoneRows * sizeof(glm::vec4);
inline constexpr std::uint32_t kNoBones = ~0u;
inline constexpr std::size_t kEffectTextures = 12; ///< in one draw call

struct CameraData {
    glm::mat4 worldToClip{1};
    std::array<glm::mat4, 2> shadowMatrices{glm::mat4(1), glm::mat4(1)};
    glm::vec4 eye{0}, viewDirection{0}, skyLight{0}, equatorLight{0}, groundLight{0}, fogColor{0}, fog{0},
        pixels{0}, depthRange{0}, shadow{0}, shadowOffsets{0}, skyTop{0}, skyHorizon{0};
    std::array<glm::vec4, kMaxLights> lightPositions{}, lightColors{};
};

/// One surface that was collected: a part of a mesh, or a patch.
struct Item {
    const Mesh* mesh; ///< null for patches
    MeshDevice* device;
    std::uint32_t firstIndex, indexCount;
    std::uint32_t firstVertex, vertexCount; ///< of patches
    std::uint32_t object;                   ///< index into the objects
    std::uint32_t bones;                    ///< index into the skeletons, or kNoBones
    std::uint32_t material;
    bool mirrored;
};

/// The bones of one skinned mesh.
struct Skeleton {
    int mesh; ///< mesh id: equal ones are adjacent, so that one draw can access them all
    std::uint32_t collected, count; ///< rows, as they were collected
    std::uint32_t row;              ///< their final row
};

/// The per-object data of an effect: unlit, and already in world space. Many of them share a draw call, so
/// this holds its material too.
struct EffectData {
    glm::vec4 color{1}, textureTransform{1, 1, 0, 0};
    glm::vec4 look{0}; ///< intensity, pull toward the viewer, mip bias
    std::uint32_t flags = 0, options = 0;
    glm::uvec2 vertexLights{0};
    bool operator==(const EffectData&) const = default;
};
static_assert(sizeof(EffectData) == sizeof(ObjectData));

/// One draw call.
struct Draw {
    const Mesh* mesh;
    MeshDevice* device;
    std::uint32_t firstIndex, indexCount, instances;
    std::uint32_t objects; ///< their offset in the uniforms
    std::uint32_t bones;   ///< likewise, or kNoBones
    std::uint32_t material;
    bool mirrored;
    std::uint32_t firstTexture = 0, textures = 0; ///< of effects
};

struct DrawList::State {
    View view;
    Lighting lighting;
    ShadowMaps shadows;
    MaterialSet materials;
    CameraData camera;

    // Collected.
    struct Order {
        std::uint64_t key;
        std::uint32_t item;
        bool operator<(const Order& o) const { return key != o.key ? key < o.key : item < o.item; }
    };
    std::vector<Item> items;
    std::vector<Order> seen;
    std::array<std::vector<Order>, 2> casters;
    std::vector<ObjectData> objects;
    std::vector<Skeleton> skeletons;
    std::vector<std::uint32_t> skeletonOrder;
    std::vector<glm::vec4> boneRows;
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    std::size_t patchIndex = 0; ///< where the last patch begins
    std::uint32_t patchVertex = 0;
    Pose pose;
    Bounds bounds; ///< of the renderer that is asked to draw itself

    // Finished.
    std::vector<Draw> draws;
    std::array<std::vector<Draw>, 2> shadowDraws;
    std::vector<std::uint32_t> patchIndices; ///< those of all patches, in the order of the draws
    std::vector<const Texture*> effectTextures;
    std::vector<EffectData> effects; ///< of the draw that is being put together
    /// Cameras, materials, objects and bones, each aligned as the GPU requires. Only the first bytes are in
    /// use: clearing those that are overwritten anyway would take time.
    std::vector<std::byte> uniforms;
    std::size_t uniformBytes = 0;
    /// Camera blocks for the main pass, the shadow maps, and the main pass again once depth is readable.
    std::array<std::uint32_t, 4> cameras{};
    int surfaces = 0;
};

} // namespace eng::gfx
