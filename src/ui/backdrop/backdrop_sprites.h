#pragma once

#include "ui/sprites/sprite_kit.h"

/// What floats in the sky behind the menus, drawn once in white; the images bring the colours.
namespace lumivex {

SpriteRef GetBackdropCloudSprite();
SpriteRef GetBackdropStarSprite();
SpriteRef GetBackdropSnowSprite();
SpriteRef GetBackdropRaySprite();
/// The flakes that fall before the menus.
SpriteRef GetUiSoftSnowflakeSprite();

} // namespace lumivex
