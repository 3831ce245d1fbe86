#pragma once

#include "engine/ui_mesh.h"

#include <cstdint>
#include <vector>

namespace eng::canvas {

/// What the device reads. Everything that may change without a new mesh stands in the record.
struct DeviceVertex {
    glm::vec2 position, uv;
    Pixel color;
    std::uint32_t record;
};

/// A graphic's finished mesh as quads: lower left, upper left, upper right, lower right; a lone triangle has
/// its last corner twice. Built as if the graphic were opaque, so that fading needs no new one.
struct Drawn {
    std::vector<DeviceVertex> vertices;
    glm::vec2 low{0}, high{0}; ///< around all vertices
    glm::vec2 size{-1};        ///< of the rectangle it was built for
    float scale = 0;           ///< pixels per unit; only letters depend on it
    int letterGeneration = -1;
    int version = 0; ///< another one with each build
    enum class Kind : std::uint8_t { Other, Image, Text } kind = Kind::Other;

    // Kept by the picture that shows it.
    int picture = 0; ///< its number
    int entry = -1;
    glm::vec3 lastAt{1e9f}; ///< where it stood in the picture before
    glm::vec2 lastReach{0};

    int quads() const { return static_cast<int>(vertices.size() / 4); }
};

/// Builds the mesh where it isn't the present one.
void refresh(Graphic& graphic, const glm::vec2& size, float scale);
/// How many meshes were built since the start.
int meshesBuilt();

} // namespace eng::canvas
