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

/// Skins one mesh of the archives onto the character's skeleton, as a new object below the root. None, and
/// nothing happens, for a mesh that is missing. The id has no ending: "…/avatar/head/hair/mesh_x_lod0".
eng::Ref<eng::Object> AttachSkinnedMeshPart(eng::Object& characterRoot, PdeSkeletonAnimator& skel,
                                            std::string_view virtualMeshId,
                                            const SkinnedPartOptions& options = {});

/// Gives hair, hats, capes and hems their share of the spring bones, by the mesh's id and the places of its
/// vertices.
void ApplySecondaryHairAndClothWeights(std::string_view virtualMeshId, eng::Mesh& mesh,
                                       PdeSkeletonAnimator& skel);
/// The three strongest bones keep what the new one leaves them.
eng::BoneWeight BlendBoneWeightWithSecondary(const eng::BoneWeight& weight, int secBoneIdx, float secWeight);

} // namespace lumivex
