#pragma once

#include "engine/ui_widgets.h"

/// Rotating the hero on the stage by touch.
namespace lumivex {

/// Dragging over the target rotates the hero.
void AttachDragRotate(eng::Object* target);
/// A tap rotates the hero by one step, and holding the button keeps rotating. `dir` is -1 or 1.
void AttachHoldRotateButton(eng::Button* button, float dir);

} // namespace lumivex
