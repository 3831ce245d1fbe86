/*
 * Tests what bots do in a running battle: whom they target, how they move, shoot and cast, which
 * goals they walk to, and how poison, death and respawn treat them. The fixture starts a team
 * battle, and tests that need another mode, another map or a clean field for each case start
 * again. Most tests place actors, write their timers and health directly to bring about one
 * situation, advance the battle with StepBots, and read the outcome from the actors, the probes or
 * the kill reports. A few ask the choosing functions without any step. The last test needs no
 * battle and checks a plain function.
 */
#include "battle/actors/actor_kinds.h"
#include "battle/actors/actor_life.h"
#include "battle/bots/bot_body.h"
#include "battle/bots/bot_choices.h"
#include "battle/bots/bot_moves.h"
#include "battle/bots/bot_targets.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "tests/battle/modes/mode_test.h"
#include "tests/support/recording_room.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

namespace lumivex {
namespace {

class BotsTest : public ModeTest {
protected:
    void SetUp() override { StartAlone(GameMode::TeamBattle); }

    // Bots that must not move are compared with this position exactly, so the height has to be the
    // one at which they stand on the ground.
    static glm::vec3 At(float x, float z) { return {x, 0.14f, z}; }
    /// A bot that neither casts skills nor changes its weapon.
    BotActor& AddPlainBot(BattleTeam team, const glm::vec3& position, int index = 0) {
        BotActor& bot = AddBot(team, position, index);
        // The cooldowns are far longer than the tests run, so what a test sees comes from the gun
        // or from a state it has set itself.
        bot.SkillCds = {1000, 1000};
        bot.BotWeaponSwapCd = 1000;
        return bot;
    }
    /// It is seen and hit, but does nothing itself.
    BotActor& AddDummy(BattleTeam team, const glm::vec3& position) {
        BotActor& dummy = AddBot(team, position);
        // The position sent by the network is the place where it already stands, so it has nowhere
        // to go. The large health lets it outlive the attacks, and tests that want it dead lower
        // Hp afterwards.
        dummy.IsRemoteOnlinePlayer = true;
        dummy.RemoteNetTargetPos = position;
        dummy.Hp = dummy.MaxHp = 100'000;
        return dummy;
    }
    // Asks for the choice without advancing time, so several expectations can follow each other
    // while positions and timers stay as set.
    BotTarget TargetOf(BotActor& bot) {
        const BotFrameRates rates(kDt);
        return match.Battle().Bots().Targets().ChooseTarget(
            {.Bot = bot, .Rates = rates, .Position = bot.Root->position()});
    }
    static float Lost(const BotActor& actor) { return actor.MaxHp - actor.Hp; }
};

TEST_F(BotsTest, AVisibleEnemyGoesBeforeANearerHiddenOneAndBonusesBeforeDistance) {
    BotActor& bot = AddBot(BattleTeam::Local, At(0, 0));
    AddBot(BattleTeam::Local, At(1, 0));
    BotActor& hidden = AddBot(BattleTeam::Opponents, At(0, 5));
    BotActor& near = AddBot(BattleTeam::Opponents, At(0, -10));
    BotActor& far = AddBot(BattleTeam::Opponents, At(17, 0));
    // The box covers x from -2 to 2 and z from 2.5 to 3.5. It cuts the line to the enemy at z 5
    // and leaves those to z -10 and x 17 open.
    match.AddBox({0, 2, 3}, {4, 4, 1});
    EXPECT_EQ(TargetOf(bot).Actor, &near);

    // At 30 % health the enemy 17 m away is preferred to the healthy one at 10 m, so the bonus
    // outweighs 7 m.
    far.Hp = 0.3f * far.MaxHp;
    EXPECT_EQ(TargetOf(bot).Actor, &far);
    // Protection rules out one visible enemy and stealth the other. The one behind the box is then
    // still returned, but not as seen.
    far.SpawnProtection = 1;
    near.StealthTimer = 1;
    EXPECT_EQ(TargetOf(bot).Actor, &hidden);
    EXPECT_FALSE(TargetOf(bot).InSight);
}

TEST_F(BotsTest, TheHeroIsSeenUnlessStealthOrAConcussionHidesHim) {
    BotActor& bot = AddBot(BattleTeam::Opponents, At(0, 0));
    match.PlaceHero(At(0, 6));
    EXPECT_TRUE(TargetOf(bot).InSight);
    // A concussed bot keeps the hero as its target and merely loses sight of him.
    bot.ConcussBlindTimer = 1;
    EXPECT_TRUE(TargetOf(bot).IsPlayer);
    EXPECT_FALSE(TargetOf(bot).InSight);

    state.Status->StealthTimer = 5;
    EXPECT_FALSE(TargetOf(bot).Exists());
    // No step has run, so stealth and concussion are both still on. At 2 m neither hides the hero,
    // while at 6 m he was no target at all.
    match.PlaceHero(At(0, 2));
    EXPECT_TRUE(TargetOf(bot).InSight);
    // With this timer on, stealth hides him even at 2 m.
    state.Status->CounterReconTimer = 1;
    EXPECT_FALSE(TargetOf(bot).Exists());
}

TEST_F(BotsTest, BuffsMultiplyTheSpeedButNotACarriers) {
    BotActor bot;
    bot.OverdriveTimer = bot.SpeedTimer = bot.StealthTimer = bot.MagneticSlowTimer = 1;
    EXPECT_NEAR(BotMoveSpeed(state, bot), 5.25f, 0.01f);
    // The product is about 1.85, far below the 5.25 before, although all four timers are still
    // running.
    bot.CarryingTreasure = true;
    EXPECT_NEAR(BotMoveSpeed(state, bot), 3.55f * 0.58f * 0.9f, 0.001f);
    // As a trap slows it.
    bot.AegisSlowTimer = 4;
    // The ratio is the share taken away: 1 - 0.3 leaves 0.7 of the speed, about 1.30.
    bot.AegisSlowRatio = 0.3f;
    EXPECT_NEAR(BotMoveSpeed(state, bot), 3.55f * 0.58f * 0.9f * 0.7f, 0.001f);
}

TEST_F(BotsTest, ADashHitsOnceAtAnyFrameRateAndEndsWithAGunInHand) {
    // A hit test made per frame could strike more often at 120 frames a second or miss at 30, so
    // both rates must give the same damage.
    for (const float dt : {1 / 30.0f, 1 / 120.0f}) {
        StartAlone(GameMode::TeamBattle);
        BotActor& assassin = AddPlainBot(BattleTeam::Local, At(0, 0), NumberOf(Occupation::Assassin));
        const BotActor& victim = AddDummy(BattleTeam::Opponents, At(0, 2.5f));
        // Keeps the gun silent, so the whole loss comes from the dash. One hit costs 340, and a
        // second would make it 680.
        assassin.FireTimer = 1000;
        // Starting in the windup leads to the dash without casting the skill, whose cooldown
        // AddPlainBot has blocked.
        assassin.SpurtWindupTimer = 0.1f;
        StepBots(0.7f, dt);
        EXPECT_EQ(Lost(victim), 340) << dt;
        EXPECT_EQ(assassin.WeaponModelId, "mesh/weapon/pistol_01/rv1_lod0");
    }
}

TEST_F(BotsTest, ABotFiresOnlyWhileItFacesItsTargetAndWallsStopIt) {
    BotActor& bot = AddPlainBot(BattleTeam::Local, At(0, 0));
    const BotActor& victim = AddDummy(BattleTeam::Opponents, At(0, -8));
    // A reference, so each expectation below reads the current count.
    const int& shots = state.Probes->DebugBotShotsFiredCount;
    // The gun is ready at once, but the victim stands behind the bot. No shot in the first 0.03 s
    // shows that it waits until it has turned.
    bot.FireTimer = 0;
    StepBots(0.03f);
    EXPECT_EQ(shots, 0);
    StepBots(2);
    EXPECT_GE(shots, 6);
    EXPECT_GT(Lost(victim), 0);

    const float lost = Lost(victim);
    // The wall stands between z -7.25 and -6.75, in front of the victim at -8, and is too wide to
    // be walked around in 2 s. Only the damage is compared, not the number of shots.
    match.AddBox({0, 3, -7}, {200, 6, 0.5f});
    StepBots(2);
    EXPECT_EQ(Lost(victim), lost);
}

TEST_F(BotsTest, LaunchersFireProjectilesAndLoseThatFramesMove) {
    struct Case {
        int index;
        ExplosionKind kind;
        float splash;
        bool gas;
    };
    // Splash and gas are independent: the bolt poisons without splash, the rocket and the bow
    // splash without gas, and the shell does both.
    for (const Case& c :
         {Case{5, ExplosionKind::Rocket, 2.95f, false}, Case{8, ExplosionKind::Bow, 2.95f, false},
          Case{3, ExplosionKind::CrossbowBolt, 0, true},
          Case{7, ExplosionKind::LauncherShell, 2.95f, true}}) {
        StartAlone(GameMode::TeamBattle);
        BotActor& bot = AddPlainBot(BattleTeam::Opponents, At(0, 0), c.index);
        AddDummy(BattleTeam::Local, At(0, 18));
        bot.FireTimer = 0;
        StepBots(kDt);
        const auto flying = match.Battle().Ordnance().Flying().Active();
        // Stops the test before flying[0] would be read from an empty list.
        ASSERT_EQ(flying.size(), 1u) << c.index;
        EXPECT_EQ(flying[0].Kind, c.kind);
        EXPECT_EQ(flying[0].SplashRadius, c.splash);
        EXPECT_EQ(flying[0].AppliesGasPoison, c.gas);
        EXPECT_EQ(flying[0].OwnerName, bot.Name);
        // Exact equality, since the bot gives up its whole movement in the frame it fires.
        EXPECT_EQ(bot.Root->position(), At(0, 0));
    }
}

TEST_F(BotsTest, ANearbyTrapIsShotBeforeAFarEnemy) {
    AddPlainBot(BattleTeam::Opponents, At(0, 0)).FireTimer = 0;
    const BotActor& enemy = AddDummy(BattleTeam::Local, At(0, 20));
    // The trap is about 7.1 m away and the enemy 20 m. A single frame is stepped with the gun
    // ready, so the first shot shows which of them was chosen.
    const DeployablePtr trap = match.Battle().Ordnance().Placed().PlaceTrap({.Position = At(5, 5)});
    StepBots(kDt);
    EXPECT_LT(trap->Hp, trap->MaxHp);
    EXPECT_EQ(Lost(enemy), 0);
}

TEST_F(BotsTest, SkillsAreCastByClassDistanceAndNeed) {
    struct Case {
        Occupation occupation;
        float enemyAt, allyHpShare;
        bool casts;
    };
    // The pairs enclose the limits: the gunner casts at 17 m but not at 19 m, the assassin at 7 m
    // but not at 5 m. The guardian casts for an ally at 70 % health although the enemy is 50 m
    // away, while the chemist doesn't at 75 %.
    for (const Case& c :
         {Case{Occupation::Gunner, 17, 1, true}, Case{Occupation::Gunner, 19, 1, false},
          Case{Occupation::Assassin, 5, 1, false}, Case{Occupation::Assassin, 7, 1, true},
          Case{Occupation::Guardian, 50, 0.7f, true}, Case{Occupation::Chemist, 10, 0.75f, false}}) {
        StartAlone(GameMode::TeamBattle);
        BotActor& bot = AddPlainBot(BattleTeam::Local, At(0, 0), NumberOf(c.occupation));
        AddDummy(BattleTeam::Opponents, At(0, c.enemyAt));
        AddDummy(BattleTeam::Local, At(8, 0)).Hp *= c.allyHpShare;
        bot.SkillCds = {0, 0};
        StepBots(kDt);
        // A cast is recognised by its cooldown, which starts at 0 and is at least 9.5 after one
        // frame only if the skill was used.
        EXPECT_EQ(bot.SkillCds[0] >= 9.5f, c.casts) << NumberOf(c.occupation) << " " << c.enemyAt;
        EXPECT_EQ(bot.SkillCds[1], 0);
    }
}

TEST_F(BotsTest, BotsOfBothSidesMoveOnFromAPoleTheyHaveHoisted) {
    StartAlone(GameMode::CaptureTheFlag);
    auto& poles = state.Goals->Flags.CtfPoles;
    for (const BattleTeam team : {BattleTeam::Local, BattleTeam::Opponents}) {
        const BotActor& bot = AddBot(team, At(0, 0));
        for (std::size_t open = 0; open < poles.size(); ++open) {
            for (CtfFlagpoleState& pole : poles) {
                // All poles belong to the bot's team, the open one too, so the hoisted flag alone
                // tells them apart. The goal must be the open pole in each position, for both
                // teams.
                pole.OwnerTeam = OwnerOfTeam(team);
                pole.IsHoistedTop = &pole != &poles[open];
            }
            EXPECT_EQ(ResolveBotModeObjectiveGoal(state, bot, {}), poles[open].Position)
                << static_cast<int>(team);
        }
    }
}

TEST_F(BotsTest, EqualSidesStartAtMirroredPoles) {
    StartAlone(GameMode::CaptureTheFlag);
    const auto& poles = state.Goals->Flags.CtfPoles;
    ASSERT_EQ(poles.size(), 3u);
    const auto distances = [&](BattleTeam team, const glm::vec3& base) {
        std::vector<float> found;
        for (std::size_t i = 0; i < poles.size(); ++i) {
            // The bots stay on the field, so each new one chooses a pole with its earlier team
            // mates present.
            const BotActor& bot = AddBot(team, At(0, 0));
            found.push_back(glm::distance(ResolveBotModeObjectiveGoal(state, bot, {}), base));
        }
        // Comparing with less_equal makes two equal neighbours count as unsorted, so the distances
        // must strictly grow: 10, 20, 30 passes and 10, 10, 30 fails.
        EXPECT_TRUE(std::ranges::is_sorted(found, std::less_equal())) << "two bots share a pole";
        return found;
    };
    const auto blue = distances(BattleTeam::Local, state.Arena->BlueBasePos);
    // Compares pair by pair: the first bot of one side must have about as far to go as the first
    // of the other, within 2 m, and so on.
    EXPECT_THAT(distances(BattleTeam::Opponents, state.Arena->RedBasePos),
                testing::Pointwise(testing::FloatNear(2), blue));
}

TEST_F(BotsTest, TheSidesTakeTurnsInShootingFirst) {
    std::vector<std::string> survivors;
    for (int duel = 0; duel < 2; ++duel) {
        StartAlone(GameMode::TeamBattle);
        // Steps nothing before the first duel and one frame before the second, so the duels begin
        // on different turns.
        StepBots(static_cast<float>(duel) * kDt);
        BotActor &ally = AddPlainBot(BattleTeam::Local, At(0, 0)),
                 &enemy = AddPlainBot(BattleTeam::Opponents, At(0, 5));
        // Turned to face the ally, so neither loses time turning.
        enemy.Root->setRotation(eng::euler(0, 180, 0));
        for (BotActor* bot : {&ally, &enemy}) {
            // With 1 health and a ready gun on both sides, whoever is handled first kills the
            // other before it can answer. Exactly one may survive.
            bot->Hp = 1;
            bot->FireTimer = 0;
        }
        StepBots(0.5f);
        ASSERT_NE(ally.Alive, enemy.Alive);
        survivors.push_back(ally.Alive ? "ally" : "enemy");
    }
    EXPECT_NE(survivors[0], survivors[1]);
}

TEST_F(BotsTest, AKnifeStrikesAtArmsLengthOnly) {
    BotActor& stabber = match.Battle().Actors().Factory().CreateBot({.Name = "Stabber",
                                                                     .Team = BattleTeam::Opponents,
                                                                     .Spawn = At(0, 0),
                                                                     .Kind = ActorKind::Minion,
                                                                     .MinionArchetype = kMinionKnife});
    const BotActor& victim = AddDummy(BattleTeam::Local, At(0, 12));
    while (Lost(victim) == 0 && stabber.Root->position().z < 11) StepBots(kDt);
    EXPECT_GT(Lost(victim), 0);
    // The victim stands at z 12, so the stabber must have passed z 7.7, within 4.3 m, when it
    // struck.
    EXPECT_GT(stabber.Root->position().z, 12 - 4.3f);
}

TEST_F(BotsTest, HoppingUphillABotStaysOnTheSlope) {
    for (const float dt : {1 / 60.0f, 1 / 20.0f}) {
        StartAlone(GameMode::TeamBattle);
        match.AddBox({0, 0, 12}, {8, 2, 24})->setRotation(eng::euler(-35, 0, 0));
        BotActor& bot = AddPlainBot(BattleTeam::Local, At(0, -2));
        bot.PatrolPoint = At(0, 40);
        float lowest = 0;
        while (bot.Root->position().z < 18) {
            // Starts the next hop as soon as the last has landed, so the bot climbs the whole
            // slope hopping.
            if (bot.HopOffsetY <= 0) bot.HopVelY = 2.95f;
            StepBots(dt, dt);
            const glm::vec3 feet = bot.Root->position();
            eng::Hit surface;
            // Looks down from 20 m above the feet, so the surface is found even when the feet have
            // sunk below it. As lowest begins at 0, only depths below the surface are kept.
            ASSERT_TRUE(eng::raycast({feet + eng::kUp * 20.0f, -eng::kUp}, 40, surface));
            lowest = std::min(lowest, feet.y - surface.point.y);
        }
        EXPECT_GT(lowest, -0.3f) << dt;
    }
}

TEST_F(BotsTest, ABotThatDropsOffALedgeStandsClearOfItsWall) {
    match.AddBox({0, 1, 0}, {6, 2, 6});
    // The wall of the box is at z 3, so the bot starts 5 cm beyond the edge. At the end it must
    // stand more than 28 cm from the wall, so the fall has to push it outwards.
    BotActor& bot = AddPlainBot(BattleTeam::Local, {0, 2.14f, 3.05f});
    bot.FootingY = 2.14f;
    bot.SpurtWindupTimer = 10; // It doesn't walk meanwhile.
    StepBots(1);
    EXPECT_LT(bot.Root->position().y, 0.5f);
    EXPECT_GT(bot.Root->position().z, 3.28f);
}

TEST_F(BotsTest, ABotDoesNotFallThroughACrackBetweenTwoParts) {
    // Each box is 6 m deep and centred 3.005 m from the middle, which leaves a crack 1 cm wide at
    // z 0, right below the bot's centre. A single ray straight down from there would pass through
    // it.
    for (const float side : {-1.0f, 1.0f}) match.AddBox({0, 1, side * 3.005f}, {6, 2, 6});
    BotActor& bot = AddPlainBot(BattleTeam::Local, {0, 2.14f, 0});
    bot.FootingY = 2.14f;
    bot.SpurtWindupTimer = 10;
    StepBots(1);
    EXPECT_GT(bot.Root->position().y, 2);
}

TEST_F(BotsTest, AHoppingBotNeverEndsInsideALowStep) {
    for (const float height : {0.25f, 0.35f, 0.45f, 0.6f}) {
        StartAlone(GameMode::TeamBattle);
        match.AddBox({0, height / 2, 6}, {8, height, 4});
        BotActor& bot = AddPlainBot(BattleTeam::Local, At(0, 2));
        // Lies beyond the step, which covers z from 4 to 8, so the bot has to cross it.
        bot.PatrolPoint = At(0, 40);
        int framesInside = 0;
        for (int frame = 0; frame < 240; ++frame) {
            if (bot.HopOffsetY <= 0) bot.HopVelY = 2.95f;
            StepBots(kDt);
            const glm::vec3 feet = bot.Root->position();
            // The feet count as inside when they are within the step's half widths of 4 and 2 and
            // more than 10 cm below its top.
            const bool inside = std::abs(feet.x) < 4 && std::abs(feet.z - 6) < 2 && feet.y < height - 0.1f;
            framesInside += inside ? 1 : 0;
        }
        EXPECT_LT(framesInside, 12) << height << " m high"; // Its height follows the ground smoothly.
    }
}

TEST_F(BotsTest, WhatABotLeavesBehindKillsInItsName) {
    // The killer is a dummy 30 m away, so the kill can come only from what was left behind,
    // credited through its name and reference.
    BotActor& killer = AddDummy(BattleTeam::Opponents, At(-30, 0));
    OrdnanceFacade& ordnance = match.Battle().Ordnance();
    const DamageCredit credit{.Name = killer.Name, .Bot = killer.Ref(), .WeaponRes = "grenade"};
    const std::vector<std::pair<const char*, std::function<void(BotActor&)>>> attacks{
        {"gas",
         [&](BotActor&) {
             ordnance.Placed().SpawnGasPoisonCloud(At(0, 0), 100, BattleTeam::Opponents, false, credit);
         }},
        {"poison",
         [&](BotActor& victim) { PoisonActor(match.Battle().Effects(), victim, 6, 100, false, credit); }},
        {"trap",
         [&](BotActor&) {
             ordnance.Placed().PlaceTrap({.Owner = DeployableOwner::Bot,
                                          .OwnerTeam = BattleTeam::Opponents,
                                          .Position = At(0, 1),
                                          .Credit = credit});
         }},
        {"arrow", [&](BotActor&) {
             // Starts 5 m from the victim and flies towards it at 30 m/s, so it arrives after
             // about 0.17 s.
             ordnance.Flying().SpawnProjectile({.Kind = ExplosionKind::Bow,
                                                .Start = {0, 0.7f, 5},
                                                .Velocity = {0, 0, -30},
                                                .SplashRadius = 5,
                                                .Damage = 90,
                                                .OwnerTeam = BattleTeam::Opponents,
                                                .OwnerName = killer.Name,
                                                .OwnerBot = killer.Ref(),
                                                .Explosive = true});
         }}};
    for (const auto& [name, attack] : attacks) {
        BotActor& victim = AddDummy(BattleTeam::Local, At(0, 0));
        victim.Hp = 60;
        const int before = killer.Kills;
        attack(victim);
        // Long enough for a poison tick, which takes 2 s, and shorter than a respawn, so a victim
        // killed at once is still dead afterwards.
        match.Run(4);
        EXPECT_FALSE(victim.Alive) << name;
        EXPECT_EQ(killer.Kills, before + 1) << name;
        ASSERT_FALSE(match.Kills.empty());
        EXPECT_EQ(match.Kills.back().Killer, killer.Name) << name;
        // A cloud or trap left on the field could kill the next victim and spoil its credit.
        state.Field->Deployables.clear();
        match.Battle().Actors().Life().Remove(victim);
    }
}

TEST_F(BotsTest, PoisonTicksEveryTwoSecondsAndPlagueSpreadsWithinTheTeam) {
    BotActor& sick = AddDummy(BattleTeam::Opponents, At(0, 0));
    // 4.9 m and 5.1 m enclose the range of 5 m within which the plague spreads. The enemy is only
    // 1 m away but belongs to the other team.
    BotActor& neighbour = AddDummy(BattleTeam::Opponents, At(4.9f, 0));
    const BotActor& distant = AddDummy(BattleTeam::Opponents, At(-5.1f, 0));
    const BotActor& healthy = AddDummy(BattleTeam::Opponents, At(0, -2));
    const BotActor& enemy = AddDummy(BattleTeam::Local, At(0, 1));
    // Poison ends at full health, so the two start slightly hurt.
    sick.Hp -= 10;
    neighbour.Hp -= 10;
    sick.PoisonTimer = 10;
    sick.PoisonDmgPerTick = 30;
    sick.IsPlagueInfected = true;
    sick.WeakenedTimer = 4;
    StepBots(2.05f);
    // The 10 were missing from the start, and one tick has passed in 2.05 s. It costs 80, not the
    // 30 set above, because the bot has the plague or is weakened.
    EXPECT_EQ(Lost(sick), 10 + 80);
    EXPECT_EQ(sick.WeakenedTimer, 0);
    EXPECT_TRUE(neighbour.IsPlagueInfected && healthy.IsPlagueInfected);
    // Timers don't go below 0, so a sum of 0 means that neither was poisoned.
    EXPECT_EQ(distant.PoisonTimer + enemy.PoisonTimer, 0);
    sick.Hp = sick.MaxHp;
    StepBots(0.6f);
    EXPECT_EQ(sick.PoisonTimer, 0) << "full health cures";
}

TEST_F(BotsTest, AWeakPoisonIsNoStrongerForOneThatHasEnded) {
    BotActor& bot = AddDummy(BattleTeam::Opponents, At(0, 0));
    // The strong poison is over before the cloud appears. Its 260 must not survive as the damage
    // of the new, weaker one, which brings 100.
    bot.BeginPoison({.Seconds = 0.5f, .DmgPerTick = 260});
    StepBots(0.6f);
    Deployables& placed = match.Battle().Ordnance().Placed();
    placed.SpawnGasPoisonCloud(At(0, 0), 100, BattleTeam::Local, true);
    match.Battle().Ordnance().StepField(1);
    EXPECT_GT(bot.PoisonTimer, 0);
    EXPECT_EQ(bot.PoisonDmgPerTick, 100);
}

TEST_F(BotsTest, WhoeverHasJustReturnedCatchesNoPoison) {
    BotActor& bot = AddDummy(BattleTeam::Opponents, At(0, 0));
    bot.SpawnProtection = 1;
    bot.BeginPoison({.Seconds = 12, .DmgPerTick = 260});
    EXPECT_EQ(bot.PoisonTimer, 0);
}

TEST_F(BotsTest, ABotKilledByPoisonDoesNothingMoreAndRespawnsProtected) {
    BotActor& bot = AddPlainBot(BattleTeam::Opponents, At(0, 0));
    AddDummy(BattleTeam::Local, At(0, 5));
    bot.FireTimer = 0;
    bot.Hp = 1;
    bot.PoisonTimer = 5;
    // The next tick is already due, so the bot dies in the very first frame. With its gun ready
    // and an enemy 5 m ahead it would otherwise have shot in that frame.
    bot.PoisonTickAccum = 2;
    StepBots(kDt);
    ASSERT_FALSE(bot.Alive);
    EXPECT_EQ(state.Probes->DebugBotShotsFiredCount, 0);
    EXPECT_FALSE(bot.HpFill->activeInHierarchy());

    // The two steps enclose the respawn, which comes between 4.1 and 4.25 s after the death.
    StepBots(4.1f);
    EXPECT_FALSE(bot.Root->active());
    StepBots(0.15f);
    EXPECT_TRUE(bot.Alive && bot.Root->active());
    EXPECT_EQ(bot.Hp, bot.MaxHp);
    EXPECT_NEAR(bot.SpawnProtection, 3, 0.1f);
}

TEST_F(BotsTest, AFallBelowTheKillPlaneKillsWithoutAKiller) {
    const BotActor& bot = AddPlainBot(BattleTeam::Opponents, At(0, 0));
    // Raises the plane above the standing height of 0.14, so the bot is below it without having to
    // fall.
    state.Arena->KillPlaneY = 1;
    StepBots(kDt);
    EXPECT_FALSE(bot.Alive);
    EXPECT_EQ(bot.RespawnTimer, 3.5f);
    // The report carries a fixed text for falling off the map in place of the bot's name, and the
    // other side gets no point.
    EXPECT_EQ(match.Kills.at(0).Victim, "Rơi Khỏi Bản Đồ");
    EXPECT_EQ(state.Match->ScoreBlue, 0);
}

TEST_F(BotsTest, AHopPeaksLowAndLands) {
    BotActor& bot = AddPlainBot(BattleTeam::Local, At(0, 0));
    bot.HopVelY = 2.95f;
    // Rising 0.22 m in 0.15 s from a speed of 2.95 means a pull of about 20 m/s², so the hop lands
    // after some 0.3 s. The check after 0.35 s finds both values reset to 0.
    StepBots(0.15f);
    EXPECT_NEAR(bot.HopOffsetY, 0.22f, 0.02f);
    StepBots(0.2f);
    EXPECT_EQ(bot.HopOffsetY, 0);
    EXPECT_EQ(bot.HopVelY, 0);
}

TEST_F(BotsTest, TheTeamRingStaysNearTheGroundBelowAThrownBot) {
    BotActor& bot = AddPlainBot(BattleTeam::Local, At(0, 0));
    const eng::Ref<eng::Object> ring = bot.Root->findInSubtree("TeamRing");
    const float standing = ring->position().y;
    bot.HopVelY = 6;
    StepBots(0.2f);
    match.Frames();
    // Makes sure the bot is really in the air, as otherwise a ring that simply moves with it would
    // pass too.
    ASSERT_GT(bot.Root->position().y, standing + 0.15f);
    EXPECT_NEAR(ring->position().y, standing, 0.01f);
}

TEST_F(BotsTest, OnlyTheHostOfASharedRoomRunsTheBots) {
    const BotActor& walker = AddPlainBot(BattleTeam::Local, At(0, 0));
    BotActor& dead = AddPlainBot(BattleTeam::Local, At(5, 0));
    Kill(dead);
    RecordingRoom room;
    room.members.resize(2);
    room.host = false;
    state.Outside->Room = &room;
    // 5 s is longer than a respawn takes, so the dead bot stays dead because this player isn't the
    // host.
    StepBots(5, 0.05f);
    EXPECT_EQ(walker.Root->position(), At(0, 0));
    EXPECT_FALSE(dead.Alive);

    room.host = true;
    StepBots(5, 0.05f);
    EXPECT_NE(walker.Root->position(), At(0, 0));
    EXPECT_TRUE(dead.Alive);
    // The room is a local variable, so the pointer must be cleared before it goes out of scope.
    // The checks above use EXPECT, which doesn't leave the test early and skip this line.
    state.Outside->Room = nullptr;
}

TEST_F(BotsTest, BotsFindTheRampsOfBothDecks) {
    for (const glm::vec3& deck : {glm::vec3(0, 2.54f, 18), glm::vec3(3, 2.54f, -20)}) {
        for (const glm::vec3& start : {At(-25, 0), At(0, 0), At(2, 32), At(24, -33)}) {
            StartAlone(GameMode::TeamBattle, "LEVEL13");
            BotActor& bot = AddPlainBot(BattleTeam::Local, start);
            bot.PatrolPoint = deck;
            float nearest = 100;
            // Gives the bot at most 600 steps of 0.05 s, that is 30 s, and stops as soon as it is
            // near enough.
            for (int i = 0; i < 600 && nearest > 2.5f; ++i) {
                // Set again before each step, so the deck stays the goal whatever the bot has done
                // with its patrol point meanwhile.
                bot.PatrolPoint = deck;
                StepBots(0.05f, 0.05f);
                nearest = std::min(nearest, glm::distance(bot.Root->position(), deck));
            }
            EXPECT_LE(nearest, 2.5f) << "from " << start.x << ", " << start.z << " to z " << deck.z;
        }
    }
}

TEST(AnimationStepIntervalTest, GrowsWithDistanceAndBehindTheCamera) {
    struct Case {
        int tier;
        float ahead, interval;
    };
    // A negative distance is behind the camera: tier 2 at -10 waits as long as at 25 ahead. A
    // higher tier shortens the wait, from 0.032 to 0 at 12 between tiers 1 and 2. The values are
    // compared exactly.
    for (const Case& c :
         {Case{0, 5, 0.016f}, Case{1, 12, 0.032f}, Case{1, 23, 0.048f}, Case{2, 12, 0}, Case{2, 14, 0.016f},
          Case{2, 25, 0.032f}, Case{2, -10, 0.032f}, Case{4, -8, 0}, Case{4, 27, 0}, Case{3, 29, 0.0165f}})
        EXPECT_EQ(AnimationStepInterval(c.tier, eng::kForward * c.ahead, eng::kForward), c.interval)
            << c.tier << " " << c.ahead;
}

} // namespace
} // namespace lumivex
