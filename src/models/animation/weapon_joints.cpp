#include "models/animation/weapon_joints.h"

#include "models/animation/animation_library.h"
#include "models/animation/weapon_sets.h"

#include <optional>
#include <vector>

namespace lumivex {

namespace {

SkeletonRecord WeaponSkeleton(std::string_view folder) {
    if (folder.empty()) return nullptr;
    SkeletonRecord skeleton = LoadOrGetSkeleton(fmt::format("skeleton/{}.skel.cache", folder));
    if (!skeleton) skeleton = LoadOrGetSkeleton(fmt::format("mesh/weapon/{0}/{0}.skel.cache", folder));
    if (!skeleton)
        skeleton = LoadOrGetSkeleton(
            fmt::format("skeleton/{}.skel.cache", ResolveAuthoritativeWeaponSkeletonKey(folder)));
    return skeleton;
}

std::optional<WeaponJoint> FindJoint(const SkeletonRecord& skeleton, std::string_view name) {
    int bone = skeleton && !name.empty() ? skeleton->BoneIndex(name) : -1;
    if (bone < 0) return {};
    WeaponJoint joint;
    constexpr int kMaxChain = 16;
    for (int step = 0; step < kMaxChain && bone >= 0 && bone < skeleton->BoneCount(); ++step) {
        const auto i = static_cast<std::size_t>(bone);
        joint.localPos = skeleton->RestLocalPositions[i] + skeleton->RestLocalRotations[i] * joint.localPos;
        joint.localRot = skeleton->RestLocalRotations[i] * joint.localRot;
        bone = skeleton->ParentIndices[i];
    }
    return joint;
}

} // namespace

WeaponJoint ResolveWeaponJointTransform(std::string_view weaponFolder, std::string_view jointName) {
    return FindJoint(WeaponSkeleton(weaponFolder), jointName).value_or(WeaponJoint());
}

WeaponMuzzle ResolveWeaponMuzzleOffsets(std::string_view weaponFolder) {
    WeaponMuzzle muzzle;
    const SkeletonRecord skeleton = WeaponSkeleton(weaponFolder);
    auto fire = FindJoint(skeleton, "Gun_Fire");
    if (!fire) fire = FindJoint(skeleton, "Gun_fire_R");
    if (fire) muzzle.muzzlePos = muzzle.mzPos = fire->localPos;
    if (const auto magazine = FindJoint(skeleton, "Gun_MZ")) muzzle.mzPos = magazine->localPos;
    if (const auto left = FindJoint(skeleton, "Gun_fire_L")) muzzle.leftFirePos = left->localPos;
    return muzzle;
}

} // namespace lumivex
