#pragma once

#include "engine/space.h"
#include "engine/texture.h"

namespace lumivex {

/// A picture's colour between its pixels; u and v run from the first to the last one and are limited to them.
/// Transparent black for an empty picture.
eng::Color SampleBilinearColor(const eng::Picture& picture, float u, float v);

} // namespace lumivex
