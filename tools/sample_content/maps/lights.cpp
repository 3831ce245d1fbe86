/*
 * Marks lights by shifting their texture coordinates by one whole repeat, which survives merging,
 * and later splits them off into a mesh piece of their own.
 */
#include "tools/sample_content/maps/lights.h"

#include <utility>

namespace sample {

// Lights take their colours from the texture's next repeat.

Shape Shining(Shape shape) {
    for (glm::vec2& uv : shape.uv) uv.x += 1;
    return shape;
}

MeshPiece TakeLights(Shape& shape, Look look) {
    Shape lights, rest;
    std::vector<std::uint32_t> moved;
    for (std::size_t i = 0; i < shape.positions.size(); ++i) {
        // Exactly 1 still counts as unlit, the right edge of the first repeat.
        const bool isLight = shape.uv[i].x > 1;
        Shape& target = isLight ? lights : rest;
        // Remembers each point's index in its new list, because the triangles below still use the
        // old numbers.
        moved.push_back(static_cast<std::uint32_t>(target.positions.size()));
        target.positions.push_back(shape.positions[i]);
        target.normals.push_back(shape.normals[i]);
        target.uv.push_back(shape.uv[i] - glm::vec2(isLight ? 1 : 0, 0));
    }
    for (const std::uint32_t corner : shape.triangles)
        (shape.uv[corner].x > 1 ? lights : rest).triangles.push_back(moved[corner]);
    shape = std::move(rest);
    return {std::move(lights), PalettePath(look), "s_colormap"};
}

} // namespace sample
