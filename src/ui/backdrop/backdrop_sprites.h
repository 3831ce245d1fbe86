#pragma once

#include "ui/sprites/sprite_kit.h"

/// Sprites that float in the sky behind the menus, drawn once in white and tinted by their images.
namespace lumivex {

SpriteRef GetBackdropCloudSprite();
SpriteRef GetBackdropStarSprite();
SpriteRef GetBackdropSnowSprite();
SpriteRef GetBackdropRaySprite();
/// The flakes that fall in front of the menus.
SpriteRef GetUiSoftSnowflakeSprite();

} // namespace lumivex
