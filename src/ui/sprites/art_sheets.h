#pragma once

#include "ui/sprites/sprite_kit.h"

#include <vector>

/// Buttons and islands cut at run time out of painted sheets.
namespace lumivex {

/// A region of a sheet's pixels: x0, y0 inclusive, x1, y1 exclusive, y upward.
struct SheetRegion {
    int x0, y0, x1, y1;
};

/// Extracts the shape in the region, its plain background (white or black) made transparent from the border
/// inwards. Null for a shape of 16 pixels or less. A pill gets borders for stretching sideways, otherwise
/// those of a window frame.
SpriteRef ExtractRectPillSprite(const eng::Bitmap& sheet, const SheetRegion& region, std::string_view name,
                                bool isPill);
/// A round button as 224 x 224 pixels with a soft edge; null for 20 pixels or less.
SpriteRef ExtractCircularSprite(const eng::Bitmap& sheet, const SheetRegion& region, std::string_view name,
                                bool translucentDarkWell);

/// The sprites cut from the skin sheets; null where a sheet is missing, in which case the procedural sprites
/// are used.
struct AiUiSkins {
    SpriteRef _aiCtaGoldSprite, _aiCtaBlueSprite, _aiCtaGreenSprite, _aiCtaRedSprite, _aiPanelFrameSprite,
        _aiHudFireSprite, _aiHudCyanSprite, _aiHudEmeraldSprite, _aiHudGoldSprite, _aiJoyRingSprite,
        _aiJoyPuckSprite;
};
/// Cuts the sheets once per process.
const AiUiSkins& EnsureAiUiV28SkinsLoaded();

/// Six islands that share one texture (0 is the castle), or empty if it is missing.
std::vector<SpriteRef> GetV525SlicedSkyIslandSprites();

} // namespace lumivex
