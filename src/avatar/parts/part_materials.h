#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/asset.h"

#include <optional>
#include <string_view>
#include <vector>

namespace lumivex {

struct ParsedMeshAsset;

/// A part's tint and material overrides.
struct PartPaint {
    AvatarPartSpec Tint;                        ///< without colours the art is untinted
    eng::Ref<eng::Texture> OverrideTexture;     ///< replaces the mesh's own texture
    std::optional<std::uint32_t> OverrideBlend; ///< see `CreateLumivexMaterial`
    int QueueOffset = 0;
};
/// One material per submesh. Tinted textures are composed once and shared.
std::vector<eng::Ref<eng::Material>> MakePartMaterials(const ParsedMeshAsset& mesh, const PartPaint& paint);

} // namespace lumivex
