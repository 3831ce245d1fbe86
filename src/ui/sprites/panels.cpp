/*
 * Draws the general glass surfaces: buttons, themed capsules, a pale panel, a bar and a glow.
 * BuildOmbreShowcaseSlotSprite is the shared painter, fed with a size, a palette and a border; it
 * draws anew on each call, so callers wrap it in CachedSprite under the same name. The glass
 * button keeps its own colour table and adds light channel by channel. Panel, bar and glow are
 * near-white or white, with shading in brightness and alpha. Coordinates u and v run from 0 to 1,
 * with v = 0 at the bottom.
 */
#include "ui/sprites/panels.h"
#include "engine/space.h"

#include <fmt/format.h>

namespace lumivex {

namespace {

// glow is added to the face rather than mixed in, so glowStrength sets how much brighter the foot
// of the button gets.
struct GlassTheme {
    Color rimDark, rimLight, fillBottom, fillMiddle, fillTop, glow;
    float glowStrength;
};

const GlassTheme& glassTheme(OmbreTheme theme) {
    static constexpr GlassTheme themes[] = {
        {{0.25f, 0.22f, 0.17f, 0.86f},
         {0.64f, 0.54f, 0.36f, 0.88f},
         {0.09f, 0.1f, 0.12f, 0.93f},
         {0.14f, 0.16f, 0.18f, 0.89f},
         {0.2f, 0.22f, 0.25f, 0.85f},
         {0.94f, 0.76f, 0.34f},
         0.16f},
        {{0.78f, 0.42f, 0.04f, 0.98f},
         {1, 0.97f, 0.7f, 1},
         {0.68f, 0.38f, 0.05f, 0.99f},
         {0.88f, 0.58f, 0.11f, 0.99f},
         {0.99f, 0.84f, 0.3f, 0.98f},
         {1, 0.9f, 0.42f},
         0.42f},
        {{0.54f, 0.38f, 0.14f, 0.94f},
         {0.96f, 0.82f, 0.44f, 0.96f},
         {0.14f, 0.11f, 0.07f, 0.96f},
         {0.22f, 0.17f, 0.1f, 0.94f},
         {0.32f, 0.25f, 0.15f, 0.92f},
         {0.98f, 0.78f, 0.32f},
         0.28f},
        {{0.68f, 0.12f, 0.16f, 0.94f},
         {1, 0.78f, 0.68f, 0.96f},
         {0.48f, 0.09f, 0.1f, 0.97f},
         {0.7f, 0.16f, 0.16f, 0.95f},
         {0.88f, 0.28f, 0.24f, 0.93f},
         {1, 0.46f, 0.36f},
         0.3f},
        {{0.14f, 0.54f, 0.24f, 0.92f},
         {0.78f, 0.98f, 0.78f, 0.96f},
         {0.1f, 0.38f, 0.18f, 0.97f},
         {0.16f, 0.56f, 0.26f, 0.95f},
         {0.26f, 0.74f, 0.36f, 0.93f},
         {0.45f, 0.94f, 0.58f},
         0.3f},
        {{0.42f, 0.34f, 0.82f, 0.92f},
         {0.88f, 0.84f, 1, 0.95f},
         {0.14f, 0.16f, 0.48f, 0.96f},
         {0.22f, 0.24f, 0.62f, 0.94f},
         {0.36f, 0.34f, 0.78f, 0.92f},
         {0.78f, 0.66f, 1},
         0.3f},
    };
    // The theme's number is the row, so the rows must follow the order of OmbreTheme. Any number
    // outside 1 to 5 gets row 0. The table is static, which keeps the returned reference valid.
    const int index = static_cast<int>(theme);
    return themes[index >= 1 && index <= 5 ? index : 0];
}

} // namespace

SpriteRef GetLuxuryGlassButtonSprite(OmbreTheme theme) {
    const std::string key = fmt::format("lumivex_bfbtn_v523_nostar_{}", static_cast<int>(theme));
    return CachedSprite(key, [&] {
        const GlassTheme& t = glassTheme(theme);
        constexpr RoundBox box{63.5f, 35.5f, 46.5f, 18.5f, 16};
        const auto draw = [&t, box](int x, int y) {
            const float d = box(Number(x), Number(y));
            if (d > 0.7f) return kTransparent;
            const float u = Number(x) / 127, v = Number(y) / 71, softness = clamp01((0.7f - d) * 1.5f);
            const auto rim = [&] {
                // 1 at the top left corner, 0 at the bottom right. Past 0.58 the rim turns toward
                // white, by at most 0.42 * 1.45, about 0.61.
                const float light = clamp01(0.65f * v + 0.35f * (1 - u));
                const Color c = Mix(t.rimDark, t.rimLight, light);
                return light > 0.58f ? Mix(c, kWhite, clamp01((light - 0.58f) * 1.45f)) : c;
            };
            const auto face = [&] {
                const Color base = Ombre(t.fillBottom, t.fillMiddle, t.fillTop, v);
                const float s = std::sin(eng::kPi * u);
                // Gloss covers the part above v = 0.62 and reaches 0.24 at the top centre but only
                // 0.096 at the sides, where s is 0.
                const float gloss = clamp01((0.6f * s + 0.4f) * clamp01(2.7f * (v - 0.62f)) * 0.24f);
                const float glow = t.glowStrength * clamp01(3.8f * (0.26f - v)) * (0.55f * s + 0.45f);
                // Gloss pulls each channel toward a pale blue-white; glow is then added on top and
                // can pass 1, hence the clamps. In row 1, at v = 0.05 and u = 0.5, red is over
                // 0.68 + 0.33 and is cut to 1. Alpha gets no glow and heads for 0.96 at most.
                return Color(clamp01(base.r + gloss * (0.92f - base.r) + glow * t.glow.r),
                             clamp01(base.g + gloss * (0.97f - base.g) + glow * t.glow.g),
                             clamp01(base.b + gloss * (1 - base.b) + glow * t.glow.b),
                             base.a + gloss * (std::min(base.a + 0.14f, 0.96f) - base.a));
            };
            return Faded(BlendBands(box.beyond(d, -2.4f), rim, face), softness);
        };
        return CutSprite(DrawBitmap(128, 72, draw), key, {{22, 20, 22, 20}});
    });
}

// Paints rim, thin line and face for any size and palette. slicePad is used for all four borders
// and doesn't affect the drawing itself.
SpriteRef BuildOmbreShowcaseSlotSprite(std::string_view name, const OmbreSlot& slot) {
    const float w = Number(slot.width), h = Number(slot.height);
    // Half-size plus the radius of 16 comes to w / 2 - 1.5, which leaves a margin of one pixel on
    // each side. Width and height must be at least 35, or the half-size turns negative.
    const RoundBox box{(w - 1) / 2, (h - 1) / 2, w / 2 - 17.5f, h / 2 - 17.5f, 16};
    const OmbrePalette& colors = slot.colors;
    const auto draw = [&](int x, int y) {
        const float d = box(Number(x), Number(y));
        if (d > 0.7f) return kTransparent;
        const float u = Number(x) / (w - 1), v = Number(y) / (h - 1), off = std::abs(u - 0.5f);
        const auto rim = [&] {
            // Mostly height decides the rim's colour; the middle columns are slightly lighter than
            // the ends. Above v = 0.72 white is added, up to about 0.41.
            const Color c = Mix(colors.rimBot, colors.rimTop, clamp01(0.75f * v + 0.25f * (1 - 0.5f * off)));
            return v > 0.72f ? Mix(c, kWhite, clamp01(1.45f * (v - 0.72f))) : c;
        };
        const auto line = [&] { return Mix(colors.fillBot, colors.glowAccent, clamp01(0.6f * v)); };
        const auto face = [&] {
            // The gradient is tilted: its position is 1 at the top left, 0.22 at the bottom left
            // and 0 at the bottom right.
            const Color base =
                Ombre(colors.fillBot, colors.fillMid, colors.fillTop, 0.22f * (1 - u) + 0.78f * v);
            // subtleInnerGloss set to true gives the stronger gloss, 0.24 against 0.2.
            const float gloss = clamp01(clamp01(2.3f * (v - 0.58f)) * (1 - 0.45f * off) *
                                        (slot.subtleInnerGloss ? 0.24f : 0.2f));
            const float glow = clamp01(clamp01(3.8f * (0.26f - v)) * (1 - 0.65f * off) * 0.28f);
            return Mix(Mix(base, kWhite, gloss), colors.glowAccent, glow);
        };
        const auto inside = [&] { return BlendBands(box.beyond(d, -4.6f), line, face); };
        return Faded(BlendBands(box.beyond(d, -3.2f), rim, inside), clamp01((0.7f - d) * 1.5f));
    };
    return CutSprite(DrawBitmap(slot.width, slot.height, draw), name,
                     {{slot.slicePad, slot.slicePad, slot.slicePad, slot.slicePad}});
}

SpriteRef GetOmbreCapsuleSprite(OmbreTheme theme, bool isButton) {
    const std::string key = fmt::format("ombre_v523_{}_{}", static_cast<int>(theme), isButton ? 1 : 0);
    return CachedSprite(key, [&] {
        // isButton changes the gloss and nothing else, yet it has to be in the key because the
        // pictures differ.
        return BuildOmbreShowcaseSlotSprite(key, {128, 128, ResolveOmbrePalette(theme), 22, isButton});
    });
}

SpriteRef GetChibiRoundedSprite() {
    constexpr std::string_view name = "LiquidGlassPanel9Slice";
    return CachedSprite(name, [name] {
        constexpr RoundBox box{63.5f, 63.5f, 44.5f, 44.5f, 18};
        const auto draw = [box](int x, int y) {
            const float d = box(Number(x), Number(y));
            if (d > 0.6f) return kTransparent;
            const float u = Number(x) / 127, v = Number(y) / 127;
            // The face brightens from 0.84 at the bottom to 1 at the top, and lift adds up to
            // 0.054 at the very bottom so the lower edge doesn't look dull.
            const float light = 0.84f + 0.16f * clamp01(v), lift = 0.06f * clamp01(5 * (0.18f - v));
            // The rim's share grows from 0 at 2.6 pixels deep to 1 at 0.6. It adds light and also
            // raises alpha from 0.94 to 1.
            const float rim = d <= -2.6f ? 0 : clamp01((d + 2.6f) * 0.5f);
            const float rimLight = (0.18f + 0.24f * clamp01(0.35f * (1 - u) + 0.65f * v)) * rim;
            const float sheen =
                clamp01(3.1f * (v - 0.68f)) * (0.55f * std::sin(eng::kPi * u) + 0.45f) * 0.16f;
            const float added = sheen + lift;
            return Color(light + added + 0.9f * rimLight, 1.02f * light + added + 0.96f * rimLight,
                         1.06f * light + added + rimLight,
                         (0.94f + 0.06f * rim) * clamp01((0.6f - d) * 1.4f));
        };
        return CutSprite(DrawBitmap(128, 128, draw), name, {{24, 24, 24, 24}});
    });
}

SpriteRef Get3DCylindricalBarSprite() {
    constexpr std::string_view name = "CylBarOmbre";
    return CachedSprite(name, [name] {
        const auto draw = [](int x, int y) {
            const float u = Number(x) / 127, v = Number(y) / 31;
            // The sine passes its peak at v of about 0.59, so the bar looks round and lit from
            // above: brightness is 0.58 at the bottom, 0.94 at the peak and about 0.75 at the top.
            const float shade = 0.94f * (0.62f + 0.38f * clamp01(std::sin(0.85f * eng::kPi * v)));
            const float light = clamp01(shade + 0.34f * Band(v, 0.74f, 7.5f));
            // Edges fade over a tenth of the height, some 3 rows, and over 1/28 of the width,
            // between 4 and 5 columns.
            return Color(light, light, light,
                         clamp01(10 * std::min(v, 1 - v)) * clamp01(28 * std::min(u, 1 - u)));
        };
        return CutSprite(DrawBitmap(128, 32, draw), name);
    });
}

SpriteRef GetForgeGlowSprite() {
    constexpr std::string_view name = "ForgeGlow";
    return CachedSprite(name, [name] {
        return MakeCircleTexSprite(name, 160, [](float, float, float r, auto ang) {
            if (r >= 1) return kTransparent;
            // cos(8 * angle) makes eight rays, whose factor swings between 0.44 and 1. At r = 0.5
            // the alpha is about 0.29 along a ray and 0.13 between two. The early return for r >=
            // 1 has already dropped everything outside the circle.
            const float rays = std::pow(clamp01(1 - r), 1.8f) * (0.72f + 0.28f * std::cos(8 * ang()));
            // A ring around r = 0.78 is added to the rays; the clamp holds the sum at 1 where they
            // overlap.
            return kWhite.withAlpha(clamp01(rays + 0.85f * Band(r, 0.78f, 16)));
        });
    });
}

} // namespace lumivex
