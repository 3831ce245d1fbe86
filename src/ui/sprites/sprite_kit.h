#pragma once

#include "engine/texture.h"
#include "ui/palette.h"

#include <cmath>
#include <functional>
#include <string>
#include <string_view>

/// Helpers for all procedural UI art: every sprite is drawn pixel by pixel on its first request and then
/// cached for the lifetime of the process.
///
/// Row 0 is the bottom row, colours are straight alpha, and the helpers below have the same meaning in every
/// family.
namespace lumivex {

using eng::clamp01;
using eng::Color;
using SpriteRef = eng::Ref<eng::Sprite>;

inline constexpr Color kTransparent{0, 0, 0, 0};

inline float Number(int i) { return static_cast<float>(i); }
/// 0 at the bottom of a round image, 1 at its top.
inline float Vertical(float ny) { return clamp01(ny * 0.5f + 0.5f); }

/// All channels, alpha included; t is not clamped.
inline Color Mix(const Color& a, const Color& b, float t) {
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}
/// Red, green and blue only.
inline Color MixRgb(const Color& a, const Color& b, float t) { return Mix(a, b, t).withAlpha(a.a); }
inline Color Faded(const Color& c, float alphaFactor) { return c.withAlpha(c.a * alphaFactor); }
/// Bottom, middle and top at t = 0, 0.5 and 1.
inline Color Ombre(const Color& bottom, const Color& middle, const Color& top, float t) {
    return t < 0.5f ? Mix(bottom, middle, clamp01(2 * t)) : Mix(middle, top, clamp01(2 * (t - 0.5f)));
}
/// 1 well inside the circle of radius `edge`, 0 on it, over a band 1 / k wide.
inline float EdgeFade(float r, float edge, float k) { return clamp01((edge - r) * k); }
/// A tent: 1 on the circle r = c, 0 at distance 1 / k.
inline float Band(float r, float c, float k) { return clamp01(1 - std::abs(r - c) * k); }

/// How much of a pixel lies outside the circle of radius `edge`, in a round image of that size.
inline float Outside(float r, float edge, float size) { return clamp01((r - edge) * size * 0.5f + 0.5f); }

/// Signed distance in pixels to a box with round corners: negative inside, 0 on the outline.
struct RoundBox {
    float cx, cy, hx, hy, radius;

    float operator()(float x, float y) const {
        const float dx = std::abs(x - cx) - hx, dy = std::abs(y - cy) - hy;
        const float ox = dx > 0 ? dx : 0, oy = dy > 0 ? dy : 0;
        const float inside = dx > dy ? dx : dy;
        return (inside < 0 ? inside : 0) + std::sqrt(ox * ox + oy * oy) - radius;
    }
    /// How much of a pixel at that distance lies outside `border`. Along the sides whole rows are in or out;
    /// only the corners need partial coverage.
    float beyond(float distance, float border) const {
        const float firstRow = cx - hx - radius, phase = firstRow - std::floor(firstRow);
        return clamp01(distance - phase - std::floor(border - phase));
    }
};

/// Blends two adjacent bands of a shape: `fraction` of the pixel belongs to the outer one. Evaluates only the
/// bands that contribute.
template <class Outer, class Inner> Color BlendBands(float fraction, const Outer& outer, const Inner& inner) {
    return fraction >= 1 ? outer() : fraction <= 0 ? inner() : Mix(inner(), outer(), fraction);
}

/// Clamps each channel to 0..1 and rounds, ties to even.
inline eng::Pixel ToPixel(const Color& c) {
    const auto byte = [](float x) { return static_cast<std::uint8_t>(std::lrint(clamp01(x) * 255.0f)); };
    return {byte(c.r), byte(c.g), byte(c.b), byte(c.a)};
}

/// Calls `pixel(x, y)` for every pixel, row by row from the bottom.
template <class Draw> eng::Bitmap DrawBitmap(int width, int height, Draw&& pixel) {
    eng::Bitmap image(width, height);
    auto* out = image.pixels.data();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) *out++ = ToPixel(pixel(x, y));
    }
    return image;
}

/// nx and ny run from -1 to 1 between the outermost pixel centres, r is their length, ang grows from +x to
/// +y.
template <class Draw> eng::Bitmap DrawCircle(int size, Draw&& pixel) {
    const float half = static_cast<float>(size - 1) * 0.5f;
    return DrawBitmap(size, size, [&](int x, int y) {
        const float nx = (static_cast<float>(x) - half) / half, ny = (static_cast<float>(y) - half) / half;
        return pixel(nx, ny, std::sqrt(nx * nx + ny * ny), [nx, ny] { return std::atan2(ny, nx); });
    });
}

struct SpriteCut {
    eng::Border border;
    float pixelsPerUnit = 100;
    bool keepPixels = false; ///< they are released after the upload otherwise
};
/// The whole image as a sprite, pivot in the centre.
SpriteRef CutSprite(const eng::Bitmap& image, std::string_view name, const SpriteCut& cut = {});

/// Returns the sprite cached under the key, or calls `draw` to create it. A destroyed sprite is recreated.
SpriteRef CachedSprite(std::string_view key, const std::function<SpriteRef()>& draw);

/// A square sprite from a polar function; the caller caches it.
template <class Draw> SpriteRef MakeCircleTexSprite(std::string_view name, int size, Draw&& pixel) {
    return CutSprite(DrawCircle(size, std::forward<Draw>(pixel)), name);
}

float EvalSegmentDist(float px, float py, float ax, float ay, float bx, float by);
/// Edges and corners count as inside, for either winding.
bool EvalTriangleHit(float px, float py, float ax, float ay, float bx, float by, float cx, float cy);

/// For tests and tools that inspect pixels: from now on, sprites keep them after upload.
void KeepSpritePixels();

} // namespace lumivex
