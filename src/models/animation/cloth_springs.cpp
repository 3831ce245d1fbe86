/*
 * Swings six spring bones behind a hero's movement. Each step derives a velocity, turn rate and
 * intensity from how the owner moved since the last step, turns them into target angles, and lets
 * a damped spring per bone chase its target. The angles and speeds persist between steps, and Pose
 * writes them onto the bones as offsets from their rest rotations. Leaving the combat stance
 * clears all of this state.
 */
#include "models/animation/cloth_springs.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

// The natural frequency is sqrt(306.25) = 17.5 rad/s and the damping ratio 19.6 / (2 * 17.5) =
// 0.56, so the cloth overshoots a little before it settles.
constexpr float kStiffness = 306.25f, kDamping = 19.6f;

/// The body motion that drives the cloth.
struct Pull {
    glm::vec3 velocity{0}; ///< in the body's own axes
    float turnRate = 0;    ///< degrees per second
    float intensity = 0;   ///< 0 to 1
};

// Angle in degrees between the leg's current and rest rotation, without a direction. The absolute
// value is needed because q and -q are the same rotation. A dot of 0.966 gives about 30 degrees.
float LegSwing(const BoneRig& rig, int leg) {
    const glm::quat& rest = rig.SkeletonData->RestLocalRotations[static_cast<std::size_t>(leg)];
    const float dot = std::fabs(glm::dot(rig.Bone(leg)->localRotation(), rest));
    return dot > 0.999999f ? 0 : glm::degrees(2 * std::acos(std::min(dot, 1.0f)));
}

glm::vec3 Clamped(const glm::vec3& v, const glm::vec3& low, const glm::vec3& high) {
    return glm::min(glm::max(v, low), high);
}

std::array<glm::vec3, 6> Targets(const BoneRig& rig, const Pull& pull, float strideRad) {
    const float i = pull.intensity, r = pull.turnRate;
    const float s1 = std::sin(strideRad), s2 = std::sin(2 * strideRad), h = 0.5f * s2 + 0.5f;
    const float f = eng::clampLow(pull.velocity.z, -6.5f, 8.5f), forward = std::max(f, 0.0f);
    const float u = eng::clampLow(-pull.velocity.y, -7.5f, 9.5f), down = std::max(u, 0.0f);
    const float l = eng::clampLow(pull.velocity.x, -6.5f, 6.5f);

    float swingL = 0, swingR = 0, swingBack = 0;
    if (rig.Bone(rig.LegLBoneIndex) && rig.Bone(rig.LegRBoneIndex)) {
        const float left = LegSwing(rig, rig.LegLBoneIndex), right = LegSwing(rig, rig.LegRBoneIndex);
        // At full intensity, a leg 30 degrees from rest adds 6 degrees; from 35 degrees on, the
        // cap of 7 holds.
        swingL = i * std::min(0.2f * left, 7.0f);
        swingR = i * std::min(0.2f * right, 7.0f);
        swingBack = i * std::min(0.12f * (left + right), 8.0f);
    }

    const glm::vec3 hair = Clamped({1.15f * f + 0.95f * u + 3.4f * s2 * i, 2.4f * s1 * i - 0.028f * r,
                                    -1.25f * l - 0.022f * r + 2.2f * s1 * i},
                                   {-9.5f, -8.5f, -9}, {10.5f, 8.5f, 9});
    // In the order of the spring bones: hair, hat, cape, back hem, left hem, right hem. The side
    // hems have mirrored limits, so that each flares mainly to its own side.
    return {
        hair,
        0.8f * hair,
        Clamped({1.85f * forward + 1.35f * down + 3.8f * h * i, 2 * s1 * i - 0.026f * r,
                 -1.4f * l - 0.022f * r + 2 * s1 * i},
                {-4, -9, -10}, {15, 9, 10}),
        Clamped({1.25f * down + 1.75f * forward + swingBack + 3.4f * (0.5f - 0.5f * s2) * i, -0.022f * r,
                 2 * s1 * i - 1.35f * l},
                {-4, -8, -9.5f}, {14, 8, 9.5f}),
        Clamped({0.85f * u + 1.25f * f + 2.8f * s1 * i, -0.02f * r,
                 -1.5f * std::max(l, 0.0f) - swingL - 2.4f * h * i},
                {-9, -7, -12}, {11, 7, 6}),
        Clamped({0.85f * u + 1.25f * f - 2.8f * s1 * i, -0.02f * r,
                 swingR - 1.5f * std::min(l, 0.0f) + 2.4f * h * i},
                {-9, -7, -6}, {11, 7, 12}),
    };
}

} // namespace

void ClothSprings::Pose(const BoneRig& rig) const {
    for (std::size_t i = 0; i < kCount; ++i) {
        if (eng::Object* bone = rig.SecondarySpringTransforms[i])
            bone->setLocalRotation(rig.SecondarySpringRestLocalRots[i] *
                                   eng::euler(_secondarySpringAngles[i]));
    }
}

void ClothSprings::Rest(const BoneRig& rig) {
    // Must be read before the state is cleared. It limits the write to the first call after a
    // simulated step; later calls leave the bones alone.
    const bool moved = _hasPrevSpringWorldState;
    *this = {};
    if (moved) Pose(rig);
}

void ClothSprings::StepSecondaryHairAndClothSprings(const BoneRig& rig, const eng::Object& owner,
                                                    const MotionState& motion, bool inCombatStance, float dt,
                                                    float strideRad) {
    if (!rig.HasSecondaryClothRig()) return;
    if (!inCombatStance) return Rest(rig);

    const glm::vec3 position = owner.position();
    const float yaw = eng::eulerAngles(owner.rotation()).y;
    // On the first step or after a long pause, the old position says nothing useful, so the
    // current one replaces it and the step sees no movement. With almost no time passed, the
    // angles are kept and nothing is integrated, which also avoids dividing by a tiny dt.
    if (dt > 0.25f || dt <= 0.0001f || !_hasPrevSpringWorldState) {
        _prevSpringWorldPos = position;
        _prevSpringWorldYaw = yaw;
        _hasPrevSpringWorldState = true;
        Pose(rig);
        if (dt <= 0.0001f) return;
    }
    const glm::vec3 moved = position - _prevSpringWorldPos;
    const float turned = eng::deltaAngle(_prevSpringWorldYaw, yaw);
    _prevSpringWorldPos = position;
    _prevSpringWorldYaw = yaw;
    // Long steps are shortened because the integration below would diverge with them, as it would
    // at 0.1 s.
    dt = eng::clampLow(dt, 0.001f, 0.05f);

    Pull pull;
    // Two metres in one step are a teleport, not a motion.
    if (glm::dot(moved, moved) < 4) pull.velocity = owner.directionToLocal(eng::clampLength(moved / dt, 16));
    glm::vec3& v = pull.velocity;
    const float running = motion.isLocomotionMoving ? eng::clamp01(motion.locoMoveBlend) : 0;
    // When a locomotion clip plays but the owner covers less than 0.5 units per second, the
    // movement direction stands in for the missing velocity. Straight ahead at full blend adds 4.2
    // to z, enough for full intensity.
    if (motion.isLocomotionMoving && v.x * v.x + v.z * v.z < 0.25f) {
        v.x += motion.smoothedLocalMoveDir.x * 3.8f * running;
        v.z += motion.smoothedLocalMoveDir.y * 4.2f * running;
    }
    if (motion.wasAirbornePrev && std::fabs(v.y) < 0.15f) v.y = motion.smoothedAirVertVel;
    pull.intensity = eng::clamp01(std::max(std::sqrt(v.x * v.x + v.z * v.z) / 4.2f, running));
    pull.turnRate = eng::clampLow(turned / dt, -340.0f, 340.0f);

    // Zero targets mean the rest pose. The springs still run below these thresholds, so the cloth
    // swings back instead of freezing.
    Angles targets{};
    if (pull.intensity > 0.03f || std::fabs(v.y) > 0.18f || motion.wasAirbornePrev ||
        std::fabs(pull.turnRate) > 8)
        targets = Targets(rig, pull, strideRad);

    DebugMaxSecondarySpringAngleDeg = 0;
    for (std::size_t i = 0; i < kCount; ++i) {
        glm::vec3 &angle = _secondarySpringAngles[i], &speed = _secondarySpringAngVels[i];
        // The speed is updated first and the angle uses the new speed, which keeps the spring
        // stable. From rest with a target of 10 degrees and dt 0.02, the speed becomes 61.25 and
        // the angle 1.225.
        speed += dt * (kStiffness * (targets[i] - angle) - kDamping * speed);
        angle += dt * speed;
        DebugMaxSecondarySpringAngleDeg = std::max(DebugMaxSecondarySpringAngleDeg, glm::length(angle));
    }
    Pose(rig);
    DebugHairSpringEulerDeg = _secondarySpringAngles[0];
    DebugClothHemSpringEulerDeg = _secondarySpringAngles[3];
}

} // namespace lumivex
