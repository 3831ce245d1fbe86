#pragma once

#include "models/effects/effect_file.h"

namespace lumivex {

/// Brings a colour of an effect file into 0..1; what was brighter comes out as `hdrBoost`.
eng::Color NormalizeVfxColor(float cr, float cg, float cb, bool alphaBlended, float& hdrBoost);

/// Colour and alpha over a particle's life. Channels without a curve keep the base colour; without any curve
/// all is white, since particles are born in the base colour then.
eng::Gradient BuildColorAlphaGradient(const std::vector<ParsedPdeVfxKey>& keys, const eng::Curve* red,
                                      const eng::Curve* green, const eng::Curve* blue,
                                      const eng::Color& baseRgb, bool isOneShot);

} // namespace lumivex
