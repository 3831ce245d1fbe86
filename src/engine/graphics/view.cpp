/*
 * Cameras are turned into matrices, and points are converted between world, viewport and screen
 * with them. View::of() collects one camera's values for a render, including the culling planes
 * derived from the combined matrix. The conversions to and from the screen go through the
 * viewport, where 0 to 1 spans the target, and carry the distance in front of the camera as z.
 * Cameras enter the world's registry on construction and leave it on destruction, and mainCamera()
 * searches that registry.
 */
#include "engine/graphics/view.h"

#include "engine/display.h"
#include "engine/graphics/world.h"

#include <algorithm>
#include <cmath>

namespace eng {
namespace gfx {

Frustum Frustum::of(const glm::mat4& m) {
    // glm stores columns, so a row is gathered across all four. A point is inside if -w <= x <= w
    // in clip space, and likewise for y and z, so row 3 plus or minus an axis row gives a plane
    // that is positive inside.
    const auto row = [&](int i) { return glm::vec4(m[0][i], m[1][i], m[2][i], m[3][i]); };
    Frustum frustum;
    for (int axis = 0; axis < 3; ++axis) {
        // The planes aren't normalized, which is enough for touches(), as it only looks at the
        // sign. The two unused lanes stay zero and never reject anything.
        frustum.setPlane(static_cast<std::size_t>(axis) * 2, row(3) + row(axis));
        frustum.setPlane(static_cast<std::size_t>(axis) * 2 + 1, row(3) - row(axis));
    }
    return frustum;
}

View View::of(const Camera& camera) {
    View view;
    const Object& object = camera.object();
    const glm::vec2 size = camera.pixelSize();
    view.worldToView = camera.worldToView();
    view.projection = camera.projection();
    view.worldToClip = view.projection * view.worldToView;
    view.position = object.position();
    view.right = object.right();
    view.up = object.up();
    view.forward = object.forward();
    view.frustum = Frustum::of(view.worldToClip);
    view.layerMask = camera.layerMask;
    view.orthographic = camera.orthographic;
    view.nearPlane = camera.nearPlane;
    view.farPlane = camera.farPlane;
    view.width = static_cast<int>(size.x);
    view.height = static_cast<int>(size.y);
    return view;
}

} // namespace gfx

Camera::Camera() { gfx::world().cameras.add(this); }
Camera::~Camera() { gfx::world().cameras.remove(this); }

glm::vec2 Camera::pixelSize() const {
    if (_target) return {static_cast<float>(_target->width()), static_cast<float>(_target->height())};
    // At least one pixel, as aspect() and the conversions from pixels divide by this.
    return glm::max(glm::vec2(screenSize()), glm::vec2(1));
}

float Camera::aspect() const {
    if (ownAspect > 0) return ownAspect;
    const glm::vec2 size = pixelSize();
    return size.x / size.y;
}

glm::mat4 Camera::worldToView() const {
    // The transform without scale; view space looks along -z.
    const Object& at = object();
    const glm::vec3 position = at.position(), right = at.right(), up = at.up(), forward = at.forward();
    glm::mat4 m(1);
    for (int i = 0; i < 3; ++i) {
        m[i][0] = right[i];
        m[i][1] = up[i];
        m[i][2] = -forward[i];
    }
    // Moves the camera's position to the origin. For a camera at z = -10 that looks along +z, the
    // world's origin gets a view z of -10, which is 10 units ahead.
    m[3] = {-glm::dot(right, position), -glm::dot(up, position), glm::dot(forward, position), 1};
    return m;
}

glm::mat4 Camera::projection() const {
    if (_ownProjection) return *_ownProjection;
    // A perspective projection needs a near plane in front of the eye; an orthographic one also
    // works with zero or a negative value.
    const float nearest = orthographic ? nearPlane : std::max(nearPlane, 0.001f);
    // A far plane that isn't beyond the near one is moved just behind it, since `depth` is a
    // divisor below.
    const float farthest = std::max(farPlane, nearest + 0.001f), depth = farthest - nearest;
    glm::mat4 m(0);
    if (orthographic) {
        const float half = std::max(orthographicHalfHeight, 1e-5f);
        m[0][0] = 1 / (half * aspect());
        m[1][1] = 1 / half;
        m[2][2] = -2 / depth;
        m[3][2] = -(farthest + nearest) / depth;
        m[3][3] = 1;
    } else {
        // The field of view is the vertical one: 90 degrees give a zoom of 1, and with an aspect
        // of 2 the horizontal scale is 0.5.
        const float zoom = 1 / std::tan(glm::radians(clampLow(fieldOfView, 0.01f, 179.0f)) * 0.5f);
        m[0][0] = zoom / aspect();
        m[1][1] = zoom;
        m[2][2] = -(farthest + nearest) / depth;
        m[2][3] = -1;
        m[3][2] = -2 * farthest * nearest / depth;
    }
    return m;
}

glm::vec3 Camera::worldToViewport(const glm::vec3& point) const {
    const glm::vec4 seen = worldToView() * glm::vec4(point, 1);
    const glm::vec4 clip = projection() * seen;
    // Keeps points in the eye's plane from dividing by zero; their coordinates become huge
    // instead.
    const float w = std::fabs(clip.w) > 1e-9f ? clip.w : 1e-9f;
    // z is the distance along the view direction, not the depth buffer's value, and
    // viewportToWorld() expects the same.
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, -seen.z};
}
glm::vec3 Camera::worldToScreen(const glm::vec3& point) const {
    return worldToViewport(point) * glm::vec3(pixelSize(), 1);
}

glm::vec3 Camera::viewportToWorld(const glm::vec3& point) const {
    // View-space x and y are derived from the screen coordinates at this depth, for any projection.
    const glm::mat4 p = projection();
    // Recovers clip w from the depth alone. With 90 degrees and an aspect of 1, the point (0.75,
    // 0.5, 10) has w = 10 and clip x = 0.5 * 10 = 5, so it lies 5 units to the right and 10 ahead.
    const float z = -point.z, w = p[2][3] * z + p[3][3];
    const glm::vec2 clip = (glm::vec2(point) * 2.0f - 1.0f) * w;
    const glm::vec2 rest = clip - glm::vec2(p[2][0] * z + p[3][0], p[2][1] * z + p[3][1]);
    // View x and y solve two linear equations, by Cramer's rule. A custom projection may mix the
    // axes or be degenerate; in the latter case there is no solution and the camera's position is
    // returned.
    const float determinant = p[0][0] * p[1][1] - p[1][0] * p[0][1];
    if (determinant == 0) return object().position();
    const glm::vec2 seen{(rest.x * p[1][1] - rest.y * p[1][0]) / determinant,
                         (rest.y * p[0][0] - rest.x * p[0][1]) / determinant};
    const Object& at = object();
    return at.position() + at.right() * seen.x + at.up() * seen.y + at.forward() * point.z;
}
glm::vec3 Camera::screenToWorld(const glm::vec3& point) const {
    return viewportToWorld(point / glm::vec3(pixelSize(), 1));
}

Ray Camera::viewportRay(const glm::vec2& point) const {
    // Two points at neighbouring depths give the direction, which suits both projections: the rays
    // spread in perspective and run parallel in an orthographic view.
    const glm::vec3 from = viewportToWorld({point, nearPlane}), to = viewportToWorld({point, nearPlane + 1});
    return {from, normalizeSafe(to - from)};
}
Ray Camera::screenRay(const glm::vec2& pixel) const { return viewportRay(pixel / pixelSize()); }

Ref<Camera> mainCamera() {
    // The first match in the registry wins if several cameras are tagged; without any the result
    // is null.
    for (Camera* camera : gfx::world().cameras.all()) {
        if (camera->activeAndEnabled() && camera->object().taggedMainCamera()) return camera;
    }
    return {};
}

} // namespace eng
