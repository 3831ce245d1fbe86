/*
 * Draws the round battle controls pixel by pixel from formulas, without any picture files. Each
 * getter hands its drawing to circle, which stores the sprite under a name. The drawings work
 * mainly from r, the distance from the centre, and ny, the vertical position: they first return
 * early for what lies outside, then mix a base gradient with rings and highlights, and finally
 * fade the rim. The order matters, because later mixes cover earlier ones.
 */
#include "ui/sprites/circular_hud.h"

namespace lumivex {

namespace {

// The name is the cache key, so drawings that differ need different names, as the variants chosen
// by a flag below have.
template <class Draw> SpriteRef circle(std::string_view name, int size, const Draw& pixel) {
    return CachedSprite(name, [&] { return MakeCircleTexSprite(name, size, pixel); });
}

} // namespace

SpriteRef GetV48JoystickRingSprite() {
    return circle("V48JoystickRing", 256, [](float, float ny, float r, auto) {
        if (r > 0.995f) return kTransparent;
        // A dark halo around the ring, fading from an alpha of 0.2 at 0.962 to nothing at 0.995.
        if (r > 0.962f) return Color(0.03f, 0.06f, 0.1f, 0.2f * clamp01((0.995f - r) / 0.033f));
        Color c = Mix({0.8f, 0.87f, 0.95f, 0.13f}, {0.96f, 0.99f, 1, 0.21f}, Vertical(ny));
        c = Mix(c, {1, 1, 1, 0.45f}, 0.22f * Band(r, 0.42f, 85));
        c = Mix(c, {1, 1, 1, 0.92f}, Band(r, 0.944f, 66));
        // The factor is still 1 at 0.952 and drops to about 0.29 where the halo begins, so the
        // bright ring runs into it without a hard edge.
        return r > 0.952f ? Faded(c, clamp01((0.966f - r) * 72)) : c;
    });
}

SpriteRef GetV48JoystickPuckSprite() {
    return circle("V48JoystickPuck", 160, [](float, float ny, float r, auto) {
        if (r > 0.98f) return kTransparent;
        if (r > 0.9f) return Color(0.03f, 0.06f, 0.12f, 0.24f * clamp01((0.98f - r) / 0.08f));
        const Color base = Mix({0.86f, 0.91f, 0.97f, 0.72f}, {0.99f, 1, 1, 0.86f}, Vertical(ny));
        // Dividing by 0.9 measures the band relative to the puck without its halo, which puts the
        // highlight at r = 0.846.
        return Faded(Mix(base, {1, 1, 1, 0.98f}, Band(r / 0.9f, 0.94f, 24)), clamp01((0.92f - r) * 36));
    });
}

SpriteRef GetV48FrostedCircleButtonSprite(bool doubleRing) {
    const auto draw = [doubleRing](float, float ny, float r, auto) {
        if (r > 0.995f) return kTransparent;
        if (r > 0.955f) return Color(0.03f, 0.06f, 0.11f, 0.28f * clamp01((0.995f - r) / 0.04f));
        Color c = Mix({0.18f, 0.25f, 0.34f, 0.34f}, {0.44f, 0.54f, 0.66f, 0.38f}, Vertical(ny));
        // A faint sheen that starts at ny = 0.18 and never mixes in more than 12%.
        c = Mix(c, {0.96f, 0.99f, 1, 0.48f}, clamp01((1 - 0.45f * r) * clamp01((ny - 0.18f) * 1.4f) * 0.12f));
        // Mixed in before the rim, so the rim lies on top where the two meet.
        if (doubleRing) c = Mix(c, {1, 1, 1, 0.72f}, 0.5f * Band(r, 0.805f, 82));
        const Color rim = Mix({0.88f, 0.94f, 1, 0.92f}, {1, 1, 1, 0.98f}, Vertical(ny));
        c = Mix(c, rim, Band(r, 0.932f, 54));
        return r > 0.944f ? Faded(c, clamp01((0.96f - r) * 65)) : c;
    };
    return circle(doubleRing ? "V48FrostedDoubleRing" : "V48FrostedSingleRing", 256, draw);
}

SpriteRef GetV48GoldenSkillOrbSprite(bool isBossUltimate) {
    // The boss version differs in these two numbers and its cache name; colours and geometry are
    // shared.
    const float swirlStrength = isBossUltimate ? 0.85f : 0.65f, rimSharpness = isBossUltimate ? 28.0f : 34.0f;
    const auto draw = [=](float, float ny, float r, auto ang) {
        if (r > 0.995f) return kTransparent;
        if (r > 0.945f) return Color(0.06f, 0.03f, 0.01f, 0.42f * clamp01((0.995f - r) / 0.05f));
        // Darkest in the middle and full at r = 0.88. The exponent keeps the centre dark for
        // longer: halfway there the mix is 0.38, not 0.5.
        const float depth = std::pow(clamp01(r / 0.88f), 1.4f);
        Color c = Mix({0.24f, 0.11f, 0.02f, 0.86f}, {0.56f, 0.28f, 0.04f, 0.88f}, clamp01(depth));
        // Three spiral arms of bright gold in the outer part.
        const float arms = 0.35f + 0.35f * (0.5f + 0.5f * std::sin(3 * ang() - 5 * r));
        c = Mix(c, {1, 0.68f, 0.12f, 0.94f}, clamp01(clamp01((r - 0.56f) / 0.34f) * arms * swirlStrength));
        c = Mix(c, {1, 0.94f, 0.7f, 0.94f}, clamp01((1 - 0.5f * r) * clamp01((ny - 0.25f) * 1.35f) * 0.2f));
        const Color rim = Mix({0.86f, 0.48f, 0.06f, 0.98f}, {1, 0.92f, 0.46f, 1}, Vertical(ny));
        c = Mix(c, rim, Band(r, 0.905f, rimSharpness));
        return r > 0.93f ? Faded(c, clamp01((0.952f - r) * 48)) : c;
    };
    return circle(isBossUltimate ? "V48GoldBossOrb" : "V48GoldSkillOrb", 256, draw);
}

SpriteRef GetV48GoldenPassiveOrbSprite() {
    return circle("V48GoldPassiveOrb", 96, [](float, float ny, float r, auto) {
        if (r > 0.98f) return kTransparent;
        const Color base = Mix({0.14f, 0.08f, 0.03f, 0.9f}, {0.32f, 0.18f, 0.05f, 0.9f}, Vertical(ny));
        const Color gold = Mix({0.76f, 0.46f, 0.1f, 0.98f}, {1, 0.86f, 0.36f, 1}, Vertical(ny));
        return Faded(Mix(base, gold, Band(r, 0.89f, 22)), EdgeFade(r, 0.98f, 28));
    });
}

SpriteRef GetV48GoldenOrbRimBezelSprite() {
    return circle("V48GoldOrbRim", 192, [](float, float ny, float r, auto) {
        // The middle stays empty, so that an orb beneath shows through.
        if (r < 0.78f || r > 0.965f) return kTransparent;
        // Two ramps multiplied: the glow rises from 0.78, peaks at 0.85 with an alpha of about
        // 0.43, and is gone at 0.9, under the gold band.
        const float glow = 0.62f * clamp01((r - 0.78f) / 0.1f) * clamp01((0.9f - r) / 0.05f);
        const Color gold = Mix({0.84f, 0.46f, 0.05f, 0.98f}, {1, 0.93f, 0.46f, 1}, Vertical(ny));
        const Color c = Mix({0.98f, 0.62f, 0.08f, glow}, gold, Band(r, 0.905f, 32));
        return r > 0.93f ? Faded(c, clamp01((0.962f - r) * 38)) : c;
    });
}

SpriteRef GetV48MinimapCircleMaskSprite() {
    return circle("V48CircleMask", 256, [](float, float, float r, auto) {
        // Fully opaque up to about r = 0.966, then a soft edge of two to three pixels.
        const float k = (0.985f - r) * 52;
        return k <= 0 ? kTransparent : kWhite.withAlpha(std::min(k, 1.0f));
    });
}

SpriteRef GetV48CircularMinimapBezelSprite() {
    return circle("V48MinimapBlueBezel", 256, [](float, float ny, float r, auto) {
        if (r < 0.865f || r > 0.995f) return kTransparent;
        // Computed before the test because the outer edge of the metal ring blends into it further
        // down.
        const Color shadow(0.03f, 0.07f, 0.14f, 0.44f * clamp01((0.995f - r) / 0.027f));
        if (r > 0.976f) return shadow;
        Color c = Mix({0.28f, 0.23f, 0.15f, 0.98f}, {0.78f, 0.62f, 0.3f, 0.98f}, Vertical(ny));
        c = Mix(c, {1, 0.93f, 0.68f, 1}, 0.38f * Band(r, 0.925f, 65));
        // Dark lines along both edges of the ring. Taking the larger of the two keeps their
        // strengths from adding up.
        c = Mix(c, {0.09f, 0.1f, 0.12f, 0.98f},
                clamp01(std::max(0.75f * Band(r, 0.882f, 85), 0.8f * Band(r, 0.96f, 85))));
        // Soft edges over two pixels: enlarged and turning, a hard one looks jagged.
        if (r > 0.96f) return Mix(c, shadow, (r - 0.96f) / 0.016f);
        return r < 0.885f ? Faded(c, clamp01((r - 0.865f) / 0.02f)) : c;
    });
}

} // namespace lumivex
