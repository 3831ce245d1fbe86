#pragma once

#include "ui/sprites/sprite_kit.h"

/// Bevelled plates of the battle HUD: weapon slots by refit tier, console frame, kill feed, kill banner, and
/// score backgrounds.
namespace lumivex {

SpriteRef Get3DWeaponSlotSprite(int refitLv, bool isActive);
SpriteRef Get3DConsoleFrameSprite();
SpriteRef Get3DKillFeedPlateSprite(bool highlightGold);
SpriteRef Get3DKillBannerCrestSprite();

SpriteRef GetPcCircularScoreMedallionSprite(bool isBlue);
SpriteRef GetOmbreScoreWingSprite(bool isBlue);
SpriteRef GetPcScoreBridgeSprite();
/// Signed distance in pixels to a five-pointed star with one tip up; negative inside.
float EvalMini5StarSdf(float px, float py, float cx, float cy, float radius);

} // namespace lumivex
