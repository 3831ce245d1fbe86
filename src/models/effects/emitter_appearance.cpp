/*
 * Turns a parsed emitter into the look of its particles: size, rotation, motion, colour, sheet
 * animation and render mode. SetAppearance does most of it and returns the brightness factor,
 * while SetSheet handles texture frames and SetSurface the way particles are drawn. Traits of the
 * effect and emitter replace many of the file's values, and a content update's multipliers come
 * after them. `settings.loop` is read here but not set, so it must be final before SetAppearance
 * and SetSheet run.
 */
#include "models/effects/effect_overrides.h"
#include "models/effects/emitter_build.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::clamp01;
using eng::clampLow;
using eng::Color;
using eng::Range;

namespace {

/// Converts a file's degrees to the engine's angles: radians, in the opposite direction.
float Angle(float degrees) { return -glm::radians(degrees); }

/// Converts a file's value to an amount of variation.
Range Varied(float value, float variation, float minimum) {
    // Widens downwards more than upwards: 2 with a variation of 0.5 gives 1.65 to 2.3. `minimum`
    // only holds the lower end.
    if (variation <= 0.02f) return value;
    return {std::max(value * (1 - 0.35f * variation), minimum), value * (1 + 0.3f * variation)};
}

void SetSize(eng::ParticleSettings& settings, const EmitterBuild& build) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    const EffectValues& v = build.Effect;
    const float wide = clampLow(e.AspectWidthF319, 0.05f, 16.0f),
                high = clampLow(e.AspectHeightF323, 0.05f, 16.0f);
    const float variation = e.StartSizeVar;
    // Aureoles ignore the file's aspect. They and meshes are sized evenly, from `build.Size`
    // alone.
    const bool square = v.Traits.aureole || (std::abs(wide - 1) <= 0.02f && std::abs(high - 1) <= 0.02f);
    const bool mesh = e.RenderType == 2 && !e.MeshPath.empty();
    if (square || mesh) {
        settings.size = Varied(build.Size, variation, build.MinSize);
    } else if (std::abs(wide - high) <= 0.02f) {
        const float size =
            clampLow(build.Size * wide * (v.Traits.smoke ? 1.24f : 1), build.MinSize, v.SizeCap);
        settings.size = Varied(size, variation, build.MinSize);
    } else {
        // Setting `height` also tells SetSizeOverLife that the axes differ, so SetSize has to run
        // first. A size of 2 with an aspect of 1 to 3 gives 2 by 6 before the cap.
        settings.size = Varied(clampLow(build.Size * wide, 0.03f, v.SizeCap), variation, 0);
        settings.height = Varied(clampLow(build.Size * high, 0.03f, v.SizeCap), variation, 0);
        settings.depth = Varied(build.Size, variation, 0);
    }
}

void SetSizeOverLife(eng::ParticleSettings& settings, const EmitterBuild& build) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    if (build.Effect.Traits.smoke) {
        settings.sizeOverLife = {{0, 0.58f}, {0.11f, 1}, {0.85f, 1.04f}, {1, 1.12f}};
        return;
    }
    if (build.StandingColumn()) {
        settings.sizeOverLife = {{0, 0.96f}, {0.5f, 1.03f}, {1, 0.96f}};
        return;
    }
    // Smoke and standing columns above have fixed curves; the ring below gets its own only if the
    // file has a curve at all.
    if (!e.SizeCurve && !e.SizeCurveX && !e.SizeCurveY) return;
    if (build.Traits.selfBombRing) {
        settings.sizeOverLife = eng::Curve::linear(0, 0.52f, 1, 1.18f);
        return;
    }
    const auto first = [](std::initializer_list<const std::optional<eng::Curve>*> curves) {
        for (const auto* curve : curves) {
            if (*curve) return **curve;
        }
        return eng::Curve::constant(1);
    };
    // Separate curves need separate dimensions. Each axis falls back to the overall curve, and
    // `first` to a constant 1.
    if ((e.SizeCurveX || e.SizeCurveY) && settings.height) {
        settings.sizeOverLife = first({&e.SizeCurveX, &e.SizeCurve});
        settings.heightOverLife = first({&e.SizeCurveY, &e.SizeCurve});
        settings.depthOverLife = first({&e.SizeCurve});
    } else {
        settings.sizeOverLife = first({&e.SizeCurve, &e.SizeCurveY, &e.SizeCurveX});
    }
}

struct Tint {
    float alpha;
    Color color;
    float boost;
};

/// Effects whose own values look wrong here get explicit colours.
Tint TintOf(const EmitterBuild& build) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    const EffectTraits& path = build.Effect.Traits;
    const EmitterTraits& t = build.Traits;

    float factor = 1;
    // Large glows would wash out everything behind them.
    if (!e.AlphaBlended && e.StartSize >= 4.5f && t.TextureHas("vfx_glow")) factor = 0.48f;
    // These stack with the reduction for large glows: a large plain glow in a halo effect ends at
    // 0.48 * 0.34, about 0.16.
    if (t.aureoleFireBurst)
        factor *= 0.24f;
    else if (path.lavaShield && t.TextureHas("vfx_magic"))
        factor *= 0.42f;
    else if (path.halo && t.PlainGlow())
        factor *= 0.34f;
    const float alpha = factor * e.StartAlpha;
    const float boost = path.lavaShield || t.aureoleFireBurst ? 1 : e.HdrIntensityBoost;
    // With colour curves the gradient already holds the base colour, and using it here as well
    // would apply it twice.
    const Color base = e.HasDynamicColorGradient ? Color() : e.ColorRgb;

    Tint tint{alpha, base, boost};
    if (path.concussion)
        tint = {0.92f, {1, 0.9f, 0.22f}, 1.35f};
    else if (path.halo && t.TextureHas("halo_defend"))
        tint = {0.96f, {1, 0.9f, 0.3f}, 1.22f};
    else if (path.halo)
        tint = {std::min(alpha, t.PlainGlow() ? 0.28f : 0.62f), {1, 0.8f, 0.22f}, 1.04f};
    else if (path.samurai)
        tint = {std::min(alpha, t.TextureHas("glow") ? 0.34f : 0.76f), base, std::min(boost, 1.06f)};

    // Replaces what was chosen above. The disc is on the ground too, so it has to be tested before
    // the other ground cases.
    if (path.aureoleDefense) {
        if (t.defenseDisc)
            tint = {0.98f, {1, 0.84f, 0.14f}, 1.22f};
        else if (t.aureoleGround && t.TextureHas("vfx_energy_1"))
            tint = {0.95f, {1, 0.34f, 0.02f}, 1.3f};
        else if (t.aureoleGround)
            tint = {0.42f, {1, 0.38f, 0.04f}, 1.08f};
        else if (t.defenseColumn)
            tint = {0.9f, {1, 0.82f, 0.34f}, 1.24f};
        else if (t.aureoleParticles)
            tint = {0.82f, {1, 0.56f, 0.26f}, 1.22f};
    } else if (path.aureoleFire && t.aureoleGround) {
        tint = {0.96f, {1, 0.34f, 0.04f}, 1.55f};
    }
    // Applied last so that it scales the explicit values too. A multiplier of 0.01 or less is
    // ignored, so 0 doesn't hide the particles.
    if (const HotfixVfxOverride* change = build.Effect.Override) {
        if (change->AlphaMul > 0.01f) tint.alpha = clamp01(tint.alpha * change->AlphaMul);
        if (change->HdrMul > 0.01f) tint.boost = clampLow(tint.boost * change->HdrMul, 0.5f, 2.5f);
    }
    return tint;
}

/// Higher layers of smoke are lighter and thinner.
eng::ColorRange SmokeColor(const EmitterBuild& build) {
    // 0 up to a height of 1.2 and 1 from 4.8; at 3 it is 0.5, with alphas from 0.47 to 0.67.
    const float t = clamp01((build.Emitter.LocalOffset.y - 1.2f) / 3.6f);
    const HotfixVfxOverride* change = build.Effect.Override;
    // Needed here as well, because SetAppearance doesn't use the tint's alpha for smoke.
    const float factor = change && change->AlphaMul > 0.01f ? change->AlphaMul : 1;
    return {{0.74f + 0.14f * t, 0.78f + 0.13f * t, 0.84f + 0.11f * t, clamp01((0.54f - 0.14f * t) * factor)},
            {0.88f + 0.10f * t, 0.91f + 0.08f * t, 0.95f + 0.05f * t, clamp01((0.76f - 0.18f * t) * factor)}};
}

eng::Gradient Fading(std::vector<eng::Gradient::AlphaKey> alphas) {
    return {{{0, {}}, {1, {}}}, std::move(alphas)};
}

} // namespace

float EmitterBuild::Speed() const {
    if (Traits.aureoleGround || Traits.defenseColumn) return 0;
    // The radial speed counts only when the cone speed is practically 0.
    return Effect.Scale * (std::abs(Emitter.ConeSpeed) > 0.03f ? Emitter.ConeSpeed : Emitter.RadialSpeed);
}

float SetAppearance(eng::ParticleSettings& settings, const EmitterBuild& build) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    const EffectTraits& path = build.Effect.Traits;
    // The same emitters for which Speed returns 0; they also get no spread, gravity or velocity.
    const bool still = build.Traits.aureoleGround || build.Traits.defenseColumn;

    SetSize(settings, build);
    if (path.smoke) {
        settings.rotation = {-0.22f, 0.22f};
    } else if (std::abs(e.StartRotDeg) > 1) {
        // A full turn stands for a range of angles, as does any real variation; 90 degrees without
        // variation is a fixed angle.
        const bool any = e.StartRotVarDeg > 0.05f || std::abs(std::abs(e.StartRotDeg) - 360) <= 1;
        settings.rotation = any ? Range(0, Angle(e.StartRotDeg)) : Range(Angle(e.StartRotDeg));
    }
    const float speed = build.Speed(), spread = still ? 0 : build.Effect.Scale * e.ConeSpeedVar;
    settings.speed = 0;
    // `spread` is the whole width of the range: a speed of 2 with a spread of 1 gives 1.5 to 2.5.
    if (spread > 0.03f)
        settings.speed = {speed - spread / 2, speed + spread / 2};
    else if (std::abs(speed) > 0.03f)
        settings.speed = speed;
    // A multiple of normal gravity, positive downwards: a stored -4.905 gives 0.5.
    settings.gravity = !still && std::abs(e.GravityY) > 0.1f ? e.GravityY / -9.81f : 0;
    if (!still && (std::abs(e.StartVelocity.x) > 0.05f || std::abs(e.StartVelocity.z) > 0.05f))
        settings.velocity = build.Effect.Scale * glm::vec3(e.StartVelocity.x, 0, e.StartVelocity.z);

    const Tint tint = TintOf(build);
    const Color color = tint.color.withAlpha(tint.alpha);
    if (path.smoke)
        settings.color = SmokeColor(build);
    else if (e.AlphaBlended && e.StartAlphaVar > 0.02f)
        settings.color = {color.withAlpha(clamp01(tint.alpha * (1 - e.StartAlphaVar))),
                          color.withAlpha(clamp01(tint.alpha * (1 + e.StartAlphaVar)))};
    else
        settings.color = color;

    SetSizeOverLife(settings, build);
    if (std::abs(e.RotSpeedDeg) > 1)
        settings.spin = Angle(e.RotSpeedDeg);
    else if (path.smoke)
        settings.spin =
            build.Index % 2 ? -0.045f : 0.045f; // neighbouring layers rotate in opposite directions

    // Smoke fades in and out completely, while looping ground aureoles and standing columns only
    // dim to 0.78 at both ends. The rest follow the file.
    if (path.smoke)
        settings.colorOverLife = Fading({{0, 0}, {0.07f, 1}, {0.82f, 1}, {1, 0}});
    else if ((settings.loop && build.Traits.aureoleGround) || build.StandingColumn())
        settings.colorOverLife = Fading({{0, 0.78f}, {0.12f, 1}, {0.88f, 1}, {1, 0.78f}});
    else
        settings.colorOverLife = e.AlphaGradient;
    return path.smoke ? 1 : tint.boost;
}

void SetSheet(eng::ParticleSettings& settings, const EmitterBuild& build, float life) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    if (e.UvTilesX < 2 && e.UvTilesY < 2) return;
    settings.columns = e.UvTilesX;
    settings.rows = e.UvTilesY;
    const Range anyFrame{0, 0.9999f};
    if (e.AnimFpsU24 == 0 && e.AnimSpeedF20 <= 0.01f) {
        settings.firstFrame = anyFrame; // one frame for each particle
        return;
    }
    if (e.AnimFpsU24 >= 2) {
        // Two seconds at 24 frames per second are 48 frames, which is 3 cycles of a 4 by 4 sheet.
        // Less than one cycle is raised to 1.
        const double frames = static_cast<double>(std::max(life, 0.15f)) * e.AnimFpsU24;
        const int cycles = eng::roundEven(frames / std::max(e.UvTilesX * e.UvTilesY, 1));
        settings.sheetCycles = static_cast<float>(clampLow(cycles, 1, 8));
    } else {
        // At a rate of 0 or 1 the animation speed is the number of cycles instead.
        settings.sheetCycles =
            e.AnimSpeedF20 > 0.01f ? static_cast<float>(std::max(eng::roundEven(e.AnimSpeedF20), 1)) : 1;
    }
    // Particles of a looping emitter start at different frames so that they don't play in step.
    if (settings.loop && !e.IsOneShotU107) settings.firstFrame = anyFrame;
}

int SetSurface(eng::ParticleSettings& settings, const EmitterBuild& build, eng::Mesh* mesh) {
    using eng::ParticleRenderMode;
    const ParsedPdeVfxEmitter& e = build.Emitter;
    const EffectTraits& path = build.Effect.Traits;
    const EmitterTraits& t = build.Traits;
    const float wide = clampLow(e.AspectWidthF319, 0.05f, 16.0f),
                high = clampLow(e.AspectHeightF323, 0.05f, 16.0f);
    const bool stretched = !path.quickCast && !path.aureole && std::abs(build.Speed()) > 0.8f &&
                           (e.RenderType == 1 || (e.OrientModeU267 == 3 && high > 1.6f * wide));
    // The order ranks the modes: ground beats a mesh, and a mesh beats stretching. An emitter that
    // matches none keeps the mode already in `settings`.
    if (t.ground) {
        settings.renderMode = ParticleRenderMode::Flat;
    } else if (mesh) {
        settings.renderMode = ParticleRenderMode::Mesh;
        settings.mesh = mesh;
    } else if (stretched) {
        settings.renderMode = ParticleRenderMode::Stretched;
        // A height of 4 on a width of 1 gives 4; ratios up to 1.65 all give 1.65.
        settings.lengthFactor = high > 1.25f * wide ? clampLow(high / wide, 1.65f, 16.0f) : 1.65f;
        settings.speedFactor = 0.055f;
    } else if (t.defenseColumn || e.IsVerticalBillboard) {
        settings.renderMode = ParticleRenderMode::Upright;
    }

    // Neighbouring layers get different numbers from 38 to 41, so index 6 gives 40. This comes
    // before the ground test, so it also holds for lightning on the ground.
    if (e.AlphaBlended && !t.defenseColumn && (t.TextureHas("ichigo_") || t.TextureHas("lightning")))
        return 38 + build.Index % 4;
    if (t.ground) return t.defenseDisc ? 38 : 34;
    return t.defenseColumn ? 44 : 0;
}

} // namespace lumivex
