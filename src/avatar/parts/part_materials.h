#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/asset.h"

#include <optional>
#include <string_view>
#include <vector>

namespace lumivex {

struct ParsedMeshAsset;

/// What a part is painted with.
struct PartPaint {
    AvatarPartSpec Tint;                        ///< no colours: the art as it is
    eng::Ref<eng::Texture> OverrideTexture;     ///< in place of the mesh's own
    std::optional<std::uint32_t> OverrideBlend; ///< see `CreateLumivexMaterial`
    int QueueOffset = 0;
};
/// One material per submesh. Tinted textures are composed once and shared.
std::vector<eng::Ref<eng::Material>> MakePartMaterials(const ParsedMeshAsset& mesh, const PartPaint& paint);

} // namespace lumivex
