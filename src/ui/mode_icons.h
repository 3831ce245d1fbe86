#pragma once

#include "engine/texture.h"

namespace lumivex {

class LumivexDataManager;

/// The icon of a battle mode, or none while no archive has one. -1 is the random map; the sub-mode matters to
/// the zombie mode only.
eng::Ref<eng::Sprite> ResolveCoreModeIconSprite(LumivexDataManager* dm, int engineMode,
                                                int zombieSubMode = 0);

} // namespace lumivex
