#pragma once

#include "engine/ui_events.h"

namespace eng::canvas {

/// Turns this frame's fingers and mouse into events.
void stepPointers();
/// Before an object is switched off or destroyed: what is pressed or hovered below it gets up and exit.
void letGo(Object& leaving);
/// Another number for each release while its events run, else 0.
int runningRelease();

} // namespace eng::canvas
