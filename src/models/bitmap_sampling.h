#pragma once

#include "engine/space.h"
#include "engine/texture.h"

namespace lumivex {

/// Samples an image bilinearly; u and v span the first to the last pixel and are clamped. Returns transparent
/// black for an empty image.
eng::Color SampleBilinearColor(const eng::Bitmap& image, float u, float v);

} // namespace lumivex
