/*
 * Checks generated clips sample by sample, without playing them, at the fixed rate of 22,050 a
 * second. Ambience and bow sounds are tested for length, repeatability and loudness within time
 * windows. The countdown tests build artificial speech, pass it through FindWords and
 * CountdownSegments, and then through CountdownVoice, which cuts one clip for each of "3", "2",
 * "1" and "GO".
 */
#include "audio/countdown_voice.h"
#include "audio/procedural_clips.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

using namespace lumivex;

constexpr int kRate = 22'050;

// Both ends are left out: for 0.18 to 0.2 s it reads samples 3970 to 4409, so a sound that begins
// exactly at the end doesn't count. The end must lie within the clip, as the index isn't checked.
float Peak(const std::vector<float>& samples, float from, float to) {
    float highest = 0;
    for (auto i = static_cast<std::size_t>(from * kRate) + 1; i < static_cast<std::size_t>(to * kRate); ++i)
        highest = std::max(highest, std::abs(samples[i]));
    return highest;
}

TEST(AmbientLoop, AlwaysTheSameForItsMode) {
    for (const std::string_view mode : {"park", "lobby", "battle_night", "battle_boss"}) {
        const auto samples = AmbientLoopSamples(mode);
        ASSERT_EQ(samples.size(), 88'200u);
        EXPECT_EQ(samples, AmbientLoopSamples(mode));
        // Sample 85,995 lies at 3.9 s, a tenth of a second before the end of the four-second loop,
        // and must equal the first one exactly.
        EXPECT_EQ(samples[0], samples[85'995]);
        EXPECT_GT(Peak(samples, 0, 4), 0.03f) << mode;
        EXPECT_LE(Peak(samples, 0, 4), 0.35f);
    }
    EXPECT_NE(AmbientLoopSamples("park"), AmbientLoopSamples("beach"));
}

TEST(BowString, IsSilentWhileTheBowIsRaisedAndHeld) {
    for (const bool isCrossbow : {false, true}) {
        const auto clip = BuildBowStringFoley(isCrossbow, true);
        // 20,286 frames are 0.92 s; without the draw, further down, 7,938 frames are 0.36 s.
        ASSERT_EQ(clip->frames(), 20'286);
        std::vector<float> samples(20'286);
        clip->read(0, samples);
        EXPECT_LT(Peak(samples, 0.18f, 0.2f), 1e-4f);
        // This window stops just short of 0.73 s, where the next loud part starts.
        EXPECT_LT(Peak(samples, 0.721f, 0.729f), 1e-4f);
        for (const float loud : {0.0f, 0.4f, 0.73f}) EXPECT_GT(Peak(samples, loud, loud + 0.1f), 0.1f);
        EXPECT_EQ(BuildBowStringFoley(isCrossbow, false)->frames(), 7'938);
    }
}

/// Words as loud noise between these times.
std::vector<float> Speech(float seconds, const std::vector<std::pair<float, float>>& words,
                          int channels = 1) {
    std::vector<float> samples(static_cast<std::size_t>(seconds * kRate) *
                               static_cast<std::size_t>(channels));
    for (const auto& [from, to] : words) {
        // Only the first channel is written, so the second one of a stereo clip stays silent. The
        // wave flips every four samples, which keeps it loud throughout a word. A word has to end
        // within the given seconds.
        for (int i = static_cast<int>(from * kRate); i < static_cast<int>(to * kRate); ++i)
            samples[static_cast<std::size_t>(i * channels)] = i % 8 < 4 ? 0.5f : -0.5f;
    }
    return samples;
}

TEST(CountdownVoice, CutsAroundTheWords) {
    const auto seconds = [](const FrameRange& range) {
        return std::pair(static_cast<float>(range.start) / kRate, static_cast<float>(range.end) / kRate);
    };
    // The second word has a short pause in it, a cough after it doesn't count, and "GO" has an echo.
    const auto samples = Speech(
        5, {{0.2f, 0.6f}, {1.2f, 1.3f}, {1.4f, 1.6f}, {1.85f, 1.9f}, {2.2f, 2.6f}, {3.2f, 3.6f}, {4, 4.4f}},
        2);
    const auto words = FindWords(samples, 2, kRate);
    // Seven bursts become five words: the gap of 0.1 s at 1.3 is bridged, and the burst of 0.05 s
    // at 1.85 is dropped.
    ASSERT_EQ(words.size(), 5u);
    const auto segments = CountdownSegments(words, 5 * kRate, kRate);
    // Each cut starts 0.025 s before its word and ends 0.095 s after it, so 0.2 to 0.6 becomes
    // 0.175 to 0.695. The last one runs from the start of the fourth word to the end of the fifth,
    // 4.4 + 0.095, and so keeps the echo.
    const std::pair<float, float> expected[] = {
        {0.175f, 0.695f}, {1.175f, 1.695f}, {2.175f, 2.695f}, {3.175f, 4.495f}};
    for (std::size_t k = 0; k < 4; ++k) {
        EXPECT_NEAR(seconds(segments[k]).first, expected[k].first, 0.021f) << k;
        EXPECT_NEAR(seconds(segments[k]).second, expected[k].second, 0.021f) << k;
    }

    CountdownVoice voice;
    // No recording is allowed and leaves the voice uncut; a later call with a clip still cuts it.
    voice.EnsureSegments(nullptr);
    EXPECT_FALSE(voice.Sliced());
    voice.EnsureSegments(eng::SoundClip::create("voice", samples, 2, kRate));
    ASSERT_TRUE(voice.Sliced());
    EXPECT_TRUE(voice.SegmentTimes().starts_with("3:[0.1")) << voice.SegmentTimes();
    EXPECT_NE(voice.SegmentTimes().find("s] GO:[3.1"), std::string::npos) << voice.SegmentTimes();
    EXPECT_FALSE(voice.Clip(4));
    for (const int word : {0, 1, 2, 3}) {
        const auto clip = voice.Clip(word);
        ASSERT_EQ(clip->channels(), 2);
        std::vector<float> all(static_cast<std::size_t>(clip->frames()) * 2);
        clip->read(0, all);
        EXPECT_EQ(all.front(), 0);
        // With two channels this is the first channel of the last frame. The very last element
        // belongs to the silent channel and would prove nothing.
        EXPECT_EQ(all[all.size() - 2], 0);
        EXPECT_GT(*std::max_element(all.begin(), all.end()), 0.4f);
    }
}

TEST(CountdownVoice, FixedTimesWithoutFourWords) {
    // Five seconds of unbroken sound are one word, not four, so the fixed times apply: 20,727 is
    // 0.94 s, and the last cut runs from 2.96 to 4.55 s.
    const auto humming = Speech(5, {{0, 5}});
    const auto segments = CountdownSegments(FindWords(humming, 1, kRate), 5 * kRate, kRate);
    EXPECT_EQ(segments[0], (FrameRange{0, 20'727}));
    EXPECT_EQ(segments[3], (FrameRange{65'268, 100'328}));
    EXPECT_TRUE(FindWords(Speech(5, {}), 1, kRate).empty());

    // Shorter than any clip: what is there, then silence.
    CountdownVoice voice;
    voice.EnsureSegments(eng::SoundClip::create("voice", std::vector<float>(100, 0.5f), 1, kRate));
    for (const int word : {0, 1, 2, 3}) {
        std::vector<float> all(256);
        // The recording has 100 frames, but a clip never gets shorter than 256. Sound at 60 and
        // silence at 100 show that each word is then cut from the very start of the recording.
        ASSERT_EQ(voice.Clip(word)->frames(), 256);
        voice.Clip(word)->read(0, all);
        EXPECT_NEAR(all[60], 0.5f, 0.01f) << word;
        EXPECT_EQ(all[100], 0) << word;
    }
}

} // namespace
