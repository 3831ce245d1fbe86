/*
 * Checks the spatial queries of a battle: ground snaps, map surveys, respawns, sight lines, hit
 * tests, waypoint paths and bot movement. The fixture holds a bare BattleState, and each test
 * builds just the boxes and actors it needs around the origin, so the expected numbers follow from
 * their edges. Queries read colliders from the scene and everything else from that state. The
 * scene is global, which is why the fixture clears it at the end of each test.
 */
#include "battle/arena/boss_hit_shapes.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/ground.h"
#include "battle/arena/hit_shapes.h"
#include "battle/arena/navigation.h"
#include "battle/arena/spawns.h"
#include "battle/arena/survey.h"
#include "battle/arena/visibility.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "content/maps/map_nav_data.h"
#include "engine/geometry.h"
#include "engine/random.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace lumivex {
namespace {

using testing::ElementsAre;

/// A bare state in a scene that each test builds of boxes.
class Arena : public testing::Test {
protected:
    ~Arena() override { eng::clearScene(); }

    static eng::Ref<eng::Object> Box(const glm::vec3& center, const glm::vec3& size,
                                     std::string_view name = "Box", eng::Object* parent = nullptr) {
        // The collider is scaled along with the cube, so a box reaches half its size to each side
        // of its center, and edges can be worked out from the arguments.
        const eng::Ref<eng::Object> box = eng::Object::create(name, parent);
        box->setPosition(center);
        box->setLocalScale(size);
        const eng::Ref<eng::Mesh> cube = eng::shapeMesh(eng::Shape::Cube);
        box->add<eng::MeshRenderer>(cube.get());
        box->add<eng::MeshCollider>(cube.get());
        return box;
    }
    /// A slab whose top lies at that height.
    static eng::Ref<eng::Object> Floor(float y, float side = 40, std::string_view name = "Floor",
                                       eng::Object* parent = nullptr) {
        return Box({0, y - 0.1f, 0}, {side, 0.2f, side}, name, parent);
    }
    // The root has no collider, so rays that hit an actor must come from computed shapes. Tests
    // keep the returned reference while adding more actors.
    BotActor& Actor(const glm::vec3& position, BattleTeam team = BattleTeam::Opponents) {
        BotActor& actor = state.Actors->Add();
        actor.Team = team;
        actor.Alive = true;
        actor.Root = eng::Object::create("Actor");
        actor.Root->setPosition(position);
        return actor;
    }

    // Declared before the state, which is constructed from it. The fixed seed makes random choices
    // repeatable.
    eng::Random random{3};
    BattleState state{random};
};

TEST_F(Arena, GroundSnapsTakeTheNearestFloorAndNeverWater) {
    Floor(0);
    Floor(3, 4, "Roof");
    Floor(1, 40, "Pond_WATER");
    const struct {
        glm::vec3 From;
        float StepUp, Y;
    } cases[]{
        {{0, 0.5f, 0}, 1, 0.14f},   // the roof is beyond the step
        {{0, 2.5f, 0}, 1, 3.14f},   // now it is the nearer one
        {{10, 9, 0}, 999, 0.14f},   // through the water
        {{30, 5, 0}, 1, 5},         // nothing below: the point stays
        {{30, -5, 0}, 999, -1.86f}, // nothing at all: the fallback height
    };
    // Results lie 0.14 above the surface. From 0.5 a step of 1 reaches 1.5, below the roof at 3;
    // from 2.5 it reaches 3.5, and the roof is 0.5 away against 2.5 for the floor.
    for (const auto& c : cases)
        EXPECT_NEAR(SnapGroundLocal(state, c.From, -2, c.StepUp).y, c.Y, 1e-3f) << c.From.y;
}

TEST_F(Arena, AWalkableSnapRefusesCrampedAndTooHighFloors) {
    Floor(0);
    Floor(1.2f, 4, "Table");
    // The table's underside is at 1, which leaves too little headroom on the floor below, so the
    // snap lands on top of it at 1.2 + 0.14. With a climb of at most 1 that is out of reach too,
    // and nothing remains.
    EXPECT_NEAR(TrySnapWalkableNear(state, eng::kZero, {.RayTop = 3, .RayLength = 6})->y, 1.34f, 1e-3f);
    EXPECT_FALSE(TrySnapWalkableNear(state, eng::kZero, {.RayTop = 3, .RayLength = 6, .MaxClimb = 1}));
}

TEST(DeadBoxes, OnlyFlatLocalBoxesKillAtFloorLevel) {
    const eng::Bounds underTheMap{{0, -2, 0}, {30, 2.2f, 30}}, pit{{0, 0, 0}, {5, 0.4f, 5}};
    const eng::Bounds building{{0, 2, 0}, {5, 4, 5}};
    // The wide slab isn't ignored, as it kills at -1.5. At 0.1, though, only the small flat pit
    // does, and neither the slab nor the tall building.
    EXPECT_TRUE(ContainsDeadBox(underTheMap, {0, -1.5f, 0}, 0));
    EXPECT_FALSE(ContainsDeadBox(underTheMap, {0, 0.1f, 0}, 0));
    EXPECT_TRUE(ContainsDeadBox(pit, {0, 0.1f, 0}, 0));
    EXPECT_FALSE(ContainsDeadBox(pit, {6, 0.1f, 0}, 0));
    EXPECT_FALSE(ContainsDeadBox(building, {0, 0.1f, 0}, 0));
}

TEST_F(Arena, FloorSafetyCatchesASinkingHeroAndKeepsItInside) {
    Floor(0, 200);
    const eng::Ref<eng::Object> hero = eng::Object::create("Hero");
    // The hero is lifted only when slightly below the floor, sinking and not flying. At -0.5 it is
    // already too deep and stays there. The last case is pulled in to 70 although the floor
    // reaches to 100, so the limit isn't the floor's edge.
    const struct {
        glm::vec3 At;
        float Speed;
        bool Flying;
        glm::vec3 After;
    } cases[]{
        {{0, -0.3f, 0}, -5, false, {0, 0.02f, 0}}, {{0, -0.5f, 0}, -5, false, {0, -0.5f, 0}},
        {{0, -0.3f, 0}, 1, false, {0, -0.3f, 0}},  {{0, -0.3f, 0}, -5, true, {0, -0.3f, 0}},
        {{70.5f, 0, 0}, 0, false, {70, 0, 0}},
    };
    for (auto c : cases) {
        hero->setPosition(c.At);
        EnforceCharacterGroundFloorSafety(state, hero, nullptr, c.Speed, c.Flying);
        EXPECT_LT(glm::distance(hero->position(), c.After), 1e-3f) << c.At.y << " " << c.Speed;
    }
}

TEST_F(Arena, TheSurveyOfAMapWithoutRecordsPutsTheBasesAtTheEndsOfItsFloor) {
    const eng::Ref<eng::Object> map = eng::Object::create("Map");
    Box({0, 4.9f, 0}, {80, 0.2f, 40}, "Ground", map);
    Box({0, 0, 0}, {30, 2, 30}, "Lake_water", map);
    DiscoverPlayableFloorAndSpawns(state, map);

    const ArenaLayout& arena = *state.Arena;
    // The ground's top is at 4.9 + 0.1 = 5, plus the lift of 0.14. The kill plane then lies 9.5
    // below that, and the lake's top at 1 becomes the water height.
    EXPECT_NEAR(arena.FloorY, 5.14f, 1e-3f);
    EXPECT_EQ(arena.ValidatedWalkableSamples(), 28 * 28);
    EXPECT_NEAR(arena.KillPlaneY, 5.14f - 9.5f, 1e-3f);
    EXPECT_TRUE(arena.HasWaterKillSurface);
    EXPECT_NEAR(arena.WaterKillY, 1, 1e-3f);
    // The floor is 80 long in x and 40 in z, so the bases go to the ends of the longer side, at x
    // = -40 and 40, with some distance to the edge.
    EXPECT_LT(arena.BlueBasePos.x, -25);
    EXPECT_GT(arena.RedBasePos.x, 25);
    EXPECT_EQ(arena.BossSpawn, arena.RedBasePos);
    EXPECT_EQ(arena.BlueSpawns.size(), 8u);
    for (const glm::vec3& spawn : arena.BlueSpawns) EXPECT_LT(glm::distance(spawn, arena.BlueBasePos), 4);
}

TEST_F(Arena, AMapWithoutGeometryStillYieldsSpawns) {
    DiscoverPlayableFloorAndSpawns(state, eng::Object::create("Map"));
    // Without floor samples the base itself is used for all four spawns.
    EXPECT_EQ(state.Arena->BlueSpawns, std::vector(4, state.Arena->BlueBasePos));
    EXPECT_FLOAT_EQ(state.Arena->RedBasePos.x, state.Arena->MapBoundMaxX - 8);
}

TEST_F(Arena, ARespawnKeepsAwayFromEnemiesAndFacesTheirBase) {
    state.Arena->BlueSpawns = {{-10, 0, 0}, {10, 0, 0}};
    state.Arena->RedBasePos = {10, 0, 50};
    Actor({-10, 0, 2});
    Actor({10, 0, 1}, BattleTeam::Local);
    // The choice may be random, so it is repeated. The enemy 2 away rules out the first spawn,
    // while the teammate 1 away from the second doesn't matter.
    for (int attempt = 0; attempt < 20; ++attempt) {
        const RespawnPoint point = SelectAuthenticRespawnPoint(state, BattleTeam::Local);
        EXPECT_EQ(point.Position.x, 10);
        EXPECT_NEAR((point.Facing * eng::kForward).z, 1, 1e-4f);
    }
}

TEST_F(Arena, NobodyRespawnsInsideAnotherPlayer) {
    state.Arena->BlueSpawns = {{0, 0, 0}, {1.4f, 0, 0}};
    // Unlike the teammate in the test above, an online player does block the spawn it stands on. A
    // distance of 1.4 is enough to be free.
    Actor({0, 0, 0}, BattleTeam::Local).IsRemoteOnlinePlayer = true;
    for (int attempt = 0; attempt < 20; ++attempt)
        EXPECT_EQ(SelectAuthenticRespawnPoint(state, BattleTeam::Local).Position.x, 1.4f);
}

TEST_F(Arena, SightPassesAirWallsAndAWallThatTheTargetTouches) {
    Box({0, 0, 2}, {4, 4, 0.2f}, "Fence", eng::Object::create("originalphysicsairwalls"));
    const eng::Ref<eng::Object> wall = Box({0, 0, 5.5f}, {4, 4, 1});
    // The wall's front is at z = 5. A target 0.1 behind it still counts as touching and visible,
    // but one 0.2 behind is hidden.
    EXPECT_TRUE(HasCombatWorldLineOfSight(state, eng::kZero, {0, 0, 5.1f}));
    EXPECT_NEAR(FindSightBlocker(state, eng::kZero, {0, 0, 5.2f}).value().z, 5, 1e-3f);
    // The wall belongs to the target here, so it can't hide it even though the point lies far
    // behind.
    EXPECT_TRUE(HasCombatWorldLineOfSight(state, eng::kZero, {0, 0, 9}, {.TargetRoot = wall}));
}

TEST_F(Arena, RaysHitAChibisHeadTorsoAndArms) {
    BotActor& actor = Actor({0, 0, 10});
    const struct {
        glm::vec3 From;
        float Extra;
        // Empty means a miss, which has to be told apart from false, a hit below the head.
        std::optional<bool> Headshot;
    } cases[]{
        {{0, 1.25f, 0}, 0, true},  {{0, 0.4f, 0}, 0, false},        {{0.38f, 0.66f, 0}, 0, false},
        {{0.5f, 0.4f, 0}, 0, {}},  {{0.5f, 0.4f, 0}, 0.25f, false}, {{0, 1.55f, 0}, 0, {}},
        {{0, 1.15f, 10}, 0, true}, {{0, 0.4f, 11}, 0, {}},
    };
    for (const auto& c : cases) {
        // The direction has length 2 on purpose: results must not depend on it being normalized.
        const BodyRay ray{.Ray = {c.From, {0, 0, 2}}, .MaxDist = 50, .ExtraRadius = c.Extra};
        const std::optional<BodyHit> hit = TryIntersectRayWithBotSilhouette(state, ray, actor);
        EXPECT_EQ(hit ? std::optional(hit->IsHeadshot) : std::nullopt, c.Headshot)
            << c.From.x << " " << c.From.y;
    }
    // The torso's front is 0.29 before the actor's center at z = 10.
    const BodyRay atTorso{.Ray = {{0, 0.4f, 0}, eng::kForward}, .MaxDist = 50};
    EXPECT_NEAR(TryIntersectRayWithBotSilhouette(state, atTorso, actor)->Distance, 9.71f, 1e-3f);
    actor.Alive = false;
    EXPECT_FALSE(TryIntersectRayWithBotSilhouette(state, atTorso, actor));
}

TEST_F(Arena, ABossWeakPointCountsALittleBehindItsBody) {
    BotActor& boss = Actor({0, 0, 20});
    boss.IsBoss = true;
    eng::Object::create("Chest", boss.Root)->setLocalPosition({0, 8, 0});
    const eng::Ref<eng::Object> head = eng::Object::create("Head", boss.Root);
    const auto partAt = [&](const glm::vec3& from) {
        const auto hit = EvaluateBossPartRayHit(state, {.Ray = {from, eng::kForward}, .MaxDist = 50}, boss);
        return hit ? hit->Part : BossPart::None;
    };
    // The head's sphere is 0.1 smaller than the body's.
    head->setLocalPosition({0, 8, 0.2f});
    EXPECT_EQ(partAt({0, 8, 0}), BossPart::WeakPoint);
    head->setLocalPosition({0, 8, 0.3f});
    EXPECT_EQ(partAt({0, 8, 0}), BossPart::Body);
    EXPECT_EQ(partAt({2.2f, 6.85f, 0}), BossPart::Armor);
    EXPECT_EQ(partAt({9, 9, 0}), BossPart::None);

    // The hull spans x from -10 to 10 and y from 0 to 10, so the ray that missed before now meets
    // a collider. The height of the hit then decides the part: weak point near the top, armor near
    // the ground.
    Box({0, 5, 20}, {20, 10, 1}, "Hull", boss.Root);
    EXPECT_EQ(partAt({9, 9, 0}), BossPart::WeakPoint);
    EXPECT_EQ(partAt({9, 1, 0}), BossPart::Armor);
    EXPECT_EQ(GetClosestBossVulnerablePoint(state, boss, {0, 8, 30}).Part, BossPart::WeakPoint);
}

TEST_F(Arena, OnlyTheOtherSidesDestructibleDeployablesAreHit) {
    const auto place = [&](float z, BattleTeam team, bool destructible) {
        const eng::Ref<eng::Object> model = eng::Object::create("Device");
        model->setPosition({0, 0, z});
        return state.Field->Deployables.emplace_back(std::make_shared<PlacedDeployable>(
            PlacedDeployable{.Go = model, .OwnerTeam = team, .Destructible = destructible, .Hp = 10}));
    };
    place(9, BattleTeam::Opponents, true);
    place(2, BattleTeam::Local, true);
    place(3, BattleTeam::Opponents, false);
    // Added last but nearer than the one at 9, so the result must come from comparing distances,
    // not from list order. The two closer ones are an own device and an indestructible one.
    const DeployablePtr nearest = place(6, BattleTeam::Opponents, true);
    EXPECT_EQ(TryRaycastEnemyDeployable(state, {{0, 1, 0}, eng::kForward}, 50, BattleTeam::Local)->Deployable,
              nearest);
    EXPECT_FALSE(TryRaycastEnemyDeployable(state, {{0, 1.5f, 0}, eng::kForward}, 50, BattleTeam::Local));
}

TEST_F(Arena, PathsFollowTheGraphAroundABlockedWaypoint) {
    MapNavData nav;
    // Waypoints 0 to 3 form a ring with two ways from 0 to 2, and 4 and 5 are an island that can't
    // be reached from it.
    nav.Waypoints = {{{0, 0, 0}, {1, 3}},  {{10, 0, 0}, {0, 2}}, {{20, 0, 0}, {1, 3}},
                     {{10, 0, 9}, {0, 2}}, {{60, 0, 0}, {5}},    {{70, 0, 0}, {4}}};
    state.Arena->ActiveMapNav = std::make_shared<MapNavData>(nav);
    BotActor& bot = Actor(eng::kZero);
    const auto pathTo = [&](const glm::vec3& goal) {
        ComputeWaypointPath(state, bot, eng::kZero, goal);
        return bot.PathWaypoints;
    };
    // Waypoint 0 is where the bot stands and is left out, since the next one is in plain sight. A
    // goal whose nearest waypoint is also 0 therefore gives an empty path.
    EXPECT_THAT(pathTo({20, 0, 0}), ElementsAre(1, 2));
    EXPECT_THAT(pathTo({70, 0, 0}), ElementsAre(1, 2)) << "as near as it can get";
    EXPECT_THAT(pathTo({2, 0, 0}), ElementsAre());
    bot.BotBlockedWpId = 1;
    bot.BotBlockedWpTimer = 1;
    EXPECT_THAT(pathTo({20, 0, 0}), ElementsAre(3, 2));

    EXPECT_EQ(FindNearestConnectedWaypoint(state, {4, 0, 0}), 0);
    // Standing between x = 1.9 and 2.1, this wall hides waypoint 0 from (4, 0, 0), so the farther
    // but visible waypoint 1 is taken.
    Box({2, 1, 0}, {0.2f, 2, 4});
    EXPECT_EQ(FindNearestConnectedWaypoint(state, {4, 0, 0}), 1);
    // An expired timer lifts the block even though the blocked id is still set.
    bot.BotBlockedWpTimer = 0;
    EXPECT_THAT(pathTo({20, 0, 0}), ElementsAre(0, 1, 2)) << "the wall hides the second one";
    Box({78.5f, 1, 0}, {2, 2, 2});
    EXPECT_EQ(FindNearestConnectedWaypoint(state, {78.5f, 0, 0}), 5) << "inside a crate, all are hidden";
}

TEST_F(Arena, TheWalkMaskHoldsBotsOnTheGroundButNotOnADeck) {
    MapNavData nav;
    nav.WalkGridW = nav.WalkGridH = 8;
    // The grid has 8 * 8 cells at one bit each, so each byte is one row.
    nav.WalkMaskBytes.assign(8, 0xFF);
    nav.WalkMaskBytes[4] = 0; // from z = 0 to 10
    ASSERT_TRUE(nav.HasWalkMask());
    state.Arena->ActiveMapNav = std::make_shared<MapNavData>(nav);
    // This is above both tested heights, so ground level can't be told from FloorY.
    state.Arena->FloorY = 4; // among many roofs
    const auto walkFrom = [&](float y) {
        // The step goes from z = -0.1 to 0.4 and so crosses into the closed row at 0. Only the bot
        // on the ground is stopped there.
        return MoveBotAvoidingWalls(state, {0, y, -0.1f}, {0, 0, 0.5f}, false).z;
    };
    EXPECT_LT(walkFrom(kGroundLift), 0.01f);
    EXPECT_FLOAT_EQ(walkFrom(2), 0.4f);
}

TEST_F(Arena, BotsSlideAlongWallsAndSteerToTheirOwnSide) {
    Floor(0);
    Box({0, 1, 1.5f}, {30, 2, 1});
    const glm::vec3 start{0, kGroundLift, 0};
    // The wall's front is at z = 1. Sideways movement is kept in full, forward movement ends about
    // 0.32 before the wall, and the height in the step is ignored.
    const glm::vec3 end = MoveBotAvoidingWalls(state, start, {1, 5, 1}, false);
    EXPECT_NEAR(end.x, 1, 0.03f);
    EXPECT_EQ(end.y, start.y);
    EXPECT_NEAR(end.z, 0.68f, 0.04f);
    EXPECT_LT(MoveBotAvoidingWalls(state, start, {0, 0, 30}, false).z, 0.72f) << "a dash doesn't tunnel";

    BotActor& bot = Actor(start);
    // The bot turns 62 degrees to the right, and to the left once its flank sign is negative; the
    // sine of 62 degrees is 0.88, hence the bound of -0.8.
    EXPECT_NEAR(eng::yawOf(SteerBotDirectionAroundObstacles(state, bot, start, eng::kForward)), 62, 0.1f);
    bot.BotFlankSign = -1;
    EXPECT_LT(SteerBotDirectionAroundObstacles(state, bot, start, eng::kForward).x, -0.8f);
}

TEST_F(Arena, StealthBlindnessAndSmokeHideEnemiesButNoAllies) {
    state.Body->PlayerGo = eng::Object::create("Hero");
    BotActor& enemy = Actor({0, 0, 7});
    const BotActor& ally = Actor({0, 0, 7}, BattleTeam::Local);
    EXPECT_FALSE(IsEnemyHiddenFromLocalPlayer(state, enemy));
    enemy.StealthTimer = 5;
    enemy.StealthSkillLevel = 5;
    EXPECT_TRUE(IsEnemyHiddenFromLocalPlayer(state, enemy));
    state.Status->CounterReconTimer = 1;
    EXPECT_FALSE(IsEnemyHiddenFromLocalPlayer(state, enemy));

    // The sight line runs along x = 0, so a zone of radius 2 misses it at x = 2.5 and covers it at
    // 1.5. Neither the hero nor the enemy stands inside the smoke.
    state.Field->SmokeCoverZones.push_back({.Center = {2.5f, 0, 3}, .Radius = 2, .Remaining = 1});
    EXPECT_FALSE(IsEnemyHiddenFromLocalPlayer(state, enemy));
    state.Field->SmokeCoverZones[0].Center.x = 1.5f;
    EXPECT_TRUE(IsEnemyHiddenFromLocalPlayer(state, enemy));
    EXPECT_FALSE(IsEnemyHiddenFromLocalPlayer(state, ally));
    state.Field->SmokeCoverZones.clear();
    state.Status->PlayerConcussBlindTimer = 1;
    // Counter recon is still active here, so it sees through stealth but not through smoke or
    // blindness.
    EXPECT_TRUE(IsEnemyHiddenFromLocalPlayer(state, enemy));
}

TEST_F(Arena, AnActorAddedInsideALoopActsFromTheNextOne) {
    Actor(eng::kZero);
    int visited = 0;
    for (BotActor& actor : *state.Actors) {
        // Enough additions to make a plain vector reallocate. The loop's end must be fixed at its
        // start, and the actor reference must still point to the first element when it is written
        // to afterwards.
        for (int i = 0; i < 100; ++i) state.Actors->Add();
        actor.Kills = ++visited;
    }
    EXPECT_EQ(visited, 1);
    EXPECT_EQ(state.Actors[0].Kills, 1);
}

} // namespace
} // namespace lumivex
