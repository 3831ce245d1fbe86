#pragma once

#include "engine/store.h"
#include "engine/texture.h"

/// Decodes DDS and TGA files. An unreadable file gives an empty image; in a truncated file the missing pixels
/// are transparent.
namespace lumivex {

bool IsDds(eng::ByteView file);
/// DXT1, DXT3, DXT5 and uncompressed ones.
eng::Bitmap TryDecodeDds(eng::ByteView file);
/// True colour, raw or run-length encoded.
eng::Bitmap TryDecodeTga(eng::ByteView file);
/// Downsamples by alpha-weighted averaging. A max size of 0 or less leaves the image unchanged.
eng::Bitmap Downscale(eng::Bitmap image, int maxDim);

} // namespace lumivex
