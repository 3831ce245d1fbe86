#pragma once

#include "engine/store.h"
#include "engine/texture.h"

/// DDS and TGA files. Empty for an unreadable one; of a file that ends early the missing pixels are
/// transparent.
namespace lumivex {

bool IsDds(eng::ByteView file);
/// DXT1, DXT3, DXT5 and uncompressed ones.
eng::Picture TryDecodeDds(eng::ByteView file);
/// True colour, with and without runs.
eng::Picture TryDecodeTga(eng::ByteView file);
/// Averages down; colours count by their alpha. A longest side of 0 or less leaves the picture.
eng::Picture Downscale(eng::Picture picture, int maxDim);

} // namespace lumivex
