#pragma once

#include "engine/asset.h"
#include "engine/object.h"

#include <string_view>
#include <vector>

/// Meshes with their own skeleton: bosses, wings, pets.
namespace lumivex {

class PdeSkeletonAnimator;
struct ParsedMeshAsset;
struct ParsedSubmeshData;

struct MeshMaterialOptions {
    int MaxDim = 1024; ///< max texture size
    bool DoubleSided = false;
    /// Chosen by the submesh and whether its texture has cutouts.
    std::uint32_t (*BlendOf)(const ParsedSubmeshData& submesh, bool hasAlpha) = nullptr;
};
/// One material per submesh, with the mesh's own textures.
std::vector<eng::Ref<eng::Material>> MakeOwnMaterials(const ParsedMeshAsset& mesh,
                                                      const MeshMaterialOptions& options = {});

/// Skins the mesh onto that skeleton, as a new object. Null if nothing is left to show.
eng::Ref<eng::Object> AttachRiggedMesh(eng::Object& parent, const PdeSkeletonAnimator& skeleton,
                                       const ParsedMeshAsset& mesh,
                                       std::vector<eng::Ref<eng::Material>> materials, std::string_view name,
                                       int fallbackBone = 0);

} // namespace lumivex
