#pragma once

#include "engine/object.h"

namespace eng::canvas {

/// Lets lists, grids and fitters below set their sizes and places. True when something moved.
bool arrange(Object& root);

} // namespace eng::canvas
