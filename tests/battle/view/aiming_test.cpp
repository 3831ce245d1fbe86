/*
 * Checks how touch and gyroscope input turn the hero's view, when aim assist adds to that turn,
 * and which enemy the crosshair picks. Input is written into the touch state or fed to the engine,
 * then either whole frames are run or a single look or crosshair step is called with its own time
 * step. The results are read from the aim state, the probes and the crosshair. Settings are a
 * shared singleton and the gyroscope feed is global, so what a test changes there outlives the
 * call that changed it.
 */
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/touch_input.h"
#include "battle/view/crosshair.h"
#include "battle/view/touch_look.h"
#include "engine/input.h"
#include "tests/battle/lone_hero.h"

#include <functional>

namespace lumivex {
namespace {

TEST(TouchLook, ASwipeTurnsTheViewByItsSensitivityWithinThePitchLimits) {
    // InvertY is switched on at the end of the first pass, yet the second expects the uninverted
    // sign again. It relies on a new LoneHero starting with default settings.
    for (const float fps : {20.0f, 120.0f}) {
        LoneHero hero(Occupation::Guardian, fps);
        const HeroAim& aim = *hero.State().Aim;
        hero.Input().SwipeLookDelta = {10, 10};
        hero.Run(0.3f);
        EXPECT_NEAR(aim.Yaw, 3.36f, 0.001f);
        EXPECT_NEAR(aim.Pitch, -3.36f, 0.001f);
        // A swipe far larger than the pitch range, so the result is exactly the limit: -35 one way
        // and, once inverted, 48 the other.
        hero.Input().SwipeLookDelta = {0, 900};
        hero.Run(0.3f);
        EXPECT_EQ(aim.Pitch, -35);
        LumivexSettings::Instance().InvertY = true;
        hero.Input().SwipeLookDelta = {0, 900};
        hero.Run(0.3f);
        EXPECT_EQ(aim.Pitch, 48);
    }
}

TEST(TouchLook, TheGyroscopeCanBeLimitedToAiming) {
    LoneHero hero;
    LumivexSettings::Instance().GyroMode = 1;
    eng::feed::gyroscope({0, -1, 0});
    hero.Run(0.2f);
    EXPECT_EQ(hero.State().Aim->Yaw, 0);
    hero.Input().AimToggled = true;
    // One second of this rate is one radian, so a step of 0.1 s turns 0.1 rad or 5.7296 degrees
    // before the two factors, which makes about 5.59 degrees.
    hero.View().Look().ConsumeAndSmoothTouchLook(0.1f, true);
    EXPECT_NEAR(hero.State().Aim->Yaw, 5.7296f * 0.52f * 1.875f, 0.01f);
    // Stops the global feed, so that the next test does not start with a turning device.
    eng::feed::gyroscope({});
}

TEST(TouchLook, TheSettingsForFiringHoldBetweenAutomaticShots) {
    LoneHero hero;
    LumivexSettings& settings = LumivexSettings::Instance();
    settings.GyroMode = 1;
    // Returns the yaw gained in one look step of 0.1 s. The gyroscope is set back to rest before
    // returning, so a call with only a swipe is not mixed with the rotation of an earlier one.
    const auto turn = [&](const glm::vec2& swipe, const glm::vec3& rate) {
        const float before = hero.State().Aim->Yaw;
        eng::feed::gyroscope(rate);
        hero.Input().SwipeLookDelta = swipe;
        hero.View().Look().ConsumeAndSmoothTouchLook(0.1f, true);
        eng::feed::gyroscope({});
        return hero.State().Aim->Yaw - before;
    };
    // One value on each side of the 0.22 s for which a shot still counts as firing. At 0.2 s the
    // firing sensitivity applies and the gyroscope turns the view although its mode is limited to
    // aiming; at 0.25 s neither holds.
    for (const float sinceShot : {0.2f, 0.25f}) {
        hero.State().Loadout->TimeSinceLastShot = sinceShot;
        const bool firing = sinceShot < 0.22f;
        EXPECT_NEAR(turn({10, 0}, {}),
                    2.4f * (firing ? settings.FiringSensitivity : settings.LookSensitivity), 0.001f);
        EXPECT_EQ(turn({}, {0, -1, 0}) > 1, firing);
    }
}

/// An enemy 10 m ahead with his chest at eye height, that far to the right of the crosshair.
BotActor& EnemyAhead(LoneHero& hero, float offset) {
    BotActor& enemy = hero.AddActor(0, 0);
    // The crosshair's line runs at x 0.58, beside the hero, so an offset of 0 puts the enemy right
    // on it. This replaces the position given to AddActor.
    enemy.Root->setPosition({0.58f + offset, hero.Floor + 0.4f, 10});
    return enemy;
}

TEST(AimAssist, PullsOnlyWhenThePlayerActsAndTheEnemyIsFairGame) {
    struct Case {
        const char* what;
        std::function<void(LoneHero&, BotActor&)> prepare;
        float swipe;
        bool pulls;
    };
    const Case cases[] = {
        {"firing", [](LoneHero&, BotActor&) {}, 0, true},
        {"idle", [](LoneHero& hero, BotActor&) { hero.Input().FireHeld = false; }, 0, false},
        {"swiping towards", [](LoneHero& hero, BotActor&) { hero.Input().FireHeld = false; }, 0.2f, true},
        {"swiping away", [](LoneHero&, BotActor&) {}, -0.2f, false},
        {"knives", [](LoneHero& hero, BotActor&) { hero.HoldClass("knives"); }, 0, false},
        {"wall",
         [](LoneHero& hero, BotActor&) {
             hero.AddBox({0, 0, 5}, {9, 9, 1});
         },
         0, false},
        {"stealth", [](LoneHero&, BotActor& enemy) { enemy.StealthTimer = 5; }, 0, false},
        {"switched off", [](LoneHero&, BotActor&) { LumivexSettings::Instance().AimAssist = false; }, 0,
         false},
    };
    for (const Case& c : cases) {
        LoneHero hero;
        // Set before prepare, so that a case can release the button again.
        hero.Input().FireHeld = true;
        c.prepare(hero, EnemyAhead(hero, 0.3f));
        float yaw = c.swipe, pitch = 0;
        hero.View().Look().ApplyLightFpsAimAssist(yaw, pitch, 0.02f);
        EXPECT_EQ(hero.State().Probes->DebugLastAimAssistPullDeg > 0, c.pulls) << c.what;
        // With a swipe the yaw already has a sign of its own, so the sign shows a pull only when
        // the swipe is zero.
        if (c.swipe == 0) {
            EXPECT_EQ(yaw > 0, c.pulls) << c.what;
        }
        // The pull is limited to 2.35 degrees a second, or 0.047 degrees in this step of 0.02 s.
        EXPECT_LE(yaw - c.swipe, 2.35f * 0.02f) << c.what;
    }
}

TEST(Crosshair, FindsTheNearestVisibleEnemy) {
    LoneHero hero;
    Crosshair& crosshair = hero.View().Targeting();
    const BotActor& far = EnemyAhead(hero, 0);
    BotActor& near = EnemyAhead(hero, 0);
    // The three enemies stand at z 6, 10 and -2, in one line with the crosshair.
    near.Root->setPosition(far.Root->position() - eng::kForward * 4.0f);
    EnemyAhead(hero, 0).Root->setPosition(far.Root->position() - eng::kForward * 12.0f); // Behind the hero.
    const auto target = [&] {
        crosshair.RefreshCrosshairEnemyTarget(0.01f);
        return crosshair.CurrentCrosshairTargetEnemy();
    };
    EXPECT_EQ(target(), &near);
    EXPECT_TRUE(crosshair.HasCrosshairTargetEnemy());
    EXPECT_EQ(near.CrosshairRevealTimer, 0.2f);
    const eng::Ray ray = crosshair.GetExactCrosshairAimRay({}, true);
    EXPECT_NEAR(crosshair.ResolveCrosshairTargetPoint(ray, 120).Point.z, 5.7f, 0.25f);
    // The enemy's front is about 5.7 m from the hero, between the two ranges. Measured from the
    // camera, more than 3 m further back, he would be out of reach for both.
    EXPECT_FALSE(crosshair.HasEnemyInCrosshair(5));
    EXPECT_TRUE(crosshair.HasEnemyInCrosshair(6)) << "counted from the hero";

    near.StealthTimer = 5;
    EXPECT_EQ(target(), &far);
    // The box fills z 7.5 to 8.5 and so covers the enemy at 10; the nearer one is still in
    // stealth, which leaves no target.
    hero.AddBox({0, 0, 8}, {9, 9, 1});
    EXPECT_EQ(target(), nullptr);
    EXPECT_EQ(crosshair.CurrentCrosshairBossPartKind(), -1);

    // A ray that meets nothing gives a point 85 along it, here 1 + 85 = 86, while Distance reports
    // the full range asked for.
    const CrosshairPoint sky = crosshair.ResolveCrosshairTargetPoint({{0, 1, 0}, eng::kUp}, 120);
    EXPECT_EQ(sky.Point.y, 86);
    EXPECT_EQ(sky.Distance, 120);
}

TEST(Crosshair, AShotEndsTheViewOfTheHerosFront) {
    LoneHero hero;
    Crosshair& crosshair = hero.View().Targeting();
    EnemyAhead(hero, 0).Root->setPosition({0, hero.Floor, -4});
    hero.View().Camera().ToggleFrontPreviewCamera();
    hero.View().Camera().UpdateCamera(0.1f);
    // Asked with false first, because the query with true ends the front view and the checks on it
    // would then test nothing.
    ASSERT_LT(crosshair.GetExactCrosshairAimRay({}, false).direction.z, -0.9f);
    EXPECT_FALSE(crosshair.HasEnemyInCrosshair(60)) << "nobody aims over his shoulder";
    EXPECT_GT(crosshair.GetExactCrosshairAimRay({}, true).direction.z, 0.9f);
    EXPECT_FALSE(hero.State().Aim->IsFrontPreviewCameraActive);
}

} // namespace
} // namespace lumivex
