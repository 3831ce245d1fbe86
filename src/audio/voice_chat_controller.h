#pragma once

#include "engine/object.h"
#include "engine/sound.h"

#include <array>
#include <string>

namespace lumivex {

/// Team voice state for the battle HUD: microphone mode and level, and squad callouts. Nothing is
/// transmitted; the microphone is only played back locally, as a test.
class LumivexVoiceChatController final : public eng::Component {
public:
    /// Null if there is no instance.
    static LumivexVoiceChatController* Instance();
    /// Creates the instance if needed: on `Home` if set, otherwise on its own object.
    static LumivexVoiceChatController* EnsureInstance();
    /// The battle sets this to its own object.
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
    /// Returns the new mode.
    int ToggleMicModeTap();
    void SetPttPressed(bool pressed);
    void ToggleSpeaker();
    void SetLoopbackTest(bool enabled);
    void StopMicrophoneCapture();
    /// Call once per battle frame. Teammates call out now and then.
    void StepVoiceSimulation(float dt, bool hasTeammates);

    void wake() override;
    void becameDisabled() override { StopMicrophoneCapture(); }
    void destroyedNow() override { StopMicrophoneCapture(); }

private:
    void StartMicrophone();
    void StopMicrophone();
    float MicrophoneLevel();
    void StepSquadCallouts(float dt);
    void Approach(float target, float fraction);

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
