/*
 * Adds swipe and gyroscope input to a pending turn in HeroAim and moves that turn into Yaw and
 * Pitch by a fraction per call. ConsumeAndSmoothTouchLook() takes the swipe, adds GyroscopeTurn(),
 * lets the aim assist alter the sum and only then stores it, so the assist's pull is smoothed
 * together with the player's input. FlushPendingLook() runs the same path with a fraction of 1.
 * The assist goes from CanAssist() through FindAssistTarget() to a slowdown and then a pull scaled
 * by PullFactor(). A positive pitch looks down.
 */
#include "battle/view/touch_look.h"

#include "battle/arena/combat_rays.h"
#include "battle/arena/visibility.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/view/aim_convergence.h"
#include "battle/view/aim_rays.h"
#include "battle/view/scope.h"
#include "content/teams.h"
#include "content/weapon_class.h"
#include "engine/input.h"
#include "engine/render.h"
#include "engine/text.h"
#include "settings/player_settings.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

namespace {

constexpr float kDegreesPerSwipeUnit = 0.24f;
constexpr float kLookSmoothingRate = 62;
constexpr int kGyroAlways = 0, kGyroWhileAiming = 1;
// At more than about 4.5 shots per second (1 / 0.22) the time since the last shot stays below
// this, so the player counts as firing without a gap.
constexpr float kRecentShotSeconds = 0.22f;

bool HasPendingLook(const HeroAim& aim) {
    return std::abs(aim.PendingLookYaw) > 0.00001f || std::abs(aim.PendingLookPitch) > 0.00001f;
}

/// Consumes a fraction of a pending turn, or all of it when the remainder would be negligible.
float TakeFraction(float& pending, float fraction) {
    // Taking the whole rest leaves exactly 0, which lets HasPendingLook() end the smoothing. With
    // 0.00011 pending and a fraction of 0.5, only 0.000055 would remain, so all of it is taken.
    const float taken = std::abs(pending * (1 - fraction)) < 0.0001f ? pending : pending * fraction;
    pending -= taken;
    return taken;
}

float AssistReach(const WeaponSlotDef& weapon) {
    if (weapon.WeaponClass == WeaponClass::Sprayer) return 15.5f;
    if (weapon.WeaponClass == WeaponClass::Shotgun) return 18;
    return std::min(weapon.Range, 38.0f);
}

/// A fraction of the error that grows with `rate`, but never faster than `maxSpeed` degrees per second.
float Pull(float error, float rate, float maxSpeed, float time) {
    // The limit is scaled by `time` as well, so a `time` of 0 gives no pull. With a speed of 2.35
    // and a time of 0.016 the result stays within 0.0376 degrees.
    return eng::clampLow(error * eng::smoothing(rate, time), -maxSpeed * time, maxSpeed * time);
}

} // namespace

bool TouchLook::IsFiring() const {
    return _state.Input->FireHeld || _state.Loadout->TimeSinceLastShot < kRecentShotSeconds;
}

glm::vec2 TouchLook::GyroscopeTurn(float dt) const {
    const LumivexSettings& settings = LumivexSettings::Instance();
    const bool aiming = _scope.IsAimingDownSightsOrScoped(), firing = IsFiring();
    const std::optional<glm::vec2>& synthetic = _state.Probes->DebugSyntheticGyroRateRad;
    const bool active =
        settings.GyroMode == kGyroAlways || (settings.GyroMode == kGyroWhileAiming && (firing || aiming));
    // A synthetic rate counts even when the mode would keep the gyroscope out.
    if (!active && !synthetic) return {0, 0};

    const eng::Gyroscope& gyroscope = eng::gyroscope();
    const glm::vec2 rate = synthetic.value_or(glm::vec2(gyroscope.rate));
    const float hipGain = firing ? 0.78f : 1;
    // degrees(dt) turns a rate in radians per second into degrees for this step. Aiming takes
    // precedence over firing, and the sign follows the landscape orientation.
    const float scale =
        glm::degrees(dt) * (aiming ? 0.52f : hipGain) * (gyroscope.landscapeRight ? 1.0f : -1.0f);
    const auto axis = [&](float radiansPerSecond, float sensitivity, bool inverted) {
        // A sensitivity of 0 still gives a gain of 0.65, and 1 gives 3.1. At 0.5 the gain is
        // 1.875, so 1 rad/s over 0.016 s turns about 1.72 degrees when the player neither aims nor
        // fires.
        return radiansPerSecond * scale * (0.65f + 2.45f * sensitivity) * (inverted ? -1.0f : 1.0f);
    };
    return {axis(rate.y, settings.GyroHorizontalSens, settings.GyroInvertHorizontal),
            axis(rate.x, settings.GyroVerticalSens, settings.GyroInvertVertical)};
}

void TouchLook::ConsumeAndSmoothTouchLook(float dt, bool immediateFlush) {
    const LumivexSettings& settings = LumivexSettings::Instance();
    float sensitivity = IsFiring() ? settings.FiringSensitivity : settings.LookSensitivity;
    if (_scope.IsAimingDownSightsOrScoped()) sensitivity = settings.AdsSensitivity;
    // The exchange empties the swipe, so a flush later in the same frame can't apply it twice.
    const glm::vec2 swipe =
        std::exchange(_state.Input->SwipeLookDelta, {}) * kDegreesPerSwipeUnit * sensitivity;
    const glm::vec2 gyro = GyroscopeTurn(dt);
    float addYaw = gyro.x + swipe.x;
    float addPitch = gyro.y + (settings.InvertY ? swipe.y : -swipe.y);
    ApplyLightFpsAimAssist(addYaw, addPitch, dt);

    HeroAim& aim = *_state.Aim;
    // The player has pulled down against the recoil, so less of it is given back later.
    if (addPitch > 0.001f)
        aim.SustainedClimbPitch = std::max(aim.SustainedClimbPitch - 0.9f * addPitch, 0.0f);

    aim.PendingLookYaw += addYaw;
    aim.PendingLookPitch += addPitch;
    const bool immediate = immediateFlush || !eng::playing();
    if (!immediate && !HasPendingLook(aim)) return;
    const float fraction = immediate ? 1 : eng::smoothing(kLookSmoothingRate, std::max(dt, 0.001f));
    aim.Yaw += TakeFraction(aim.PendingLookYaw, fraction);
    // The share leaves the pending pitch before the clamp. What would go past the limit is dropped
    // and doesn't have to be undone when the player turns back.
    aim.Pitch =
        std::clamp(aim.Pitch + TakeFraction(aim.PendingLookPitch, fraction), kMinLookPitch, kMaxLookPitch);
}

// With neither a swipe nor a pending turn this does nothing, so gyroscope input alone doesn't
// trigger it. Otherwise the gyroscope and the assist are evaluated for `dt` too.
void TouchLook::FlushPendingLook(float dt) {
    if (_state.Input->SwipeLookDelta != glm::vec2(0) || HasPendingLook(*_state.Aim))
        ConsumeAndSmoothTouchLook(dt, true);
}

// Has to hold before FindAssistTarget() runs, which uses MainCamera without a check of its own.
bool TouchLook::CanAssist() const {
    return LumivexSettings::Instance().AimAssist && _state.Match->InBattle && _state.Vitals->PlayerAlive &&
           !_state.Match->IsInPreMatchCountdown() && _state.Body->PlayerGo && _state.Aim->MainCamera &&
           !_state.Motion->Dash.IsWindingUpOrDashing() && _state.Motion->RollTimer <= 0 &&
           _state.Status->PlayerConcussBlindTimer <= kConditionActiveAbove &&
           IsAimedWeapon(_state.Loadout->ActiveWeapon());
}

std::optional<TouchLook::AssistTarget> TouchLook::FindAssistTarget() const {
    constexpr float kMinDistance = 1.8f;
    const float reach = AssistReach(_state.Loadout->ActiveWeapon());
    const float cone = _scope.IsAimingDownSightsOrScoped() ? 1.85f : 2.4f;
    const glm::vec3 eye = _state.Aim->MainCamera->object().position();
    const glm::vec3 view = ViewRotation(*_state.Aim) * eng::kForward;

    std::optional<AssistTarget> target;
    // Starting at the cone's edge rejects whoever is outside it; after that only a smaller angle
    // replaces the target, so the enemy nearest to the crosshair wins, not the nearest in
    // distance.
    float bestAngle = cone;
    for (const BotActor& actor : *_state.Actors) {
        if (!actor.Alive || actor.Team == BattleTeam::Local || !actor.Root || actor.StealthTimer > 0 ||
            actor.SpawnProtection > 0)
            continue;
        const glm::vec3 root = actor.Root->position();
        const float distance = glm::distance(eye, root);
        if (distance < kMinDistance || distance > reach) continue;

        // Anywhere between chest and head will do, so the assist doesn't drag a good aim up or down.
        const float height = eng::clampLow(eye.y + distance * view.y, root.y + 0.62f * actor.HitHeight,
                                           root.y + 0.96f * actor.HitHeight);
        const glm::vec3 aimPoint(root.x, height, root.z);
        const float angle = eng::angleBetween(view, aimPoint - eye);
        if (angle >= bestAngle || glm::distance(eye, aimPoint) < 0.5f) continue;
        // Visibility is tested last, only for an actor that would become the new target. A hidden
        // one leaves bestAngle alone and so can't displace a visible one.
        if (IsEnemyHiddenFromLocalPlayer(_state, actor) ||
            !HasCombatWorldLineOfSight(_state, eye, aimPoint, {.TargetRoot = actor.Root}))
            continue;
        bestAngle = angle;
        target = {glm::normalize(aimPoint - eye), angle / cone};
    }
    return target;
}

// Without fire or look input the factor is 0, so the view doesn't drift towards an enemy by
// itself. Holding fire to aim a sniper rifle isn't firing here, but a recent shot is.
float TouchLook::PullFactor(float lookInput) const {
    const bool firing = _state.Input->FireHeld && !_state.Aim->SniperHoldAimActive;
    if (firing || _state.Loadout->TimeSinceLastShot < kRecentShotSeconds) return 1;
    if (lookInput <= 0.0015f) return 0;
    return _scope.IsAimingDownSightsOrScoped() ? 0.52f : 0.38f;
}

void TouchLook::ApplyLightFpsAimAssist(float& addYaw, float& addPitch, float dt) {
    const std::optional<AssistTarget> target = CanAssist() ? FindAssistTarget() : std::nullopt;
    _state.Probes->DebugAimAssistTargetAcquired = target.has_value();
    // Both probes are written before the early returns, so they don't keep values from an earlier
    // call.
    _state.Probes->DebugLastAimAssistPullDeg = 0;
    if (!target) return;

    if (std::abs(addYaw) + std::abs(addPitch) > 0.0005f) {
        // The turn keeps 92% under the crosshair, 96% halfway out and all of it at the edge, so
        // there is no jolt on entering the cone.
        const float friction = 0.92f + 0.08f * target->offCenter;
        addYaw *= friction;
        addPitch *= friction;
    }
    // An optical scope gets the slowdown but no pull.
    if (_scope.IsUsingOpticalScope()) return;

    const HeroAim& aim = *_state.Aim;
    // The error is what remains after this call's turn, with the displayed recoil included, so the
    // pull doesn't repeat what the player already turns.
    const float yawError =
        eng::deltaAngle(aim.Yaw + aim.DisplayRecoilYaw + addYaw, eng::yawOf(target->direction));
    const float pitchError =
        -ElevationOf(target->direction) - (aim.Pitch - aim.DisplayRecoilPitch + addPitch);
    // This also covers a turn that overshoots: if the target is 0.1 degrees away and the player
    // turns 0.3, the error is -0.2 and nothing pulls him back.
    const bool swipesAway = std::abs(addYaw) > 0.14f && addYaw * yawError < 0;
    if (swipesAway) return;

    // The sine is 1 under the crosshair and about 0.19 at the edge, where its angle is 12% of a
    // right angle.
    const float strength = PullFactor(std::abs(addYaw) + std::abs(addPitch)) *
                           std::sin(eng::kPi / 2 * (1 - 0.88f * target->offCenter));
    // A near-zero dt counts as a 0.016 s frame, and a long frame as 0.05 s at most, so a stall
    // can't cause a big jump.
    const float time = strength * (dt <= 0.0001f ? 0.016f : std::clamp(dt, 0.001f, 0.05f));
    const float yawPull = Pull(yawError, 1.85f, 2.35f, time);
    const float pitchPull = Pull(pitchError, 1.25f, 1.35f, time);
    addYaw += yawPull;
    addPitch += pitchPull;
    _state.Probes->DebugLastAimAssistPullDeg = std::hypot(yawPull, pitchPull);
}

} // namespace lumivex
