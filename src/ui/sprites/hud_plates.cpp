/*
 * Draws the battle HUD's plates and computes one star shape. The getters all go through
 * CachedSprite, but the pictures come about in three ways: weapon slots, crest and bridge run
 * their own pixel function over a signed distance; console, kill feed and score wings only pick a
 * palette and size for BuildOmbreShowcaseSlotSprite; the medallion works in circle coordinates
 * through MakeCircleTexSprite. Light falls from above throughout, so shares grow with height.
 * EvalMini5StarSdf stands apart: it is plain arithmetic and caches nothing.
 */
#include "ui/sprites/hud_plates.h"

#include "engine/space.h"
#include "ui/sprites/panels.h"

#include <fmt/format.h>

namespace lumivex {

namespace {

// Colours that depend on the refit tier. rimLightActive replaces rimLight while the weapon is
// held; glow tints both the thin line inside the rim and the foot of the face.
struct SlotTier {
    Color rimDark, rimLight, rimLightActive, glow;
};
// Indexed by refitTier, so the rows must match its results 0 to 3.
constexpr SlotTier slotTiers[] = {
    {{0.24f, 0.21f, 0.16f, 0.9f}, {0.62f, 0.52f, 0.34f, 0.9f}, {1, 0.94f, 0.52f}, {0.86f, 0.7f, 0.36f}},
    {{0.1f, 0.42f, 0.92f}, {0.46f, 0.92f, 1}, {1, 0.94f, 0.48f}, {0.42f, 0.9f, 1}},
    {{0.78f, 0.28f, 0.04f}, {1, 0.72f, 0.24f}, {1, 0.94f, 0.48f}, {1, 0.72f, 0.26f}},
    {{0.76f, 0.1f, 0.28f}, {1, 0.42f, 0.42f}, {1, 0.94f, 0.48f}, {1, 0.55f, 0.42f}},
};

// Look of the well, which depends on held or not rather than on tier. sheen and glow are the
// greatest shares of light at the top and of tier colour at the bottom; lineMix is how far the
// inner line leans to the tier's glow.
struct SlotBody {
    Color bottom, middle, top;
    float sheen, glow, lineMix, lineAlpha;
};
constexpr SlotBody activeBody{.bottom = {0.135f, 0.102f, 0.056f, 0.94f},
                              .middle = {0.21f, 0.16f, 0.088f, 0.92f},
                              .top = {0.3f, 0.225f, 0.12f, 0.9f},
                              .sheen = 0.22f,
                              .glow = 0.2f,
                              .lineMix = 0.6f,
                              .lineAlpha = 0.84f};
constexpr SlotBody idleBody{.bottom = {0.082f, 0.092f, 0.108f, 0.9f},
                            .middle = {0.125f, 0.138f, 0.16f, 0.86f},
                            .top = {0.175f, 0.192f, 0.22f, 0.83f},
                            .sheen = 0.15f,
                            .glow = 0.1f,
                            .lineMix = 0.36f,
                            .lineAlpha = 0.74f};

// Levels 9, 10, 16 and 20 give tiers 0, 1, 2 and 3. Negative levels fall into tier 0, so the
// result is always a valid row.
int refitTier(int level) { return level < 10 ? 0 : (level < 16 ? 1 : (level < 20 ? 2 : 3)); }

Color weaponSlotPixel(const SlotTier& tier, const SlotBody& body, bool active, int x, int y) {
    constexpr RoundBox box{63.5f, 63.5f, 46.5f, 46.5f, 16};
    const float d = box(Number(x), Number(y)), t = Number(y) / 127, u = Number(x) / 127;
    if (d > 0.8f) return kTransparent;
    const auto rim = [&] {
        // Light comes from the upper left: 1 at the top left corner, 0 at the bottom right. Above
        // 0.65 the rim also turns toward white, by at most 0.35 * 1.45, about half.
        const float light = clamp01(0.65f * t + 0.35f * (1 - u));
        const Color c = Mix(tier.rimDark, active ? tier.rimLightActive : tier.rimLight, light);
        return light > 0.65f ? Mix(c, kWhite, clamp01((light - 0.65f) * 1.45f)) : c;
    };
    const auto line = [&] { return Mix(body.bottom, tier.glow, body.lineMix).withAlpha(body.lineAlpha); };
    const auto face = [&] {
        const Color c = MixRgb(
            Ombre(body.bottom, body.middle, body.top, t), {0.92f, 0.97f, 1},
            clamp01(body.sheen * clamp01((t - 0.64f) * 2.8f) * (0.45f + 0.55f * std::sin(eng::kPi * u))));
        // Tier glow rises from the bottom edge and is gone at t = 0.26. It is weaker toward the
        // sides, down to 0.725 of its middle value.
        return MixRgb(c, tier.glow,
                      clamp01(body.glow * clamp01((0.26f - t) * 3.6f) * (1 - 0.55f * std::abs(u - 0.5f))));
    };
    // Rim to 3 pixels deep, then a line of about 1.4 pixels, then the face.
    const auto inside = [&] { return BlendBands(box.beyond(d, -4.4f), line, face); };
    return Faded(BlendBands(box.beyond(d, -3), rim, inside), clamp01((0.8f - d) * 1.4f));
}

} // namespace

SpriteRef Get3DWeaponSlotSprite(int refitLv, bool isActive) {
    const int level = refitTier(refitLv);
    // The name holds the tier, not the raw level, so levels 10 to 15 share one picture. That works
    // because refitLv reaches the drawing through the tier alone.
    const std::string name = fmt::format("wpn_battlefield_v523_{}_{}", level, isActive ? 1 : 0);
    return CachedSprite(name, [&] {
        // A copy, since the next step changes colours and the table is constant.
        SlotTier tier = slotTiers[level];
        // Even the plainest weapon gets a golden frame while it is held.
        if (level == 0 && isActive) tier.rimDark = {0.84f, 0.46f, 0.06f}, tier.glow = {1, 0.84f, 0.3f};
        const SlotBody& body = isActive ? activeBody : idleBody;
        const auto draw = [&](int x, int y) { return weaponSlotPixel(tier, body, isActive, x, y); };
        return CutSprite(DrawBitmap(128, 128, draw), name, {{24, 24, 24, 24}});
    });
}

SpriteRef Get3DConsoleFrameSprite() {
    constexpr std::string_view name = "ConsoleLiquidGlassFrame";
    return CachedSprite(name, [name] {
        const OmbrePalette colors{{0.86f, 0.96f, 1, 0.96f},     {0.24f, 0.48f, 0.84f, 0.82f},
                                  {0.14f, 0.28f, 0.56f, 0.72f}, {0.08f, 0.18f, 0.38f, 0.76f},
                                  {0.05f, 0.11f, 0.26f, 0.8f},  {0.48f, 0.9f, 1, 0.92f}};
        return BuildOmbreShowcaseSlotSprite(name, {128, 96, colors, 20, false});
    });
}

SpriteRef Get3DKillFeedPlateSprite(bool highlightGold) {
    const std::string_view name = highlightGold ? "KillFeedGoldOmbre" : "KillFeedBlueOmbre";
    return CachedSprite(name, [=] {
        const OmbrePalette gold{{1, 0.92f, 0.44f, 0.98f},     {0.76f, 0.38f, 0.08f, 0.98f},
                                {0.24f, 0.34f, 0.68f, 0.84f}, {0.14f, 0.2f, 0.46f, 0.86f},
                                {0.08f, 0.12f, 0.32f, 0.88f}, {1, 0.82f, 0.3f, 0.92f}};
        const OmbrePalette blue{{0.54f, 0.88f, 1, 0.82f},    {0.14f, 0.36f, 0.74f, 0.82f},
                                {0.12f, 0.24f, 0.5f, 0.74f}, {0.08f, 0.16f, 0.36f, 0.76f},
                                {0.05f, 0.1f, 0.26f, 0.8f},  {0.36f, 0.82f, 1, 0.8f}};
        return BuildOmbreShowcaseSlotSprite(name, {192, 56, highlightGold ? gold : blue, 16, true});
    });
}

SpriteRef Get3DKillBannerCrestSprite() {
    constexpr std::string_view name = "KillBannerCrest3D";
    return CachedSprite(name, [name] {
        const auto draw = [](int x, int y) {
            const float t = Number(y) / 111, ny = (t - 0.5f) * 2, nx = (Number(x) / 319 - 0.5f) * 2;
            const float ax = std::abs(nx), ay = std::abs(ny);
            // The shape is where both limits hold: half-width shrinks from 0.96 at mid-height
            // toward top and bottom, which gives pointed sides, and height is cut at 0.86. The
            // factors 120 and 52 turn the normalized gaps into a depth of roughly pixel scale; the
            // centre gets max(-115.2, -44.7) = -44.7.
            const float d = std::max((ax - (0.96f - 0.18f * ay)) * 120, (ay - 0.86f) * 52);
            if (d > 1) {
                // Outside the plate a dark shadow fades out at d = 5. Shares of 0.01 or less are
                // dropped to fully transparent.
                const float shadow = 0.42f * clamp01((5 - d) / 5);
                return shadow <= 0.01f ? kTransparent : Color(0.01f, 0.01f, 0.04f, shadow);
            }
            const auto gold = [t] {
                return Mix({0.56f, 0.28f, 0.04f, 0.98f}, {1, 0.9f, 0.42f, 1}, clamp01(0.9f * t + 0.15f));
            };
            const auto red = [t] {
                return Mix({0.4f, 0.05f, 0.08f, 0.98f}, {0.95f, 0.25f, 0.22f, 0.98f}, t);
            };
            const auto face = [=] {
                // q is 1 at the centre and 0 beyond an ellipse wider than it is high. It is
                // clamped before std::pow because a negative base with a fractional exponent gives
                // NaN.
                const float q = clamp01(1 - std::sqrt(0.55f * nx * nx + ny * ny));
                Color c = Mix({0.05f, 0.1f, 0.24f, 0.86f}, {0.16f, 0.34f, 0.64f, 0.92f}, t);
                c = Mix(c, {1, 0.72f, 0.18f, 0.96f}, clamp01(0.42f * std::pow(q, 1.6f)));
                return Mix(c, kWhite, clamp01(clamp01((t - 0.56f) * 2.3f) * (1 - 0.4f * ax) * 0.18f));
            };
            // Going inward, gold gives way to red between depths 4.3 and 5.3, and red to the blue
            // face between 7 and 8.
            const auto inside = [&] { return BlendBands(clamp01(d + 8), red, face); };
            return Faded(BlendBands(clamp01(d + 5.3f), gold, inside), clamp01((1 - d) * 1.3f));
        };
        return CutSprite(DrawBitmap(320, 112, draw), name, {{36, 20, 36, 20}});
    });
}

SpriteRef GetPcCircularScoreMedallionSprite(bool isBlue) {
    const std::string_view name = isBlue ? "PcBlueMedal" : "PcRedMedal";
    return CachedSprite(name, [=] {
        const Color bottom = isBlue ? Color(0.06f, 0.22f, 0.62f) : Color(0.58f, 0.06f, 0.14f);
        const Color top = isBlue ? Color(0.24f, 0.78f, 1) : Color(1, 0.38f, 0.34f);
        return MakeCircleTexSprite(name, 128, [=](float nx, float ny, float r, auto) {
            if (r > 0.99f) return kTransparent;
            const float t = Vertical(ny);
            const auto ring = [&] {
                // Steel is lit from the upper left: k grows with ny and falls with nx, taking the
                // ring from dark blue-grey to nearly white.
                const float k = clamp01(0.5f + 0.45f * ny - 0.25f * nx);
                const Color steel(0.28f + 0.67f * k, 0.34f + 0.64f * k, 0.42f + 0.58f * k, 1);
                return Mix(steel, {0.1f, 0.14f, 0.22f, 1}, 0.55f * Outside(r, 0.94f, 128));
            };
            const auto disc = [&] {
                return Mix(Mix(bottom, top, t), kWhite,
                           clamp01(clamp01(2.4f * (t - 0.56f)) * (1 - 0.45f * r) * 0.32f));
            };
            // The edge fades from r = 0.99 to about 0.959, since 1/32 is 0.031.
            return Faded(BlendBands(Outside(r, 0.8f, 128), ring, disc), clamp01((0.99f - r) * 32));
        });
    });
}

SpriteRef GetOmbreScoreWingSprite(bool isBlue) {
    const std::string_view name = isBlue ? "ScoreWingBlueOmbre" : "ScoreWingRedOmbre";
    return CachedSprite(name, [=] {
        // Both palettes begin with the same gold, so the two sides' wings match there and differ
        // in the rest.
        const OmbrePalette blue{{1, 0.9f, 0.42f, 1},          {0.14f, 0.58f, 1, 1},
                                {0.24f, 0.9f, 1, 0.96f},      {0.08f, 0.44f, 0.94f, 0.98f},
                                {0.05f, 0.18f, 0.54f, 0.99f}, {0.45f, 0.95f, 1, 1}};
        const OmbrePalette red{{1, 0.9f, 0.42f, 1},          {0.95f, 0.24f, 0.3f, 1},
                               {1, 0.46f, 0.34f, 0.96f},     {0.92f, 0.14f, 0.28f, 0.98f},
                               {0.52f, 0.05f, 0.18f, 0.99f}, {1, 0.6f, 0.38f, 1}};
        return BuildOmbreShowcaseSlotSprite(name, {128, 72, isBlue ? blue : red, 22, true});
    });
}

SpriteRef GetPcScoreBridgeSprite() {
    constexpr std::string_view name = "PcScoreBridge";
    return CachedSprite(name, [name] {
        constexpr RoundBox box{79.5f, 23.5f, 68.5f, 12.5f, 10};
        const auto draw = [box](int x, int y) {
            const float d = box(Number(x), Number(y)), t = clamp01(Number(y) / 47);
            if (d > 0.7f) return kTransparent;
            const Color rim = Mix({0.32f, 0.38f, 0.48f, 0.98f}, {0.92f, 0.96f, 1, 1}, t);
            const Color face = Mix({0.06f, 0.09f, 0.15f, 0.94f}, {0.16f, 0.22f, 0.34f, 0.94f}, t);
            // One rim and no inner line, so a single Mix does the work of the nested bands. The
            // rim comes second here because the share counts toward it.
            return Faded(Mix(face, rim, box.beyond(d, -3)), clamp01((0.7f - d) * 1.5f));
        };
        return CutSprite(DrawBitmap(160, 48, draw), name, {{16, 14, 16, 14}});
    });
}

// Folds the plane into one of five equal sectors and compares the point's distance from the centre
// with the star's outline in that direction. The gap is measured along that ray and scaled back to
// pixels. radius must be positive, as it divides. With radius 10, a point 5 above the centre gives
// (0.5 - 0.98) * 10 = -4.8, and one 12 above gives 2.2.
float EvalMini5StarSdf(float px, float py, float cx, float cy, float radius) {
    constexpr float sector = 2 * eng::kPi / 5;
    const float nx = (px - cx) / radius, ny = (py - cy) / radius;
    const float angle = std::atan2(ny, nx) - eng::kPi / 2 + eng::kPi / 5;
    // folded runs from -36 to 36 degrees and is 0 along each tip. Straight up is 90 degrees, which
    // the offsets turn into 36, then 0.
    const float folded = angle - std::floor(angle / sector) * sector - eng::kPi / 5;
    // 0.42 / b is the polar form of a straight line, so the star's sides are straight. At a tip b
    // is 0.42 and the limit 0.98 applies; in a notch b is about 0.775, giving an outline at 0.54
    // of the radius.
    const float b = 0.42f * std::cos(folded) + 0.74f * std::abs(std::sin(folded));
    return (std::sqrt(nx * nx + ny * ny) - std::min(0.42f / std::max(b, 0.18f), 0.98f)) * radius;
}

} // namespace lumivex
