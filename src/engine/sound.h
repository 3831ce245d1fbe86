#pragma once

#include "engine/asset.h"
#include "engine/object.h"
#include "engine/store.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Sound: clips, the channels that play them, the microphone, and the mix for checks.
///
/// Nothing here has a place in the world, and everything runs on real time, whatever the time scale. Without
/// a device all works as with one, silently. Samples are floats from -1 to 1, interleaved; a frame is one
/// sample of every channel.
namespace eng {

/// The content of a WAV file: 16 bits a sample, interleaved.
struct Wave {
    int channels = 0, rate = 0;
    std::vector<std::int16_t> samples;
    bool empty() const { return samples.empty(); }
    int frames() const { return channels > 0 ? static_cast<int>(samples.size()) / channels : 0; }
};
/// Empty for everything but whole PCM files of 16 bits with one or two channels.
Wave decodeWav(ByteView file);
Bytes encodeWav(const Wave& wave);
/// Rounded to 16 bits, limited to -1..1.
Wave makeWave(std::span<const float> samples, int channels, int rate);

class SoundClip final : public Asset {
public:
    /// None without a whole frame, and for more than two channels.
    static Ref<SoundClip> create(std::string_view name, Wave wave);
    static Ref<SoundClip> create(std::string_view name, std::span<const float> samples, int channels,
                                 int rate);

    int frames() const { return _wave.frames(); }
    int channels() const { return _wave.channels; }
    int rate() const { return _wave.rate; }
    float seconds() const { return static_cast<float>(frames()) / static_cast<float>(rate()); }
    /// Fills `into` from that frame on, and from the start again after the end. False, and zeros, for a frame
    /// outside the clip.
    bool read(int frame, std::span<float> into) const;

    /// Hands the samples to the device, so that the first play costs nothing. Playing does it by itself.
    void preload();
    bool loaded() const;

private:
    friend struct SoundAccess;
    SoundClip(std::string_view name, Wave wave) : Asset(name), _wave(std::move(wave)) {}
    ~SoundClip() override;
    Wave _wave;
    unsigned _buffer = 0;
    int _device = 0; ///< which start of the device holds the buffer
    bool _recording = false;
};

/// A built-in WAV by its path without ending, such as "Audio/ui_click", or none. Each call reads the file.
Ref<SoundClip> resourceClip(std::string_view path);

/// Plays one clip at a time, and any number of short ones over it. It falls silent when it is switched off or
/// destroyed, and starts nothing while it is. All channels of the scene:
/// `findComponents<SoundChannel>(true)`.
class SoundChannel final : public Component {
public:
    Ref<SoundClip> clip() const { return _clip; }
    /// Another clip ends the one that plays.
    void setClip(SoundClip* clip);
    /// 0 to 1.
    float volume() const { return _volume; }
    void setVolume(float volume);
    /// 0.5 to 4: speed and height together.
    float pitch() const { return _pitch; }
    void setPitch(float pitch);
    /// Without a gap.
    bool looping() const { return _looping; }
    void setLooping(bool looping);
    /// Silences the clip and what `playOnce` started; all goes on, unheard.
    bool muted() const { return _muted; }
    void setMuted(bool muted);

    /// From the beginning, also when it plays already, or from the position that was set while it was silent.
    /// Nothing without a clip.
    void play();
    /// Ends the clip and what `playOnce` started.
    void stop();
    bool playing() const;
    /// In seconds of the clip.
    float position() const;
    void setPosition(float seconds);

    /// Over everything this channel plays, at a volume of its own: the channel's does not count. When too
    /// many sound at once the oldest of them ends.
    void playOnce(SoundClip* clip, float volume = 1);

    void becameDisabled() override { stop(); }

private:
    Ref<SoundClip> _clip;
    float _volume = 1, _pitch = 1, _start = 0;
    bool _looping = false, _muted = false;
    int _voice = 0;
};

namespace microphone {
/// Names, the system's own first; none where there is no microphone, and without a display.
std::vector<std::string> devices();
bool permitted();
/// Returns at once; the player answers later.
void askPermission();
/// Records one channel into a clip of that length, over and over. None when the device doesn't open. A
/// channel that plays the clip follows the recording closely. Only one device records at a time.
Ref<SoundClip> start(const std::string& device, float seconds, int rate);
bool recording(const std::string& device);
/// The frame that is written next.
int position(const std::string& device);
void stop(const std::string& device);

/// For checks: a microphone "Test" that hears only what is fed. It stays until it is taken away.
void plugInTest(bool there = true);
void feedTest(std::span<const float> samples);
} // namespace microphone

/// For checks: while it lives, sound goes here and to no device. Each frame adds as much as it lasted, and so
/// does `advance` without one. Make it before anything plays; what played before is silent.
class SoundMix {
public:
    static constexpr int kRate = 44'100;

    SoundMix();
    ~SoundMix();
    SoundMix(const SoundMix&) = delete;
    SoundMix& operator=(const SoundMix&) = delete;

    void advance(float seconds);
    /// What was heard so far, in stereo.
    const std::vector<float>& samples() const { return _samples; }
    void clear() { _samples.clear(); }
    bool save(const std::string& wavFile) const;

private:
    std::vector<float> _samples;
};

} // namespace eng
