#pragma once

#include "engine/ui_widgets.h"

#include <functional>

/// Turning the hero on the stage by touch.
namespace lumivex {

/// The stage that turns; the battle fills it. Empty slots are skipped.
struct ShowroomStage {
    std::function<void(float)> RotateShowroom;   ///< pixels that a finger moved to the right
    std::function<void(float)> SetHoldRotateDir; ///< goes on turning until it is 0
};
ShowroomStage& TheShowroomStage();

/// A finger that moves over the target turns the hero.
void AttachDragRotate(eng::Object* target);
/// A tap turns it by a step, holding the button down goes on turning. `dir` is -1 or 1.
void AttachHoldRotateButton(eng::Button* button, float dir);

} // namespace lumivex
