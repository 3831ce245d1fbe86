/*
 * Deals single blows, poisonings and falls in a started match and checks what they cost, who is
 * credited and what a shared room is told. The fixture begins without bots and strips the hero
 * bare, so the expected numbers come from what a test adds itself. Blows go through ToActors and
 * ToHero, lasting conditions through HeroConditions. The outcome is read from the battle state,
 * from the kills, toasts and result collected by the match, and from the messages recorded by the
 * room. State, hero and combat are references bound once, and tests go on using them after
 * starting the match again.
 */
#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/combat/damage_rolls.h"
#include "battle/combat/hero_damage.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "content/occupation.h"
#include "content/weapon_class.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/battle_match.h"
#include "tests/support/recording_room.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

namespace lumivex {
namespace {

/// A hero without skills or badge, alone on the flat floor.
class Damage : public testing::Test {
protected:
    // The body runs after the member references below are bound, which Start needs because it
    // writes through hero.
    Damage() { Start(); }

    // A test may call this again to change occupation or mode. That also drops the skills it has
    // learned so far, so Learn belongs after Start.
    void Start(Occupation occupation = Occupation::Guardian, GameMode mode = GameMode::TeamBattle) {
        match.Start({.Map = kFlatFloor, .Mode = mode, .Occupation = occupation, .Bots = 0});
        match.Player().EquippedBadgeRes.clear();
        match.Player().EquippedBossSkillIndex = -1;
        match.Player().SkillLevelsById.clear();
        // Many expectations build on this 5000: a blow of 3500 is survived, one of 9000 is deadly.
        hero.PlayerHp = hero.PlayerMaxHp = 5000;
    }
    static void Learn(int skillId, int level) { BattleMatch::Player().SkillLevelsById[skillId] = level; }

    // Overwrites the spawn point of the request, so bots stand three units along x from the hero,
    // on top of each other unless a test moves them.
    BotActor& Spawn(BotRequest request = {.Name = "Enemy"}) {
        request.Spawn = match.HeroPosition() + glm::vec3(3, 0, 0);
        return match.Battle().Actors().Factory().CreateBot(request);
    }
    void Hit(BotActor& victim, const ActorHit& hit) { combat.ToActors().ApplyBotDamage(victim, hit); }
    // FromLocalPlayer makes the blow the hero's own, with his bonuses, hit marker and kill credit.
    // A plain Hit without it gets none of these.
    void Shoot(BotActor& victim, int damage) { Hit(victim, {.Damage = damage, .FromLocalPlayer = true}); }
    /// Returns the health that it cost.
    float HurtHero(int damage, std::string_view attacker = "Enemy") {
        // Compares health alone, so damage soaked up by the shield counts as zero.
        const float before = hero.PlayerHp;
        combat.ToHero().ApplyDamageToPlayer(damage, attacker, kKillIconRocket);
        return before - hero.PlayerHp;
    }
    void TickConditions(float seconds, int framesPerSecond = 20) {
        // Rounding keeps the number of frames exact where the float product falls just short of a
        // whole number.
        for (int frame = 0; frame < eng::roundEven(seconds * static_cast<float>(framesPerSecond)); ++frame)
            combat.HeroConditions().TickPlayerMedicinesAndDebuffs(1.0f / static_cast<float>(framesPerSecond));
    }
    // May be called twice in a test to turn a guest into the host, because it writes the same room
    // again.
    void JoinSharedRoom(bool host) {
        room.host = host;
        room.members.resize(2);
        state.Outside->Room = &room;
    }

    // Declared before the match and so destroyed after it, since the battle state keeps a plain
    // pointer to the room.
    RecordingRoom room;
    BattleMatch match;
    BattleState& state = match.State();
    HeroVitals& hero = *state.Vitals;
    CombatFacade& combat = match.Battle().Combat();
};

// Both ends of the band have to turn up within 500 rolls, so a band that is too narrow fails as
// well as one that is too wide. A nominal 11 doesn't vary at all, 12 varies by one, 50 by two, and
// 0 is lifted to 1.
TEST_F(Damage, RollsStayInsideTheirBand) {
    for (const auto& [nominal, low, high] : {std::tuple{11, 11, 11}, {12, 11, 13}, {50, 48, 52}, {0, 1, 1}}) {
        std::set<int> rolled;
        for (int roll = 0; roll < 500; ++roll) rolled.insert(RollWeaponStatDamageVariance(state, nominal));
        EXPECT_EQ(*rolled.begin(), low);
        EXPECT_EQ(*rolled.rbegin(), high);
    }
}

TEST_F(Damage, StanceSkillsAndIronWallReduceWhatTheHeroTakes) {
    Start(Occupation::Gunner);
    EXPECT_EQ(HurtHero(100), 100);
    Learn(kSkillTenacity, 3);
    Learn(kSkillTransfer, 1);
    state.Loadout->ActiveWeapon().WeaponClass = WeaponClass::Shield;
    // Skills and shield together let 617.5 of 1000 through. Aiming, switched on below, lowers the
    // cost of the same blow by another 95.
    EXPECT_NEAR(HurtHero(1000), 617.5f, 0.01f);
    EXPECT_EQ(state.Status->StoredTransferDmg, 550);
    state.Input->AimToggled = true;
    EXPECT_NEAR(HurtHero(1000), 522.5f, 0.01f);

    // Starting anew takes the skills away, so the reductions above can't mix with Iron Wall.
    Start();
    match.Player().EquippedBossSkillIndex = kBossSkillIronWall;
    match.Player().BossSkillLevels[kBossSkillIronWall] = 1;
    // Iron Wall doesn't help at full health. This blow leaves 1500 of 5000, and from there a hit
    // of 100 costs 75.
    EXPECT_EQ(HurtHero(3500), 3500);
    EXPECT_NEAR(HurtHero(100), 75, 0.01f);
    EXPECT_TRUE(state.Status->IronWallVfxBrokenByHit);
}

// Four blows are dealt but two are announced: a refused hit raises no event, while one that the
// shield absorbs still does.
TEST_F(Damage, RollingAndProtectionRefuseAHitButAShieldOnlyAbsorbsIt) {
    const BotActor& attacker = Spawn();
    std::vector<std::optional<glm::vec3>> announced;
    const eng::Subscription listener =
        state.Events->OnPlayerDamagedDirectional.subscribe([&](auto from) { announced.push_back(from); });
    for (float* refusing : {&state.Motion->RollTimer, &hero.PlayerSpawnProtection}) {
        *refusing = 0.1f;
        EXPECT_EQ(HurtHero(100), 0);
        *refusing = 0;
    }
    hero.PlayerHp = 1000;
    hero.PlayerShield = 300;
    // The attacker is found by name regardless of case, which gives the event a position to point
    // at. Nobody matches no bot, so the later event carries no position.
    EXPECT_EQ(HurtHero(100, "ENEMY"), 0);
    EXPECT_EQ(state.Status->PlayerWoundTimer, 6);
    // The first hit has left 200 of the 300 shield, so 300 of these 500 reach the health.
    EXPECT_EQ(HurtHero(500, "Nobody"), 300);
    EXPECT_THAT(announced, testing::ElementsAre(attacker.Root->position(), std::nullopt));
}

// The first blow breaks the shield of 50 and sets off the armed barrier. The second finds it
// spent, otherwise the enemy would lose 815 twice. The push goes along positive x because that is
// where the enemy stands from the hero.
TEST_F(Damage, ABrokenBarrierExplodesOnceAndSparesAllies) {
    BotActor& enemy = Spawn();
    const BotActor& ally = Spawn({.Team = BattleTeam::Local});
    match.Player().BossSkillLevels[kBossSkillBarrier] = 5;
    hero.PlayerShield = 50;
    state.Status->BossBarrierArmed = true;
    HurtHero(100);
    HurtHero(100);
    EXPECT_EQ(enemy.MaxHp - enemy.Hp, 815);
    EXPECT_NEAR(enemy.BlastKnockbackVel.x, 4.2f, 0.01f);
    EXPECT_EQ(ally.Hp, ally.MaxHp);
}

// Red stands at 99, so this one death brings it to 100 and ends the match. Dying also wipes the
// streak and both timers.
TEST_F(Damage, TheHerosHundredthDeathLosesATeamBattle) {
    state.Match->ScoreRed = 99;
    state.Match->KillStreak = 4;
    state.Status->SpeedBoostTimer = state.Status->PlayerSlowTimer = 9;
    HurtHero(9000);
    EXPECT_FALSE(hero.PlayerAlive);
    EXPECT_EQ(state.Match->KillStreak, 0);
    EXPECT_EQ(state.Status->SpeedBoostTimer + state.Status->PlayerSlowTimer, 0);
    EXPECT_THAT(match.Kills,
                testing::ElementsAre(BattleMatch::Kill{"Enemy", "Chiến Binh VN", BattleTeam::Opponents,
                                                       std::string(kKillIconRocket)}));
    EXPECT_EQ(match.Won, false);
}

TEST_F(Damage, AnAlliedBotsDeathCanLoseATeamBattleToo) {
    // Both sides start level, so a point given to the wrong side would show up as a victory
    // instead of a defeat.
    state.Match->ScoreBlue = state.Match->ScoreRed = 98;
    Hit(Spawn({.Name = "Ally", .Team = BattleTeam::Local}), {.Damage = 99999});
    // At 99 there is no result yet. An empty Won passes here, while the comparison with false
    // below asks for a real defeat.
    EXPECT_FALSE(match.Won);
    Hit(Spawn({.Name = "Ally", .Team = BattleTeam::Local}), {.Damage = 99999});
    EXPECT_EQ(match.Won, false);
}

// The second call finds the hero dead and changes nothing, hence one death and one line in the
// kill feed. The borrowed 1000 comes off the maximum of 5000.
TEST_F(Damage, FallingOutScoresForNobodyAndTakesBorrowedHealthBack) {
    state.Status->BioOverreactionBonusMaxHp = 1000;
    combat.ToHero().KillPlayerOutOfBounds();
    combat.ToHero().KillPlayerOutOfBounds();
    EXPECT_EQ(state.Match->Deaths, 1);
    EXPECT_EQ(state.Match->ScoreRed, 0);
    EXPECT_EQ(hero.PlayerMaxHp, 4000);
    EXPECT_FALSE(state.Body->PlayerGo->active());
    ASSERT_EQ(match.Kills.size(), 1u);
    EXPECT_EQ(match.Kills[0].Victim, "Rơi Khỏi Bản Đồ");
}

// A hit on a protected enemy shows no marker. Weakness makes the hero's 400 into 500, and the
// marker shows all of it although the shield keeps 200 from the health. For the small shot 2
// becomes 2.5 and ends as 2.
TEST_F(Damage, TheHitMarkerShowsBonusesButNotTheVictimsShield) {
    BotActor& enemy = Spawn();
    std::vector<int> shown;
    const eng::Subscription listener =
        state.Events->OnHitTarget.subscribe([&](int damage, bool) { shown.push_back(damage); });
    enemy.SpawnProtection = 1;
    Shoot(enemy, 40);
    enemy.SpawnProtection = 0;
    enemy.WeakenedTimer = 1;
    Shoot(enemy, 2);
    enemy.ShieldHp = 200;
    enemy.ShieldTimer = 1;
    Shoot(enemy, 400);
    // Not the hero's blow, so it shows no marker and gains nothing from the weakness that is still
    // running.
    Hit(enemy, {.Damage = 40});
    EXPECT_THAT(shown, testing::ElementsAre(2, 500));
    EXPECT_EQ(enemy.MaxHp - enemy.Hp, 2 + 300 + 40);
}

TEST_F(Damage, KillsCountStreaksFirstBloodAndOneRevenge) {
    std::vector<KillBannerEvent> banners;
    const eng::Subscription listener = state.Events->OnKillBannerDetailed.subscribe(
        [&](const KillBannerEvent& kill) { banners.push_back(kill); });
    // Default bots are called Enemy, so the first kill counts as revenge. It uses the grudge up,
    // and the second bot of that name doesn't count.
    state.Match->LastKillerBotName = "Enemy";
    BotActor& first = Spawn();
    Shoot(first, 9000);
    // A shot at a corpse must add neither a banner nor a point.
    Shoot(first, 9000);
    Shoot(Spawn(), 9000);
    ASSERT_EQ(banners.size(), 2u);
    EXPECT_TRUE(banners[0].IsFirstBlood && banners[0].IsRevenge);
    EXPECT_FALSE(banners[1].IsFirstBlood || banners[1].IsRevenge);
    EXPECT_EQ(banners[1].Streak, 2);
    EXPECT_EQ(state.Match->ScoreBlue, 2);
    EXPECT_FLOAT_EQ(first.RespawnTimer, 4.2f);
}

// The expected count is cumulative, so the late hit of seven seconds has to come first while
// assists are still 0.
TEST_F(Damage, AnAssistNeedsAHitWithinSixSeconds) {
    for (const double secondsAgo : {7.0, 5.0}) {
        BotActor& enemy = Spawn();
        Shoot(enemy, 1);
        // Moves the time stamp back instead of letting the match run.
        enemy.LastDamagedByPlayerTime -= secondsAgo;
        Hit(enemy, {.Damage = 9000, .WeaponRes = "mesh/weapon/RPG_01"});
        EXPECT_EQ(state.Match->Assists, secondsAgo < 6 ? 1 : 0);
    }
    // The deadly hit names no attacker, so the feed shows a general teammate. The icon comes from
    // the weapon model.
    EXPECT_EQ(match.Kills.back(),
              (BattleMatch::Kill{"Đồng Đội", "Enemy", BattleTeam::Local, std::string(kKillIconRocket)}));
}

// Two bots share a name, and the one that did not attack stands nearer to the victims. A search by
// name or distance could pick the wrong one, so the reference carried by the blow has to decide.
TEST_F(Damage, AKillCountsForTheBotThatMadeItAndNotForItsNamesake) {
    BotActor &far = Spawn(), &near = Spawn(), &ally = Spawn({.Name = "Ally", .Team = BattleTeam::Local});
    far.Root->setPosition(match.HeroPosition() + glm::vec3(30, 0, 0));
    Hit(ally, {.Damage = 9000, .AttackerName = far.Name, .AttackerBot = far.Ref()});
    // Poison keeps its source too: the tick after two seconds kills the hero and gives the far bot
    // its second kill.
    combat.HeroConditions().InflictPlayerPoison(5, 9000, far.Name, far.Ref());
    combat.HeroConditions().TickPlayerMedicinesAndDebuffs(2);
    EXPECT_EQ(far.Kills, 2);
    EXPECT_EQ(near.Kills, 0);

    // A player who is named like a bot earns that bot nothing.
    Hit(far, {.Damage = 9000, .RemoteAttackerSlot = 2, .AttackerName = "Ally"});
    EXPECT_EQ(ally.Kills, 0);
}

// Five morale stacks turn 100 into 160. With each return the maximum drops to three quarters, 3200
// to 2400 to 1800, but the next step stops at 1400 instead of 1350. The fourth death is final.
TEST_F(Damage, AMutantComesBackWeakerUntilItIsExecuted) {
    Start(Occupation::Guardian, GameMode::Zombie);
    BotActor& mutant = Spawn({.Name = "Zombie", .Kind = ActorKind::Mutant, .MutantArchetype = 1});
    state.Goals->Zombies.ZombieSurvivorMoraleStacks = 5;
    Shoot(mutant, 100);
    EXPECT_EQ(mutant.Hp, 3200 - 160);
    for (const float nextMaxHp : {2400.0f, 1800.0f, 1400.0f}) {
        Shoot(mutant, 9000);
        EXPECT_EQ(mutant.MaxHp, nextMaxHp);
        EXPECT_FALSE(mutant.PermanentlyExecuted);
        // Revives the mutant by hand, so the test needn't wait for its return.
        mutant.Alive = true;
    }
    Shoot(mutant, 9000);
    EXPECT_TRUE(mutant.PermanentlyExecuted);
    EXPECT_EQ(match.Toasts.back(), "Đã kết liễu vĩnh viễn Zombie!");
}

// The defaults describe a body shot in infection mode with five humans left that is final, so a
// row spells out just what differs. A headshot is final in saviour mode but not in infection.
// Without one, three humans left are few enough in saviour mode and four are not. The stick is
// final by itself.
TEST_F(Damage, AMutantIsExecutedByTheSameBlowsOfAnotherPlayer) {
    struct Case {
        const char* Weapon;
        int SubMode = kZombieInfection;
        bool IsHeadshot = false;
        int Humans = 5;
        bool IsFinal = true;
    };
    for (const Case& blow :
         {Case{"smg_01", kZombieInfection, true, 5, false}, Case{"smg_01", kZombieSaviour, true},
          Case{"smg_01", kZombieSaviour, false, 4, false}, Case{"smg_01", kZombieSaviour, false, 3},
          Case{"smg_01", kZombieInfection, false, 2}, Case{"mesh/weapon/stick_sh01/rv1_lod0"}}) {
        // A fresh match makes this the mutant's first death, so earlier deaths can't be what
        // finishes it.
        Start(Occupation::Guardian, GameMode::Zombie);
        BotActor& mutant = Spawn({.Name = "Zombie", .Kind = ActorKind::Mutant, .MutantArchetype = 1});
        state.Setup->SelectedZombieSubMode = blow.SubMode;
        // In this mode the blue score holds the number of humans left.
        state.Match->ScoreBlue = blow.Humans;
        Hit(mutant, {.Damage = 9000,
                     .IsHeadshot = blow.IsHeadshot,
                     .RemoteAttackerSlot = 2,
                     .WeaponRes = blow.Weapon});
        EXPECT_EQ(mutant.PermanentlyExecuted, blow.IsFinal)
            << blow.Weapon << blow.SubMode << blow.IsHeadshot << blow.Humans;
    }
}

// No time passes between the stages, so the blow that kills a boss must also bring in the next
// one, with a full bar.
TEST_F(Damage, ABossFallsStageByStageAndItsCorpseTakesNoBarWithIt) {
    match.Start({.Map = "LEVEL10001", .Mode = GameMode::BossRaid, .Bots = 0});
    for (int stage = 1; stage <= 3; ++stage) {
        EXPECT_FALSE(match.Won);
        EXPECT_EQ(state.Goals->Boss.ActiveBossHpRatio, 1);
        for (BotActor& actor : *state.Actors) {
            // Bosses of earlier stages stay in the list as corpses and have to be passed over.
            if (!actor.IsBoss || !actor.Alive) continue;
            actor.SpawnProtection = 0;
            Shoot(actor, 99999);
            // This one strikes the corpse. If it still reached the bar, the next stage would not
            // begin at a ratio of 1.
            Shoot(actor, 99999);
        }
        EXPECT_EQ(state.Match->ScoreBlue, stage);
    }
    EXPECT_EQ(match.Won, true);
    EXPECT_THAT(state.Match->LastMatchRankSummary,
                testing::EndsWith("  •  " + state.Match->LastMatchBossBookDropSummary));
}

// As a guest the enemy is held at 1 health and the full 9000 is reported for the host to judge.
// That last point of health is why a hit of 1 kills once the hero is host, so the two halves can't
// be swapped.
TEST_F(Damage, AGuestOnlyReportsHitsAndAHostReportsKills) {
    BotActor& enemy = Spawn();
    // Zero is a valid id here, not a sign for none.
    enemy.SyncedNpcId = 0;
    JoinSharedRoom(false);
    Shoot(enemy, 9000);
    EXPECT_EQ(enemy.Hp, 1);
    ASSERT_EQ(room.Sent<RoomNpcHit>().size(), 1u);
    EXPECT_EQ(room.Sent<RoomNpcHit>()[0].damage, 9000);

    JoinSharedRoom(true);
    room.team = RoomTeam::Red;
    Shoot(enemy, 1);
    ASSERT_EQ(room.Sent<RoomNpcKill>().size(), 1u);
    EXPECT_EQ(room.Sent<RoomNpcKill>()[0].killerTeam, RoomTeam::Red);
    EXPECT_EQ(room.Sent<RoomNpcKill>()[0].victimTeam, RoomTeam::Blue);
    EXPECT_EQ(state.Match->ScoreBlue, 0) << "the service keeps the scores";
    EXPECT_EQ(state.Match->Kills, 1);
}

// Blows on another player are passed on as messages and leave him alive here, even with the hero
// as host. The hero's own names no bot, while the other is sent with a bot's team.
TEST_F(Damage, ARemotePlayerNeverDiesOfALocalHit) {
    BotActor& remote = Spawn();
    remote.IsRemoteOnlinePlayer = true;
    remote.RemoteOnlineSlotId = 4;
    JoinSharedRoom(true);
    Shoot(remote, 9000);
    Hit(remote, {.Damage = 9000});
    EXPECT_TRUE(remote.Alive);
    const std::vector<RoomCombatHit>& hits = room.Sent<RoomCombatHit>();
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].targetSlot, 4);
    EXPECT_FALSE(hits[0].fromBot.has_value());
    EXPECT_EQ(hits[1].botTeam, RoomTeam::Blue);
}

// A wound stays private. Just the deadly blow is sent, with the hero's own slot as target and the
// bot as its author.
TEST_F(Damage, AHostTellsTheOthersWhichBotHasKilledHim) {
    BotActor& enemy = Spawn();
    JoinSharedRoom(true);
    combat.ToHero().ApplyDamageToPlayer(1, enemy.Name, kKillIconRocket, std::nullopt, enemy.Ref());
    EXPECT_TRUE(room.Sent<RoomCombatHit>().empty());
    combat.ToHero().ApplyDamageToPlayer(99999, enemy.Name, kKillIconRocket, std::nullopt, enemy.Ref());
    ASSERT_EQ(room.Sent<RoomCombatHit>().size(), 1u);
    EXPECT_EQ(room.Sent<RoomCombatHit>()[0].botName, enemy.Name);
    EXPECT_EQ(room.Sent<RoomCombatHit>()[0].targetSlot, room.slotId);
}

TEST_F(Damage, WhoeverDiesOfAHardLandingTellsTheOthers) {
    JoinSharedRoom(false);
    combat.ToHero().ApplyDamageToPlayer(1, "Rơi Từ Trên Cao", kKillIconFall);
    EXPECT_TRUE(room.Sent<RoomCombatHit>().empty());
    combat.ToHero().ApplyDamageToPlayer(99999, "Rơi Từ Trên Cao", kKillIconFall);
    ASSERT_EQ(room.Sent<RoomCombatHit>().size(), 1u);
    EXPECT_EQ(room.Sent<RoomCombatHit>()[0].targetSlot, room.slotId);
    // The message carries a weapon text that resolves back to the fall icon, so the receiver can
    // show the right one.
    EXPECT_EQ(ResolveKillWeaponIcon(room.Sent<RoomCombatHit>()[0].weaponRes), kKillIconFall);
}

// Poison ticks every two seconds, six times in twelve, and Poison Blade lowers 100 to 80. The
// weaker second poison neither replaces nor adds to it. Burn ticks three times at 14, which gives
// 480 + 42 = 522 at all five frame rates.
TEST_F(Damage, PoisonTicksEquallyOftenAtAnyFrameRate) {
    for (const int framesPerSecond : {20, 30, 60, 90, 120}) {
        Start(Occupation::Assassin);
        Learn(kSkillPoisonBlade, 3);
        combat.HeroConditions().InflictPlayerPoison(12, 100, "Gas");
        combat.HeroConditions().InflictPlayerPoison(5, 20, "");
        combat.HeroConditions().InflictPlayerBurn(3, 5, "");
        TickConditions(14, framesPerSecond);
        EXPECT_EQ(hero.PlayerMaxHp - hero.PlayerHp, 6 * 80 + 3 * 14) << framesPerSecond;
        EXPECT_FALSE(state.Status->HasAnyPlayerDebuff());
    }
}

// The second poison arrives with two seconds of resistance left. The six seconds that follow
// outlast the resistance, so a poison merely held back would show its damage then.
TEST_F(Damage, ResistanceEndsPoisonAndKeepsItAway) {
    combat.HeroConditions().InflictPlayerPoison(12, 100, "");
    state.Status->PlayerPoisonResistTimer = 3;
    TickConditions(1);
    combat.HeroConditions().InflictPlayerPoison(12, 100, "");
    TickConditions(6);
    EXPECT_EQ(hero.PlayerHp, hero.PlayerMaxHp);
}

// Conduction raises 600 to 870. The wound takes a quarter off the first tick, giving 652.5, and
// has run out after 1.5 seconds, before the second tick.
TEST_F(Damage, MedicinesHealInTicksByConductionAndWounds) {
    hero.PlayerHp = 2000;
    state.Status->ConductionTimer = 9;
    combat.HeroConditions().InflictPlayerWound(1.5f);
    state.Status->ActiveMedicineHeals.push_back({.Amount = 600, .IntervalSec = 1, .TicksLeft = 2});
    TickConditions(4);
    EXPECT_NEAR(hero.PlayerHp, 2000 + 652.5f + 870, 0.01f);
    EXPECT_TRUE(state.Status->ActiveMedicineHeals.empty());
}

// Poison kills at two seconds, before the first heal at three. A medicine that outlived the hero
// would lift his health above 0 again. The cooldown runs through his death, from 10 to 6, and is
// found in either case.
TEST_F(Damage, DeathByPoisonEndsMedicinesButNotTheirCooldowns) {
    hero.PlayerHp = 50;
    state.Status->ActiveMedicineHeals.push_back({.Amount = 600, .IntervalSec = 3, .TicksLeft = 2});
    state.Status->MedicineCooldownByRes.set("bandage", 10);
    combat.HeroConditions().InflictPlayerPoison(12, 100, "Gas");
    TickConditions(4);
    EXPECT_EQ(hero.PlayerHp, 0);
    EXPECT_EQ(match.Kills.at(0).Killer, "Gas");
    EXPECT_TRUE(state.Status->ActiveMedicineHeals.empty());
    EXPECT_NEAR(state.Status->MedicineCooldownByRes.get("BANDAGE"), 6, 0.01f);
}

// A grenade launcher must not pass for a grenade although its name begins like one. Folders and
// case don't matter.
TEST(KillIcons, TheFirstWordInTheModelDecides) {
    EXPECT_EQ(ResolveKillWeaponIcon("mesh/weapon/grenadelauncher_01"), kKillIconDefault);
    EXPECT_EQ(ResolveKillWeaponIcon("mesh/weapon/Grenade_52"), kKillIconGrenade);
    EXPECT_EQ(ResolveKillWeaponIcon("crossbow_01"), ResolveKillWeaponIcon("yumi"));
    EXPECT_EQ(ResolveKillWeaponIcon("fall"), kKillIconFall);
}

} // namespace
} // namespace lumivex
