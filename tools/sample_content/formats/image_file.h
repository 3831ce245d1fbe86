#pragma once

#include "engine/store.h"
#include "engine/texture.h"

namespace sample {

/// The archives' image format: run-length TGA with alpha, top row first. Runs don't cross rows, so images
/// with uniform rows compress best.
eng::Bytes TgaFile(const eng::Bitmap& image);

/// Makes nearly equal neighbouring pixels in a row equal. The change is invisible and halves the size of
/// painted images.
eng::Bitmap OptimizedForRle(eng::Bitmap image);

} // namespace sample
