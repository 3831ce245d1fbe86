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

/// The bounding sphere of the view between two distances. Its size doesn't change as the camera rotates.
Sphere around(const View& view, float from, float to) {
    // Half extents of the view at distance 1, or at any distance if orthographic.
    const float x = 1 / std::max(std::fabs(view.projection[0][0]), 1e-4f);
    const float y = 1 / std::max(std::fabs(view.projection[1][1]), 1e-4f);
    const float corner = x * x + y * y;
    Sphere sphere;
    float along;
    if (view.orthographic) {
        along = (from + to) * 0.5f;
        sphere.radius = std::sqrt(corner + (to - from) * (to - from) * 0.25f);
    } else {
        // Equidistant from the near and far corners, or else at the centre of the far plane.
        along = std::min((from + to) * 0.5f * (1 + corner), to);
        sphere.radius = std::sqrt(corner * to * to + (to - along) * (to - along));
    }
    sphere.center = view.position + view.forward * along;
    // Quantized, so that rounding errors of a moving camera don't change the texel size.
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
    const std::array<Sphere, 2> spheres{around(view, view.nearPlane, split),
                                        around(view, view.nearPlane, end)};
    // Both end at the same distance from the sun, so that the fine one alone can shade whatever lies behind
    // its casters.
    const float last = std::max(glm::dot(spheres[0].center, along) + spheres[0].radius,
                                glm::dot(spheres[1].center, along) + spheres[1].radius);
    for (std::size_t i = 0; i < all.maps.size(); ++i) {
        Map& map = all.maps[i];
        const Sphere& sphere = spheres[i];
        map.texel = 2 * sphere.radius / static_cast<float>(all.size);
        const auto snapped = [&](const glm::vec3& axis) {
            return std::floor(glm::dot(sphere.center, axis) / map.texel) * map.texel;
        };
        const float x = snapped(right), y = snapped(up),
                    first = glm::dot(sphere.center, along) - sphere.radius;
        const float scale = 1 / sphere.radius, depthScale = 2 / (last - first);
        glm::mat4& m = map.worldToClip;
        for (int k = 0; k < 3; ++k) {
            m[k][0] = right[k] * scale;
            m[k][1] = up[k] * scale;
            m[k][2] = along[k] * depthScale;
        }
        m[3] = {-x * scale, -y * scale, -first * depthScale - 1, 1};
        map.casters = Frustum::of(m);
        map.casters.setPlane(4, {0, 0, 0, 1}); // includes casters nearer to the sun
        const glm::mat4 half(0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1);
        map.worldToMap = half * m;
    }
    return all;
}

bool ShadowMaps::needsCoarseMap(const Bounds& bounds) const {
    const Map &fine = maps[0], &coarse = maps[1];
    if (!coarse.casters.touches(bounds)) return false;
    const glm::vec3 half = bounds.extents;
    if (2 * std::max({half.x, half.y, half.z}) < coarse.texel * 0.6f) return false;
    const glm::mat4& m = fine.worldToClip;
    const glm::vec3 middle = transformPoint(m, bounds.center), reach = glm::abs(glm::vec3(m[0])) * half.x +
                                                                       glm::abs(glm::vec3(m[1])) * half.y +
                                                                       glm::abs(glm::vec3(m[2])) * half.z;
    // Surfaces use the fine map up to 0.98, and sample up to five coarse texels away.
    const float inside = 0.98f - 5 * coarse.texel * 2 / (fine.texel * static_cast<float>(size));
    return std::max(std::fabs(middle.x) + reach.x, std::fabs(middle.y) + reach.y) > inside ||
           std::fabs(middle.z) + reach.z > 1;
}

} // namespace eng::gfx
