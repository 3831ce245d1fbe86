#pragma once

#include "tools/sample_content/maps/looks.h"

namespace sample {

/// Everything beyond the outer wall of an arena of that size, where nobody gets: trees, hills and landmarks.
MeshFile Scenery(Look look, const glm::vec2& half);
/// The surrounding sea.
MeshPiece Sea();

} // namespace sample
