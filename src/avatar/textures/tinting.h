#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"

#include <string>
#include <string_view>

/// Avatar art is stored without colour: a colour texture "…_c.dds", and a mask "…_m.dds" whose red, green and
/// blue say where the three colours of a part go.
namespace lumivex {

enum class TintMode {
    Body, ///< up to twice as bright
    Face, ///< towards white
};

/// The longest side of both textures is limited; 0 leaves it. Empty without a colour texture, untinted
/// without colours or a mask. Colours from outside that are no numbers count as grey.
eng::Picture DecodeAndTintPixels(std::string_view cTexPath, std::string_view mTexPath,
                                 const AvatarPartSpec& spec, int maxDim, TintMode mode);
/// The same on pictures in memory.
void TintPixels(eng::Picture& color, const eng::Picture& mask, const AvatarPartSpec& spec, TintMode mode);

/// Of a texture that ends in "_c.dds" or "_c.tga".
std::string MaskPathOf(std::string_view colorPath);

/// Filtering of a composed texture, by the quality tier of the settings.
void ApplyUltraSharpSampling(eng::Texture* texture, bool hasMips);
/// Bends values above 0.78 so that they never reach 1.
float SoftHighlightKnee(float v);

} // namespace lumivex
