#pragma once

#include "ui/palette.h"
#include "ui/sprites/sprite_kit.h"

/// The panel sprites that define the interface's style: glass buttons, ombre capsules and slots, the card
/// panel, bars. All have a border and are drawn sliced.
namespace lumivex {

SpriteRef GetLuxuryGlassButtonSprite(OmbreTheme theme);

/// Colours of one ombre slot, `slicePad` wide borders on all sides.
struct OmbreSlot {
    int width = 128, height = 128;
    OmbrePalette colors;
    float slicePad = 22;
    bool subtleInnerGloss = false;
};
/// Redraws on every call; callers cache the result.
SpriteRef BuildOmbreShowcaseSlotSprite(std::string_view name, const OmbreSlot& slot);
SpriteRef GetOmbreCapsuleSprite(OmbreTheme theme, bool isButton);

/// A near-white glass card; the images that show it give it their own tint.
SpriteRef GetChibiRoundedSprite();
SpriteRef Get3DCylindricalBarSprite();
/// Eight soft rays and a ring, white.
SpriteRef GetForgeGlowSprite();

} // namespace lumivex
