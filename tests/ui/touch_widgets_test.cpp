/*
 * Drives the touch widgets with synthetic fingers and checks what they report through their
 * callbacks and where they move their parts. The fixture puts one blocking widget in the middle of
 * a canvas, and the tests turn it into a swipe area, a fire button or a guarded button, or add a
 * joystick on top. Each fed touch is followed by one frame, so its effect can be read right after
 * the call. Touch positions are given from the middle of the screen, while the anchored positions
 * of the joystick count from the lower left.
 */
#include "ui/hud/touch_widgets.h"

#include "engine/input.h"
#include "engine/platform.h"
#include "tests/support/finger.h"
#include "tests/support/pictures.h"
#include "ui/hud/hud_widgets.h"

#include <vector>

namespace lumivex {
namespace {

using eng::TouchPhase;
using glm::vec2;

/// A canvas over everything, so that a unit is a pixel, with one widget of 100 x 100 in its middle.
class TouchWidgets : public PictureTest {
protected:
    static constexpr vec2 kMiddle{kWidth / 2, kHeight / 2};

    void SetUp() override {
        PictureTest::SetUp();
        // These tests take no pictures although their base is made for that. TearDown switches the
        // expectation on again for the tests that follow.
        eng::expectScreenshots(false);
        canvas = eng::Object::create("Canvas")->add<eng::Canvas>();
        image = hud::Blocking(
            hud::AddImage("Widget", &canvas->object(), hud::CenteredBox(0, 0, 100, 100), kWhite));
        eng::runFrame();
    }
    void TearDown() override {
        PictureTest::TearDown();
        eng::expectScreenshots(true);
    }
    // The frame belongs to the call: two touches fed without one between them would reach the
    // widgets in the same frame. Further fingers need their own number.
    static void touch(TouchPhase phase, vec2 fromMiddle, int finger = 0) {
        eng::feed::touch(finger, phase, kMiddle + fromMiddle);
        eng::runFrame();
    }
    // Builds a stick whose zone lies over the fixture's widget and whose ring rests in the middle,
    // so a touch at {0, 0} hits its centre.
    eng::Ref<VirtualJoystickWidget> addStick() {
        const auto zone = hud::Blocking(hud::AddImage("Zone", &canvas->object(), {}, kWhite));
        const auto base =
            hud::AddGroup("Base", &zone->object(), hud::At(hud::kBottomLeft, kMiddle, {100, 100}));
        auto stick = zone->object().add<VirtualJoystickWidget>();
        stick->TouchZone = &zone->rectangle();
        stick->Background = base->rectangle();
        stick->Knob = hud::AddGroup("Knob", base, hud::CenteredBox(0, 0, 10, 10))->rectangle();
        stick->MaxRadius = 50;
        // Has to follow the placing of Background, because the position stored here is the one the
        // ring returns to on release.
        stick->SyncRestPose();
        stick->OnValueChanged = [this](vec2 changed) { value = changed; };
        eng::runFrame();
        return stick;
    }

    eng::Ref<eng::Canvas> canvas;
    hud::ImageRef image;
    // What the callbacks reported: the stick test replaces it with the latest value, the swipe and
    // aim tests add up deltas in it.
    vec2 value{0};
};

TEST_F(TouchWidgets, StickGrowsFromTheDeadZoneToTheRim) {
    const auto stick = addStick();
    touch(TouchPhase::Began, {0, 0});
    // The values fit (pushed - 4) / (50 - 4): at 27 that is 23 / 46 = 0.5. The knob follows the
    // finger inside the dead zone as well and stops at the radius of 50.
    const struct {
        float pushed, value, knob;
    } cases[] = {{4, 0, 4}, {27, 0.5f, 27}, {50, 1, 50}, {140, 1, 50}};
    for (const auto& c : cases) {
        touch(TouchPhase::Moved, {0, c.pushed});
        EXPECT_NEAR(value.y, c.value, 0.001f) << c.pushed;
        EXPECT_NEAR(stick->Knob->anchoredPosition().y, c.knob, 0.01f) << c.pushed;
    }
    touch(TouchPhase::Began, {-40, 0}, 1);
    touch(TouchPhase::Ended, {-40, 0}, 1);
    EXPECT_NEAR(value.y, 1, 0.001f) << "a second finger neither steers nor releases";
    touch(TouchPhase::Ended, {0, 140});
    EXPECT_EQ(value, vec2(0));
}

TEST_F(TouchWidgets, FixedStickIgnoresFarPressesAndFloatingStickFollowsThem) {
    const auto stick = addStick();
    // The pixel (5, 5) of the screen, written relative to the middle as touch() expects it.
    const vec2 corner = vec2(5) - kMiddle;
    touch(TouchPhase::Began, corner);
    EXPECT_FALSE(stick->IsTrackingPointer());
    touch(TouchPhase::Ended, corner);

    stick->FloatingMode = true;
    touch(TouchPhase::Began, corner);
    // The ring comes towards the finger but stops 96 pixels from both edges instead of going to
    // (5, 5).
    EXPECT_EQ(stick->Background->anchoredPosition(), vec2(96));
    // A layout while the stick is held, as when the scope opens.
    stick->Background->setAnchoredPosition({200, 150});
    // While the stick is held, the new place (200, 150) is just remembered and the ring goes back
    // under the finger. Releasing then returns it to the new place, not to the one it had when
    // pressed.
    stick->SyncRestPose();
    EXPECT_EQ(stick->Background->anchoredPosition(), vec2(96));
    touch(TouchPhase::Ended, corner);
    EXPECT_EQ(stick->Background->anchoredPosition(), vec2(200, 150));
}

TEST_F(TouchWidgets, AFloatingStickOutsideItsZoneStaysUnderTheThumb) {
    const auto stick = addStick();
    stick->TouchZone->setAnchors({0, 0}, {0.4f, 0.5f});
    stick->Background->setAnchoredPosition({500, 250});
    // The zone no longer covers the ring, so the ring needs an image of its own to catch the
    // press, which reaches the stick on the parent object.
    hud::Blocking(stick->Background->object().add<eng::Image>(kWhite));
    stick->SyncRestPose();
    stick->FloatingMode = true;
    eng::runFrame();
    const vec2 ring = vec2(500, 250) - kMiddle;
    // Three pixels off the centre lie inside the dead zone of 4, so the ring stays put and the
    // value is still zero.
    touch(TouchPhase::Began, ring + vec2(3, 0));
    EXPECT_TRUE(stick->IsTrackingPointer());
    EXPECT_EQ(stick->Background->anchoredPosition(), vec2(500, 250));
    EXPECT_EQ(value, vec2(0));
    touch(TouchPhase::Moved, ring + vec2(0, 50));
    EXPECT_NEAR(value.y, 1, 0.001f);
    touch(TouchPhase::Ended, ring);
}

TEST_F(TouchWidgets, AFastSwipeTurnsTheViewEquallyFarAtEveryFrameRate) {
    const auto look = image->object().add<SwipeLookWidget>();
    look->OnSwipeDelta = [&](vec2 delta) { value += delta; };
    // The swipe lasts 0.05 s, which is one frame at 20 frames per second and three at 60. The sum
    // has to be the whole way in each case, so movement that arrives together with the press or
    // the release must not be lost.
    for (const float framesPerSecond : {20.0f, 30.0f, 60.0f}) {
        value = vec2(0);
        Finger{.FramesPerSecond = framesPerSecond}.Swipe(kMiddle, kMiddle + vec2(220, 80), 0.05f);
        EXPECT_LT(glm::distance(value, vec2(220, 80)), 0.01f) << framesPerSecond;
    }
}

TEST_F(TouchWidgets, FireButtonAimsAndFollowsWithinItsRadiusUnlessLocked) {
    const auto button = image->object().add<AimFireHoldWidget>();
    bool locked = true;
    std::vector<bool> holds;
    button->IsButtonPositionLocked = [&] { return locked; };
    button->OnHoldChanged = [&](bool held) { holds.push_back(held); };
    button->OnAimDragDelta = [&](vec2 delta) { value += delta; };
    touch(TouchPhase::Began, {0, 0});
    // A jump of 200 is reported as 160, and the locked button doesn't move.
    touch(TouchPhase::Moved, {200, 0});
    EXPECT_EQ(value, vec2(160, 0)) << "one sample is limited";
    EXPECT_EQ(image->rectangle().anchoredPosition(), vec2(0));

    locked = false;
    // One more pixel is enough to make the unlocked button follow. It glides, hence the 20 frames,
    // and ends 52 from its place although the finger is 201 away. Release puts it back at once.
    touch(TouchPhase::Moved, {201, 0});
    for (int frame = 0; frame < 20; ++frame) eng::runFrame();
    EXPECT_NEAR(image->rectangle().anchoredPosition().x, 52, 0.1f);
    touch(TouchPhase::Ended, {201, 0});
    EXPECT_EQ(image->rectangle().anchoredPosition(), vec2(0));
    EXPECT_EQ(image->object().localScale(), glm::vec3(1));
    EXPECT_EQ(holds, (std::vector{true, false}));
}

TEST_F(TouchWidgets, GuardClicksOnceForASlidingTapThatEndsNearTheButton) {
    enum class End { Lifted, Cancelled, Hidden };
    // The button reaches 50 from the middle. Ending 20 beyond its edge still counts as a click,
    // ending 30 beyond does not.
    const struct {
        float x;
        End end;
        int clicks;
    } cases[] = {{5, End::Lifted, 1},
                 {70, End::Lifted, 1},
                 {80, End::Lifted, 0},
                 {5, End::Cancelled, 0},
                 {5, End::Hidden, 0}};
    int clicks = 0;
    hud::MakeGuardedButton(*image, [&] { ++clicks; });
    // The cases share one button. The hidden case must stay last, since nothing shows the button
    // again.
    for (const auto& c : cases) {
        clicks = 0;
        touch(TouchPhase::Began, {0, 0});
        touch(TouchPhase::Moved, {c.x, 0});
        if (c.end == End::Hidden) hud::Show(image, false);
        touch(c.end == End::Cancelled ? TouchPhase::Cancelled : TouchPhase::Ended, {c.x, 0});
        EXPECT_EQ(clicks, c.clicks) << c.x << " " << static_cast<int>(c.end);
    }
}

} // namespace
} // namespace lumivex
