/*
 * Starts matches through a test harness and checks what the debug hooks stage in them: a treasure
 * delivery that scores, and the actors of a raid, where seven bots are counted but only six as
 * non-remote AI.
 */
#include "devhooks/mode_hooks.h"

#include "battle/state/actor_list.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "content/game_mode.h"
#include "tests/support/battle_match.h"

#include <gtest/gtest.h>

namespace lumivex {
namespace {

TEST(ModeHooksTest, StageATreasureDeliveryWithoutTheBots) {
    BattleMatch match;
    BattleState& state = match.State();
    match.Start({.Map = kFlatFloor, .Bots = 0});
    // This first match names no mode, and the hook must then leave the player empty-handed.
    DebugForceEquipTreasureForVerification(match.Battle());
    EXPECT_FALSE(state.Goals->Treasure.PlayerCarryingTreasure);

    match.Start({.Map = kFlatFloor, .Mode = GameMode::Treasure, .Bots = 1});
    const glm::vec3 bot = state.Actors[0].Root->position();
    DebugForceEquipTreasureForVerification(match.Battle());
    EXPECT_FALSE(DebugTreasureChestGo(state)->active());
    match.PlaceHero(DebugBlueTreasureVaultGo(state)->position());
    DebugStepFullBattleObjectiveFrame(match.Battle(), 0.05f);
    EXPECT_GE(state.Match->ScoreBlue, 200);
    // Compared exactly with the place read before the hook ran, so even a small step by the bot
    // fails.
    EXPECT_EQ(state.Actors[0].Root->position(), bot);
}

TEST(ModeHooksTest, CountTheActorsOfARaid) {
    BattleMatch match;
    match.Start({.Map = "LEVEL10001", .Mode = GameMode::BossRaid});
    EXPECT_EQ(DebugTotalBotActorsCount(match.State()), 7);
    EXPECT_EQ(DebugNonRemoteAiBotsCount(match.State()), 6);
    EXPECT_TRUE(DebugBossHasSkeletalAnimator(match.State()));
}

} // namespace
} // namespace lumivex
