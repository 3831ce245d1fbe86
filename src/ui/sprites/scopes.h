#pragma once

#include "ui/sprites/sprite_kit.h"

/// What the battle lays over the view while aiming and hitting, and the glow behind precious things.
namespace lumivex {

/// The full-screen scope; rim only leaves the lens empty for sights that draw their own reticle.
SpriteRef BuildSniperScopeSpriteInternal(bool rimOnly);
SpriteRef GetSniperHipCrosshairSprite();
SpriteRef GetHitMarkerXSprite();
SpriteRef GetSoftRadialGlowUiSprite();

} // namespace lumivex
