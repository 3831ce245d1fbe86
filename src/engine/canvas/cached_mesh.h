#pragma once

#include "engine/ui_mesh.h"

#include <cstdint>
#include <vector>

namespace eng::canvas {

/// The GPU vertex format. Everything that may change without a mesh rebuild is in the record.
struct DeviceVertex {
    glm::vec2 position, uv;
    Pixel color;
    std::uint32_t record;
};

/// A graphic's finished mesh as quads: lower left, upper left, upper right, lower right; a lone triangle
/// repeats its last corner. Built as if the graphic were opaque, so that fading needs no rebuild.
struct CachedMesh {
    std::vector<DeviceVertex> vertices;
    glm::vec2 low{0}, high{0}; ///< bounds of all vertices
    glm::vec2 size{-1};        ///< of the rectangle it was built for
    float scale = 0;           ///< pixels per unit; only glyphs depend on it
    int atlasGeneration = -1;
    int version = 0; ///< changes with each build
    enum class Kind : std::uint8_t { Other, Image, Text } kind = Kind::Other;

    // Maintained by the `RenderData` that draws it.
    int renderData = 0; ///< its number
    int entry = -1;
    glm::vec3 lastPosition{1e9f}; ///< its position in the previous frame
    glm::vec2 lastScale{0};

    int quads() const { return static_cast<int>(vertices.size() / 4); }
};

/// Rebuilds the mesh if it is out of date.
void refresh(Graphic& graphic, const glm::vec2& size, float scale);
/// The number of meshes built since startup.
int meshesBuilt();

} // namespace eng::canvas
