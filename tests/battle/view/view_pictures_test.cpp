/*
 * Renders whole battle and showroom scenes, saves them as pictures and checks a few pixels of
 * each. The scene is first run with the main camera off, which saves the time of drawing, and then
 * a single frame is drawn and kept. World points are projected through the main camera to find
 * their pixel, so the checks hold wherever the camera has moved. The comparisons are loose on
 * purpose: they show that something is in view or darker, and leave the finer look to the saved
 * pictures.
 */
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/touch_input.h"
#include "battle/view/atmosphere.h"
#include "battle/view/camera_stack.h"
#include "battle/view/view_facade.h"
#include "tests/support/battle_match.h"
#include "tests/support/pictures.h"
#include "tests/support/stage.h"

#include <string>

namespace lumivex {
namespace {

class ViewPictures : public PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        setSize(960, 540);
    }
    /// Runs frames without drawing the scene.
    static void Pass(BattleMatch& match, float seconds) {
        match.State().Aim->MainCamera->setEnabled(false);
        match.Run(seconds);
        match.State().Aim->MainCamera->setEnabled(true);
    }
    // A pixel with alpha 0 stands for a point outside the picture, which the tests use to ask
    // whether something is in view.
    static eng::Pixel At(const eng::Bitmap& picture, BattleMatch& match, const glm::vec3& point) {
        return stage::at(picture, *match.State().Aim->MainCamera, point);
    }
    // Rows count from the bottom, so this is near the upper edge, at x 120 and y 536 for 960 by
    // 540.
    static eng::Pixel Sky(const eng::Bitmap& picture) {
        return picture.at(picture.width / 8, picture.height - 4);
    }
};

TEST_F(ViewPictures, DaySunsetAndNight) {
    BattleMatch match;
    const auto shoot = [&](SkyMode mode, const std::string& name) {
        // -1 means no override: day is what the default map gives by itself.
        match.State().Probes->DebugAtmosphereOverride = mode == SkyMode::Day ? -1 : static_cast<int>(mode);
        match.Start({.Bots = 0});
        Pass(match, 4);
        return frame(name);
    };
    const eng::Pixel day = Sky(shoot(SkyMode::Day, "battle_day"));
    const eng::Pixel sunset = Sky(shoot(SkyMode::Sunset, "battle_sunset"));
    const eng::Pixel night = Sky(shoot(SkyMode::Night, "battle_night"));
    EXPECT_GT(day.b, day.r);
    EXPECT_LT(sunset.b, day.b);
    EXPECT_LT(stage::brightness(night), stage::brightness(day) - 50);
}

TEST_F(ViewPictures, CountdownAndWingFlight) {
    BattleMatch match;
    // Set before Start, so that the hero enters the battle with his wing.
    BattleMatch::Player().EquippedWingId = "wing01";
    match.Start({.Bots = 0, .SkipCountdown = false});
    Pass(match, 3);
    const eng::Bitmap orbit = frame("battle_countdown");
    EXPECT_NE(At(orbit, match, match.State().Arena->CaptureCenter).a, 0) << "the arena is in view";
    // Together with the 3 s above this is 9.6 s after the start, shortly before the countdown's
    // end. The 4 s after the picture carry the match past it, so that the hero can fly.
    Pass(match, 6.6f);
    picture("battle_countdown_end");
    Pass(match, 4);

    // Read while the hero still stands, as the height that the flight is measured against.
    const float ground = match.HeroPosition().y;
    match.Input().WingFlightQueued = true;
    match.Input().JoystickMove = {0, 1};
    Pass(match, 1.2f);
    const eng::Bitmap flight = frame("battle_wing_flight");
    EXPECT_GT(match.HeroPosition().y, ground + 2);
    EXPECT_NE(At(flight, match, match.HeroPosition()).a, 0) << "the whole hero is in view";
}

TEST_F(ViewPictures, ShowroomWithItsTerrace) {
    BattleMatch match;
    match.Battle().Showroom().Stage().ApplyEquippedWingImmediate("wing01");
    Pass(match, 0.5f);
    const eng::Bitmap picture = frame("showroom");
    const eng::Pixel background = Sky(picture);
    EXPECT_FALSE(stage::near(At(picture, match, {0, 0.6f, 0}), background, 20)) << "the hero";
    EXPECT_FALSE(stage::near(At(picture, match, {0.4f, -0.03f, -0.3f}), background, 20)) << "the terrace";

    // A square target has another aspect than the screen. The pixel at x 88 lies far left of the
    // middle at 200, so it shows more than background only if the capture is shifted like the
    // screen.
    const auto target = eng::RenderTarget::create({.width = 400, .height = 400});
    match.Battle().View().Cameras().RenderFullFrameToTexture(*target, nullptr, 400, 400);
    EXPECT_FALSE(stage::near(target->read().at(88, 230), background, 20)) << "a capture shifts the lens too";
}

} // namespace
} // namespace lumivex
