/*
 * Finds where a ray enters an axis-aligned box and turns one direction towards another.
 */
#include "engine/geometry.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace eng {

std::optional<float> rayEntry(const Ray& ray, const Bounds& box) {
    const glm::vec3 low = box.low() - ray.origin, high = box.high() - ray.origin;
    float enter = 0, leave = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis) {
        const float step = ray.direction[axis];
        if (std::abs(step) < 1e-9f) {
            if (low[axis] > 0 || high[axis] < 0) return std::nullopt;
            continue;
        }
        const float atLow = low[axis] / step, atHigh = high[axis] / step;
        // A negative step swaps the near and far sides, hence min and max: low -4, high -2 and
        // step -1 give 4 and 2, so enter becomes at least 2 and leave at most 4.
        enter = std::max(enter, std::min(atLow, atHigh));
        leave = std::min(leave, std::max(atLow, atHigh));
    }
    if (enter > leave) return std::nullopt;
    return enter;
}

glm::vec3 slerpDirection(const glm::vec3& from, const glm::vec3& to, float t) {
    return slerp(kIdentity, fromTo(from, to), t) * from;
}

} // namespace eng
