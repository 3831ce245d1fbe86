#pragma once

#include "engine/sound.h"

#include <string_view>
#include <vector>

/// Synthesized sounds. Each call regenerates them, so callers should cache the clips.
namespace lumivex {

/// A seamless four-second loop of wind, deterministic for each mode.
std::vector<float> AmbientLoopSamples(std::string_view mode);
eng::Ref<eng::SoundClip> BuildSeamlessAmbientLoop(std::string_view mode);

/// The string sound of a bow or crossbow being loaded or equipped.
eng::Ref<eng::SoundClip> BuildBowStringFoley(bool isCrossbow, bool isReload);

} // namespace lumivex
