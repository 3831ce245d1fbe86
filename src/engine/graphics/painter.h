#pragma once

#include "engine/graphics/draw_list.h"
#include "engine/graphics/surface.h"

/// Renders a finished draw list to a surface.
namespace eng::gfx {

/// Uploads the list and renders its shadow maps. This leaves the bound surface, so it comes before the first
/// clear: a mobile GPU would have to store and load whatever was drawn by then.
void paintShadows(DrawList& list);
/// Then draws everything onto the surface, which is bound and cleared already. `edges` allows cutouts to use
/// per-sample coverage: the surface's alpha must not matter then.
void paint(DrawList& list, Surface& surface, bool edges);

void startPainter();
void stopPainter();

} // namespace eng::gfx
