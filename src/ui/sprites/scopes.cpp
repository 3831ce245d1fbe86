/*
 * Draws the sniper scope, the hip crosshair, the hit marker and a round glow, and caches each
 * under a fixed key. The scope is built from the outside in: tint, metal ring, then the lens,
 * which is left to a helper that adds the dot and the reticle unless only the rim is wanted.
 * Limits of neighbouring zones are shared numbers, so moving one radius means changing it in each
 * place that uses it.
 */
#include "ui/sprites/scopes.h"

#include "ui/palette.h"

namespace lumivex {

namespace {

// Expects absolute coordinates, so one quadrant serves all four; the second call swaps the axes to
// get the vertical arms.
bool onReticle(float ax, float ay) {
    // One arm, seen along it: thin line, thick post, and a tick at every tenth.
    const auto arm = [](float across, float along) {
        if (across < 0.0024f && along >= 0.014f && along < 0.89f) return true;
        if (across < 0.0068f && along >= 0.56f && along < 0.9f) return true;
        // The remainder is 0.05 at 0.15, 0.25, 0.35 and 0.45, which gives four ticks per arm.
        return across < 0.018f && along >= 0.08f && along <= 0.52f &&
               std::abs(std::fmod(along, 0.1f) - 0.05f) < 0.0026f;
    };
    return arm(ay, ax) || arm(ax, ay);
}

Color lens(float nx, float ny, float r, bool rimOnly) {
    if (!rimOnly) {
        if (r < 0.01f) return {1, 0.16f, 0.18f, 0.98f};
        // Tested before the rim shade because the posts reach 0.9, past the 0.892 where the shade
        // starts.
        if (onReticle(std::abs(nx), std::abs(ny))) return {0.03f, 0.04f, 0.06f, 0.94f};
    }
    if (r < 0.892f) return kTransparent;
    // Reaches its full 0.68 at 0.916, the radius where the metal ring takes over.
    return {0.01f, 0.02f, 0.04f, 0.68f * eng::smoothstep((r - 0.892f) / 0.024f)};
}

} // namespace

SpriteRef BuildSniperScopeSpriteInternal(bool rimOnly) {
    const std::string_view name = rimOnly ? "SniperScopeRimOnly1024" : "SniperScopeFull1024";
    return CachedSprite(name, [=] {
        const auto draw = [rimOnly](int x, int y) {
            constexpr float k = 0.0019550342f; // 2 / 1023
            const float nx = (static_cast<float>(x) - 511.5f) * k, ny = (static_cast<float>(y) - 511.5f) * k;
            const float r = std::sqrt(nx * nx + ny * ny);
            if (r >= 0.966f) return ScopeOuterTranslucentTint;
            if (r < 0.916f) return lens(nx, ny, r, rimOnly);
            const float shade = 0.55f + 0.45f * Vertical(ny), u = (r - 0.916f) / 0.05f;
            const float band = clamp01(shade * Band(u, 0.36f, 4.5f));
            const Color metal = Mix({0.05f, 0.07f, 0.11f, 0.96f}, {0.18f, 0.23f, 0.31f, 0.98f}, band);
            // Over the last quarter of the ring the metal turns into the outer tint, so no edge
            // shows at 0.966.
            return Mix(metal, ScopeOuterTranslucentTint, clamp01((u - 0.76f) / 0.24f));
        };
        return CutSprite(DrawBitmap(1024, 1024, draw), name);
    });
}

SpriteRef GetSniperHipCrosshairSprite() {
    return CachedSprite("SniperHipCrosshair", [] {
        const auto draw = [](int x, int y) {
            const float a = std::abs(static_cast<float>(x) - 31.5f),
                        b = std::abs(static_cast<float>(y) - 31.5f);
            // Pixel centres lie at half steps from the middle, so a limit of 1.2 admits only 0.5
            // and each line is two pixels thick.
            const bool on = (b <= 1.2f && a >= 8 && a <= 24) || (a <= 1.2f && b >= 8 && b <= 24) ||
                            (a <= 1.2f && b <= 1.2f);
            return on ? Color(0.95f, 1, 0.72f, 0.94f) : kTransparent;
        };
        return CutSprite(DrawBitmap(64, 64, draw), "", {.keepPixels = true});
    });
}

SpriteRef GetHitMarkerXSprite() {
    constexpr std::string_view name = "LxLegendHitMarkerSprite";
    return CachedSprite(name, [name] {
        const auto draw = [](int x, int y) {
            const float ax = std::abs((static_cast<float>(x) - 63.5f) / 63.5f);
            const float ay = std::abs((static_cast<float>(y) - 63.5f) / 63.5f);
            // Folds the four arms into one and turns it by 45 degrees: along runs outward on the
            // diagonal, across is the distance from it.
            const float along = (ax + ay) * 0.70710677f, across = std::abs(ax - ay) * 0.70710677f;
            // The arm widens from 0.018 at its inner end to 0.056 at 0.41, where both branches
            // agree.
            const float half = along < 0.41f ? 0.018f + 0.038f * clamp01((along - 0.27f) / 0.14f) : 0.056f;
            if (along >= 0.27f && along <= 0.86f && across <= half) {
                return kWhite.withAlpha(clamp01((along - 0.27f) * 28) * clamp01((0.86f - along) * 24) *
                                        clamp01((half - across) * 42));
            }
            // The dark outline's range contains the white stroke, so it must be tested second or
            // it would cover it.
            if (along >= 0.24f && along <= 0.89f && across <= half + 0.036f) {
                return Color(0.04f, 0.06f, 0.1f,
                             0.78f * clamp01((along - 0.24f) * 20) * clamp01((0.89f - along) * 18) *
                                 clamp01((half + 0.036f - across) * 32));
            }
            return kTransparent;
        };
        return CutSprite(DrawBitmap(128, 128, draw), name);
    });
}

SpriteRef GetSoftRadialGlowUiSprite() {
    return CachedSprite("SoftRadialGlow", [] {
        const auto draw = [](int x, int y) {
            const float u = static_cast<float>(x) / 63 * 2 - 1, v = static_cast<float>(y) / 63 * 2 - 1;
            // The clamp comes before the power because corners have a radius up to 1.41, and a
            // negative base would give NaN. Halfway out the alpha is about 0.28.
            return kWhite.withAlpha(std::pow(clamp01(1 - std::sqrt(u * u + v * v)), 1.85f));
        };
        return CutSprite(DrawBitmap(64, 64, draw), "", {.keepPixels = true});
    });
}

} // namespace lumivex
