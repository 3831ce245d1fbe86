/*
 * Flies a lone hero on wings and checks energy, cooldown, vertical speed and landing. A press is a
 * flag in the touch input that takes effect when frames run, and the outcome is read from the
 * hero's motion state. A helper presses first and then swaps in the test's own flight profile, so
 * changes to height, speed or timers have to come after it.
 */
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "content/catalogs/wing_catalog.h"
#include "models/animation/skeleton_animator.h"
#include "tests/battle/lone_hero.h"

#include <algorithm>
#include <vector>

namespace lumivex {
namespace {

/// The button loads the equipped wing's profile; the given one replaces it.
WingState& PressWingButton(LoneHero& hero, const WingFlightSpec& spec) {
    hero.Input().WingFlightQueued = true;
    hero.Frames();
    WingState& wing = hero.State().Motion->Wing;
    wing.ActiveWingSpec = spec;
    return wing;
}

TEST(WingFlight, NeedsAWing) {
    LoneHero hero;
    EXPECT_FALSE(PressWingButton(hero, {}).IsWingFlying);
}

TEST(WingFlight, GoesAlikeAtEveryFrameRate) {
    std::vector<glm::vec3> ends;
    for (const float fps : {30.0f, 60.0f, 120.0f}) {
        LoneHero hero(Occupation::Guardian, fps, "wing01");
        hero.Input().WingFlightQueued = true;
        hero.Run(2);
        EXPECT_TRUE(hero.State().Motion->Wing.IsWingFlying);
        ends.push_back(hero.HeroPosition());
    }
    EXPECT_GT(ends[0].z, 6);
    EXPECT_NEAR(ends[0].y, ends[2].y, 0.1f);
    EXPECT_NEAR(ends[0].z, ends[2].z, 0.4f);
}

TEST(WingFlight, RunsOutLandsAndRefillsDuringItsCooldown) {
    LoneHero hero(Occupation::Guardian, 60, "wing01");
    const WingFlightSpec spec{.Duration = 2.2f, .Cooldown = 10, .IsPoweredHorizontal = true};
    WingState& wing = PressWingButton(hero, spec);
    hero.Run(1.5f);
    // A drain over the whole 1.5 s would leave 1 - 1.5 / 2.2, about 0.32. The expected half
    // corresponds to 1.1 s of use.
    EXPECT_NEAR(wing.WingEnergyNormalized(), 0.5f, 0.02f);
    ASSERT_TRUE(hero.RunUntil([&] { return !wing.IsWingFlying; }, 1.6f));
    EXPECT_TRUE(wing.IsWingExhaustedInAir());

    EXPECT_FALSE(PressWingButton(hero, spec).IsWingFlying);
    // Stopping on the frame where the cooldown appears lets the full 10 be compared before time is
    // taken off it. Five seconds later half the energy is back.
    ASSERT_TRUE(hero.RunUntil([&] { return wing.WingCooldownRemaining > 0; }, 2));
    EXPECT_FLOAT_EQ(wing.WingCooldownRemaining, 10);
    hero.Run(5);
    EXPECT_NEAR(wing.WingEnergyNormalized(), 0.5f, 0.01f);
    EXPECT_FALSE(PressWingButton(hero, spec).IsWingFlying);
    hero.Run(5.1f);
    EXPECT_FALSE(wing.IsWingOnCooldown());
    EXPECT_EQ(wing.WingEnergy, wing.WingMaxEnergy);
}

TEST(WingFlight, AShortFlightCostsAShortCooldown) {
    LoneHero hero(Occupation::Guardian, 60, "wing01");
    const WingFlightSpec spec{.Duration = 7.2f, .Cooldown = 10};
    WingState& wing = PressWingButton(hero, spec);
    hero.Frames(29);
    // A second press in mid-air ends the flight early, so the cooldown comes out well below the
    // full 10.
    PressWingButton(hero, spec);
    ASSERT_TRUE(hero.RunUntil([&] { return wing.WingCooldownRemaining > 0; }, 3));
    EXPECT_NEAR(wing.WingCooldownRemaining, 4.84f, 0.02f);
}

TEST(WingFlight, EachKindHasItsOwnVerticalRule) {
    struct Case {
        const char* what;
        WingFlightSpec spec;
        float height, pitch, verticalSpeed;
    };
    // Heights count from the floor and a negative pitch looks up. The same 35 degrees give 1.4 to
    // a powered wing and 1.68, a fifth more, to a device; near the ceiling the climb is 0.
    const Case cases[] = {
        {"glide", {.FallSpeed = 2, .Duration = 1000}, 9, 0, -2},
        {"powered, level", {.IsPoweredHorizontal = true}, 5, 0, 0},
        {"powered, looking up", {.IsPoweredHorizontal = true}, 5, -35, 1.4f},
        {"device, looking up", {.ProfileName = "Device-jet", .IsPoweredHorizontal = true}, 5, -35, 1.68f},
        {"powered at the ceiling", {.IsPoweredHorizontal = true}, 13.8f, -35, 0},
        {"take-off only", {.IsTakeoffOnly = true}, 5, 0, -0.25f},
        {"board, too high", {.IsBoard = true}, 6, 0, -2.4f},
        {"board, hovering", {.IsBoard = true}, 1.3f, 0, 0},
    };
    for (const Case& c : cases) {
        LoneHero hero(Occupation::Guardian, 60, "wing01");
        // A rise timer of zero ends the take-off lift, and placing the hero after the press
        // discards the height it gained, so the half second measures the steady rule.
        PressWingButton(hero, c.spec).WingRiseTimer = 0;
        hero.PlaceHero({0, hero.Floor + c.height, 0}, 0, c.pitch);
        hero.State().Motion->VerticalVel = 0;
        hero.Run(0.5f);
        EXPECT_NEAR(hero.State().Motion->VerticalVel, c.verticalSpeed, 0.01f) << c.what;
    }
}

TEST(WingFlight, WhoeverTakesOffWhileRunningMakesNoMoreSteps) {
    LoneHero hero(Occupation::Guardian, 60, "wing01");
    const int& steps = hero.State().Body->PlayerAnimator->DebugFootPlantCount;
    hero.Input().JoystickMove = {0, 1};
    hero.Run(1);
    // The counter has to move on the ground first, or the equality after take-off would prove
    // nothing.
    ASSERT_GT(steps, 1);
    PressWingButton(hero, {.Duration = 20});
    const int before = steps;
    hero.Run(2);
    EXPECT_TRUE(hero.State().Motion->Wing.IsWingFlying);
    EXPECT_EQ(steps, before);
}

TEST(WingFlight, AGlideLandsUnhurtAndNothingFiresOnTheWay) {
    LoneHero hero(Occupation::Guardian, 60, "wing01");
    WingState& wing = PressWingButton(hero, {.FinalVerticalSpeed = -1.5f, .Duration = 20});
    hero.PlaceHero({0, hero.Floor + 3, -40});
    const int ammo = hero.State().Loadout->ActiveWeapon().CurrentAmmo;
    // Fire and aim are requested before the glide starts; the aim request is cleared and the ammo
    // stays as it was. At 1.5 m/s the 3 m take about two seconds, well inside the limit of 8.
    hero.Input().FireHeld = hero.Input().AimToggled = true;
    ASSERT_TRUE(hero.RunUntil([&] { return hero.Grounded(); }, 8));
    EXPECT_TRUE(wing.IsWingFlying);
    EXPECT_FALSE(hero.Input().AimToggled);
    EXPECT_EQ(hero.State().Loadout->ActiveWeapon().CurrentAmmo, ammo);
    EXPECT_EQ(hero.State().Vitals->PlayerHp, hero.State().Vitals->PlayerMaxHp);
}

} // namespace
} // namespace lumivex
