#pragma once

#include "tools/sample_content/maps/arena.h"

#include <string>

namespace sample {

/// What bots need to know of an arena, as one record of "map_logic_spawns.json": bounds, bases, places to
/// appear, a grid of the cells that can be walked on, and points linked by free ways.
std::string NavigationRecord(const ArenaPlan& plan);

} // namespace sample
