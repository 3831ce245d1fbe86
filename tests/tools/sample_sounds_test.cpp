/*
 * Builds the sample sounds into a fresh package, decodes the WAV entries back and measures them.
 * The cue tests look at presence, length, word count and relative loudness, while the music test
 * looks at duration and the jump at the loop point. Lookups share one helper that turns a key into
 * a package path.
 */
#include "audio/countdown_voice.h"
#include "audio/cue_keys.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/sounds/strokes.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// The key wpn_smg is looked up as Audio/wpn_smg.wav. A missing entry gives a default Wave, so the
// end iterator is not dereferenced.
eng::Wave Sound(const sample::Package& package, std::string_view key) {
    const auto found = package.Resources().find("Audio/" + std::string(key) + ".wav");
    return found != package.Resources().end() ? eng::decodeWav(found->second) : eng::Wave{};
}

TEST(SampleSounds, EveryCueIsThere) {
    sample::Package package;
    sample::MakeCues(package);
    for (const auto& keys : {std::span<const std::string_view>(lumivex::kUiCues),
                             std::span<const std::string_view>(lumivex::kBattleCues)}) {
        for (const auto key : keys) EXPECT_GT(Sound(package, key).frames(), 1000) << key;
    }
    // With the keys found above, an equal count also rules out extra entries, provided no key is
    // listed twice.
    EXPECT_EQ(package.Resources().size(), std::size(lumivex::kUiCues) + std::size(lumivex::kBattleCues));

    const auto voice = eng::SoundClip::create("voice", Sound(package, "sfx_match_start"));
    std::vector<float> samples(static_cast<std::size_t>(voice->frames()));
    voice->read(0, samples);
    EXPECT_EQ(lumivex::FindWords(samples, 1, voice->rate()).size(), 4u);
}

TEST(SampleSounds, NoSkillDrownsTheShots) {
    sample::Package package;
    sample::MakeCues(package);
    const auto loudness = [&](std::string_view key) {
        const auto clip = eng::SoundClip::create(key, Sound(package, key));
        std::vector<float> samples(static_cast<std::size_t>(clip->frames()));
        clip->read(0, samples);
        return sample::LoudnessOf(samples);
    };
    const float shot = loudness("wpn_smg");
    // Dividing by the reference makes the limits relative: if wpn_smg measured 0.2, these could
    // lie between 0.14 and 0.26, and the hums below would have to stay under 0.08.
    for (const auto* hit : {"wpn_mg", "wpn_shotgun", "wpn_sniper", "sfx_hit_body", "sfx_hit_crit"})
        EXPECT_NEAR(loudness(hit) / shot, 1, 0.3f) << hit;
    for (const auto* hum : {"sk_shield", "sk_energy_pulse1", "sfx_glide"})
        EXPECT_LT(loudness(hum), shot / 2.5f) << hum;
}

TEST(SampleSounds, MusicLoopsWithoutAClick) {
    sample::Package package;
    sample::MakeMusic(package);
    for (const auto key :
         {"bgm_login", "bgm_charselect", "bgm_lobby", "bgm_room", "bgm_battle", "bgm_battle2"}) {
        const eng::Wave wave = Sound(package, key);
        const float seconds = static_cast<float>(wave.frames()) / static_cast<float>(wave.rate);
        EXPECT_TRUE(seconds >= 16 && seconds <= 32) << key << " " << seconds;
        // The step across the loop point is no larger than the others.
        int largest = 0;
        for (std::size_t i = 1; i < wave.samples.size(); ++i)
            largest = std::max(largest, std::abs(wave.samples[i] - wave.samples[i - 1]));
        // The division is on integers and the limit is strict: a largest step of 401 allows a jump
        // of up to 199, and pure silence fails.
        EXPECT_LT(std::abs(wave.samples.front() - wave.samples.back()), largest / 2) << key;
    }
}

} // namespace
