#pragma once

#include "content/game_mode.h"
#include "engine/texture.h"

namespace lumivex {

class LumivexDataManager;

/// The icon of a battle mode, or none while no archive has one. `Any` is the random map; the sub-mode matters
/// to the zombie mode only.
eng::Ref<eng::Sprite> ResolveCoreModeIconSprite(LumivexDataManager* dm, GameMode engineMode,
                                                int zombieSubMode = 0);

} // namespace lumivex
