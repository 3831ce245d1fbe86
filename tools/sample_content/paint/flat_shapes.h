/*
 * Measures how far a point lies from the edge of simple plane shapes, with no state kept between
 * calls. Arc is a chain of tapered Stroke pieces, and Outline takes the largest of its edges'
 * half-plane distances. Oval and Outline give estimates rather than exact distances away from the
 * edge.
 */
#pragma once

#include <glm/glm.hpp>

#include <algorithm>
#include <cmath>
#include <initializer_list>

/// Shapes in a plane as signed distances, negative inside. Combine them with std::min, std::max and minus.
namespace sample::flat {

inline float Disc(glm::vec2 p, glm::vec2 center, float radius) { return glm::length(p - center) - radius; }

inline float Oval(glm::vec2 p, glm::vec2 center, glm::vec2 radii) {
    const glm::vec2 q = p - center;
    // The ratio turns the stretched distance back into plane units: radii (2, 1) and q = (4, 0)
    // give scaled 2 and slope 1, so 2. At the centre slope is 0, hence the fallback.
    const float scaled = glm::length(q / radii), slope = glm::length(q / (radii * radii));
    return slope > 1e-5f ? scaled * (scaled - 1) / slope : -std::min(radii.x, radii.y);
}

inline float Box(glm::vec2 p, glm::vec2 center, glm::vec2 half, float round = 0) {
    // Rounding shrinks the box first and is taken off again below, so the outer size stays `half`.
    const glm::vec2 out = glm::abs(p - center) - (half - round);
    return glm::length(glm::max(out, glm::vec2(0))) + std::min(std::max(out.x, out.y), 0.0f) - round;
}

/// A stroke whose half width runs from `wa` to `wb`.
inline float Stroke(glm::vec2 p, glm::vec2 a, glm::vec2 b, float wa, float wb) {
    const glm::vec2 delta = b - a;
    // The lower bound on the divisor lets a and b coincide; the stroke is then a disc of radius
    // wa.
    const float t = std::clamp(glm::dot(p - a, delta) / std::max(glm::dot(delta, delta), 1e-9f), 0.0f, 1.0f);
    return glm::length(p - a - delta * t) - (wa + (wb - wa) * t);
}
inline float Stroke(glm::vec2 p, glm::vec2 a, glm::vec2 b, float w) { return Stroke(p, a, b, w, w); }

/// An arc through three points, thickest in the middle.
inline float Arc(glm::vec2 p, glm::vec2 a, glm::vec2 middle, glm::vec2 b, float ends, float thick) {
    // Control point that makes the curve pass through `middle` at t = 0.5.
    const glm::vec2 bend = middle * 2.0f - (a + b) * 0.5f;
    float nearest = 1e9f;
    glm::vec2 last = a;
    float lastWidth = ends;
    constexpr int kSteps = 14;
    for (int i = 1; i <= kSteps; ++i) {
        const float t = static_cast<float>(i) / kSteps;
        const glm::vec2 at = a * ((1 - t) * (1 - t)) + bend * (2 * t * (1 - t)) + b * (t * t);
        const float width = ends + (thick - ends) * 4 * t * (1 - t);
        nearest = std::min(nearest, Stroke(p, last, at, lastWidth, width));
        last = at;
        lastWidth = width;
    }
    return nearest;
}

/// A convex outline, counter-clockwise with y up.
inline float Outline(glm::vec2 p, std::initializer_list<glm::vec2> corners, float round = 0) {
    float distance = -1e9f;
    for (const glm::vec2* a = corners.begin(); a != corners.end(); ++a) {
        const glm::vec2 b = a + 1 == corners.end() ? *corners.begin() : a[1];
        const glm::vec2 delta = glm::normalize(b - *a);
        // For counter-clockwise corners this normal points outwards. Equal neighbouring corners
        // would give a zero delta, which can't be normalized.
        distance = std::max(distance, glm::dot(p - *a, glm::vec2(delta.y, -delta.x)));
    }
    return distance - round;
}

} // namespace sample::flat
