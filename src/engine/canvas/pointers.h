#pragma once

#include "engine/ui_events.h"

namespace eng::canvas {

/// Converts this frame's touch and mouse input into events.
void stepPointers();
/// Call before an object is deactivated or destroyed: its pressed or hovered descendants receive up and exit
/// events.
void releaseHeld(Object& leaving);
/// A unique id for each release while its events run, otherwise 0.
int runningRelease();

} // namespace eng::canvas
