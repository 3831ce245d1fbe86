#pragma once

#include "engine/graphics/draw_list.h"
#include "engine/graphics/surface.h"

/// Renders a finished draw list to a surface.
namespace eng::gfx {

/// Renders the shadow maps, then draws everything onto the surface, which is bound and cleared already.
/// `edges` allows cutouts to use per-sample coverage: the surface's alpha must not matter then.
void paint(DrawList& list, Surface& surface, bool edges);

void startPainter();
void stopPainter();

} // namespace eng::gfx
