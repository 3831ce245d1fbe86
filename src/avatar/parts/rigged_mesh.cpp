/*
 * Prepares materials for a mesh and binds it to a skeleton. These are two steps:
 * `MakeOwnMaterials` yields the list, and `AttachRiggedMesh` takes such a list over along with the
 * mesh it belongs to.
 */
#include "avatar/parts/rigged_mesh.h"

#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "content/sprites/sprite_library.h"
#include "models/animation/skeleton_animator.h"
#include "models/material_factory.h"
#include "models/mesh_factory.h"

namespace lumivex {

std::vector<eng::Ref<eng::Material>> MakeOwnMaterials(const ParsedMeshAsset& mesh,
                                                      const MeshMaterialOptions& options) {
    SpriteLibrary& images = LumivexDataManager::Instance()->Sprites();
    std::vector<eng::Ref<eng::Material>> materials;
    for (const ParsedSubmeshData& submesh : mesh.Submeshes) {
        eng::Ref<eng::Texture> texture;
        if (!submesh.ColorMapPath.empty())
            texture = images.LoadTexture(submesh.ColorMapPath, {.maxDim = options.MaxDim, .mipChain = true});
        // Without a `BlendOf` function the submesh's own mode applies. The texture is null here if
        // the submesh has no colour map.
        const std::uint32_t blend =
            options.BlendOf ? options.BlendOf(submesh, HasExplicitAlpha(texture)) : submesh.BlendMode;
        materials.push_back(CreateLumivexMaterial(texture, blend, {}, 0, options.DoubleSided));
    }
    return materials;
}

eng::Ref<eng::Object> AttachRiggedMesh(eng::Object& parent, const PdeSkeletonAnimator& skeleton,
                                       const ParsedMeshAsset& mesh,
                                       std::vector<eng::Ref<eng::Material>> materials, std::string_view name,
                                       int fallbackBone) {
    const BoneRig& rig = skeleton.Rig;
    const auto skinned =
        BuildSkinnedRenderMesh(&mesh, {rig.SkeletonData->NameToIndex, rig.BindPoses, fallbackBone}, name);
    // The mesh is built before the object, so a failure leaves no empty object under the parent.
    if (!skinned) return {};
    const auto object = eng::Object::create(name, &parent);
    const auto renderer = object->add<eng::SkinnedRenderer>(skinned, std::move(materials));
    // The mesh was built with indices from `NameToIndex`, so these transforms must be in that same
    // order.
    renderer->setBones(rig.BoneTransforms);
    // Bone 1 is the root bone if there are several; a skeleton with a single bone uses bone 0.
    renderer->setRootBone(rig.Bone(rig.BoneCount() > 1 ? 1 : 0));
    renderer->setUpdateOffScreen(true);
    return object;
}

} // namespace lumivex
