/*
 * Checks that the player's settings survive storing, reading, limiting and resetting, and that
 * they reach the engine. Each `Settings` test gets its own preferences in memory and its own
 * settings object, writes through one of them and reads the result through the other. A second
 * `LumivexSettings` plays the restarted game, because it can learn the values only through the
 * store. The last three tests go through tables of inputs and results and need no fixture.
 */
#include "settings/player_settings.h"

#include "engine/display.h"
#include "engine/store.h"
#include "tests/support/preferences_in_memory.h"

#include <gtest/gtest.h>

using namespace lumivex;

namespace {

class Settings : public testing::Test {
protected:
    // Stands before `settings`, so it is constructed first and destroyed last.
    PreferencesInMemory stored;
    LumivexSettings settings;
};

TEST_F(Settings, SurviveARestart) {
    settings.TargetFps = 60;
    settings.GyroVerticalSens = 0.25f;
    settings.InvertY = true;
    settings.SetHudControl("jump", 10, -20, 1.5f, 0.5f);
    int told = 0;
    const auto listener = settings.OnSettingsChanged.subscribe([&] { ++told; });
    settings.SaveAndApply();
    EXPECT_EQ(told, 1);

    // Nothing is handed over from `settings`: what this object knows after `Load` has gone through
    // the preferences.
    LumivexSettings again;
    again.Load();
    EXPECT_EQ(again.TargetFps, 60);
    EXPECT_FLOAT_EQ(again.GyroVerticalSens, 0.25f);
    EXPECT_TRUE(again.InvertY);
    EXPECT_EQ(again.HudLayoutPreset, 3);
    EXPECT_EQ(again.GetHudControl("jump"), (HudControlLayout{10, -20, 1.5f, 0.5f}));
    EXPECT_EQ(again.GetHudControl("fire"), HudControlLayout{});
    EXPECT_EQ(stored->getInt("LX_FPS"), 60);
}

// The values go straight into the store, past every setter, so only `Load` can limit them. A frame
// rate of 75 becomes 120 and not the nearer 60 or 90. The other values stop at the nearest limit:
// quality 7 at 4, scale 3 at 1.85, opacity 0 at 0.25 and the offset -5000 at -2600.
TEST_F(Settings, AreLimitedWhenTheyAreRead) {
    stored->setInt("LX_FPS_V50", 75);
    stored->setInt("LX_GFX_V538", 7);
    stored->setFloat("LX_SENS_LOOK", -1);
    stored->setFloat("LX_HUD_fire_SC", 3);
    stored->setFloat("LX_HUD_fire_AL", 0);
    stored->setFloat("LX_HUD_fire_OX", -5000);
    settings.Load();
    EXPECT_EQ(settings.TargetFps, 120);
    EXPECT_EQ(settings.GraphicsQuality, 4);
    EXPECT_FLOAT_EQ(settings.LookSensitivity, 0.02f);
    EXPECT_EQ(settings.GetHudControl("fire"), (HudControlLayout{-2600, 0, 1.85f, 0.25f}));
}

// `wpnslot0` has no offset of its own and takes the hotbar's 40, `itemslot1` keeps its stored 7,
// and `skill0` doesn't follow the hotbar and stays at 0.
TEST_F(Settings, SlotsFollowTheOldHotbarUntilTheyArePositioned) {
    stored->setFloat("LX_HUD_hotbar_OY", 40);
    stored->setFloat("LX_HUD_itemslot1_OY", 7);
    settings.Load();
    EXPECT_FLOAT_EQ(settings.GetHudControl("wpnslot0").OffsetY, 40);
    EXPECT_FLOAT_EQ(settings.GetHudControl("itemslot1").OffsetY, 7);
    EXPECT_FLOAT_EQ(settings.GetHudControl("skill0").OffsetY, 0);
}

TEST_F(Settings, PresetsPlaceTheButtons) {
    settings.ApplyHudLayoutPreset(2);
    EXPECT_EQ(settings.HudLayoutPreset, 2);
    EXPECT_EQ(settings.GetHudControl("roll"), (HudControlLayout{86, 4, 1, 1}));
    // A number without a preset ends as 3, which puts the buttons back to their default layout.
    settings.ApplyHudLayoutPreset(7);
    EXPECT_EQ(settings.HudLayoutPreset, 3);
    EXPECT_EQ(settings.GetHudControl("roll"), HudControlLayout{});
    // The test never calls `SaveAndApply`, so the preset must be stored by `ApplyHudLayoutPreset`
    // itself.
    EXPECT_EQ(stored->getInt("LX_HUD_PRESET"), 3);
}

TEST_F(Settings, TheOwnHudLayoutWaitsWhileAPresetIsUsed) {
    settings.ApplyHudLayoutPreset(1);
    const HudControlLayout fire = settings.GetHudControl("fire");
    settings.TakeUpOwnHudLayout();
    EXPECT_EQ(settings.GetHudControl("fire"), fire) << "the first one begins with the preset";

    const HudControlLayout jump{10, -20, 1.5f, 0.5f};
    settings.SetHudControl("jump", 10, -20, 1.5f, 0.5f);
    // Presets and the reset replace the layout in use, but must leave the player's own one in the
    // store. `again` finds it there although nothing has called `SaveAndApply`.
    for (const int preset : {0, 1}) settings.ApplyHudLayoutPreset(preset);
    settings.ResetToDefaults();
    EXPECT_EQ(settings.GetHudControl("jump"), HudControlLayout{});
    LumivexSettings again;
    again.Load();
    again.TakeUpOwnHudLayout();
    EXPECT_EQ(again.GetHudControl("jump"), jump);
    EXPECT_EQ(again.HudLayoutPreset, 3);

    // Clearing the controls while the own layout is in use and then saving does overwrite it,
    // unlike the reset above.
    again.ResetHudControls();
    again.SaveAndApply();
    again.TakeUpOwnHudLayout();
    EXPECT_EQ(again.GetHudControl("jump"), HudControlLayout{}) << "the player gave it up himself";
}

TEST_F(Settings, ResetKeepsWhetherAccountsAreRemembered) {
    settings.RememberLoginAccount = false;
    settings.AimAssist = false;
    settings.RuntimeAdaptiveTierDrop = 2;
    settings.ResetToDefaults();
    EXPECT_FALSE(settings.RememberLoginAccount);
    EXPECT_TRUE(settings.AimAssist);
    EXPECT_EQ(settings.RuntimeAdaptiveTierDrop, 0);
}

TEST_F(Settings, TheTierDecidesWhatTheEngineShows) {
    settings.TargetFps = 60;
    settings.GraphicsQuality = 4;
    settings.ApplyAll();
    EXPECT_EQ(eng::quality().antiAliasing, 4);
    EXPECT_EQ(eng::quality().shadowResolution, eng::ShadowResolution::High);
    // Tier 4 less a drop of 2 gives 2, where shadows and antialiasing are off. A drop of -3 would
    // give 7, and the result stays at 4.
    settings.RuntimeAdaptiveTierDrop = 2;
    settings.TargetFps = 90;
    settings.ApplyAll();
    EXPECT_EQ(settings.EffectiveQualityTier(), 2);
    EXPECT_EQ(eng::quality().shadows, eng::ShadowQuality::Off);
    EXPECT_EQ(eng::quality().antiAliasing, 0);
    EXPECT_EQ(eng::display().targetFrameRate, 90);
    settings.RuntimeAdaptiveTierDrop = -3;
    EXPECT_EQ(settings.EffectiveQualityTier(), 4);
}

// 2400 x 1080 at tier 0 shrinks by 0.6 to 1440 x 648. 2560 x 1440 at tier 4 comes down to 1200
// lines, or to 1080 at 120 frames. The exact width for 1200 lines is 2133.3, and the even 2132 is
// expected. 800 x 600 stays as it is, and a width of 500 is raised to 640 while the height remains
// 400.
TEST(RenderSize, KeepsTheDisplaysProportions) {
    const struct {
        glm::ivec2 display;
        int tier, fps;
        glm::ivec2 size;
    } cases[] = {{{2400, 1080}, 0, 60, {1440, 648}},
                 {{2560, 1440}, 4, 60, {2132, 1200}},
                 {{2560, 1440}, 4, 120, {1920, 1080}},
                 {{800, 600}, 3, 60, {800, 600}},
                 {{500, 400}, 3, 60, {640, 400}}};
    for (const auto& c : cases) EXPECT_EQ(LumivexSettings::RenderSize(c.display, c.tier, c.fps), c.size);
}

// The weakest figure decides: 12000 reaches tier 4 beside 2000, but falls to 1 beside 1500 and to
// 0 beside 1024 or with a last figure of 4. A zero in the first two places doesn't count as weak,
// since 8000 with a zero still gives 3.
TEST(QualityTier, FollowsTheDevice) {
    const struct {
        eng::Device device;
        int tier;
    } cases[] = {{{0, 0, 8}, 3},        {{4096, 0, 8}, 1},  {{12000, 2000, 8}, 4}, {{12000, 1024, 8}, 0},
                 {{12000, 1500, 8}, 1}, {{12000, 0, 4}, 0}, {{7000, 0, 8}, 2},     {{8000, 0, 8}, 3}};
    for (const auto& c : cases) EXPECT_EQ(LumivexSettings::DetectOptimalPhoneQualityTier(c.device), c.tier);
}

// A key without a name of its own comes back unchanged. The comparison is exact, down to the space
// that begins the name of `boss`.
TEST(HudControls, HaveNames) {
    EXPECT_EQ(GetHudControlDisplayName("hotbar"), "Thanh Vũ Khí");
    EXPECT_EQ(GetHudControlDisplayName("boss"), " Thanh Bị Động & Boss");
    EXPECT_EQ(GetHudControlDisplayName("joy"), "Cần Di Chuyển");
    EXPECT_EQ(GetHudControlDisplayName("other"), "other");
    EXPECT_EQ(GetHudControlDisplayName(""), "Nút HUD");
}

} // namespace
