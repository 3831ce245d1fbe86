#pragma once

#include "engine/ui.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/anchors.h"

#include <string_view>

/// Images that fill an area without being stretched, and wells for item icons.
namespace lumivex {

class LumivexDataManager;

/// Null without an image. The given aspect applies until the area is laid out; -1 means unset.
eng::Ref<eng::RawImage> CreateAspectCoverRawImage(std::string_view name, eng::Object* parent,
                                                  const eng::Sprite* spr, const eng::Color& tint = kWhite,
                                                  float expectedTargetAspect = -1);
/// A map's image, optionally without the caption bar that small previews have at their bottom. Empty without
/// an image.
eng::Ref<eng::Object> CreateV511CleanUncoveredMapArt(std::string_view name, eng::Object* parent,
                                                     const eng::Sprite* artSpr, const Anchors& at,
                                                     bool trimBakedBottomBar);
/// A well in the colour of the grade; put the item's image into `iconImg`.
eng::Ref<eng::Image> CreateAuthenticRarityIconWell(std::string_view name, eng::Object* parent, int grade,
                                                   const Anchors& at, eng::Ref<eng::Image>& iconImg);
/// A soft-cornered square to be tinted.
SpriteRef GetNeutralWhiteRoundedSwatchSprite();

} // namespace lumivex
