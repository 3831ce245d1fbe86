#pragma once

#include "engine/object.h"
#include "models/animation/animation_data.h"

#include <array>
#include <vector>

namespace lumivex {

using BoneObjects = std::vector<eng::Ref<eng::Object>>;

/// A bone's role in procedural motion.
enum class BoneRole : std::uint8_t {
    Other,
    Torso,
    Hip,
    LegL,
    LegR,
    KneeL,
    KneeR,
    BackA,
    BackB,
    Chest,
    Head,
    ShoulderL,
    ShoulderR,
    ArmL,
    ArmR,
    ElbowL,
    ElbowR,
    WristL,
    WristR,
};

/// A skeleton as scene objects, and the indices of bones with special roles. An index is -1 for a bone that
/// the skeleton lacks. Built once; only owners that dress the model change it afterwards.
struct BoneRig {
    SkeletonRecord SkeletonData;
    /// Bosses, monsters, pets, wings and props: nearly all rules for heroes are off.
    bool IsNonHumanSkeleton = false;

    eng::Ref<eng::Object> SkeletonRoot;
    BoneObjects BoneTransforms;       ///< in the skeleton's order
    std::vector<glm::mat4> BindPoses; ///< relative to `SkeletonRoot`, in the rest pose
    /// The bones that skinned meshes bind to: the same list, with 6 spring bones after a hero's 69 bones.
    BoneObjects SkinnedRendererBones;
    std::vector<glm::mat4> SkinnedRendererBindPoses;

    eng::Ref<eng::Object> HeadBone;
    int HeadBoneIndex = 0;
    glm::vec3 HeadRestBindRootPos{0, 0.82f, -0.06f};

    /// Weapon attachment points: the weapon bone, else the hand, else the wrist.
    eng::Ref<eng::Object> RightWeaponBone, LeftWeaponBone;
    int RightWeaponBoneIndex = -1, LeftWeaponBoneIndex = -1; ///< of the weapon bones only
    int HandRBoneIndex = -1, HandLBoneIndex = -1;
    int ChestBoneIndex = -1, BackABoneIndex = -1, BackBBoneIndex = -1;
    int LegLBoneIndex = -1, LegRBoneIndex = -1;
    int ArmLBoneIndex = -1, ElbowLBoneIndex = -1, WristLBoneIndex = -1;
    std::vector<BoneRole> Roles;
    bool RootStaysInPlace = false; ///< clips don't translate the body through its second bone

    std::vector<std::uint8_t> UpperBodyBoneMask;
    std::vector<float> UpperBodyFeatherWeights;      ///< of an upper-body action
    std::vector<float> CombatWeaponUpperBodyWeights; ///< of a weapon's action in combat

    /// A socket's transform relative to its hand while no clip provides a grip.
    glm::vec3 RestHandToWepPosR{0}, RestHandToWepPosL{0};
    glm::quat RestHandToWepRotR = eng::kIdentity, RestHandToWepRotL = eng::kIdentity;

    static constexpr int SecondaryBoneStartIdx = 69;
    static constexpr int SecondaryHairTipBoneIdx = 69, SecondaryHatTipBoneIdx = 70,
                         SecondaryCapeBackBoneIdx = 71, SecondaryHemBackBoneIdx = 72,
                         SecondaryHemLBoneIdx = 73, SecondaryHemRBoneIdx = 74;
    static constexpr int AugmentedHumanBoneCount = 75;
    /// Hair tip, hat tip, cape back, hem back, left and right; empty without the rig.
    BoneObjects SecondarySpringTransforms;
    std::vector<glm::quat> SecondarySpringRestLocalRots;

    int BoneCount() const { return static_cast<int>(BoneTransforms.size()); }
    /// Null for an out-of-range index.
    eng::Object* Bone(int index) const {
        return index >= 0 && index < BoneCount() ? BoneTransforms[static_cast<std::size_t>(index)].get()
                                                 : nullptr;
    }
    bool HasSecondaryClothRig() const { return !IsNonHumanSkeleton && SecondarySpringTransforms.size() == 6; }
    bool IsWeaponBone(int index) const {
        return index == RightWeaponBoneIndex || index == LeftWeaponBoneIndex;
    }
    bool IsUpperBodyBone(int boneIndex) const;
    /// Trunk and head, which follow a new pose more slowly than the limbs.
    bool IsCoreBone(int index) const {
        return index < 4 || index == BackABoneIndex || index == BackBBoneIndex || index == ChestBoneIndex ||
               (HeadBoneIndex >= 1 && index >= HeadBoneIndex && index <= 62);
    }
};

/// Creates the bones under `owner`, in the rest pose.
BoneRig BuildBoneRig(eng::Object& owner, SkeletonRecord skeleton, bool human);

} // namespace lumivex
