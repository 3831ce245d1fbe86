/*
 * Advances the animation clocks once per step and gathers what they select in a StepFrame, which
 * the later stages read. Anything that may replace the base clip runs before that clip is sampled,
 * and the action is advanced before the legs, the aim layer and the bones that depend on it. Spine
 * twist, weapon grips and springs follow the posed bones because they work on the result. Clips,
 * timers and blend weights persist in members between steps, while the StepFrame lives for one
 * step only.
 */
#include "engine/clock.h"
#include "engine/space.h"
#include "models/animation/body_motion.h"
#include "models/animation/skeleton_animator.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

/// One step: advances all timers, then poses all bones.
namespace lumivex {

namespace {

ClipRecord GaddiClip(std::string_view name) {
    return LoadOrGetClip(fmt::format("animation/character/indie/gaddi/{}.anim.cache", name));
}

// The duration must not be zero, which callers check first. 2.5 seconds of a 2 second clip give
// 1.25, wrapped to 0.25.
float Phase(float seconds, float duration) { return eng::clamp01(eng::repeat(seconds / duration, 1)); }

} // namespace

void PdeSkeletonAnimator::lateUpdate() {
    if (DisableAutoLateUpdate) return;
    const float frame = eng::deltaTime();
    // When scaled time stands still, unscaled time keeps the character animated. The upper bound
    // keeps a long hitch from skipping far ahead.
    float dt = eng::clampLow(frame > 0.0001f ? frame : eng::unscaledDeltaTime(), 0.001f, 0.05f);
    // With an interval of 0.033, frames of 0.016 add up to 0.016, 0.032 and 0.048, so every third
    // frame steps, with dt 0.048. Time beyond 0.05 is dropped, not carried over.
    if (StepThrottleInterval > 0.009f) {
        _stepThrottleAccum += dt;
        if (_stepThrottleAccum < StepThrottleInterval) return;
        dt = std::min(_stepThrottleAccum, 0.05f);
        _stepThrottleAccum = 0;
    }
    StepAnimation(dt);
}

// A clip that doesn't loop holds its last moment once its time is up.
float PdeSkeletonAnimator::Wrapped(const ClipRecord& clip, float seconds, bool loop) {
    const float duration = clip->Duration();
    return loop ? eng::clampLow(eng::repeat(seconds, duration), 0.0f, duration) : std::min(seconds, duration);
}

// Converts seconds to clip frames and starts with full weight, which callers lower for partial
// layers. The sample holds only the pointer from get(), so the clip must stay alive until the
// bones are posed.
ClipSample PdeSkeletonAnimator::SampleOf(const ClipRecord& clip, float seconds) const {
    return {clip.get(), &TracksByBone(*clip, Rig.SkeletonData), seconds * clip->Fps, 1};
}

void PdeSkeletonAnimator::StepAnimation(float dt) {
    if (Rig.BoneTransforms.empty() || !_baseClip) return;
    StepFrame step;
    step.dt = dt;
    step.smoothingTime = std::max(dt, 0.001f);
    step.inCombatStance = _inCombatStance;
    step.battleFrontPreview = IsBattleFrontPreview;

    _baseTime += _playbackSpeed * dt;
    // One breath is a full turn of the phase, about 1.3 seconds when moving and 2.2 when standing.
    _aliveBreathPhase += dt * (_motion.isLocomotionMoving ? 4.85f : 2.85f);
    _idleOverlayTime += dt;
    // PoseBones builds its body motion from this state, so it has to be eased first.
    BodyMotion::Smooth(_motion, step, AimPitchDeg);
    PlayQueuedLoop();
    if (_baseClip->Duration() > 0.05f) RaiseFootPlants(Phase(_baseTime, _baseClip->Duration()));
    SpinMelee(dt);
    if (!Rig.IsNonHumanSkeleton) VaryIdle();
    // PlayQueuedLoop and VaryIdle may have swapped the clip and restarted its time, so sampling
    // earlier could pose the old one.
    step.base = SampleOf(_baseClip, Wrapped(_baseClip, _baseTime, _baseLoop));
    if (_baseClip->Duration() > 0.05f) step.cyclePhase = Phase(_baseTime, _baseClip->Duration());

    AdvanceCrossfade(step);
    FindLocomotionLayers(step);
    AdvanceAction(step);
    TurnLegs(step);
    RaiseWeapon(step);
    PoseBones(step);

    if (Rig.SkeletonRoot) {
        const bool turns = !step.base.Is(ClipTrait::Gaddi);
        const float yaw =
            turns ? _motion.lowerBodyYawDeg + _currentMeleeSpinAngleDeg + _currentRollYawOffsetDeg : 0;
        // The root turns before the spine twist, which works on world rotations and has to find
        // the leg yaw already in them.
        Rig.SkeletonRoot->setLocalRotation(eng::angleAxis(yaw, eng::kUp));
        TwistUpperBody(Rig, object(), _motion, step, _actionBlend, _meleeSpinTimer > 0);
    }
    if (!Rig.IsNonHumanSkeleton) {
        const bool inFlight =
            IsActivelyWingFlying || (_motion.wasAirbornePrev && _motion.highFallTriggeredInAir);
        _grips.Hold(Rig, object(), step, Facts().held, inFlight);
        HideWeapons(step);
    }
    // The springs come last to react to the final pose. They take the cycle in radians: phase 0.25
    // becomes a quarter turn.
    _springs.StepSecondaryHairAndClothSprings(Rig, object(), _motion, _inCombatStance, dt,
                                              eng::kTwoPi * step.cyclePhase);
}

void PdeSkeletonAnimator::PlayQueuedLoop() {
    // The loop takes over 15 milliseconds early, before the one-shot clip can freeze on its last
    // frame.
    if (_baseLoop || QueuedLoopVirtualClipPath.empty() || _baseTime < _baseClip->Duration() - 0.015f) return;
    // The path is emptied before loading, so a clip that fails to load isn't requested again on
    // every step.
    const ClipRecord clip = LoadOrGetClip(std::exchange(QueuedLoopVirtualClipPath, {}));
    if (!clip) return;
    _playbackSpeed = 1;
    SetBaseClip(clip, true);
}

// Foot 0 lands at phase 0.14 and foot 1 at 0.64; each is raised when the phase crosses its mark,
// not while it stays beyond it.
void PdeSkeletonAnimator::RaiseFootPlants(float cyclePhase) {
    if (!_motion.isLocomotionMoving) return;
    const float before = std::exchange(_prevNormalizedCycle, cyclePhase);
    const auto plant = [&](int foot) {
        ++DebugFootPlantCount;
        OnFootPlant.raise(foot);
    };
    const bool wrapped = cyclePhase < before;
    // After a wrap the mark was passed if it lay ahead of the old phase or already lies behind the
    // new one. From 0.95 to 0.20 plants the foot; from 0.95 to 0.05 waits for a later step.
    if (wrapped ? before < 0.14f || cyclePhase >= 0.14f : cyclePhase >= 0.14f && before < 0.14f) plant(0);
    if (cyclePhase >= 0.64f && before < 0.64f) plant(1);
}

void PdeSkeletonAnimator::SpinMelee(float dt) {
    _meleeSpinTimer = std::max(_meleeSpinTimer - dt, 0.0f);
    const float left = _meleeSpinTimer / std::max(_meleeSpinDuration, 0.01f);
    // The spin starts fast and eases out: with half the time left it has turned about 287 of 360
    // degrees. Dropping to 0 at the end shows no jump, since 360 is the same direction.
    _currentMeleeSpinAngleDeg = left > 0 ? (1 - std::pow(left, 2.3f)) * 360 * _meleeSpinSign : 0;
}

void PdeSkeletonAnimator::VaryIdle() {
    // This idle varies even in combat stance or during an action; the others wait until both are
    // over.
    if (_baseClip->Is(ClipTrait::Gaddi)) return VaryGaddiIdle();
    if (_inCombatStance || _actionClip) return;
    if (_baseClip->Is(ClipTrait::AvatarIdle)) return VaryAvatarRoomIdle();
    if (_baseClip->Is(ClipTrait::ThirdPerson)) VaryShowroomIdle();
}

void PdeSkeletonAnimator::VaryGaddiIdle() {
    const float duration = _baseClip->Duration();
    if (_playingGaddiVariant) {
        if (_baseLoop || _baseTime < duration - 0.05f) return;
        _playingGaddiVariant = false;
        SetBaseClip(GaddiClip("gaddi_idle"), true);
    } else if (_baseLoop && _baseTime >= 2 * duration) {
        // Gives 1, 2, 3 and then 1 again. The counter moves before the load, so a missing variant
        // is passed over on the next step.
        _gaddiVariantCounter = _gaddiVariantCounter % 3 + 1;
        const ClipRecord variant = GaddiClip(fmt::format("gaddi_idle0{}", _gaddiVariantCounter));
        if (!variant) return;
        SetBaseClip(variant, false);
        _playingGaddiVariant = true;
    }
}

void PdeSkeletonAnimator::VaryAvatarRoomIdle() {
    if (_baseTime < 2 * _baseClip->Duration()) return;
    _avatarRoomIdleCycle = (_avatarRoomIdleCycle + 1) % 3;
    constexpr const char* idles[] = {"idlea", "idleb", "idlec"};
    const ClipRecord next = LoadOrGetClip(AvatarClipPath(idles[_avatarRoomIdleCycle]));
    // If the next clip is missing or already playing, restarting the time keeps the current one
    // going for two more rounds before another try.
    if (next && next != _baseClip)
        SetBaseClip(next, true);
    else
        _baseTime = 0;
}

void PdeSkeletonAnimator::VaryShowroomIdle() {
    const float duration = _baseClip->Duration();
    if (!_playingShowroomMenuFlourish) {
        // The flourish interrupts only a looping standing idle, after 2.4 rounds of it.
        if (!_baseLoop || !_baseClip->Is(ClipTrait::StandingIdle) || _baseTime < 2.4f * duration) return;
        ++_showroomFlourishCycle;
        if (Facts().noFlourish) return;
        const ClipRecord flourish = LoadOrGetClip(WeaponClipPath(WeaponAnimSet, "stdidlemenu"));
        if (!flourish) return;
        SetBaseClip(flourish, false);
        _playingShowroomMenuFlourish = true;
        TriggerEquippedWeaponPropClip(Rig.RightWeaponBone, "idlemenu", false, 1);
    } else if (!_baseLoop && _baseTime >= duration - 0.04f) {
        ClipRecord idle = LoadOrGetClip(WeaponClipPath(WeaponAnimSet, "stdidle"));
        // If no idle can be found at all, the flag stays set and the search is repeated on the
        // next step.
        if (!idle) idle = ResolvePreferredBaseIdleClip();
        if (!idle) return;
        _playingShowroomMenuFlourish = false;
        SetBaseClip(idle, true);
        TriggerEquippedWeaponPropClip(Rig.RightWeaponBone, "idle", true, 1);
    }
}

void PdeSkeletonAnimator::AdvanceCrossfade(StepFrame& step) {
    if (_crossfadeTimer <= 0) return;
    _crossfadeTimer = std::max(_crossfadeTimer - step.dt, 0.0f);
    // With 0.05 of 0.2 seconds left the fade is at 0.75 before easing. The lower bound on the
    // duration prevents a division by zero.
    step.crossWeight = eng::smoothstep(1 - _crossfadeTimer / std::max(_activeCrossfadeDur, 0.02f));
    if (_prevLiveClip && _prevLiveClip->Duration() > 0.016f) {
        // The outgoing clip keeps playing while it fades, so the body doesn't blend out of a
        // frozen pose.
        _prevLiveTime += _prevLiveSpeed * step.dt;
        step.previous = SampleOf(_prevLiveClip, Wrapped(_prevLiveClip, _prevLiveTime, _prevLiveLoop));
    }
    if (_crossfadeTimer <= 0) {
        _prevLiveClip = nullptr;
        // The sample goes together with the clip, so it can't point to one the animator has let
        // go.
        step.previous = {};
    }
}

void PdeSkeletonAnimator::FindLocomotionLayers(StepFrame& step) {
    const float duration = _baseClip->Duration();
    const auto inStep = [&](const ClipRecord& clip) {
        // Both clips are read at the same phase so that their strides match: 0.3 seconds into a 1
        // second clip reads a 0.8 second neighbour at 0.24.
        return SampleOf(clip, Phase(_baseTime, duration) * clip->Duration());
    };
    if ((_motion.isLocomotionMoving || _motion.locoMoveBlend > 0.02f) && _locoSecondaryClip &&
        duration > 0.02f && _locoSecondaryWeight > 0.01f && _locoSecondaryClip->Duration() > 0.02f) {
        step.neighbour = inStep(_locoSecondaryClip);
        step.neighbour.weight = _locoSecondaryWeight;
    }
    if (!_baseClip->Is(ClipTrait::Running) || _motion.wasAirbornePrev || _motion.locoMoveBlend >= 0.985f)
        return;
    const ClipRecord idle = ResolveWeaponStateClip("stdidle");
    const float weight = eng::smoothstep(1 - eng::clamp01(_motion.locoMoveBlend));
    if (!idle || idle == _baseClip || idle->Duration() <= 0.02f || weight <= 0.005f) return;
    // The idle has its own clock and so doesn't jump when the base clip restarts.
    step.idle = SampleOf(idle, Wrapped(idle, _idleOverlayTime, true));
    step.idle.weight = weight;
}

void PdeSkeletonAnimator::AdvanceAction(StepFrame& step) {
    if (_actionRetriggerTimer > 0) {
        _actionRetriggerTimer = std::max(_actionRetriggerTimer - step.dt, 0.0f);
        step.retriggerWeight = eng::smoothstep(1 - _actionRetriggerTimer / kActionRetriggerCrossfadeDur);
    }
    _continuousShootKeepAliveTimer = std::max(_continuousShootKeepAliveTimer - step.dt, 0.0f);
    if (!_actionClip) return;

    const bool keptAlive = _continuousShootKeepAliveTimer > 0;
    const float duration = _actionClip->Duration();
    _actionTime += _actionSpeed * step.dt;
    if (_actionTime >= duration) {
        // An ended action leaves the step's action layer and flags at their defaults. Only a shoot
        // clip that is still kept alive wraps around instead.
        if (duration <= 0.04f || !keptAlive || !_actionClip->Is(ClipTrait::Shoot)) return ClearAction();
        _actionTime = eng::repeat(_actionTime, duration);
    }
    // Full weight during continuous fire keeps the pose from dipping each time the clip wraps.
    float fade = 1;
    if (!keptAlive) {
        const float speed = std::max(_actionSpeed, 0.1f);
        // Clip time is divided by speed so that fades last real seconds: 0.2 seconds of clip at
        // speed 2 are 0.1 real ones, half of a 0.2 second blend-in. The lower of both fades wins,
        // so short clips may never reach full weight.
        const float in = _actionTime / speed / std::max(_actionBlendInReal, 0.01f);
        const float out = (duration - _actionTime) / speed / std::max(_actionBlendOutReal, 0.01f);
        fade = std::min(in, out);
    }
    _actionBlend = _actionMaxWeight * eng::smoothstep(fade);

    step.action = SampleOf(_actionClip, _actionTime);
    step.action.weight = _actionBlend;
    step.rollAction = _actionClip->Is(ClipTrait::Roll);
    step.spurtAction = _actionClip->Is(ClipTrait::Spurt);
    step.specialAction = step.spurtAction || _actionClip->Is(ClipTrait::SkillOrThrow);
    step.gesture = IsGestureActionActive();
    step.wholeBodyAction = IsFullBodyActionLockingLegs();
}

void PdeSkeletonAnimator::TurnLegs(const StepFrame& step) {
    _currentRollYawOffsetDeg =
        eng::moveTowardsAngle(_currentRollYawOffsetDeg, step.rollAction ? _rollYawOffsetDeg : 0,
                              (step.rollAction ? 860.0f : 480.0f) * step.smoothingTime);
    const bool straight = step.base.Is(ClipTrait::Gaddi) || step.rollAction || step.wholeBodyAction;
    _motion.lowerBodyYawDeg =
        eng::lerpAngle(_motion.lowerBodyYawDeg, straight ? 0 : _motion.targetLowerBodyYawDeg,
                       eng::smoothing(16, step.smoothingTime));
}

void PdeSkeletonAnimator::RaiseWeapon(StepFrame& step) {
    const bool handling = step.specialAction || step.action.Is(ClipTrait::Change) ||
                          step.action.Is(ClipTrait::Reload) || step.action.Is(ClipTrait::Throw);
    const bool moving = _baseClip->Is(ClipTrait::Running) || _motion.isLocomotionMoving;
    const bool raised = _inCombatStance && !Rig.IsNonHumanSkeleton && !step.base.Is(ClipTrait::Gaddi) &&
                        !step.rollAction && !_motion.wasAirbornePrev && moving && !handling &&
                        (InAimReadyPosture || _continuousShootKeepAliveTimer > 0);
    // The weapon drops fastest when the hands are needed for something else, and otherwise rises
    // about twice as fast as it sinks.
    const float target = raised ? 1 : 0, rate = handling ? 24 : target > _aimReadyUpperBlend ? 18 : 9.5f;
    _aimReadyUpperBlend += (target - _aimReadyUpperBlend) * eng::smoothing(rate, step.smoothingTime);
    if (step.spurtAction) _aimReadyUpperBlend = 0;
    if (_aimReadyUpperBlend > 0.01f && !Rig.IsNonHumanSkeleton) {
        if (const ClipRecord clip = ResolveWeaponStateClip("stdidle"))
            step.aim = SampleOf(clip, clip->Duration() > 0.02f ? Wrapped(clip, _idleOverlayTime, true) : 0);
    }
    // The weight is set even without a clip, because BodyMotion reads it as the strength of
    // aiming.
    step.aim.weight = _aimReadyUpperBlend;
}

void PdeSkeletonAnimator::HideWeapons(const StepFrame& step) {
    const bool highFall = _motion.wasAirbornePrev && _motion.highFallTriggeredInAir;
    const bool hidden = IsActivelyWingFlying || (step.gesture && _actionBlend > 0.28f) ||
                        (step.action.Is(ClipTrait::HidesWeapon) && _actionBlend > 0.2f) ||
                        (highFall && (!step.action || _actionBlend < 0.25f));
    for (const int index : {Rig.RightWeaponBoneIndex, Rig.LeftWeaponBoneIndex}) {
        // Scaling to zero hides whatever hangs on the bone and leaves the hierarchy and its poses
        // as they are.
        eng::Object* bone = Rig.Bone(index);
        if (bone) bone->setLocalScale(hidden ? 0.0f : 1.0f);
    }
}

} // namespace lumivex
