/*
 * Turns touches into look and move values in the touch input state, which is looked up for each
 * event and left alone when there is none. Two widgets follow the fingers, while this code builds
 * their zones and connects them. ConfigureJoystick reads where the stick's base stands now, so it
 * has to run again after the base has moved or the mode has changed.
 */
#include "ui/hud/move_controls.h"

#include "battle/state/touch_input.h"
#include "settings/player_settings.h"
#include "ui/hud/control_registry.h"
#include "ui/hud/hud_frame.h"
#include "ui/sprites/circular_hud.h"

#include <algorithm>
#include <utility>

namespace lumivex::hud {

namespace {

constexpr glm::vec2 kZoneMin{0.005f, 0.01f}, kFixedZoneMax{0.28f, 0.48f}, kStickCenter{172, 162};

} // namespace

void AddLookDelta(glm::vec2 delta) {
    // Swipes add up until they are consumed, whereas the stick's value replaces the previous one.
    if (MobileTouchInputState* input = TouchInput()) input->SwipeLookDelta += delta;
}

void MoveControls::BuildSwipeZone(eng::Object& panel) {
    const ImageRef zone =
        Blocking(AddImage("SwipeLookZone", &panel, {0.005f, 0.01f, 0.995f, 0.96f}, kInvisible));
    const auto swipe = zone->object().add<SwipeLookWidget>();
    swipe->RootCanvas = zone->canvas();
    swipe->OnSwipeDelta = AddLookDelta;
}

void MoveControls::BuildJoystick(eng::Object& panel, HudControlRegistry& controls,
                                 std::function<bool(glm::vec2)> isOverActionControl) {
    _zone = AddImage("JoystickZone", &panel, {kZoneMin.x, kZoneMin.y, kFixedZoneMax.x, kFixedZoneMax.y},
                     kInvisible);
    _zone->rectangle().setPivot(kBottomLeft);
    const ImageRef ring = Blocking(AddHudIcon(
        "JoyBg", ObjectOf(_zone), At(kBottomLeft, kStickCenter, {188, 188}), GetV48JoystickRingSprite()));
    controls.RegisterHudControl("joy", &ring->rectangle());
    const ImageRef knob =
        AddHudIcon("JoyKnob", ObjectOf(ring), CenteredBox(0, 0, 72, 72), GetV48JoystickPuckSprite());

    _joystick = _zone->object().add<VirtualJoystickWidget>();
    _joystick->TouchZone = &_zone->rectangle();
    _joystick->Background = &ring->rectangle();
    _joystick->Knob = &knob->rectangle();
    _joystick->RootCanvas = _zone->canvas();
    _joystick->MaxRadius = 56;
    // The widget keeps this function, so whatever it captures has to live as long as the stick.
    _joystick->IsScreenPointBlockedByHudButton = std::move(isOverActionControl);
    _joystick->OnValueChanged = [](glm::vec2 value) {
        if (MobileTouchInputState* input = TouchInput()) input->JoystickMove = value;
    };
    // Comes last, because it reaches the base through the widget's Background, which is set just
    // above.
    ConfigureJoystick(LumivexSettings::Instance().JoystickFloating);
}

void MoveControls::ConfigureJoystick(bool floating) {
    const glm::vec2 center = _joystick->Background->anchoredPosition();
    _joystick->FloatingMode = floating;
    _joystick->SyncRestPose();
    // Only a floating stick makes the whole zone take touches.
    _zone->setTouchTarget(floating);

    glm::vec2 zoneMax = kFixedZoneMax;
    if (floating) {
        // The zone grows with a stick that the player moved up or to the right.
        glm::vec2 panelSize = _zone->rectangle().parent()->size();
        // A panel with a side under 200 is taken as not laid out yet. The default also keeps the
        // division below away from zero.
        if (std::min(panelSize.x, panelSize.y) < 200) panelSize = {1366, 768};
        // With the base at its built position of 172, 162 on 1366 by 768, the sums give 0.254 and
        // 0.432 and are raised to 0.28 and 0.44. A base at 300, 200 gives 0.348 and 0.482, which
        // are used as they are.
        zoneMax = glm::clamp((center + glm::vec2(175, 170)) / panelSize, {0.28f, 0.44f}, {0.4f, 0.56f});
    }
    _zone->rectangle().setAnchors(kZoneMin, zoneMax);
}

} // namespace lumivex::hud
