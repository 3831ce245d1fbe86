#pragma once

#include "tools/sample_content/maps/arena.h"

#include <string>

namespace sample {

/// Where the players of a side start.
enum class Spawns {
    Gathered, ///< around the base
    Spread    ///< over their half of the arena, at least 12 metres apart and out of the enemies' sight
};

/// An arena's navigation data, as one record of "map_logic_spawns.json": bounds, bases, spawn points, a grid
/// of walkable cells, and waypoints linked by unobstructed paths.
std::string NavigationRecord(const ArenaPlan& plan, Spawns spawns);

} // namespace sample
