#pragma once

#include "audio/sound_synthesizer.h"

/// UI sound cues. Without a sound component they are silent.
namespace lumivex {

/// `PlayCue(&MobileSoundSynthesizer::PlayUiEquip)`.
inline void PlayCue(void (MobileSoundSynthesizer::*cue)()) {
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) (sound->*cue)();
}

inline void PlayUiClick() { PlayCue(&MobileSoundSynthesizer::PlayUiClick); }
inline void PlayUiTab() { PlayCue(&MobileSoundSynthesizer::PlayUiTab); }
inline void PlayUiCharChange() { PlayCue(&MobileSoundSynthesizer::PlayUiCharChange); }

} // namespace lumivex
