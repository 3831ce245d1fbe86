/*
 * Paints images in floating point, layer over layer, and converts them to bytes at the end.
 * Ellipses, glows and polygons each supply a bounding box, a coverage function and a colour
 * function to one common fill, which blends them over what is already there. Calls therefore have
 * to come in order from back to front.
 */
#include "tools/sample_content/shapes/painting.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace sample {

using eng::Color;

Color Between(const Color& a, const Color& b, float t) {
    t = eng::clamp01(t);
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

Painting::Painting(int width, int height, const Color& ground)
    : _width(width), _height(height),
      _pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), ground) {}

// Replaces whole rows, alpha included, so it belongs before anything it shouldn't erase. `from`
// and `to` must differ, as their distance is a divisor.
void Painting::Gradient(const Color& low, const Color& high, float from, float to) {
    for (int y = 0; y < _height; ++y) {
        const Color color = Between(low, high, eng::smoothstep((static_cast<float>(y) - from) / (to - from)));
        std::fill_n(_pixels.begin() + static_cast<std::ptrdiff_t>(y) * _width, _width, color);
    }
}

void Painting::Fill(const eng::Rect& box, const Shape& shape, const Shade& shade) {
    // Clips the box to the image, so shapes may reach past its borders.
    const int left = std::max(static_cast<int>(box.x), 0), low = std::max(static_cast<int>(box.y), 0);
    const int right = std::min(static_cast<int>(std::ceil(box.right())) + 1, _width);
    const int high = std::min(static_cast<int>(std::ceil(box.top())) + 1, _height);
    for (int y = low; y < high; ++y) {
        for (int x = left; x < right; ++x) {
            const float fx = static_cast<float>(x) + 0.5f, fy = static_cast<float>(y) + 0.5f;
            const float covered = eng::clamp01(shape(fx, fy));
            if (covered <= 0) continue;
            const Color color = shade(fx, fy);
            Color& under = _pixels[static_cast<std::size_t>(y) * _width + x];
            // Colours aren't premultiplied, so the mix is divided by the resulting alpha. An
            // opaque colour with coverage 0.5 over alpha 0.5 gives 0.5 + 0.5 * 0.5 = 0.75, and
            // takes 0.5 / 0.75 = 2/3 of the new colour.
            const float over = covered * color.a, all = over + under.a * (1 - over);
            if (all <= 0) continue;
            under = Between(under, color, over / all).withAlpha(all);
        }
    }
}

void Painting::Ellipse(const glm::vec2& center, const glm::vec2& radii, const Color& color, float edge) {
    // The edge as a fraction of the smaller radius. With radii 20 and 10 and an edge of 1.5 it is
    // 0.15, so the soft rim is 1.5 pixels wide on the short axis and 3 on the long one.
    const float width = edge / std::min(radii.x, radii.y);
    Fill(
        {center.x - radii.x, center.y - radii.y, 2 * radii.x, 2 * radii.y},
        [&](float x, float y) { return (1 - glm::length((glm::vec2(x, y) - center) / radii)) / width; },
        [&](float, float) { return color; });
}

void Painting::Glow(const glm::vec2& center, float radius, const Color& color) {
    Fill(
        {center.x - radius, center.y - radius, 2 * radius, 2 * radius},
        [&](float x, float y) {
            // Squared below, so the light falls off quickly at first and gently near the rim:
            // halfway out, 0.25 is left.
            const float near = eng::clamp01(1 - glm::distance(glm::vec2(x, y), center) / radius);
            return near * near;
        },
        [&](float, float) { return color; });
}

void Painting::Polygon(const std::vector<glm::vec2>& corners, const Color& color) {
    Polygon(corners, [&](float, float) { return color; });
}

void Painting::Polygon(const std::vector<glm::vec2>& corners, const Shade& shade) {
    glm::vec2 low(std::numeric_limits<float>::max()), high(-std::numeric_limits<float>::max());
    for (const glm::vec2& corner : corners) {
        low = glm::min(low, corner);
        high = glm::max(high, corner);
    }
    const auto inside = [&](float x, float y) {
        bool is = false;
        // `before` starts at the last corner, which closes the outline.
        for (std::size_t i = 0, before = corners.size() - 1; i < corners.size(); before = i++) {
            const glm::vec2 &a = corners[i], &b = corners[before];
            // Counts the edges to the right of the point; an odd number means inside. A level edge
            // fails the first test, so the division never has a zero divisor.
            if ((a.y > y) != (b.y > y) && x < (b.x - a.x) * (y - a.y) / (b.y - a.y) + a.x) is = !is;
        }
        return is;
    };
    // Four samples per pixel antialias the outline.
    Fill(
        {low.x, low.y, high.x - low.x, high.y - low.y},
        [&](float x, float y) {
            float covered = 0;
            for (const glm::vec2& s : {glm::vec2(-0.3f, -0.1f), {0.1f, -0.3f}, {0.3f, 0.1f}, {-0.1f, 0.3f}})
                covered += inside(x + s.x, y + s.y) ? 0.25f : 0;
            return covered;
        },
        shade);
}

eng::Bitmap Painting::Finish() const {
    eng::Bitmap image(_width, _height);
    // Clamped first, as a value outside 0 to 1 wouldn't fit in a byte.
    const auto byte = [](float x) { return static_cast<std::uint8_t>(std::lrint(eng::clamp01(x) * 255)); };
    std::transform(_pixels.begin(), _pixels.end(), image.pixels.begin(), [&](const Color& c) {
        return eng::Pixel{byte(c.r), byte(c.g), byte(c.b), byte(c.a)};
    });
    return image;
}

} // namespace sample
