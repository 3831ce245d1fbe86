/*
 * Animates the bosses by formula: each motion is a function from the time t to a BossPose, a small
 * set of offsets from the rest pose. BossClip translates these offsets to bones and has
 * CreatureClip sample them into a clip. MakeBossClips writes the clips for the full-size boss,
 * then a skeleton for every design, and further clips for designs of another scale. The motions
 * share the order of kBossSkeleton, so its rows, the bone constants and the leg order must change
 * together.
 */
#include "tools/sample_content/creatures/bosses.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/boss_skeleton.h"
#include "tools/sample_content/hero/pose_curves.h"
#include "tools/sample_content/package.h"

#include "engine/space.h"

#include <fmt/format.h>

#include <cmath>
#include <functional>
#include <string>

namespace sample {

// Each row has a name, the index of its parent and a rest position. Positions are measured from
// the model's origin, not from the parent; Relative converts them for the skeleton file. Parents
// stand before their children, and the four legs are consecutive because the poses address them as
// BossLegs + leg.
const std::array<CreatureBone, 18> kBossSkeleton{{
    {"root", -1, {0, 0, 0}},
    {"body_up02", 0, {0, 1.7f, 0}},
    {"chest", 1, {0, 2.2f, 0}},
    {"body_up_front01", 2, {0, 2.5f, 0.35f}},
    {"head", 3, {0, 2.9f, 0.3f}},
    {"larm", 2, {-0.95f, 2.55f, 0}},
    {"Gun_L", 5, {-1.1f, 2.2f, 0.75f}},
    {"rarm", 2, {0.95f, 2.55f, 0}},
    {"Gun_R", 7, {1.1f, 2.2f, 0.75f}},
    {"pelvis", 0, {0, 1.4f, 0}},
    {"fl_leg", 9, {-0.6f, 1.35f, 0.5f}},
    {"fr_leg", 9, {0.6f, 1.35f, 0.5f}},
    {"bl_leg", 9, {-0.6f, 1.35f, -0.5f}},
    {"br_leg", 9, {0.6f, 1.35f, -0.5f}},
    {"ArmHLT", 5, {-1.05f, 3.0f, -0.05f}},
    {"ArmHRT", 7, {1.05f, 3.0f, -0.05f}},
    {"Hmt", 2, {0, 2.95f, -0.55f}},
    {"back_b", 2, {0, 2.5f, -0.85f}},
}};

namespace {

/// Each bone's offset from its rest pose.
struct BossPose {
    float height = 0;
    std::array<glm::vec3, kBossSkeleton.size()> turn{}; ///< degrees, in the skeleton's order
    std::array<float, 4> lift{}; ///< of the legs: front left, front right, back left, back right
};

eng::Bytes BossClip(int frames, float scale, const std::function<BossPose(float)>& at) {
    const auto pose = [&](float t, CreaturePose& bones) {
        const BossPose now = at(t);
        for (std::size_t i = 0; i < now.turn.size(); ++i) bones.turn[i] = now.turn[i];
        // Body and pelvis are separate children of the root, so both must move to raise or lower
        // the whole torso.
        bones.shift[BossBody].y = bones.shift[BossPelvis].y = now.height;
        // The legs hang from the pelvis and would move with it, so the height is taken off again.
        // At a height of -0.85 and no lift, a leg is shifted by +0.85 and stays where it was.
        for (std::size_t leg = 0; leg < 4; ++leg) bones.shift[BossLegs + leg].y = now.lift[leg] - now.height;
    };
    return CreatureClip(kBossSkeleton, frames, pose, scale);
}

// The phases differ from bone to bone so that the parts do not sway in step. Walk builds on this
// pose.
BossPose Stand(float t) {
    BossPose pose;
    pose.height = 0.04f * Wave(t);
    pose.turn[BossChest] = {2 * Wave(t, 0.1f), 4 * Wave(t, 0.25f), 0};
    pose.turn[BossHead] = {3 * Wave(t, 0.2f), -9 * Wave(t, 0.15f), 0};
    pose.turn[BossArmL] = {3 * Wave(t, 0.3f), 0, 0};
    pose.turn[BossArmR] = {3 * Wave(t, 0.55f), 0, 0};
    return pose;
}

/// Diagonal legs move together.
BossPose Walk(float t) {
    BossPose pose = Stand(t);
    pose.height = 0.07f * Wave(2 * t);
    pose.turn[BossBody] = {5, 0, 3 * Wave(t)};
    for (std::size_t leg = 0; leg < 4; ++leg) {
        // Front left and back right start together; the other pair follows half a cycle later.
        const float shift = leg == 0 || leg == 3 ? 0 : 0.5f;
        pose.turn[BossLegs + leg] = {24 * Wave(t, shift), 0, 0};
        // Negative values are cut off, so a foot rises for part of the cycle and otherwise stays
        // on the ground instead of sinking into it.
        pose.lift[leg] = 0.28f * std::max(Wave(t, shift + 0.25f), 0.0f);
    }
    return pose;
}

BossPose Fire(float t) {
    BossPose pose;
    // The two halves of one wave: while one arm recoils, the other is at zero. At left = 1, the
    // left arm turns by -14 degrees and the chest by -4 and 5.
    const float left = std::max(Wave(2 * t), 0.0f), right = std::max(-Wave(2 * t), 0.0f);
    pose.turn[BossArmL] = {-14 * left, 0, 0};
    pose.turn[BossArmR] = {-14 * right, 0, 0};
    pose.turn[BossChest] = {-4 * (left + right), 5 * (left - right), 0};
    pose.turn[BossHead] = {4 * (left + right), 0, 0};
    return pose;
}

/// Unfolds from a crouch and roars.
BossPose Arrive(float t) {
    BossPose pose;
    // The crouch is complete at t = 0 and gone at 0.55. The roar grows from 0.5 to 0.65,
    // overlapping a little, and fades from 0.85 to the end, so the clip finishes in the rest pose.
    const float folded = 1 - eng::smoothstep(t / 0.55f),
                roar = eng::smoothstep((t - 0.5f) / 0.15f) * (1 - eng::smoothstep((t - 0.85f) / 0.15f));
    pose.height = -0.85f * folded;
    for (std::size_t leg = 0; leg < 4; ++leg)
        pose.turn[BossLegs + leg] = {(leg < 2 ? -58.0f : 58.0f) * folded, 0, 0};
    pose.turn[BossChest] = {38 * folded - 14 * roar, 0, 2 * roar * Wave(6 * t)};
    pose.turn[BossHead] = {30 * folded - 20 * roar, 5 * roar * Wave(5 * t), 0};
    pose.turn[BossArmL] = {-46 * folded - 12 * roar, 0, 14 * folded - 26 * roar};
    pose.turn[BossArmR] = {-46 * folded - 12 * roar, 0, -14 * folded + 26 * roar};
    return pose;
}

/// Rears up on its hind legs and comes down with all its weight.
BossPose Stomp(float t) {
    BossPose pose;
    // Rearing up peaks between 0.42 and 0.48 and is over at 0.57, just when the impact reaches its
    // full strength. The height thus goes from 0.34 to -0.42 before it returns to 0.
    const float up = eng::smoothstep(t / 0.42f) * (1 - eng::smoothstep((t - 0.48f) / 0.09f)),
                down = eng::smoothstep((t - 0.5f) / 0.07f) * (1 - eng::smoothstep((t - 0.66f) / 0.34f));
    pose.height = 0.34f * up - 0.42f * down;
    pose.turn[BossBody] = {-20 * up + 9 * down, 0, 0};
    pose.turn[BossHead] = {16 * up - 8 * down, 0, 0};
    pose.turn[BossArmL] = {-46 * up + 20 * down, 0, -16 * up};
    pose.turn[BossArmR] = {-46 * up + 20 * down, 0, 16 * up};
    for (std::size_t leg = 0; leg < 4; ++leg) {
        const bool front = leg < 2;
        // Only the front legs leave the ground. BossClip cancels the height for the hind legs,
        // which keeps them planted while the body rises.
        pose.lift[leg] = front ? 0.85f * up : 0;
        pose.turn[BossLegs + leg] = {(front ? -28 * up - 16 * down : 12 * up + 16 * down), 0, 0};
    }
    return pose;
}

/// Gathers its strength and throws both arms forward.
BossPose Finale(float t) {
    BossPose pose;
    // The arms are held at -62 degrees from 0.4 to 0.5 and snap to -4 by 0.6, where the thrust is
    // complete. From 0.78 on, everything returns to rest.
    const float gather = eng::smoothstep(t / 0.4f) * (1 - eng::smoothstep((t - 0.5f) / 0.1f)),
                thrust = eng::smoothstep((t - 0.52f) / 0.08f) * (1 - eng::smoothstep((t - 0.78f) / 0.22f));
    pose.height = -0.30f * gather + 0.06f * thrust;
    // The last angle is a tremble of twelve waves over the clip, present only while gathering.
    pose.turn[BossChest] = {-16 * gather + 14 * thrust, 0, 1.5f * gather * Wave(t * 12)};
    pose.turn[BossHead] = {-12 * gather + 6 * thrust, 0, 0};
    pose.turn[BossArmL] = {-62 * gather - 4 * thrust, 0, -24 * gather};
    pose.turn[BossArmR] = {-62 * gather - 4 * thrust, 0, 24 * gather};
    for (std::size_t leg = 0; leg < 4; ++leg)
        pose.turn[BossLegs + leg] = {(leg < 2 ? -18.0f : 18.0f) * gather, 0, 0};
    return pose;
}

/// Ducks behind its arms.
BossPose Guard(float t) {
    BossPose pose;
    // Closes by 0.22, holds until 0.74 and opens again by the end. The arms get opposite signs
    // about y to mirror each other.
    const float closed = eng::smoothstep(t / 0.22f) * (1 - eng::smoothstep((t - 0.74f) / 0.26f));
    pose.height = -0.26f * closed;
    pose.turn[BossChest] = {12 * closed, 0, 0};
    pose.turn[BossHead] = {16 * closed, 0, 0};
    pose.turn[BossArmL] = {-24 * closed, 42 * closed, 0};
    pose.turn[BossArmR] = {-24 * closed, -42 * closed, 0};
    for (std::size_t leg = 0; leg < 4; ++leg)
        pose.turn[BossLegs + leg] = {(leg < 2 ? -15.0f : 15.0f) * closed, 0, 0};
    return pose;
}

} // namespace

void MakeBossClips(Package& package) {
    // Clips contain bone positions, so smaller variants need their own.
    const auto write = [&](std::string_view key, float scale) {
        const auto clip = [&](const char* name, int frames, const auto& pose) {
            package.Clip(fmt::format("animation/character/thirdperson/male/{}/{}", key, name),
                         BossClip(frames, scale, pose));
        };
        // Frame counts include both ends: 61 frames are 60 steps, or two seconds at 30 frames per
        // second.
        clip("stdidle", 61, Stand);
        clip("stdrunforward", 31, Walk);
        clip("stdshoot", 16, Fire);
        clip("stdborn", 61, Arrive);
    };
    write("boss_01_01", 1);
    // Only bosses have skills.
    const std::string folder = "animation/character/thirdperson/male/boss_01_01/";
    package.Clip(folder + "stdshockwave", BossClip(46, 1, Stomp));
    package.Clip(folder + "stdfinalfire", BossClip(56, 1, Finale));
    package.Clip(folder + "stdshield", BossClip(46, 1, Guard));
    for (const BossDesign& design : BossDesigns()) {
        package.Skeleton(fmt::format("skeleton/{}", design.key),
                         SkeletonFile(Relative(kBossSkeleton, design.scale)));
        // A design at full scale gets only its skeleton here; its clips would equal those already
        // written for boss_01_01.
        if (design.scale != 1) write(design.key, design.scale);
    }
}

} // namespace sample
