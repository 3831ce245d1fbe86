#pragma once

#include "engine/texture.h"

#include <string>
#include <string_view>

/// Little pictures of avatar parts. They are kept with the content store's sprites.
namespace lumivex {

/// A prepared icon, else a piece of the part's own art in its usual colours, else a stand-in.
eng::Ref<eng::Sprite> ResolveAvatarPartIconSprite(std::string_view partToken, int partType);

/// The head of a class's built-in look.
eng::Ref<eng::Sprite> GetDefaultPresetHeadIconSprite(int occ, int gender, int formIdx);
std::string GetDefaultPresetHeadIconPath(int occ, int gender, int formIdx);

} // namespace lumivex
