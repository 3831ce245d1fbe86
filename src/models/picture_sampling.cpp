/*
 * Blends the four pixels around a point of a picture, weighted by nearness: `At` finds the two
 * neighbours on each axis, then two horizontal mixes are mixed vertically.
 */
#include "models/picture_sampling.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

struct Between {
    int first, second;
    float share; ///< weight of the second
};

// In a row of 5 pixels, part 0.3 is place 1.2: pixels 1 and 2 with share 0.2. At the far end both
// are the last pixel.
Between At(float part, int side) {
    const auto last = static_cast<float>(side - 1);
    const float place = eng::clampLow(part * last, 0.0f, last);
    const int first = static_cast<int>(place);
    return {first, std::min(first + 1, side - 1), place - static_cast<float>(first)};
}

glm::vec4 ColorOf(const eng::Pixel& pixel) { return glm::vec4(pixel.r, pixel.g, pixel.b, pixel.a) / 255.0f; }

} // namespace

eng::Color SampleBilinearColor(const eng::Picture& picture, float u, float v) {
    // NaN has to be turned away before `At` converts the place to an int.
    if (picture.empty() || !std::isfinite(u) || !std::isfinite(v)) return {0, 0, 0, 0};
    const Between x = At(u, picture.width), y = At(v, picture.height);
    const auto row = [&](int line) {
        return glm::mix(ColorOf(picture.at(x.first, line)), ColorOf(picture.at(x.second, line)), x.share);
    };
    const glm::vec4 color = glm::mix(row(y.first), row(y.second), y.share);
    return {color.r, color.g, color.b, color.a};
}

} // namespace lumivex
