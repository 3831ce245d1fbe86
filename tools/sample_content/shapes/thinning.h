#pragma once

#include "tools/sample_content/shapes/shape.h"

#include <functional>

namespace sample {

/// How far a thinned shape may differ from the full one.
struct Thinning {
    float error;   ///< metres
    float longest; ///< no edge grows beyond it: joints need points to bend
};

/// Leaves out points that the form can do without. Lines between parts stay where they are, so do all
/// remaining points.
void Thin(Shape& shape, const std::function<int(const glm::vec3& middle)>& partOf, const Thinning& limits);

} // namespace sample
