/*
 * Checks how shots fly, what they hit and what stuck arrows do afterwards, first in the ballistic
 * formula alone and then on the range. A range test launches shots, steps time and reads damage,
 * lists and counters. Both suite names stand for the same fixture, and each test gets a new one,
 * so no shot or dummy carries over. Distances, speeds and step sizes are matched to each other;
 * change one and the others may have to follow.
 */
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "models/effects/vfx_instance.h"
#include "tests/battle/ordnance/ordnance_range.h"

namespace lumivex {
namespace {

using Kind = ExplosionKind;
using ProjectileFlight = OrdnanceRange;
using Arrows = OrdnanceRange;

TEST(Ballistics, ReachesTheTargetOrItsLimit) {
    const auto positionAfter = [](const glm::vec3& velocity, float seconds) {
        return velocity * seconds + eng::kUp * (0.5f * -16 * seconds * seconds);
    };
    const glm::vec3 near{12, 3, 16};
    const glm::vec3 toNear = ComputeExactBallisticLaunchVelocity({}, near, 26, -16);
    // The flight time is the straight distance over the speed: (12, 3, 16) is about 20.2 long, not
    // the 20 m over the ground, so the shot arrives after 20.2 / 26 = 0.78 seconds.
    EXPECT_LT(glm::distance(positionAfter(toNear, glm::length(near) / 26), near), 1e-3f);

    // The reach ends at 44 m: a target at 100 m is aimed at as if it stood at 44 m in the same
    // direction, which takes 1.69 seconds.
    const glm::vec3 toFar = ComputeExactBallisticLaunchVelocity({}, {0, 0, 100}, 26, -16);
    EXPECT_LT(glm::distance(positionAfter(toFar, 44 / 26.0f), glm::vec3(0, 0, 44)), 1e-3f);

    // The requested 3 m/s is raised to 6, so these 6 m take one second.
    EXPECT_NEAR(ComputeExactBallisticLaunchVelocity({}, {0, 0, 6}, 3, -16).z, 6, 1e-4f) << "the least speed";
    // So weak a gravity counts as none. Making up for it would add about 0.005 m/s upwards and
    // break the exact comparison.
    EXPECT_EQ(ComputeExactBallisticLaunchVelocity({}, {0, 0, 8}, 30, -0.04f), glm::vec3(0, 0, 30));
    // Start and target coincide, which leaves no direction to aim in, so the shot goes straight
    // forward.
    EXPECT_EQ(ComputeExactBallisticLaunchVelocity({}, {}, 30, -16), glm::vec3(0, 0, 30));
}

TEST_F(ProjectileFlight, KindAndModelChooseLifeScaleAndTrails) {
    struct Case {
        Kind What;
        bool Local;
        std::string Mesh, Weapon;
        float Life, Scale;
        std::vector<std::string> Trails;
    };
    // The same launcher shell lives 8 seconds for the player but 3.8 for an enemy. The grenades
    // with a life of 2.45 are recognised by the weapon key or, when there is none, by the mesh
    // path.
    const Case cases[] = {
        {Kind::Rocket, true, "rpg_01/rpgbullet_01", "rpg_88", 3.8f, 2.35f, {"rpg_smoke_trail"}},
        {Kind::LauncherShell,
         true,
         "grenadelauncherbullet_01/rv1_lod0",
         "gl_88",
         8,
         1.55f,
         {"hachau_proj_trail"}},
        {Kind::LauncherShell,
         false,
         "grenadelauncherbullet_01/rv1_lod0",
         "",
         3.8f,
         1.55f,
         {"rpg_smoke_trail"}},
        {Kind::Grenade, true, "grenade_01/rv1_lod0", "", 3.8f, 1.55f, {"grenade_trail"}},
        {Kind::Grenade, true, "grenade_01/rv1_lod0", "Grenade_52", 2.45f, 1.02f, {"grenade_52_trail"}},
        {Kind::Grenade, false, "grenade_91/rv1_lod0", "", 2.45f, 1.02f, {}},
        {Kind::Bow, true, "bow_01/arrow_01", "", 3.8f, 0.98f, {"s_bow_trail", "s_bow_trail2"}},
        {Kind::RainShaft, true, "bow_01/arrow_01", "", 3.8f, 0.98f, {"s_bow_trail"}},
        {Kind::Crossbow,
         false,
         "crossbow_01/crossbowbullet_01",
         "",
         3.8f,
         1.25f,
         {"s_crossbow_trail", "s_crossbow_trail2"}},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.Mesh + "|" + expected.Weapon);
        ProjectileLaunch shot = expected.Local ? Shot(expected.What) : ByEnemy(Shot(expected.What));
        shot.ProjectileMeshPath = "mesh/weapon/" + expected.Mesh;
        shot.WeaponModelKey = expected.Weapon;
        Launch(shot);
        // Nothing is stepped in this test, so earlier shots stay in the list and the newest is the
        // last.
        const ActiveProjectile& launched = Flying().back();
        EXPECT_EQ(launched.Life, expected.Life);
        EXPECT_EQ(launched.Go->localScale().x, expected.Scale);
        std::vector<std::string> trails, wanted;
        for (const auto& effect : launched.Go->getAllInSubtree<PdeVfxInstance>())
            trails.push_back(effect->VfxPath);
        for (const std::string& name : expected.Trails) wanted.push_back("vfx/vfx_" + name + ".vfx.cache");
        EXPECT_EQ(trails, wanted);
    }
}

TEST_F(ProjectileFlight, AnArrowWithoutAModelIsADartThatPointsAlongItsFlight) {
    Launch(Shot(Kind::CrossbowBolt));
    Step(0.1f);
    // The child's up axis, not its forward axis, has to lie along the flight, here +z.
    EXPECT_GT(Flying()[0].Go->child(0)->up().z, 0.99f);
}

TEST_F(ProjectileFlight, ARocketExplodesInTheAirAndArrowsVanish) {
    // At 5 m/s a life of 3.8 seconds ends at z = 19. The bystander stands 1.2 m beside that point,
    // off the path but inside the splash of 4 m.
    BotActor& bystander = AddDummy({1.2f, 0, 19});
    for (const Kind kind : {Kind::Rocket, Kind::Bow, Kind::CrossbowBolt}) {
        ProjectileLaunch shot = Shot(kind);
        shot.Velocity.z = 5;
        Launch(shot);
    }
    const eng::Ref<eng::Object> model = Flying()[0].Go;
    Step(3.7f);
    EXPECT_NEAR(Flying()[0].Pos.z, 18.5f, 0.01f);
    EXPECT_EQ(DamageOf(bystander), 0);
    Step(0.2f);
    // The reference turns false once its object is destroyed, even though the test still holds it.
    EXPECT_TRUE(Flying().empty() && Stuck().empty() && !model);
    // Just the rocket's 100: the arrow and the bolt run out at the same place without a blast.
    EXPECT_EQ(DamageOf(bystander), 100);
}

TEST_F(ProjectileFlight, ABoltHitsAnEnemyWhoStandsBeforeAWallButNoneBehindIt) {
    BotActor& before = AddDummy({0, 0, 9.3f});
    match.AddBox({0, 1, 10}, {4, 2, 0.2f});
    BotActor& behind = AddDummy({0, 0, 10.8f});
    ProjectileLaunch bolt = Shot(Kind::CrossbowBolt);
    bolt.Velocity.z = 80; // One segment spans both enemies and the wall.
    Launch(bolt);
    // A step covers 80 * 0.05 = 4 m, so the third one runs from z = 8 to z = 12.
    Step(0.2f, 0.05f);
    EXPECT_EQ(DamageOf(before), 100);

    // A dead enemy no longer stops the bolt, so it reaches the wall, whose front lies at 10 - 0.1
    // = 9.9.
    before.Alive = false;
    Launch(bolt);
    Step(0.2f, 0.05f);
    EXPECT_EQ(DamageOf(behind), 0);
    EXPECT_NEAR(Stuck().back().Go->position().z, 9.9f, 0.05f);
}

TEST_F(ProjectileFlight, PassesItsOwnSideAndHitsTheNearestOfTheOther) {
    match.PlaceHero({0, 0, 3});
    BotActor& ally = AddDummy({0, 0, 5}, BattleTeam::Local);
    // Added before the nearer one, so taking the first match in the actor list would give the
    // wrong victim.
    BotActor& farther = AddDummy({0, 0, 8.9f});
    BotActor& nearer = AddDummy({0, 0, 8.1f});
    Launch(Shot(Kind::CrossbowBolt));
    // Steps are 1.5 m long; the sixth runs from 7.5 to 9 and covers both enemies, so the distance
    // along it must decide.
    Step(1, 0.05f);
    EXPECT_EQ(DamageOf(nearer), 100);
    EXPECT_EQ(DamageOf(farther) + DamageOf(ally) + HeroDamage(), 0);

    Launch(ByEnemy(Shot(Kind::Crossbow)));
    Step(1);
    EXPECT_EQ(HeroDamage(), 100);
    EXPECT_EQ(DamageOf(ally), 0);
}

TEST_F(ProjectileFlight, NeverSlipsThroughADeployableBetweenTwoFrames) {
    const DeployablePtr beacon = ordnance.Placed().PlaceHealingBeacon(
        {.Owner = DeployableOwner::Bot, .OwnerTeam = BattleTeam::Opponents, .Position = {0, 0, 6}});
    for (int i = 0; i < 20; ++i) {
        ProjectileLaunch bolt = Shot(Kind::CrossbowBolt, 1);
        // A step is 30 / 120 = 0.25 m, and twenty starts 0.0125 m apart fill just that length. The
        // bolts thus reach the beacon at twenty different points of a step, and each must cost it
        // 1.
        bolt.Start.z = 0.0125f * static_cast<float>(i);
        Launch(bolt);
    }
    Step(0.3f, 1 / 120.0f);
    EXPECT_EQ(beacon->MaxHp - beacon->Hp, 20);
}

TEST_F(ProjectileFlight, ThePlayersShellBouncesSettlesAndWaitsEightSeconds) {
    ProjectileLaunch shell = Shot(Kind::LauncherShell, 100, 0.3f);
    shell.Velocity = {0, 0, 10};
    shell.Gravity = -5;
    Launch(shell);
    while (Flying()[0].BounceCount == 0) Step(0);
    EXPECT_FLOAT_EQ(Flying()[0].Velocity.y, 1.6f);
    // The bounce keeps 0.42 of the forward speed. The upward speed follows another rule: a fall
    // from 0.3 m gathers about 1.7 m/s, and 0.42 of that would be only 0.7.
    EXPECT_FLOAT_EQ(Flying()[0].Velocity.z, 4.2f);

    Step(3);
    ASSERT_TRUE(Flying()[0].Settled);
    EXPECT_EQ(state.Loadout->ActiveRemoteDetonatableCount, 1);
    // Stands right on the settled shell, which touch no longer sets off.
    BotActor& passerBy = AddDummy(Flying()[0].Pos);
    // Counted from Age, because the loop above ran for as many steps as the first bounce needed.
    // It stops 0.1 seconds short of the life of 8.
    Step(7.9f - Flying()[0].Age);
    EXPECT_EQ(DamageOf(passerBy), 0);
    Step(0.2f);
    EXPECT_EQ(DamageOf(passerBy), 100);
    EXPECT_EQ(state.Loadout->ActiveRemoteDetonatableCount, 0);
}

TEST_F(ProjectileFlight, AShellExplodesOnAnEnemyAndAPetalGrenadeBouncesOff) {
    BotActor& enemy = AddDummy({0, 0, 3});
    Launch(Shot(Kind::LauncherShell));
    Step(0.15f);
    EXPECT_EQ(DamageOf(enemy), 100);

    ProjectileLaunch petal = Shot(Kind::Grenade);
    petal.WeaponModelKey = "grenade_52";
    petal.Gravity = -16;
    Launch(petal);
    Step(0.15f);
    ASSERT_EQ(Flying().size(), 1u);
    // The enemy from the first half still stands at 3 m, and a negative speed shows that the
    // grenade turned back from him. That was its first bounce, so the loop below waits for one
    // more.
    EXPECT_LT(Flying()[0].Velocity.z, 0);
    while (Flying()[0].BounceCount < 2) Step(0);
    EXPECT_FLOAT_EQ(Flying()[0].Life, 0.4f) << "a floor cuts its fuse short";
}

TEST_F(ProjectileFlight, APetalGrenadeGoesOffAtTheFeetOfWhomItStrikes) {
    for (const float distance : {3, 6, 10, 15, 20, 30, 40}) {
        for (const float height : {0.4f, 0.9f, 1.3f}) {
            BotActor& enemy = AddDummy({0, 0, distance});
            ProjectileLaunch petal = Shot(Kind::Grenade, 600, 1.2f);
            petal.WeaponModelKey = "grenade_91";
            petal.Gravity = -16;
            // Even the 40 m throw takes only about 1.6 seconds at 24.5 m/s, so the life of 2.45
            // does not end in flight.
            petal.Velocity =
                ComputeExactBallisticLaunchVelocity(petal.Start, {0, height, distance}, 24.5f, petal.Gravity);
            Launch(petal);
            while (!Flying().empty()) Step(0);
            EXPECT_GT(DamageOf(enemy), 450) << distance << " m, at height " << height;
            // Leaves the next throw a single fresh target; the reference must not be used after
            // this.
            state.Actors->Remove(enemy);
        }
    }
}

TEST_F(ProjectileFlight, OneRequestDetonatesThePlayersShellsAndArrowsOnly) {
    match.AddBox({0, 1, 2}, {4, 2, 0.2f});
    for (const Kind kind : {Kind::LauncherShell, Kind::LauncherShell, Kind::Bow, Kind::CrossbowBolt})
        Launch(Shot(kind));
    Launch(ByEnemy(Shot(Kind::Bow)));
    EXPECT_EQ(ordnance.Flying().CountPlayerRemoteOrdinanceReady(0.1f), 0) << "the shells are too young";
    Step(0.15f);
    // Two shells and the player's bow arrow, which sticks in the wall by now. The bolt and the
    // enemy's arrow do not count, and they are the two left at the end.
    EXPECT_EQ(ordnance.Flying().CountPlayerRemoteOrdinanceReady(0.1f), 3);

    ordnance.Flying().QueueDetonateAllRemoteOrdinance();
    // The request waits for the next step, which carries it out and clears the flag.
    Step(0);
    EXPECT_FALSE(state.Input->DetonateQueued);
    EXPECT_TRUE(Flying().empty());
    EXPECT_EQ(state.Probes->DebugDetonatedArrowCount, 1);
    EXPECT_EQ(Stuck().size(), 2u);
}

TEST_F(ProjectileFlight, AnyLaunchUsesUpTheSmokeArrow) {
    ordnance.Flying().ArmSmokeArrow(3);
    Launch(Shot(Kind::Bow));
    ordnance.Flying().ArmSmokeArrow(3);
    // The rocket gets no smoke level itself but still disarms it, so the next bow arrow has none
    // either.
    Launch(Shot(Kind::Rocket));
    Launch(Shot(Kind::Bow));
    EXPECT_EQ(Flying()[0].SmokeArrowSkillLv, 3);
    EXPECT_EQ(Flying()[1].SmokeArrowSkillLv + Flying()[2].SmokeArrowSkillLv, 0);
}

TEST_F(Arrows, ContactDamageFollowsTheBossPart) {
    struct Case {
        Kind What;
        float Height;
        bool Shielded;
        int Damage;
    };
    BotActor& boss = AddBoss({0, 0, 6});
    int blockedPopups = 0;
    const auto popups = state.Events->OnDamageDealt3D.subscribe(
        [&](glm::vec3, int damage, bool, bool) { blockedPopups += damage == 0 ? 1 : 0; });
    // The shield of 1 takes 1 of 320 and leaves 319. The weak point multiplies by 1.5, not by the
    // CritMult of 2, so 320 becomes 480. The bow's contact damage fits 0.28 of 320 = 89.6, shown
    // as 90; 1.5 times the unrounded value is 134.4, hence 134 and not 135.
    const Case cases[] = {{Kind::CrossbowBolt, 1, false, 0},
                          {Kind::CrossbowBolt, 1, true, 319},
                          {Kind::CrossbowBolt, 3, false, 320},
                          {Kind::CrossbowBolt, 5, false, 480},
                          {Kind::Bow, 1, false, 0},
                          {Kind::Bow, 3, false, 90},
                          {Kind::Bow, 5, false, 134},
                          {Kind::Rocket, 1, false, 0},
                          {Kind::Rocket, 3, false, 320},
                          {Kind::Rocket, 5, false, 480},
                          {Kind::RainShaft, 3, false, 0}};
    for (const Case& expected : cases) {
        SCOPED_TRACE(testing::Message() << ExplosionKindName(expected.What) << " at " << expected.Height);
        // Clears the arrow of the case before, or the count below would grow. The weakening is
        // reset too, so that an earlier hit cannot change the next damage.
        ordnance.ResetForMatch();
        boss.Hp = boss.MaxHp;
        boss.WeakenedTimer = 0;
        boss.ShieldHp = boss.ShieldTimer = expected.Shielded ? 1 : 0;
        Launch(Shot(expected.What, 320, expected.Height));
        Step(0.3f);
        EXPECT_EQ(DamageOf(boss), expected.Damage);
        EXPECT_EQ(Stuck().size(), IsArrowKind(expected.What) ? 1u : 0u);
    }
    EXPECT_EQ(blockedPopups, 2) << "the bolt and the rocket on bare armor";
}

TEST_F(Arrows, ABowArrowRidesOnItsVictimAndBlastsAfterItsFuse) {
    BotActor& victim = AddDummy({0, 0, 5});
    // Far from the impact but 1 m from where the victim is moved, so only a blast that moves with
    // him can reach it.
    BotActor& neighbour = AddDummy({21, 0, 5});
    ProjectileLaunch arrow = Shot(Kind::Bow, 320);
    arrow.LifestealRatio = 0.02f;
    state.Vitals->PlayerHp -= 500;
    Launch(arrow);
    while (Stuck().empty()) Step(0);
    EXPECT_EQ(DamageOf(victim), 90);

    victim.Root->setPosition({20, 0, 5});
    Step(1.6f);
    EXPECT_NEAR(Stuck()[0].Go->position().x, 20, 0.01f);
    Step(0.1f);
    EXPECT_TRUE(Stuck().empty());
    EXPECT_EQ(DamageOf(victim), 90 + 320);
    EXPECT_EQ(DamageOf(neighbour), 320);
    // A share of 0.02 of 320 would be just 6.4. The contact hit heals nothing, or a third 22 would
    // be missing.
    EXPECT_EQ(HeroDamage(), 500 - 2 * 22) << "the least that life steal heals, from each victim";
}

TEST_F(Arrows, AnEnemyArrowBlastsSoonerAndSlowsTheHero) {
    match.PlaceHero({0, 0, 3});
    Launch(ByEnemy(Shot(Kind::Bow, 200)));
    while (Stuck().empty()) Step(0);
    Step(0.9f);
    // Contact alone does not hurt the hero. The fuse ends between 0.9 and 1 second, against 1.6 to
    // 1.7 for the player's arrow, and the blast then does 0.55 of 200.
    EXPECT_EQ(HeroDamage(), 0);
    Step(0.1f);
    EXPECT_EQ(HeroDamage(), 110);
    EXPECT_EQ(state.Status->PlayerSlowTimer, 3.5f);
}

TEST_F(Arrows, ABoltStealsLifeAndOutlivesTheDeployableItDestroys) {
    BotActor& victim = AddDummy({0, 0, 5});
    ProjectileLaunch bolt = Shot(Kind::CrossbowBolt, 100);
    bolt.LifestealRatio = 0.1f;
    state.Vitals->PlayerHp -= 500;
    Launch(bolt);
    Step(0.3f);
    // A tenth of 100 would heal 10; the bolt gives 26, so a minimum applies here too, and not the
    // 22 of the bow.
    EXPECT_EQ(HeroDamage(), 500 - 26);
    EXPECT_EQ(state.Probes->DebugBloodSiphonBeamCount, 1);

    victim.Alive = false;
    ordnance.Placed().PlaceTrap(
        {.Owner = DeployableOwner::Bot, .OwnerTeam = BattleTeam::Opponents, .Position = {0, 0, 8}});
    Launch(Shot(Kind::CrossbowBolt, 500));
    Step(0.4f);
    EXPECT_TRUE(state.Field->Deployables.empty());
    // The first bolt still sticks in the dead victim. The second stays where it struck the trap,
    // with an empty target because the trap is gone.
    ASSERT_EQ(Stuck().size(), 2u);
    EXPECT_FALSE(Stuck()[1].StuckTarget);
    Step(2.3f);
    EXPECT_TRUE(Stuck().empty());
    EXPECT_EQ(state.Probes->DebugDetonatedArrowCount, 0);
}

TEST_F(Arrows, TheOldestOfTooManyGoesWithoutExploding) {
    // The blast damage matters: without it, a count of no detonations at the end would say little.
    const auto stick = [&] { ordnance.Arrows().SpawnEmbeddedSurfaceArrow({}, {.BlastDamage = 100}); };
    stick();
    const eng::Ref<eng::Object> oldest = Stuck()[0].Go;
    EXPECT_EQ(oldest->forward(), eng::kForward);
    // Together with the first this makes 47, one more than may stick at a time.
    for (int i = 0; i < 46; ++i) stick();
    EXPECT_EQ(Stuck().size(), 46u);
    EXPECT_FALSE(oldest);
    EXPECT_EQ(state.Probes->DebugDetonatedArrowCount, 0);
}

TEST_F(Arrows, TheBuiltInArrowFliesWithItsOwnTrailAndSticksWithAGlow) {
    match.AddBox({0, 1, 5}, {4, 2, 0.2f});
    ProjectileLaunch arrow = Shot(Kind::Bow);
    arrow.ProjectileMeshPath = "LXLegends_Chibi_Arrow";
    Launch(arrow);
    EXPECT_TRUE(Flying()[0].Go->get<eng::TrailRenderer>());
    // The wall's front at 4.9 m is reached after about 0.16 seconds, and the fuse of at least 1.6
    // is still running when the arrow is examined.
    Step(0.3f);
    ASSERT_EQ(Stuck().size(), 1u);
    EXPECT_TRUE(Stuck()[0].Go->find("arrow/Bomb Effect"));
}

} // namespace
} // namespace lumivex
