#pragma once

#include "ui/sprites/sprite_kit.h"

/// Frosted modal boxes, cards and buttons, and the gold-rimmed frame of the pause card.
namespace lumivex {

/// The outer box has a title band; the other is a card inside it.
SpriteRef GetV50FrostedMovementPanelSprite(bool isModalOuter);
/// 0 ordinary, 1 lit, 2 red.
SpriteRef GetV50FrostedMovementPillSprite(int state);
SpriteRef GetLuxuryModalFrameSprite();

} // namespace lumivex
