/*
 * Checks how explosions spread damage, status effects and push, and how smoke and magnetic fields
 * share the ground. Most splash tests set off a projectile at a fixed point or launch it at a
 * target, then read the damage of dummies on both sides. The push tests call the blast impulse
 * directly at the hero, so that neither distance nor flight blurs the numbers. Damage, stack
 * counts and velocities carry over from one blast to the next, so tests with several blasts either
 * reset them or expect the sum.
 */
#include "battle/arena/visibility.h"
#include "battle/effects/shot_visuals.h"
#include "battle/ordnance/blasts.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "tests/battle/ordnance/ordnance_range.h"

namespace lumivex {
namespace {

using Kind = ExplosionKind;
using Splash = OrdnanceRange;
using ZoneRules = OrdnanceRange;

constexpr glm::vec3 kBlast{0, 0.6f, 0};

class BlastPush : public OrdnanceRange {
protected:
    // The hero is placed slightly above the floor and then moved down, so that each test begins
    // with him standing on it.
    BlastPush() {
        match.PlaceHero({0, 0.1f, 0});
        Land();
    }
    // Also called between blasts, because the last one left an upward velocity that the next test
    // value must not include.
    void Land() {
        state.Body->PlayerCc->move({0, -1, 0});
        state.Motion->VerticalVel = 0;
    }
    /// At the point from which blasts measure the hero.
    void BlastAtHero(int rays, bool own) {
        // With no distance to the hero there is no falloff, so the expected velocities follow from
        // the base values of 10 and 8. The flag sets the team and the local ownership together.
        ordnance.Blast().ApplyExplosionBlastImpulse(
            {.Position = match.HeroPosition() + eng::kUp * 0.72f,
             .Radius = 4,
             .BaseUpVel = 10,
             .BaseRadialVel = 8,
             .OwnerTeam = own ? BattleTeam::Local : BattleTeam::Opponents,
             .IsFromLocalPlayer = own,
             .Rays = rays});
    }
};

TEST_F(Splash, FallsOffWithDistanceAndCover) {
    match.AddBox({-1, 1, 0}, {0.2f, 2, 4});
    // Full damage holds up to 1.5 and falls in a straight line to 35 percent at 4: halfway, at
    // 2.75, it is 1000 - 650 / 2 = 675. Negative positions lie behind the wall, where 1.6 already
    // gives 350 and 2 gives nothing.
    const std::pair<float, int> cases[] = {{1.5f, 1000}, {2.75f, 675}, {4, 350},
                                           {4.1f, 0},    {-1.6f, 350}, {-2, 0}};
    // These dummies must be added before the others, because the check below uses the row number
    // as the actor index.
    for (const auto& [x, damage] : cases) AddDummy({x, 0, 0});
    BotActor& ally = AddDummy({0, 0, 1}, BattleTeam::Local);
    BotActor& protectedEnemy = AddDummy({0, 0, 1});
    protectedEnemy.SpawnProtection = 1;
    match.PlaceHero({0, 0, -1});

    Explode(Shot(Kind::Grenade, 1000), kBlast);
    for (int i = 0; i < static_cast<int>(std::size(cases)); ++i)
        EXPECT_EQ(DamageOf(state.Actors[i]), cases[i].second) << "at " << cases[i].first;
    EXPECT_EQ(DamageOf(ally) + DamageOf(protectedEnemy) + HeroDamage(), 0);
    EXPECT_EQ(effects.Shots().ActiveDecalCount(), 2);
}

// The quad has no thickness, so rounding may put the point of impact on either side of it. Turning
// wall, rocket and target together by one degree at a time tries many such roundings.
TEST_F(Splash, OfARocketOnAWallSparesWhoHidesBehindIt) {
    BotActor& hidden = AddDummy(eng::kZero);
    const eng::Ref<eng::Object> wall = eng::createShape(eng::Shape::Quad, "Wall", state.Match->BattleRoot);
    wall->setLocalScale(30);
    for (int turn = 0; turn < 90; ++turn) {
        const glm::quat rotation = eng::euler(0, static_cast<float>(turn), 0);
        const glm::vec3 ahead = rotation * eng::kForward;
        wall->setPositionAndRotation(ahead * 4.8f, rotation);
        hidden.Root->setPosition(ahead * 7.0f);
        ProjectileLaunch rocket = Shot(Kind::Rocket);
        rocket.Velocity = ahead * 30.0f;
        Launch(rocket);
        // At a speed of 30 the rocket could cover 9 units in this time, well beyond the wall at
        // 4.8.
        Step(0.3f);
        // If the rocket were still in flight, the missing damage below would prove nothing.
        ASSERT_TRUE(Flying().empty());
        ASSERT_EQ(DamageOf(hidden), 0) << turn;
    }
}

// At the same distance of 1.78 the enemy is hurt and the trap is not, which shows the two radii.
// The beacon at 1 and the trap at 1.6 both lose 90 of 100, so distance does not lessen the damage
// to them.
TEST_F(Splash, ActorsUseTheRaisedRadiusAndTrapsTheRawOne) {
    const auto placeTrap = [&](float x) {
        return ordnance.Placed().PlaceTrap(
            {.Owner = DeployableOwner::Bot, .OwnerTeam = BattleTeam::Opponents, .Position = {x, 0, 0}});
    };
    const DeployablePtr near = placeTrap(1.6f), far = placeTrap(1.78f);
    const DeployablePtr beacon = ordnance.Placed().PlaceHealingBeacon(
        {.Owner = DeployableOwner::Bot, .OwnerTeam = BattleTeam::Opponents, .Position = {0, 0, 1}});
    BotActor& enemy = AddDummy({1.78f, 0, 0});
    ProjectileLaunch grenade = Shot(Kind::Grenade, 100);
    grenade.SplashRadius = 1;
    Explode(grenade, kBlast);
    EXPECT_GT(DamageOf(enemy), 0);
    EXPECT_EQ(near->MaxHp - near->Hp, 90);
    EXPECT_EQ(beacon->MaxHp - beacon->Hp, 90);
    EXPECT_EQ(far->Hp, far->MaxHp);
}

TEST_F(Splash, ReachesABossAtItsClosestVulnerablePoint) {
    BotActor& boss = AddBoss({0, 0, 0});
    const std::pair<float, int> cases[] = {{1.5f, 1500}, {2, 1000}, {5.6f, 389}, {5.7f, 0}};
    for (const auto& [distance, damage] : cases) {
        // Health and the weakened state are restored for each row, so that one blast cannot change
        // what the next one does.
        boss.Hp = boss.MaxHp;
        boss.WeakenedTimer = 0;
        Explode(Shot(Kind::Rocket, 1000), {distance, 5, 0});
        EXPECT_EQ(DamageOf(boss), damage) << "from " << distance;
    }
}

// Both victims stand at the same distance, so a separate roll for each would sooner or later make
// their totals differ. Twenty blasts of 10 without a critical hit give exactly 200; more than that
// shows that at least one was rolled.
TEST_F(Splash, OneCritRollServesAllVictims) {
    state.Probes->DebugForceCritRollMode = CritRollMode::Random;
    BotActor &first = AddDummy({1, 0, 0}), &second = AddDummy({-1, 0, 0});
    ProjectileLaunch grenade = Shot(Kind::Grenade, 10);
    grenade.CritChance = 0.5f;
    for (int i = 0; i < 20; ++i) {
        Explode(grenade, kBlast);
        ASSERT_EQ(DamageOf(first), DamageOf(second));
    }
    EXPECT_GT(DamageOf(first), 200);
}

TEST_F(Splash, AnEnemyRocketWoundsTheHeroOnlyNearby) {
    match.PlaceHero({3.9f, 0, 0});
    Explode(ByEnemy(Shot(Kind::Rocket, 0)), kBlast);
    // Even with a base damage of 0 the blast takes 8 health, but at 3.9 it leaves no wound; at 3.3
    // it does.
    EXPECT_EQ(HeroDamage(), 8);
    EXPECT_EQ(state.Status->PlayerWoundTimer, 0);
    match.PlaceHero({3.3f, 0, 0});
    Explode(ByEnemy(Shot(Kind::Rocket, 0)), kBlast);
    EXPECT_EQ(state.Status->PlayerWoundTimer, 7);
}

// Resistance lowers 200 to 140 and keeps the poison off entirely. No time is stepped, so the
// clouds that both shells leave behind add no damage to the totals.
TEST_F(Splash, GasIsWeakerUnderResistanceAndElsePoisons) {
    match.PlaceHero({1, 0, 0});
    state.Status->PlayerPoisonResistTimer = 5;
    ProjectileLaunch gas = ByEnemy(Shot(Kind::LauncherShell, 200));
    gas.AppliesGasPoison = true;
    Explode(gas, kBlast);
    EXPECT_EQ(HeroDamage(), 140);
    EXPECT_EQ(state.Status->PlayerPoisonTimer, 0);

    state.Status->PlayerPoisonResistTimer = 0;
    Explode(gas, kBlast);
    EXPECT_EQ(HeroDamage(), 140 + 200);
    EXPECT_EQ(state.Status->PlayerPoisonTimer, 6);
    EXPECT_EQ(state.Status->Poison.DmgPerTick, 32);
    ASSERT_EQ(state.Field->Deployables.size(), 2u);
    EXPECT_TRUE(state.Field->Deployables[0]->IsGasCloud);
}

TEST_F(Splash, AReplicaPushesAndSlowsTheHeroButHurtsNobody) {
    BotActor &ally = AddDummy({1, 0, 3}), &shooter = AddDummy({0, 0, -30});
    ally.Team = BattleTeam::Local;
    for (const Kind kind : {Kind::Grenade, Kind::Bow, Kind::Crossbow}) {
        match.PlaceHero({0, 0, 3});
        ProjectileLaunch replica = ByEnemy(Shot(kind, 300));
        replica.IsReplica = true;
        replica.OwnerBot = shooter.Ref();
        Launch(replica);
        Step(1.2f);
        // The bow's replica is still there after 1.2 s and is set off by a separate call that
        // names its shooter, the kind and the place.
        if (kind == Kind::Bow) EXPECT_TRUE(ordnance.Flying().ExplodeCopy(shooter, kind, {0, 0, 3}));
    }
    EXPECT_EQ(DamageOf(ally), 0);
    EXPECT_EQ(HeroDamage(), 0);
    EXPECT_EQ(state.Probes->DebugBlastLaunchCount, 4) << "two blasts push both";
    EXPECT_EQ(state.Status->PlayerSlowTimer, 3.5f);
}

TEST_F(Splash, AReplicaDoesNotHurtTheActorItHitsDirectly) {
    BotActor& ally = AddDummy({0, 0, 4}, BattleTeam::Local);
    match.PlaceHero({9, 0, 0});
    for (const Kind kind : {Kind::Bow, Kind::Crossbow, Kind::Rocket}) {
        // The second pass fires the same shot as a real one. It has to hurt, which proves that the
        // replica's shot was on target and spared the ally by rule.
        for (const bool isReplica : {true, false}) {
            ally.Hp = ally.MaxHp;
            ProjectileLaunch shot = ByEnemy(Shot(kind, 300));
            shot.IsReplica = isReplica;
            // Without its explosion the rocket can only hurt by the direct hit that is tested
            // here.
            if (kind == Kind::Rocket) shot.Explosive = false;
            Launch(shot);
            Step(1.2f);
            EXPECT_EQ(DamageOf(ally) == 0, isReplica);
        }
    }
}

TEST_F(Splash, WhatIsNotExplosiveHurtsOnlyWhomItHits) {
    BotActor &hit = AddDummy({0, 0, 4}), &beside = AddDummy({1, 0, 4});
    ProjectileLaunch slug = Shot(Kind::Rocket, 100);
    slug.Explosive = false;
    Launch(slug);
    Step(0.3f);
    EXPECT_EQ(DamageOf(hit), 100);
    EXPECT_EQ(DamageOf(beside), 0);
}

// Sides do not matter: the hero and his ally are blinded by his own grenade. The time falls from
// 4.2 at the centre to about 2.8 at the edge of 4. A wall shields the enemy at 2 but not the one
// at 1.
TEST_F(Splash, AConcussionGrenadeBlindsEverybodyInSightAndPushesNobody) {
    match.AddBox({-0.5f, 1, 0}, {0.2f, 2, 4});
    match.PlaceHero({0, 0, 0});
    BotActor& allyAtEdge = AddDummy({3.99f, 0, 0}, BattleTeam::Local);
    BotActor &closeBehindWall = AddDummy({-1, 0, 0}), &farBehindWall = AddDummy({-2, 0, 0});
    ProjectileLaunch grenade = Shot(Kind::Grenade, 0);
    grenade.WeaponModelKey = "grenade_91";
    Explode(grenade, {0, 0.85f, 0});
    EXPECT_FLOAT_EQ(state.Status->PlayerConcussBlindTimer, 4.2f);
    EXPECT_NEAR(allyAtEdge.ConcussBlindTimer, 2.81f, 0.01f);
    EXPECT_TRUE(closeBehindWall.ConcussHeadVfxGo);
    EXPECT_EQ(farBehindWall.ConcussBlindTimer, 0);
    EXPECT_EQ(state.Probes->DebugBlastLaunchCount + effects.Shots().ActiveDecalCount(), 0);
}

TEST_F(BlastPush, ARocketJumpCostsHealthButNotTheLastOfIt) {
    state.Vitals->PlayerHp = 1000;
    BlastAtHero(4, true);
    // An own blast gives 82 percent of the base velocity, so 10 becomes 8.2, and it costs 75
    // health. At 200 health the second jump costs nothing, and holding jump lifts it to 15.8.
    EXPECT_FLOAT_EQ(state.Motion->VerticalVel, 8.2f);
    EXPECT_EQ(state.Vitals->PlayerHp, 925);
    EXPECT_NEAR(state.Motion->BlastKnockbackVel.z, -8 * 0.82f, 1e-3f)
        << "from straight below it pushes backwards";

    Land();
    // Ends the series, so that the second jump is measured without the bonus for blasts in quick
    // succession.
    state.Motion->RecentBlastStackTimer = 0;
    state.Vitals->PlayerHp = 200;
    state.Input->JumpHeld = true;
    BlastAtHero(4, true);
    EXPECT_FLOAT_EQ(state.Motion->VerticalVel, 15.8f);
    EXPECT_EQ(state.Vitals->PlayerHp, 200);
}

// The first blast gives 1.12 * 10 * 0.88 = 9.856. The second comes with no time in between and is
// multiplied by 1.28, about 12.6. Two blasts of four rays leave the stack count at 6, not 8.
TEST_F(BlastPush, BlastsInQuickSuccessionThrowHigher) {
    BlastAtHero(4, false);
    const float single = state.Motion->VerticalVel;
    EXPECT_FLOAT_EQ(single, 1.12f * 10 * 0.88f);
    Land();
    BlastAtHero(4, false);
    EXPECT_EQ(state.Motion->RecentBlastStackCount, 6);
    EXPECT_FLOAT_EQ(state.Motion->VerticalVel, single * 1.28f);
}

TEST_F(BlastPush, ActorsHopAndSlideWithinLimitsAndOnlyThePlayerPushesAllies) {
    BotActor& opponent = AddDummy({1, 0, 0});
    BotActor& outside = AddDummy({4.6f, 0, 0});
    // The blast belongs to the dummy's own side and must not move it, unlike the player's blast on
    // his ally at the end.
    BlastAtHero(2, false);
    EXPECT_EQ(opponent.HopVelY, 0);
    // Three blasts in a row would add up, so the exact 7.5 shows the limit of the slide.
    for (int i = 0; i < 3; ++i) BlastAtHero(2, true);
    EXPECT_GT(opponent.HopVelY, 2.5f);
    EXPECT_FLOAT_EQ(opponent.BlastKnockbackVel.x, 7.5f);
    EXPECT_EQ(outside.BlastKnockbackVel, eng::kZero);

    BotActor& ally = AddDummy({-1, 0, 0}, BattleTeam::Local);
    BlastAtHero(2, true);
    EXPECT_LT(ally.BlastKnockbackVel.x, 0);
}

TEST_F(ZoneRules, ASmokeGrenadeBlocksSightForFiveSeconds) {
    ProjectileLaunch grenade = Shot(Kind::Grenade, 0);
    grenade.WeaponModelKey = "grenade_92";
    grenade.SplashRadius = 1;
    Explode(grenade, {0, 2, 0});
    // A copy, because the zone leaves the list when it expires and its scene object is still
    // checked afterwards. The splash radius of 1 has become 3.5, and the centre has dropped from
    // height 2 to the floor.
    const ActiveSmokeCoverZone smoke = state.Field->SmokeCoverZones.at(0);
    EXPECT_EQ(smoke.Radius, 3.5f);
    EXPECT_NEAR(smoke.Center.y, 0.03f, 1e-3f);
    Step(4.9f);
    EXPECT_TRUE(IsVisionBlockedBySmoke(state, {-10, 0, 0}, {10, 0, 0}));
    Step(0.2f);
    EXPECT_FALSE(IsVisionBlockedBySmoke(state, {-10, 0, 0}, {10, 0, 0}));
    EXPECT_FALSE(smoke.RootGo);
}

// Smoke and field both have a radius of 4, so they touch at a distance of 8: the field removes the
// smoke at 7.9 and leaves the one at 8.1. Passing true as the last argument gets smoke past a
// beacon's aegis, but not into a field.
TEST_F(ZoneRules, FieldsAndAegisKeepSmokeOut) {
    Zones& zones = ordnance.Areas();
    ASSERT_TRUE(zones.TrySpawnSmokeCoverZone({7.9f, 0, 0}, 4, 5, false));
    ASSERT_TRUE(zones.TrySpawnSmokeCoverZone({8.1f, 0, 0}, 4, 5, false));
    zones.SpawnMagneticFieldZone({}, 4, 10, BattleTeam::Local);
    ASSERT_EQ(state.Field->SmokeCoverZones.size(), 1u);
    EXPECT_FLOAT_EQ(state.Field->SmokeCoverZones[0].Center.x, 8.1f);
    EXPECT_FALSE(zones.TrySpawnSmokeCoverZone({-7.9f, 0, 0}, 4, 5, true));

    ordnance.Placed().PlaceHealingBeacon({.Position = {30, 0, 0}, .HealingAegisLevel = 1});
    EXPECT_FALSE(zones.TrySpawnSmokeCoverZone({35, 0, 0}, 4, 5, false));
    EXPECT_TRUE(zones.TrySpawnSmokeCoverZone({35, 0, 0}, 4, 5, true));
}

TEST_F(ZoneRules, AFieldSlowsOnlyEnemiesInsideIt) {
    BotActor &enemy = AddDummy({3, 0, 0}), &above = AddDummy({0, 3.3f, 0}),
             &ally = AddDummy({1, 0, 0}, BattleTeam::Local);
    match.PlaceHero({2, 0, 0});
    ordnance.Areas().SpawnMagneticFieldZone({}, 4, 10, BattleTeam::Local);
    // Spawning a field already slows those inside, as the hero's check further down shows without
    // a step. Clearing the timer makes the next check measure the update alone.
    enemy.MagneticSlowTimer = 0;
    Step(0);
    EXPECT_EQ(enemy.MagneticSlowTimer, 0.4f);
    EXPECT_EQ(above.MagneticSlowTimer + ally.MagneticSlowTimer + state.Status->PlayerMagneticSlowTimer, 0);

    // In free-for-all, being on the same team no longer protects: the local field now slows the
    // local bot.
    state.Setup->SelectedGameMode = GameMode::FreeForAll;
    Step(0);
    EXPECT_EQ(ally.MagneticSlowTimer, 0.4f);
    ordnance.Areas().SpawnMagneticFieldZone({}, 4, 10, BattleTeam::Opponents);
    EXPECT_EQ(state.Status->PlayerMagneticSlowTimer, 0.4f);
    Step(10.1f, 0.05f);
    EXPECT_TRUE(state.Field->MagneticFieldZones.empty());
}

} // namespace
} // namespace lumivex
