#pragma once

#include "ui/sprites/sprite_kit.h"

/// Square wells behind item icons; their frame shows grade and state.
namespace lumivex {

/// Active is equipped or selected. Grades are clamped to 2 to 5; 0 and below is an ungraded well.
SpriteRef GetHarmonizedBattlefieldRaritySlotSprite(int grade, bool isActive);
SpriteRef GetV539BagSquareSlotSprite(int grade, bool selected, bool locked);
/// White and of a slot's shape, for what darkens one.
SpriteRef GetSlotShadeSprite();

} // namespace lumivex
