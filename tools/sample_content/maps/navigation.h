#pragma once

#include "tools/sample_content/maps/arena.h"

#include <string>

namespace sample {

/// An arena's navigation data, as one record of "map_logic_spawns.json": bounds, bases, spawn points, a grid
/// of walkable cells, and waypoints linked by unobstructed paths.
std::string NavigationRecord(const ArenaPlan& plan);

} // namespace sample
