#pragma once

#include "ui/sprites/sprite_kit.h"

/// Battle overlays for aiming and hits, and the glow behind rare items.
namespace lumivex {

/// The full-screen scope; rim only leaves the lens empty for sights that draw their own reticle.
SpriteRef BuildSniperScopeSpriteInternal(bool rimOnly);
SpriteRef GetSniperHipCrosshairSprite();
SpriteRef GetHitMarkerXSprite();
SpriteRef GetSoftRadialGlowUiSprite();

} // namespace lumivex
