/*
 * Lets audio tests measure what the game plays. Record writes sine tones of a known level in place
 * of the recordings, Run advances the game by fixed frames, and Loudness compares the peak of the
 * captured mix with that level. Tones have to be recorded before the first call of Sound, which
 * creates the synthesizer if there is none.
 */
#pragma once

#include "audio/cue_keys.h"
#include "audio/sound_synthesizer.h"
#include "engine/clock.h"
#include "engine/space.h"
#include "settings/player_settings.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/sound_probe.h"

#include <gtest/gtest.h>

#include <cmath>

/// The game's audio with a plain tone for every recording, captured in an offline mix.
class AudioTest : public ::testing::Test {
protected:
    static constexpr float kLevel = 0.8f, kFrame = 0.01f;

    AudioTest() {
        eng::clocks::fixFrameTime(kFrame);
        lumivex::LumivexSettings::Instance().SfxVolume = 1;
        lumivex::LumivexSettings::Instance().BgmVolume = 1;
    }
    ~AudioTest() override {
        // The scene goes first, while the folders and the mix, destroyed after this body, still
        // exist.
        eng::clearScene();
        eng::clocks::fixFrameTime(0);
    }

    // Recording a key again writes to the same path, so a test can replace one cue's length after
    // RecordAllCues.
    void Record(std::string_view key, float seconds = 1, float hertz = 400) const {
        constexpr int kRate = 22'050;
        std::vector<float> samples(static_cast<std::size_t>(seconds * kRate));
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = kLevel * std::sin(2 * eng::kPi * hertz * static_cast<float>(i) / kRate);
        folders.Package("resources/Audio/" + std::string(key) + ".wav",
                        eng::encodeWav(eng::makeWave(samples, 1, kRate)));
    }
    void RecordAllCues() const {
        for (const auto key : lumivex::kUiCues) Record(key);
        for (const auto key : lumivex::kBattleCues) Record(key);
    }
    lumivex::MobileSoundSynthesizer& Sound() {
        auto* sound = lumivex::MobileSoundSynthesizer::Instance();
        return sound ? *sound : *eng::Object::create("root")->add<lumivex::MobileSoundSynthesizer>();
    }
    /// In creation order: effects, music, ambience, reload, swap, timed skill, countdown.
    enum { kEffects, kMusic, kAmbience, kReload, kSwap, kTimedSkill, kCountdown };
    eng::SoundChannel& Channel(int which) {
        return *Sound().object().getAll<eng::SoundChannel>()[static_cast<std::size_t>(which)];
    }
    static void Run(float seconds) {
        // Rounding keeps float error from dropping a frame: 0.05 seconds are 5 frames of 0.01.
        for (int frames = eng::roundEven(seconds / kFrame); frames > 0; --frames) eng::runFrame();
    }
    /// How loud the next moment is, as a fraction of the recordings' level.
    float Loudness(float seconds = 0.05f) {
        // Clearing drops what was heard earlier, but sounds still playing count. Measuring also
        // moves time on by the given seconds. Tones that overlap add up, so the result can exceed
        // 1.
        mix.clear();
        Run(seconds);
        return peak(mix, 0, 10) / kLevel;
    }

    GameFolders folders;
    PreferencesInMemory preferences;
    eng::SoundMix mix;
};
