/*
 * Feeds the hero's animator from his movement, aim and flight state. Update first judges whether
 * he looks grounded and records his heights, then sets the posture, and finally chooses between
 * flight, a roll left alone and ordinary locomotion. The recorded takeoff and peak heights last
 * between frames and tell a high jump or fall from a small one.
 */
#include "battle/player/body_animation.h"

#include "battle/player/frame_values.h"
#include "battle/player/hero_rules.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>
#include <string_view>

namespace lumivex {

namespace {

constexpr float kHighJumpHeight = 2.55f, kHighFlightHeight = 2.25f;
constexpr float kAimReadySecondsAfterShot = 0.44f;

std::string_view OrElse(std::string_view clip, std::string_view fallback) {
    return clip.empty() ? fallback : clip;
}

} // namespace

void BodyAnimation::Update(const PlayerFrameValues& frame) {
    const bool onGround = LooksGrounded();
    // Heights are tracked before the animator is tested, so they stay current while there is none.
    TrackAirTime(onGround, frame.Jumped);
    PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator;
    if (!animator) return;
    SetPosture(*animator);

    const HeroMotion& motion = *_state.Motion;
    if (motion.Wing.IsWingFlying) {
        animator->StopRunning();
        PlayFlight(*animator);
        return;
    }
    // A roll keeps its own animation, which locomotion would otherwise disturb.
    if (motion.RollTimer > 0) return;

    const eng::Object& hero = *_state.Body->PlayerGo;
    const glm::vec3 local = hero.directionToLocal({frame.Velocity.x, 0, frame.Velocity.z});
    // The value is a squared speed, so movement starts at about 0.14 metres per second.
    const bool moves = glm::dot(local, local) > 0.02f;
    const float drop = std::max(_animAirbornePeakY - hero.position().y, 0.0f);
    // A moving body gives its real direction scaled by its speed: 3 at a MoveSpeed of 6 gives 0.5.
    // The floor of 1 avoids dividing by zero. A body at rest passes the stick instead.
    animator->UpdateLocomotion({
        .localMoveDir = moves ? glm::vec2(local.x, local.z) / std::max(frame.MoveSpeed, 1.0f) : frame.Stick,
        .grounded = onGround,
        .jumping = frame.Jumped,
        .verticalVel = motion.VerticalVel,
        .worldSpeedMps = glm::length(local),
        .yawTurnRateDegPerSec = frame.YawTurnRate,
        .fallDropMeters = drop,
        .isHighJumpOrFall = !onGround && IsHighJumpOrFall(drop),
        .bodyYawLagDeg = frame.BodyYawLag,
    });
}

bool BodyAnimation::LooksGrounded() const {
    const HeroMotion& motion = *_state.Motion;
    // Flight and a blast launch overrule ground contact, so the legs don't run at the moment of
    // leaving the floor.
    if (motion.Wing.IsWingFlying || motion.BlastLaunchAirTimer > 0) return false;
    // The legs keep running over the short drop of a step or a ramp's edge.
    return IsGrounded(_state) || (motion.AirborneGraceTimer < 0.13f && motion.VerticalVel <= 0.5f);
}

void BodyAnimation::TrackAirTime(bool onGround, bool jumped) {
    const float height = _state.Body->Position().y;
    if (_state.Motion->Wing.IsWingFlying) {
        // Takeoff height is taken on the first frame of flight, if he is still on the ground. The
        // flag outlasts the flight until he lands or jumps.
        if (!_wasWingFlyingInAir && IsGrounded(_state)) _animAirborneTakeoffY = height;
        _wasWingFlyingInAir = true;
    } else if (onGround || jumped) {
        _animAirborneTakeoffY = _animAirbornePeakY = height;
        _wasWingFlyingInAir = false;
    }
    _animAirbornePeakY = std::max(_animAirbornePeakY, height);
}

// Drop and climb are judged apart. From a takeoff at 0 and a peak of 3, a hero now at 1 has
// dropped 2, too little, but the climb of 3 passes 2.55. After a flight, height over the ground
// may also qualify.
bool BodyAnimation::IsHighJumpOrFall(float drop) const {
    return drop >= kHighJumpHeight || _animAirbornePeakY - _animAirborneTakeoffY >= kHighJumpHeight ||
           (_wasWingFlyingInAir && HeightOverGround(_state, 0.45f) >= kHighFlightHeight);
}

void BodyAnimation::SetPosture(PdeSkeletonAnimator& animator) const {
    const bool flying = _state.Motion->Wing.IsWingFlying;
    const bool engaged = _scope.IsAimingDownSightsOrScoped() || _state.Input->FireHeld ||
                         _state.Loadout->TimeSinceLastShot < kAimReadySecondsAfterShot;
    animator.SetInCombatStance(true);
    animator.IsBattleFrontPreview = _state.Aim->IsFrontPreviewCameraActive;
    animator.AimPitchDeg = _state.Aim->Pitch;
    animator.IsActivelyWingFlying = flying;
    // Flight overrides the aiming posture even while the fire button is down.
    animator.InAimReadyPosture = engaged && !flying && IsAimedWeapon(_state.Loadout->ActiveWeapon());
}

void BodyAnimation::PlayFlight(PdeSkeletonAnimator& animator) const {
    const WingState& wing = _state.Motion->Wing;
    const auto& spec = wing.ActiveWingSpec;
    // A board goes straight to the fly clip. Other wings show their takeoff clip until the rise
    // timer has run down to kVisibleRiseSeconds.
    if (wing.WingRiseTimer <= kVisibleRiseSeconds || (spec && spec->IsBoard)) {
        animator.PlayFlyState(spec ? OrElse(spec->FlyAnimation, "fly") : "fly");
        return;
    }
    const std::string_view takeoff = spec ? OrElse(spec->TakeoffAnimation, "stdjumpup") : "stdjumpup";
    // These two names are fly states; other takeoff clips go through the weapon states.
    if (eng::equalCaseless(takeoff, "takeoff") || eng::equalCaseless(takeoff, "fly"))
        animator.PlayFlyState(takeoff);
    else
        animator.PlayWeaponState(takeoff, false);
}

} // namespace lumivex
