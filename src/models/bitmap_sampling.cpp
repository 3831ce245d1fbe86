/*
 * Blends the four pixels around a point, first along two rows and then between them.
 */
#include "models/bitmap_sampling.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

struct Between {
    int first, second;
    float fraction; ///< weight of the second
};

// For part 0.3 and side 5 the position is 1.2: pixels 1 and 2, fraction 0.2. At part 1 both
// indices are the last pixel, so nothing is read past the edge.
Between At(float part, int side) {
    const auto last = static_cast<float>(side - 1);
    const float position = eng::clampLow(part * last, 0.0f, last);
    const int first = static_cast<int>(position);
    return {first, std::min(first + 1, side - 1), position - static_cast<float>(first)};
}

glm::vec4 ColorOf(const eng::Pixel& pixel) { return glm::vec4(pixel.r, pixel.g, pixel.b, pixel.a) / 255.0f; }

} // namespace

eng::Color SampleBilinearColor(const eng::Bitmap& image, float u, float v) {
    // NaN would survive to the integer cast, which is undefined for it.
    if (image.empty() || !std::isfinite(u) || !std::isfinite(v)) return {0, 0, 0, 0};
    const Between x = At(u, image.width), y = At(v, image.height);
    const auto row = [&](int line) {
        return glm::mix(ColorOf(image.at(x.first, line)), ColorOf(image.at(x.second, line)), x.fraction);
    };
    const glm::vec4 color = glm::mix(row(y.first), row(y.second), y.fraction);
    return {color.r, color.g, color.b, color.a};
}

} // namespace lumivex
