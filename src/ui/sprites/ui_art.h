#pragma once

#include "ui/sprites/sprite_kit.h"

#include <initializer_list>

/// Images shipped with the game, looked up by their base name.
namespace lumivex {

/// The folder of built-in interface art; below it one folder for each generation of the interface.
inline constexpr std::string_view kUiArtFolder = "RivivOri/";

/// "UI_v532/ui_v532_nap_dan_badge" for "ui_v532_nap_dan_badge"; the prefix selects the folder.
std::string UiArtPath(std::string_view assetBaseName);
/// Null for missing art; a later call retries.
SpriteRef LoadV508UiSprite(std::string_view assetBaseName, const eng::Border& sliceBorder = {});
/// The first of these that exists, or null.
SpriteRef FirstUiArt(std::initializer_list<std::string_view> assetBaseNames);

} // namespace lumivex
