/*
 * Turns an actor's movement into a base clip, a playback speed, a lower-body turn and, between two
 * running directions, a weighted second clip. UpdateLocomotion smooths the input and then chooses
 * between MoveInAir, StandOrTurn and Run, with Land called on the first grounded frame after a
 * flight. They share _motion and _lastRunSector, which carry state from one frame to the next.
 * Clips start through SetBaseClip, except that SwitchRunClip exchanges two running clips directly.
 */
#include "engine/clock.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>
#include <cmath>

/// Selects locomotion clips from an actor's movement.
namespace lumivex {

namespace {

struct RunSector {
    const char* clip;
    float angle; ///< of the heading at its centre, 0 ahead, positive to the right
};
// The order matters: entry i lies i times 45 degrees clockwise from ahead, which is how
// SplitHeading computes an index, and NeverBlend names its pairs by these positions.
constexpr RunSector kRunSectors[] = {
    {"stdrunforward", 0}, {"stdrunforwardright", 45}, {"stdrunright", 90}, {"stdrunbackright", 135},
    {"stdrunback", 180},  {"stdrunbackleft", -135},   {"stdrunleft", -90}, {"stdrunforwardleft", -45},
};
constexpr float kStrideMeters = 1.62f;

/// The legs of running right and back-right (and of their mirror images) cross when they are blended.
bool NeverBlend(int a, int b) {
    const auto pair = std::minmax(a, b);
    return (pair.first == 2 && pair.second == 3) || (pair.first == 5 && pair.second == 6);
}

/// A heading between two running directions.
struct Heading {
    int primary, neighbour;
    float neighbourWeight;
};
Heading SplitHeading(float degrees) {
    const float f = eng::repeat(degrees, 360) / 45;
    const int low = static_cast<int>(f) % 8, high = (low + 1) % 8;
    const float fraction = eng::smoothstep(f - std::floor(f));
    Heading heading = fraction < 0.5f ? Heading{low, high, fraction} : Heading{high, low, 1 - fraction};
    if (NeverBlend(low, high)) heading.neighbourWeight = 0;
    return heading;
}

} // namespace

void PdeSkeletonAnimator::UpdateLocomotion(const LocomotionInput& input) {
    if (IsRollActionActive() || IsSpurtOrSkillActionActive()) {
        _motion.isLocomotionMoving = false;
        _motion.locoMoveBlend = 0;
        _motion.targetLowerBodyYawDeg = 0;
        _playbackSpeed = 1;
        _lastRunSector = -1;
        return;
    }
    // A near-zero or NaN frame time counts as 0.016 s and a long one is cut to 0.05 s, so a hitch
    // cannot make the smoothing below leap.
    const float frame = eng::deltaTime(), dt = frame > 0.0001f ? std::min(frame, 0.05f) : 0.016f;
    Settle(_motion.smoothedAimYawVel, eng::clampLow(input.yawTurnRateDegPerSec, -540.0f, 540.0f), 14, dt);
    Settle(_motion.smoothedBodyYawLagDeg, eng::clampLow(input.bodyYawLagDeg, -36.0f, 36.0f), 22, dt);
    if (!input.grounded || input.jumping) return MoveInAir(input, dt);

    if (_motion.wasAirbornePrev) Land();
    glm::vec2& smoothed = _motion.smoothedLocalMoveDir;
    glm::vec2 wanted = input.localMoveDir;
    // An infinite or NaN component makes the sum non-finite too, so one test covers both.
    // Otherwise the bad value would stay in the smoothed direction.
    if (!std::isfinite(wanted.x + wanted.y)) wanted = glm::vec2(0);
    const float squared = glm::dot(wanted, wanted);
    // Without input the direction shrinks at a constant rate and reaches exactly zero; a length of
    // 1 takes about 0.15 s. The length test also avoids dividing by zero.
    if (squared < 0.008f) {
        const float length = glm::length(smoothed), step = 6.8f * dt;
        smoothed = length <= step ? glm::vec2(0) : smoothed * (1 - step / length);
    } else {
        smoothed += (wanted - smoothed) * eng::smoothing(15, dt);
    }
    // The first frame of a run starts immediately, before the smoothed direction has grown.
    const glm::vec2 direction = squared > 0.014f && glm::dot(smoothed, smoothed) < 0.014f ? wanted : smoothed;
    const float magnitude = glm::length(direction);
    if (magnitude < 0.085f)
        StandOrTurn(input.yawTurnRateDegPerSec, dt);
    else
        Run(direction, magnitude, input.worldSpeedMps, dt);
}

void PdeSkeletonAnimator::MoveInAir(const LocomotionInput& input, float dt) {
    CancelActiveGestureIfInterrupted();
    const float rising = std::isfinite(input.verticalVel) ? input.verticalVel : 0;
    // Only the first airborne frame of a jump resets the fall counters; stepping off a ledge
    // relies on Land having cleared them.
    if (input.jumping && !_motion.wasAirbornePrev) {
        _motion.airborneElapsed = _motion.integratedFallDropM = 0;
        _motion.highFallTriggeredInAir = false;
        _motion.smoothedAirVertVel = rising;
    }
    _motion.locoMoveBlend = eng::moveTowards(_motion.locoMoveBlend, 0, 6.5f * dt);
    _motion.isLocomotionMoving = false;
    _motion.targetLowerBodyYawDeg = 0;
    _lastRunSector = -1;
    _motion.airborneElapsed += dt;
    _motion.wasAirbornePrev = true;
    Settle(_motion.smoothedAirVertVel, rising, 15, dt);
    if (rising < -0.2f) _motion.integratedFallDropM -= rising * dt;
    Settle(_motion.smoothedStrafeBankDeg, 0, 10, dt);

    const float drop = std::max(_motion.integratedFallDropM, input.fallDropMeters);
    // One of the three signs is enough, and the mark then holds for the rest of the flight even if
    // the fall slows.
    if (rising <= -11.2f || (input.isHighJumpOrFall && rising <= 1.6f) || drop >= 2.55f)
        _motion.highFallTriggeredInAir = true;
    if (_motion.highFallTriggeredInAir) {
        _locoSecondaryClip = nullptr;
        _locoSecondaryWeight = 0;
        _playbackSpeed = eng::clampLow(1.04f + 0.28f * eng::clamp01(-rising / 14), 0.96f, 1.34f);
        ClipRecord clip = LoadOrGetClip(WeaponClipPath("fly", "jumpfly"));
        if (!clip) clip = LoadOrGetClip(WeaponClipPath("fly", "fly"));
        if (clip)
            SetBaseClip(clip, true, !_baseClip);
        else
            PlayWeaponState("stdjump");
    } else if (input.jumping || (rising > 0.45f && _motion.airborneElapsed < 0.39f)) {
        _playbackSpeed = 0.88f;
        PlayWeaponState("stdjumpup", false);
    } else {
        _playbackSpeed = 1;
        PlayWeaponState("stdjump");
    }
}

void PdeSkeletonAnimator::Land() {
    // Read before the reset below wipes them. Hops under 0.14 s and landings during another action
    // show no landing clip, but their state is still cleared.
    const bool highFall = _motion.highFallTriggeredInAir, longEnough = _motion.airborneElapsed >= 0.14f;
    _motion.wasAirbornePrev = _motion.highFallTriggeredInAir = false;
    _motion.airborneElapsed = _motion.integratedFallDropM = _motion.smoothedAirVertVel = 0;
    if (!longEnough || _actionClip) return;
    TriggerActionOverlay("stdjumpdown", {.fullBody = true,
                                         .speedMultiplier = highFall ? 1.12f : 1.24f,
                                         .blendIn = 0.045f,
                                         .blendOut = 0.17f,
                                         .maxBlendWeight = highFall ? 0.84f : 0.68f});
}

void PdeSkeletonAnimator::StandOrTurn(float yawTurnRate, float dt) {
    const bool onRun = _baseClip && _baseClip->Is(ClipTrait::Running);
    if (std::fabs(yawTurnRate) > 85) {
        _motion.isLocomotionMoving = true;
        _motion.locoMoveBlend = eng::moveTowards(_motion.locoMoveBlend, 0.58f, 7.5f * dt);
        const bool right = yawTurnRate > 0;
        const char* turn = right ? "stdturnright" : "stdturnleft";
        if (!LoadOrGetClip(WeaponClipPath(WeaponAnimSet, turn))) turn = right ? "stdrunright" : "stdrunleft";
        _lastRunClip = turn;
        PlayWeaponState(turn, true, onRun || (_baseClip && _baseClip->Is(ClipTrait::Turn)));
        // Set after the clip is started, because SetBaseClip records the current speed for the
        // outgoing clip.
        _playbackSpeed = eng::clampLow(std::fabs(yawTurnRate) / 230, 0.68f, 1.12f);
        _motion.targetLowerBodyYawDeg = eng::clampLow(yawTurnRate * 0.08f, -18.0f, 18.0f);
        return;
    }
    _motion.locoMoveBlend = eng::moveTowards(_motion.locoMoveBlend, 0, 6.4f * dt);
    _motion.targetLowerBodyYawDeg = 0;
    _motion.isLocomotionMoving = false;
    // A stopping run keeps its clip, slowing towards 0.55, until the blend has faded; from 1 that
    // takes about 0.15 s. Only then does the idle clip start.
    if (_motion.locoMoveBlend > 0.03f && onRun) {
        _playbackSpeed = 0.55f + (_playbackSpeed - 0.55f) * eng::clamp01(_motion.locoMoveBlend);
        return;
    }
    _lastRunSector = -1;
    _playbackSpeed = 1;
    PlayWeaponState("stdidle");
}

void PdeSkeletonAnimator::Run(const glm::vec2& direction, float magnitude, float worldSpeed, float dt) {
    if (magnitude > 0.16f) CancelActiveGestureIfInterrupted();
    _motion.isLocomotionMoving = true;
    Settle(_motion.locoMoveBlend, eng::smoothstep((magnitude - 0.03f) / 0.44f), 14.5f, dt);

    const float degrees = glm::degrees(std::atan2(direction.x, direction.y));
    const Heading heading = SplitHeading(degrees);
    const RunSector& sector = kRunSectors[heading.primary];
    const bool sideChanged = NeverBlend(_lastRunSector, heading.primary);
    _lastRunSector = heading.primary;
    _lastRunClip = sector.clip;
    // The flag decides how the yaw is found below. The neighbour is resolved without this
    // argument, so the flag keeps describing the primary.
    const ClipRecord primary = ResolveWeaponStateClip(sector.clip, &_lastRunUsedFallbackForward);
    ClipRecord neighbour;
    if (heading.neighbourWeight > 0.02f)
        neighbour = ResolveWeaponStateClip(kRunSectors[heading.neighbour].clip);
    if (primary) SwitchRunClip(primary, sideChanged);
    _locoSecondaryClip = neighbour != _baseClip ? neighbour : nullptr;
    _locoSecondaryWeight = _locoSecondaryClip ? heading.neighbourWeight : 0;

    if (!(worldSpeed >= 0)) worldSpeed = magnitude >= 0.2f ? 3.75f * std::min(magnitude, 1.0f) : 0.75f;
    const float cycle = _baseClip && _baseClip->Duration() > 0.05f ? _baseClip->Duration() : 0.542f;
    // One cycle covers one stride, or the feet would slide.
    _playbackSpeed = eng::clampLow(worldSpeed / kStrideMeters * cycle, 0.62f, 1.55f);

    if (_lastRunUsedFallbackForward) {
        float yaw = degrees;
        // Backward headings are folded by half a turn, so 135 becomes -45 and is then held to -34.
        if (std::fabs(yaw) > 108) yaw -= yaw > 0 ? 180.0f : -180.0f;
        _motion.targetLowerBodyYawDeg = eng::clampLow(yaw, -34.0f, 34.0f);
    } else {
        // A blended neighbour already covers most of the difference, so only 18 percent is left to
        // the lower body. Without one, the clip for 90 degrees at a heading of 110 gives 20, held
        // to 16.
        const float off = eng::deltaAngle(sector.angle, degrees) * (_locoSecondaryClip ? 0.18f : 1);
        _motion.targetLowerBodyYawDeg = eng::clampLow(off, -16.0f, 16.0f);
    }
}

void PdeSkeletonAnimator::SwitchRunClip(const ClipRecord& primary, bool sideChanged) {
    const bool running = _baseClip && _baseClip->Is(ClipTrait::Running);
    if (!running || primary == _baseClip || sideChanged) {
        // Taken before SetBaseClip changes the base clip. A change of side then gets a longer fade
        // than SetBaseClip chose.
        const bool clipChanged = primary != _baseClip;
        SetBaseClip(primary, true, !_baseClip, running);
        if (sideChanged && clipChanged) _crossfadeTimer = _activeCrossfadeDur = 0.165f;
        return;
    }
    // Between runs the feet stay in step: the clips are swapped at the same phase, without a fade.
    const float duration = _baseClip->Duration();
    // At 0.3 s into a 0.6 s clip the phase is 0.5, so a 0.5 s clip continues at 0.25 s.
    const float phase = duration > 0.02f ? eng::repeat(_baseTime / duration, 1) : 0;
    _baseClip = primary;
    _baseLoop = true;
    _baseTime = phase * primary->Duration();
}

} // namespace lumivex
