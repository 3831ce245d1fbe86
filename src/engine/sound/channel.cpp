/*
 * Passes clip, channel and mix calls on to the one mixer, which holds the voices that sound. A
 * channel stores each setting before forwarding it, so the setting also counts for a later `play`
 * when no voice is running. `_voice` names only the channel's own clip; its one-shots are reached
 * through `id()` as their owner, which is how `stop` and `setMuted` cover both.
 */
#include "engine/sound/mixer.h"

namespace eng {

using detail::mixer;

SoundClip::~SoundClip() { mixer().forget(*this); }
void SoundClip::preload() { mixer().load(*this); }
bool SoundClip::loaded() const { return mixer().loaded(const_cast<SoundClip&>(*this)); }

void SoundChannel::setClip(SoundClip* clip) {
    if (clip == _clip.get()) return;
    mixer().stop(_voice);
    _clip = clip;
    _start = 0;
}

void SoundChannel::setVolume(float volume) {
    _volume = clamp01(volume);
    mixer().setVolume(_voice, _volume);
}

void SoundChannel::setPitch(float pitch) {
    _pitch = clampLow(pitch, 0.5f, 4.0f);
    mixer().setPitch(_voice, _pitch);
}

void SoundChannel::setLooping(bool looping) {
    _looping = looping;
    mixer().setLooping(_voice, looping);
}

void SoundChannel::setMuted(bool muted) {
    _muted = muted;
    mixer().mute(id(), muted);
}

void SoundChannel::play() {
    mixer().stop(_voice);
    _voice = 0;
    // The stored position is used up even if nothing starts below: set to 3 while stopped, it
    // gives one start at 3 seconds, and the next at 0.
    const float start = std::exchange(_start, 0.0f);
    SoundClip* clip = _clip;
    if (!clip || !activeAndEnabled()) return;
    _voice = mixer().play(*clip, {.owner = id(),
                                  .volume = _volume,
                                  .pitch = _pitch,
                                  .start = start,
                                  .looping = _looping,
                                  .muted = _muted});
}

void SoundChannel::stop() {
    mixer().stopAll(id());
    _voice = 0;
    _start = 0;
}

bool SoundChannel::playing() const { return mixer().playing(_voice); }
float SoundChannel::position() const { return playing() ? mixer().position(_voice) : _start; }

void SoundChannel::setPosition(float seconds) {
    if (playing())
        mixer().setPosition(_voice, seconds);
    else
        _start = seconds;
}

void SoundChannel::playOnce(SoundClip* clip, float volume) {
    if (!clip || !activeAndEnabled()) return;
    // No number is kept, so later volume and pitch changes don't reach a one-shot.
    mixer().play(*clip, {.owner = id(), .once = true, .volume = clamp01(volume), .muted = _muted});
}

SoundMix::SoundMix() { mixer().useMix(&_samples); }
// The mixer holds a pointer to `_samples`, so it must let go before the vector is destroyed.
SoundMix::~SoundMix() { mixer().useMix(nullptr); }
void SoundMix::advance(float seconds) { mixer().step(seconds); }
bool SoundMix::save(const std::string& wavFile) const {
    return files::write(wavFile, encodeWav(makeWave(_samples, 2, kRate)));
}

} // namespace eng
