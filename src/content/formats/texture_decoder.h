#pragma once

#include "engine/store.h"
#include "engine/texture.h"

#include <string_view>

/// Decodes archive images: PNG, JPEG, DDS and TGA, detected by their magic bytes.
///
/// Unreadable files give an empty image or a null texture; in a truncated file the missing pixels are
/// transparent.
namespace lumivex {

struct TextureOptions {
    int maxDim = 0; ///< the max length of the longest side; 0 or less keeps the size
    bool mipChain = false;
    bool forceOpaqueAlpha = false;
};
eng::Ref<eng::Texture> DecodeToTexture(eng::ByteView file, std::string_view nameHint,
                                       const TextureOptions& options);
/// Whether the texture uses its alpha channel. Known only for textures created by this decoder.
bool HasExplicitAlpha(const eng::Texture* texture);

} // namespace lumivex
