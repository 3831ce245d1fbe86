/*
 * Draws waves that spread around a fixed point or a moving anchor, each as a closed line above a
 * soft disc. Emitting builds a ring and adds it to `_rings`; `UpdateHealingSoundWaves` then ages
 * the rings, redraws them and drops the finished ones. Size, height and brightness follow from a
 * ring's age alone, so one function draws its first moment and all later ones.
 */
#include "battle/effects/wave_rings.h"

#include "battle/effects/props.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "content/teams.h"
#include "engine/trail.h"
#include "models/material_factory.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace lumivex {

using eng::Object;
using eng::Ref;

namespace {

constexpr int kRingPoints = 48;
constexpr float kRingHeight = 0.52f, kStartRadius = 0.24f;

// Computed once and then shared. The points lie 7.5 degrees apart and the first isn't repeated at
// the end, which is why the line has to be closed.
const std::array<glm::vec3, kRingPoints>& UnitCircle() {
    static const auto circle = [] {
        std::array<glm::vec3, kRingPoints> points;
        for (int i = 0; i < kRingPoints; ++i) {
            const float angle = eng::kTwoPi * static_cast<float>(i) / kRingPoints;
            points[i] = {std::cos(angle), 0, std::sin(angle)};
        }
        return points;
    }();
    return circle;
}

/// A thin bright band near the rim over an almost clear inside.
float SoftWaveAlpha(float radius) {
    // Reached in the corners of the square texture, where the radius goes up to 1.41.
    if (radius > 1) return 0;
    // The band peaks at 0.85 where the radius is 0.9 and falls to about 0.21 at the rim. Halfway
    // out only the inside term is left, at 0.0044.
    const float offBand = (radius - 0.9f) / 0.085f;
    const float eased = eng::smoothstep(radius);
    const float inside = radius <= 0.96f ? 0.22f * eased * (1 - (0.92f + 0.08f * eased)) : 0;
    return eng::clamp01(0.85f * std::exp(-offBand * offBand) + inside);
}

} // namespace

void WaveRings::EmitHealingSoundWavePulse(const WavePulse& pulse) {
    if (!_state.Match->BattleRoot) return;
    HealingSoundWaveRing ring;
    ring.Go = Object::create("HealingSoundWaveRing", _state.Match->BattleRoot);
    ring.Line = ring.Go->add<eng::LineRenderer>(GetOrCreateSoundWaveMaterial());
    ring.Line->closed = true;
    ring.Line->cornerVertices = 2;
    ring.Line->points.resize(kRingPoints);
    ring.Line->setReceivesShadow(false);

    // Each ring needs a disc material of its own, since its colour is rewritten on every update.
    // The line keeps its colour in the renderer and can share one material.
    ring.DiscMaterial =
        CreateAdditiveVfxMaterial(GetOrCreateNeutralSoftWaveTexture(), pulse.BaseColor.withAlpha(0.42f));
    ring.SoftRippleDisc =
        CreateBareShape(eng::Shape::Quad, "MidBottleHealWaveRipple", ring.Go, ring.DiscMaterial);
    ring.SoftRippleDisc->setLocalRotation(eng::euler(90, 0, 0));

    ring.FollowAnchor = pulse.FollowAnchor;
    ring.FixedOrigin = pulse.FixedOrigin;
    ring.MaxRadius = std::max(pulse.MaxRadius, 1.5f);
    // The lower limit also keeps the division by the duration in `UpdateSingleHealingWaveGeometry`
    // away from zero.
    ring.Duration = std::max(pulse.Duration, 0.45f);
    ring.Elapsed = eng::clamp01(pulse.InitialPhase01) * ring.Duration;
    ring.BaseColor = pulse.BaseColor;
    // Sets points, colour and size at once, so the ring is in place before its first update.
    UpdateSingleHealingWaveGeometry(ring);
    _rings.push_back(std::move(ring));
}

void WaveRings::EmitBeaconWave(const PlacedDeployable& beacon, float initialPhase01) {
    constexpr eng::Color kLocalSide{0.32f, 0.8f, 1, 0.58f}, kOtherSide{1, 0.45f, 0.26f, 0.46f};
    if (!beacon.Go) return;
    // The wave follows the beacon, and the position taken now serves as its centre if the beacon
    // goes first.
    EmitHealingSoundWavePulse({.FollowAnchor = beacon.Go,
                               .FixedOrigin = beacon.Go->position(),
                               .MaxRadius = std::max(beacon.Radius, 3.5f),
                               .BaseColor = beacon.OwnerTeam == BattleTeam::Local ? kLocalSide : kOtherSide,
                               .InitialPhase01 = initialPhase01,
                               .Duration = 2.2f});
}

// Starts two waves at different ages, so that they spread one behind the other. With a duration of
// 2.2 seconds they begin at 0.264 and 1.188, and the second ends 0.924 seconds earlier.
void WaveRings::AttachHealingBeaconPerimeterAndInitialWaves(const PlacedDeployable& beacon) {
    EmitBeaconWave(beacon, 0.12f);
    EmitBeaconWave(beacon, 0.54f);
}

void WaveRings::UpdateHealingSoundWaves(float dt) {
    for (HealingSoundWaveRing& ring : _rings) {
        ring.Elapsed += dt;
        if (ring.Elapsed >= ring.Duration) eng::destroy(ring.Go);
        UpdateSingleHealingWaveGeometry(ring);
    }
    // An empty `Line` is the sign of an ended ring, whose line goes with the destroyed `Go`.
    std::erase_if(_rings, [](const HealingSoundWaveRing& ring) { return !ring.Line; });
}

void WaveRings::UpdateSingleHealingWaveGeometry(const HealingSoundWaveRing& ring) {
    if (!ring.Line) return;
    const float age = eng::clamp01(ring.Elapsed / ring.Duration);
    // The sine makes the ring fade in from nothing and out to nothing. At half its age, a base
    // alpha of 0.58 gives 0.58 * 0.825, about 0.48.
    const float alpha = eng::clamp01(ring.BaseColor.a * (1 - 0.35f * age) * std::sin(eng::kPi * age));
    // Grows fast at first and slows towards the end: at half its age, a ring with a maximum of 3.5
    // has already reached about 2.39. The clamped age keeps the base of the power from going
    // negative.
    const float radius = eng::lerp(kStartRadius, ring.MaxRadius, 1 - std::pow(1 - age, 1.55f));
    glm::vec3 center = ring.FollowAnchor ? ring.FollowAnchor->position() : ring.FixedOrigin;
    center.y += kRingHeight - 0.08f * age;

    eng::LineRenderer& line = *ring.Line;
    line.startColor = line.endColor = ring.BaseColor.withAlpha(alpha);
    line.startWidth = line.endWidth = 0.052f - 0.034f * age;
    // Writes `kRingPoints` values without growing the vector, so it relies on the resize done when
    // the ring was emitted.
    std::ranges::transform(UnitCircle(), line.points.begin(),
                           [&](const glm::vec3& unit) { return center + unit * radius; });

    if (!ring.SoftRippleDisc) return;
    ring.SoftRippleDisc->setPosition(center);
    // The quad was turned to lie flat, so its local x and y span the ground. Twice the radius puts
    // the texture's rim on the line.
    ring.SoftRippleDisc->setLocalScale({2 * radius, 2 * radius, 1});
    ring.DiscMaterial->setMainColor(ring.BaseColor.withAlpha(0.36f * alpha));
}

eng::Material* WaveRings::GetOrCreateSoundWaveMaterial() {
    if (!_sharedSoundWaveMat) {
        _sharedSoundWaveMat = eng::Material::create("Lumivex/Sprite");
        _sharedSoundWaveMat->setName("HealingSoundWaveMat");
    }
    return _sharedSoundWaveMat;
}

// Colour is plain white and only alpha varies, so the one texture serves waves of either side and
// the material tints it.
eng::Texture* WaveRings::GetOrCreateNeutralSoftWaveTexture() {
    if (_neutralSoftWaveTex) return _neutralSoftWaveTex;
    constexpr int kSide = 128;
    constexpr float kHalf = (kSide - 1) / 2.0f;
    std::vector<float> rgba;
    rgba.reserve(std::size_t{4} * kSide * kSide);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x)
            rgba.insert(rgba.end(), {1, 1, 1, SoftWaveAlpha(glm::length((glm::vec2(x, y) - kHalf) / kHalf))});
    }
    _neutralSoftWaveTex = eng::Texture::createFloat(kSide, kSide, rgba, "NeutralSoftWave");
    return _neutralSoftWaveTex;
}

} // namespace lumivex
