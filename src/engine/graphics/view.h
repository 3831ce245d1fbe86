#pragma once

#include "engine/render.h"

#include <array>

/// A camera's view data, computed once per render.
namespace eng::gfx {

/// Six inward-facing planes.
struct Frustum {
    std::array<glm::vec4, 6> planes{};

    static Frustum of(const glm::mat4& worldToClip);
    bool touches(const Bounds& bounds) const {
        for (const glm::vec4& plane : planes) {
            const glm::vec3 normal(plane);
            if (glm::dot(normal, bounds.center) + glm::dot(glm::abs(normal), bounds.extents) + plane.w < 0) {
                return false;
            }
        }
        return true;
    }
};

struct View {
    glm::mat4 worldToView{1}, projection{1}, worldToClip{1};
    glm::vec3 position{0}, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    Frustum frustum;
    std::uint32_t layerMask = kAllLayers;
    bool orthographic = false;
    float nearPlane = 0.1f, farPlane = 1000;
    int width = 1, height = 1; ///< of the target, in pixels

    static View of(const Camera& camera);
    /// The sort distance for blended surfaces: from the eye, or along the view direction for an orthographic
    /// camera.
    float distance(const glm::vec3& point) const {
        return orthographic ? glm::dot(point - position, forward) : glm::distance(point, position);
    }
};

} // namespace eng::gfx
