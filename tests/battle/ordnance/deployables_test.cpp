/*
 * Checks what is placed on the ground and works over time: traps, healing beacons, gas clouds and
 * arrow rain. A test places an object, sets up targets inside and outside its reach, steps the
 * range by amounts just before and after a pulse, and reads the damage or healing. Steps add up,
 * so the expected values depend on their order. The pointer returned at placement stays usable
 * after the object has left the field's list, which lets tests see that its scene object is gone.
 * The suite names are aliases of one fixture.
 */
#include "battle/effects/wave_rings.h"
#include "battle/ordnance/arrow_rain.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "engine/trail.h"
#include "tests/battle/ordnance/ordnance_range.h"
#include "tests/support/recording_room.h"

namespace lumivex {
namespace {

using Owner = DeployableOwner;
using Traps = OrdnanceRange;
using Beacons = OrdnanceRange;
using GasClouds = OrdnanceRange;
using ArrowRainZones = OrdnanceRange;

// Hero, enemy and ally stand at the same distance of 1, so the side alone decides who is hurt.
// Nothing happens up to 1.45 s; by 2.45 s the trap has fired and removed itself.
TEST_F(Traps, ArmsThenFiresOnceAtTheOtherSide) {
    match.PlaceHero({1, 0, 0});
    BotActor &enemy = AddDummy({0, 0, 1}), &ally = AddDummy({0, 0, -1}, BattleTeam::Local);
    const DeployablePtr trap = ordnance.Placed().PlaceTrap({.SkillLevel = 9});
    Step(1.45f);
    EXPECT_EQ(DamageOf(enemy), 0);
    Step(1);
    EXPECT_EQ(DamageOf(enemy), 700);
    EXPECT_EQ(enemy.AegisSlowTimer, 4);
    EXPECT_EQ(DamageOf(ally) + HeroDamage(), 0);
    EXPECT_TRUE(state.Field->Deployables.empty() && !trap->Go);
}

TEST_F(Traps, AnEnemysWaitsForTheHeroAndAReplicaOnlySlowsHim) {
    // The remote player's trap has to come first: it deals no damage, so the 450 of the bot's trap
    // can be read from the hero's total without subtracting anything.
    for (const Owner owner : {Owner::RemotePlayer, Owner::Bot}) {
        match.PlaceHero({3.1f, 0, 0});
        state.Status->PlayerSlowTimer = 0;
        ordnance.Placed().PlaceTrap({.Owner = owner, .OwnerTeam = BattleTeam::Opponents});
        Step(2);
        EXPECT_EQ(ordnance.Placed().DebugActiveDestructibleDeployableCount(), 1);
        match.PlaceHero({1, 0, 0});
        // A step of zero time is enough, since the trap is already armed and only lacked someone
        // in reach.
        Step(0);
        EXPECT_EQ(state.Status->PlayerSlowTimer, 3.2f);
        EXPECT_EQ(HeroDamage(), owner == Owner::Bot ? 450 : 0);
    }
}

// The first pulse heals 300 of the missing 400. At 2.15 s in all no second one has come; by 6.65 s
// the last 100 are restored. The pool loses 300 + 100 and not two full pulses, and the healthy
// ally costs nothing.
TEST_F(Beacons, HealsEveryTwoSecondsAndSpendsOnlyWhatIsGained) {
    match.PlaceHero({1, 0, 0});
    state.Vitals->PlayerHp -= 400;
    BotActor &healthy = AddDummy({2, 0, 0}, BattleTeam::Local), &enemy = AddDummy({2, 0, 0});
    enemy.Hp -= 500;
    const DeployablePtr beacon = ordnance.Placed().PlaceHealingBeacon({.SkillLevel = 4});
    Step(0.25f);
    EXPECT_EQ(HeroDamage(), 100);
    Step(1.9f);
    EXPECT_EQ(HeroDamage(), 100);
    Step(4.5f);
    EXPECT_EQ(HeroDamage(), 0);
    EXPECT_EQ(beacon->RemainingHealPool, 6750 - 400);
    EXPECT_EQ(DamageOf(healthy), 0);
    EXPECT_EQ(DamageOf(enemy), 500);
    Step(13.5f);
    EXPECT_FALSE(beacon->Go);
}

// The hero is served first and takes 60 of the 100 in the pool. The remote ally gets the remaining
// 40 and is left with 960 damage, the last ally gets nothing, and the empty beacon vanishes.
TEST_F(Beacons, AlliesGetWhatTheHeroLeavesOfThePoolAndTheRoomIsTold) {
    RecordingRoom room;
    state.Outside->Room = &room;
    match.PlaceHero({1, 0, 0});
    state.Vitals->PlayerHp -= 60;
    BotActor &remote = AddDummy({2, 0, 0}, BattleTeam::Local), &last = AddDummy({2, 0, 0}, BattleTeam::Local);
    remote.IsRemoteOnlinePlayer = true;
    remote.RemoteOnlineSlotId = 3;
    remote.Hp = last.Hp = kDummyHp - 1000;
    ordnance.Placed().PlaceHealingBeacon({.SkillLevel = 4})->RemainingHealPool = 100;
    Step(0.25f);
    // The room is a local of this test while the state belongs to the fixture, so the pointer is
    // cleared before the room goes. Doing it ahead of the assertions covers an early return by
    // ASSERT_EQ too.
    state.Outside->Room = nullptr;

    EXPECT_EQ(DamageOf(remote), 960);
    EXPECT_EQ(DamageOf(last), 1000);
    EXPECT_TRUE(state.Field->Deployables.empty());
    EXPECT_EQ(room.Sent<RoomSkillState>().size(), 1u);
    ASSERT_EQ(room.Sent<RoomAllyBuff>().size(), 1u);
    EXPECT_EQ(room.Sent<RoomAllyBuff>()[0].targetSlot, 3);
    EXPECT_EQ(room.Sent<RoomAllyBuff>()[0].value, 40);
}

// The second beacon's results fit a pulse of 140: the ally's ratio of 0.25 leaves 105, and the
// hero's wound takes 30 percent and leaves 98. The first beacon adds nothing to this, because its
// next pulse is due two seconds after its first.
TEST_F(Beacons, WoundsLowerTheHealAndAReplicaLeavesTheHeroToItsOwner) {
    match.PlaceHero({1, 0, 0});
    state.Vitals->PlayerHp -= 1000;
    ordnance.Placed().PlaceHealingBeacon({.Owner = Owner::RemotePlayer});
    Step(0.5f);
    EXPECT_EQ(HeroDamage(), 1000);

    state.Status->PlayerWoundTimer = 5;
    BotActor& ally = AddDummy({2, 0, 0}, BattleTeam::Local);
    ally.Hp -= 1000;
    ally.DeepWoundTimer = 5;
    ally.DeepWoundHealReduceRatio = 0.25f;
    ordnance.Placed().PlaceHealingBeacon({.Owner = Owner::Bot});
    Step(0.6f);
    EXPECT_EQ(HeroDamage(), 1000 - 98);
    EXPECT_EQ(DamageOf(ally), 1000 - 105);
}

// Four objects are placed and three remain: the bot's beacon and the player's own trap do not
// count as his old beacon.
TEST_F(Beacons, ThePlayersNewOneReplacesOnlyHisOldOne) {
    const DeployablePtr old = ordnance.Placed().PlaceHealingBeacon({});
    EXPECT_EQ(effects.Rings().DebugActiveHealingWaveCount(), 2);
    ordnance.Placed().PlaceHealingBeacon({.Owner = Owner::Bot});
    ordnance.Placed().PlaceTrap({});
    ordnance.Placed().PlaceHealingBeacon({});
    EXPECT_FALSE(old->Go);
    EXPECT_EQ(state.Field->Deployables.size(), 3u);
}

TEST_F(Beacons, AnAegisLowersDamageAndSlowsEnemies) {
    BotActor& enemy = AddDummy({4, 0, 0});
    const DeployablePtr beacon = ordnance.Placed().PlaceHealingBeacon({.HealingAegisLevel = 5});
    ordnance.Placed().DamageDeployable(beacon, 10, false, {});
    EXPECT_EQ(beacon->Hp, 1194);
    // Even a hit of 0 takes one point of health.
    ordnance.Placed().DamageDeployable(beacon, 0, false, {});
    EXPECT_EQ(beacon->Hp, 1193);
    Step(0);
    EXPECT_EQ(enemy.AegisSlowTimer, 3);
    EXPECT_EQ(enemy.AegisSlowRatio, 0.1f);
}

TEST_F(Beacons, ThePlayerIsToldWhatHeDestroyed) {
    ordnance.Placed().PlaceHealingBeacon({.Owner = Owner::Bot, .OwnerTeam = BattleTeam::Opponents});
    ordnance.Placed().DamageDeployable(state.Field->Deployables[0], 520, true, {});
    EXPECT_EQ(match.Toasts, std::vector<std::string>{"Đã phá hủy Bình Máu Địch!"});
    EXPECT_TRUE(state.Field->Deployables.empty());
    EXPECT_EQ(state.Probes->DebugDestroyedDeployableCount, 1);
}

// The cloud belongs to the opponents, so the hero and the local victim suffer and the opponent
// beside them does not. A new poisoning sets the victim's timer from 12 to 6 but keeps the
// stronger 260 per tick.
TEST_F(GasClouds, HurtsAndPoisonsTheOtherSideAndCannotBeShot) {
    match.PlaceHero({1, 0, 0});
    BotActor &victim = AddDummy({2, 0, 0}, BattleTeam::Local), &thrower = AddDummy({2, 0, 0});
    victim.PoisonTimer = 12;
    victim.PoisonDmgPerTick = 260;
    const DeployablePtr cloud =
        ordnance.Placed().SpawnGasPoisonCloud({0, 1, 0}, 100, BattleTeam::Opponents, false);
    ordnance.Placed().DamageDeployable(cloud, 9999, true, {});
    Step(0.3f);
    EXPECT_EQ(HeroDamage(), 100);
    EXPECT_EQ(state.Status->Poison.DmgPerTick, 50);
    EXPECT_EQ(victim.PoisonTimer, 6);
    EXPECT_EQ(victim.PoisonDmgPerTick, 260);

    state.Status->PlayerPoisonResistTimer = 5;
    Step(1.45f);
    // The second pulse meets the resistance and deals 70 instead of 100, which makes 170.
    EXPECT_EQ(HeroDamage(), 170);
    Step(10.5f);
    EXPECT_FALSE(cloud->Go);
    // Nine pulses of 100 account for the whole damage, so the poison itself adds nothing during
    // these steps.
    EXPECT_EQ(DamageOf(victim), 9 * 100);
    EXPECT_EQ(DamageOf(thrower), 0);
}

TEST_F(ArrowRainZones, FiveWavesSweepTheCircleWhileArrowsFall) {
    match.PlaceHero({1, 0, 0});
    BotActor &inside = AddDummy({2, 0, 0}), &above = AddDummy({0, 5, 0}), &outside = AddDummy({8.2f, 0, 0});
    const DeployablePtr beacon = ordnance.Placed().PlaceHealingBeacon(
        {.Owner = Owner::RemotePlayer, .OwnerTeam = BattleTeam::Opponents, .Position = {-7, 0, 0}});
    // Five waves take 5 * 255 = 1275, so the raised health lets the beacon outlast them all and
    // keep 725.
    beacon->Hp = 2000;
    int hits = 0;
    const auto counter = state.Events->OnHitTarget.subscribe([&](int, bool) { ++hits; });
    ordnance.Rain().SpawnOverheadArrowRainZone({}, 8, 0, "mesh/weapon/bow_01/arrow_01");
    EXPECT_EQ(Flying().size(), 7u);
    Step(2.2f);
    EXPECT_EQ(ordnance.Rain().DebugActiveArrowRainZoneCount(), 1);
    EXPECT_FALSE(Stuck().empty());
    Step(1.6f);

    // Five waves reach two targets each: the inner enemy and the beacon at distance 7. The enemy
    // at 8.2 lies outside the radius of 8, and the one five units up is too high.
    EXPECT_EQ(hits, 10);
    EXPECT_EQ(beacon->Hp, 2000 - 5 * 255);
    EXPECT_GE(DamageOf(inside), 5 * 255);
    EXPECT_EQ(DamageOf(above) + DamageOf(outside) + HeroDamage(), 0);
    EXPECT_EQ(ordnance.Rain().DebugActiveArrowRainZoneCount(), 0);
    EXPECT_TRUE(Flying().empty() && Stuck().empty());
}

TEST_F(ArrowRainZones, TheWaveRingOfALargeZoneIsSeen) {
    ordnance.Rain().SpawnOverheadArrowRainZone({}, 8, 1, "");
    Step(0.3f);
    const eng::Ref<eng::Object> ring = eng::findObject("HealingSoundWaveRing");
    ASSERT_TRUE(ring);
    EXPECT_GT(ring->get<eng::LineRenderer>()->startColor.a, 0.5f);
}

} // namespace
} // namespace lumivex
