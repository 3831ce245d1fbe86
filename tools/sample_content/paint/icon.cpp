/*
 * Paints an icon by evaluating the distance functions of its layers at each sample point, and
 * supplies two outlines for such layers. Later layers replace the ink of earlier ones, while the
 * nearest distance over all layers decides where the outline goes.
 */
#include "tools/sample_content/paint/icon.h"

#include "tools/sample_content/effects/brush.h"

#include "engine/space.h"

#include <algorithm>
#include <cmath>

namespace sample {

eng::Bitmap Icon(const std::vector<IconLayer>& layers) {
    constexpr int kSide = 64;
    // Three pixels in icon units, where 64 pixels span 2: 0.09375.
    constexpr float kLine = 3.0f * 2 / kSide;
    return PaintImage(kSide, kSide, [&](const glm::vec2& p) {
        eng::Color ink(0, 0, 0, 0);
        float all = 1e9f;
        for (const IconLayer& layer : layers) {
            const float away = layer.distance(p);
            all = std::min(all, away);
            if (away > 0) continue;
            // Lit along the upper edge, in shade along the lower one.
            const float up = layer.distance(p + glm::vec2(0, 0.06f)) - away;
            // The first factor fades from 1 at the edge to 0 at a depth of 0.12. The second is
            // about 1 below an upper edge and -1 above a lower one.
            const float rim = eng::smoothstep(1 + away / 0.12f) * eng::clampLow(up / 0.06f, -1.0f, 1.0f);
            ink = layer.color.scaled(0.98f + 0.16f * p.y + 0.28f * rim).withAlpha(1);
        }
        if (all > 0 && all < kLine) return eng::Color(0.13f, 0.12f, 0.2f, 1);
        return ink;
    });
}

float StarShape(glm::vec2 p, glm::vec2 center, float outer, float inner, int points) {
    p -= center;
    const float part = eng::kPi / static_cast<float>(points);
    // Folds every point of the star onto one half sector, from 0 at a tip to `part` at an inner
    // corner, so a single edge is enough.
    const float turn = std::fabs(eng::repeat(std::atan2(p.x, p.y) + part, 2 * part) - part);
    const glm::vec2 q = glm::length(p) * glm::vec2(std::sin(turn), std::cos(turn));
    // The line from a tip to the next inner corner.
    const glm::vec2 tip(0, outer), corner = inner * glm::vec2(std::sin(part), std::cos(part));
    const glm::vec2 delta = glm::normalize(corner - tip);
    return glm::dot(q - tip, glm::vec2(-delta.y, delta.x));
}

float ShieldShape(glm::vec2 p, float size) {
    p /= size;
    // The sides narrow with the square of the depth below 0.1.
    const float x = std::fabs(p.x), foot = p.y > 0.1f ? 0 : 0.1f - p.y;
    return size * std::max({p.y - 0.88f + 0.12f * x * x, x - 0.8f + 0.62f * foot * foot, -1 - p.y});
}

} // namespace sample
