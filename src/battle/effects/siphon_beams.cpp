/*
 * Plays the effects of a health drain and animates beams between an enemy and the hero's chest.
 * The two paths are separate: SpawnBloodSiphonBeam fires ready-made effects through Vfx and keeps
 * nothing, while AddBeam moves a finished beam into _beams. From then on UpdateBloodSiphonBeams
 * has to run every frame to age the beams, bend them towards the moving chest and destroy those
 * whose time is up.
 */
#include "battle/effects/siphon_beams.h"

#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "engine/trail.h"

#include <algorithm>

namespace lumivex {

namespace {

glm::vec3 HeroChest(const BattleState& state) { return state.Body->Position() + eng::kUp * 1.05f; }

} // namespace

void SiphonBeams::SpawnBloodSiphonBeam(const glm::vec3& enemyWorldPos) {
    constexpr float kScale = 0.95f;
    if (!_state.Match->BattleRoot || !_state.Body->PlayerGo) return;
    ++_state.Probes->DebugBloodSiphonBeamCount;

    const glm::vec3 chest = HeroChest(_state);
    const glm::vec3 toChest = chest - enemyWorldPos;
    const glm::quat rotation = glm::length(toChest) > 0.1f ? eng::lookRotation(toChest) : eng::kIdentity;
    _vfx.SpawnAuthenticPcVfx("vfx/vfx_s_crossbow_attack_r_red.vfx.cache", enemyWorldPos,
                             {.Rotation = rotation, .Scale = kScale});
    // This effect alone has a parent, so it moves with the hero, and Vfx refuses it while the hero
    // is in stealth.
    _vfx.SpawnAuthenticPcVfx(kLifeBloodVfx, chest, {.Parent = _state.Body->PlayerGo, .Scale = kScale});
    _vfx.SpawnAuthenticPcVfx("vfx/vfx_cross_bloodserum.vfx.cache", chest, {.Scale = kScale});
}

void SiphonBeams::AddBeam(BloodSiphonBeamVisual beam) { _beams.push_back(std::move(beam)); }

void SiphonBeams::UpdateBloodSiphonBeams(float dt) {
    for (BloodSiphonBeamVisual& beam : _beams) {
        if (!beam.Go) continue;
        beam.Elapsed += dt;
        UpdateSingleBloodSiphonBeamGeometry(beam);
        if (beam.Elapsed >= beam.Duration) eng::destroy(beam.Go);
    }
    // A beam whose object was destroyed elsewhere leaves here too, since its Ref then tests false.
    std::erase_if(_beams, [](const BloodSiphonBeamVisual& beam) { return !beam.Go; });
}

void SiphonBeams::UpdateSingleBloodSiphonBeamGeometry(const BloodSiphonBeamVisual& beam) const {
    if (!beam.Line || !_state.Body->PlayerGo) return;
    const glm::vec3 start = beam.EnemyStartPos, end = HeroChest(_state);
    const float distance = glm::distance(start, end);
    const glm::vec3 direction = distance > 0.1f ? (end - start) / distance : eng::kForward;
    const glm::vec3 side = eng::normalizeSafe(glm::cross(eng::kUp, direction));
    // The lift grows with distance between two limits: 5 units give 1.3, while anything under 3
    // units gives 0.78. The curve goes only halfway to the control point, so the line itself rises
    // 0.65 at 5 units.
    const glm::vec3 control =
        (start + end) * 0.5f + eng::kUp * std::clamp(0.26f * distance, 0.78f, 2.2f) + side * 0.58f;
    const auto onCurve = [&](float along) {
        return eng::lerp(eng::lerp(start, control, along), eng::lerp(control, end, along), along);
    };

    std::vector<glm::vec3>& points = beam.Line->points;
    // Keeps a line with a single point from dividing by zero.
    const float lastIndex = std::max(static_cast<float>(points.size()) - 1, 1.0f);
    for (std::size_t i = 0; i < points.size(); ++i) points[i] = onCurve(static_cast<float>(i) / lastIndex);

    const float progress = eng::clamp01(beam.Elapsed / std::max(beam.Duration, 0.01f));
    for (std::size_t i = 0; i < beam.BloodOrbs.size(); ++i) {
        if (const auto& orb = beam.BloodOrbs[i])
            orb->setPosition(onCurve(progress + (i == 0 ? 0.14f : -0.1f)));
    }
}

} // namespace lumivex
