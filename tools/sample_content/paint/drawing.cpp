/*
 * Paints figures onto a float image, each call blending over the earlier ones. The painting
 * methods supply a colour and opacity per pixel, and Cover finds the pixels and blends them in.
 * Pixels stay premultiplied by alpha until Finish divides it out again and rounds to bytes. Row 0
 * is the lower edge, in the ground image as well as in the result.
 */
#include "tools/sample_content/paint/drawing.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace sample {

using eng::Color;
using glm::vec2;

Drawing::Drawing(int width, int height, float unit, float outline)
    : _width(width), _height(height), _unit(unit), _outline(outline),
      _pixels(static_cast<std::size_t>(width * height), glm::vec4(0)) {}

Drawing::Drawing(const eng::Bitmap& ground, float unit, float outline)
    : Drawing(ground.width, ground.height, unit, outline) {
    for (std::size_t i = 0; i < _pixels.size(); ++i) {
        const auto [r, g, b, a] = ground.pixels[i];
        _pixels[i] = glm::vec4(glm::vec3(r, g, b) / 255.0f, 1) * (static_cast<float>(a) / 255);
    }
}

// Skipping by one sample works because a block's corners are about 5.7 pixels from its centre,
// less than the 8 allowed. Figures must therefore not overstate their distance much, or blocks at
// their edge go missing.
template <class Paint> void Drawing::Cover(const Figure& figure, float margin, const Paint& paint) {
    constexpr int kBlock = 8;
    const vec2 center = vec2(_width, _height) / 2.0f;
    for (int bottom = 0; bottom < _height; bottom += kBlock) {
        for (int left = 0; left < _width; left += kBlock) {
            // Most blocks are far from the figure, which one sample at their centre shows.
            if (figure((vec2(left, bottom) + kBlock / 2.0f - center) * _unit) > margin + kBlock * _unit)
                continue;
            for (int y = bottom; y < std::min(bottom + kBlock, _height); ++y) {
                for (int x = left; x < std::min(left + kBlock, _width); ++x) {
                    const vec2 point = (vec2(x, y) + 0.5f - center) * _unit;
                    const float distance = figure(point);
                    if (distance > margin + _unit) continue;
                    const Color color = paint(point, distance);
                    // Lighting can push a channel above 1, so it is clamped before blending, not
                    // just at the end.
                    const glm::vec3 rgb = glm::clamp(glm::vec3(color.r, color.g, color.b), 0.0f, 1.0f);
                    glm::vec4& pixel = _pixels[static_cast<std::size_t>(y) * _width + x];
                    // With a premultiplied pixel this mix is the usual "over" blend. White at
                    // opacity 0.5 on an empty pixel gives 0.5 in all four channels.
                    pixel = glm::mix(pixel, glm::vec4(rgb, 1), color.a);
                }
            }
        }
    }
}

float Drawing::Coverage(float distance) const { return eng::clamp01(0.5f - distance / _unit); }

// Measured over the whole image and not over the figure: 0 at the lower edge, 1 at the upper one.
// A small figure thus shows only a part of a gradient.
float Drawing::HeightFraction(vec2 point) const {
    return 0.5f + point.y / (_unit * static_cast<float>(_height));
}

Drawing& Drawing::Flat(const Color& color, const Figure& figure) { return Gradient(color, color, figure); }

Drawing& Drawing::Gradient(const Color& low, const Color& high, const Figure& figure) {
    Cover(figure, 0, [&](vec2 point, float distance) {
        const Color color = eng::lerp(low, high, HeightFraction(point));
        return color.withAlpha(color.a * Coverage(distance));
    });
    return *this;
}

Drawing& Drawing::Lit(const Color& color, const Figure& figure) {
    const float bevel = _outline * 1.5f;
    Cover(figure, 0, [&](vec2 point, float distance) {
        // Brightness rises from 0.82 at the image's bottom to 1.14 at its top.
        Color lit = color.scaled(0.82f + 0.32f * HeightFraction(point));
        if (distance > -bevel) {
            // Compares the distance one pixel higher with the one here: near 1 where the edge
            // faces up, -1 where it faces down and about 0 on vertical sides, which get no bevel.
            const float facingUp =
                std::clamp((figure(point + vec2(0, _unit)) - distance) / _unit, -1.0f, 1.0f);
            const float edge = eng::smoothstep(1 + distance / bevel) * facingUp;
            lit = edge > 0 ? eng::lerp(lit, Color(), 0.5f * edge) : lit.scaled(1 + 0.28f * edge);
        }
        return lit.withAlpha(color.a * Coverage(distance));
    });
    return *this;
}

Drawing& Drawing::Solid(const Color& color, const Figure& figure) {
    // The outline is a filled, grown copy below the figure and not just a band, so it must be
    // painted first. With a translucent colour it shows through the inside too.
    return Flat(ink::kOutline.withAlpha(color.a), figure.Grown(_outline)).Lit(color, figure);
}

Drawing& Drawing::Glow(const Color& color, const Figure& figure, float reach) {
    Cover(figure, reach, [&](vec2, float distance) {
        // Full strength inside the figure, then a quadratic falloff: halfway to the reach the
        // opacity is a quarter. The reach divides, so it has to be above 0.
        const float strength = eng::clamp01(1 - distance / reach);
        return color.withAlpha(color.a * strength * strength);
    });
    return *this;
}

eng::Bitmap Drawing::Finish() const {
    const auto byte = [](float value) {
        return static_cast<std::uint8_t>(std::lround(eng::clamp01(value) * 255));
    };
    eng::Bitmap image(_width, _height);
    for (std::size_t i = 0; i < _pixels.size(); ++i) {
        const glm::vec4& pixel = _pixels[i];
        // Empty pixels take the outline's colour, so that filtering leaves no light fringe.
        const glm::vec3 rgb = pixel.a > 0.002f ? glm::vec3(pixel) / pixel.a
                                               : glm::vec3(ink::kOutline.r, ink::kOutline.g, ink::kOutline.b);
        image.pixels[i] = {byte(rgb.r), byte(rgb.g), byte(rgb.b), byte(pixel.a)};
    }
    return image;
}

} // namespace sample
