/*
 * Paints ink into a colour image and, in step with it, into a mask that records which tint
 * applies. Cover blends into both, Shade changes only the colours, and Write saves the pair under
 * a common path. Coordinates have y up, so rows are flipped on access.
 */
#include "tools/sample_content/paint/tinted_art.h"

#include "tools/sample_content/package.h"

#include <algorithm>
#include <cmath>

namespace sample {

namespace {

std::uint8_t Byte(float x) { return static_cast<std::uint8_t>(255 * eng::clamp01(x) + 0.5f); }

std::uint8_t Mixed(std::uint8_t under, float over, float fraction) {
    return Byte(static_cast<float>(under) / 255 * (1 - fraction) + over * fraction);
}

} // namespace

void TintedArt::Cover(int x, int y, const Ink& ink, float fraction) {
    // Besides saving work, this keeps the division by `all` below away from zero.
    if (fraction <= 0.002f) return;
    fraction = std::min(fraction, 1.0f);
    eng::Pixel& p = _image.at(x, _image.height - 1 - y);
    eng::Pixel& m = _mask.at(x, _mask.height - 1 - y);
    // Over transparent pixels the colours are written in full and only the alpha accumulates, so that edges
    // don't darken.
    const float under = static_cast<float>(p.a) / 255, all = fraction + under * (1 - fraction);
    // Half cover on a transparent pixel gives weight 1 and alpha 0.5; on an opaque one, weight 0.5
    // and alpha 1.
    const float weight = fraction / all;
    p = {Mixed(p.r, ink.base.r, weight), Mixed(p.g, ink.base.g, weight), Mixed(p.b, ink.base.b, weight),
         Byte(all)};
    // Tints 1 to 3 select red, green or blue; other values fade the mask towards black.
    m = {Mixed(m.r, ink.tint == 1 ? 1.0f : 0.0f, weight), Mixed(m.g, ink.tint == 2 ? 1.0f : 0.0f, weight),
         Mixed(m.b, ink.tint == 3 ? 1.0f : 0.0f, weight), 255};
}

void TintedArt::Shade(int x, int y, float factor) {
    eng::Pixel& p = _image.at(x, _image.height - 1 - y);
    const auto part = [&](std::uint8_t c) { return Byte(static_cast<float>(c) / 255 * factor); };
    p = {part(p.r), part(p.g), part(p.b), p.a};
}

void TintedArt::Write(Package& package, const std::string& path) const {
    package.Image(path + "_c.dds", _image);
    package.Image(path + "_m.dds", _mask);
}

} // namespace sample
