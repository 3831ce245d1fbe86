#pragma once

#include "tools/sample_content/maps/arena.h"
#include "tools/sample_content/maps/looks.h"

namespace sample {

/// The part of a map where players move: floor, cover and the outer wall.
MeshFile ArenaMesh(const ArenaPlan& plan, Look look);

} // namespace sample
