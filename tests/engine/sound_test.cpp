/*
 * Plays generated sine tones through sound channels and measures the mixed output by peak level,
 * pitch and the largest step between samples. Tests with a mix either pull it forward by hand with
 * advance or let runFrame move it under a fixed frame time, and the measuring windows count
 * seconds since the mix was last cleared. The later tests cover reading clips, the wav format and
 * recording from a test microphone. Scene, clock and time scale are shared by the tests, so a test
 * that changes the frame time or the time scale sets it back before it ends.
 */
#include "engine/clock.h"
#include "engine/object.h"
#include "engine/sound.h"
#include "engine/space.h"
#include "tests/support/sound_probe.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using namespace eng;

// The wave has amplitude 0.5 and is the same in each channel, so a clip played at full volume
// peaks at 0.5. The level expectations below build on that number.
Ref<SoundClip> tone(float hertz, float seconds, int rate = 22'050, int channels = 1) {
    std::vector<float> samples;
    for (int i = 0; i < static_cast<int>(seconds * static_cast<float>(rate)); ++i) {
        const float t = static_cast<float>(i) / static_cast<float>(rate);
        samples.insert(samples.end(), static_cast<std::size_t>(channels),
                       0.5f * std::sin(2 * eng::kPi * hertz * t));
    }
    return SoundClip::create("tone", samples, channels, rate);
}

// The mix is declared first, so it exists before the channel is added and is destroyed after both
// references. The scene is cleared in the destructor body, while the mix is still there.
class Sound : public ::testing::Test {
protected:
    Sound() {
        object = Object::create("speaker");
        channel = object->add<SoundChannel>();
    }
    ~Sound() override { clearScene(); }
    SoundMix mix;
    Ref<Object> object;
    Ref<SoundChannel> channel;
};

TEST_F(Sound, LevelPitchAndEnd) {
    // Level is half the volume, and a volume of 2 counts as 1. Pitch scales the frequency and
    // divides the length: 0.82 turns 440 Hz into about 361 Hz and 1 s into about 1.22 s.
    const struct {
        int channels;
        float volume, pitch, level, hertz, seconds;
    } cases[] = {
        {1, 1, 1, 0.5f, 440, 1}, {2, 0.5f, 1, 0.25f, 440, 1},    {1, 0.5f, 2, 0.25f, 880, 0.5f},
        {1, 2, 1, 0.5f, 440, 1}, {1, 1, 0.82f, 0.5f, 361, 1.2f},
    };
    for (const auto& c : cases) {
        // Clearing restarts the time that peak and pitchOf count from, so the same window fits
        // every case.
        mix.clear();
        channel->setClip(tone(440, 1, 22'050, c.channels));
        channel->setVolume(c.volume);
        channel->setPitch(c.pitch);
        channel->play();
        mix.advance(0.3f);
        EXPECT_TRUE(channel->playing());
        EXPECT_NEAR(channel->position(), 0.3f * c.pitch, 0.001f);
        EXPECT_NEAR(peak(mix, 0.1f, 0.3f), c.level, 0.01f);
        EXPECT_NEAR(pitchOf(mix, 0.1f, 0.3f), c.hertz, 6);
        // Together with the first 0.3 s this runs 0.05 s past the listed length, enough for the
        // clip to end and the position to return to 0.
        mix.advance(c.seconds - 0.3f + 0.05f);
        EXPECT_FALSE(channel->playing());
        EXPECT_EQ(channel->position(), 0);
    }
}

TEST_F(Sound, LoopHasNoGapAndStopHasNoClick) {
    channel->setClip(tone(100, 0.1f)); // ten whole waves
    channel->setLooping(true);
    // Starting halfway through the 0.1 s clip, one second is ten full passes and ends at 0.05
    // again.
    channel->setPosition(0.05f);
    channel->play();
    mix.advance(1);
    EXPECT_NEAR(channel->position(), 0.05f, 0.001f);
    EXPECT_TRUE(channel->playing());
    // At the loop point the tone is continuous: no jump greater than a wave's own slope.
    EXPECT_LT(largestStep(mix, 0.05f, 1), 0.5f * 2 * eng::kPi * 100 / SoundMix::kRate * 1.1f);
    // The channel reports the stop at once, while the mix may still fade: the window to 1.2 s
    // spans the stop at 1 s, and silence is demanded from 1.1 s on.
    channel->stop();
    EXPECT_FALSE(channel->playing());
    mix.advance(0.2f);
    EXPECT_LT(largestStep(mix, 0.9f, 1.2f), 0.02f);
    EXPECT_LT(peak(mix, 1.1f, 1.2f), 1e-4f);
}

TEST_F(Sound, ShortSoundsOverlapAtTheirOwnVolume) {
    channel->setClip(tone(440, 2));
    // The channel's volume of 0 silences its own clip but not the single shots. Their equal tones
    // add up in step: 0.5 * 0.5 + 0.5 * 0.3 = 0.4.
    channel->setVolume(0);
    channel->play();
    channel->playOnce(tone(300, 1), 0.5f);
    channel->playOnce(tone(300, 1), 0.3f);
    mix.advance(0.3f);
    EXPECT_NEAR(peak(mix, 0.1f, 0.3f), 0.4f, 0.01f);
    // Muting hides the sound but lets it run on. After unmuting, the three shots give 0.25 + 0.15
    // + 0.5 = 0.9; the third began 0.3 s later, which is 90 whole waves, so it is still in step.
    channel->setMuted(true);
    channel->playOnce(tone(300, 1));
    mix.advance(0.3f);
    EXPECT_LT(peak(mix, 0.4f, 0.6f), 1e-4f);
    EXPECT_TRUE(channel->playing());
    channel->setMuted(false);
    mix.advance(0.2f);
    EXPECT_NEAR(peak(mix, 0.7f, 0.8f), 0.9f, 0.01f);
    // The last shot would sound until 1.3 s, so silence from 0.9 s on shows that stop ends single
    // shots too.
    channel->stop();
    mix.advance(0.3f);
    EXPECT_LT(peak(mix, 0.9f, 1.1f), 1e-4f);
}

TEST_F(Sound, ManyOneShotsNeverStealTheMusicsVoice) {
    channel->setClip(tone(440, 1));
    channel->setLooping(true);
    channel->setVolume(0.1f);
    channel->play();
    const Ref<SoundClip> shot = tone(300, 1);
    // The looping clip started first and is louder than any one shot. None of the 500 shots that
    // follow may end it.
    for (int i = 0; i < 500; ++i) channel->playOnce(shot, 0.001f);
    mix.advance(0.2f);
    EXPECT_TRUE(channel->playing());
}

TEST_F(Sound, StopsWhenItsClipOrChannelEnds) {
    // A failed ASSERT leaves only this lambda, not the test around it. The mix is cleared at the
    // end so that later windows start at 0.
    const auto loop = [&] {
        channel->setClip(tone(440, 1));
        channel->setLooping(true);
        channel->play();
        mix.advance(0.1f);
        ASSERT_TRUE(channel->playing());
        mix.clear();
    };
    loop();
    // The reference to the clip reads as null at once, while playing is checked after a frame. The
    // play that follows, without a clip, has no expectation of its own.
    destroyNow(channel->clip().get()); // the clip
    EXPECT_FALSE(channel->clip());
    runFrame();
    EXPECT_FALSE(channel->playing());
    channel->play();

    loop();
    object->setActive(false); // the channel, for now
    EXPECT_FALSE(channel->playing());
    // On an inactive object both play and playOnce must have no effect, neither in the state nor
    // in the mix.
    channel->play();
    channel->playOnce(tone(440, 1));
    EXPECT_FALSE(channel->playing());
    mix.advance(0.3f);
    EXPECT_LT(peak(mix, 0.1f, 0.3f), 1e-4f);
    object->setActive(true);

    loop();
    destroy(object.get()); // the channel for good
    runFrame();
    mix.clear(); // the channel played on through that frame, however long it took
    mix.advance(0.3f);
    EXPECT_LT(peak(mix, 0.2f, 0.3f), 1e-4f);
}

TEST_F(Sound, RunsInRealTimeWithTheFrames) {
    clocks::fixFrameTime(0.02f);
    // The time scale is 0, yet ten frames of 0.02 s still move the sound by 0.2 s.
    setTimeScale(0);
    channel->setClip(tone(440, 1));
    channel->play();
    for (int i = 0; i < 10; ++i) runFrame();
    setTimeScale(1);
    clocks::fixFrameTime(0);
    EXPECT_NEAR(channel->position(), 0.2f, 0.001f);
    // The mix holds two samples for each moment, left and right, hence the factor 2.
    EXPECT_NEAR(static_cast<double>(mix.samples().size()), 0.2 * 2 * SoundMix::kRate, 4);
}

// There is no SoundMix here, yet the position must advance. Three frames of 0.1 s stay inside the
// 0.35 s clip and the fourth passes its end.
TEST(SoundWithoutDevice, PlaysOnSilently) {
    clocks::fixFrameTime(0.1f);
    const Ref<SoundChannel> channel = Object::create("speaker")->add<SoundChannel>();
    channel->setClip(tone(440, 0.35f));
    channel->play();
    for (int i = 0; i < 3; ++i) runFrame();
    EXPECT_NEAR(channel->position(), 0.3f, 0.001f);
    EXPECT_TRUE(channel->playing());
    runFrame();
    EXPECT_FALSE(channel->playing());
    clocks::fixFrameTime(0);
    clearScene();
}

TEST(SoundClips, ReadWrapsAndStaysInside) {
    const std::vector<float> samples{0, 0.5f, -1, 2};
    const Ref<SoundClip> clip = SoundClip::create("clip", samples, 2, 8000);
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->frames(), 2);
    // Six values are three frames of two channels, one more than remain from frame 1 in a clip of
    // two, so the read goes on at frame 0 and then 1. The stored 2 comes back as 1.
    std::vector<float> read(6);
    EXPECT_TRUE(clip->read(1, read));
    EXPECT_EQ(read[0], -1);
    EXPECT_EQ(read[1], 1); // limited
    EXPECT_NEAR(read[3], 0.5f, 1e-4f);
    EXPECT_EQ(read[4], -1);
    // A start outside the clip fails and also overwrites the buffer with zeros, so no old samples
    // are left in it.
    for (const int outside : {-1, 2}) {
        EXPECT_FALSE(clip->read(outside, read));
        EXPECT_EQ(read, std::vector<float>(6));
    }
    EXPECT_FALSE(SoundClip::create("none", std::vector<float>{}, 1, 8000));
    EXPECT_FALSE(SoundClip::create("none", samples, 0, 8000));
    EXPECT_FALSE(SoundClip::create("none", samples, 1, 0));
}

TEST(SoundClips, WavFilesLoadCompletelyOrNotAtAll) {
    const Bytes good = encodeWav(makeWave(std::vector<float>{0, 0.25f, -0.5f, 1}, 2, 22'050));
    const Wave back = decodeWav(good);
    EXPECT_EQ(back.channels, 2);
    EXPECT_EQ(back.rate, 22'050);
    EXPECT_EQ(back.samples, (std::vector<std::int16_t>{0, 8192, -16384, 32767}));

    // A file cut off at any length must give an empty wave, not the part that could be read.
    for (std::size_t length = 0; length < good.size(); ++length)
        EXPECT_TRUE(decodeWav(ByteView(good).first(length)).empty()) << length;
    const struct {
        std::size_t at;
        std::uint8_t value;
    } faults[] = {{0, 'X'}, {8, 'X'}, {20, 3}, {22, 3}, {22, 0}, {24 + 3, 0xff}, {34, 8}, {43, 0x80}};
    // Each case starts from a fresh copy, so exactly one byte is wrong at a time.
    for (const auto& fault : faults) {
        Bytes bad = good;
        bad[fault.at] = fault.value;
        EXPECT_TRUE(decodeWav(bad).empty()) << fault.at;
    }
}

TEST(Microphone, RecordsIntoARingBufferAndPlaysBack) {
    SoundMix mix;
    clocks::fixFrameTime(0.02f);
    microphone::setTestDevice();
    ASSERT_EQ(microphone::devices(), std::vector<std::string>{"Test"});
    const Ref<SoundClip> clip = microphone::start("Test", 2, 16'000);
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->frames(), 32'000);
    EXPECT_TRUE(microphone::recording("Test"));
    const Ref<SoundChannel> channel = Object::create("echo")->add<SoundChannel>();
    channel->setClip(clip);
    channel->setLooping(true);
    channel->play();

    int heard = 0;
    for (int frame = 0; frame < 110; ++frame) { // 2.2 seconds
        // 320 samples are one frame's worth: 0.02 s at 16,000 a second. The counter runs on across
        // pieces, which keeps the wave unbroken, and feeding before runFrame puts the samples in
        // the clip before the channel gets there.
        std::vector<float> piece(320);
        for (float& sample : piece)
            sample = 0.5f * std::sin(2 * eng::kPi * 500 * static_cast<float>(heard++) / 16'000);
        microphone::feedTest(piece);
        runFrame();
    }
    // 35,200 samples went into a ring of 32,000, so writing stands at 3,200. The 256 samples
    // before that are eight whole waves and do not cross the start of the ring.
    EXPECT_EQ(microphone::position("Test"), 110 * 320 - 32'000);
    std::vector<float> newest(256);
    EXPECT_TRUE(clip->read(microphone::position("Test") - 256, newest));
    EXPECT_NEAR(*std::max_element(newest.begin(), newest.end()), 0.5f, 0.01f);
    EXPECT_NEAR(peak(mix, 0.5f, 2), 0.5f, 0.02f);
    EXPECT_NEAR(pitchOf(mix, 0.5f, 2), 500, 5);

    microphone::stop("Test");
    EXPECT_FALSE(microphone::recording("Test"));
    microphone::setTestDevice(false);
    EXPECT_FALSE(microphone::start("Test", 2, 16'000));
    clocks::fixFrameTime(0);
    clearScene();
}

} // namespace
