#pragma once

#include "ui/sprites/sprite_kit.h"

/// Round glass and gold of the battle HUD: joystick, buttons, skill orbs, the minimap's mask and bezel.
namespace lumivex {

SpriteRef GetV48JoystickRingSprite();
SpriteRef GetV48JoystickPuckSprite();
SpriteRef GetV48FrostedCircleButtonSprite(bool doubleRing);
SpriteRef GetV48GoldenSkillOrbSprite(bool isBossUltimate);
SpriteRef GetV48GoldenPassiveOrbSprite();
/// A ring only; it frames orbs and portraits.
SpriteRef GetV48GoldenOrbRimBezelSprite();
/// A white disc whose alpha masks round areas.
SpriteRef GetV48MinimapCircleMaskSprite();
SpriteRef GetV48CircularMinimapBezelSprite();

} // namespace lumivex
