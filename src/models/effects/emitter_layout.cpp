/*
 * Derives an emitter's size, position, timing and spawn shape from the values in the effect file.
 * The EmitterBuild constructor settles Traits, MinSize and Size, which the later functions rely
 * on. Cases for particular effects mostly come before the general rules and often use fixed
 * numbers times the effect's scale, so the order of the tests decides which rule wins. SetTiming
 * settles whether the emitter loops and returns the lifetime without its random spread, for later
 * steps that need both.
 */
#include "models/effects/emitter_build.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::clampLow;

namespace {

float BaseSize(const EffectValues& v, const ParsedPdeVfxEmitter& e, const EmitterTraits& t, float minimum) {
    const float start = e.StartSize;
    float size;
    // Sizes up to 6 stay as they are, larger ones follow a square root: 10 becomes 6.2 + 0.78 * 2
    // = 7.76. With skill19Cast they are enlarged instead, by 1.75 below 2 and by 2 from there on.
    if (v.Traits.skill19Cast)
        size = start * (start < 2 ? 1.75f : 2);
    else
        size = start <= 6 ? start : 6.2f + 0.78f * std::sqrt(start - 6); // large ones grow slowly
    size = clampLow(size * v.Scale, minimum, v.SizeCap);
    if (v.Traits.magneticField && !t.ground) size = clampLow(size * 0.56f, 0.035f, 2.05f * v.Scale);
    if (v.Traits.halo && t.PlainGlow()) size = std::min(size, 1.45f * v.Scale);
    return size;
}

float FlatSize(const EffectValues& v, const EmitterTraits& t, float base, float minimum) {
    const float s = v.Scale;
    // The first three cases ignore the size in the file, so these surfaces keep a fixed proportion
    // to the effect.
    if (t.defenseDisc) return 1.92f * s;
    if (t.aureoleGround) return s * (t.TextureHas("vfx_energy_1") ? 2.26f : 2.04f);
    if (v.Traits.halo) return 1.24f * s;
    if (v.Traits.samurai) return clampLow(base * 1.12f, minimum, 2.1f * s);
    return clampLow(base * 2.15f, minimum, v.SizeCap);
}

float StandingSize(const EffectValues& v, const EmitterTraits& t, float base) {
    const float s = v.Scale;
    const bool sparks = t.TextureHas("lizi") || t.TextureHas("spark");
    if (t.defenseColumn) return v.Loop ? 1.96f * s : clampLow(base * 1.25f, 1.88f * s, 2.04f * s);
    if (t.aureoleFireBurst) return std::min(base, 1.45f * s);
    if (v.Traits.lavaShield && !sparks && !t.TextureHas("star")) return clampLow(base, 1.72f * s, 2.08f * s);
    // Sparks and sprites below 0.72 keep their size. At scale 1, a base of 1.3 becomes 1.92, and 1
    // is raised to 1.78.
    if (v.Traits.skill7Cast && !sparks && base >= 0.72f) return clampLow(base * 1.48f, 1.78f * s, 2.08f * s);
    return base;
}

} // namespace

// Members are initialized in declaration order and MinSize reads Traits, so Traits must stay
// declared before it. Effect and Emitter are references, so both objects must outlive the build.
EmitterBuild::EmitterBuild(const EffectValues& effect, const ParsedPdeVfxEmitter& emitter, int index)
    : Effect(effect), Emitter(emitter), Index(index), Traits(effect.Traits, emitter),
      MinSize(Traits.ground && !effect.Traits.concussion ? 0.3f : 0.035f) {
    const float base = BaseSize(effect, emitter, Traits, MinSize);
    Size = Traits.ground && emitter.OrientModeU267 == 2 ? FlatSize(effect, Traits, base, MinSize)
                                                        : StandingSize(effect, Traits, base);
}

glm::vec3 EmitterPosition(const EmitterBuild& build, bool anyOffset, bool raised) {
    const EffectTraits& path = build.Effect.Traits;
    const EmitterTraits& t = build.Traits;
    const float s = build.Effect.Scale;
    const glm::vec3 at = build.Emitter.LocalOffset;
    // Offset slightly, so that flat surfaces don't z-fight.
    const auto layer = static_cast<float>(build.Index);
    if (path.lavaShield || path.skill7Cast) return {0, t.ground ? -0.7f * s : 0, 0};
    if (t.defenseColumn) return {0, 0.86f * s, 0};
    if (path.vitality && t.ground)
        return {s * at.x, s * clampLow(0.62f * at.y, 0.44f, 0.68f) + 0.005f * layer, s * at.z};
    // The least height rises with the emitter's index and ignores the scale: index 3 gives 0.048.
    if (t.ground && !path.concussion)
        return {s * at.x, std::max(s * at.y, 0.036f + 0.004f * layer), s * at.z};
    if (t.aureoleParticles) return {0, 0.16f * s, 0};
    if (path.smoke) return {0.84f * s * at.x, s * (0.4f * at.y + 0.04f), 0.84f * s * at.z};
    if (path.keepsHeight || anyOffset || raised || at.y > 0.08f) return s * at;
    return {s * at.x, 0.72f * s, s * at.z}; // from a hero's feet to the body's centre
}

float SetTiming(eng::ParticleSettings& settings, const EmitterBuild& build) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    const EffectValues& v = build.Effect;
    const EffectTraits& path = v.Traits;
    const bool column = build.StandingColumn();
    const float cycle = e.Duration > 0.05f ? e.Duration : e.Lifetime;

    settings.loop = [&] {
        if (path.smoke) return false;
        if (column || (path.magneticField && v.Loop)) return true;
        // In a looping effect, one-shot emitters loop too if their duration is 0.05 s or less,
        // except in halos.
        if (v.Loop && !v.Replay && !path.aureole)
            return !e.IsOneShotU107 || (e.Duration <= 0.05f && !path.halo);
        // Looping aureole effects get here as well. With a requested life of 1 s, an emitter that
        // lasts 1.9 s loops, one that lasts 1.5 s does not.
        if (e.IsOneShotU107 || v.Replay || !(v.Loop || v.Life > 0.05f)) return false;
        return e.Duration <= 0.01f || (v.Life > 0.8f && e.Duration >= 1.8f) || e.Duration >= 2;
    }();

    if (column)
        settings.duration = 1.15f;
    else if (e.EmitRateCurve)
        settings.duration = std::max(cycle > 0.05f ? cycle : 0.72f, 0.55f);
    else if (settings.loop)
        settings.duration = std::max({0.92f * e.Lifetime, cycle, 0.4f});
    else
        settings.duration = std::max(cycle, 0.05f);

    settings.startDelay = !settings.loop || (e.IsOneShotU107 && !column) ? e.StartDelay : 0;
    settings.worldSpace = e.SimSpaceWorld && !path.aureole && !path.lavaShield && !path.skill7Cast;

    const float base = column ? 1.15f : e.Lifetime;
    // Marks particles that would clearly outlast the effect: with a life of 1 s, a lifetime of 2 s
    // is cut to 1 s, while 1.1 s is within the 15% tolerance.
    const bool outlivesEffect = !settings.loop && !v.Replay && base > 1.15f * v.Life && v.Life > 0.25f;
    const float life = (path.smoke && v.Life > 0.5f) || outlivesEffect ? v.Life : base;
    settings.lifetime = life;
    if (e.LifetimeVar > 0.02f && !column) {
        // A life of 2 s and a variation of 0.4 give 1.72 to 2.2 s. The floors keep a range for
        // very short lives: 0.1 s gives 0.1 to 0.12 s.
        const float low = std::max(life * (1 - 0.35f * e.LifetimeVar), 0.1f);
        settings.lifetime = {low, std::max(low + 0.02f, life * (1 + 0.25f * e.LifetimeVar))};
    }
    return life;
}

void SetShape(eng::ParticleSettings& settings, const EmitterBuild& build) {
    using eng::EmitterShape;
    const ParsedPdeVfxEmitter& e = build.Emitter;
    const EffectTraits& path = build.Effect.Traits;
    const EmitterTraits& t = build.Traits;
    const float s = build.Effect.Scale;
    const float speed = std::abs(build.Speed());
    const glm::vec3 up{-90, 0, 0};
    const auto set = [&](EmitterShape shape, float radius, const glm::vec3& rotation = {}) {
        settings.shape = shape;
        settings.radius = radius;
        settings.shapeRotation = rotation;
    };

    const glm::vec3 box = e.BoxVolume;
    // A box of (1, 1, 1) counts as unset: at least one side must differ from 1 by more than 0.06.
    // Emitters with a cone speed of 2.2 or more don't use the box.
    const bool isBox = !t.ground && (e.RenderType == 1 || !path.quickCast) &&
                       glm::any(glm::greaterThan(glm::abs(box - 1.0f), glm::vec3(0.06f))) &&
                       glm::dot(box, box) > 0.25f && std::abs(e.ConeSpeed) < 2.2f;
    if (t.aureoleGround || t.defenseColumn) {
        set(EmitterShape::None, 0);
    } else if (path.smoke) {
        set(EmitterShape::Sphere, 0.56f * s);
    } else if (isBox) {
        set(EmitterShape::Box, 0);
        // A thin line of unit height represents a thin sheet.
        const float high =
            std::abs(box.y - 1) < 0.02f && box.x < 0.55f && box.z < 1.25f ? std::max(box.x, 0.05f) : box.y;
        const float k = path.quickCast ? s : 0.48f * s;
        // At scale 1, a box of (4, 1, 4) becomes (1.92, 0.48, 1.92), but keeps its size with
        // quickCast.
        settings.boxSize = {std::min(k * box.x, 5.2f), std::min(k * high, 3.2f), std::min(k * box.z, 5.2f)};
        if (path.quickCast && (std::abs(e.ConeYawDeg) > 1 || std::abs(e.ConePitchDeg) > 1))
            settings.shapeRotation = {e.ConePitchDeg, -e.ConeYawDeg, 0};
    } else if (t.ground && path.shockReceive) {
        set(EmitterShape::Circle, 0.34f * s, up);
        settings.thickness = 0.35f;
    } else if (t.ground && speed > 0.05f && e.ConeSpreadDeg < 35) {
        set(EmitterShape::Cone, 0.015f * s, up);
        settings.coneAngle = clampLow(e.ConeSpreadDeg / 2, 0.5f, 18.0f);
    } else if (t.ground) {
        set(EmitterShape::Sphere, 0.005f);
    } else if (t.aureoleParticles) {
        set(EmitterShape::Circle, 0.36f * s, up);
        settings.thickness = 0.25f;
    } else {
        // A slow emitter with a quota below 3 spawns almost at a point, so that a lone sprite
        // isn't shifted at random.
        const bool point = speed < 0.05f && e.QuotaU8 < 3;
        // The cone's half angle ends at 82 degrees, so spreads from 165 degrees use a sphere
        // instead.
        if (e.ConeSpreadDeg < 165) {
            const glm::vec3 rotation = e.ConePitchDeg > 45                  ? glm::vec3(0)
                                       : e.ConePitchDeg < -45 || path.trail ? glm::vec3(0, 180, 0)
                                                                            : up;
            set(EmitterShape::Cone, point ? 0.005f * s : clampLow(0.08f * build.Size, 0.02f, 0.22f),
                rotation);
            settings.coneAngle = clampLow(e.ConeSpreadDeg / 2, 1.0f, 82.0f);
        } else {
            set(EmitterShape::Sphere, point ? 0.005f * s : clampLow(0.16f * build.Size, 0.04f, 0.55f));
        }
    }
}

} // namespace lumivex
