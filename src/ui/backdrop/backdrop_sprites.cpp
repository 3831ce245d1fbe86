#include "ui/backdrop/backdrop_sprites.h"

#include <algorithm>
#include <array>

namespace lumivex {
namespace {

/// White with that alpha, truncated to a byte rather than rounded.
Color WhiteWithAlpha(float alpha) { return kWhite.withAlpha(std::floor(alpha * 255) / 255); }

/// 0 at the centre of the image, 1 at the middle of its sides.
float DistanceFromMiddle(int x, int y, float half) {
    return std::hypot((static_cast<float>(x) - half) / half, (static_cast<float>(y) - half) / half);
}

/// `alpha(x, y)` gives the colour of each pixel.
template <class Draw>
SpriteRef CachedBackdropSprite(std::string_view key, int width, int height, Draw&& pixel) {
    return CachedSprite(key, [&] { return CutSprite(DrawBitmap(width, height, pixel), key); });
}

} // namespace

SpriteRef GetBackdropCloudSprite() {
    struct Puff {
        float x, y, radius;
    };
    static constexpr std::array<Puff, 5> kPuffs{
        {{36, 26, 20}, {62, 36, 26}, {88, 28, 21}, {48, 22, 18}, {76, 22, 18}}};
    return CachedBackdropSprite("backdrop_cloud", 128, 64, [](int x, int y) {
        float alpha = 0;
        for (const Puff& puff : kPuffs) {
            const float distance = std::hypot(static_cast<float>(x) - puff.x, static_cast<float>(y) - puff.y);
            alpha = std::max(alpha, 0.35f * (1 - eng::smoothstep(distance / puff.radius)));
        }
        return WhiteWithAlpha(alpha);
    });
}

SpriteRef GetBackdropStarSprite() {
    return CachedBackdropSprite("backdrop_star", 64, 64, [](int x, int y) {
        const float u = std::abs(static_cast<float>(x) - 31.5f) / 30,
                    v = std::abs(static_cast<float>(y) - 31.5f) / 30;
        // Each arm tapers to a point at the edge of the image.
        const float points =
            0.85f * (std::max(0.0f, 1 - (3.4f * v + u)) + std::max(0.0f, 1 - (v + 3.4f * u)));
        return WhiteWithAlpha(clamp01(std::max(points, clamp01(1 - 1.4f * std::hypot(u, v)))));
    });
}

SpriteRef GetBackdropSnowSprite() {
    return CachedBackdropSprite("backdrop_snow", 48, 48, [](int x, int y) {
        const float d = clamp01(1 - 1.15f * DistanceFromMiddle(x, y, 23.5f));
        return kWhite.withAlpha(d * d);
    });
}

SpriteRef GetBackdropRaySprite() {
    return CachedBackdropSprite("backdrop_rays", 128, 128, [](int x, int y) {
        const float p = (static_cast<float>(x) - 63.5f) / 63.5f, q = (static_cast<float>(y) - 63.5f) / 63.5f;
        // Close to the centre the rays are thinner than a pixel and merge.
        const float away = std::hypot(p, q), apart = clamp01(8 * away), r = clamp01(1 - away),
                    c = clamp01(0.5f + 0.5f * std::cos(12 * std::atan2(q, p)) * apart);
        return WhiteWithAlpha(r * r * (0.28f + 0.72f * c * c));
    });
}

SpriteRef GetUiSoftSnowflakeSprite() {
    return CachedBackdropSprite("V540UiSnowflake", 40, 40, [](int x, int y) {
        return kWhite.withAlpha(std::pow(clamp01(1 - DistanceFromMiddle(x, y, 19.5f)), 1.85f));
    });
}

} // namespace lumivex
