/*
 * Checks which cue the synthesizer picks for a game event, how loud it is and when it stops. Since
 * the tones have one known level, a measured loudness equals the volume asked for, or the sum when
 * several sound together. Keys and counts come from the synthesizer's debug fields, the state of
 * reloads, swaps and timed skills from their own channels. Time moves only through Run and
 * Loudness, so limits and fades can be checked to a few frames.
 */
#include "content/weapon_class.h"
#include "tests/audio/audio_fixture.h"

#include <functional>

namespace {

using lumivex::WeaponClass;
using Sounds = lumivex::MobileSoundSynthesizer;

// When an event layers several cues, the key names just the last, while the loudness covers their
// sum.
struct CueCase {
    std::function<void(Sounds&)> play;
    std::string_view key; ///< the last one asked for
    float loudness;       ///< of all together
};

TEST_F(AudioTest, EachEventHasItsCue) {
    RecordAllCues();
    // Besides plain events, the table holds the edges. A streak of 9 uses the cue for 4 and one of
    // -1 the cue for 1, while first blood wins over the count. "SNARE" is matched in capitals, but
    // " rpg" with its leading space gets the grenade cue. Distance scales the volume: an rpg blast
    // plays at 0.88, times 0.7 at 10 and times 0.25 at 90.
    const CueCase cases[] = {
        {[](Sounds& s) { s.PlayUiClick(); }, "ui_click", 0.7f},
        {[](Sounds& s) { s.PlayFootstep(); }, "sfx_footstep", 0.28f},
        {[](Sounds& s) { s.PlayMatchResult(true); }, "sfx_match_win", 0.9f},
        {[](Sounds& s) { s.PlayMatchResult(false); }, "sfx_match_lose", 0.9f},
        {[](Sounds& s) { s.PlayMedicineUse(true, true); }, "sfx_stimulant", 0.78f},
        {[](Sounds& s) { s.PlayMedicineUse(true, false); }, "sfx_cure_food", 0.78f},
        {[](Sounds& s) { s.PlayMedicineUse(false, false); }, "sfx_cure_bandage", 0.78f},
        {[](Sounds& s) { s.PlayKillStreak(9, true); }, "sfx_first_blood", 0.9f},
        {[](Sounds& s) { s.PlayKillStreak(9, false); }, "sfx_kill_4", 0.88f},
        {[](Sounds& s) { s.PlayKillStreak(2, false); }, "sfx_kill_2", 0.82f},
        {[](Sounds& s) { s.PlayKillStreak(-1, false); }, "sfx_kill_1", 0.75f},
        {[](Sounds& s) { s.PlayHit(true, true); }, "sfx_hit_shield", 0.7f},
        {[](Sounds& s) { s.PlayArrowRainVolleyHit(); }, "sfx_bullet_impact", 0.9f},
        {[](Sounds& s) { s.PlayExplosion("SNARE"); }, "sfx_exp_trap", 0.88f},
        {[](Sounds& s) { s.PlayExplosion(" rpg"); }, "sfx_exp_grenade", 0.85f},
        {[](Sounds& s) { s.PlayExplosion("rpg", 10); }, "sfx_exp_rpg", 0.88f * 0.7f},
        {[](Sounds& s) { s.PlayExplosion("rpg", 90); }, "sfx_exp_rpg", 0.88f * 0.25f},
        {[](Sounds& s) {
             // The far blast adds 0.25 and the near one 1 times 0.88, and as both tones start
             // together their peaks add up to 1.25 times.
             s.PlayExplosion("rpg", 90);
             s.PlayExplosion("rpg", 0);
         },
         "sfx_exp_rpg", 0.88f * 1.25f},
        {[](Sounds& s) { s.PlayShot(lumivex::Occupation::Gunner, true); }, "wpn_rpg", 0.75f},
        {[](Sounds& s) { s.PlayShot(lumivex::Occupation::Assassin, false); }, "wpn_sniper", 0.7f},
        {[](Sounds& s) { s.PlayShot(lumivex::Occupation::Gunner, false); }, "wpn_mg", 0.52f},
        {[](Sounds& s) { s.PlayWeaponFire(WeaponClass::GrenadeLauncher); }, "wpn_gl", 0.8f},
        {[](Sounds& s) { s.PlayWeaponFire(WeaponClass::Crossbow); }, "wpn_crossbow", 0.7f},
        {[](Sounds& s) { s.PlayWeaponFire(WeaponClass::Knives); }, "wpn_knife", 0.74f},
        {[](Sounds& s) { s.PlayWeaponFire(WeaponClass::Smg); }, "wpn_smg", 0.58f},
        {[](Sounds& s) { s.PlaySkillById(9); }, "wpn_bow", 1.68f},
        {[](Sounds& s) { s.PlaySkillOfOther(9, 25); }, "wpn_bow", 1.68f * 0.25f},
        {[](Sounds& s) { s.PlaySkillById(83); }, "wpn_knife", 1.48f},
        {[](Sounds& s) { s.PlaySkillById(37); }, "sk_cure", 0.75f},
        {[](Sounds& s) {
             // The range includes its edge: at a distance of 16 the pulse is still heard, at 0.16.
             s.PlayEnergyBeaconPulse({0, 0, 0}, {0, 16, 0});
         },
         "sk_energy_pulse1", 0.16f},
        {[](Sounds& s) {
             // Just past 16 nothing may sound.
             s.PlayEnergyBeaconPulse({0, 0, 0}, {0, 16.01f, 0});
         },
         "", 0},
        {[](Sounds& s) { s.PlayEnergyBeaconPulse(); }, "sk_energy_pulse2", 0.72f},
        {[](Sounds& s) { s.PlayCountdownTick(5); }, "tick_5", 0.56f},
    };
    for (const CueCase& c : cases) {
        Sound().StopSfxCleanly();
        // Gives the stopped sounds time to fade, or the previous case would add to this one's
        // loudness.
        Run(0.1f);
        Sound().ResetDebugAudioCounters();
        c.play(Sound());
        EXPECT_EQ(Sound().DebugLastSfxKey, c.key);
        EXPECT_NEAR(Loudness(), c.loudness, 0.02f) << c.key;
    }
}

TEST_F(AudioTest, FastHitsAreQuieterAndThrottled) {
    RecordAllCues();
    // Asks for the same critical hit each time. The first gets its cue, the one 0.1 seconds later
    // falls back to the body cue, and at 0.16 seconds the critical cue is free again.
    const auto hit = [&] {
        Sound().PlayHit(true, false);
        return Sound().DebugLastSfxKey;
    };
    EXPECT_EQ(hit(), "sfx_hit_crit");
    Run(0.1f);
    EXPECT_EQ(hit(), "sfx_hit_body");
    Run(0.06f);
    EXPECT_EQ(hit(), "sfx_hit_crit");

    Sound().ResetDebugAudioCounters();
    for (int i = 0; i < 20; ++i) { // a second of arrows
        Sound().PlayArrowRainVolleyHit();
        Run(0.05f);
    }
    // The 20 calls come 0.05 seconds apart; the expected count stands for ten volleys of two
    // sounds, so half of the calls stay silent.
    EXPECT_EQ(Sound().DebugSfxPlayedCount, 2 * 10);
}

TEST_F(AudioTest, HitsOfOneBlastSoundOnce) {
    RecordAllCues();
    for (int enemy = 0; enemy < 8; ++enemy) Sound().PlayHit(false, false);
    // Eight hits in one frame measure 0.6, the level of a single one, instead of 8 times that.
    EXPECT_NEAR(Loudness(), 0.6f, 0.02f);
    Sound().PlayHit(false, false);
    // Loudness has moved time on by 0.05 seconds, so this hit is a new one, and it adds to the
    // first tone, which lasts a second.
    EXPECT_GT(Loudness(), 1) << "a later one is heard too";
}

// Muting keeps weapon, arrow and skill cues from being played at all, whereas countdown and match
// start still count as played but can't be heard.
TEST_F(AudioTest, MutedShotsDontCount) {
    RecordAllCues();
    Sound().SetMuted(true);
    Sound().PlayWeaponFire(WeaponClass::Smg);
    Sound().PlayArrowRainVolleyHit();
    Sound().PlaySkillById(0);
    EXPECT_EQ(Sound().DebugSfxPlayedCount, 0);
    Sound().PlayCountdownTick(2);
    Sound().PlayMatchStart();
    EXPECT_EQ(Sound().DebugSfxPlayedCount, 2);
    EXPECT_EQ(Sound().DebugLastCountdownCuePlayed, "voice_go");
    EXPECT_LT(Loudness(), 1e-3f);
}

TEST_F(AudioTest, ReloadsFitTheirTime) {
    RecordAllCues();
    // These lengths are what the expected pitches below are worked out from.
    Record("wpn_reload_smg", 0.9f);
    Record("wpn_reload_mg", 2);
    // The pitch is the recording's length divided by the reload time, within limits. For "smg",
    // 0.9 / 0.75 gives 1.2; 0.9 / 0.3 would be 3 but is held at 1.92; for "machinegun", 2 / 5
    // would be 0.4 but is held at 0.9.
    const struct {
        std::string_view weaponClass, model;
        float duration, pitch;
    } cases[] = {
        {"smg", "", 0.3f, 1.92f}, {"SMG ", "", 0.2f, 1},       {"machinegun", "", 5, 0.9f},
        {"smg", "", 0.75f, 1.2f}, {"smg", "Bow_01", 0.92f, 1}, {"knives", "", 0.9f, 1},
    };
    for (const auto& c : cases) {
        Sound().PlayReloadByClass(c.weaponClass, c.duration, c.model);
        EXPECT_TRUE(Channel(kReload).playing());
        EXPECT_NEAR(Channel(kReload).pitch(), c.pitch, 1e-3f) << c.weaponClass << c.duration;
    }
    // The last case was "knives", so this shows that knives borrow the smg recording, which also
    // explains their pitch of 0.9 / 0.9 = 1.
    EXPECT_EQ(Channel(kReload).clip(), Sound().GetClip("wpn_reload_smg"));

    Sound().PlayWeaponSwapByClass("smg", "bow_01"); // ends the reload
    EXPECT_FALSE(Channel(kReload).playing());
    // The model wins over the class: "bow_01" gets the bow's swap although the class says "smg".
    EXPECT_EQ(Channel(kSwap).clip()->name(), "PC_Bow_Swap");
    Sound().PlayWeaponSwapByClass("crossbow", {});
    EXPECT_EQ(Channel(kSwap).clip()->name(), "PC_Crossbow_Swap");
    EXPECT_NEAR(Channel(kSwap).pitch(), 1.04f, 1e-4f);
    Sound().PlayWeaponSwapByClass("knives", "knives_01");
    EXPECT_EQ(Channel(kSwap).clip(), Sound().GetClip("wpn_swap"));
    EXPECT_NEAR(Channel(kSwap).pitch(), 1.24f, 1e-4f);
    // Death and the end of the match both have to cut a reload that would otherwise run on for 2
    // seconds.
    for (const bool dies : {true, false}) {
        Sound().PlayReloadByClass("smg", 2, {});
        dies ? Sound().PlayPlayerDead() : Sound().PlayMatchResult(true);
        EXPECT_FALSE(Channel(kReload).playing());
    }
    Run(0.1f);                           // what was cut has faded
    EXPECT_GT(Loudness(), 0.68f + 0.3f); // with the blade over it
}

TEST_F(AudioTest, LongSkillsEndWithTheirTime) {
    RecordAllCues();
    Record("sk_shield", 12);
    // Expects the sound to end the given seconds from now. At 0.1 seconds before the end it must
    // still play, but partly faded: a linear fade over 0.18 seconds leaves 0.84 * 0.1 / 0.18,
    // about 0.47. Then 0.12 seconds more take it 0.02 past the end.
    const auto lasts = [&](float seconds) {
        Run(seconds - 0.1f);
        EXPECT_TRUE(Channel(kTimedSkill).playing()) << seconds;
        EXPECT_NEAR(Channel(kTimedSkill).volume(), 0.84f * 0.1f / 0.18f, 0.06f) << seconds;
        Run(0.12f);
        EXPECT_FALSE(Channel(kTimedSkill).playing()) << seconds;
    };
    Sound().PlaySkillById(1, 3);
    EXPECT_NEAR(Loudness(), 0.84f, 0.01f);
    // Measuring the loudness has already used 0.05 of the 3 seconds.
    lasts(3 - 0.05f);
    Sound().PlaySkillById(1, -1);
    // A negative duration means a default of 9.8 seconds, not the 12 seconds of the recording.
    lasts(9.8f);

    Sound().PlaySkillById(1, 3);
    // Neither a stop for another skill id nor a skill used by someone else may touch the player's
    // own timed sound.
    Sound().StopTimedSkillAudio(7);
    Sound().PlaySkillOfOther(4, 0);
    Run(0.3f);
    EXPECT_TRUE(Channel(kTimedSkill).playing());
    EXPECT_EQ(Channel(kTimedSkill).clip(), Sound().GetClip("sk_shield"));
    Sound().StopTimedSkillAudio(1);
    // A stop with the matching id fades out over a short time instead of cutting the sound at
    // once.
    lasts(0.14f);
}

TEST_F(AudioTest, NothingIsReadWhileABattleRuns) {
    RecordAllCues();
    // This is also the first call of Sound, so the synthesizer is created while the recordings can
    // still be found; it has to come before the folder is changed.
    Sound().StopSfxCleanly(); // the battle begins
    // From here a clip that still had to be read would not be found, so the loop passes only if
    // the battle cues are already in memory.
    eng::files::setFolders(eng::files::dataFolder(), "/nowhere");
    eng::resources::refresh();
    for (const auto key : lumivex::kBattleCues) {
        const auto clip = Sound().GetClip(key);
        ASSERT_TRUE(clip) << key;
        EXPECT_TRUE(clip->loaded()) << key;
    }
}

} // namespace
