#pragma once

#include "tools/sample_content/paint/flat_shapes.h"

#include "engine/texture.h"

#include <functional>
#include <vector>

namespace sample {

/// One layer of an icon, from the back to the front; the icon spans from -1 to 1, y up.
struct IconLayer {
    eng::Color color;
    std::function<float(glm::vec2)> distance;
};
/// 64 x 64: light from above, a darker bottom, and one dark outline around everything.
eng::Bitmap Icon(const std::vector<IconLayer>& layers);

/// Outlines that many icons use.
float StarShape(glm::vec2 p, glm::vec2 center, float outer, float inner, int points);
float ShieldShape(glm::vec2 p, float size);

} // namespace sample
