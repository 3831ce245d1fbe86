/*
 * Checks the zombie mode from the outbreak to the result: who turns, when the player becomes the
 * zombie hero, what that does to his health and weapon, and when the match is won or lost. Most
 * tests start a match with a chosen number of bots and then either step the objectives past the
 * twelve-second mark or trigger the outbreak directly. The claw test instead places two bots by
 * hand and steps only them. The fixture holds references to the actor list and the zombie goal,
 * which are used again after a restart within one test.
 */
#include "battle/actors/actor_kinds.h"
#include "battle/actors/hero_buffs.h"
#include "battle/modes/pickups.h"
#include "battle/modes/zombies.h"
#include "battle/state/battle_events.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/weapons/weapon_specs.h"
#include "content/occupation.h"
#include "engine/render.h"
#include "models/model_factory.h"
#include "tests/battle/modes/mode_test.h"

#include <tuple>

namespace lumivex {
namespace {

class ZombiesTest : public ModeTest {
protected:
    void Start(int survivors, std::string_view map = "LEVEL38") {
        match.Start({.Map = map, .Mode = GameMode::Zombie, .Bots = survivors});
    }
    // These bind to the state of the base fixture, which is constructed first. Tests call Start
    // repeatedly, so a new match must refill these objects and not replace them.
    ActorList& actors = *state.Actors;
    ZombieGoal& goal = state.Goals->Zombies;
};

TEST_F(ZombiesTest, TheOutbreakComesAfterTwelveSecondsAndCratesFollow) {
    Start(-1);
    // 11.9 s is just short of the outbreak, and the next 0.2 s carry the clock to 12.1. The blue
    // score counts humans and the red one mutants: 10:0 becomes 8:2 when two turn.
    StepObjectives(11.9f);
    EXPECT_EQ(state.Match->ScoreBlue, 10);
    EXPECT_EQ(state.Match->ScoreRed, 0);
    // Copied before the change, to show that the bot is converted where it stands.
    const glm::vec3 stoodAt = actors[0].Root->position();

    StepObjectives(0.2f);
    EXPECT_EQ(actors[0].Name, "Thủ Lĩnh Zombie");
    EXPECT_EQ(actors[0].Hp, 6500);
    EXPECT_EQ(actors[0].Root->position(), stoodAt);
    EXPECT_EQ(actors[1].Name, "Zombie Thợ Mỏ");
    EXPECT_EQ(actors[1].Hp, 3600);
    EXPECT_FALSE(actors[1].IsAlly());
    EXPECT_EQ(goal.ZombieSurvivorMoraleStacks, 1);
    EXPECT_EQ(state.Match->ScoreBlue, 8);
    EXPECT_EQ(state.Match->ScoreRed, 2);

    // The clock reaches 12.1 + 17.8 = 29.9 s without a crate; another 0.3 s pass the 30 s mark and
    // bring the first.
    StepObjectives(17.8f);
    EXPECT_TRUE(modes.Supplies().All().empty());
    StepObjectives(0.3f);
    ASSERT_EQ(modes.Supplies().All().size(), 1u);
    match.PlaceHero(modes.Supplies().All()[0].BasePos);
    modes.Supplies().UpdateMapSupplyItems(kDt);
    EXPECT_GT(state.Status->DamageSupplyTimer, 0) << "its label promises damage too";
    StepObjectives(26 * 7);
    EXPECT_EQ(modes.Supplies().All().size(), 6u);
}

TEST_F(ZombiesTest, WerewolfMapsBringWerewolvesAndASmallMatchOnlyOneMother) {
    Start(5, "LEVEL44");
    modes.Infection().TriggerAuthenticZombieOutbreak();
    EXPECT_EQ(actors[0].Name, "Sói Vương Đầu Đàn");
    EXPECT_FALSE(actors[1].IsMutant);
}

// Existing bots supply the mutants; room members never do. With one member and two bots one bot
// turns and three actors remain, while nine members without bots get two mutants on top, which
// makes eleven.
TEST_F(ZombiesTest, RoomMembersStayHumanAndWithoutBotsTheMutantsComeInAddition) {
    struct Case {
        int members, bots, mutants, actorsAfter;
    };
    for (const Case& c : {Case{1, 2, 1, 3}, Case{9, 0, 2, 11}, Case{2, 0, 1, 3}, Case{0, 0, 1, 1}}) {
        Start(c.members + c.bots);
        // Start creates plain bots, so the first ones are marked as room members before the
        // outbreak chooses.
        for (int i = 0; i < c.members; ++i) actors[i].IsRemoteOnlinePlayer = true;
        modes.Infection().TriggerAuthenticZombieOutbreak();
        EXPECT_EQ(actors.Count(), c.actorsAfter) << c.members;
        int mutants = 0;
        for (const BotActor& actor : actors) {
            EXPECT_FALSE(actor.IsMutant && actor.IsRemoteOnlinePlayer);
            mutants += actor.IsMutant;
        }
        EXPECT_EQ(mutants, c.mutants) << c.members;
        EXPECT_EQ(state.Match->ScoreRed, c.mutants) << c.members;
    }
}

// The bots are counted without the player. In infection, two bots and the hero are three humans,
// and one turning leaves two, which makes him the hero; with three bots he stays ordinary. The
// saviour sub-mode sets the limit one bot higher.
TEST_F(ZombiesTest, OneOfTheLastHumansBecomesTheHero) {
    for (const auto& [subMode, survivors, becomesHero] :
         {std::tuple(kZombieInfection, 3, false), std::tuple(kZombieInfection, 2, true),
          std::tuple(kZombieSaviour, 4, false), std::tuple(kZombieSaviour, 3, true)}) {
        state.Setup->SelectedZombieSubMode = subMode;
        Start(survivors);
        StepObjectives(12.1f);
        EXPECT_EQ(goal.IsLocalPlayerZombieHero, becomesHero) << subMode << " " << survivors;
    }
    // These lines look at the match of the last row, so that row has to be one in which he becomes
    // the hero.
    EXPECT_EQ(state.Vitals->PlayerHp, 4800);
    EXPECT_EQ(state.Vitals->PlayerShield, 1600);
    EXPECT_EQ(state.Loadout->WeaponSlots[2].ModelId, "stick_sh01");
    EXPECT_EQ(GetWeaponDamageStatRange(state, 2).Nominal, 1250) << "not that of the weapon it replaces";
}

// Overdrive raises the maximum health for a while. If it ended by taking its bonus back after the
// transformation had set 4800, the hero would drop below that, so the run of 6 outlasts the
// overdrive of 5.
TEST_F(ZombiesTest, ARageTakesNoHealthFromTheHeroWhomItMeets) {
    Start(2);
    const float own = state.Vitals->PlayerMaxHp;
    match.Battle().Actors().Buffs().BeginOverdrive(5, 0.9f);
    // Without a raised maximum the rest would prove nothing.
    ASSERT_GT(state.Vitals->PlayerMaxHp, own);
    modes.Infection().TransformLocalPlayerIntoZombieHero();
    match.Run(6);
    EXPECT_EQ(state.Vitals->PlayerMaxHp, 4800);
    EXPECT_EQ(state.Vitals->PlayerHp, 4800);
}

TEST_F(ZombiesTest, AHeroWhoHoldsTheThirdSlotHasTheStickInHisHandAtOnce) {
    Start(2);
    // The switch is only queued here; the single frame after it lets the match take it up before
    // the transformation.
    match.Input().SelectWeaponSlotQueued = 2;
    match.Frames(1);
    modes.Infection().TransformLocalPlayerIntoZombieHero();
    const auto held = state.Body->PlayerWeaponSocket->getInSubtree<eng::MeshRenderer>(true);
    ASSERT_TRUE(held);
    // Comparing mesh pointers works because loading the same model again yields the same shared
    // mesh.
    EXPECT_EQ(held->mesh().get(), LoadModelAssets("mesh/weapon/stick_sh01/rv1_lod0")->Mesh.get());
}

TEST_F(ZombiesTest, ListenersHearOfTheHunterStickOnceItIsInItsSlot) {
    Start(2);
    std::string announced;
    // The listener reads the slot at the moment of the event, so it would catch the old weapon if
    // the announcement came before the replacement.
    const auto listening = state.Events->OnWeaponSwitched.subscribe(
        [&](int, const std::string&) { announced = state.Loadout->WeaponSlots[2].ModelId; });
    modes.Infection().TransformLocalPlayerIntoZombieHero();
    EXPECT_EQ(announced, "stick_sh01");
}

TEST_F(ZombiesTest, TheHunterStickDoesNotOutlastItsMatch) {
    Start(2);
    const std::string ownWeapon = state.Loadout->WeaponSlots[2].ModelId;
    modes.Infection().TransformLocalPlayerIntoZombieHero();
    match.Start({.Bots = 0});
    EXPECT_EQ(state.Loadout->WeaponSlots[2].ModelId, ownWeapon);
}

// With four bots a single mutant appears. Its death brings the red score to 0, yet no result may
// be set, since it can still respawn; only the mark of permanent execution ends the match.
TEST_F(ZombiesTest, AMutantThatWillRespawnKeepsTheMatchGoing) {
    Start(4);
    StepObjectives(12.1f);
    Kill(actors[0]);
    StepObjectives(1);
    EXPECT_EQ(state.Match->ScoreRed, 0);
    EXPECT_FALSE(match.Won);
    actors[0].PermanentlyExecuted = true;
    StepObjectives(kDt);
    EXPECT_EQ(match.Won, true);
}

TEST_F(ZombiesTest, TheMatchIsLostWhenNoHumanLives) {
    // The only bot turns at the outbreak, which leaves the player as the last human.
    Start(1);
    StepObjectives(12.1f);
    EXPECT_FALSE(match.Won);
    state.Vitals->PlayerAlive = false;
    StepObjectives(kDt);
    EXPECT_EQ(match.Won, false);
}

// The survivor's 400 health lets one claw decide it, and the cleared fire timer lets the mutant
// strike within a single step. The mutant reference is used after the second bot is added, so the
// list must not move its entries.
TEST_F(ZombiesTest, AClawInfectsAWeakSurvivorAndMutantsNeverDrawGuns) {
    StartAlone(GameMode::Zombie);
    BotActor& mutant = AddBot(BattleTeam::Local, {0, 0.14f, 0}, NumberOf(Occupation::Assassin));
    BotActor& survivor = AddBot(BattleTeam::Local, {1, 0.14f, 0});
    ActorFactory& factory = match.Battle().Actors().Factory();
    factory.ConvertBotToAuthenticMutant(mutant, kMutantMiner, "Miner", false);
    mutant.FireTimer = 0;
    survivor.Hp = 400;
    goal.ZombieSurvivorMoraleStacks = 3;
    StepBots(kDt);
    EXPECT_EQ(survivor.Name, "[Nhiễm] Bot 1");
    EXPECT_EQ(survivor.MutantArchetype, kMutantGardener);
    EXPECT_EQ(ToastCount("Bot 1 đã bị lây nhiễm! Sĩ khí phe Người +48%!"), 1);
    ASSERT_EQ(match.Kills.size(), 1u);
    EXPECT_EQ(match.Kills[0].Killer, "Miner");

    const std::string claws = mutant.WeaponModelId;
    // Asking for the primary weapon must leave the claws in place.
    factory.SwitchBotActiveWeapon(mutant, mutant.PrimaryWeaponModelId);
    EXPECT_EQ(mutant.WeaponModelId, claws);
}

} // namespace
} // namespace lumivex
