#pragma once

#include "models/effects/effect_file.h"

namespace lumivex {

/// Normalizes an effect file's colour to 0..1; excess brightness is returned in `hdrBoost`.
eng::Color NormalizeVfxColor(float cr, float cg, float cb, bool alphaBlended, float& hdrBoost);

/// Colour and alpha over a particle's life. Channels without a curve keep the base colour; without any curve
/// the gradient is white, since particles then spawn with the base colour.
eng::Gradient BuildColorAlphaGradient(const std::vector<ParsedPdeVfxKey>& keys, const eng::Curve* red,
                                      const eng::Curve* green, const eng::Curve* blue,
                                      const eng::Color& baseRgb, bool isOneShot);

} // namespace lumivex
