#pragma once

#include "content/formats/parsed_mesh.h"
#include "engine/mesh.h"
#include "engine/text.h"

#include <functional>
#include <string_view>
#include <vector>

/// Parsed archive meshes as meshes to show and to collide with.
///
/// All builders give none where nothing usable remains.
namespace lumivex {

/// The skeleton that a mesh is bound to.
struct MeshBinding {
    const eng::OrderedMap<int>& BoneNameToIndex;
    const std::vector<glm::mat4>& BindPoses; ///< one per bone
    int FallbackBone = 0;                    ///< carries what hangs on bones that the skeleton lacks
};

/// How a mesh is changed while it is built.
struct MeshChanges {
    std::function<glm::vec2(const glm::vec2&)>
        UvTransform;                 ///< turns, moves and stretches the texture place as stored, row 0 on top
    float PushOut = 0;               ///< metres along the normals
    bool FrontFaceDecalOnly = false; ///< only triangles on the front of the head
};

/// One submesh per drawable piece of the file, in its order.
eng::Ref<eng::Mesh> BuildCombinedRenderMesh(const ParsedMeshAsset* parsed, std::string_view name);
eng::Ref<eng::Mesh> BuildSkinnedRenderMesh(const ParsedMeshAsset* parsed, const MeshBinding& binding,
                                           std::string_view name, const MeshChanges& changes = {});

/// What players can't walk through among the drawable pieces.
eng::Ref<eng::Mesh> BuildSceneSolidColliderMesh(const ParsedMeshAsset* parsed, std::string_view name);
/// The invisible walls of a map, without the lids and floors that some files hold around everything.
eng::Ref<eng::Mesh> BuildPhysicsColliderMesh(const ParsedMeshAsset* parsed, std::string_view name);

/// Water, sky, light, and soft plants: by the names of shader and texture.
bool IsNonSolidSceneSubmesh(const ParsedSubmeshData& submesh);
/// Pictures with holes.
bool LooksLikeFoliageOrFenceTexture(std::string_view colorMapPath);

} // namespace lumivex
