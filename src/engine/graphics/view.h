#pragma once

#include "engine/render.h"

#include <array>
#include <cmath>

/// A camera's view data, computed once per render.
namespace eng::gfx {

/// Six inward-facing planes. Their coordinates are stored apart and filled up to eight, so that processors
/// test several planes at once.
class Frustum {
public:
    static Frustum of(const glm::mat4& worldToClip);
    void setPlane(std::size_t i, const glm::vec4& plane) {
        _x[i] = plane.x;
        _y[i] = plane.y;
        _z[i] = plane.z;
        _w[i] = plane.w;
    }
    bool touches(const Bounds& bounds) const {
        const glm::vec3 &center = bounds.center, &half = bounds.extents;
        int outside = 0;
        for (std::size_t i = 0; i < kLanes; ++i) {
            const float middle = _x[i] * center.x + _y[i] * center.y + _z[i] * center.z;
            const float reach =
                std::abs(_x[i]) * half.x + std::abs(_y[i]) * half.y + std::abs(_z[i]) * half.z;
            outside |= middle + reach + _w[i] < 0 ? 1 : 0;
        }
        return outside == 0;
    }

private:
    static constexpr std::size_t kLanes = 8;
    std::array<float, kLanes> _x{}, _y{}, _z{}, _w{};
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
