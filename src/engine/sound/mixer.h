#pragma once

#include "engine/sound.h"

#include <AL/al.h>
#include <AL/alc.h>

#include <array>

namespace eng {

/// What the mixer and the microphone do to a clip.
struct SoundAccess {
    static const Wave& wave(const SoundClip& clip) { return clip._wave; }
    static Wave& wave(SoundClip& clip) { return clip._wave; }
    static unsigned& buffer(SoundClip& clip) { return clip._buffer; }
    static int& device(SoundClip& clip) { return clip._device; }
    static bool& recording(SoundClip& clip) { return clip._recording; }
};

namespace detail {

struct Playing {
    int owner = 0;     ///< the channel's id
    bool once = false; ///< over the channel's own clip
    float volume = 1, pitch = 1, start = 0;
    bool looping = false, muted = false;
};

/// The device and its voices. A voice is known by a number that is never used again, so that an ended one is
/// simply not found. Opens by itself at the first use: without `useSpeakers` it plays into nothing, at the
/// frames' pace.
class Mixer {
public:
    /// The speakers, if there are any.
    void useSpeakers();
    /// Plays into `mix`, or into nothing again.
    void useMix(std::vector<float>* mix);
    void close();
    /// The speakers fall silent, and everything goes on later where it was.
    void pause(bool paused);

    void load(SoundClip& clip);
    bool loaded(SoundClip& clip) const { return SoundAccess::device(clip) == _starts && _context; }
    void forget(SoundClip& clip);

    /// The voice's number, 0 when nothing can play.
    int play(SoundClip& clip, const Playing& how);
    bool playing(int voice) const;
    float position(int voice) const;
    void setPosition(int voice, float seconds);
    void setVolume(int voice, float volume);
    void setPitch(int voice, float pitch);
    void setLooping(int voice, bool looping);
    /// All voices of that channel.
    void mute(int owner, bool muted);
    void stop(int voice);
    void stopAll(int owner);

    /// What the microphone heard, for the voices that play its clip.
    void follow(const SoundClip& clip, std::span<const std::int16_t> heard);

    void step(float seconds);

private:
    /// Cutting a sound clicks: a stopped voice plays on silently for this long.
    static constexpr float kFade = 0.05f;
    struct Voice {
        ALuint source = 0;
        int number = 0; ///< 0 is free
        Playing how;
        Ref<SoundClip> clip;
        bool follows = false; ///< a recording that goes on
        float fading = 0;     ///< time left to a stopped one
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
    bool _speakers = false; ///< wanted
    bool _loopback = false; ///< rendered by us
    bool _lost = false;     ///< there were speakers; they are looked for again
    std::vector<float>* _mix = nullptr;
    std::vector<float> _rendered;
    double _owed = 0;   ///< part of a frame not yet rendered
    float _nextTry = 0; ///< seconds until then
    int _starts = 0, _lastNumber = 0;
    std::array<Voice, 64> _voices;
};
Mixer& mixer();

/// Takes what the microphone heard since the last frame.
void stepMicrophone();

} // namespace detail
} // namespace eng
