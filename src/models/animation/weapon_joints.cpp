/*
 * Finds named joints of a weapon in its rest pose and derives the points for shots and magazines
 * from them. A folder name first yields a skeleton, in which the joint is then sought by name. A
 * miss at either step ends in a default transform or in the offsets preset in WeaponMuzzle.
 */
#include "models/animation/weapon_joints.h"

#include "models/animation/animation_library.h"
#include "models/animation/weapon_sets.h"

#include <fmt/format.h>

#include <optional>

namespace lumivex {

namespace {

SkeletonRecord WeaponSkeleton(std::string_view folder) {
    if (folder.empty()) return nullptr;
    // The shared key comes last, so smg_52 gets the skeleton of smg_01 only if both paths under
    // its own name fail.
    SkeletonRecord skeleton = LoadOrGetSkeleton(fmt::format("skeleton/{}.skel.cache", folder));
    if (!skeleton) skeleton = LoadOrGetSkeleton(fmt::format("mesh/weapon/{0}/{0}.skel.cache", folder));
    if (!skeleton)
        skeleton = LoadOrGetSkeleton(
            fmt::format("skeleton/{}.skel.cache", ResolveAuthoritativeWeaponSkeletonKey(folder)));
    return skeleton;
}

std::optional<BoneTransform> FindJoint(const SkeletonRecord& skeleton, std::string_view name) {
    const int bone = skeleton && !name.empty() ? skeleton->BoneIndex(name) : -1;
    if (bone < 0) return {};
    return ComputeChain(*skeleton, bone, [&](int each) { return skeleton->RestTransform(each); });
}

} // namespace

BoneTransform ResolveWeaponJointTransform(std::string_view weaponFolder, std::string_view jointName) {
    return FindJoint(WeaponSkeleton(weaponFolder), jointName).value_or(BoneTransform());
}

WeaponMuzzle ResolveWeaponMuzzleOffsets(std::string_view weaponFolder) {
    WeaponMuzzle muzzle;
    const SkeletonRecord skeleton = WeaponSkeleton(weaponFolder);
    auto fire = FindJoint(skeleton, "Gun_Fire");
    if (!fire) fire = FindJoint(skeleton, "Gun_fire_R");
    // Sets both points, so with a fire joint but no Gun_MZ the magazine point is the muzzle and
    // not the preset mzPos.
    if (fire) muzzle.muzzlePos = muzzle.mzPos = fire->position;
    if (const auto magazine = FindJoint(skeleton, "Gun_MZ")) muzzle.mzPos = magazine->position;
    if (const auto left = FindJoint(skeleton, "Gun_fire_L")) muzzle.leftFirePos = left->position;
    return muzzle;
}

} // namespace lumivex
