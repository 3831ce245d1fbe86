#pragma once

#include "engine/mesh.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Models of the archives as scene objects. A model id is an archive path without its extension, such as
/// "mesh/weapon/smg_01/rv1_lod0"; case, "\" and a leading "/" don't matter.
namespace lumivex {

/// Assets shared by all instances of a model. Treat them as immutable: copy a material before tinting it.
struct ModelAssets {
    eng::Ref<eng::Mesh> Mesh;
    std::vector<eng::Ref<eng::Material>> Materials; ///< one per submesh
    eng::Ref<eng::Mesh> PhysicsMesh;                ///< invisible walls, or null
    eng::Ref<eng::Mesh> SolidMesh;                  ///< solid collision geometry of maps and props
    bool Jointed = false;                           ///< made of parts that may move
};

/// A new object at the origin without a parent, or null for a missing or broken model, which is logged. It
/// belongs to the caller; destroying it leaves the shared meshes and materials cached.
///
/// Without a collider, a prop that has a skeleton of its own is animated, with a `PdeSkeletonAnimator` and
/// "_PropKey_" and its clip folder in the object's name.
eng::Ref<eng::Object> InstantiateModel(std::string_view modelId, bool addMeshCollider = false);

/// The shared meshes and materials without an object. Null for models that `InstantiateModel` can't create;
/// valid until the caches are flushed or a map is released.
const ModelAssets* LoadModelAssets(std::string_view modelId);

/// The file of a model's animated form, when it has one.
struct PropRig {
    std::string SkeletonPath;
    std::string ClipFolder;
};
std::optional<PropRig> TryResolveArticulatedPropRig(std::string_view modelId);

/// A mesh bound to a prop's skeleton, under a caller-chosen key. Null until one is cached.
eng::Ref<eng::Mesh> FindSkinnedPropMesh(std::string_view key);
void KeepSkinnedPropMesh(std::string_view key, eng::Mesh* mesh);

/// The projectile mesh of a weapon, by the weapon's model id.
std::optional<std::string> ResolveProjectileMeshPath(std::string_view weaponModelId);
/// The first mesh below a folder, with the substring in its path; downloaded archives take precedence.
std::optional<std::string> FindFirstPdeMeshInFolder(std::string_view folderPrefix,
                                                    std::string_view fragment = {});

/// Enables shadows on everything solid below the root: not on particles, skies, halos and the like.
void EnableShadowsRecursive(eng::Object* root);

/// Evicts all models whose ids have this prefix, except those that begin with `kept`. Objects that use them
/// keep them alive.
void ForgetModelsBelow(std::string_view folder, std::string_view kept);

} // namespace lumivex
