/*
 * Keeps the voice state the battle HUD shows, on one shared instance. The mode setters and the
 * talk button decide whether the player is transmitting, and start or stop the recording to match.
 * The per-frame step then mixes the measured microphone level with synthetic waves, or runs timed
 * teammate callouts, and writes the result to the public level and label. Own speech comes before
 * callouts, and callouts need teammates and an enabled speaker.
 */
#include "audio/voice_chat_controller.h"

#include "engine/clock.h"

#include <cmath>

namespace lumivex {
namespace {

eng::Ref<LumivexVoiceChatController> instance;

constexpr std::array<std::string_view, 4> SquadCallouts{
    "HộVệThép: Tập trung giữ cánh trái!",
    "SátThủĐêm: Đang vòng hậu tuyến địch!",
    "BácHọcNỏĐộc: Có hồi máu ở giữa map!",
    "XạThủSóngÂm: Phủ hỏa lực yểm trợ anh em!",
};

// Swings between 0 and 1, because the sine's sign is dropped; it follows the real clock, not the
// step's dt.
float Wave(double rate) { return static_cast<float>(std::abs(std::sin(rate * eng::realSeconds()))); }

} // namespace

eng::Ref<eng::Object> LumivexVoiceChatController::Home;

LumivexVoiceChatController* LumivexVoiceChatController::Instance() { return instance; }

LumivexVoiceChatController* LumivexVoiceChatController::EnsureInstance() {
    if (!instance) instance = eng::findComponent<LumivexVoiceChatController>(true);
    if (!instance) {
        const eng::Ref<eng::Object> home = Home ? Home : eng::Object::create("LumivexVoiceChat");
        instance = home->add<LumivexVoiceChatController>();
    }
    return instance;
}

void LumivexVoiceChatController::wake() {
    // A second component removes itself and leaves the first one registered.
    if (instance && instance != this)
        eng::destroy(this);
    else
        instance = this;
}

void LumivexVoiceChatController::SetMicMode(int mode) {
    if (mode <= 0) {
        MicMode = 0;
        StopMicrophoneCapture();
        return;
    }
    // Positive values other than 1 end up as 2, so a mode of 7 means "while held".
    MicMode = mode == 1 ? 1 : 2;
    if (IsTransmitting())
        StartMicrophone();
    else
        StopMicrophone();
}

int LumivexVoiceChatController::ToggleMicModeTap() {
    // A tap in mode 2 also switches off; tapping never leads to mode 2.
    SetMicMode(MicMode == 0 ? 1 : 0);
    return MicMode;
}

void LumivexVoiceChatController::SetPttPressed(bool pressed) {
    IsPttHeld = pressed;
    // Pressing the button while the microphone is off selects mode 2, which stays selected after
    // release.
    if (MicMode == 0 && pressed) MicMode = 2;
    // In mode 1 a release changes nothing: transmission goes on, and StartMicrophone returns early
    // while the device is recording.
    if (IsTransmitting())
        StartMicrophone();
    else if (MicMode == 2)
        StopMicrophone();
}

void LumivexVoiceChatController::ToggleSpeaker() {
    SpeakerEnabled = !SpeakerEnabled;
    if (SpeakerEnabled) return;
    _teammateActiveRemaining = 0;
    if (_loopbackSource) _loopbackSource->stop();
}

void LumivexVoiceChatController::SetLoopbackTest(bool enabled) {
    LoopbackTestEnabled = enabled;
    if (enabled) {
        if (MicMode == 0) MicMode = 1;
        StartMicrophone();
    } else if (_loopbackSource) {
        _loopbackSource->stop();
    }
}

void LumivexVoiceChatController::StartMicrophone() {
    constexpr float kSeconds = 2;
    constexpr int kRate = 16'000;
    // Permission is requested at most once per component, however often recording starts.
    if (!_authRequested) {
        _authRequested = true;
        if (!eng::microphone::permitted()) eng::microphone::askPermission();
    }
    const std::vector<std::string> devices = eng::microphone::devices();
    if (devices.empty() || (!_activeMicDevice.empty() && eng::microphone::recording(_activeMicDevice)))
        return;
    _micClip = eng::microphone::start(devices.front(), kSeconds, kRate);
    // The name is set only along with a clip. After a failed start it stays empty, so the next
    // call tries again.
    _activeMicDevice = _micClip ? devices.front() : std::string();
    if (!LoopbackTestEnabled || !_micClip) return;
    if (!_loopbackSource) {
        _loopbackSource = object().add<eng::SoundChannel>();
        _loopbackSource->setLooping(true);
    }
    _loopbackSource->setClip(_micClip);
    _loopbackSource->setVolume(VoiceVolume * 0.7f);
    if (!_loopbackSource->playing()) _loopbackSource->play();
}

void LumivexVoiceChatController::StopMicrophone() {
    if (!_activeMicDevice.empty()) eng::microphone::stop(_activeMicDevice);
    _activeMicDevice.clear();
    _micClip = nullptr;
    if (_loopbackSource) _loopbackSource->stop();
}

// Leaves MicMode as it is; SetMicMode sets it to 0 itself before calling this.
void LumivexVoiceChatController::StopMicrophoneCapture() {
    IsPttHeld = false;
    LoopbackTestEnabled = false;
    CurrentVoiceLevel = 0;
    ActiveSpeakerLabel.clear();
    _teammateActiveRemaining = 0;
    StopMicrophone();
}

float LumivexVoiceChatController::MicrophoneLevel() {
    if (!_micClip || _activeMicDevice.empty() || !eng::microphone::recording(_activeMicDevice)) return 0;
    // Takes the newest 256 samples. The clip is a ring, so at position 100 the start is -156,
    // which wraps to 31,844 in a clip of 32,000 frames.
    int start = eng::microphone::position(_activeMicDevice) - static_cast<int>(_sampleBuf.size());
    if (start < 0) start += _micClip->frames();
    if (!_micClip->read(start, _sampleBuf)) return 0;
    float sum = 0;
    for (const float sample : _sampleBuf) sum += sample * sample;
    // Root mean square with gain: an RMS of 0.1 gives 0.65 at sensitivity 1. It can exceed 1, so
    // the caller clamps it.
    return std::sqrt(sum / static_cast<float>(_sampleBuf.size())) * 6.5f * MicSensitivity;
}

void LumivexVoiceChatController::Approach(float target, float fraction) {
    // Clamping the fraction prevents overshoot: 12 * dt with a dt of 0.1 would be 1.2, but the
    // level just lands on the target.
    CurrentVoiceLevel += (target - CurrentVoiceLevel) * eng::clamp01(fraction);
}

void LumivexVoiceChatController::StepVoiceSimulation(float dt, bool hasTeammates) {
    if (dt <= 0) dt = 0.02f;
    if (IsTransmitting()) {
        const float cosine = static_cast<float>(std::abs(std::cos(11.2 * eng::realSeconds())));
        // Lies between 0.28 and 0.78, so the meter moves even when the microphone yields 0.
        const float simulatedLevel = 0.28f + 0.34f * Wave(6.4) + 0.16f * cosine;
        Approach(eng::clamp01(std::max(MicrophoneLevel(), simulatedLevel)), 12 * dt);
        ActiveSpeakerLabel = IsPttHeld ? "Bạn (Giữ nói...)" : "Bạn (Mic Đội)";
    } else if (hasTeammates && SpeakerEnabled) {
        StepSquadCallouts(dt);
    } else {
        Approach(0, 10 * dt);
        // The label stays until the level has faded below 0.04, so the two vanish together.
        if (CurrentVoiceLevel < 0.04f) ActiveSpeakerLabel.clear();
    }
}

void LumivexVoiceChatController::StepSquadCallouts(float dt) {
    constexpr float kCalloutInterval = 9.5f, kCalloutSeconds = 2.4f;
    // The interval timer rests during a callout, so starts are about 2.4 + 9.5 = 11.9 seconds
    // apart. The first comes after 4.5 seconds.
    if (_teammateActiveRemaining > 0) {
        _teammateActiveRemaining -= dt;
        ActiveSpeakerLabel = _teammateName;
        Approach(0.3f + 0.45f * Wave(8.1), 10 * dt);
        return;
    }
    _teammateTalkTimer -= dt;
    if (_teammateTalkTimer > 0) {
        Approach(0, 8 * dt);
        if (CurrentVoiceLevel < 0.05f) ActiveSpeakerLabel.clear();
        return;
    }
    _teammateTalkTimer = kCalloutInterval;
    _teammateActiveRemaining = kCalloutSeconds;
    // The remainder walks through the four lines in order and then begins again.
    _teammateName = SquadCallouts[static_cast<std::size_t>(_calloutIdx++) % SquadCallouts.size()];
    ActiveSpeakerLabel = _teammateName;
}

} // namespace lumivex
