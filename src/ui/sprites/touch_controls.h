#pragma once

#include "ui/sprites/sprite_kit.h"

/// Glass art of the battle's touch controls: joystick, fire button, tinted action circles and the white
/// glyphs on them.
namespace lumivex {

SpriteRef GetFpsJoystickRingSprite();
SpriteRef GetFpsJoystickPuckSprite();
SpriteRef GetFpsFireButtonSprite();
/// "gold", "emerald" or anything else for cyan.
SpriteRef GetFpsActionCircleSprite(std::string_view role);
/// "ads", "jump", "roll", "reload", "arrow_left" or "swap"; an unknown kind gives a blank sprite, and an
/// empty kind gives null.
SpriteRef GetFpsIconSprite(std::string_view kind);

} // namespace lumivex
