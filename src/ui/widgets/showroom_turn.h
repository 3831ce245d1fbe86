#pragma once

#include "engine/ui_widgets.h"

/// Turning the hero on the stage by touch.
namespace lumivex {

/// A finger that moves over the target turns the hero.
void AttachDragRotate(eng::Object* target);
/// A tap turns it by a step, holding the button down goes on turning. `dir` is -1 or 1.
void AttachHoldRotateButton(eng::Button* button, float dir);

} // namespace lumivex
