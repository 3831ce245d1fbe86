/*
 * Holds one recording in `current` and writes its samples into the clip's own sample vector, used
 * as a ring. They come from an OpenAL capture device, read by `stepMicrophone`, or from
 * `feedTest`. Both ways lead through `Recording::add`, which also hands the samples to the voices
 * playing the clip. `start` ends the previous recording first, whichever device it used.
 */
#include "engine/sound/mixer.h"

#include "engine/display.h"
#include "engine/log.h"

#include <cstring>

namespace eng {
namespace {

constexpr const char* kTest = "Test";

/// The single active recording.
struct Recording {
    std::string device;
    ALCdevice* from = nullptr; ///< null for the test source
    Ref<SoundClip> clip;
    int position = 0;
    bool paused = false;

    void add(std::span<const std::int16_t> captured) {
        SoundClip* into = clip;
        if (!into) return;
        std::vector<std::int16_t>& ring = SoundAccess::wave(*into).samples;
        // The clip is mono, so a sample is a frame. With 100 frames and `position` 98, four
        // samples land in 98, 99, 0 and 1, and `position` becomes 2.
        for (const std::int16_t sample : captured) {
            ring[static_cast<std::size_t>(position)] = sample;
            position = (position + 1) % into->frames();
        }
        detail::mixer().feedLiveVoices(*into, captured);
    }
};
Recording current;
bool testDevicePresent = false;

void end() {
    if (current.from) {
        alcCaptureStop(current.from);
        alcCaptureCloseDevice(current.from);
    }
    // The clip keeps what was recorded; without the flag, a later `play` treats it as an ordinary
    // clip.
    if (SoundClip* clip = current.clip) SoundAccess::recording(*clip) = false;
    current = {};
}

} // namespace

void detail::stepMicrophone() {
    if (!current.from) return;
    ALCint count = 0;
    alcGetIntegerv(current.from, ALC_CAPTURE_SAMPLES, 1, &count);
    if (count <= 0) return;
    std::vector<std::int16_t> captured(static_cast<std::size_t>(count));
    alcCaptureSamples(current.from, captured.data(), count);
    current.add(captured);
}

void detail::pauseMicrophone(bool paused) {
    current.paused = paused;
    // Pausing leaves the device open and `position` unchanged, so the ring continues where it
    // stopped.
    if (current.from) paused ? alcCaptureStop(current.from) : alcCaptureStart(current.from);
}

std::vector<std::string> microphone::devices() {
    if (testDevicePresent) return {kTest};
    if (headless()) return {};
    std::vector<std::string> names;
    const auto add = [&](const char* name) {
        if (name && *name && std::find(names.begin(), names.end(), name) == names.end())
            names.emplace_back(name);
    };
    add(alcGetString(nullptr, ALC_CAPTURE_DEFAULT_DEVICE_SPECIFIER));
    const char* list = alcGetString(nullptr, ALC_CAPTURE_DEVICE_SPECIFIER);
    // The names lie one after another, each ended by a zero, with an empty name at the end. `add`
    // skips the default device when it turns up here again.
    for (; list && *list; list += std::strlen(list) + 1) add(list);
    return names;
}

/// Desktop platforms need no permission.
bool microphone::permitted() { return true; }
void microphone::askPermission() {}

Ref<SoundClip> microphone::start(const std::string& device, float seconds, int rate) {
    end();
    const int frames = roundEven(seconds * static_cast<float>(rate));
    if (frames <= 0) return nullptr;
    const bool test = testDevicePresent && device == kTest;
    // The last argument is the capture buffer's size in frames; `rate` frames hold one second
    // between two steps.
    ALCdevice* from =
        test ? nullptr
             : alcCaptureOpenDevice(device.c_str(), static_cast<ALCuint>(rate), AL_FORMAT_MONO16, rate);
    if (!test && !from) {
        logInfo("[Sound] the microphone \"{}\" doesn't open", device);
        return nullptr;
    }
    Wave silence{1, rate, std::vector<std::int16_t>(static_cast<std::size_t>(frames))};
    current = {device, from, SoundClip::create("Microphone", std::move(silence)), 0};
    // Must be set before a channel plays the clip, because `Mixer::play` reads it to choose
    // between a live voice and an uploaded buffer.
    SoundAccess::recording(*current.clip) = true;
    if (from) alcCaptureStart(from);
    return current.clip;
}

bool microphone::recording(const std::string& device) { return current.clip && current.device == device; }
int microphone::position(const std::string& device) { return recording(device) ? current.position : 0; }
void microphone::stop(const std::string& device) {
    if (recording(device)) end();
}

void microphone::setTestDevice(bool present) {
    testDevicePresent = present;
    if (!present) stop(kTest);
}

void microphone::feedTest(std::span<const float> samples) {
    if (recording(kTest) && !current.paused) current.add(makeWave(samples, 1, current.clip->rate()).samples);
}

} // namespace eng
