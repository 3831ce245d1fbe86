#pragma once

#include "tools/sample_content/paint/tinted_art.h"

#include <string_view>

/// Eyes, mouths and noses: sheets of expressions, one style per token. Open eyes are in the upper left cell.
namespace sample {

TintedArt EyeArt(std::string_view token);
TintedArt MouthArt(std::string_view token);
TintedArt NoseArt(std::string_view token);

} // namespace sample
