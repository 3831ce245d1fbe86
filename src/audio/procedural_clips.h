#pragma once

#include "engine/sound.h"

#include <string_view>
#include <vector>

/// Sounds that are computed and not recorded. Each call computes them anew: keep the clips.
namespace lumivex {

/// Four seconds of wind that begin as they end. The same mode always sounds the same.
std::vector<float> AmbientLoopSamples(std::string_view mode);
eng::Ref<eng::SoundClip> BuildSeamlessAmbientLoop(std::string_view mode);

/// A bow's or crossbow's string while it is loaded or taken into the hands.
eng::Ref<eng::SoundClip> BuildBowStringFoley(bool isCrossbow, bool isReload);

} // namespace lumivex
