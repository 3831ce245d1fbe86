#pragma once

#include "engine/store.h"
#include "engine/texture.h"

namespace sample {

/// The archives' image format: run-length TGA with alpha, top row first. Runs end with their row, so shade by
/// rows where you can.
eng::Bytes TgaFile(const eng::Bitmap& image);

/// Makes nearly equal neighbouring pixels in a row equal. The change is invisible and halves the size of
/// painted images.
eng::Bitmap WithLongRuns(eng::Bitmap image);

} // namespace sample
