#pragma once

#include "tools/sample_content/paint/figure.h"

/// Figures that several groups of icons share. Without a size they fit the square from -1 to 1.
namespace sample::figure {

Figure Cloud(float size);
Figure Flame(float size);
Figure Dagger(float turn);
Figure Flask();
Figure Reticle(float radius);
Figure Wings(int feathers);
Figure Gear(float radius, int teeth);
Figure Key();
/// Head and shoulders.
Figure Person(float size);
Figure Crown(float size);
/// A triangle that stands on (x, y).
Figure Roof(float x, float y, float halfWidth, float height);

} // namespace sample::figure
