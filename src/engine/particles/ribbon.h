#pragma once

#include "engine/space.h"

#include <vector>

/// A camera-facing ribbon through a list of points.
namespace eng {
class Renderer;
}
namespace eng::gfx {
class DrawList;
}

namespace eng::detail {

struct RibbonPoint {
    glm::vec3 position{0};
    float width = 1;
    float along = 0; ///< 0..1, of the texture
    Color color;

    RibbonPoint() = default;
    RibbonPoint(const glm::vec3& where, float wide, float part, const Color& tint)
        : position(where), width(wide), along(part), color(tint) {}
};

/// Bends get `cornerVertices` more cross-sections, on an arc. The caller may reuse the points afterwards.
void drawRibbon(gfx::DrawList& list, const Renderer& renderer, const Bounds& bounds,
                const std::vector<RibbonPoint>& points, int cornerVertices, bool closed = false);

} // namespace eng::detail
