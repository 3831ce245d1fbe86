#pragma once

#include "content/formats/parsed_mesh.h"
#include "engine/mesh.h"
#include "engine/text.h"

#include <functional>
#include <string_view>
#include <vector>

/// Builds render and collision meshes from parsed archive meshes.
///
/// All builders return null if nothing usable remains.
namespace lumivex {

/// The skeleton that a mesh is bound to.
struct MeshBinding {
    const eng::OrderedMap<int>& BoneNameToIndex;
    const std::vector<glm::mat4>& BindPoses; ///< one per bone
    int FallbackBone = 0;                    ///< used for vertices bound to bones that the skeleton lacks
};

/// How a mesh is changed while it is built.
struct MeshChanges {
    std::function<glm::vec2(const glm::vec2&)>
        UvTransform;                 ///< rotates, translates and scales the stored UVs (row 0 on top)
    float PushOut = 0;               ///< metres along the normals
    bool FrontFaceDecalOnly = false; ///< only triangles on the front of the head
};

/// One submesh per drawable piece of the file, in its order.
eng::Ref<eng::Mesh> BuildCombinedRenderMesh(const ParsedMeshAsset* parsed, std::string_view name);
eng::Ref<eng::Mesh> BuildSkinnedRenderMesh(const ParsedMeshAsset* parsed, const MeshBinding& binding,
                                           std::string_view name, const MeshChanges& changes = {});

/// A collision mesh of the solid visible submeshes.
eng::Ref<eng::Mesh> BuildSceneSolidColliderMesh(const ParsedMeshAsset* parsed, std::string_view name);
/// The invisible walls of a map, without the ceilings and floors that enclose the whole map in some files.
eng::Ref<eng::Mesh> BuildPhysicsColliderMesh(const ParsedMeshAsset* parsed, std::string_view name);

/// Water, sky, light, and soft plants: by the names of shader and texture.
bool IsNonSolidSceneSubmesh(const ParsedSubmeshData& submesh);
/// Textures with alpha cutouts.
bool LooksLikeFoliageOrFenceTexture(std::string_view colorMapPath);

} // namespace lumivex
