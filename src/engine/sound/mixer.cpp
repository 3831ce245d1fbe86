/*
 * Opens an OpenAL device and spreads all sounds over a fixed set of voices. `play` opens the
 * device on demand, takes a voice from `freeVoice` and returns a number by which later calls find
 * it. Stopping only starts a silent fade; `step` counts it down, then releases the voice, as it
 * does voices whose source has ended. On a loopback device time passes only when `step` renders.
 * Each successful opening raises `_starts`, so clips uploaded to an earlier device count as not
 * loaded.
 */
#include "engine/sound/mixer.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "engine/scene/frame_hooks.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>

#include <algorithm>
#include <cstdlib>
#include <tuple>

namespace eng::detail {
namespace {

constexpr float kMaxStep = 5;        ///< cap for a stalled frame, such as a map load; the rest is skipped
constexpr int kMaxQueuedBuffers = 6; ///< max queued microphone buffers

bool isPlaying(ALuint source) {
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

ALint waiting(ALuint source, ALenum which) {
    ALint count = 0;
    alGetSourcei(source, which, &count);
    return count;
}

/// Frees the buffers of a live recording that have been played.
void dropPlayedBuffers(ALuint source) {
    // Only processed buffers can be unqueued. Each piece was made for this one voice in
    // `feedLiveVoices`, so it can be deleted at once.
    for (ALint done = waiting(source, AL_BUFFERS_PROCESSED); done > 0; --done) {
        ALuint piece = 0;
        alSourceUnqueueBuffers(source, 1, &piece);
        alDeleteBuffers(1, &piece);
    }
}

/// Mono is duplicated to stereo, because the library would play it more quietly otherwise.
void fill(ALuint buffer, std::span<const std::int16_t> samples, int channels, int rate) {
    // Declared outside the branch because `samples` may refer to it until the upload is done. Mono
    // samples 5, 7 become 5, 5, 7, 7.
    std::vector<std::int16_t> doubled;
    if (channels == 1) {
        doubled.reserve(samples.size() * 2);
        for (const std::int16_t sample : samples) doubled.insert(doubled.end(), 2, sample);
        samples = doubled;
    }
    alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), static_cast<ALsizei>(samples.size_bytes()),
                 rate);
}

} // namespace

Mixer& mixer() {
    // It is never freed: clips of static objects access it during process exit.
    static Mixer& only = *new Mixer;
    return only;
}

void Mixer::useSpeakers() {
    close();
    _speakers = true;
    open();
}

void Mixer::useMix(std::vector<float>* mix) {
    // Closing makes the next `open` choose the device anew: loopback while a mix is set, otherwise
    // the speakers if requested. Voices playing until then are released.
    close();
    _mix = mix;
}

void Mixer::open() {
    if (_context) return;
    // A static initializer runs once, so the exit handler is registered once, however often the
    // device is reopened.
    static const bool closesAtExit = std::atexit([] { mixer().close(); }) == 0;
    static_cast<void>(closesAtExit);
    // Set before the device is opened, so that `step` tries again each frame after a failure. The
    // microphone goes first, so that its new samples are queued before the mix is rendered.
    frameHooks().stepSound = [] {
        stepMicrophone();
        mixer().step(unscaledDeltaTime());
    };
    if (!openDevice()) {
        logWarning("[Sound] no device at all; nothing will play");
        return;
    }
    alcMakeContextCurrent(_context);
    makeVoices();
    // The first opening gives 1, which a new clip's 0 can't match.
    ++_starts;
}

bool Mixer::openDevice() {
    _loopback = false;
    if (_speakers && !_mix) {
        _device = alcOpenDevice(nullptr);
        constexpr ALCint attributes[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};
        if (_device) _context = alcCreateContext(_device, attributes);
        if (_context) return true;
        if (_device) alcCloseDevice(_device);
        // Stays quiet during the retries after a loss, which would otherwise log this each time.
        if (!_lost) logInfo("[Sound] no speakers; playing silently");
    }
    _loopback = true;
    _device = alcLoopbackOpenDeviceSOFT(nullptr);
    // The format must match what `render` reads: stereo floats at `SoundMix::kRate`. Without the
    // limiter, loud passages aren't turned down in the mix.
    constexpr ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                     ALC_STEREO_SOFT,
                                     ALC_FORMAT_TYPE_SOFT,
                                     ALC_FLOAT_SOFT,
                                     ALC_FREQUENCY,
                                     SoundMix::kRate,
                                     ALC_OUTPUT_LIMITER_SOFT,
                                     ALC_FALSE,
                                     ALC_HRTF_SOFT,
                                     ALC_FALSE,
                                     0};
    if (_device) _context = alcCreateContext(_device, attributes);
    if (!_context && _device) alcCloseDevice(_device);
    if (!_context) _device = nullptr;
    return _context != nullptr;
}

void Mixer::makeVoices() {
    for (Voice& voice : _voices) {
        alGenSources(1, &voice.source);
        alSourcei(voice.source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    }
}

// Sources are freed while their context is still current, then the context, then the device.
// Released voices get number 0, so the numbers that channels still hold find nothing.
void Mixer::close() {
    if (!_context) return;
    for (Voice& voice : _voices) {
        release(voice);
        alDeleteSources(1, &voice.source);
    }
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(_context);
    alcCloseDevice(_device); // and with it the clips' buffers
    _context = nullptr;
    _device = nullptr;
    _frameRemainder = 0;
}

void Mixer::pause(bool paused) {
    // A loopback device doesn't run by itself; it advances only in `render`.
    if (!_context || _loopback) return;
    if (paused)
        alcDevicePauseSOFT(_device);
    else
        alcDeviceResumeSOFT(_device);
}

void Mixer::load(SoundClip& clip) {
    open();
    // Checked after `open`, which may raise `_starts` and so make an earlier upload invalid. The
    // old buffer name is then simply overwritten, since its buffer went with the old device.
    if (!_context || loaded(clip)) return;
    const Wave& wave = SoundAccess::wave(clip);
    alGenBuffers(1, &SoundAccess::buffer(clip));
    fill(SoundAccess::buffer(clip), wave.samples, wave.channels, wave.rate);
    SoundAccess::device(clip) = _starts;
}

void Mixer::forget(SoundClip& clip) {
    if (!_context) return;
    // Voices let go of the buffer first, because OpenAL refuses to delete one that is still
    // attached to a source.
    for (Voice& voice : _voices) {
        if (voice.number != 0 && voice.clip.id() == clip.id()) release(voice);
    }
    if (loaded(clip)) alDeleteBuffers(1, &SoundAccess::buffer(clip));
}

Mixer::Voice* Mixer::find(int number) {
    // 0 marks free voices, so a search for it would return one of them.
    if (number == 0) return nullptr;
    for (Voice& voice : _voices) {
        if (voice.number == number) return &voice;
    }
    return nullptr;
}

/// Picks a free voice, else the oldest fading one, else the oldest one-shot, else the oldest of all.
Mixer::Voice* Mixer::freeVoice() {
    const auto rank = [](const Voice& voice) {
        // False sorts before true, and a lower number is older. With 7 a clip, 9 a one-shot and 12
        // fading, 12 is taken first, then 9, then 7.
        return std::tuple(voice.number != 0, voice.fading <= 0, !voice.options.once, voice.number);
    };
    Voice& best = *std::min_element(_voices.begin(), _voices.end(),
                                    [&](const Voice& a, const Voice& b) { return rank(a) < rank(b); });
    release(best);
    return &best;
}

void Mixer::applyVolume(const Voice& voice) {
    // Muting and fading leave `options.volume` untouched, so unmuting brings back the latest
    // volume.
    alSourcef(voice.source, AL_GAIN, voice.options.muted || voice.fading > 0 ? 0 : voice.options.volume);
}

int Mixer::play(SoundClip& clip, const PlayOptions& options) {
    open();
    if (!_context) return 0;
    Voice& voice = *freeVoice();
    voice.number = ++_lastNumber;
    voice.options = options;
    voice.clip = &clip;
    voice.fading = 0;
    voice.live = SoundAccess::recording(clip);
    applyVolume(voice);
    alSourcef(voice.source, AL_PITCH, options.pitch);
    // A looping source never reports queued buffers as processed, so a live voice's pieces would
    // never be freed.
    alSourcei(voice.source, AL_LOOPING, options.looping && !voice.live);
    // A live voice gets no fixed buffer; `feedLiveVoices` queues the pieces and starts the source.
    if (voice.live) return voice.number;
    load(clip);
    alSourcei(voice.source, AL_BUFFER, static_cast<ALint>(SoundAccess::buffer(clip)));
    // A start outside the clip is ignored: 3 seconds into a clip of 2 plays from the beginning.
    if (options.start > 0 && options.start < clip.seconds())
        alSourcef(voice.source, AL_SEC_OFFSET, options.start);
    alSourcePlay(voice.source);
    return voice.number;
}

bool Mixer::playing(int number) const {
    const Voice* voice = find(number);
    // A live voice counts as playing even while its queue is empty; a fading one no longer does,
    // though its source still runs.
    return voice && voice->fading <= 0 && (voice->live || isPlaying(voice->source));
}

float Mixer::position(int number) const {
    const Voice* voice = find(number);
    ALfloat seconds = 0;
    if (voice && !voice->live) alGetSourcef(voice->source, AL_SEC_OFFSET, &seconds);
    return seconds;
}

void Mixer::setPosition(int number, float seconds) {
    const Voice* voice = find(number);
    if (voice && !voice->live && voice->clip && seconds >= 0 && seconds < voice->clip->seconds())
        alSourcef(voice->source, AL_SEC_OFFSET, seconds);
}

void Mixer::setVolume(int number, float volume) {
    Voice* voice = find(number);
    if (!voice) return;
    voice->options.volume = volume;
    applyVolume(*voice);
}

void Mixer::setPitch(int number, float pitch) {
    Voice* voice = find(number);
    if (!voice) return;
    voice->options.pitch = pitch;
    alSourcef(voice->source, AL_PITCH, pitch);
}

void Mixer::setLooping(int number, bool looping) {
    Voice* voice = find(number);
    if (!voice) return;
    voice->options.looping = looping;
    if (!voice->live) alSourcei(voice->source, AL_LOOPING, looping);
}

void Mixer::mute(int owner, bool muted) {
    for (Voice& voice : _voices) {
        // Released voices keep their old options, so the owner alone would also match free ones.
        if (voice.number == 0 || voice.options.owner != owner) continue;
        voice.options.muted = muted;
        applyVolume(voice);
    }
}

void Mixer::fadeOut(Voice& voice) {
    // Otherwise a repeated stop would restart the fade and hold the voice longer.
    if (voice.fading > 0) return;
    voice.fading = kFade;
    applyVolume(voice);
}

void Mixer::stop(int number) {
    if (Voice* voice = find(number)) fadeOut(*voice);
}

void Mixer::stopAll(int owner) {
    for (Voice& voice : _voices) {
        if (voice.number != 0 && voice.options.owner == owner) fadeOut(voice);
    }
}

void Mixer::release(Voice& voice) {
    if (voice.number == 0) return;
    alSourceStop(voice.source);
    // Stopping marks all queued pieces as processed, so this frees every one. It has to come
    // before the queue is detached, or their names would be lost.
    if (voice.live) dropPlayedBuffers(voice.source);
    alSourcei(voice.source, AL_BUFFER, 0);
    voice.number = 0;
    voice.clip = nullptr;
}

void Mixer::feedLiveVoices(const SoundClip& clip, std::span<const std::int16_t> captured) {
    if (captured.empty()) return;
    for (Voice& voice : _voices) {
        if (voice.number == 0 || !voice.live || voice.clip.id() != clip.id()) continue;
        // Played pieces still count as queued, so they go before the limit is checked.
        dropPlayedBuffers(voice.source);
        // The microphone and speaker clocks drift, so late samples are dropped.
        if (waiting(voice.source, AL_BUFFERS_QUEUED) >= kMaxQueuedBuffers) continue;
        ALuint piece = 0;
        alGenBuffers(1, &piece);
        fill(piece, captured, 1, clip.rate());
        alSourceQueueBuffers(voice.source, 1, &piece);
        // Playback waits for a second piece, which bridges the time until the next one arrives.
        if (!isPlaying(voice.source) && waiting(voice.source, AL_BUFFERS_QUEUED) > 1)
            alSourcePlay(voice.source);
    }
}

void Mixer::step(float seconds) {
    open();
    if (!_context) return;
    // Rendering comes first, so that sources ending within this step are released below at once.
    if (_loopback) render(seconds);
    for (Voice& voice : _voices) {
        if (voice.number == 0) continue;
        if (voice.fading > 0) {
            // With steps of 0.02 seconds, a fade of 0.05 goes to 0.03, 0.01 and below zero, so the
            // third step releases the voice.
            voice.fading -= seconds;
            if (voice.fading <= 0) release(voice);
        } else if (!voice.live && !isPlaying(voice.source)) {
            release(voice);
        }
    }
    if (!_speakers || _mix) return;
    // On the silent fallback `_lost` keeps its value: after a loss the retries go on, but without
    // speakers from the start none begin.
    if (!_loopback) {
        ALCint connected = ALC_TRUE;
        alcGetIntegerv(_device, ALC_CONNECTED, 1, &connected);
        _lost = connected == ALC_FALSE;
    }
    // Also runs down while all is well, so a loss long after the last try is handled at once.
    _nextTry -= seconds;
    if (_lost && _nextTry <= 0) replaceLostDevice();
}

/// A lost device never comes back. Music resumes at its position; one-shots are dropped.
void Mixer::replaceLostDevice() {
    constexpr float kPause = 5;
    _nextTry = kPause;
    // Voices and positions are saved before `close`, which releases the voices and deletes the
    // sources the positions are read from. The copies also keep the clips referenced.
    const std::array<Voice, 64> before = _voices;
    std::array<float, 64> positions{};
    for (std::size_t i = 0; i < before.size(); ++i) positions[i] = position(before[i].number);
    close();
    open();
    if (!_context) return;
    for (std::size_t i = 0; i < before.size(); ++i) {
        const Voice& old = before[i];
        if (old.number == 0 || !old.options.looping || old.fading > 0 || !old.clip) continue;
        PlayOptions options = old.options;
        options.start = positions[i];
        Voice* voice = find(play(*old.clip, options));
        // The old number is put back so that the channel's `_voice` still finds its music.
        if (voice) voice->number = old.number;
    }
}

void Mixer::render(float seconds) {
    // Carries the fraction over: steps of 1/64 second are 689.0625 frames, so 689 are rendered
    // each time and every sixteenth step renders 690.
    _frameRemainder += static_cast<double>(clampLow(seconds, 0.0f, kMaxStep)) * SoundMix::kRate;
    const auto frames = static_cast<ALCsizei>(_frameRemainder);
    _frameRemainder -= frames;
    if (frames == 0) return;
    _rendered.resize(static_cast<std::size_t>(frames) * 2);
    alcRenderSamplesSOFT(_device, _rendered.data(), frames);
    // Without a mix the result is thrown away, but rendering has still moved the voices on.
    if (_mix) _mix->insert(_mix->end(), _rendered.begin(), _rendered.end());
}

} // namespace eng::detail
