#pragma once

#include "ui/hud/hud_widgets.h"
#include "ui/hud/touch_widgets.h"

#include <functional>

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

/// Adds to the look delta that the battle takes in its next frame.
void AddLookDelta(glm::vec2 delta);

/// The screen-wide zone that turns the view, and the movement stick.
class MoveControls {
public:
    /// Build it before every control, so that it gets only the touches that no control takes.
    void BuildSwipeZone(eng::Object& panel);
    void BuildJoystick(eng::Object& panel, HudControlRegistry& controls,
                       std::function<bool(glm::vec2)> isOverActionControl);
    /// After the layout has placed the stick's base: that becomes its rest position.
    void ConfigureJoystick(bool floating);
    eng::Object& JoystickZone() const { return _zone->object(); }

private:
    ImageRef _zone;
    eng::Ref<VirtualJoystickWidget> _joystick;
};

} // namespace lumivex::hud
