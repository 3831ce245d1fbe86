/*
 * Turns a parsed skeleton into scene objects in the rest pose and finds the bones with special
 * uses. BuildBoneRig passes one BoneRig through a fixed chain of steps: bones and bind poses
 * first, then name lookups for roles and indices, then the spring bones, upper-body weights and
 * weapon sockets that build on them. A missing bone leaves a negative index or a null reference,
 * which later steps test for. Human and other skeletons part ways for springs, weights and grips.
 */
#include "models/animation/bone_rig.h"

#include <string_view>

namespace lumivex {

namespace {

struct SpringBone {
    const char* name;
    enum { Head, Chest, BackA } parent;
    glm::vec3 position; ///< in the skeleton's root space
};
// The order must match BoneRig's Secondary index constants and the targets in ClothSprings: the
// first entry becomes renderer bone 69, the last 74.
const SpringBone kSpringBones[] = {
    {"sec_hair_tip", SpringBone::Head, {0, 1.14f, -0.03f}},
    {"sec_hat_tip", SpringBone::Head, {0, 1.24f, -0.01f}},
    {"sec_cape_back", SpringBone::Chest, {0, 0.58f, -0.09f}},
    {"sec_hem_back", SpringBone::BackA, {0, 0.39f, -0.08f}},
    {"sec_hem_l", SpringBone::BackA, {-0.1f, 0.39f, 0}},
    {"sec_hem_r", SpringBone::BackA, {0.1f, 0.39f, 0}},
};

void BuildBones(BoneRig& rig) {
    const ParsedSkeletonData& skeleton = *rig.SkeletonData;
    const int count = skeleton.BoneCount();
    rig.BoneTransforms.reserve(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) {
        const auto at = static_cast<std::size_t>(i);
        const int parent = skeleton.ParentIndices[at];
        // Only a bone that already exists can be the parent, so an index of -1, or one not below
        // i, hangs the bone on the skeleton root.
        eng::Object* parentBone = parent < i ? rig.Bone(parent) : nullptr;
        const eng::Ref<eng::Object> bone =
            eng::Object::create(skeleton.BoneNames[at], parentBone ? parentBone : rig.SkeletonRoot.get());
        bone->setLocal(skeleton.RestLocalPositions[at], skeleton.RestLocalRotations[at]);
        rig.BoneTransforms.push_back(bone);
    }
    // Taken once the whole hierarchy stands in the rest pose. Each matrix maps skeleton-root space
    // to bone space, so the owner's place in the world cancels out.
    const glm::mat4 root = rig.SkeletonRoot->localToWorld();
    for (const auto& bone : rig.BoneTransforms) rig.BindPoses.push_back(bone->worldToLocal() * root);
}

// Prefers the exact name, then back_b, then the first bone in skeleton order whose name contains
// one of the three parts. Returns -1 if nothing matches.
int FindChest(const ParsedSkeletonData& skeleton, int backB) {
    if (const int chest = skeleton.BoneIndex("chest"); chest >= 0) return chest;
    if (backB >= 0) return backB;
    for (int i = 0; i < skeleton.BoneCount(); ++i) {
        const std::string& name = skeleton.BoneNames[static_cast<std::size_t>(i)];
        for (const std::string_view part : {"spine", "chest", "body"}) {
            if (eng::containsCaseless(name, part)) return i;
        }
    }
    return -1;
}

// Always true for a human. Another skeleton is judged by the name of its bone 1, so one with a
// single bone gives false.
bool RootStaysInPlace(const BoneRig& rig) {
    if (!rig.IsNonHumanSkeleton) return true;
    if (rig.BoneCount() < 2) return false;
    const std::string& name = rig.SkeletonData->BoneNames[1];
    return eng::containsCaseless(name, "bip") || eng::containsCaseless(name, "pelvis") ||
           eng::containsCaseless(name, "origin") || eng::containsCaseless(name, "root");
}

void FindNamedBones(BoneRig& rig) {
    const ParsedSkeletonData& skeleton = *rig.SkeletonData;
    rig.RootStaysInPlace = RootStaysInPlace(rig);
    rig.Roles.assign(rig.BoneTransforms.size(), BoneRole::Other);
    const auto find = [&](std::string_view name, BoneRole role) {
        const int index = skeleton.BoneIndex(name);
        if (index >= 0) rig.Roles[static_cast<std::size_t>(index)] = role;
        return index;
    };
    find("torso", BoneRole::Torso);
    find("hip", BoneRole::Hip);
    rig.LegLBoneIndex = find("leg_l", BoneRole::LegL);
    rig.LegRBoneIndex = find("leg_r", BoneRole::LegR);
    find("knee_l", BoneRole::KneeL);
    find("knee_r", BoneRole::KneeR);
    find("shoulder_l", BoneRole::ShoulderL);
    find("shoulder_r", BoneRole::ShoulderR);
    rig.ArmLBoneIndex = find("arm_l", BoneRole::ArmL);
    find("arm_r", BoneRole::ArmR);
    rig.ElbowLBoneIndex = find("elbow_l", BoneRole::ElbowL);
    find("elbow_r", BoneRole::ElbowR);
    rig.WristLBoneIndex = find("wrist_l", BoneRole::WristL);
    find("wrist_r", BoneRole::WristR);
    rig.BackABoneIndex = find("back_a", BoneRole::BackA);
    rig.BackBBoneIndex = find("back_b", BoneRole::BackB);

    rig.ChestBoneIndex = FindChest(skeleton, rig.BackBBoneIndex);
    // Must follow the lookups above: when back_b stands in for a missing chest, its BackB role is
    // replaced here, while BackBBoneIndex still points to it.
    if (rig.ChestBoneIndex >= 0) rig.Roles[static_cast<std::size_t>(rig.ChestBoneIndex)] = BoneRole::Chest;

    if (const int head = skeleton.BoneIndex("head"); head >= 0) {
        rig.HeadBoneIndex = head;
        rig.HeadBone = rig.Bone(head);
        // Measured while the bones are still in the rest pose; once a clip moved them, the value
        // would be wrong.
        rig.HeadRestBindRootPos = rig.SkeletonRoot->pointToLocal(rig.HeadBone->position());
        if (head >= 1) rig.Roles[static_cast<std::size_t>(head)] = BoneRole::Head;
    }
}

void AddSpringBones(BoneRig& rig) {
    // Copied before the early return, so that rigs without spring bones still have complete
    // renderer lists.
    rig.SkinnedRendererBones = rig.BoneTransforms;
    rig.SkinnedRendererBindPoses = rig.BindPoses;
    // The count must be exactly 69, or the new bones would miss their fixed indices 69 to 74.
    if (rig.IsNonHumanSkeleton || rig.BoneCount() != BoneRig::SecondaryBoneStartIdx || !rig.HeadBone ||
        rig.ChestBoneIndex < 0 || rig.BackABoneIndex < 0)
        return;
    eng::Object* const parents[] = {rig.HeadBone.get(), rig.Bone(rig.ChestBoneIndex),
                                    rig.Bone(rig.BackABoneIndex)};
    const glm::mat4 root = rig.SkeletonRoot->localToWorld();
    for (const SpringBone& spring : kSpringBones) {
        const eng::Ref<eng::Object> bone = eng::Object::create(spring.name, parents[spring.parent]);
        // Aligned with the skeleton root, whichever way the parent bone points. The resulting
        // local rotation is the rest that the springs swing around.
        bone->setPositionAndRotation(rig.SkeletonRoot->pointToWorld(spring.position),
                                     rig.SkeletonRoot->rotation());
        rig.SecondarySpringTransforms.push_back(bone);
        rig.SecondarySpringRestLocalRots.push_back(bone->localRotation());
        rig.SkinnedRendererBones.push_back(bone);
        rig.SkinnedRendererBindPoses.push_back(bone->worldToLocal() * root);
    }
}

/// A human body is split by bone index; in other skeletons, everything from the chest on belongs to the upper
/// body.
void WeighUpperBody(BoneRig& rig) {
    const auto count = rig.BoneTransforms.size();
    rig.UpperBodyBoneMask.assign(count, 0);
    rig.UpperBodyFeatherWeights.assign(count, 0);
    rig.CombatWeaponUpperBodyWeights.assign(count, 0);
    const auto take = [&](int bone, float feather, float combat) {
        const auto i = static_cast<std::size_t>(bone);
        rig.UpperBodyBoneMask[i] = 1;
        rig.UpperBodyFeatherWeights[i] = feather;
        rig.CombatWeaponUpperBodyWeights[i] = combat;
    };
    if (rig.IsNonHumanSkeleton && rig.ChestBoneIndex >= 0) take(rig.ChestBoneIndex, 0.75f, 0.75f);
    for (int i = 0; i < rig.BoneCount(); ++i) {
        if (rig.IsNonHumanSkeleton) {
            const int parent = rig.SkeletonData->ParentIndices[static_cast<std::size_t>(i)];
            // The mask spreads from parent to child, so parents must come first in the skeleton.
            // With the chest at 5, bone 6 under it is taken, then bone 7 under 6, while bone 8
            // under bone 2 stays at 0. Without a chest, every bone is taken.
            const bool parentInUpperBody = parent >= 0 && parent < rig.BoneCount() &&
                                           rig.UpperBodyBoneMask[static_cast<std::size_t>(parent)] != 0;
            if (rig.ChestBoneIndex < 0 || (parentInUpperBody && i != rig.ChestBoneIndex)) take(i, 1, 1);
        } else if (i >= 16 && i <= 66) {
            // The feather weight rises along the spine, from 0.38 through 0.68 to 0.9, so an
            // upper-body action takes hold gradually. If back_b serves as the chest, it gets the
            // chest's 0.9.
            if (i == rig.BackABoneIndex)
                take(i, 0.38f, 1);
            else if (i == rig.BackBBoneIndex && i != rig.ChestBoneIndex)
                take(i, 0.68f, 1);
            else if (i == rig.ChestBoneIndex)
                take(i, 0.9f, 1);
            else if (rig.HeadBoneIndex >= 1 && rig.HeadBoneIndex <= i && i <= 62)
                take(i, 0.45f, 0.95f);
            else
                take(i, 1, 1);
        }
    }
}

void FindSockets(BoneRig& rig) {
    const ParsedSkeletonData& skeleton = *rig.SkeletonData;
    rig.HandRBoneIndex = skeleton.BoneIndex("hand_r");
    rig.HandLBoneIndex = skeleton.BoneIndex("hand_l");
    rig.RightWeaponBoneIndex = skeleton.BoneIndex("handweapon_r");
    rig.LeftWeaponBoneIndex = skeleton.BoneIndex("handweapon_l");
    const auto socket = [&](int weaponBone, int hand, std::string_view wrist) {
        if (eng::Object* bone = rig.Bone(weaponBone)) return bone;
        eng::Object* bone = rig.Bone(hand);
        return bone ? bone : rig.Bone(skeleton.BoneIndex(wrist));
    };
    rig.RightWeaponBone = socket(rig.RightWeaponBoneIndex, rig.HandRBoneIndex, "wrist_r");
    rig.LeftWeaponBone = socket(rig.LeftWeaponBoneIndex, rig.HandLBoneIndex, "wrist_l");
    if (rig.IsNonHumanSkeleton) return;
    // The grip is an offset from hand to weapon bone, so it needs both. Otherwise the offset stays
    // at zero and identity.
    if (rig.RightWeaponBoneIndex >= 0 && rig.HandRBoneIndex >= 0) {
        rig.RestHandToWepPosR = {0.02f, 0.08f, 0.005f};
        rig.RestHandToWepRotR = eng::quatXyzw(-0.7266f, -0.2976f, -0.2347f, 0.5730f);
    }
    if (rig.LeftWeaponBoneIndex >= 0 && rig.HandLBoneIndex >= 0)
        rig.RestHandToWepRotL = eng::quatXyzw(0, -0.7071068f, 0, 0.7071068f);
}

} // namespace

// The mask decides for the rig's own bones. An index outside it falls back to the human range 16
// to 66, so spring bones 69 to 74 give false.
bool BoneRig::IsUpperBodyBone(int boneIndex) const {
    if (boneIndex >= 0 && boneIndex < static_cast<int>(UpperBodyBoneMask.size()))
        return UpperBodyBoneMask[static_cast<std::size_t>(boneIndex)] != 0;
    return boneIndex >= 16 && boneIndex <= 66;
}

// The skeleton must not be null. The order of the steps matters: the springs need the head, chest
// and back_a, and the weights need the chest and head indices, all found by FindNamedBones.
BoneRig BuildBoneRig(eng::Object& owner, SkeletonRecord skeleton, bool human) {
    BoneRig rig;
    rig.SkeletonData = std::move(skeleton);
    rig.IsNonHumanSkeleton = !human;
    rig.SkeletonRoot = eng::Object::create("Skeleton", &owner);
    BuildBones(rig);
    FindNamedBones(rig);
    AddSpringBones(rig);
    WeighUpperBody(rig);
    FindSockets(rig);
    return rig;
}

} // namespace lumivex
