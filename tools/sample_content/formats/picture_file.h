#pragma once

#include "engine/store.h"
#include "engine/texture.h"

namespace sample {

/// How archives hold pictures: run-length TGA with alpha, top row first. Runs end with their row, so shade by
/// rows where you can.
eng::Bytes TgaFile(const eng::Picture& picture);

/// Evens out what nobody sees: neighbours in a row that hardly differ become equal. Painted pictures take
/// half the room then.
eng::Picture WithLongRuns(eng::Picture picture);

} // namespace sample
