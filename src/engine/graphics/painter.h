#pragma once

#include "engine/graphics/draw_list.h"
#include "engine/graphics/surface.h"

/// Puts a finished draw list on a surface.
namespace eng::gfx {

/// Fills the shadow maps, then draws everything onto the surface, which is bound and cleared already.
/// `edges` allows cut-outs to use single samples: the surface's alpha must not matter then.
void paint(DrawList& list, Surface& surface, bool edges);

void startPainter();
void stopPainter();

} // namespace eng::gfx
