/*
 * Draws a segmented side arc, a square slot and a slanted bar, each pixel computed from its
 * position. The flags of a call pick the cache key, so a variant is drawn on its first request and
 * later calls get the cached sprite; a new variant needs its own key or it would return another
 * one's image. The arc uses hard limits on radius and angle, while the slot and the bar derive
 * border, inside and soft edge from one distance to the outline.
 */
#include "ui/sprites/reticle_and_bars.h"
#include "engine/space.h"

namespace lumivex {

SpriteRef GetV48DualArcReticleSprite(bool isRightArc, bool isTrack) {
    const std::string name =
        std::string("V48DualArc_") + (isRightArc ? "R" : "L") + (isTrack ? "_Trk" : "_Fil");
    return CachedSprite(name, [&] {
        return MakeCircleTexSprite(name, 192, [=](float nx, float ny, float r, auto) {
            if (isRightArc ? nx <= 0 : nx >= 0) return kTransparent;
            if (r < 0.675f || r > 0.835f) return kTransparent;
            // The abs folds the left arc onto the right one, so both use angles from -90 to 90
            // with 0 at the middle.
            const float degrees = std::atan2(ny, std::abs(nx)) * 180 / eng::kPi, away = std::abs(degrees);
            // Four segments, cut at the middle and at 19.2 degrees to both sides.
            const float cut = std::min({away, std::abs(degrees - 19.2f), std::abs(degrees + 19.2f)});
            const float width = std::abs(r - 0.755f);
            if (cut < 1.5f || away > 39.3f || width > 0.068f) return kTransparent;
            // Pixels that pass the test above but fail this one form the border: next to a cut,
            // 1.5 to 2.4 degrees is border.
            const bool inner = width <= 0.044f && away <= 38 && cut >= 2.4f;
            if (isTrack) return inner ? Color(0.1f, 0.14f, 0.18f, 0.42f) : Color(0.05f, 0.08f, 0.11f, 0.64f);
            return inner ? Color(1, 1, 1, 0.98f) : Color(0.08f, 0.12f, 0.14f, 0.82f);
        });
    });
}

SpriteRef GetV48SquareHotbarSlotSprite(bool isActiveGold) {
    const std::string_view name = isActiveGold ? "V48SquareSlotGold" : "V48SquareSlotNormal";
    return CachedSprite(name, [=] {
        constexpr RoundBox box{63.5f, 63.5f, 57, 57, 5.5f};
        const auto draw = [=](int x, int y) {
            const float b = clamp01(static_cast<float>(y) / 127),
                        d = box(static_cast<float>(x), static_cast<float>(y));
            if (d > 1.2f) return kTransparent;
            const auto rim = [&] {
                return isActiveGold ? Mix({0.96f, 0.68f, 0.08f, 1}, {1, 0.9f, 0.3f, 1}, b)
                                    : Mix({0.8f, 0.87f, 0.95f, 0.82f}, {0.95f, 0.98f, 1, 0.9f}, b);
            };
            const auto well = [&] {
                const Color c = Mix({0.11f, 0.14f, 0.18f, 0.58f}, {0.18f, 0.23f, 0.29f, 0.5f}, b);
                if (!isActiveGold) return c;
                // The gold glow grows from nothing 16 pixels inside the outline to 0.38 where the
                // rim starts.
                return Mix(c, {0.98f, 0.76f, 0.16f, 0.62f}, clamp01(clamp01((d + 16) / 12.4f) * 0.38f));
            };
            // Along a side d is 0 at x = 1 and drops by one per pixel, so the gold rim is solid
            // for d = 0 to -3, four pixels, and the normal one for three.
            return Faded(BlendBands(box.beyond(d, isActiveGold ? -3.6f : -2.5f), rim, well),
                         clamp01((1.2f - d) * 1.2f));
        };
        return CutSprite(DrawBitmap(128, 128, draw), name, {{12, 12, 12, 12}});
    });
}

SpriteRef GetV48SkewedParallelogramSprite(bool isBorderTrack) {
    const std::string_view name = isBorderTrack ? "V48SkewedTrack" : "V48SkewedFill";
    return CachedSprite(name, [=] {
        const auto draw = [=](int column, int row) {
            const float x = static_cast<float>(column), y = static_cast<float>(row), t = y / 47;
            const float left = 2 + 18 * t, right = 253 - 18 * (1 - t);
            // The factor turns the horizontal distance into roughly the perpendicular one, as the
            // sides lean 18 pixels over 47 rows. Rows 0 and 47 get -1 and stay blank.
            const float inside = std::min(0.92f * std::min(x - left, right - x), std::min(46 - y, y - 1));
            if (inside < -0.9f) return kTransparent;
            const float coverage = clamp01((inside + 0.9f) * 1.15f);
            if (!isBorderTrack) {
                const float grey = clamp01(0.86f + 0.18f * t);
                return Color(grey, grey, grey, coverage);
            }
            if (inside < 1.7f) return Color(0.1f, 0.13f, 0.16f, 0.94f * coverage);
            return Faded(Mix({0.15f, 0.19f, 0.23f, 0.86f}, {0.22f, 0.27f, 0.32f, 0.84f}, t), coverage);
        };
        return CutSprite(DrawBitmap(256, 48, draw), name);
    });
}

} // namespace lumivex
