/*
 * Hangs ears and trinkets on a bone of the character. Mesh, tint and a position in the root's
 * space are worked out first, then `AttachRigid` creates an object below the bone, which carries
 * it along from then on. Trinkets whose mesh has bones leave this path and are skinned instead.
 */
#include "avatar/parts/rigid_parts.h"

#include "avatar/art_folder.h"
#include "avatar/cards/custom_appearance.h"
#include "avatar/parts/shared_meshes.h"
#include "avatar/parts/skinned_part.h"
#include "content/archive_store.h"
#include "content/catalogs/avatar_card_builder.h"
#include "content/data_manager.h"
#include "models/animation/skeleton_animator.h"

namespace lumivex {

namespace {

constexpr std::string_view kDefaultEar = "avatar_ear";

/// A rest-pose transform, in the character root's space.
struct RestTransform {
    glm::vec3 position{0};
    glm::quat rotation = eng::kIdentity;
};

// Attaches nothing if the mesh is missing or empty. The mesh is shared by its id, while the
// materials are made for each part because tints differ.
void AttachRigid(eng::Object& root, eng::Object& bone, const std::string& meshId, const std::string& name,
                 const RestTransform& transform, const AvatarPartSpec& tint) {
    const auto parsed = LumivexDataManager::Instance()->Archives().LoadParsedMesh(meshId);
    if (!parsed || parsed->Submeshes.empty()) return;
    const auto mesh =
        SharedPartMesh(meshId, [&] { return PartMesh{BuildCombinedRenderMesh(parsed.get(), name)}; }).Mesh;
    if (!mesh) return;
    const auto part = eng::Object::create(name, &bone);
    // The position is given relative to the root, but the parent is the bone. The offset between
    // them is fixed at this moment, so the skeleton should be in its rest pose.
    part->setPositionAndRotation(root.pointToWorld(transform.position), root.rotation() * transform.rotation);
    part->add<eng::MeshRenderer>(mesh, MakePartMaterials(*parsed, {.Tint = tint}));
}

/// Ears of the player's choice have their own colours; all others follow his own skin.
AvatarPartSpec EarTint(const AvatarCardDefinition& card, const CustomAvatarDiyProfile* diy, bool defaultEar) {
    if (const DiyPartChannelConfig* ear = ChosenPart(diy, AvatarPart::Ear)) {
        AvatarPartSpec tint = MakeSpecFromDiy(*ear);
        tint.ColorCount = ear->ColorCount;
        return tint;
    }
    // Reached when no ear was chosen. A chosen skin with its own colour then tints the ears with a
    // single colour.
    const DiyPartChannelConfig* skin = ChosenPart(diy, AvatarPart::Skin);
    if (skin && diy->OwnSkinColor()) {
        AvatarPartSpec tint = MakeSpecFromDiy(*skin);
        tint.ColorCount = 1;
        return tint;
    }
    // The default ear on a "onecolor" skin keeps the skin's colours with a count of 1, even if the
    // card has ear colours. Otherwise the card's ear colours replace the skin's, if it has an ear.
    AvatarPartSpec tint = card.Skin;
    if (defaultEar && eng::startsWithCaseless(card.Skin.Name, "onecolor")) {
        tint.ColorCount = 1;
    } else if (card.Ear) {
        tint.ColorCount = card.Ear.ColorCount;
        tint.C1 = card.Ear.C1;
        tint.C2 = card.Ear.C2;
        tint.C3 = card.Ear.C3;
    }
    return tint;
}

} // namespace

void AttachChibiEars(eng::Object& characterRoot, PdeSkeletonAnimator& skel, const AvatarCardDefinition& card,
                     const CustomAvatarDiyProfile* diy, std::string_view helmet) {
    eng::Object* head = skel.Rig.HeadBone;
    const DiyPartChannelConfig* chosen = ChosenPart(diy, AvatarPart::Ear);
    const bool custom = IsMadeByPlayer(card);
    // A chosen ear is attached even under a helmet that covers the ears. Without a choice, such a
    // helmet or a player-made card with no ear means none.
    if (!head || (!chosen && (CoversEars(helmet) || (custom && !card.Ear)))) return;

    const std::string token = chosen ? chosen->Token : card.Ear ? card.Ear.Name : std::string(kDefaultEar);
    const AvatarPartSpec tint = EarTint(card, diy, eng::equalCaseless(token, kDefaultEar));
    // The placement is the card's even when the player chose another ear mesh.
    const AvatarEarSpec ears = card.Ear ? card.Ear : AvatarEarSpec();
    const std::string mesh = AvatarArt("head/ear/mesh_", token);
    AttachRigid(characterRoot, *head, mesh + "_left", "Ear_L", {ears.LeftPos, ears.LeftRot}, tint);
    AttachRigid(characterRoot, *head, mesh + "_right", "Ear_R", {ears.RightPos, ears.RightRot}, tint);
}

void AttachMovableCustomTrinket(eng::Object& characterRoot, PdeSkeletonAnimator& skel, std::string_view token,
                                const AvatarPartSpec& tintSpec, int slotIndex) {
    std::string name = eng::lower(eng::trim(token));
    // Runs after lowercasing, so "Custom/Hat" also becomes "hat".
    if (name.starts_with("custom/")) name.erase(0, 7);
    if (name.empty()) return;
    ArchiveStore& archives = LumivexDataManager::Instance()->Archives();
    std::string meshId = AvatarArt("trinket/movable/mesh_", name);
    // The "movable" art is preferred; the "custom" folder is the fallback.
    if (!archives.HasPdeEntry(meshId + ".mesh")) meshId = AvatarArt("trinket/custom/mesh_", name);
    const auto parsed = archives.LoadParsedMesh(meshId);
    // A mesh that failed to load also goes on below, where `AttachRigid` gives up on it.
    if (parsed && !parsed->Bones.empty()) {
        AttachSkinnedMeshPart(characterRoot, skel, meshId,
                              {.Paint = {.Tint = tintSpec}, .AllowSecondaryClothWeights = true});
        return;
    }

    const bool bow = name.find("hudiejie") != std::string::npos,
               pacifier = name.find("naizui") != std::string::npos;
    // Falls back from chest to head to the root itself, so there is an anchor even on an
    // incomplete skeleton.
    eng::Object* anchor = bow ? skel.Rig.Bone(skel.Rig.ChestBoneIndex) : nullptr;
    if (!anchor) anchor = skel.Rig.HeadBone;
    if (!anchor) anchor = &characterRoot;
    // This is the pacifier's place, and it also wins if a name matches both words. Bows sit lower,
    // at 0.725, and other trinkets higher, at 1.145.
    glm::vec3 position(0, 0.885f, 0.168f);
    if (bow && !pacifier) position = {0, 0.725f, 0.142f};
    if (!bow && !pacifier)
        position = {slotIndex > 0 ? static_cast<float>(slotIndex % 3 - 1) * 0.055f : 0, 1.145f, 0.175f};
    AttachRigid(characterRoot, *anchor, meshId, "MovableTrinket_" + name, {position, eng::kIdentity},
                tintSpec);
}

} // namespace lumivex
