/*
 * Paints two tiling textures on the CPU, each on first use, and keeps them for later calls. A hash
 * of lattice cells feeds a smooth and a cellular noise, octaves() sums these at doubling
 * frequencies, and paint() evaluates the result for each pixel. Whole numbers of cells across the
 * texture and the wrapping in latticeValue() make opposite edges meet.
 */
#include "engine/graphics/programs.h"
#include "engine/random.h"
#include "engine/space.h"

#include <array>
#include <cmath>

namespace eng::gfx {
namespace {

/// Random values on a tiling lattice.
std::uint32_t latticeValue(int x, int y, int period, std::uint32_t seed) {
    // The remainder of a negative number is negative in C++, hence the second step: with period 4,
    // -1 becomes 3, the last cell.
    const auto wrap = [&](int v) { return static_cast<std::uint32_t>(((v % period) + period) % period); };
    std::uint32_t h = wrap(x) * 0x8da6b343u ^ wrap(y) * 0xd8163841u ^ seed * 0xcb1ab31fu;
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    h = (h ^ h >> 12) * 0x297a2d39u;
    return h ^ h >> 15;
}

/// Smooth noise between -1 and 1, with `period` cells across the texture.
float valueNoise(glm::vec2 at, int period, std::uint32_t seed) {
    at *= static_cast<float>(period);
    const int x = static_cast<int>(std::floor(at.x)), y = static_cast<int>(std::floor(at.y));
    const glm::vec2 inside = at - glm::vec2(x, y);
    // The hash picks a direction for each corner, 0x4000 being a quarter turn, and the corner
    // contributes the dot product of that direction with the offset from it. The noise is
    // therefore 0 at the lattice points.
    const auto corner = [&](int dx, int dy) {
        const float angle =
            static_cast<float>(latticeValue(x + dx, y + dy, period, seed) & 0xffffu) * (kTwoPi / 65536);
        return std::cos(angle) * (inside.x - static_cast<float>(dx)) +
               std::sin(angle) * (inside.y - static_cast<float>(dy));
    };
    // The curve 6t^5 - 15t^4 + 10t^3 has zero first and second derivatives at 0 and 1, so cell
    // borders show no creases.
    const glm::vec2 t = inside * inside * inside * (inside * (inside * 6.0f - 15.0f) + 10.0f);
    const float low = corner(0, 0) + (corner(1, 0) - corner(0, 0)) * t.x;
    const float high = corner(0, 1) + (corner(1, 1) - corner(0, 1)) * t.x;
    // Unscaled, the peak is about 0.71; the factor lifts it to about 1.06, and byte() clamps what
    // goes beyond the range.
    return (low + (high - low) * t.y) * 1.5f;
}

/// Cellular noise: 1 at each cell's feature point.
float cellularNoise(glm::vec2 at, int period, std::uint32_t seed) {
    at *= static_cast<float>(period);
    const int x = static_cast<int>(std::floor(at.x)), y = static_cast<int>(std::floor(at.y));
    // A squared distance, above the 2 that a point in the same cell can reach.
    float nearest = 4;
    for (int dy = -1; dy <= 1; ++dy) {
        for (int dx = -1; dx <= 1; ++dx) {
            const std::uint32_t h = latticeValue(x + dx, y + dy, period, seed);
            // The position uses the unwrapped cell while the hash wraps, so distances stay right
            // across the texture's edge.
            const glm::vec2 point(static_cast<float>(x + dx) + static_cast<float>(h & 0xffffu) / 65536,
                                  static_cast<float>(y + dy) + static_cast<float>(h >> 16) / 65536);
            const glm::vec2 away = point - at;
            nearest = std::min(nearest, glm::dot(away, away));
        }
    }
    // Feature points outside the 3 x 3 cells are at least 1 away, where the result is 0 anyway, so
    // searching further would change nothing.
    return 1 - std::min(std::sqrt(nearest), 1.0f);
}

// Each layer gets its frequency (1, 2, 4, ...) and its number, which callers add to the seed so
// that layers differ. Dividing by the total, 0.875 for three layers, keeps the range of a single
// layer. `count` must be at least 1.
template <class F> float octaves(F&& layer, int count) {
    float sum = 0, weight = 0.5f, total = 0;
    for (int i = 0; i < count; ++i, weight *= 0.5f) {
        sum += layer(1 << i, static_cast<std::uint32_t>(i)) * weight;
        total += weight;
    }
    return sum / total;
}

std::uint8_t byte(float x) { return static_cast<std::uint8_t>(clamp01(x) * 255 + 0.5f); }

template <class F> Ref<Texture> paint(int size, const char* name, F&& pixel) {
    Bitmap bitmap(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // Coordinates run from 0 up to, but not including, 1, so that the first column isn't
            // repeated at the right edge.
            bitmap.at(x, y) = pixel(glm::vec2(x, y) / static_cast<float>(size));
        }
    }
    const Ref<Texture> texture = Texture::create(bitmap, true, name);
    texture->setWrap(Wrap::Repeat);
    return texture;
}

} // namespace

const Texture& noiseTexture() {
    static Ref<Texture>& cached = *new Ref<Texture>;
    if (!cached) {
        cached = paint(256, "Noise", [](glm::vec2 at) {
            const float soft =
                octaves([&](int f, std::uint32_t i) { return valueNoise(at, 4 * f, 11 + i); }, 4) * 0.5f +
                0.5f;
            const float round =
                octaves([&](int f, std::uint32_t i) { return cellularNoise(at, 5 * f, 31 + i); }, 3);
            const float wisps =
                octaves([&](int f, std::uint32_t i) { return valueNoise(at, 8 * f, 51 + i); }, 4) * 0.5f +
                0.5f;
            // Multiplying by 256 restores the exact pixel number, so each pixel has its own
            // unsmoothed value.
            const auto grain = static_cast<std::uint8_t>(
                latticeValue(static_cast<int>(at.x * 256), static_cast<int>(at.y * 256), 256, 7) & 255u);
            // The first channel's sum can run from about -0.12 to 1.18 and is clamped. Values of
            // 0.5 for both give 0.53, stored as 135.
            return Pixel{byte(soft * 0.55f + round * 0.75f - 0.12f), byte(wisps), grain, 255};
        });
    }
    return *cached;
}

const Texture& rippleTexture() {
    static Ref<Texture>& cached = *new Ref<Texture>;
    if (!cached) {
        const auto height = [](glm::vec2 at) {
            return octaves([&](int f, std::uint32_t i) { return valueNoise(at, 6 * f, 71 + i); }, 3);
        };
        cached = paint(128, "Ripples", [&](glm::vec2 at) {
            const float step = 1.0f / 128, here = height(at);
            // Differences to the next texel on the right and below. At the last texel these read
            // coordinate 1, which wraps to 0, so the slopes tile as well.
            const glm::vec2 slope =
                glm::vec2(height(at + glm::vec2(step, 0)), height(at + glm::vec2(0, step))) - here;
            // Slopes are stored around 0.5, so a flat spot gives 128 and a slope of 0.1 gives
            // 0.74, or 189.
            return Pixel{byte(0.5f + slope.x * 2.4f), byte(0.5f + slope.y * 2.4f), byte(0.5f + here * 0.3f),
                         255};
        });
    }
    return *cached;
}

} // namespace eng::gfx
