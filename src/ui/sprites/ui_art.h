#pragma once

#include "ui/sprites/sprite_kit.h"

#include <initializer_list>

/// Pictures that come with the game, looked up by their base name.
namespace lumivex {

/// The folder of built-in interface art; below it one folder for each generation of the interface.
inline constexpr std::string_view kUiArtFolder = "RivivOri/";

/// "UI_v532/ui_v532_nap_dan_badge" for "ui_v532_nap_dan_badge"; the prefix tells the folder.
std::string UiArtPath(std::string_view assetBaseName);
/// None for art that isn't there; a later call tries again.
SpriteRef LoadV508UiSprite(std::string_view assetBaseName, const eng::Border& sliceBorder = {});
/// The first of these that is there, or none.
SpriteRef FirstUiArt(std::initializer_list<std::string_view> assetBaseNames);

} // namespace lumivex
