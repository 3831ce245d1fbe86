#pragma once

#include "engine/asset.h"
#include "engine/object.h"
#include "engine/store.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Audio: clips, playback channels, the microphone, and an offline mix for tests.
///
/// All audio is 2D and runs on real time, regardless of the time scale. Without a device everything works the
/// same, silently. Samples are interleaved floats from -1 to 1; a frame is one sample for each channel.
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

    /// Uploads the samples to the device so that the first playback costs nothing. Playing uploads them if
    /// needed.
    void preload();
    bool loaded() const;

private:
    friend struct SoundAccess;
    SoundClip(std::string_view name, Wave wave) : Asset(name), _wave(std::move(wave)) {}
    ~SoundClip() override;
    Wave _wave;
    unsigned _buffer = 0;
    int _device = 0; ///< The device generation that owns the buffer.
    bool _recording = false;
};

/// A built-in WAV by its path without ending, such as "Audio/ui_click", or null. Each call reads the file.
Ref<SoundClip> resourceClip(std::string_view path);

/// Plays one clip at a time, plus any number of one-shots. It stops when it is disabled or destroyed, and
/// starts nothing while disabled. To list all channels: `findComponents<SoundChannel>(true)`.
class SoundChannel final : public Component {
public:
    Ref<SoundClip> clip() const { return _clip; }
    /// Setting another clip stops the current one.
    void setClip(SoundClip* clip);
    /// 0 to 1.
    float volume() const { return _volume; }
    void setVolume(float volume);
    /// 0.5 to 4; changes speed and pitch together.
    float pitch() const { return _pitch; }
    void setPitch(float pitch);
    /// Without a gap.
    bool looping() const { return _looping; }
    void setLooping(bool looping);
    /// Mutes the clip and its one-shots; playback continues.
    bool muted() const { return _muted; }
    void setMuted(bool muted);

    /// Plays from the beginning, even if already playing, or from the position that was set while stopped.
    /// Does nothing without a clip.
    void play();
    /// Ends the clip and what `playOnce` started.
    void stop();
    bool playing() const;
    /// In seconds of the clip.
    float position() const;
    void setPosition(float seconds);

    /// Plays a one-shot at its own volume, independent of the channel's. When too many play at once, the
    /// oldest is stopped.
    void playOnce(SoundClip* clip, float volume = 1);

    void becameDisabled() override { stop(); }

private:
    Ref<SoundClip> _clip;
    float _volume = 1, _pitch = 1, _start = 0;
    bool _looping = false, _muted = false;
    int _voice = 0;
};

namespace microphone {
/// Device names, the system default first; empty without a microphone or a display.
std::vector<std::string> devices();
bool permitted();
/// Returns at once; the player answers later.
void askPermission();
/// Records mono audio into a looping clip of that length. Null when the device can't be opened. A channel
/// that plays the clip stays close behind the recording. Only one device records at a time.
Ref<SoundClip> start(const std::string& device, float seconds, int rate);
bool recording(const std::string& device);
/// The frame that is written next.
int position(const std::string& device);
void stop(const std::string& device);

/// For tests: adds a microphone named "Test" that records only the samples fed to it, until it is removed.
void setTestDevice(bool present = true);
void feedTest(std::span<const float> samples);
} // namespace microphone

/// For tests: during its lifetime, audio is mixed here instead of to a device. Each frame mixes its own
/// duration, and `advance` mixes without a frame. Create it before anything plays; earlier playback is
/// silent.
class SoundMix {
public:
    static constexpr int kRate = 44'100;

    SoundMix();
    ~SoundMix();
    SoundMix(const SoundMix&) = delete;
    SoundMix& operator=(const SoundMix&) = delete;

    void advance(float seconds);
    /// The stereo mix so far.
    const std::vector<float>& samples() const { return _samples; }
    void clear() { _samples.clear(); }
    bool save(const std::string& wavFile) const;

private:
    std::vector<float> _samples;
};

} // namespace eng
