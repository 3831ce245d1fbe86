/*
 * Checks which actors a boss stage brings, when they start to act and how a boss can be hit or can
 * hurt the hero. The tests start a match through the ModeTest fixture, set up the actors by hand,
 * advance bots or objectives by a given time and then read the battle state. Several rely on the
 * order of the actor list, in which a stage adds its boss first and its minions behind it.
 */
#include "battle/actors/boss_stages.h"

#include "avatar/actors/built_actor.h"
#include "battle/arena/boss_hit_shapes.h"
#include "battle/state/actor_list.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "tests/battle/modes/mode_test.h"

namespace lumivex {
namespace {

using BossStagesTest = ModeTest;

TEST_F(BossStagesTest, EachFamilyBringsItsOwnMinions) {
    struct Case {
        const char* scene;
        int stage;
        const char* bossName;
        std::vector<int> minions;
    };
    // Stage numbers 0 and 1 both yield a name with 1/3, as the third and fourth rows show. Minions
    // are compared by archetype and in the order they were added.
    for (const Case& c :
         {Case{"level10001", 3, "Ải 3/3: Kẻ Đồ Sát Siêu Bền [Bậc III]", {0, 0, 0, 0, 0}},
          Case{"level10002", 2, "Ải 2/3: Kẻ Đồ Sát Siêu Nhiệt [Quá Tải]", {1, 1, 1, 1}},
          Case{"level10003", 0, "Ải 1/3: Lõi Năng Lượng Nô Lệ", {2, 2, 2}},
          Case{"level10009", 1, "Ải 1/3: Chúa Tể Dung Nham", {0, 1, 0}},
          Case{"level10006", 1, "Ải 1/3: Thủ Lĩnh Kho Năng Lượng (Đợt 1)", {0, 1, 2, 0, 1}}}) {
        // Starting again in each round empties the list, so the new boss is at index 0.
        StartAlone(GameMode::TeamBattle);
        state.Setup->SelectedMapSceneId = c.scene;
        match.Battle().Actors().Bosses().SpawnBossStage(c.stage);
        EXPECT_EQ(state.Actors[0].Name, c.bossName);
        std::vector<int> minions;
        for (const BotActor& actor : *state.Actors) {
            if (actor.IsMonsterMinion) minions.push_back(actor.MinionArchetype);
        }
        EXPECT_EQ(minions, c.minions) << c.scene;
    }
}

TEST_F(BossStagesTest, ABossThatDiesInsideTheBotsFrameIsFollowedByANumberedStageThatActsInTheNext) {
    match.Start({.Map = "LEVEL10001", .Mode = GameMode::BossRaid});
    const int before = state.Actors->Count();
    BotActor& boss = state.Actors[3];
    // With one health point left and a poison tick due, the boss dies inside StepBots itself,
    // while the actors are being walked through.
    boss.Hp = 1;
    boss.PoisonTimer = 5;
    boss.PoisonTickAccum = 2;
    StepBots(kDt);

    ASSERT_EQ(state.Actors->Count(), before + 5);
    // The new boss is the first of the five added. This reference and the one to the old boss are
    // used after the list has grown, so growing must not move its elements.
    const BotActor& next = state.Actors[before];
    EXPECT_EQ(next.MaxHp, 32000);
    EXPECT_FLOAT_EQ(next.Root->localScale().y, 1.12f);
    EXPECT_EQ(next.SyncedNpcId, 16);
    // No movement yet: an actor added during the step must wait for the next one.
    EXPECT_EQ(next.SmoothedMoveInput, eng::kZero);
    StepBots(5, 0.05f);
    EXPECT_FALSE(boss.Alive);
    EXPECT_NE(next.SmoothedMoveInput, eng::kZero);
}

TEST_F(BossStagesTest, ABossWithoutKnownBonesHasItsWeakPointOnItsRoot) {
    StartAlone(GameMode::TeamBattle);
    BotActor& boss = state.Actors->Add();
    boss.IsBoss = boss.Alive = true;
    BuiltActor model;
    model.Root = eng::Object::create("Model");
    match.Battle().Actors().Factory().AdoptModel(boss, model, eng::kZero);

    const BossAimPoint nearest = GetClosestBossVulnerablePoint(state, boss, {0, 3, 5});
    EXPECT_EQ(nearest.Part, BossPart::WeakPoint);
    // Without bones to go by, the point is a fixed offset from the root, which stands at the
    // origin.
    EXPECT_EQ(nearest.Point, glm::vec3(0, 2.55f, 1.25f));
}

TEST_F(BossStagesTest, TheArenasShockwaveHurtsTheHeroOnlyNearTheBoss) {
    match.Start({.Map = "LEVEL10001", .Mode = GameMode::BossRaid});
    // A copied position, so both distances are measured from where the boss stood at the start.
    const glm::vec3 boss = state.Actors[3].Root->position();
    match.PlaceHero(boss + glm::vec3(0, 0, 8.6f));
    StepObjectives(6);
    EXPECT_EQ(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp);
    match.PlaceHero(boss + glm::vec3(0, 0, 8.4f));
    // The range ends between 8.4 and 8.6. The steps add up to 6 + 7.9 = 13.9 without harm, and the
    // hit falls within the following 0.2.
    StepObjectives(7.9f);
    EXPECT_EQ(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp);
    StepObjectives(0.2f);
    EXPECT_LT(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp);
}

} // namespace
} // namespace lumivex
