#pragma once

#include "engine/mesh.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Models of the archives as scene objects. A model id is an archive path without its ending, such as
/// "mesh/weapon/smg_01/rv1_lod0"; case, "\" and a leading "/" don't matter.
namespace lumivex {

/// What all objects made from one model share. Nobody changes these: copy a material before tinting it.
struct ModelAssets {
    eng::Ref<eng::Mesh> Mesh;
    std::vector<eng::Ref<eng::Material>> Materials; ///< one per submesh
    eng::Ref<eng::Mesh> PhysicsMesh;                ///< invisible walls, or none
    eng::Ref<eng::Mesh> SolidMesh;                  ///< what players can't walk through, of maps and props
    bool Jointed = false;                           ///< made of parts that may move
};

/// A new object at the origin without a parent, or none for a missing or broken model, which is logged. It
/// belongs to the caller; destroying it leaves the shared meshes and materials for the next one.
///
/// Without a collider, a prop that has a skeleton of its own comes out animated, with a `PdeSkeletonAnimator`
/// and "_PropKey_" and its clip folder in the object's name.
eng::Ref<eng::Object> InstantiateModel(std::string_view modelId, bool addMeshCollider = false);

/// The shared meshes and materials without an object. None for what `InstantiateModel` can't make; valid
/// until the caches are flushed or a map is released.
const ModelAssets* LoadModelAssets(std::string_view modelId);

/// The file of a model's animated form, when it has one.
struct PropRig {
    std::string SkeletonPath;
    std::string ClipFolder;
};
std::optional<PropRig> TryResolveArticulatedPropRig(std::string_view modelId);

/// A mesh bound to a prop's skeleton, by a key that its maker chooses. None until somebody keeps one.
eng::Ref<eng::Mesh> FindSkinnedPropMesh(std::string_view key);
void KeepSkinnedPropMesh(std::string_view key, eng::Mesh* mesh);

/// What a weapon throws or shoots, by the weapon's model id.
std::optional<std::string> ResolveProjectileMeshPath(std::string_view weaponModelId);
/// The first mesh below a folder, with the fragment in its path; downloaded archives go first.
std::optional<std::string> FindFirstPdeMeshInFolder(std::string_view folderPrefix,
                                                    std::string_view fragment = {});

/// Shadows on for everything solid below the root: not on particles, skies, halos and the like.
void EnableShadowsRecursive(eng::Object* root);

/// Forgets all models whose ids begin so, except those that begin with `kept`. Objects that still show them
/// keep them.
void ForgetModelsBelow(std::string_view folder, std::string_view kept);

} // namespace lumivex
