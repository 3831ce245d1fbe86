#pragma once

#include "ui/sprites/sprite_kit.h"

#include <string_view>

/// The sprites that only the battle HUD draws in code.
namespace lumivex {

// Markers of the maps; those with a direction point up.
SpriteRef GetV48OrangeRadarConeCursorSprite();
SpriteRef GetV49MinimapAllyChevronSprite();
SpriteRef GetV49MinimapEnemyDiamondSprite();

SpriteRef GetV48CleanCrosshairSprite();
SpriteRef GetScopeCenterPinpointSprite();
SpriteRef GetSniperScopeRimOnlySprite();
SpriteRef GetSniperScopeBezelSprite();
/// A square scope image of the archives, cut to a round lens. None without that image; the plain image when
/// its pixels cannot be read.
SpriteRef GetCircularMaskedScopeReticleSprite(std::string_view virtualPath);

SpriteRef GetV48KillFeedPillSprite();
/// Opaque at one edge: 0 top, 1 bottom, 2 left, 3 right.
SpriteRef GetDirectionalHitEdgeGradientSprite(int edgeIndex);
SpriteRef GetDirectionalHitCrescentSprite();
/// A gold star that stands in for a missing gesture icon.
SpriteRef GetLumivexEmblemSprite();

} // namespace lumivex
