#pragma once

#include "tools/sample_content/shapes/shape.h"

#include <functional>
#include <vector>

namespace sample {

/// How far a decimated shape may deviate from the original.
struct DecimationLimits {
    float error = 0.0025f; ///< metres
    float longest = 0.08f; ///< max edge length: joints need vertices to bend
    /// The texture distortion at the midpoint of a new edge, in metres. May be empty.
    std::function<float(int part, const glm::vec3& a, const glm::vec3& b)> drift = {};
    bool keepLines = false; ///< keeps all vertices on part boundaries and holes
};

/// Removes the vertices that the shape doesn't need. Each triangle belongs to a part; part boundaries and the
/// remaining vertices don't move.
void Decimate(Shape& shape, std::vector<int>& parts, const DecimationLimits& limits);
/// The same for a shape of one part with hard edges, which are preserved.
Shape Decimated(const Shape& shape, float error);

/// Without the triangles that lie inside another closed piece on the same bone.
Shape WithoutHidden(const Shape& shape);

} // namespace sample
