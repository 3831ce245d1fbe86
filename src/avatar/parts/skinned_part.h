#pragma once

#include "avatar/parts/part_materials.h"
#include "engine/mesh.h"
#include "models/mesh_factory.h"

#include <string_view>

namespace lumivex {

class PdeSkeletonAnimator;

struct SkinnedPartOptions {
    PartPaint Paint;
    MeshChanges Changes;
    bool AllowSecondaryClothWeights = false; ///< hair and cloth may swing; never for decals
};

/// Skins one mesh of the archives onto the character's skeleton, as a new object under the root. Returns null
/// and does nothing if the mesh is missing. The id has no extension: "…/avatar/head/hair/mesh_x_lod0".
eng::Ref<eng::Object> AttachSkinnedMeshPart(eng::Object& characterRoot, PdeSkeletonAnimator& skel,
                                            std::string_view virtualMeshId,
                                            const SkinnedPartOptions& options = {});

/// Assigns spring bone weights to hair, hats, capes and hems, based on the mesh's id and vertex positions.
void ApplySecondaryHairAndClothWeights(std::string_view virtualMeshId, eng::Mesh& mesh,
                                       PdeSkeletonAnimator& skel);
/// The three strongest existing bones share the weight that the new bone leaves.
eng::BoneWeight BlendBoneWeightWithSecondary(const eng::BoneWeight& weight, int secBoneIdx, float secWeight);

} // namespace lumivex
