/*
 * Checks the hero's movement: speed, jumps, rolls, falls, collision with ramps and crates, and the
 * holding countdown. Tests set the stick or queue a request, advance the simulation, and compare
 * position, height or velocity with fixed values. Several repeat the same run at different frame
 * rates, because the result must not depend on the step length. Stick input stays in force until
 * it is cleared, so tests reset it wherever only the remaining motion should count.
 */
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/occupation.h"
#include "engine/input.h"
#include "engine/random.h"
#include "models/animation/skeleton_animator.h"
#include "tests/battle/lone_hero.h"
#include "tests/support/pictures.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace lumivex {
namespace {

// The order matters: the frame rate test uses index 1, the run at 60, as its reference.
constexpr float kFrameRates[] = {30, 60, 120};

TEST(HeroMovement, InputMovesHeroAndCameraInTheSameFrame) {
    LoneHero hero;
    const glm::vec3 camera = hero.CameraPosition();
    hero.Input().JoystickMove = {0, 1};
    hero.Input().JumpQueued = true;
    // A single frame has to carry the stick, the jump and the camera. A camera that followed one
    // frame late would fail the last check.
    hero.Frames();
    EXPECT_GT(hero.HeroPosition().z, 0.01f);
    EXPECT_GT(hero.Height(), 0.1f);
    EXPECT_GT(hero.CameraPosition().z, camera.z + 0.01f);

    hero.Input().SwipeLookDelta = {10, 0};
    hero.Frames();
    // A swipe of 10 is worth 3.36 degrees in full, so smoothing may hold back about a quarter of
    // it in the first frame, but no more.
    EXPECT_GT(eng::yawOf(hero.Camera().object().forward()), 2.5f) << "most of 3.36 degrees";
}

TEST(HeroMovement, SpeedFollowsClassWeaponAndStatus) {
    struct Case {
        const char* what;
        Occupation occupation;
        std::string_view weapon;
        std::function<void(BattleState&)> prepare;
        float speed;
    };
    const auto boosted = [](BattleState& s) { s.Status->SpeedBoostTimer = s.Status->OverdriveTimer = 9; };
    // Expected speeds are in units per second, and the factors multiply. Aiming while slowed gives
    // 3.76 * 0.64 * 0.72, about 1.73. Carrying the treasure gives 2.32 even with boost and
    // overdrive running.
    const Case cases[] = {
        {"machine gun", Occupation::Gunner, "machinegun", [](BattleState&) {}, 3.2384f},
        {"knives", Occupation::Assassin, "Knives", [](BattleState&) {}, 4.24f},
        {"boost and overdrive", Occupation::Guardian, "smg", boosted, 5 * 1.48f},
        {"treasure", Occupation::Assassin, "knives",
         [&](BattleState& s) { boosted(s), s.Goals->Treasure.PlayerCarryingTreasure = true; }, 2.32f},
        {"aiming and slowed", Occupation::Guardian, "smg",
         [](BattleState& s) { s.Input->AimToggled = true, s.Status->PlayerSlowTimer = 9; },
         3.76f * 0.64f * 0.72f},
        {"low health", Occupation::Guardian, "smg", [](BattleState& s) { s.Vitals->PlayerHp = 100; },
         3.76f * 0.9f},
    };
    for (const Case& c : cases) {
        LoneHero hero(c.occupation);
        hero.HoldClass(c.weapon);
        c.prepare(hero.State());
        hero.Input().JoystickMove = {1, 0};
        // The first second is for getting up to speed. Only the second one is measured, so the
        // distance covered equals the speed.
        hero.StepHero(1);
        const float x = hero.HeroPosition().x;
        hero.StepHero(1);
        EXPECT_NEAR(hero.HeroPosition().x - x, c.speed, 0.01f) << c.what;
    }
}

/// Keys and touches need a platform.
using HeroKeys = PictureTest;

TEST_F(HeroKeys, SteerOnlyWhileNoFingerIsDown) {
    LoneHero hero(Occupation::Guardian, 20);
    hero.Camera().setEnabled(false);
    eng::feed::key(eng::Key::A, true);
    hero.Run(0.5f);
    EXPECT_LT(hero.HeroPosition().x, -1);
    // The A key is still down here. A finger on the screen takes steering away from the keyboard,
    // and the hero comes to rest.
    eng::feed::touch(0, eng::TouchPhase::Began, {10, 10});
    hero.Run(0.5f);
    EXPECT_LT(glm::length(hero.State().Motion->SmoothedHorizVel), 0.01f);
    // Key and finger are fed to the engine rather than to this hero, so both are lifted and two
    // frames run before the test ends.
    eng::feed::key(eng::Key::A, false);
    eng::feed::touch(0, eng::TouchPhase::Ended, {10, 10});
    hero.Frames(2);
}

TEST(HeroMovement, ARunWithTurnJumpAndRollEndsAlikeAtEveryFrameRate) {
    struct Result {
        glm::vec3 hero, camera;
        float peak;
    };
    std::vector<Result> results;
    for (const float fps : kFrameRates) {
        LoneHero hero(Occupation::Guardian, fps);
        hero.Input().JoystickMove = {0, 1};
        hero.Run(1);
        hero.Input().SwipeLookDelta = {200, -20};
        hero.Input().JumpQueued = true;
        float peak = 0;
        // One second of single frames, so the height is sampled after each of them and the top of
        // the jump is not skipped.
        for (int i = 0; i < static_cast<int>(fps); ++i) {
            hero.Frames();
            peak = std::max(peak, hero.Height());
        }
        hero.Input().DodgeRollQueued = true;
        hero.Run(1);
        hero.Input().JoystickMove = {};
        hero.Run(0.5f);
        results.push_back({hero.HeroPosition(), hero.CameraPosition(), peak});
    }
    // Makes sure the hero really travelled; three runs that all stood still would also agree with
    // each other.
    EXPECT_GT(glm::length(results[0].hero), 10);
    // Every run must reach the same jump height of 1.6, and must end within 0.1 of the 60 frame
    // run for both hero and camera.
    for (const Result& result : results) {
        EXPECT_NEAR(result.peak, 1.6f, 0.015f);
        EXPECT_LT(glm::distance(result.hero, results[1].hero), 0.1f);
        EXPECT_LT(glm::distance(result.camera, results[1].camera), 0.1f);
    }
}

TEST(HeroMovement, NeverSticksOnARampOrItsEdges) {
    for (const float fps : kFrameRates) {
        LoneHero hero(Occupation::Guardian, fps);
        // It rises by 25 degrees from z = 2 to a platform that begins at z = 6.
        const float top = hero.Floor + 1.83f;
        // A length of 4.42 at 25 degrees covers about 4 units of depth and 1.87 of height. Half
        // that height, 0.934, places the middle of the slope below the top, and the shift of 0.1
        // along its normal is half the thickness, so the upper face ends level with the platform.
        // The lower end dips about 0.04 under the floor and leaves no step.
        const auto ramp = hero.AddBox({}, {4, 0.2f, 4.42f});
        ramp->setRotation(eng::euler(-25, 0, 0));
        ramp->setPosition(glm::vec3(0, top - 0.934f, 4) - ramp->up() * 0.1f);
        hero.AddBox({0, top - 1, 9}, {4, 2, 6});

        struct Walk {
            glm::vec3 from;
            float yaw;
        };
        // Up the middle, up along the side edge at x = 2, onto the ramp from either side, and down
        // again from the platform, both in the middle and near the edge.
        const Walk walks[] = {{{0, hero.Floor, 0}, 0},      {{1.95f, hero.Floor, 0}, 0},
                              {{3, hero.Floor, 1.6f}, -45}, {{-3, hero.Floor, 2.4f}, 90},
                              {{0, top + 0.05f, 8}, 180},   {{-1.9f, top + 0.05f, 8}, 180}};
        for (const Walk& walk : walks) {
            hero.PlaceHero(walk.from, walk.yaw);
            hero.Input().JoystickMove = {0, 1};
            // Gives the hero time to reach speed before progress is measured.
            hero.Run(0.4f);
            // Checks 1.8 seconds in tenths. Each tenth must gain more than 0.25 along the heading,
            // where full speed on flat ground gives about 0.38, so even a brief snag fails.
            for (int tenth = 0; tenth < 18; ++tenth) {
                const glm::vec3 before = hero.HeroPosition();
                hero.Run(0.1f);
                ASSERT_GT(glm::dot(hero.HeroPosition() - before, eng::forwardOfYaw(walk.yaw)), 0.25f)
                    << fps << " fps, yaw " << walk.yaw << ", at " << before.x << ", " << before.z;
            }
        }
    }
}

TEST(HeroMovement, SlidesAroundACratesCorner) {
    for (const float fps : kFrameRates) {
        LoneHero hero(Occupation::Guardian, fps);
        // The crate covers x from -2 to 0 and z from 2 to 4. The hero's centre passes just beside
        // its corner, by as little as 0.04, so his body has to be pushed aside.
        hero.AddBox({-1, hero.Floor + 0.6f, 3}, {2, 1.3f, 2});
        for (const float offset : {0.04f, 0.15f, 0.29f}) {
            hero.PlaceHero({offset, hero.Floor, 0});
            hero.Input().JoystickMove = {0, 1};
            hero.Run(2);
            // Past z = 5.5 the crate is behind him, and the height check shows that he went around
            // it and not over it.
            EXPECT_GT(hero.HeroPosition().z, 5.5f) << fps << " fps, " << offset << " beside the corner";
            EXPECT_NEAR(hero.Height(), 0, 0.02f);
        }
    }
}

TEST(HeroMovement, WandersThroughTheArenaWithoutGettingTrapped) {
    BattleMatch match(1, 1 / 30.0f);
    match.Start({.Bots = 0});
    eng::Random random(3);
    // Returns the straight distance between start and end, not the path walked, so running in
    // place against a wall counts as almost nothing.
    const auto walk = [&](float yaw, float seconds) {
        const glm::vec3 from = match.HeroPosition();
        match.State().Aim->Yaw = yaw;
        match.Run(seconds);
        return glm::distance(from, match.HeroPosition());
    };
    match.Input().JoystickMove = {0, 1};
    for (int leg = 0; leg < 80; ++leg) {
        const float yaw = random.range(0.0f, 360.0f);
        // Every third leg jumps and every fourth rolls, so every twelfth asks for both at once.
        match.Input().JumpQueued = leg % 3 == 0;
        match.Input().DodgeRollQueued = leg % 4 == 0;
        // Less than one unit in two seconds may just mean a wall ahead. The hero counts as trapped
        // only if turning around does not free him either.
        if (walk(yaw, 2) > 1) continue;
        ASSERT_GT(walk(yaw + 180, 0.5f), 0.5f)
            << "trapped at " << match.HeroPosition().x << ", " << match.HeroPosition().z;
    }
    // A respawn would move the hero and could pass for an escape, so no death may have happened.
    EXPECT_EQ(match.State().Match->Deaths, 0);
}

TEST(HeroMovement, AJumpStillCountsJustAfterALedge) {
    for (const auto& [delay, jumps] : {std::pair{0.05f, true}, {0.2f, false}}) {
        LoneHero hero;
        hero.AddBox({0, hero.Floor + 1.5f, 0}, {2, 3, 2});
        // Drops him from 0.1 above the box and lets him settle, so that he leaves the edge by
        // walking.
        hero.PlaceHero({0, hero.Floor + 3.1f, 0});
        hero.Run(0.3f);
        hero.Input().JoystickMove = {0, 1};
        ASSERT_TRUE(hero.RunUntil([&] { return !hero.Grounded(); }, 2));
        hero.Run(delay);
        hero.Input().JumpQueued = true;
        hero.Frames();
        // A jump asked for 0.05 seconds after losing the ground still lifts him; after 0.2 seconds
        // he keeps falling.
        EXPECT_EQ(hero.State().Motion->VerticalVel > 0, jumps) << delay;
    }
}

TEST(HeroMovement, HighFallsHurt) {
    struct Case {
        float drop, maxHp, blastGrace;
        int damage;
    };
    // Damage begins between 4.3 and 4.5 units. Maximum health limits it: 12 units cost only 290 of
    // 500, while 10 units cost 446 of 2600. A running blast grace timer cancels it altogether.
    const Case cases[] = {{4.3f, 2600, 0, 0}, {4.5f, 2600, 0, 85}, {10, 2600, 0, 446},
                          {12, 500, 0, 290},  {4.5f, 100, 0, 85},  {10, 2600, 5, 0}};
    LoneHero hero;
    HeroVitals& vitals = *hero.State().Vitals;
    for (const Case& c : cases) {
        // The same hero takes all the falls, so health is refilled before each one.
        vitals.PlayerHp = vitals.PlayerMaxHp = c.maxHp;
        hero.State().Motion->BlastFallGraceTimer = c.blastGrace;
        hero.PlaceHero({0, hero.Floor + c.drop, 0});
        hero.Run(1.5f);
        EXPECT_NEAR(c.maxHp - vitals.PlayerHp, c.damage, 1) << c.drop;
    }
}

TEST(HeroMovement, RollsFollowTheStickAndWaitForTheirCooldown) {
    LoneHero hero;
    // Facing 90 degrees separates the two frames of reference: the clip follows the stick angle
    // alone, while the travel direction is 90 plus that angle.
    hero.PlaceHero(hero.HeroPosition(), 90);
    const std::pair<float, std::string_view> cases[] = {{0, "stdrollforward"},
                                                        {60, "stdrollright"},
                                                        {-100, "stdrollleft"},
                                                        {170, "stdrollback"},
                                                        {-170, "stdrollback"}};
    for (const auto& [angle, clip] : cases) {
        const glm::vec3 from = hero.HeroPosition(), stick = eng::forwardOfYaw(angle);
        hero.Input().JoystickMove = {stick.x, stick.z};
        hero.Input().DodgeRollQueued = true;
        hero.Frames();
        // Centres the stick after one frame, so the distance measured below comes from the roll
        // and not from running.
        hero.Input().JoystickMove = {};
        EXPECT_EQ(hero.State().Probes->DebugLastRollClip, clip);
        EXPECT_TRUE(hero.State().Body->PlayerAnimator->IsRollActionActive());
        hero.Run(0.6f);
        // Asks again during the cooldown. A second roll would carry him well beyond the 3.5 units,
        // so the request must have no effect.
        hero.Input().DodgeRollQueued = true;
        hero.Run(0.5f);
        EXPECT_LT(glm::distance(hero.HeroPosition(), from + eng::forwardOfYaw(90 + angle) * 3.5f), 0.2f)
            << angle;
    }
}

TEST(HeroMovement, TheCountdownHoldsTheHeroAndDropsHisRequests) {
    LoneHero hero;
    const glm::vec3 start = hero.HeroPosition();
    hero.State().Match->PreMatchCountdownRemaining = 0.5f;
    hero.Input() = {.JoystickMove{1, 0}, .JumpQueued = true, .DodgeRollQueued = true, .SkillQueued = 0};
    // Stops 0.1 seconds before the countdown ends; until then the position must be exactly
    // unchanged.
    hero.Run(0.4f);
    EXPECT_EQ(hero.HeroPosition(), start);
    // Frees the stick before the countdown runs out. Any movement or cooldown after that could
    // only come from a jump, roll or skill request that was kept.
    hero.Input().JoystickMove = {};
    hero.Run(0.3f);
    EXPECT_LT(glm::distance(hero.HeroPosition(), start), 0.01f);
    EXPECT_EQ(hero.State().Loadout->SkillCooldowns[0], 0);
}

} // namespace
} // namespace lumivex
