#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"

#include <cstring>
#include <string>
#include <string_view>

/// Avatar art is stored without colour: a colour texture "…_c.dds", and a mask "…_m.dds" whose red, green and
/// blue channels select where a part's three colours apply.
namespace lumivex {

enum class TintMode {
    Body, ///< up to twice as bright
    Face, ///< towards white
};

/// The longest side of both textures is capped; 0 means no cap. Empty without a colour texture, untinted
/// without colours or a mask. Non-finite colours from external input are treated as grey.
eng::Bitmap DecodeAndTintPixels(std::string_view cTexPath, std::string_view mTexPath,
                                const AvatarPartSpec& spec, int maxDim, TintMode mode);
/// The same on images in memory.
void TintPixels(eng::Bitmap& color, const eng::Bitmap& mask, const AvatarPartSpec& spec, TintMode mode);

inline constexpr int kPixelBlock = 16;
/// Whether `kPixelBlock` pixels in a row are equal.
inline bool IsFlatBlock(const eng::Pixel* first) {
    return std::memcmp(first, first + 1, (kPixelBlock - 1) * sizeof(eng::Pixel)) == 0;
}

/// The mask path for a texture that ends in "_c.dds" or "_c.tga".
std::string MaskPathOf(std::string_view colorPath);

/// Sets the filtering of a composed texture, by the quality tier of the settings.
void ApplyUltraSharpSampling(eng::Texture* texture, bool hasMips);
/// Compresses values above 0.78 so that they never reach 1.
float SoftHighlightKnee(float v);

} // namespace lumivex
