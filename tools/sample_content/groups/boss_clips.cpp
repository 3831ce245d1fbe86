#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/boss_skeleton.h"
#include "tools/sample_content/package.h"

#include <cmath>
#include <functional>
#include <string>

namespace sample {

const std::array<Bone, 14> kBossSkeleton{{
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
}};

std::vector<Bone> BossBones(float scale) {
    std::vector<Bone> bones(kBossSkeleton.begin(), kBossSkeleton.end());
    for (std::size_t i = 0; i < bones.size(); ++i) {
        const int parent = bones[i].parent;
        const glm::vec3 from =
            parent < 0 ? glm::vec3(0) : kBossSkeleton[static_cast<std::size_t>(parent)].position;
        bones[i].position = (kBossSkeleton[i].position - from) * scale;
    }
    return bones;
}

namespace {

constexpr float kTurn = 6.2831853f;
float Wave(float t, float shift = 0) { return std::sin(kTurn * (t + shift)); }

/// How far each bone has gone from its rest.
struct BossPose {
    float height = 0;
    std::array<glm::vec3, 14> turn{}; ///< degrees, in the skeleton's order
    std::array<float, 4> lift{};      ///< of the legs: front left, front right, back left, back right
};
enum { Body = 1, Chest, Front, Head, ArmL, GunL, ArmR, GunR, Pelvis, Legs };

eng::Bytes BossClip(int frames, const std::function<BossPose(float)>& at) {
    const std::vector<Bone> rest = BossBones();
    std::vector<Track> tracks;
    for (const Bone& bone : rest) tracks.push_back({bone.name, {}});
    for (int frame = 0; frame < frames; ++frame) {
        const BossPose pose = at(static_cast<float>(frame) / static_cast<float>(frames - 1));
        for (std::size_t i = 0; i < rest.size(); ++i) {
            glm::vec3 position = rest[i].position;
            if (i == Body || i == Pelvis) position.y += pose.height;
            if (i >= Legs) position.y += pose.lift[i - Legs] - pose.height;
            tracks[i].frames.push_back({position, eng::euler(pose.turn[i])});
        }
    }
    return ClipFile(tracks);
}

BossPose Stand(float t) {
    BossPose pose;
    pose.height = 0.04f * Wave(t);
    pose.turn[Chest] = {2 * Wave(t, 0.1f), 4 * Wave(t, 0.25f), 0};
    pose.turn[Head] = {3 * Wave(t, 0.2f), -9 * Wave(t, 0.15f), 0};
    pose.turn[ArmL] = {3 * Wave(t, 0.3f), 0, 0};
    pose.turn[ArmR] = {3 * Wave(t, 0.55f), 0, 0};
    return pose;
}

/// Diagonal legs go together.
BossPose Walk(float t) {
    BossPose pose = Stand(t);
    pose.height = 0.07f * std::sin(2 * kTurn * t);
    pose.turn[Body] = {5, 0, 3 * Wave(t)};
    for (std::size_t leg = 0; leg < 4; ++leg) {
        const float shift = leg == 0 || leg == 3 ? 0 : 0.5f;
        pose.turn[Legs + leg] = {24 * Wave(t, shift), 0, 0};
        pose.lift[leg] = 0.28f * std::max(Wave(t, shift + 0.25f), 0.0f);
    }
    return pose;
}

BossPose Fire(float t) {
    BossPose pose;
    const float left = std::max(Wave(2 * t), 0.0f), right = std::max(-Wave(2 * t), 0.0f);
    pose.turn[ArmL] = {-14 * left, 0, 0};
    pose.turn[ArmR] = {-14 * right, 0, 0};
    pose.turn[Chest] = {-4 * (left + right), 5 * (left - right), 0};
    pose.turn[Head] = {4 * (left + right), 0, 0};
    return pose;
}

/// Unfolds from a crouch and roars.
BossPose Arrive(float t) {
    BossPose pose;
    const float folded = 1 - eng::smoothstep(t / 0.55f),
                roar = eng::smoothstep((t - 0.5f) / 0.15f) * (1 - eng::smoothstep((t - 0.85f) / 0.15f));
    pose.height = -0.85f * folded;
    for (std::size_t leg = 0; leg < 4; ++leg)
        pose.turn[Legs + leg] = {(leg < 2 ? -58.0f : 58.0f) * folded, 0, 0};
    pose.turn[Chest] = {38 * folded - 14 * roar, 0, 2 * roar * Wave(6 * t)};
    pose.turn[Head] = {30 * folded - 20 * roar, 5 * roar * Wave(5 * t), 0};
    pose.turn[ArmL] = {0, 0, 40 * folded - 26 * roar};
    pose.turn[ArmR] = {0, 0, -40 * folded + 26 * roar};
    return pose;
}

} // namespace

void MakeBossClips(Package& package) {
    for (const char* key : kBossKeys)
        package.Skeleton(std::string("skeleton/") + key, SkeletonFile(BossBones()));
    package.Skeleton(std::string("skeleton/") + kBossMinionKey, SkeletonFile(BossBones(kBossMinionScale)));
    const std::string folder = "animation/character/thirdperson/male/boss_01_01/";
    package.Clip(folder + "stdidle", BossClip(61, Stand));
    package.Clip(folder + "stdrunforward", BossClip(31, Walk));
    package.Clip(folder + "stdshoot", BossClip(16, Fire));
    package.Clip(folder + "stdborn", BossClip(61, Arrive));
}

} // namespace sample
