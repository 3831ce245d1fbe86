#pragma once

#include "engine/texture.h"
#include "tools/sample_content/shapes/shape.h"

#include <functional>

namespace sample {

/// A texture with one column for each tone, dark at the bottom and bright at the top.
eng::Bitmap PaletteTexture(const std::function<eng::Color(Tone)>& colorOf);

} // namespace sample
