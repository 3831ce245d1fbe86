/*
 * Builds the animated form of props and weapons. A model that counts as jointed gets its skeleton
 * file and clip folder resolved from its id; the animator then loads the skeleton, the mesh is
 * bound to those bones, and a skinned renderer is attached before the first clip starts. If the
 * files, the skeleton or the mesh are unavailable, the half-built object is destroyed and null is
 * returned.
 */
#include "models/prop_rig.h"

#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "models/animation/skeleton_animator.h"
#include "models/mesh_factory.h"

namespace lumivex {

namespace {

constexpr std::string_view kWeapons = "mesh/weapon/", kWeaponMesh = "/rv1_lod0";
constexpr std::string_view kPropClips = "animation/prop/thirdperson/male/";
constexpr std::string_view kBeacon = "mesh/prop/energy/energy", kBeaconClips = "energy_beacon";

// Needs an existing data manager; `TryResolveArticulatedPropRig` checks for it before coming here.
bool HasEntry(const std::string& path) {
    return LumivexDataManager::Instance()->Archives().HasPdeEntry(path);
}

std::string SkeletonFile(std::string_view name) { return "skeleton/" + std::string(name) + ".skel.cache"; }

// One of the four clips is enough for the folder to count.
bool HasPropClips(const std::string& folder) {
    for (const std::string_view clip : {"idle", "reload", "shoot", "shoot1"}) {
        if (HasEntry(std::string(kPropClips) + folder + "/" + std::string(clip) + ".anim.cache")) return true;
    }
    return false;
}

eng::Ref<eng::Mesh> SkinnedMeshOf(const std::string& id, const BoneRig& rig) {
    // The id suffices as the key, because the skeleton is resolved from the same id.
    if (const auto kept = FindSkinnedPropMesh(id)) return kept;
    const auto parsed = LumivexDataManager::Instance()->Archives().LoadParsedMesh(id);
    const eng::OrderedMap<int>& bones = rig.SkeletonData->NameToIndex;
    // Without a "Gun_RV" bone, index 0 takes its place.
    const auto mesh = BuildSkinnedRenderMesh(parsed.get(), {bones, rig.BindPoses, bones.get("Gun_RV", 0)},
                                             std::string(FileName(id)) + "_SkinnedProp");
    // A failed build is not kept, so the next request tries again.
    if (mesh) KeepSkinnedPropMesh(id, mesh);
    return mesh;
}

/// The beacon opens once, with the capsule that it guards in its middle.
void OpenBeacon(eng::Object& rig, PdeSkeletonAnimator& animator) {
    if (const auto capsule = InstantiateModel("mesh/prop/energy/capsule")) {
        capsule->setName("EnergyMedicalCapsule");
        eng::Object* holder = animator.Rig.Bone(animator.Rig.SkeletonData->BoneIndex("medical"));
        // The capsule keeps its local place, so it moves with the "medical" bone, or stands on the
        // rig itself if there is no object for that bone.
        capsule->setParent(holder ? holder : &rig, eng::Keep::Local);
    }
    constexpr std::string_view kOpen = "animation/prop/thirdperson/energy/energy_open.anim.cache";
    constexpr std::string_view kIdle = "animation/prop/thirdperson/energy/energy_idle.anim.cache";
    // The idle clip is passed along with the opening one, and is started directly only if the
    // opening one can't be played.
    if (!animator.PlayDirectVirtualClip(kOpen, false, true, 1, kIdle))
        animator.PlayDirectVirtualClip(kIdle, true, true);
}

} // namespace

std::optional<PropRig> TryResolveArticulatedPropRig(std::string_view modelId) {
    if (modelId.empty() || !LumivexDataManager::Instance()) return std::nullopt;
    // The two special cases have fixed skeletons and come first. If the skeleton file is missing,
    // the id goes on to the general weapon rule.
    if (IsMechanicalPetalGrenadeModel(modelId) && HasEntry(SkeletonFile("grenade_52")))
        return PropRig{SkeletonFile("grenade_52"), "grenade_52"};
    if (eng::equalCaseless(modelId, kBeacon) && HasEntry(SkeletonFile("energy")))
        return PropRig{SkeletonFile("energy"), std::string(kBeaconClips)};
    if (!eng::startsWithCaseless(modelId, kWeapons) || !eng::endsWithCaseless(modelId, kWeaponMesh))
        return std::nullopt;

    const std::string_view rest = modelId.substr(kWeapons.size());
    // "mesh/weapon/smg_01/rv1_lod0" leaves "smg_01/rv1_lod0" and then "smg_01".
    const std::string folder(rest.substr(0, rest.find('/')));
    const std::string key = ResolveAuthoritativeWeaponSkeletonKey(folder);
    // Skeleton and clips are chosen separately: a weapon may have a skeleton of its own and still
    // use the clips of the shared key.
    PropRig rig{SkeletonFile(HasEntry(SkeletonFile(folder)) ? folder : key),
                HasPropClips(folder) ? folder : key};
    // The shared key was taken without a check, so both parts are verified here.
    if (!HasEntry(rig.SkeletonPath) || !HasPropClips(rig.ClipFolder)) return std::nullopt;
    return rig;
}

bool IsJointed(std::string_view id, const ParsedMeshAsset& parsed) {
    // The bone count settles most cases without an archive lookup. The tests below respect case,
    // unlike those of the resolver, and so rely on a normalized id.
    if (parsed.Bones.size() > 1) return true;
    if (!id.starts_with(kWeapons) || !id.ends_with(kWeaponMesh)) return false;
    // Ammunition that is animated separately is a second mesh on the weapon's skeleton.
    return HasEntry(std::string(id.substr(0, id.size() - kWeaponMesh.size())) + "/mz1_lod0.mesh");
}

eng::Ref<eng::Object> InstantiatePropRig(const std::string& id, const ModelAssets& assets) {
    const std::optional<PropRig> files = assets.Jointed ? TryResolveArticulatedPropRig(id) : std::nullopt;
    if (!files) return {};

    const std::string file(FileName(id));
    eng::Ref<eng::Object> rig = eng::Object::create(file + "_ArticulatedPropRig");
    const eng::Ref<PdeSkeletonAnimator> animator = rig->add<PdeSkeletonAnimator>();
    // The skeleton has to be loaded first, since the mesh is bound to the bone indices and bind
    // poses that it puts into the rig.
    const eng::Ref<eng::Mesh> mesh = animator->InitializeFromPde(files->SkeletonPath)
                                         ? SkinnedMeshOf(id, animator->Rig)
                                         : eng::Ref<eng::Mesh>();
    if (!mesh) {
        eng::destroy(rig);
        return {};
    }

    // Other code finds the prop's clips by this name.
    rig->setName(file + "_PropKey_" + files->ClipFolder);
    const BoneObjects& bones = animator->Rig.BoneTransforms;
    const auto skin =
        eng::Object::create("PropSkinnedMesh", rig)->add<eng::SkinnedRenderer>(mesh, assets.Materials);
    skin->setBones(bones);
    // The second bone is the root where there is one; a skeleton with a single bone uses that.
    skin->setRootBone(bones[bones.size() > 1 ? 1 : 0]);
    skin->setUpdateOffScreen(true);

    if (eng::equalCaseless(files->ClipFolder, kBeaconClips))
        OpenBeacon(*rig, *animator);
    else
        animator->PlayDirectVirtualClip(std::string(kPropClips) + files->ClipFolder + "/idle.anim.cache",
                                        true, true);
    // Advances the clip by about one frame at 60 Hz, so the new object doesn't wait for its next
    // update to take a pose.
    animator->StepAnimation(0.016f);
    return rig;
}

} // namespace lumivex
