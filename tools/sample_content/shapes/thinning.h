#pragma once

#include "tools/sample_content/shapes/shape.h"

#include <functional>
#include <vector>

namespace sample {

/// How far a thinned shape may differ from the full one.
struct Thinning {
    float error = 0.0025f; ///< metres
    float longest = 0.08f; ///< no edge grows beyond it: joints need points to bend
    /// How far the picture on the surface would be off in the middle of a new edge, in metres. May be empty.
    std::function<float(int part, const glm::vec3& a, const glm::vec3& b)> drift = {};
    bool keepLines = false; ///< leaves all points where parts or holes meet
};

/// Leaves out points that the form can do without. Each triangle belongs to a part; lines between parts stay
/// where they are, so do all remaining points.
void Thin(Shape& shape, std::vector<int>& parts, const Thinning& limits);
/// The same for a shape of one part with sharp edges: those stay.
Shape Thinned(const Shape& shape, float error);

/// Without the triangles that lie inside another closed piece on the same bone.
Shape WithoutHidden(const Shape& shape);

} // namespace sample
