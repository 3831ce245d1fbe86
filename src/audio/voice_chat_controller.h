#pragma once

#include "engine/object.h"
#include "engine/sound.h"

#include <array>
#include <string>

namespace lumivex {

/// The team's voice as the battle shows it: the microphone's mode and level, and calls from the squad.
/// Nothing is sent; the microphone is heard by its owner alone, as a test.
class LumivexVoiceChatController final : public eng::Component {
public:
    /// None while there isn't any.
    static LumivexVoiceChatController* Instance();
    /// Made where it is missing: on `Home`, else on an object of its own.
    static LumivexVoiceChatController* EnsureInstance();
    /// The battle puts its own object here.
    static eng::Ref<eng::Object> Home;

    int MicMode = 0; ///< 0 off, 1 open, 2 while the button is held
    bool SpeakerEnabled = true;
    bool LoopbackTestEnabled = false;
    float MicSensitivity = 1, VoiceVolume = 0.85f;
    bool IsPttHeld = false;
    float CurrentVoiceLevel = 0;
    std::string ActiveSpeakerLabel;

    bool IsTransmitting() const { return MicMode == 1 || (MicMode == 2 && IsPttHeld); }
    void SetMicMode(int mode);
    /// Gives the new mode.
    int ToggleMicModeTap();
    void SetPttPressed(bool pressed);
    void ToggleSpeaker();
    void SetLoopbackTest(bool enabled);
    void StopMicrophoneCapture();
    /// Once in each of the battle's frames.
    void StepVoiceSimulation(float dt, bool inBattle);

    void wake() override;
    void becameDisabled() override { StopMicrophoneCapture(); }
    void destroyedNow() override { StopMicrophoneCapture(); }

private:
    void StartMicrophone();
    void StopMicrophone();
    float MicrophoneLevel();
    void StepSquadCallouts(float dt);
    void Approach(float target, float share);

    std::string _activeMicDevice;
    eng::Ref<eng::SoundClip> _micClip;
    eng::Ref<eng::SoundChannel> _loopbackSource;
    std::array<float, 256> _sampleBuf{};
    bool _authRequested = false;
    float _teammateTalkTimer = 4.5f, _teammateActiveRemaining = 0;
    std::string _teammateName;
    int _calloutIdx = 0;
};

} // namespace lumivex
