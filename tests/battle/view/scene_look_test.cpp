/*
 * Checks how a battle looks under different conditions: the sky chosen for a map, the cost of each
 * graphics tier, the sun's glow and the set of cameras. Most tests change a setting or an override
 * and then call the method that applies it, because the setting alone changes nothing in the
 * scene. They read the outcome from lights, renderers, cameras and the engine's global environment
 * and quality. What one step switches off must come back with the next, so several tests go down
 * and up again on the same scene.
 */
#include "battle/match/match_preload.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/view/atmosphere.h"
#include "battle/view/camera_stack.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/post_process.h"
#include "engine/display.h"
#include "engine/mesh.h"
#include "tests/battle/lone_hero.h"

namespace lumivex {
namespace {

TEST(Atmosphere, TheMapCodeChoosesTheHour) {
    EXPECT_EQ(SkyModeOfMap("LEVEL13", false), SkyMode::Day);
    EXPECT_EQ(SkyModeOfMap("LEVEL17", false), SkyMode::Sunset);
    // The flag turns the sunset map to dusk but leaves the night map at night, so the map code is
    // not overruled in each case.
    EXPECT_EQ(SkyModeOfMap("LEVEL17", true), SkyMode::BossDusk);
    EXPECT_EQ(SkyModeOfMap("LEVEL19", true), SkyMode::Night);
}

TEST(Atmosphere, NightHasLanternsNoShaftsAndItsOwnSunDirection) {
    LoneHero hero;
    BattleState& state = hero.State();
    // Without walkable samples the number of lanterns does not depend on the arena, which makes
    // the count of 2 below fixed.
    state.Arena->WalkableArenaSamples.clear();
    // The map code passed below gives day by itself, so night can only come from this override.
    state.Probes->DebugAtmosphereOverride = static_cast<int>(SkyMode::Night);
    ASSERT_TRUE(eng::findObject("SunShaftPlane_3"));
    hero.View().Sky().ApplyHyperRealisticMapAtmosphere("LEVEL13", false);
    EXPECT_TRUE(state.Arena->IsActiveMapNight);
    EXPECT_EQ(state.Probes->DebugNightLanternCount, 2);
    EXPECT_FALSE(eng::findObject("SunbeamGodRay3D"));
    // The sky's own direction has to match the one kept in the arena state, or light and visible
    // moon would disagree.
    const glm::vec3 moon(eng::environment().sky->vector("_SunDir"));
    EXPECT_LT(glm::distance(state.Arena->ActiveSunDirection, moon), 0.001f);

    // The environment is global, so entering the showroom has to take down the night's sky and fog
    // again.
    hero.Battle().EnterShowroomMode();
    EXPECT_FALSE(state.Arena->IsActiveMapNight || eng::environment().sky);
    EXPECT_EQ(eng::environment().fog, eng::FogKind::Off);
}

TEST(GraphicsTier, ScalesShadowsLightsAndPostProcessing) {
    struct Case {
        int tier, fps;
        eng::ShadowKind shadows;
        float farClip;
    };
    using enum eng::ShadowKind;
    // The two rows for tier 2 differ only in the frame rate: at 120 the shadows are given up, at
    // 60 they are hard.
    const Case cases[] = {{0, 60, None, 340}, {1, 60, None, 480},   {2, 120, None, 780},
                          {2, 60, Hard, 780}, {3, 120, Hard, 1500}, {4, 60, Soft, 1500}};
    LoneHero hero;
    CameraStack& cameras = hero.View().Cameras();
    const auto body = hero.State().Body->PlayerGo->getInSubtree<eng::SkinnedRenderer>();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.tier);
        LumivexSettings::Instance().GraphicsQuality = c.tier;
        LumivexSettings::Instance().TargetFps = c.fps;
        hero.View().Tier().ApplyEffectiveBattleGraphicsTier();
        EXPECT_EQ(cameras.KeySunLight()->shadows, c.shadows);
        EXPECT_EQ(hero.Camera().farPlane, c.farClip);
        EXPECT_EQ(cameras.RimFillLight()->enabled(), c.tier >= 1);
        EXPECT_EQ(body->castsShadow(), c.tier >= 2);
        EXPECT_EQ(hero.Camera().object().get<UltraPostProcessController>()->enabled(), c.tier >= 3);
    }
}

TEST(GraphicsTier, WallsGetTheirShadowsBack) {
    LoneHero hero;
    LumivexSettings& settings = LumivexSettings::Instance();
    const auto wall = eng::Object::create("Wall", hero.State().Match->BattleRoot)->add<eng::MeshRenderer>();
    const auto glass = eng::Object::create("Glass", hero.State().Match->BattleRoot)->add<eng::MeshRenderer>();
    // Stands for a renderer that never cast a shadow. Restoring must not switch it on.
    glass->setCastsShadow(false);
    settings.GraphicsQuality = 2;
    // From quality 2 the drops give tiers 1, 0 and 2. Two lowered tiers come in a row on purpose:
    // if the second pass stored the state already switched off by the first, the wall would stay
    // without shadows at drop 0.
    for (const int drop : {1, 2, 0}) {
        settings.RuntimeAdaptiveTierDrop = drop;
        hero.View().Tier().ApplyEffectiveBattleGraphicsTier();
        EXPECT_EQ(wall->castsShadow() && wall->receivesShadow(), drop == 0) << drop;
        EXPECT_FALSE(glass->castsShadow()) << drop;
    }
}

TEST(GraphicsTier, TheNextMatchLoadsAtFullQuality) {
    LoneHero hero;
    LumivexSettings& settings = LumivexSettings::Instance();
    settings.GraphicsQuality = 2;
    settings.RuntimeAdaptiveTierDrop = 2;
    hero.View().Tier().ApplyEffectiveBattleGraphicsTier();
    // Makes sure that the textures really were reduced, so that the 0 below comes from the loader.
    ASSERT_EQ(eng::quality().mipLimit, 1);
    // Building the loader is the whole action; its constructor lifts the limit before anything is
    // loaded.
    const MatchLoader loader(hero.State());
    EXPECT_EQ(eng::quality().mipLimit, 0);
}

TEST(PostProcess, WhatHidesTheSunHidesItsGlow) {
    LoneHero hero;
    LumivexSettings::Instance().GraphicsQuality = 4;
    hero.View().Tier().ApplyEffectiveBattleGraphicsTier();
    // Leaves the pillar as the one thing that can dim the sun here.
    eng::environment().fogDensity = 0;
    const auto post = hero.Camera().object().get<UltraPostProcessController>();
    post->SunDirection = hero.Camera().object().forward() + 0.3f * eng::kUp;
    // Steps half a second before reading, since the exposure needs time to reach its new value.
    const auto exposure = [&] {
        hero.StepHero(0.5f);
        return post->SunExposure;
    };
    EXPECT_GT(exposure(), 0.99f);
    const auto pillar = eng::createShape(eng::Shape::Cube, "Pillar", hero.State().Match->BattleRoot);
    // The direction is a sum of two vectors and not of length one, so it is normalized to put the
    // pillar exactly 20 from the camera.
    pillar->setPosition(hero.CameraPosition() + 20.0f * glm::normalize(post->SunDirection));
    pillar->setLocalScale(4);
    EXPECT_LT(exposure(), 0.01f);
    // The pillar stays where it is and only its name changes. Objects named like this block
    // movement without being seen, so they must not block the sun.
    pillar->setName("OriginalPhysicsAirWalls_Gate");
    EXPECT_GT(exposure(), 0.99f);
}

TEST(CameraStack, TheLobbyKeepsTheBackdropOnlyWhileThereIsOne) {
    // A match that has not been started, because the lobby's cameras are wanted first.
    BattleMatch match;
    CameraStack& cameras = match.Battle().View().Cameras();
    for (const bool backdrop : {true, false}) {
        // Captured by value, since the callback stays in place after this turn of the loop has
        // ended.
        match.Battle().Outside().IsBackdropActive = [backdrop] { return backdrop; };
        cameras.SyncCameraStackForMode(false);
        EXPECT_EQ(cameras.MainCamera()->clear, backdrop ? eng::Clear::DepthOnly : eng::Clear::Color);
        EXPECT_EQ(cameras.BackdropCamera()->enabled(), backdrop);
    }
    match.Start({.Map = kFlatFloor, .Bots = 0});
    const eng::Camera& camera = *cameras.MainCamera();
    EXPECT_EQ(camera.clear, eng::Clear::Sky);
    // A point straight ahead falls on the middle of the picture only when the projection is not
    // shifted to one side.
    const glm::vec3 ahead = camera.object().position() + camera.object().forward();
    EXPECT_NEAR(camera.worldToViewport(ahead).x, 0.5f, 0.001f) << "no lens shift in battle";
}

} // namespace
} // namespace lumivex
