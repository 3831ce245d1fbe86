/*
 * Decides how many particles an emitter releases and when, as timed bursts, a rate per second and
 * a limit. SetEmission wraps the emitter's values in Amounts, picks the first matching case and
 * copies the resulting Emission into the settings. Special looks use fixed numbers; the rest
 * derive theirs from count, interval, quota and quality. It reads settings.loop and sometimes
 * replaces the delay, duration or lifetime, so it must run after SetTiming.
 */
#include "models/effects/emitter_build.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::clampLow;
using eng::roundEven;

namespace {

struct Emission {
    std::vector<eng::ParticleSettings::Burst> bursts;
    float rate = 0;
    int limit = 0;
};

/// The values that all cases use.
struct Amounts {
    const EmitterBuild& build;
    const ParsedPdeVfxEmitter& e;
    float quality;
    int maxParticles, multiplier;
    float count; ///< at least 1

    explicit Amounts(const EmitterBuild& b)
        : build(b), e(b.Emitter), quality(b.Effect.Quality), maxParticles(static_cast<int>(e.QuotaU8)),
          multiplier(static_cast<int>(e.BurstMulU43)), count(std::max(e.EmitCountF27, 1.0f)) {}

    bool hasInterval() const { return e.EmitIntervalF123 > 0.0005f; }
    float interval() const { return std::max(e.EmitIntervalF123, 0.035f); }
    int times(float factor, int number) const { return roundEven(factor * static_cast<float>(number)); }
    /// The burst size that the file intends.
    int burst() const {
        const int all = roundEven(count) * multiplier;
        const bool muzzle =
            e.IsOneShotU107 && build.Effect.Traits.muzzle; // one flash, one shell for each shot
        // The quota is a lower bound here: count 1, multiplier 1 and quota 8 give 8 particles, but
        // 1 for a one-shot muzzle emitter.
        return std::max(all, muzzle ? 1 : maxParticles);
    }
};

Emission OnGround(const Amounts& a, bool looping) {
    const EmitterBuild& build = a.build;
    if (!looping && build.Effect.Traits.shockReceive) {
        const int all = clampLow(roundEven(std::max(a.e.EmitCountF27, 4.0f)), 4, 10);
        // Spreads the total over five bursts with at least one particle each: 10 gives 2 per
        // burst, 4 to 9 give 1.
        const int part = all >= 5 ? all / 5 : 1;
        return {{{0, part}, {0.06f, part}, {0.12f, part}, {0.18f, part}, {0.24f, part}}, 0, all + 4};
    }
    Emission emission{{{0, clampLow(roundEven(a.count), 1, 3)}}, 0, 6};
    if (!looping) return emission;
    if (build.Traits.aureoleGround) {
        emission.rate = 1.05f / std::max(a.e.Lifetime, 0.55f);
        emission.limit = 2;
        return emission;
    }
    const float rate = a.hasInterval() ? a.count / a.interval() : a.count,
                minimum = a.hasInterval() ? 0.45f : 0.5f;
    // Quality scales the rate after the minimum is applied: 1 particle every 4 s is raised from
    // 0.25 to 0.45, then halved to 0.225 at quality 0.5.
    emission.rate =
        a.quality *
        (rate < minimum ? minimum : std::min(rate, static_cast<float>(std::max(a.maxParticles, 2))));
    emission.limit = clampLow(a.times(a.quality, std::max(a.maxParticles, 2)), 2, 16);
    return emission;
}

Emission Looping(const Amounts& a) {
    if (a.build.Effect.Traits.lavaShield)
        return {{{0, 2}}, a.build.Traits.TextureHas("vfx_magic") ? 1.8f : 2.6f, 2};
    const auto multiplier = static_cast<float>(a.multiplier);
    // Without an interval the count itself is the rate per second. The raw count is used, as
    // a.count would raise 0.5 to 1.
    const float steady =
        a.hasInterval() ? a.count * multiplier / a.interval() : std::max(a.e.EmitCountF27, 0.5f) * multiplier;
    const float rate = clampLow(a.quality * steady, 0.35f, 95.0f);
    if (a.e.EmitRateCurve)
        return {{{0, clampLow(a.maxParticles, 1, 2)}}, rate, std::min(std::max(2 * a.maxParticles, 2), 16)};
    const int once = roundEven(a.quality * a.count);
    // Particles alive at once in the steady state, plus one: rate 10 and lifetime 1.5 s need 16.
    // With quota 10 and quality 1 the limit becomes 16.
    const int needed = static_cast<int>(std::ceil(rate * std::min(a.e.Lifetime, 2.5f))) + 1;
    return {
        {{0, once < 1 ? 1 : std::min(once, clampLow(a.maxParticles, 1, 6))}},
        rate,
        clampLow(a.times(a.quality, std::max(a.maxParticles, std::min(2 * a.maxParticles, needed))), 1, 128)};
}

/// Whether a non-looping emitter emits for a while instead of firing once.
bool Continuous(const ParsedPdeVfxEmitter& e) {
    if (e.IsOneShotU107) return false;
    if (e.EmitIntervalF123 <= 0.0005f) return e.Duration >= 0.25f;
    // At an interval of 0.1 s, a duration of 0.3 s passes with a count of 6 but not with 2.
    return e.EmitIntervalF123 < 0.45f && e.Duration > 1.5f * e.EmitIntervalF123 &&
           (e.Duration >= 0.45f || e.EmitCountF27 >= 6);
}

Emission TimedEmission(const Amounts& a) {
    const int once = roundEven(a.quality * a.count) * a.multiplier;
    const int burst = once < 1 ? 1 : std::min(once, std::max(a.maxParticles, 2));
    const float steady = a.count * static_cast<float>(a.multiplier) / (a.hasInterval() ? a.interval() : 1);
    const float rate = clampLow(a.quality * steady, 1.5f, 95.0f);
    const float cycle = a.e.Duration > 0.05f ? a.e.Duration : a.e.Lifetime;
    // Makes room for the first burst and up to 2 s of steady output: count 4, multiplier 1,
    // interval 0.25 s, duration 1 s, quota 8 and quality 1 give 4 + 16 = 20.
    const int all = burst + static_cast<int>(std::ceil(rate * std::min(cycle, 2.0f)));
    return {{{0, burst}}, rate, clampLow(a.times(a.quality, std::max(a.maxParticles, all)), 2, 128)};
}

Emission Once(const Amounts& a) {
    const ParsedPdeVfxEmitter& e = a.e;
    // For one-shot emitters a nonzero quota is a ceiling too: a burst() of 12 with quota 8 ends at
    // 8.
    const int cap = e.IsOneShotU107 && a.maxParticles > 0 ? std::min(a.maxParticles, 48) : 48;
    const float quality = a.build.Effect.Traits.skill19Cast ? 1 : a.quality;
    const int count = std::max(std::min(a.times(quality, a.burst()), cap), 1);
    Emission emission;
    emission.limit =
        e.IsOneShotU107 && a.maxParticles > 0 ? std::max(count, a.maxParticles) : std::max(count + 4, 12);
    // Small one-shot groups fire one by one: 3 particles at 0.1 s come at 0, 0.1 and 0.2 s.
    if (e.IsOneShotU107 && count >= 2 && count <= 6 && e.EmitIntervalF123 > 0.005f) {
        for (int i = 0; i < count; ++i)
            emission.bursts.emplace_back(static_cast<float>(i) * e.EmitIntervalF123, 1);
    } else {
        emission.bursts.emplace_back(0.0f, count);
    }
    return emission;
}

} // namespace

void SetEmission(eng::ParticleSettings& settings, const EmitterBuild& build, float life) {
    const Amounts a(build);
    const EmitterTraits& t = build.Traits;
    Emission emission;
    // The order matters: ground emitters go first, even in smoke effects, and the standing column
    // must precede the looping case, since SetTiming makes it loop too.
    if (t.ground) {
        emission = OnGround(a, settings.loop);
    } else if (build.StandingColumn()) {
        // SetTiming gives the column a lifetime of 1.15 s; at 0.88 per second a new particle is
        // due every 1.14 s, just before the last one dies.
        emission = {{{0, 1}}, 0.88f, 1};
    } else if (settings.loop) {
        emission = Looping(a);
        if (build.Emitter.EmitRateCurve && !build.Effect.Traits.lavaShield)
            settings.rateOverCycle = *build.Emitter.EmitRateCurve;
    } else if (t.aureoleFireBurst || t.defenseColumn) {
        emission = {{{0, 1}}, 0, 1};
    } else if (build.Effect.Traits.smoke) {
        emission = {{{0, 4}, {0.1f, 2}, {0.22f, 2}}, 0, 10};
        settings.startDelay = 0;
        settings.duration = std::max(life, 0.4f);
    } else if (t.selfBombRing) {
        emission = {{{0, 1}, {0.05f, 1}, {0.1f, 1}}, 0, 4};
        settings.startDelay = 0;
        settings.duration = 0.25f;
        settings.lifetime = 0.48f;
    } else if (t.selfBombFlare) {
        emission = {{{0, clampLow(a.burst(), 2, 6)}}, 0, 8};
        settings.startDelay = 0;
        settings.lifetime = std::max(build.Emitter.Lifetime, 0.45f);
    } else if (Continuous(build.Emitter)) {
        emission = TimedEmission(a);
    } else {
        emission = Once(a);
    }
    settings.bursts = std::move(emission.bursts);
    settings.rate = emission.rate;
    settings.limit = emission.limit;
}

} // namespace lumivex
