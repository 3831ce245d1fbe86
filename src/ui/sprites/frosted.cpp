/*
 * Draws modal panels, pill buttons and a gold-banded frame from formulas. Each getter hands
 * CachedSprite a name and a builder; the builder runs a per-pixel function through DrawBitmap and
 * cuts the bitmap with CutSprite, whose borders keep the corners out of the stretched middle. The
 * pixel functions start from d, the signed distance to a rounded box, negative inside, and choose
 * rim or face by depth. v is 0 at the bottom row and 1 at the top. Whatever changes the picture
 * must be in the name, or two variants would share a sprite.
 */
#include "ui/sprites/frosted.h"
#include "engine/space.h"

#include <fmt/format.h>

namespace lumivex {

namespace {

// v above 0.855 is the title band. On the 144-pixel picture that is row 123 and up, 21 rows, which
// fits in the 28-pixel border, so the band keeps its height when the panel is stretched.
Color modalFace(float d, float v) {
    Color c = v > 0.855f ? Mix({0.18f, 0.25f, 0.35f, 0.94f}, {0.3f, 0.4f, 0.52f, 0.95f},
                               clamp01((v - 0.855f) / 0.145f))
                         : Mix({0.08f, 0.12f, 0.18f, 0.91f}, {0.15f, 0.21f, 0.3f, 0.92f}, v);
    // Seam below the title band: 0.008 of 143 is about 1.1 pixels, so rows 122 and 123 are
    // brightened.
    if (std::abs(v - 0.855f) < 0.008f) c = Mix(c, {0.92f, 0.97f, 1, 0.65f}, 0.55f);
    if (d > -6.4f) c = Mix(c, {0.94f, 0.98f, 1, 0.92f}, clamp01(0.38f * Band(d, -5.2f, 1.1f)));
    return c;
}

Color cardFace(float v, float x) {
    // Sheen starts at v = 0.68 and peaks over the middle column; at the top centre it is 0.8 * 1 *
    // 0.12, just under a tenth.
    const float sheen = clamp01(clamp01(2.5f * (v - 0.68f)) * std::sin(eng::kPi * x / 143) * 0.12f);
    return Mix(Mix({0.13f, 0.19f, 0.27f, 0.64f}, {0.22f, 0.3f, 0.4f, 0.68f}, v), {0.94f, 0.98f, 1, 0.78f},
               sheen);
}

} // namespace

SpriteRef GetV50FrostedMovementPanelSprite(bool isModalOuter) {
    const std::string_view name = isModalOuter ? "V50FrostedModalOuter" : "V50FrostedModalCard";
    return CachedSprite(name, [=] {
        const float corner = isModalOuter ? 22.0f : 16.0f;
        // Half-size and corner radius add up to 70 for both kinds, so changing the corner never
        // changes the outer size.
        const RoundBox box{71.5f, 71.5f, 70 - corner, 70 - corner, corner};
        const auto draw = [&](int x, int y) {
            const float d = box(Number(x), Number(y)), v = Number(y) / 143;
            if (d > 0.8f) return kTransparent;
            const auto rim = [&] {
                return isModalOuter ? Mix({0.86f, 0.93f, 1, 0.94f}, {1, 1, 1, 0.98f}, v)
                                    : Mix({0.78f, 0.87f, 0.96f, 0.72f}, {0.96f, 0.99f, 1, 0.86f}, v);
            };
            const auto face = [&] { return isModalOuter ? modalFace(d, v) : cardFace(v, Number(x)); };
            // Alpha is 0 at d = 0.8 and full from about d = 0.11 inward, so the outline fades over
            // some 0.7 pixel instead of showing steps.
            return Faded(BlendBands(box.beyond(d, isModalOuter ? -3.2f : -2), rim, face),
                         clamp01((0.8f - d) * 1.45f));
        };
        return CutSprite(DrawBitmap(144, 144, draw), name, {{28, 28, 28, 28}});
    });
}

SpriteRef GetV50FrostedMovementPillSprite(int state) {
    // The index reads a three-row table and is part of the name, so it is limited first: state 7
    // draws and caches as 2.
    const int index = eng::clampLow(state, 0, 2);
    const std::string name = fmt::format("V50FrostedMovementPill_{}", index);
    return CachedSprite(name, [&] {
        struct Look {
            Color rim, rimTop, fillTop, fillBottom;
        };
        static constexpr Look looks[] = {{{0.84f, 0.91f, 0.98f, 0.88f},
                                          {1, 1, 1, 0.95f},
                                          {0.36f, 0.46f, 0.58f, 0.68f},
                                          {0.16f, 0.23f, 0.32f, 0.62f}},
                                         {{0.92f, 0.97f, 1, 0.98f},
                                          {1, 1, 1, 1},
                                          {0.54f, 0.66f, 0.8f, 0.86f},
                                          {0.32f, 0.43f, 0.56f, 0.8f}},
                                         {{1, 0.82f, 0.86f, 0.95f},
                                          {1, 1, 1, 0.95f},
                                          {0.58f, 0.25f, 0.32f, 0.86f},
                                          {0.36f, 0.16f, 0.22f, 0.82f}}};
        const Look& look = looks[index];
        constexpr RoundBox box{71.5f, 35.5f, 52.5f, 16.5f, 18};
        const auto draw = [&](int x, int y) {
            const float d = box(Number(x), Number(y)), v = Number(y) / 71, cv = clamp01(v);
            if (d > 0.8f) return kTransparent;
            Color c = Mix(look.fillBottom, look.fillTop, cv);
            const float sheen = clamp01(clamp01(2.1f * (v - 0.52f)) *
                                        (0.55f * std::sin(eng::kPi * Number(x) / 143) + 0.45f) * 0.2f);
            // Glossy pixels also turn more opaque. The target is 0.14 above the fill's alpha but
            // stops at 0.94, so a fill of 0.86 heads for 0.94, not 1.
            c = Mix(c, {0.97f, 0.99f, 1, std::min(c.a + 0.14f, 0.94f)}, sheen);
            if (index == 1) c = Mix(c, {1, 1, 1, 0.88f}, clamp01(0.55f * Band(d, -6.2f, 0.85f)));
            // Laid over the finished fill so that sheen can't tint the rim. Its share climbs from
            // 0 at d = -2.5 to 1 at d = -0.3.
            if (d > -2.5f) c = Mix(c, Mix(look.rim, look.rimTop, cv), clamp01((d + 2.5f) / 2.2f));
            return Faded(c, clamp01((0.8f - d) * 1.45f));
        };
        return CutSprite(DrawBitmap(144, 72, draw), name, {{22, 20, 22, 20}});
    });
}

SpriteRef GetLuxuryModalFrameSprite() {
    constexpr std::string_view name = "LumivexBlueGoldModalFrame_v33";
    return CachedSprite(name, [name] {
        constexpr RoundBox box{79.5f, 79.5f, 54, 54, 24};
        const auto draw = [box](int x, int y) {
            const float d = box(Number(x), Number(y)), u = Number(x) / 159, v = Number(y) / 159;
            if (d > 0.8f) return kTransparent;
            const auto dark = [] { return Color(0.07f, 0.08f, 0.1f, 0.98f); };
            const auto gold = [&] {
                return Mix({0.76f, 0.44f, 0.06f, 1}, {1, 0.9f, 0.42f, 1},
                           clamp01(0.65f * v + 0.35f * (1 - u)));
            };
            const auto bronze = [] { return Color(0.36f, 0.28f, 0.16f, 0.96f); };
            const auto face = [&] {
                // The warmer top part starts at row 134. Its 26 rows fit in the 34-pixel border,
                // so stretching doesn't thicken it.
                const Color c = v > 0.84f ? Mix({0.19f, 0.15f, 0.09f, 0.98f}, {0.3f, 0.23f, 0.13f, 0.98f},
                                                clamp01((v - 0.84f) / 0.16f))
                                          : Mix({0.085f, 0.095f, 0.112f, 0.97f},
                                                {0.135f, 0.15f, 0.174f, 0.97f}, clamp01(v));
                return Mix(c, {0.98f, 0.92f, 0.76f, 0.98f},
                           clamp01(clamp01(3.5f * (v - 0.72f)) * std::sin(eng::kPi * u) * 0.12f));
            };
            // The bands nest, each serving as the inner colour of the next one out. From the edge
            // inward: dark to 3.5 pixels, gold to 7.8, bronze to 10.8, then the face. Keep the
            // depths in this order, or an outer band covers the one inside it.
            const auto insideGold = [&] { return BlendBands(box.beyond(d, -10.8f), bronze, face); };
            const auto insideDark = [&] { return BlendBands(box.beyond(d, -7.8f), gold, insideGold); };
            return Faded(BlendBands(box.beyond(d, -3.5f), dark, insideDark), clamp01((0.8f - d) * 1.4f));
        };
        return CutSprite(DrawBitmap(160, 160, draw), name, {{34, 34, 34, 34}});
    });
}

} // namespace lumivex
