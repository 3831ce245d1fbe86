/*
 * Poses the skeleton for one step: each bone starts from its rest pose, and the base clip,
 * locomotion layers, crossfade, aim, action and procedural body motion are laid over it in that
 * order. The sampled layers and weights arrive ready in the StepFrame, so timers must have
 * advanced before PoseBones runs. The result is stored once unsmoothed and once smoothed, and the
 * smoothed pose is both written to the joint and used as the starting point of the next step.
 */
#include "models/animation/body_motion.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>
#include <cmath>

/// All layers of one step, bone by bone.
namespace lumivex {

namespace {

/// How far a joint follows its new pose in one step, and its max angular speed.
struct JointSmoothing {
    // The exponential makes the smoothing independent of the step length: rate 46 at dt 1/60 gives
    // a fraction of about 0.54, and 1380 degrees per second allows 23 degrees. The cap at 180
    // matters because a dt near 0.09 allows 189 degrees for the limbs, and a cosine past that
    // point would describe a smaller angle again.
    JointSmoothing(float dt, float rate, float maxDegreesPerSecond)
        : fraction(1 - std::exp(-rate * dt)), maxDegrees(maxDegreesPerSecond * dt),
          dotAtLimit(std::cos(glm::radians(std::min(maxDegrees, 180.0f)) * 0.5f)) {}
    float fraction, maxDegrees;
    float dotAtLimit; ///< of two rotations that far apart

    // position and rotation carry the new pose in and the smoothed pose out.
    void Apply(const glm::vec3& lastPosition, const glm::quat& lastRotation, bool limited,
               glm::vec3& position, glm::quat& rotation) const {
        position = lastPosition + (position - lastPosition) * fraction;
        rotation = BlendRotation(lastRotation, rotation, fraction);
        // q and -q are the same rotation, so the sign of the dot product is dropped before it is
        // compared.
        const float dot = std::fabs(glm::dot(lastRotation, rotation));
        if (!limited || dot >= dotAtLimit) return;
        // Only a dot below dotAtLimit gets here, so acos stays in its domain and degrees is larger
        // than maxDegrees. A remaining turn of 46 degrees with a limit of 23 is blended by 0.5.
        const float degrees = glm::degrees(2 * std::acos(dot));
        rotation = BlendRotation(lastRotation, rotation, maxDegrees / degrees);
    }
};

void Blend(glm::vec3& position, glm::quat& rotation, const glm::vec3& toPosition, const glm::quat& toRotation,
           float weight) {
    position = eng::lerp(position, toPosition, weight);
    rotation = BlendRotation(rotation, toRotation, weight);
}

/// Blends toward the clip's pose if the clip animates the bone.
void BlendToward(const ClipSample& clip, int bone, float weight, glm::vec3& position, glm::quat& rotation) {
    // Both targets start uninitialised and may be read only after Sample has returned true.
    glm::vec3 toPosition;
    glm::quat toRotation;
    if (clip.Sample(bone, toPosition, toRotation)) Blend(position, rotation, toPosition, toRotation, weight);
}

} // namespace

void PdeSkeletonAnimator::PoseBones(const StepFrame& step) {
    const ParsedSkeletonData& skeleton = *Rig.SkeletonData;
    const bool gaddi = step.base.Is(ClipTrait::Gaddi), human = !Rig.IsNonHumanSkeleton;
    const BodyMotion body(_motion, step, _aliveBreathPhase + _actorPhaseOffset, Facts().swaysArms);
    const bool bodyMoves = human && body.Active();
    // A very short or long step, or the first one, takes the new pose as it is instead of easing
    // from a stale or unset one.
    const bool smooths = step.dt > 0.0005f && step.dt < 0.09f && _hasSmoothedJointState;
    const JointSmoothing core(step.dt, 46, 1380), limb(step.dt, 58, 2100);
    const std::vector<float>& feather =
        step.specialAction ? Rig.UpperBodyFeatherWeights : Rig.CombatWeaponUpperBodyWeights;
    // With such an action, bones its clip doesn't animate ease to rest instead of keeping the base
    // pose.
    const bool relaxes = _actionFullBody && step.action.Is(ClipTrait::Chibi);
    DebugAliveArticulatedJointCount = 0;

    for (int bone = 0; bone < Rig.BoneCount(); ++bone) {
        const auto i = static_cast<std::size_t>(bone);
        eng::Object* joint = Rig.BoneTransforms[i];
        if (!joint) continue;
        const bool weapon = Rig.IsWeaponBone(bone), upper = Rig.IsUpperBodyBone(bone);
        // Root motion comes from its owner, not from the clip.
        const auto lockRoot = [&](glm::vec3& position) {
            // Height is kept, so the body can still bob and crouch in place.
            if (bone != 1 || !Rig.RootStaysInPlace) return;
            position.x = 0;
            if (!gaddi) position.z = 0;
        };

        glm::vec3 position = skeleton.RestLocalPositions[i];
        glm::quat rotation = skeleton.RestLocalRotations[i];
        step.base.Sample(bone, position, rotation);
        if (step.neighbour) BlendToward(step.neighbour, bone, step.neighbour.weight, position, rotation);
        if (step.idle) BlendToward(step.idle, bone, step.idle.weight, position, rotation);
        lockRoot(position);

        // A weapon bone the outgoing clip doesn't move takes its new pose at once instead of
        // drifting over from the old one.
        if (step.crossWeight < 1 && (!weapon || step.previous.Moves(bone))) {
            // The saved pose is the fallback for bones without a track in the outgoing clip, or
            // when that clip is no longer sampled.
            glm::vec3 fromPosition = _blendFrom.positions[i];
            glm::quat fromRotation = _blendFrom.rotations[i];
            if (step.previous.Sample(bone, fromPosition, fromRotation)) lockRoot(fromPosition);
            position = eng::lerp(fromPosition, position, step.crossWeight);
            rotation = BlendRotation(fromRotation, rotation, step.crossWeight);
        }
        if (step.aim && (upper || weapon)) {
            // Weapon bones take the full aim weight so that they don't trail behind the feathered
            // upper body.
            const float weight = step.aim.weight * (weapon ? 1 : Rig.CombatWeaponUpperBodyWeights[i]);
            if (weight > 0.005f) BlendToward(step.aim, bone, weight, position, rotation);
        }

        if (step.action && (step.wholeBodyAction || upper)) {
            glm::vec3 actionPosition;
            glm::quat actionRotation;
            if (step.action.Sample(bone, actionPosition, actionRotation)) {
                if (bone == 1 && Rig.RootStaysInPlace && !gaddi) actionPosition.x = actionPosition.z = 0;
                // A restarted action first fades from its own saved pose; only that result is then
                // weighted over the layers below.
                if (step.retriggerWeight < 1) {
                    actionPosition =
                        eng::lerp(_actionRetriggerFrom.positions[i], actionPosition, step.retriggerWeight);
                    actionRotation = BlendRotation(_actionRetriggerFrom.rotations[i], actionRotation,
                                                   step.retriggerWeight);
                }
                const float weight = _actionBlend * (step.wholeBodyAction ? 1 : feather[i]);
                Blend(position, rotation, actionPosition, actionRotation, weight);
            } else if (relaxes && !weapon) {
                Blend(position, rotation, skeleton.RestLocalPositions[i], skeleton.RestLocalRotations[i],
                      _actionBlend);
            }
        }
        // Without a base track, a weapon bone ends at rest whatever the crossfade, aim or action
        // put into it.
        if (weapon && !step.base.Moves(bone)) {
            position = skeleton.RestLocalPositions[i];
            rotation = skeleton.RestLocalRotations[i];
        }
        if (bodyMoves && body.Apply(Rig.Roles[i], position, rotation)) ++DebugAliveArticulatedJointCount;

        // Normalizing here keeps rounding errors of the many blends out of the stored poses, which
        // later steps build on.
        rotation = glm::normalize(rotation);
        _lastPureBone.Set(i, position, rotation);
        // Weapons skip the smoothing, and a roll lifts the angular limit so that fast turns aren't
        // held back.
        if (smooths && !weapon) {
            const bool isCore = Rig.IsCoreBone(bone);
            (isCore ? core : limb)
                .Apply(_smoothedJoint.positions[i], _smoothedJoint.rotations[i], !step.rollAction, position,
                       rotation);
        }
        _smoothedJoint.Set(i, position, rotation);
        joint->setLocal(position, rotation);
    }
    _hasSmoothedJointState = true;
}

} // namespace lumivex
