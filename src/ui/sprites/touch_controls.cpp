/*
 * Paints the sprites in code instead of loading images. A getter builds a cache key and gives
 * `CachedSprite` a builder, which calls `MakeCircleTexSprite` with a painter that turns a position
 * into a colour: `nx` grows to the right, `ny` upward, and `r` is the distance from the centre.
 * Painters stack glass, sheen, rim and marks with `Mix` and fade the outer edge last. Icons
 * differ: `glyphAlpha` supplies only their opacity, over plain white.
 */
#include "ui/sprites/touch_controls.h"

#include "ui/sprites/art_sheets.h"

namespace lumivex {

namespace {

/// One of four arrowheads that point outward; `along` is the axis it points on.
bool inArrowhead(float across, float along) {
    // Taking both absolute values mirrors the shape, so one call covers two opposite arrowheads.
    // The half-width is capped at 0.075 near the base and shrinks to 0 at the tip: at b = 0.66 it
    // is 0.06 * 0.65 = 0.039.
    const float a = std::abs(across), b = std::abs(along);
    return a < 0.075f && b > 0.58f && b < 0.72f && a < (0.72f - b) * 0.65f;
}

/// Light from the upper left.
float lightLevel(float nx, float ny) { return clamp01(ny * 0.65f + (1 - nx) * 0.35f); }

// Returns the opacity of a glyph at one position, from 0 to 1. Parts are added and then clamped,
// so overlapping strokes don't exceed 1.
float glyphAlpha(std::string_view kind, float nx, float ny, float r) {
    const float ax = std::abs(nx), ay = std::abs(ny);
    const auto on = [](bool test) { return test ? 1.0f : 0.0f; };
    // A soft line: 1 on the line, 0.55 at an offset of 0.05 and 0 from about 0.11. The callers
    // pass the offset along one axis, not the perpendicular distance, so a slanted stroke looks
    // thinner than a straight one would.
    const auto stroke = [](float distance) { return clamp01(1 - std::abs(distance) * 9); };
    if (kind == "ads") {
        // Four ticks from 0.22 to 0.85 cross the ring at 0.58 and leave a gap around the centre
        // dot.
        const bool bars =
            (ax < 0.08f && ay > 0.22f && ay < 0.85f) || (ay < 0.08f && ax > 0.22f && ax < 0.85f);
        return clamp01(Band(r, 0.58f, 12) + on(bars) + on(r < 0.14f));
    }
    if (kind == "jump") {
        // Two chevrons pointing up. The first line is ny = 0.22 - 0.85 * ax, so it peaks at 0.22
        // in the middle and drops to about -0.31 where it ends at ax = 0.62.
        return clamp01(on(ax < 0.62f) * stroke(ny - 0.22f + 0.85f * ax) +
                       on(ax < 0.54f) * stroke(ny + 0.24f + 0.85f * ax));
    }
    if (kind == "roll") {
        // The same construction with the axes exchanged, so these chevrons point right.
        return clamp01(on(ay < 0.56f) * stroke(nx - 0.18f + 0.9f * ay) +
                       on(ay < 0.46f) * stroke(nx + 0.24f + 0.9f * ay));
    }
    // The diamond's centre lies about 0.547 from the middle, so it sits on the ring of radius
    // 0.54.
    if (kind == "reload")
        return clamp01(Band(r, 0.54f, 11) + on(std::abs(nx - 0.42f) + std::abs(ny - 0.35f) < 0.3f));
    // The tip is at nx = -0.65; the half-height grows to 1.3 * 0.52 = 0.676 at the right end.
    if (kind == "arrow_left") return on(nx > -0.65f && nx < 0.65f && ay < (nx + 0.65f) * 0.52f);
    if (kind == "swap") {
        // The upper arrow points right and the lower one is its mirror image pointing left. Each
        // head starts 0.46 from its tip with a half-height of about 0.31, which still leaves a
        // narrow gap to the other arrow's shaft.
        const float up = std::abs(ny - 0.24f), down = std::abs(ny + 0.24f);
        return on((up < 0.11f && nx > -0.58f && nx < 0.42f) ||
                  (nx >= 0.2f && nx < 0.66f && up < (0.66f - nx) * 0.68f) ||
                  (down < 0.11f && nx > -0.42f && nx < 0.58f) ||
                  (nx > -0.66f && nx <= -0.2f && down < (nx + 0.66f) * 0.68f));
    }
    return 0;
}

} // namespace

SpriteRef GetFpsJoystickRingSprite() {
    EnsureAiUiV28SkinsLoaded();
    constexpr std::string_view name = "FpsJoyRingLuxuryGlass";
    return CachedSprite(name, [name] {
        return MakeCircleTexSprite(name, 256, [](float nx, float ny, float r, auto) {
            if (r > 0.98f) return kTransparent;
            const float v = Vertical(ny);
            const auto rim = [&] {
                const Color base =
                    Mix({0.28f, 0.44f, 0.68f, 0.72f}, {0.84f, 0.94f, 1, 0.94f}, lightLevel(nx, ny));
                // The gold line at 0.845 lies just outside the border with the well at 0.83, so it
                // frames the well.
                return Faded(Mix(base, {0.99f, 0.86f, 0.5f, 0.94f}, 0.78f * Band(r, 0.845f, 48)),
                             EdgeFade(r, 0.98f, 52));
            };
            const auto well = [&] {
                // Swapping the arguments adds the left and right arrowheads to the upper and lower
                // ones. Returning here keeps the sheen and the inner ring off them.
                if (inArrowhead(nx, ny) || inArrowhead(ny, nx)) {
                    return Mix({0.76f, 0.56f, 0.2f, 0.88f}, {0.98f, 0.86f, 0.52f, 0.94f}, v);
                }
                const Color base = Mix({0.05f, 0.09f, 0.17f, 0.46f}, {0.14f, 0.22f, 0.36f, 0.36f}, v);
                // The sheen starts above ny = 0.3 and weakens towards the rim; halfway up the
                // middle it is 0.5 * 0.32 * 0.18, about 0.03.
                const float sheen = clamp01((1 - r) * clamp01((ny - 0.3f) * 1.6f) * 0.18f);
                return Mix(Mix(base, {0.92f, 0.97f, 1, 0.68f}, sheen), {0.68f, 0.88f, 1, 0.78f},
                           0.36f * Band(r, 0.46f, 46));
            };
            // The last argument of `Outside` equals the sprite's size above; change the two
            // together.
            return BlendBands(Outside(r, 0.83f, 256), rim, well);
        });
    });
}

SpriteRef GetFpsJoystickPuckSprite() {
    EnsureAiUiV28SkinsLoaded();
    constexpr std::string_view name = "FpsJoyPuckLuxuryGlass";
    return CachedSprite(name, [name] {
        return MakeCircleTexSprite(name, 160, [](float, float ny, float r, auto) {
            if (r > 0.96f) return kTransparent;
            // `e` is 1 at the visible edge, so the radii below are fractions of the puck: the face
            // ends at e = 0.8, which is r = 0.768.
            const float e = r / 0.96f, v = Vertical(ny);
            const auto rim = [&] {
                // Opacity climbs from 0.8 at the edge to 1 at about e = 0.993, so only a hairline
                // is translucent.
                return Mix({0.66f, 0.46f, 0.14f}, {0.99f, 0.88f, 0.54f}, v)
                    .withAlpha(clamp01(0.8f + (1 - e) * 28));
            };
            const auto face = [&] {
                // The height of a half sphere, 1 in the middle and 0.8 at e = 0.6. The sixth power
                // below narrows it to a central highlight, from 0.16 down to about 0.04 at that
                // radius.
                const float dome = std::sqrt(std::max(0.0f, 1 - e * e));
                const Color base =
                    Mix({0.05f, 0.08f, 0.15f}, {0.14f, 0.2f, 0.32f}, clamp01(0.68f * v + 0.32f * dome));
                const Color ringed = Mix(base, {0.98f, 0.84f, 0.46f}, 0.72f * Band(e, 0.48f, 26));
                return Mix(ringed, kWhite, clamp01(std::pow(dome, 6.0f) * 0.16f)).withAlpha(0.92f);
            };
            return BlendBands(Outside(e, 0.8f, 160), rim, face);
        });
    });
}

SpriteRef GetFpsFireButtonSprite() {
    EnsureAiUiV28SkinsLoaded();
    constexpr std::string_view name = "FpsFireLuxuryGlass";
    return CachedSprite(name, [name] {
        return MakeCircleTexSprite(name, 192, [](float nx, float ny, float r, auto) {
            // Also the fade of the edge: 0 at r = 0.97 and at least 1 from about 0.949 inward,
            // hence the `min` at the end.
            const float k = (0.97f - r) * 48;
            if (k <= 0) return kTransparent;
            const float v = Vertical(ny), ax = std::abs(nx), ay = std::abs(ny);
            const bool cross =
                (ax < 0.042f && ay > 0.24f && ay < 0.54f) || (ax > 0.24f && ax < 0.54f && ay < 0.042f);
            const float mark = clamp01((cross ? 0.92f : 0) + (r < 0.085f ? 0.95f : 0));
            const Color glass = Mix({0.06f, 0.06f, 0.11f, 0.86f}, {0.16f, 0.12f, 0.18f, 0.8f}, v);
            const Color gold = Mix({0.7f, 0.46f, 0.14f, 0.94f}, {0.99f, 0.88f, 0.54f, 0.98f}, v);
            const Color ringed = Mix(glass, gold, clamp01(Band(r, 0.92f, 28) + 0.58f * Band(r, 0.8f, 36)));
            return Faded(Mix(ringed, {1, 0.95f, 0.82f, 0.98f}, mark), std::min(k, 1.0f));
        });
    });
}

SpriteRef GetFpsActionCircleSprite(std::string_view role) {
    EnsureAiUiV28SkinsLoaded();
    // An empty role and "cyan" share one cache entry. An unknown role also gets the cyan colours,
    // but under a key of its own.
    const std::string key = "lg31_" + std::string(role.empty() ? "cyan" : role);
    return CachedSprite(key, [&key] {
        Color rimBot{0.3f, 0.48f, 0.72f, 0.72f}, rimTop{0.84f, 0.95f, 1, 0.92f};
        if (key == "lg31_gold") rimBot = {0.68f, 0.46f, 0.16f, 0.8f}, rimTop = {1, 0.92f, 0.64f, 0.96f};
        if (key == "lg31_emerald")
            rimBot = {0.22f, 0.54f, 0.42f, 0.74f}, rimTop = {0.72f, 0.96f, 0.84f, 0.92f};
        return MakeCircleTexSprite(
            "FpsActionLiquidGlass_" + key, 160, [&](float nx, float ny, float r, auto) {
                const float k = (0.97f - r) * 42;
                if (k <= 0) return kTransparent;
                const float h = lightLevel(nx, ny);
                Color rim = Mix(rimBot, rimTop, h);
                // Only the best lit part of the rim is whitened, by at most 0.34 * 1.4 = 0.476.
                if (h > 0.66f) rim = Mix(rim, kWhite, clamp01((h - 0.66f) * 1.4f));
                const Color base =
                    Mix({0.05f, 0.09f, 0.17f, 0.68f}, {0.14f, 0.22f, 0.36f, 0.6f}, Vertical(ny));
                const float sheen = clamp01((1 - 0.55f * r) * clamp01((ny - 0.26f) * 1.5f) * 0.22f);
                return Faded(Mix(Mix(base, {0.92f, 0.97f, 1, 0.88f}, sheen), rim, Band(r, 0.91f, 26)),
                             std::min(k, 1.0f));
            });
    });
}

SpriteRef GetFpsIconSprite(std::string_view kind) {
    if (kind.empty()) return {};
    const std::string name = "FpsIc_" + std::string(kind);
    return CachedSprite(name, [&] {
        // Without the fixed radius limit of the other painters, a glyph's own shape decides where
        // the sprite is transparent.
        return MakeCircleTexSprite(name, 64, [kind](float nx, float ny, float r, auto) {
            return kWhite.withAlpha(glyphAlpha(kind, nx, ny, r));
        });
    });
}

} // namespace lumivex
