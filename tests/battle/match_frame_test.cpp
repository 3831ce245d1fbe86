/*
 * Plays matches through their frame loop and checks what depends on time: the countdown, the
 * pause, the end of the match, teammates' calls and the rewards. A test starts a match, lets
 * simulated seconds pass with Run or RunUntil, and reads the battle state afterwards. Several
 * tests write a clock or score directly after Start, to reach an ending without playing up to it.
 */
#include "audio/voice_chat_controller.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "content/game_mode.h"
#include "models/animation/skeleton_animator.h"
#include "tests/support/battle_match.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

namespace lumivex {
namespace {

// Each frame lasts 0.1 seconds, but the expected numbers fit a frame that counts for only 0.05.
// After 198 frames 9.9 of the 10 countdown seconds are gone, so the display still shows 1.
TEST(MatchFrame, TheCountdownHoldsClockAndBotsAndSlowFramesSlowItDown) {
    BattleMatch match(1, 0.1f);
    match.Start({.Players = 2, .SkipCountdown = false});
    const BattleState& state = match.State();
    const glm::vec3 botStart = state.Actors[0].Root->position();
    match.Run(19.8f);
    EXPECT_EQ(state.Match->PreMatchCountdownSecondsDisplay(), 1);
    EXPECT_EQ(state.Match->MatchTimeRemaining, 600);
    EXPECT_EQ(state.Actors[0].Root->position(), botStart);

    match.Run(4.2f);
    EXPECT_THAT(match.Toasts, testing::ElementsAre("KHAI CHIẾN! XUNG PHONG!"));
    // Of these 42 frames, 2 finish the countdown and 40 take 0.05 each off the clock: 600 - 2 =
    // 598. The tolerance is about one such step.
    EXPECT_NEAR(state.Match->MatchTimeRemaining, 598, 0.06f);
    EXPECT_NE(state.Actors[0].Root->position(), botStart);
}

TEST(MatchFrame, APauseStopsEverything) {
    BattleMatch match;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    // The effect lasts 0.8 seconds and 0.5 pass before the pause. The 2 paused seconds would
    // outlast the remaining 0.3 if its time went on running.
    const eng::Ref<eng::Object> buff = match.Battle().Effects().Fx().AttachTimedPcBuffVfx(
        match.State().Body->PlayerGo, "vfx/vfx_halo_defend.vfx.cache", 0.8f);
    match.Input().JoystickMove = {0, 1};
    match.Run(0.5f);
    match.Battle().SetPaused(true);
    // Lets the pause take hold before the reference values are read.
    match.Frames();
    const PdeSkeletonAnimator& legs = *match.State().Body->PlayerAnimator;
    const int steps = legs.DebugFootPlantCount;
    const glm::vec3 start = match.HeroPosition();
    const float clock = match.State().Match->MatchTimeRemaining;
    match.Run(2);
    EXPECT_EQ(legs.DebugFootPlantCount, steps);
    EXPECT_EQ(match.HeroPosition(), start);
    EXPECT_EQ(match.State().Match->MatchTimeRemaining, clock);
    match.Battle().SetPaused(false);
    match.Frames(1);
    EXPECT_NE(match.HeroPosition(), start);
    EXPECT_TRUE(buff) << "the buff still runs, and so must its look";
    match.Run(2);
    EXPECT_FALSE(buff);
}

TEST(MatchFrame, NobodyWalksOnBehindTheRewards) {
    BattleMatch match;
    match.Start({.Players = 4});
    match.Input().JoystickMove = {0, 1};
    match.Run(3);
    match.Battle().Combat().End().FinishMatch(true);
    match.Run(0.5f);
    // Collects the footstep counts of the hero and then of each bot, so that one comparison covers
    // everybody.
    const auto steps = [&] {
        std::vector<int> counts{match.State().Body->PlayerAnimator->DebugFootPlantCount};
        for (const BotActor& bot : *match.State().Actors) counts.push_back(bot.Animator->DebugFootPlantCount);
        return counts;
    };
    const std::vector<int> before = steps();
    // Without a step before the end, equal counts afterwards would prove nothing. The joystick
    // stays pushed all the time.
    EXPECT_GT(before[0], 0);
    match.Run(3);
    EXPECT_EQ(steps(), before);
}

TEST(MatchFrame, WhenTheTimeIsUpADrawWinsButALivingBossDoesNot) {
    const struct {
        std::string_view Map;
        GameMode Mode;
        int Blue, Red;
        bool Won;
    } cases[]{{"LEVEL13", GameMode::TeamBattle, 5, 5, true},
              {"LEVEL13", GameMode::TeamBattle, 5, 6, false},
              {"LEVEL10001", GameMode::BossRaid, 2, 0, false}};
    BattleMatch match;
    for (const auto& c : cases) {
        match.Start({.Map = c.Map, .Mode = c.Mode, .Bots = 0});
        MatchProgress& progress = *match.State().Match;
        progress.ScoreBlue = c.Blue;
        progress.ScoreRed = c.Red;
        // Has to follow Start, which sets the clock anew; one second of play then runs it out.
        progress.MatchTimeRemaining = 0.2f;
        match.Run(1);
        EXPECT_EQ(match.Won, c.Won) << c.Map;
    }
}

TEST(MatchFrame, TeammatesCallOutButNobodyDoesWithoutThem) {
    BattleMatch match;
    const auto* voice = LumivexVoiceChatController::EnsureInstance();
    // Waits up to 15 seconds for a speaker label to appear and tells whether one did.
    const auto someoneCalls = [&] {
        return match.RunUntil([&] { return !voice->ActiveSpeakerLabel.empty(); }, 15);
    };
    match.Battle().StartNoviceTutorialBattle();
    EXPECT_FALSE(someoneCalls());
    match.Start({.Map = kFlatFloor, .Bots = 0});
    EXPECT_FALSE(someoneCalls());
    // There are bots here, but in this mode none of them is a teammate.
    match.Start({.Map = kFlatFloor, .Mode = GameMode::FreeForAll});
    EXPECT_FALSE(someoneCalls());
    // The case with calls comes last, so it cannot leave a label behind that the silent cases
    // would take for a new call.
    match.Start({.Map = kFlatFloor});
    EXPECT_TRUE(someoneCalls());
}

TEST(MatchFrame, AMatchPaysOnce) {
    BattleMatch match;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    const LumivexGameSystems& player = match.Player();
    const int stars = player.LocalStars, steel = player.SteelCount, gold = player.LocalGold;
    match.State().Match->Kills = 3;
    match.Battle().Combat().End().FinishMatch(false);
    // The first call decides: the second one neither turns the defeat into a win nor pays again.
    match.Battle().Combat().End().FinishMatch(true);
    EXPECT_EQ(match.Won, false);
    EXPECT_EQ(player.LocalStars - stars, 91);
    EXPECT_EQ(player.SteelCount - steel, 1);
    EXPECT_GT(player.LocalGold, gold);
    EXPECT_EQ(player.LocalGold - gold, match.State().Match->LastMatchGainedGold);
}

TEST(MatchFrame, TheParkPaysForEveryHalfHourOfAllVisits) {
    BattleMatch match;
    // The stay adds up over the visits: 3599.5 seconds after the first, 3600.5 after the second
    // and 3601.5 after the third. Only the second crosses a multiple of 1800, so 500 gold comes
    // once and is not repeated in the third.
    match.Battle().Setup().ParkStayElapsedSeconds = 3598.5;
    const int gold = match.Player().LocalGold;
    for (const int rewards : {0, 1, 1}) {
        match.Start({.Map = kFlatFloor, .Mode = GameMode::Park});
        match.Run(1);
        EXPECT_EQ(match.Player().LocalGold - gold, 500 * rewards);
        // The match clock stands still in the park.
        EXPECT_EQ(match.State().Match->MatchTimeRemaining, 1800);
    }
}

TEST(MatchFrame, ATeamBattleAgainstBotsRunsFromItsCountdownToItsEnd) {
    BattleMatch match;
    match.Start({.SkipCountdown = false});
    ASSERT_TRUE(match.RunToEnd());
    const MatchProgress& progress = *match.State().Match;
    const auto killsOf = [&](BattleTeam team) {
        // Counts the recorded kills of one team, as a tally to hold against the score the match
        // keeps itself.
        return std::ranges::count(match.Kills, team, &BattleMatch::Kill::Team);
    };
    EXPECT_GT(progress.ScoreBlue, 10);
    EXPECT_GT(progress.ScoreRed, 10);
    EXPECT_EQ(progress.ScoreBlue, killsOf(BattleTeam::Local));
    EXPECT_EQ(progress.ScoreRed, killsOf(BattleTeam::Opponents));
    EXPECT_GT(progress.Deaths, 0);
}

} // namespace
} // namespace lumivex
