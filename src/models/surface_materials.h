#pragma once

#include "content/formats/parsed_mesh.h"
#include "engine/asset.h"

#include <string_view>
#include <vector>

namespace lumivex {

/// One material for each visible submesh of a model, with its textures loaded at the size that the player's
/// graphics quality allows. Submeshes of a map with the same surface share one.
std::vector<eng::Ref<eng::Material>> MakeSurfaceMaterials(std::string_view modelId,
                                                          const ParsedMeshAsset& parsed);

} // namespace lumivex
