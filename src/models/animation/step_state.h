#pragma once

#include "models/animation/clip_sample.h"

#include <cmath>

namespace lumivex {

/// Moves a smoothed value toward the target. A non-finite target is ignored: remote movement comes from the
/// network, and a NaN would persist forever.
inline void Settle(float& value, float target, float rate, float dt) {
    if (std::isfinite(target)) value += (target - value) * eng::smoothing(rate, dt);
}

/// How the actor moves: written by the locomotion, read by all layers of the body.
struct MotionState {
    bool isLocomotionMoving = false;
    float locoMoveBlend = 0;                              ///< 0 standing, 1 running
    glm::vec2 smoothedLocalMoveDir{0};                    ///< x right, y forward
    float lowerBodyYawDeg = 0, targetLowerBodyYawDeg = 0; ///< of the legs relative to the aim

    float smoothedAimYawVel = 0, smoothedAimPitchDeg = 0, smoothedBodyYawLagDeg = 0,
          smoothedStrafeBankDeg = 0;
    float proceduralRecoilKick = 0; ///< 0 to 1.35

    bool wasAirbornePrev = false, highFallTriggeredInAir = false;
    float airborneElapsed = 0, integratedFallDropM = 0, smoothedAirVertVel = 0;
};

/// The clip state computed by one step, used by all later stages that move bones.
struct StepFrame {
    float dt = 0;
    float smoothingTime = 0.001f; ///< dt, but never zero
    float cyclePhase = 0;         ///< of the base clip, 0 to 1

    ClipSample base;
    ClipSample neighbour; ///< the next running direction
    ClipSample idle;      ///< blended under a decelerating run
    ClipSample previous;  ///< the clip that fades out, while it still plays
    ClipSample aim;       ///< the raised weapon's upper body
    ClipSample action;
    float crossWeight = 1;     ///< of the base against the previous clip
    float retriggerWeight = 1; ///< of the action against the pose that it started from

    bool rollAction = false, spurtAction = false, specialAction = false, gesture = false;
    /// The action controls the whole body, including the legs.
    bool wholeBodyAction = false;
    bool inCombatStance = false, battleFrontPreview = false;
};

} // namespace lumivex
