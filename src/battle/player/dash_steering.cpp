/*
 * Steers the hero frame by frame while a spurt winds up or runs, and sets off the finisher slash
 * of its second phase. Steer picks the wind-up or the dash step from the shared DashState; both
 * write the dash direction and SmoothedHorizVel, which CombinedVelocity later feeds into the move.
 * The wind-up re-aims freely with the stick, whereas the running dash only bends towards the
 * camera. The wind-up and dash timers are read here, not counted down.
 */
#include "battle/player/dash_steering.h"

#include "battle/effects/dash_trails.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/player/frame_values.h"
#include "battle/player/hero_rules.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/touch_input.h"
#include "battle/weapons/dash.h"
#include "engine/geometry.h"

#include <algorithm>

namespace lumivex {

void DashSteering::Steer(const PlayerFrameValues& frame) {
    const DashState& dash = _state.Motion->Dash;
    if (!dash.IsWindingUpOrDashing()) {
        // A dash that ended before SteerDash reached its lead time still gets its slash here.
        if (dash.SpurtPhase2Pending) _dash.ExecuteSpurtPhase2FinisherSlash(true);
        return;
    }
    // A jump left queued would go off as soon as the dash is over.
    _state.Input->JumpQueued = false;
    if (dash.SpurtWindupTimer > 0)
        SteerWindup(frame);
    else
        SteerDash(frame);
}

void DashSteering::SteerWindup(const PlayerFrameValues& frame) {
    HeroMotion& motion = *_state.Motion;
    eng::Object& hero = *_state.Body->PlayerGo;
    // The dead zone is a squared length, so a deflection below about 0.35 aims the dash straight
    // along the camera.
    motion.Dash.SpurtDashDir = StickDirection(frame.Stick, _state.Aim->Yaw, 0.12f);
    hero.setRotation(
        eng::slerp(hero.rotation(), eng::lookRotation(motion.Dash.SpurtDashDir), frame.Blend(20)));
    // Brakes by 40 units per second each second: a run at 4 stops within 0.1 s.
    motion.SmoothedHorizVel = eng::moveTowards(motion.SmoothedHorizVel, eng::kZero, 40 * frame.SmoothingDt());
}

void DashSteering::SteerDash(const PlayerFrameValues& frame) {
    constexpr float kFinisherLeadTime = 0.045f;
    DashState& dash = _state.Motion->Dash;
    glm::vec3& direction = dash.SpurtDashDir;
    // The camera bends the dash only while it looks less than about 45 degrees away from it.
    const glm::vec3 view = eng::forwardOfYaw(_state.Aim->Yaw);
    if (glm::dot(view, direction) > 0.7f)
        direction = eng::normalizeSafe(eng::slerpDirection(direction, view, frame.Blend(1.6f)));
    if (eng::lengthSquared(direction) > 0.01f) _state.Body->PlayerGo->setForward(direction);

    // Progress goes from 0 to 1, so the speed falls from 21.6 to 17.6; with half the time left it
    // is 19.6. The floor of 0.05 prevents a division by zero.
    const float progress = 1 - std::min(dash.SpurtDashTimer / std::max(dash.SpurtDashDuration, 0.05f), 1.0f);
    const float speed = 21.6f - 4 * progress;
    _state.Motion->SmoothedHorizVel = direction * speed;

    const glm::vec3 position = _state.Body->Position();
    float& longest = _state.Probes->DebugLastSpurtDashDistance;
    longest = std::max(longest, eng::flatDistance(position, dash.SpurtDashStartPos));
    LeaveTrail(frame.Dt);

    const float stride = speed * frame.Dt;
    // The segment reaches a full stride both ways, so those of successive frames overlap and skip
    // nobody at low frame rates. At speed 20 and 0.05 s the stride is 1; the minimums take over
    // when frames are short.
    _dash.SweepSpurtPierceDamageAlongSegment(position - direction * std::max(stride, 0.25f),
                                             position + direction * std::max(stride, 0.35f));
    if (dash.SpurtPhase2Pending && !dash.SpurtPhase2Triggered && dash.SpurtDashTimer <= kFinisherLeadTime)
        _dash.ExecuteSpurtPhase2FinisherSlash(true);
}

void DashSteering::LeaveTrail(float dt) {
    float& tick = _state.Motion->Dash.SpurtTrailTick;
    tick -= dt;
    if (tick > 0) return;
    // Time beyond the interval is dropped, so a long frame leaves one trail piece, not several.
    tick = 0.11f;
    eng::Object& hero = *_state.Body->PlayerGo;
    _effects.Trails().RegisterSpurtTrailVfx(
        _effects.Fx().SpawnAuthenticPcVfx(kDashCastVfx, hero.position() + eng::kUp * 0.58f,
                                          {.Rotation = hero.rotation(), .Parent = &hero, .Scale = 0.74f}));
}

} // namespace lumivex
