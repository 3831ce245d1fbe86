/*
 * Checks how the capture point, the flagpoles and the treasure chest change hands, pay points and
 * end a match. A test puts actors on an objective, steps the objective rules and reads the goal
 * state, the scores and the toasts; pairs of short steps often bracket the moment at which
 * something must happen. The fixtures keep references into the battle state from before the first
 * start, so a start has to refill those objects in place. The last two tests start many maps to
 * check where the hero and the objectives stand.
 */
#include "battle/actors/actor_life.h"
#include "battle/arena/ground.h"
#include "battle/modes/objective_props.h"
#include "battle/modes/treasure.h"
#include "battle/state/arena_layout.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/maps/map_catalog.h"
#include "content/maps/map_nav_data.h"
#include "engine/geometry.h"
#include "models/effects/vfx_instance.h"
#include "tests/battle/modes/mode_test.h"

namespace lumivex {
namespace {

class DominationTest : public ModeTest {
protected:
    void SetUp() override { StartAlone(GameMode::Domination); }
    // Bound before SetUp starts the match and still read after the restarts in the gauge test.
    DominationGoal& point = state.Goals->Domination;
    const glm::vec3& center = state.Arena->CaptureCenter;
};

TEST_F(DominationTest, TheGaugeMovesFasterWithMoreAllies) {
    struct Case {
        BattleTeam team;
        int count;
        float gaugeAfterASecond;
    };
    // The figures fit 0.23 for the first ally plus 0.07 for each further one, up to three: 2
    // allies give 0.30, and 5 give 0.23 + 3 * 0.07 = 0.44. Opponents follow 0.21 plus 0.06, so 4
    // of them give 0.39 with a negative sign.
    for (const Case& c : {Case{BattleTeam::Local, 1, 0.23f}, Case{BattleTeam::Local, 2, 0.30f},
                          Case{BattleTeam::Local, 5, 0.44f}, Case{BattleTeam::Opponents, 1, -0.21f},
                          Case{BattleTeam::Opponents, 4, -0.39f}}) {
        // Starting again removes the bots of the previous case and sets the gauge back.
        StartAlone(GameMode::Domination);
        for (int i = 0; i < c.count; ++i) AddBot(c.team, center);
        StepObjectives(1);
        EXPECT_NEAR(point.DomCaptureGauge, c.gaugeAfterASecond, 0.001f)
            << static_cast<int>(c.team) << " " << c.count;
    }
}

TEST_F(DominationTest, AnEnemyPointTurnsNeutralBeforeItIsCaptured) {
    point.DomOwnerTeam = GoalOwner::Opponents;
    point.DomCaptureGauge = -1;
    // A place 5.7 to the side and 3 up still counts as on the point. At one ally's 0.23 a second
    // the gauge goes from -1 to 0.035 in 4.5 seconds, just past neutral, and 5 more seconds carry
    // it beyond 1.
    match.PlaceHero(center + glm::vec3(5.7f, 3, 0));
    StepObjectives(4.5f);
    EXPECT_EQ(point.DomOwnerTeam, GoalOwner::Nobody);
    EXPECT_EQ(state.Goals->Prompt.ActiveCtfZoneLabel, "CỨ ĐIỂM");
    StepObjectives(5);
    EXPECT_EQ(point.DomOwnerTeam, GoalOwner::Local);
    EXPECT_EQ(ToastCount("Đội Xanh đã chiếm cứ điểm! Hãy bảo vệ điểm chiếm!"), 1);
}

TEST_F(DominationTest, HoldingTimeCountsOnlyWhileUncontestedAndEndsTheMatch) {
    point.DomOwnerTeam = GoalOwner::Local;
    point.DomCaptureGauge = 0.5f;
    // With nobody on the point the owner's gauge still fills up to 1. 90 seconds of holding give
    // 75 points, or one per 1.2 seconds.
    StepObjectives(90);
    EXPECT_EQ(point.DomCaptureGauge, 1);
    EXPECT_EQ(state.Match->ScoreBlue, 75);
    EXPECT_FALSE(state.Goals->Prompt.HasActiveCtfZoneHudStatus);

    BotActor& enemy = AddBot(BattleTeam::Opponents, center);
    AddBot(BattleTeam::Local, center);
    // One actor of each side makes the point contested, so half a minute adds nothing.
    StepObjectives(30);
    EXPECT_TRUE(state.Goals->Prompt.ActiveCtfZoneContested);
    EXPECT_EQ(state.Match->ScoreBlue, 75);

    Kill(enemy);
    // The dead enemy no longer contests the point. Another 75 points need 90 seconds, and the 91st
    // is slack.
    StepObjectives(91);
    EXPECT_EQ(state.Match->ScoreBlue, 150);
    EXPECT_EQ(match.Won, true);
}

class FlagsTest : public ModeTest {
protected:
    void SetUp() override {
        StartAlone(GameMode::CaptureTheFlag);
        // The tests index the poles up to 2; a fatal failure here keeps their bodies from running.
        ASSERT_EQ(poles.size(), 3u);
    }
    // Keeps owner and balance in agreement. An owner other than Local gets -1, so this is meant
    // for the two teams and not for Nobody.
    void Own(CtfFlagpoleState& pole, GoalOwner owner, bool hoisted) {
        pole.OwnerTeam = owner;
        pole.CaptureBalance = owner == GoalOwner::Local ? 1.0f : -1.0f;
        pole.IsHoistedTop = hoisted;
    }
    std::vector<CtfFlagpoleState>& poles = state.Goals->Flags.CtfPoles;
    const ObjectivePrompt& prompt = state.Goals->Prompt;
};

TEST_F(FlagsTest, StandingAtAPoleCapturesAndThenHoistsIt) {
    CtfFlagpoleState& pole = poles[0];
    AddBot(BattleTeam::Local, pole.Position);
    // One ally needs between 3.25 and 3.35 seconds to bring the balance from 0 to 1, which is
    // about 0.3 a second. Hoisting starts after that, and the same 0.1 second bracket is used for
    // its end.
    StepObjectives(3.25f);
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Nobody);
    StepObjectives(0.1f);
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Local);
    EXPECT_TRUE(pole.BlueFlagModel->active());
    StepObjectives(2.1f);
    EXPECT_FALSE(pole.IsHoistedTop);
    StepObjectives(0.1f);
    EXPECT_TRUE(pole.IsHoistedTop);
    EXPECT_FLOAT_EQ(pole.FlagSlider->localPosition().y, pole.TopSliderY);
    EXPECT_EQ(ToastCount("★ Cờ A đã thăng lên đỉnh cột (Tăng gấp đôi tốc độ nhảy điểm)!"), 1);
}

TEST_F(FlagsTest, AHoistedPoleResistsAndDropsItsFlagWhenItTurnsNeutral) {
    CtfFlagpoleState& pole = poles[0];
    Own(pole, GoalOwner::Local, true);
    for (int i = 0; i < 3; ++i) AddBot(BattleTeam::Opponents, pole.Position);
    StepObjectives(1);
    // At this rate 3.2 seconds take off 1.04, just enough to pass zero and lose the owner.
    EXPECT_NEAR(pole.CaptureBalance, 1 - 0.325f, 0.001f);
    StepObjectives(2.2f);
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Nobody);
    EXPECT_FLOAT_EQ(pole.FlagSlider->localPosition().y, pole.BaseSliderY);
    // At 0.325 a second these 2 seconds would move the balance by 0.65 and fall short of -1, so
    // the check also shows that the resistance ends with the hoisted flag.
    StepObjectives(2);
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Opponents);
    EXPECT_TRUE(pole.RedFlagModel->active());
}

TEST_F(FlagsTest, TheButtonStealsAContestedPoleAndThenHoistsIt) {
    CtfFlagpoleState& pole = poles[2];
    Own(pole, GoalOwner::Opponents, true);
    // The opponent stays at the pole throughout, so the capture below comes from the button's
    // channel and not from standing there.
    AddBot(BattleTeam::Opponents, pole.Position);
    match.PlaceHero(pole.Position);
    modes.Rules().RequestObjectiveInteract();
    StepObjectives(1.3f);
    EXPECT_EQ(prompt.ObjectiveChannelText, "Đang cướp Cờ C...");
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Opponents);
    StepObjectives(0.1f);
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Local);
    // A stolen pole starts with its flag down, so the same button now offers to hoist it. Once
    // that is done there is nothing left to interact with.
    EXPECT_EQ(prompt.ObjectiveInteractLabel, "KÉO CỜ");

    modes.Rules().RequestObjectiveInteract();
    StepObjectives(1.2f);
    EXPECT_TRUE(pole.IsHoistedTop);
    EXPECT_FALSE(prompt.CanPlayerInteractObjective);
}

TEST_F(FlagsTest, AChannelSurvivesAStepOutOfTheZoneButNotMore) {
    match.PlaceHero(poles[0].Position);
    modes.Rules().RequestObjectiveInteract();
    StepObjectives(0.1f);
    // Points away from pole 1, so that leaving pole 0 does not bring the hero nearer to that one.
    // The channel must survive at 5.1 units and break at 5.3.
    const glm::vec3 outward = glm::normalize(eng::flat(poles[0].Position - poles[1].Position));
    match.PlaceHero(poles[0].Position + outward * 5.1f);
    StepObjectives(0.1f);
    EXPECT_TRUE(prompt.IsPlayerChannelingObjective);
    match.PlaceHero(poles[0].Position + outward * 5.3f);
    StepObjectives(1);
    EXPECT_FALSE(prompt.IsPlayerChannelingObjective);
    EXPECT_EQ(poles[0].OwnerTeam, GoalOwner::Nobody);
}

TEST_F(FlagsTest, PolesEarnPointsAndBlueWinsATie) {
    Own(poles[0], GoalOwner::Local, false);
    Own(poles[1], GoalOwner::Opponents, true);
    StepObjectives(10.05f);
    // In the same time the hoisted pole earns twice as much as the one with its flag down.
    EXPECT_EQ(state.Match->ScoreBlue, 35);
    EXPECT_EQ(state.Match->ScoreRed, 70);

    for (CtfFlagpoleState& pole : poles) Own(pole, GoalOwner::Local, true);
    StepObjectives(2);
    // Three times the single hoisted pole's rate would be about 42 points in 2 seconds; with all
    // three poles on one side 50 are expected.
    EXPECT_EQ(state.Match->ScoreBlue, 35 + 50);

    state.Match->ScoreBlue = state.Match->ScoreRed = 1000;
    StepObjectives(kDt);
    EXPECT_EQ(match.Won, true);
}

TEST_F(FlagsTest, SliderHeightsFollowThePole) {
    // A pole of 6 gives 0.28 * 6 = 1.68 and 0.84 * 6 = 5.04. For 2.8 the same factors give 0.784
    // and 2.352, so the lower limits 1.05 and 3.0 apply.
    for (const auto& [height, base, top] : {std::array{2.8f, 1.05f, 3.0f}, std::array{6.0f, 1.68f, 5.04f}}) {
        const CtfFlagpoleState pole = modes.Props().BuildAuthenticCtfFlagpole(3, kAside, false, height);
        EXPECT_NEAR(pole.BaseSliderY, base, 0.001f);
        EXPECT_NEAR(pole.TopSliderY, top, 0.001f);
    }
}

class TreasureTest : public ModeTest {
protected:
    void SetUp() override {
        StartAlone(GameMode::Treasure);
        // Ingots pay points of their own and would disturb the scores checked here.
        for (const auto& ingot : treasure.TreasureIngots) ingot->setActive(false);
    }
    glm::vec3 Chest() const { return treasure.TreasureChestGo->position(); }
    TreasureGoal& treasure = state.Goals->Treasure;
};

TEST_F(TreasureTest, TheMarksOfChestAndVaultsLastAsLongAsTheMatch) {
    const auto marks = [&] {
        std::size_t count = 0;
        for (const auto& prop :
             {treasure.TreasureChestGo, treasure.BlueTreasureVaultGo, treasure.RedTreasureVaultGo})
            count += prop->getAllInSubtree<PdeVfxInstance>().size();
        return count;
    };
    const std::size_t before = marks();
    EXPECT_GE(before, 6u);
    // Runs the whole match, not just the objectives, so effects that expire would be missing from
    // the second count.
    match.Run(60);
    EXPECT_EQ(marks(), before);
}

TEST_F(TreasureTest, TheHeroEquipsCarriesAndDeliversTheChest) {
    // The rival stands right at the chest, yet must not take it while the hero's channel runs. The
    // channel ends between 0.70 and 0.75 seconds.
    const BotActor& rival = AddBot(BattleTeam::Opponents, Chest());
    match.PlaceHero(Chest() + glm::vec3(3.9f, 0, 0));
    // Set by hand to show that equipping the chest ends the flight.
    state.Motion->Wing.IsWingFlying = true;
    modes.Rules().RequestObjectiveInteract();
    StepObjectives(0.7f);
    EXPECT_FALSE(treasure.PlayerCarryingTreasure);
    StepObjectives(0.05f);
    ASSERT_TRUE(treasure.PlayerCarryingTreasure);
    EXPECT_FALSE(rival.CarryingTreasure);
    EXPECT_FALSE(state.Motion->Wing.IsWingFlying);
    EXPECT_TRUE(treasure.PlayerCarriedFlagVisual->isBelow(state.Body->PlayerGo));
    EXPECT_EQ(state.Goals->Prompt.ObjectiveInteractLabel, "THẢ RƯƠNG");

    // A delivery worth 200, the amount Red gets in the next test, would lead to 1180; the score
    // stops at 1000 and the match is won.
    state.Match->ScoreBlue = 980;
    match.PlaceHero(treasure.BlueTreasureVaultGo->position() + glm::vec3(0, 0, 3.89f));
    StepObjectives(kDt);
    EXPECT_EQ(state.Match->ScoreBlue, 1000);
    EXPECT_EQ(match.Won, true);
    EXPECT_FALSE(treasure.PlayerCarriedFlagVisual);
    EXPECT_FALSE(rival.CarryingTreasure);
}

TEST_F(TreasureTest, WalkingAwayCancelsTheChannelAndLetsABotTakeTheChest) {
    BotActor& rival = AddBot(BattleTeam::Opponents, Chest());
    match.PlaceHero(Chest());
    modes.Rules().RequestObjectiveInteract();
    StepObjectives(0.3f);
    match.PlaceHero(kAside);
    // A single step both cancels the channel and hands the chest to the waiting rival.
    StepObjectives(kDt);
    EXPECT_FALSE(state.Goals->Prompt.IsPlayerChannelingObjective);
    EXPECT_EQ(treasure.TreasureCarrierTeam, GoalOwner::Opponents);
    EXPECT_EQ(ToastCount("<Đội Đỏ> Bot 0 đã Đeo Rương!"), 1);

    // The other side's vault must not pay, so the score stays 0 until the rival reaches his own.
    rival.Root->setPosition(treasure.BlueTreasureVaultGo->position());
    StepObjectives(kDt);
    EXPECT_EQ(state.Match->ScoreRed, 0);
    rival.Root->setPosition(treasure.RedTreasureVaultGo->position());
    StepObjectives(1);
    EXPECT_EQ(state.Match->ScoreRed, 200);
    EXPECT_FALSE(rival.CarriedObjectiveVisual);
}

TEST_F(TreasureTest, ACarrierWhoLeavesDropsTheChestAndItReturnsAfter25Seconds) {
    BotActor& carrier = AddBot(BattleTeam::Local, Chest());
    StepObjectives(kDt);
    const glm::vec3 away = treasure.TreasureResetPos + glm::vec3(2.6f, 0, 0);
    carrier.Root->setPosition(away);
    // Removing the carrier must leave the chest where he stood, 2.6 units from its usual place.
    // The hero is far away, so nobody picks it up during the wait, and 24.9 + 0.2 seconds step
    // across the 25.
    match.Battle().Actors().Life().Remove(carrier);
    ASSERT_TRUE(treasure.TreasureChestGo->active());
    StepObjectives(24.9f);
    EXPECT_LT(eng::flatDistance(Chest(), away), 0.01f);
    StepObjectives(0.2f);
    EXPECT_EQ(Chest(), treasure.TreasureResetPos);
    EXPECT_EQ(ToastCount("Kho báu đã được thiết lập lại ở trung tâm!"), 1);
}

TEST_F(TreasureTest, TheHeroGetsAnIngotBeforeABotAndTheIngotMovesOn) {
    eng::Object& ingot = *treasure.TreasureIngots.at(7);
    ingot.setActive(true);
    ingot.setPosition(kAside);
    // Hero and bot stand on the same spot as the ingot, so distance cannot decide who gets it.
    AddBot(BattleTeam::Opponents, kAside);
    StepObjectives(kDt);
    EXPECT_EQ(state.Match->ScoreBlue, 50);
    EXPECT_EQ(state.Match->ScoreRed, 0);
    EXPECT_NE(ingot.position(), kAside);
}

TEST_F(ModeTest, TheHeroStartsBesideHisOwnVaultOnEitherSideOfEveryTreasureMap) {
    for (const MapSide side : {MapSide::Blue, MapSide::Red}) {
        // Has to be set before the start. The vault named blue is the hero's own on both sides.
        state.Setup->CustomPracticePlayerTeam = side;
        for (const char* map : {"LEVEL14", "LEVEL19", "LEVEL20", "LEVEL23", "LEVEL35"}) {
            match.Start({.Map = map, .Mode = GameMode::Treasure, .Bots = 0});
            EXPECT_LT(
                glm::distance(match.HeroPosition(), state.Goals->Treasure.BlueTreasureVaultGo->position()),
                20)
                << map << " " << static_cast<int>(side);
        }
    }
}

TEST_F(ModeTest, TheObjectivesOfEveryMapStandOnOpenFloor) {
    int checked = 0;
    for (const MapLevelRef& map : LumivexDataManager::Instance()->Maps().MapLevels) {
        const GameMode mode = GetOfficialEngineModeForMap(map.get());
        if (mode != GameMode::Domination && mode != GameMode::CaptureTheFlag && mode != GameMode::Treasure)
            continue;
        match.Start({.Map = map->Code, .Mode = mode, .Bots = 0});
        std::vector<glm::vec3> points{state.Arena->CaptureCenter};
        // The poles of the scenery are solid themselves.
        for (const CtfFlagpoleState& pole : state.Goals->Flags.CtfPoles)
            points.push_back(pole.Position + eng::kRight);
        for (const eng::Object* vault :
             {state.Goals->Treasure.BlueTreasureVaultGo, state.Goals->Treasure.RedTreasureVaultGo}) {
            // Maps of the other modes may have no vaults, so null ones are skipped.
            if (vault) points.push_back(vault->position());
        }
        for (const glm::vec3& point : points) {
            const std::string where =
                eng::format("{0} at {1}, {2}, {3}", map->Code, point.x, point.y, point.z);
            EXPECT_NEAR(point.y, state.Arena->ActiveMapNav->FloorY, 0.3f) << where;
            EXPECT_TRUE(state.Arena->ActiveMapNav->IsWalkableWorldXZ(point.x, point.z)) << where;
        }
        ++checked;
    }
    // Without this the test would pass even if no map had been selected.
    EXPECT_GT(checked, 0);
}

} // namespace
} // namespace lumivex
