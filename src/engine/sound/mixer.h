#pragma once

#include "engine/sound.h"

#include <AL/al.h>
#include <AL/alc.h>

#include <array>

namespace eng {

/// Gives the mixer and the microphone access to a clip's internals.
struct SoundAccess {
    static const Wave& wave(const SoundClip& clip) { return clip._wave; }
    static Wave& wave(SoundClip& clip) { return clip._wave; }
    static unsigned& buffer(SoundClip& clip) { return clip._buffer; }
    static int& device(SoundClip& clip) { return clip._device; }
    static bool& recording(SoundClip& clip) { return clip._recording; }
};

namespace detail {

struct PlayOptions {
    int owner = 0;     ///< the channel's id
    bool once = false; ///< a one-shot mixed over the channel's own clip
    float volume = 1, pitch = 1, start = 0;
    bool looping = false, muted = false;
};

/// The audio device and its voices. Voice ids are never reused, so a finished voice is simply not found.
/// Opens on first use; without `useSpeakers` it renders to a null output, paced by the frames.
class Mixer {
public:
    /// Plays through the speakers, if there are any.
    void useSpeakers();
    /// Renders into `mix`, or to the null output again if it is null.
    void useMix(std::vector<float>* mix);
    void close();
    /// Silences the output; playback later resumes where it paused.
    void pause(bool paused);

    void load(SoundClip& clip);
    bool loaded(SoundClip& clip) const { return SoundAccess::device(clip) == _starts && _context; }
    void forget(SoundClip& clip);

    /// Returns the voice id, or 0 if nothing can play.
    int play(SoundClip& clip, const PlayOptions& options);
    bool playing(int voice) const;
    float position(int voice) const;
    void setPosition(int voice, float seconds);
    void setVolume(int voice, float volume);
    void setPitch(int voice, float pitch);
    void setLooping(int voice, bool looping);
    /// Applies to all voices of that channel.
    void mute(int owner, bool muted);
    void stop(int voice);
    void stopAll(int owner);

    /// Feeds captured microphone samples to the voices that play its clip.
    void feedLiveVoices(const SoundClip& clip, std::span<const std::int16_t> captured);

    void step(float seconds);

private:
    /// Cutting off a sound causes a click, so a stopped voice keeps playing silently for this long.
    static constexpr float kFade = 0.05f;
    struct Voice {
        ALuint source = 0;
        int number = 0; ///< 0 is free
        PlayOptions options;
        Ref<SoundClip> clip;
        bool live = false; ///< plays a recording in progress
        float fading = 0;  ///< remaining fade time of a stopped voice
    };

    void open();
    bool openDevice();
    void makeVoices();
    void replaceLostDevice();
    void render(float seconds);
    Voice* find(int number);
    const Voice* find(int number) const { return const_cast<Mixer*>(this)->find(number); }
    Voice* freeVoice();
    void fadeOut(Voice& voice);
    void release(Voice& voice);
    static void applyVolume(const Voice& voice);

    ALCdevice* _device = nullptr;
    ALCcontext* _context = nullptr;
    bool _speakers = false; ///< requested
    bool _loopback = false; ///< rendered by us
    bool _lost = false;     ///< the output device was lost; reopening is retried
    std::vector<float>* _mix = nullptr;
    std::vector<float> _rendered;
    double _frameRemainder = 0; ///< part of a frame not yet rendered
    float _nextTry = 0;         ///< seconds until the next retry
    int _starts = 0, _lastNumber = 0;
    std::array<Voice, 64> _voices;
};
Mixer& mixer();

/// Reads the samples captured since the last frame.
void stepMicrophone();
/// In the background nobody may be overheard. The recording goes on afterwards.
void pauseMicrophone(bool paused);

} // namespace detail
} // namespace eng
