#pragma once

#include "content/occupation.h"
#include "engine/texture.h"

#include <string>
#include <string_view>

/// Icons of avatar parts, cached with the content store's sprites.
namespace lumivex {

/// A prebuilt icon, else a crop of the part's art in its default colours, else a placeholder.
eng::Ref<eng::Sprite> ResolveAvatarPartIconSprite(std::string_view partToken, int partType);

/// The head of a class's built-in appearance.
eng::Ref<eng::Sprite> GetDefaultPresetHeadIconSprite(Occupation occ, int gender, int formIdx);
std::string GetDefaultPresetHeadIconPath(Occupation occ, int gender, int formIdx);

} // namespace lumivex
