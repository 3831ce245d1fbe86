/*
 * Plays music, ambience and cues through the synthesizer and judges them by what can be heard: the
 * keys and clips it reports, the channels' state and the loudness that the fixture measures. Tests
 * first record clips under the names they need, since a key without a recording falls back to
 * another clip or leaves things as they were. After a stop or a change of mute, a tenth of a
 * second is run before loudness is read, so that the change has reached the output.
 */
#include "tests/audio/audio_fixture.h"

namespace {

using lumivex::MobileSoundSynthesizer;

// A name is trimmed, put in lower case and given its prefix, and some names are aliases: "
// Fortress " and "bgm_BOSS" both end as bgm_battle2. An empty name stays empty and gets no prefix.
TEST(MusicKeys, Normalised) {
    const struct {
        std::string_view given, key;
    } cases[] = {
        {"", ""},
        {"login", "bgm_login"},
        {"char", "bgm_charselect"},
        {" Fortress ", "bgm_battle2"},
        {"bgm_BOSS", "bgm_battle2"},
        {"battle", "bgm_battle"},
        {"bgm_tet", "bgm_tet"},
        {"tet", "bgm_tet"},
    };
    for (const auto& c : cases) EXPECT_EQ(MobileSoundSynthesizer::NormalizeBgmKey(c.given), c.key) << c.given;
}

TEST_F(AudioTest, MusicContinuesFallsBackAndAppliesItsVolume) {
    for (const auto key : {"bgm_lobby", "bgm_battle"}) Record(key);
    Sound().PlayBgm("lobby");
    EXPECT_NEAR(Loudness(), 0.42f, 0.01f);
    // Both spellings give one key, so the second call must leave the running track where it is; a
    // restart would move the position back.
    const float position = Channel(kMusic).position();
    Sound().PlayBgm("bgm_lobby");
    EXPECT_EQ(Channel(kMusic).position(), position);

    Sound().PlayBgm("bgm_room"); // not recorded
    EXPECT_EQ(Sound().CurrentBgmKey(), "bgm_room");
    // The requested key is kept although the clip played is the battle one, so code that compares
    // keys sees the request, not the fallback.
    EXPECT_EQ(Sound().CurrentBgmClip(), Sound().GetClip("bgm_battle"));
    EXPECT_NEAR(Sound().CurrentBgmVolume(), 0.42f, 1e-4f);
    Sound().PlayBgm("boss");
    EXPECT_EQ(Sound().CurrentBgmKey(), "bgm_battle2");
    // Volume follows the key, not the clip: bgm_battle2 isn't recorded either, yet gets 0.68
    // instead of 0.42.
    EXPECT_NEAR(Sound().CurrentBgmVolume(), 0.68f, 1e-4f);

    Sound().StopBattleAudioCleanly();
    EXPECT_EQ(Sound().CurrentBgmKey(), "");
    EXPECT_FALSE(Sound().IsBgmPlaying());
    Run(0.1f);
    EXPECT_LT(Loudness(), 1e-3f);
    // The stop cleared the key; if "boss" were still remembered, this call would count as already
    // playing and stay silent.
    Sound().PlayBgm("boss");
    EXPECT_TRUE(Sound().IsBgmPlaying());
}

TEST_F(AudioTest, MissingLobbyMusicChangesNothing) {
    Record("bgm_login");
    Sound().PlayBgm("login");
    Sound().PlayBgm("lobby");
    EXPECT_EQ(Sound().CurrentBgmKey(), "bgm_login");
    EXPECT_TRUE(Sound().IsBgmPlaying());
}

TEST_F(AudioTest, MutedMusicStartsSilent) {
    Record("bgm_lobby");
    Record("ui_click");
    Sound().SetMuted(true);
    Sound().PlayBgm("lobby");
    Sound().PlayUiClick();
    Run(0.1f);
    EXPECT_LT(Loudness(), 1e-3f);
    // A muted click still counts as played, so the counter says nothing about what was audible.
    EXPECT_EQ(Sound().DebugSfxPlayedCount, 1);
    Sound().SetMuted(false);
    Run(0.1f);
    EXPECT_NEAR(Loudness(), 0.42f, 0.01f);
}

TEST_F(AudioTest, LobbyAndBattleHaveNoAmbience) {
    Sound().PlayEnvironmentAmbience(" Park ");
    EXPECT_EQ(Sound().CurrentAmbientKey(), "park");
    EXPECT_TRUE(Sound().IsAmbientPlaying());
    const auto loop = Channel(kAmbience).clip();
    EXPECT_EQ(loop->name(), "Ambient_park");
    for (const std::string mode : {"lobby", "battle_night", ""}) {
        // Park is started anew for each mode, so that there is a loop to stop every time.
        Sound().PlayEnvironmentAmbience("park");
        Sound().PlayEnvironmentAmbience(mode);
        EXPECT_FALSE(Sound().IsAmbientPlaying()) << mode;
        EXPECT_EQ(Sound().CurrentAmbientKey(), mode.empty() ? "none" : mode);
    }
    Sound().PlayEnvironmentAmbience("park");
    // The very same clip object comes back, so a loop is kept for its mode and not built again.
    EXPECT_EQ(Channel(kAmbience).clip(), loop);
}

TEST_F(AudioTest, StopsEveryChannelWhenABattleIsLeft) {
    RecordAllCues();
    // This channel doesn't belong to the synthesizer, yet leaving a battle must silence it too.
    const auto other = eng::Object::create("other")->add<eng::SoundChannel>();
    Sound().PlayReloadByClass("smg", 1, {});
    Sound().PlaySkillById(1);
    Sound().PlayUiClick();
    other->setClip(Sound().GetClip("ui_click"));
    other->play();
    EXPECT_GT(Loudness(), 1);
    Sound().StopBattleAudioCleanly();
    Run(0.1f);
    EXPECT_LT(Loudness(), 1e-3f);
}

TEST_F(AudioTest, SecondOneRemovesItself) {
    auto& first = Sound();
    const auto second = eng::Object::create("second");
    second->add<MobileSoundSynthesizer>();
    // The extra component goes away during the frame, and the reference to its object then turns
    // false.
    eng::runFrame();
    EXPECT_FALSE(second);
    EXPECT_EQ(MobileSoundSynthesizer::Instance(), &first);
    // A destroyed channel is recreated and plays.
    eng::destroyNow(&Channel(kMusic));
    Record("bgm_lobby");
    first.PlayBgm("lobby");
    EXPECT_TRUE(first.IsBgmPlaying());
    EXPECT_NEAR(Loudness(), 0.42f, 0.01f);
}

} // namespace
