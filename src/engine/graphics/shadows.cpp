#include "engine/graphics/shadows.h"

#include "engine/display.h"

#include <algorithm>
#include <cmath>

namespace eng::gfx {
namespace {

struct Sphere {
    glm::vec3 center{0};
    float radius = 0;
};

/// Round the part of the view between two distances. It keeps its size however the camera turns.
Sphere around(const View& view, float from, float to) {
    // Half sizes of the view at distance 1, or everywhere.
    const float x = 1 / std::max(std::fabs(view.projection[0][0]), 1e-4f);
    const float y = 1 / std::max(std::fabs(view.projection[1][1]), 1e-4f);
    const float corner = x * x + y * y;
    Sphere sphere;
    float along;
    if (view.orthographic) {
        along = (from + to) * 0.5f;
        sphere.radius = std::sqrt(corner + (to - from) * (to - from) * 0.25f);
    } else {
        // As far from the near corners as from the far ones, or in the middle of the far end.
        along = std::min((from + to) * 0.5f * (1 + corner), to);
        sphere.radius = std::sqrt(corner * to * to + (to - along) * (to - along));
    }
    sphere.center = view.position + view.forward * along;
    // Steps, so that the last digits of a moving camera don't change the size of a texel.
    sphere.radius = std::ceil(sphere.radius * 8) / 8;
    return sphere;
}

} // namespace

ShadowMaps ShadowMaps::of(const View& view, const Light* sun) {
    ShadowMaps all;
    if (!sun) return all;
    const Quality& q = quality();
    const float end = std::min(q.shadowDistance, view.farPlane);
    if (!(end > view.nearPlane)) return all;
    all.size = q.shadowResolution == ShadowResolution::Low      ? 512
               : q.shadowResolution == ShadowResolution::Medium ? 1024
                                                                : 2048;
    all.end = end;
    all.strength = clamp01(sun->shadowStrength);
    all.soft = sun->shadows == ShadowKind::Soft && q.shadows == ShadowQuality::All;
    all.bias = sun->shadowBias;
    all.normalBias = sun->shadowNormalBias;

    const Object& object = sun->object();
    const glm::vec3 right = object.right(), up = object.up(), along = object.forward();
    const float split = clampLow(end * 0.16f, std::min(6.0f, end), 14.0f);
    for (std::size_t i = 0; i < all.maps.size(); ++i) {
        Map& map = all.maps[i];
        const Sphere sphere =
            i == 0 ? around(view, view.nearPlane, split) : around(view, view.nearPlane, end);
        map.texel = 2 * sphere.radius / static_cast<float>(all.size);
        const auto snapped = [&](const glm::vec3& axis) {
            return std::floor(glm::dot(sphere.center, axis) / map.texel) * map.texel;
        };
        const float x = snapped(right), y = snapped(up), z = glm::dot(sphere.center, along);
        const float scale = 1 / sphere.radius;
        glm::mat4& m = map.worldToClip;
        for (int k = 0; k < 3; ++k) {
            m[k][0] = right[k] * scale;
            m[k][1] = up[k] * scale;
            m[k][2] = along[k] * scale;
        }
        m[3] = {-x * scale, -y * scale, -z * scale, 1};
        map.casters = Frustum::of(m);
        map.casters.planes[4] = {0, 0, 0, 1}; // whatever stands nearer to the sun
        const glm::mat4 half(0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1);
        map.worldToMap = half * m;
    }
    return all;
}

} // namespace eng::gfx
