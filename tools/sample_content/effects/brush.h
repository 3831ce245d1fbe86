#pragma once

#include "engine/space.h"
#include "engine/texture.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

/// Procedural painting of effect textures. An image spans from (-1, -1) at its lower left corner to (1, 1).
namespace sample {

/// `ink(position)` returns the colour at a position; edges are antialiased.
template <class Ink> eng::Bitmap PaintImage(int width, int height, const Ink& ink) {
    constexpr int kSamples = 3;
    eng::Bitmap image(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            glm::vec4 sum(0);
            for (int i = 0; i < kSamples * kSamples; ++i) {
                const glm::vec2 inside =
                    (glm::vec2(i % kSamples, i / kSamples) + 0.5f) / static_cast<float>(kSamples);
                const glm::vec2 position =
                    (glm::vec2(x, y) + inside) / glm::vec2(width, height) * 2.0f - 1.0f;
                const eng::Color c = ink(position);
                const float alpha = eng::clamp01(c.a);
                sum += glm::vec4(glm::vec3(c.r, c.g, c.b) * alpha, alpha);
            }
            // Colours are weighted by alpha to avoid a dark fringe.
            const glm::vec3 color = sum.a > 0 ? glm::vec3(sum) / sum.a : glm::vec3(1);
            const auto byte = [](float v) { return static_cast<std::uint8_t>(eng::clamp01(v) * 255 + 0.5f); };
            image.at(x, y) = {byte(color.r), byte(color.g), byte(color.b),
                              byte(sum.a / (kSamples * kSamples))};
        }
    }
    return image;
}

/// White, with opacity `alpha(position)`.
template <class Alpha> eng::Bitmap PaintWhite(int width, int height, const Alpha& alpha) {
    return PaintImage(width, height, [&](const glm::vec2& p) { return eng::Color(1, 1, 1, alpha(p)); });
}

/// 1 inside of `edge`, 0 beyond it, with a soft border of that width around it.
inline float Within(float distance, float edge, float border) {
    return eng::smoothstep((edge - distance) / std::max(border, 1e-4f) + 0.5f);
}
/// A line at `middle`, `width` wide, that fades to both sides.
inline float Band(float distance, float middle, float width) {
    return eng::smoothstep(1 - std::abs(distance - middle) / width);
}

inline float Hash(int x, int y, std::uint32_t seed) {
    std::uint32_t h = seed * 0x9e3779b9u ^ static_cast<std::uint32_t>(x) * 0x85ebca6bu ^
                      static_cast<std::uint32_t>(y) * 0xc2b2ae35u;
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    h = (h ^ h >> 12) * 0x297a2d39u;
    return static_cast<float>((h ^ h >> 15) >> 8) / 16777216.0f;
}

/// Smooth noise with a feature size of 1, from 0 to 1.
inline float SmoothNoise(const glm::vec2& p, std::uint32_t seed) {
    const glm::vec2 cell = glm::floor(p), in = p - cell;
    const glm::vec2 t = in * in * (3.0f - 2.0f * in);
    const int x = static_cast<int>(cell.x), y = static_cast<int>(cell.y);
    const float low = glm::mix(Hash(x, y, seed), Hash(x + 1, y, seed), t.x),
                high = glm::mix(Hash(x, y + 1, seed), Hash(x + 1, y + 1, seed), t.x);
    return glm::mix(low, high, t.y);
}
/// The same noise with several finer octaves added.
inline float Clouds(glm::vec2 p, std::uint32_t seed) {
    float sum = 0, strength = 0.5f;
    for (std::uint32_t i = 0; i < 4; ++i, strength *= 0.5f, p *= 2.03f)
        sum += strength * SmoothNoise(p, seed + i);
    return sum / 0.9375f;
}

inline float AngleOf(const glm::vec2& p) { return std::atan2(p.y, p.x); }

/// Distance from a point to the segment between two others.
inline float DistanceToSegment(const glm::vec2& p, const glm::vec2& a, const glm::vec2& b) {
    const glm::vec2 delta = b - a;
    const float t = eng::clamp01(glm::dot(p - a, delta) / std::max(glm::dot(delta, delta), 1e-6f));
    return glm::distance(p, a + delta * t);
}

} // namespace sample
