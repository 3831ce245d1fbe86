#pragma once

#include "ui/sprites/sprite_kit.h"

/// The reticle's side arcs, the square hotbar slot and the slanted bar. A track is dark, its fill is tinted
/// by the caller.
namespace lumivex {

SpriteRef GetV48DualArcReticleSprite(bool isRightArc, bool isTrack);
SpriteRef GetV48SquareHotbarSlotSprite(bool isActiveGold);
SpriteRef GetV48SkewedParallelogramSprite(bool isBorderTrack);

} // namespace lumivex
