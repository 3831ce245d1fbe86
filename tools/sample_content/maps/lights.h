#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/maps/looks.h"

/// Windows and lamps, which stay bright at night.
namespace sample {

/// Marks a painted shape as a light. Added to others, it stays one.
Shape Shining(Shape shape);

/// Moves all lights of a shape into a piece of their own, which the sun and the night don't change.
MeshPiece TakeLights(Shape& shape, Look look);

} // namespace sample
