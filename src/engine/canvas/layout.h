#pragma once

#include "engine/object.h"

namespace eng::canvas {

/// Lets descendant lists, grids and fitters set their sizes and positions. Returns true if anything moved.
bool arrange(Object& root);

} // namespace eng::canvas
