#pragma once

#include "tools/sample_content/paint/tinted_art.h"

#include <functional>
#include <string_view>
#include <vector>

/// What heroes wear on their skin. The colours come from the cards; the patterns tell the classes apart.
namespace sample {

struct Garment {
    std::string_view path; ///< below "dress/": "outerwear/tex_guardman_outerwear"
    void (*paint)(TintedArt&);
};
const std::vector<Garment>& Garments();

TintedArt BareSkin(int colors);

} // namespace sample
