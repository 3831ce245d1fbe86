#pragma once

#include "engine/store.h"
#include "engine/texture.h"

#include <string_view>

/// Pictures of the archives: PNG, JPEG, DDS and TGA, told apart by their first bytes.
///
/// Unreadable files give an empty picture or no texture; of a file that ends early the missing pixels are
/// transparent.
namespace lumivex {

struct TextureOptions {
    int maxDim = 0; ///< the longest side; 0 or less leaves it
    bool mipChain = false;
    bool forceOpaqueAlpha = false;
};
eng::Ref<eng::Texture> DecodeToTexture(eng::ByteView file, std::string_view nameHint,
                                       const TextureOptions& options);
/// Whether the picture uses its alpha channel, as far as this decoder made the texture.
bool HasExplicitAlpha(const eng::Texture* texture);

} // namespace lumivex
