/*
 * Checks debug hooks on a live battle: the tests change its state directly, advance it by a fixed
 * amount in one call and read the outcome back from the battle.
 */
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/showroom/showroom_state.h"
#include "battle/state/hero_motion.h"
#include "battle/view/crosshair.h"
#include "battle/weapons/dash.h"
#include "battle/weapons/weapons_facade.h"
#include "content/occupation.h"
#include "devhooks/player_hooks.h"
#include "devhooks/preview_frame.h"
#include "devhooks/showroom_hooks.h"
#include "devhooks/view_hooks.h"
#include "tests/battle/lone_hero.h"

namespace lumivex {
namespace {

TEST(PreviewFrame, TurnsTheShowroomByHand) {
    BattleMatch match;
    LumivexBattleController& battle = match.Battle();
    battle.Showroom().State().ShowroomHoldRotateDir = -1;
    StepPreviewFrame(battle, 0.5f);
    EXPECT_FLOAT_EQ(battle.Showroom().Stage().ShowroomYaw(), 121);
    EXPECT_TRUE(DebugShowroomHeroStanding(battle));
    EXPECT_NEAR(DebugGetShowroomHeroViewportCenter(battle).x, 0.22f, 0.001f);
}

TEST(PreviewFrame, RunsAWholeDashInOneCall) {
    LoneHero hero(Occupation::Assassin);
    const BotActor& enemy = hero.AddActor(0, 4);
    hero.Battle().Weapons().Spurt().BeginWindup(2, false);
    // One step of 1.5 has to carry the dash through its windup and its movement, so time left over
    // from the first phase must flow into the second; the enemy's lost health shows that hits on
    // the way count too.
    StepPreviewFrame(hero.Battle(), 1.5f);
    EXPECT_FALSE(hero.State().Motion->Dash.IsWindingUpOrDashing());
    EXPECT_GT(hero.HeroPosition().z, 6);
    EXPECT_LT(enemy.Hp, enemy.MaxHp);
}

TEST(BattleStaging, EndsTheCountdownAndPutsAnEnemyUnderTheCrosshair) {
    BattleMatch match;
    LumivexBattleController& battle = match.Battle();
    match.Start({.Players = 2, .SkipCountdown = false});
    // Leaving 1 on the countdown and stepping by 1 lands exactly on zero, the boundary at which
    // the start toast must already have been raised.
    DebugSetPreMatchCountdown(battle, 1);
    DebugStepPreMatchCountdown(battle, 1);
    EXPECT_EQ(match.Toasts.back(), "KHAI CHIẾN! XUNG PHONG!");
    EXPECT_NE(DebugAimAndStageEnemyAheadForVerification(battle, false, 8), eng::kZero);
    EXPECT_TRUE(battle.View().Targeting().HasCrosshairTargetEnemy());
}

} // namespace
} // namespace lumivex
