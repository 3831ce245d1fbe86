/*
 * Keeps the weapon bones attached to the body while several clips are blended. An idle clip is
 * measured once per weapon or stance to learn how each hand holds its weapon and where the left
 * hand rests on the right weapon. Each step then derives a weapon transform from the playing clips
 * alone, in root space, and writes it relative to the live chest or hand, so those bones must be
 * posed beforehand. The right weapon is placed first, the left arm then reaches for it, and the
 * left weapon follows last.
 */
#include "models/animation/weapon_grips.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

/// A weapon bone that no clip animates stays at the root.
constexpr float kAtRootSquared = 0.004f;
/// Any closer to the right weapon, the left weapon bone merely duplicates it.
constexpr float kSameWeaponSquared = 0.0049f;

/// A bone in the skeleton's root space as this clip alone poses it.
BoneTransform InClip(const BoneRig& rig, const ClipSample& clip, int bone) {
    // Each bone starts from its rest transform, which remains wherever the clip writes nothing.
    return ComputeChain(*rig.SkeletonData, bone, [&](int each) {
        BoneTransform local = rig.SkeletonData->RestTransform(each);
        clip.Sample(each, local.position, local.rotation);
        return local;
    });
}

// Expresses a transform in the space of a frame: a frame at x 1 without rotation and a transform
// at x 3 give an offset of 2. The conjugate is the inverse only for a unit quaternion, hence the
// normalization.
BoneTransform RelativeTo(const BoneTransform& frame, const BoneTransform& transform) {
    const glm::quat back = glm::conjugate(glm::normalize(frame.rotation));
    return {back * (transform.position - frame.position), glm::normalize(back * transform.rotation)};
}

// Compared with squared limits to save the root: 0.004 stands for about 0.063 units and 0.0049 for
// 0.07.
float Squared(const glm::vec3& v) { return glm::dot(v, v); }
float Distance(const BoneTransform& a, const BoneTransform& b) {
    return glm::distance(a.position, b.position);
}

void BlendToward(BoneTransform& transform, const BoneTransform& target, float weight) {
    transform.position = eng::lerp(transform.position, target.position, weight);
    transform.rotation = BlendRotation(transform.rotation, target.rotation, weight);
}

/// The weapon in chest space, if the clip gives a plausible transform.
std::optional<BoneTransform> TryEvaluateSingleClipChestRelativeWeaponPose(const BoneRig& rig,
                                                                          const ClipSample& clip, int weapon,
                                                                          bool right) {
    if (!clip.Moves(rig.ChestBoneIndex) || !clip.Moves(weapon)) return {};
    const BoneTransform transform = InClip(rig, clip, weapon);
    if (Squared(transform.position) <= kAtRootSquared) return {};
    // A left weapon must be a separate weapon and lie within 0.55 of the left hand. Otherwise the
    // caller falls back to the hand or skips this layer.
    if (!right) {
        if (rig.RightWeaponBoneIndex >= 0 && Squared(InClip(rig, clip, rig.RightWeaponBoneIndex).position -
                                                     transform.position) < kSameWeaponSquared)
            return {};
        if (rig.HandLBoneIndex >= 0 && Distance(InClip(rig, clip, rig.HandLBoneIndex), transform) >= 0.55f)
            return {};
    }
    // Relative to the chest, the result can be applied to the live chest even when later layers
    // have turned it away from the clip's pose.
    return RelativeTo(InClip(rig, clip, rig.ChestBoneIndex), transform);
}

/// The weapon in the space of the hand that holds it in this clip.
std::optional<Grip> TryEvaluateSingleClipAuthoredGrip(const BoneRig& rig, const ClipSample& clip, int weapon,
                                                      int defaultHand, bool leftMayHold, bool right) {
    if (defaultHand < 0 || !clip.Moves(weapon)) return {};
    const BoneTransform transform = InClip(rig, clip, weapon);
    if (Squared(transform.position) <= kAtRootSquared) return {};
    int hand = defaultHand;
    BoneTransform handTransform = InClip(rig, clip, hand);
    float reach = Distance(handTransform, transform);
    // Weapon changes and reloads carry the weapon further from the hand, so their limits are
    // wider.
    const bool handling = clip.Is(ClipTrait::Change) || clip.Is(ClipTrait::Reload);
    if (leftMayHold && rig.HandLBoneIndex >= 0 && rig.HandLBoneIndex != defaultHand) {
        const BoneTransform left = InClip(rig, clip, rig.HandLBoneIndex);
        const float leftReach = Distance(left, transform);
        // The left hand takes over only when it is clearly nearer. With the right hand at 0.50 and
        // the left at 0.30 it does; with 0.33 and 0.30 the margin of 0.04 keeps the default hand.
        if (leftReach < (handling ? 0.92f : 0.58f) && reach > leftReach + 0.04f) {
            hand = rig.HandLBoneIndex;
            handTransform = left;
            reach = leftReach;
        }
    }
    const float limit = right ? (handling ? 0.98f : 0.85f) : (handling ? 0.68f : 0.45f);
    if (reach >= limit) return {};
    if (!right && rig.RightWeaponBoneIndex >= 0 &&
        Squared(InClip(rig, clip, rig.RightWeaponBoneIndex).position - transform.position) <
            kSameWeaponSquared)
        return {};
    return Grip{hand, RelativeTo(handTransform, transform)};
}

void SetTransformRelativeTo(eng::Object& bone, const eng::Object& frame, const BoneTransform& transform) {
    bone.setPositionAndRotation(frame.pointToWorld(transform.position),
                                frame.rotation() * transform.rotation);
}

/// The inner angle opposite `far` in a triangle, in degrees.
float CornerAngle(float a, float b, float far) {
    // Law of cosines: sides 3 and 4 opposite 5 give a cosine of 0 and so 90 degrees. The clamp
    // keeps rounding errors out of acos, which would return NaN. Both a and b must be above zero.
    return glm::degrees(std::acos(eng::clampLow((a * a + b * b - far * far) / (2 * a * b), -1.0f, 1.0f)));
}

} // namespace

void WeaponGrips::Forget() {
    // A hand of -1 marks a grip as empty. Clearing the smoothed grip too makes the next weapon
    // snap into place instead of sliding from the old one.
    for (const Side side : {Right, Left}) _cachedValidGrip[side].hand = _smoothedGrip[side].hand = -1;
}

void WeaponGrips::RefreshCachedWeaponGripFromIdle(const BoneRig& rig, const ClipSample& idle,
                                                  const HeldWeapon& weapon) {
    if (rig.IsNonHumanSkeleton || rig.HandRBoneIndex < 0 || !idle) return;
    const bool hasLeft = rig.HandLBoneIndex >= 0;
    // Without a left hand this is only a placeholder; distances to it are used only after a check
    // of hasLeft.
    const BoneTransform leftHand = hasLeft ? InClip(rig, idle, rig.HandLBoneIndex) : BoneTransform();
    std::optional<BoneTransform> rightWeapon;
    if (idle.Moves(rig.RightWeaponBoneIndex)) {
        rightWeapon = InClip(rig, idle, rig.RightWeaponBoneIndex);
        int hand = rig.HandRBoneIndex;
        BoneTransform handTransform = InClip(rig, idle, hand);
        float reach = Distance(handTransform, *rightWeapon);
        const float leftReach = Distance(leftHand, *rightWeapon);
        if (hasLeft && weapon.leftHandPrimary && leftReach < 0.56f && reach > leftReach + 0.04f) {
            hand = rig.HandLBoneIndex;
            handTransform = leftHand;
            reach = leftReach;
        }
        // An implausible idle leaves the cached grip as it was.
        if (Squared(rightWeapon->position) > kAtRootSquared && reach < 0.9f) {
            _cachedValidGrip[Right] = {hand, RelativeTo(handTransform, *rightWeapon)};
            // Cleared first, so that a one-handed weapon does not inherit the support point of the
            // one before.
            _cachedForegripInWepR.reset();
            if (hasLeft && hand == rig.HandRBoneIndex && weapon.twoHandedForegrip && leftReach > 0.04f &&
                leftReach < 0.95f)
                _cachedForegripInWepR = RelativeTo(*rightWeapon, leftHand);
        }
    }
    if (!hasLeft || !idle.Moves(rig.LeftWeaponBoneIndex)) return;
    const BoneTransform leftWeapon = InClip(rig, idle, rig.LeftWeaponBoneIndex);
    // With no animated right weapon there is nothing that the left one could duplicate.
    const bool own =
        !rightWeapon || Squared(leftWeapon.position - rightWeapon->position) >= kSameWeaponSquared;
    if (Squared(leftWeapon.position) > kAtRootSquared && own && Distance(leftHand, leftWeapon) < 0.38f)
        _cachedValidGrip[Left] = {rig.HandLBoneIndex, RelativeTo(leftHand, leftWeapon)};
}

void WeaponGrips::Hold(const BoneRig& rig, const eng::Object& owner, const StepFrame& step,
                       const HeldWeapon& weapon, bool inFlight) {
    const bool thirdPerson = step.base.Is(ClipTrait::ThirdPerson);
    const auto transform = [&](Side side) {
        // Third-person clips and the combat stance place weapons by the chest. If the base clip
        // gives no usable transform there, the hand takes over.
        const bool byChest = thirdPerson || step.inCombatStance;
        if (!byChest || !TryLockWeaponSocketToChestFrame(rig, step, side))
            LockWeaponSocketToHand(rig, step, weapon, side);
    };
    transform(Right);
    // The arm needs the right weapon's final transform, and a left weapon locked to the hand needs
    // the arm's.
    if (!thirdPerson) SolveTwoBoneForegripIkL(rig, owner, step, weapon, inFlight);
    transform(Left);
}

bool WeaponGrips::TryLockWeaponSocketToChestFrame(const BoneRig& rig, const StepFrame& step,
                                                  Side side) const {
    const int weapon = side == Right ? rig.RightWeaponBoneIndex : rig.LeftWeaponBoneIndex;
    eng::Object *bone = rig.Bone(weapon), *chest = rig.Bone(rig.ChestBoneIndex);
    if (!bone || !chest) return false;
    const auto evaluate = [&](const ClipSample& clip) {
        return TryEvaluateSingleClipChestRelativeWeaponPose(rig, clip, weapon, side == Right);
    };
    // The base clip must supply a transform; the other layers only pull it toward theirs and are
    // skipped when they have none.
    std::optional<BoneTransform> transform = evaluate(step.base);
    if (!transform) return false;
    const auto blendToward = [&](const ClipSample& clip, float minimum) {
        if (!clip || clip.weight <= minimum) return;
        if (const auto target = evaluate(clip)) BlendToward(*transform, *target, clip.weight);
    };
    blendToward(step.neighbour, 0.005f);
    blendToward(step.idle, 0.005f);
    // The cross weight belongs to the base clip, so at 0.25 the older clip pulls by 0.75. Aim and
    // action come afterwards, so the cross-fade does not dilute them.
    if (step.previous && step.crossWeight < 0.995f) {
        if (const auto older = evaluate(step.previous)) BlendToward(*transform, *older, 1 - step.crossWeight);
    }
    blendToward(step.aim, 0.01f);
    blendToward(step.action, 0.005f);
    SetTransformRelativeTo(*bone, *chest, *transform);
    return true;
}

void WeaponGrips::LockWeaponSocketToHand(const BoneRig& rig, const StepFrame& step, const HeldWeapon& weapon,
                                         Side side) {
    const int weaponIndex = side == Right ? rig.RightWeaponBoneIndex : rig.LeftWeaponBoneIndex;
    const int defaultHand = side == Right ? rig.HandRBoneIndex : rig.HandLBoneIndex;
    eng::Object* bone = rig.Bone(weaponIndex);
    if (!bone || !rig.Bone(defaultHand)) return;
    const bool leftMayHold = side == Right && weapon.leftHandPrimary;

    // The grip comes from the base clip if it shows one, else from the measured idle, else from
    // the rest pose.
    Grip target = _cachedValidGrip[side];
    if (target.hand < 0) {
        target.transform = side == Right ? BoneTransform{rig.RestHandToWepPosR, rig.RestHandToWepRotR}
                                         : BoneTransform{rig.RestHandToWepPosL, rig.RestHandToWepRotL};
        target.hand = defaultHand;
    } else if (side == Right && !leftMayHold && target.hand == rig.HandLBoneIndex) {
        // Only the hand changes here; the measured offset is kept and applied to the default hand.
        target.hand = defaultHand;
    }
    const auto evaluate = [&](const ClipSample& clip) {
        return TryEvaluateSingleClipAuthoredGrip(rig, clip, weaponIndex, defaultHand, leftMayHold,
                                                 side == Right);
    };
    if (const auto authored = evaluate(step.base)) target = *authored;
    const auto overlay = [&](const ClipSample& clip) {
        const auto grip = evaluate(clip);
        if (!grip) return;
        // Offsets in different hands belong to different spaces and cannot be blended, so the
        // weapon changes hands once the layer reaches half weight.
        if (grip->hand == target.hand)
            BlendToward(target.transform, grip->transform, clip.weight);
        else if (clip.weight >= 0.5f)
            target = *grip;
    };
    if (step.aim && step.aim.weight > 0.01f) overlay(step.aim);
    if (step.action) overlay(step.action);

    Grip& applied = _smoothedGrip[side];
    // A step without time applies the grip at once, as does the first one after the grips were
    // forgotten.
    if (step.dt <= 0.0001f || applied.hand < 0) {
        applied = target;
    } else {
        if (applied.hand != target.hand) {
            // Starts from its transform in the previous hand, so that it changes hands without popping.
            const eng::Object &from = *rig.Bone(applied.hand), &to = *rig.Bone(target.hand);
            const BoneTransform held{from.pointToWorld(applied.transform.position),
                                     from.rotation() * applied.transform.rotation};
            applied = {target.hand, RelativeTo({to.position(), to.rotation()}, held)};
        }
        // Time is capped at 0.05 s, so a hitch of 0.2 s moves the grip no further than one of 0.05
        // s.
        BlendToward(applied.transform, target.transform, eng::smoothing(26, std::min(step.dt, 0.05f)));
    }
    // Only the offset within the hand is smoothed; the weapon follows the hand itself without lag.
    SetTransformRelativeTo(*bone, *rig.Bone(applied.hand), applied.transform);
}

void WeaponGrips::SolveTwoBoneForegripIkL(const BoneRig& rig, const eng::Object& owner, const StepFrame& step,
                                          const HeldWeapon& weapon, bool inFlight) {
    if (!_cachedForegripInWepR || !weapon.twoHandedForegrip || weapon.dualBlades ||
        rig.RightWeaponBoneIndex < 0 || rig.ArmLBoneIndex < 0 || rig.ElbowLBoneIndex < 0 ||
        rig.WristLBoneIndex < 0 || rig.HandLBoneIndex < 0) {
        // Starting again from zero lets the hand ease onto the next weapon that supports it.
        _foregripIkBlendL = 0;
        return;
    }
    eng::Object *gun = rig.Bone(rig.RightWeaponBoneIndex), *arm = rig.Bone(rig.ArmLBoneIndex),
                *elbow = rig.Bone(rig.ElbowLBoneIndex), *wrist = rig.Bone(rig.WristLBoneIndex),
                *hand = rig.Bone(rig.HandLBoneIndex);
    if (!gun || !arm || !elbow || !wrist || !hand) return;

    bool released = inFlight || step.rollAction || step.spurtAction || step.gesture;
    if (step.action) {
        const float time = step.action.frame / step.action.clip->Fps;
        // During a weapon change the hand stays free for the first 78 percent of the clip: in a 2
        // s clip it reaches for the weapon from 1.56 s on.
        if (step.action.Is(ClipTrait::Change))
            released |= time < 0.78f * std::max(step.action.clip->Duration(), 0.05f);
        else
            released |= step.action.Is(ClipTrait::FreesLeftHand);
    }
    const float wanted = released ? 0 : step.inCombatStance ? 1 : 0.92f;
    // The hand lets go faster than it takes hold. The weight is updated before the early exits
    // below, so it keeps fading even while the target is out of reach.
    _foregripIkBlendL += (wanted - _foregripIkBlendL) *
                         eng::smoothing(wanted > _foregripIkBlendL ? 15 : 28, step.smoothingTime);
    if (_foregripIkBlendL < 0.01f) return;

    const glm::vec3 target = gun->pointToWorld(_cachedForegripInWepR->position);
    const glm::quat targetRotation = gun->rotation() * _cachedForegripInWepR->rotation;
    const glm::vec3 shoulderAt = arm->position(), elbowAt = elbow->position(), wristAt = wrist->position();
    const float upper = glm::distance(shoulderAt, elbowAt), lower = glm::distance(elbowAt, wristAt);
    // Bones this short would make the divisions in the corner angle unstable.
    if (upper < 0.02f || lower < 0.02f) return;

    // The target is meant for the hand but the two-bone chain ends at the wrist, so the current
    // offset between them is subtracted.
    const auto wristGoal = [&] { return target - (hand->position() - wrist->position()); };
    const glm::vec3 toGoal = wristGoal() - shoulderAt, toWrist = wristAt - shoulderAt;
    const float distance = glm::length(toGoal), current = glm::length(toWrist);
    // Arm bones of 0.30 and 0.25 give up beyond 0.649, which leaves the animated arm untouched
    // rather than stretched toward a distant weapon.
    if (distance > 1.18f * (upper + lower) || current <= 1e-4f) return;
    // Keeps the triangle solvable and the elbow slightly bent: with bones of 0.30 and 0.25,
    // distances are limited to 0.065 through about 0.546.
    const float nearest = std::fabs(upper - lower) + 0.015f,
                farthest = std::max(0.992f * (upper + lower), 0.04f);
    const auto reachable = [&](float d) { return eng::clampLow(d, nearest, farthest); };
    const glm::vec3 direction = distance > 1e-5f ? toGoal / distance : eng::normalizeSafe(toWrist);

    eng::Object* const joints[] = {arm, elbow, wrist, hand};
    // The full solution is written to the joints first and mixed with these rotations at the end.
    glm::quat before[4];
    for (std::size_t i = 0; i < 4; ++i) before[i] = joints[i]->rotation();

    // The elbow turns about the normal of the arm's present plane, which keeps the animated bend
    // direction. A nearly straight arm has no such plane, so one is built from the owner's left
    // and down directions, and the owner's up axis is the last resort.
    glm::vec3 axis = glm::cross(elbowAt - shoulderAt, wristAt - elbowAt);
    if (Squared(axis) < 1e-5f) axis = glm::cross(direction, owner.right() * -0.6f - owner.up() * 0.8f);
    if (Squared(axis) < 1e-5f) axis = owner.up();
    // The difference between the present and the wanted inner angle. With two bones of 0.3, moving
    // the wrist from a distance of 0.424 to 0.3 takes the angle from 90 to 60 degrees, so the
    // elbow folds by 30.
    const float bend =
        CornerAngle(upper, lower, reachable(current)) - CornerAngle(upper, lower, reachable(distance));
    elbow->setRotation(eng::angleAxis(bend, glm::normalize(axis)) * elbow->rotation());

    // Swings the whole arm about the shoulder without changing the elbow's bend. Vectors of almost
    // no length have no direction and are skipped.
    const auto aimArm = [&](const glm::vec3& to) {
        const glm::vec3 from = wrist->position() - shoulderAt;
        if (Squared(from) > 1e-6f && Squared(to) > 1e-6f)
            arm->setRotation(eng::fromTo(from, to) * arm->rotation());
    };
    aimArm(direction);
    // Rotating the arm also rotated the hand's offset from the wrist, so solve again with the new offset.
    aimArm(wristGoal() - shoulderAt);
    // The wrist takes 42 percent of the turn, which spreads the twist along the forearm. The hand
    // is set last because turning the wrist carries it along.
    wrist->setRotation(eng::slerp(wrist->rotation(), targetRotation, 0.42f));
    hand->setRotation(targetRotation);

    if (_foregripIkBlendL >= 0.999f) return;
    glm::quat after[4];
    // All solved rotations are read before any is written, since turning a joint also turns those
    // below it.
    for (std::size_t i = 0; i < 4; ++i) after[i] = joints[i]->rotation();
    // Written from the arm down to the hand, so that no later write disturbs a joint already set.
    for (std::size_t i = 0; i < 4; ++i)
        joints[i]->setRotation(eng::slerp(before[i], after[i], _foregripIkBlendL));
}

} // namespace lumivex
