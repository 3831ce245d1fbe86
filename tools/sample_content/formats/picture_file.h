#pragma once

#include "engine/store.h"
#include "engine/texture.h"

namespace sample {

/// How archives hold pictures: run-length TGA with alpha, top row first. Runs end with their row, so shade by
/// rows where you can.
eng::Bytes TgaFile(const eng::Picture& picture);

} // namespace sample
