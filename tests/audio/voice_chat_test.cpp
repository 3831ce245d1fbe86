/*
 * Drives the voice chat controller by hand with a test microphone and a frame time of 0.1 s.
 * Setting a mode or pressing the talk button starts and stops recording; each simulation step then
 * updates the level meter, the speaker label and the loopback sound. The tests feed the microphone
 * before a step, because the step is what picks the samples up.
 */
#include "audio/voice_chat_controller.h"
#include "engine/clock.h"

#include <gtest/gtest.h>

namespace {

using lumivex::LumivexVoiceChatController;

class VoiceChat : public ::testing::Test {
protected:
    // Members are built before this body runs, so the controller already exists when the test
    // microphone is set up. No test may count on a device having been there at its creation.
    VoiceChat() {
        eng::clocks::fixFrameTime(0.1f);
        eng::microphone::setTestDevice();
    }
    // The scene is cleared while the mix still exists, and the global clock and microphone are put
    // back for the tests that follow.
    ~VoiceChat() override {
        eng::clearScene();
        eng::microphone::setTestDevice(false);
        eng::clocks::fixFrameTime(0);
    }
    void Step(float seconds, bool inBattle = true) {
        // Rounding matters: a quotient just below a whole number would lose a step if it were cut
        // off.
        for (int i = eng::roundEven(seconds / 0.1f); i > 0; --i) {
            eng::runFrame();
            voice.StepVoiceSimulation(0.1f, inBattle);
        }
    }
    static bool Recording() { return eng::microphone::recording("Test"); }
    eng::SoundMix mix;
    LumivexVoiceChatController& voice = *LumivexVoiceChatController::EnsureInstance();
};

TEST_F(VoiceChat, ModesAndButtons) {
    // Modes are limited to 0 to 2: 5 becomes 2 and -3 becomes 0. Mode 0 is off, 1 is open, and 2
    // records only while the button is held.
    voice.SetMicMode(5);
    EXPECT_EQ(voice.MicMode, 2);
    EXPECT_FALSE(Recording());
    voice.SetPttPressed(true);
    EXPECT_TRUE(Recording());
    voice.SetPttPressed(false);
    EXPECT_FALSE(Recording());
    EXPECT_EQ(voice.ToggleMicModeTap(), 0); // off, not open
    // Pressing the button while the microphone is off switches to mode 2 at once, so talking needs
    // no other step first.
    voice.SetPttPressed(true);
    EXPECT_EQ(voice.MicMode, 2);
    EXPECT_TRUE(Recording());
    // Switching off also lets go of the button; otherwise it would still count as held.
    voice.SetMicMode(-3);
    EXPECT_EQ(voice.MicMode, 0);
    EXPECT_FALSE(voice.IsPttHeld || Recording());
    EXPECT_EQ(voice.ToggleMicModeTap(), 1);
    EXPECT_TRUE(Recording());
    // This ends the recording but leaves the chosen mode alone.
    voice.StopMicrophoneCapture();
    EXPECT_EQ(voice.MicMode, 1);
    EXPECT_FALSE(Recording());
    voice.SetMicMode(1);
    eng::destroy(&voice);
    // The reference is dead after this frame, so only static calls follow.
    eng::runFrame();
    EXPECT_FALSE(Recording());
    EXPECT_FALSE(LumivexVoiceChatController::Instance());
}

TEST_F(VoiceChat, MeterFollowsALoudVoice) {
    voice.SetMicMode(1);
    // Nothing is fed here, and the open microphone still shows a moving level between the two
    // limits.
    for (int i = 0; i < 30; ++i) {
        Step(0.1f);
        EXPECT_TRUE(voice.CurrentVoiceLevel > 0.27f && voice.CurrentVoiceLevel < 0.79f)
            << voice.CurrentVoiceLevel;
    }
    EXPECT_EQ(voice.ActiveSpeakerLabel, "Bạn (Mic Đội)");
    const std::vector<float> loud(1600, 0.5f);
    for (int i = 0; i < 25; ++i) { // more than the ring holds
        eng::microphone::feedTest(loud);
        Step(0.1f);
        EXPECT_EQ(voice.CurrentVoiceLevel, 1);
    }
    voice.SetMicMode(0);
    Step(1, false);
    EXPECT_LT(voice.CurrentVoiceLevel, 0.04f);
    EXPECT_EQ(voice.ActiveSpeakerLabel, "");
}

TEST_F(VoiceChat, LoopbackPlaysTheMicrophone) {
    voice.SetLoopbackTest(true);
    EXPECT_EQ(voice.MicMode, 1);
    for (int i = 0; i < 5; ++i) {
        eng::microphone::feedTest(std::vector<float>(1600, 0.5f));
        Step(0.1f);
    }
    // Resampling overshoots where the sound begins, so the steady level counts.
    std::vector<float> heard(mix.samples().begin(), mix.samples().end());
    // The value at three quarters of the sorted samples: a quarter are as loud or louder, which
    // leaves the overshooting peaks above it. The expected level is 0.5 * 0.85 * 0.7, about 0.3.
    const auto steady = heard.begin() + static_cast<std::ptrdiff_t>(heard.size() * 3 / 4);
    std::nth_element(heard.begin(), steady, heard.end());
    EXPECT_NEAR(*steady, 0.5f * 0.85f * 0.7f, 0.01f);
    voice.SetLoopbackTest(false);
    // One step lets the end of the sound through; the mix is then emptied so that only what
    // follows is measured.
    Step(0.1f);
    mix.clear();
    Step(0.1f);
    EXPECT_LT(*std::max_element(mix.samples().begin(), mix.samples().end()), 1e-3f);
}

TEST_F(VoiceChat, SquadCallsInTurn) {
    std::vector<std::pair<float, std::string>> calls;
    std::string shown;
    // 560 steps are 56 s. The first call comes at 4.5 s, and with gaps of 11.9 s the fifth comes
    // near 52.1 s, where the four lines start over.
    for (int i = 1; i <= 560; ++i) {
        voice.StepVoiceSimulation(0.1f, true);
        if (voice.ActiveSpeakerLabel != shown && !voice.ActiveSpeakerLabel.empty())
            calls.emplace_back(static_cast<float>(i) / 10, voice.ActiveSpeakerLabel);
        shown = voice.ActiveSpeakerLabel;
    }
    ASSERT_EQ(calls.size(), 5u);
    EXPECT_EQ(calls[0].second, "HộVệThép: Tập trung giữ cánh trái!");
    EXPECT_EQ(calls[4].second, calls[0].second);
    EXPECT_NEAR(calls[0].first, 4.5f, 0.11f);
    EXPECT_NEAR(calls[2].first - calls[1].first, 11.9f, 0.21f);

    voice.StepVoiceSimulation(0.1f, true);
    voice.ToggleSpeaker();
    for (int i = 0; i < 300; ++i) {
        voice.StepVoiceSimulation(0, true); // counts as 0.02 s
        // Thirty steps of 0.02 s give a line that is still shown 0.6 s to disappear.
        EXPECT_TRUE(i < 30 || voice.ActiveSpeakerLabel.empty());
    }
}

} // namespace
