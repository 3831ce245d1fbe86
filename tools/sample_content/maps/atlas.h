#pragma once

#include "content/maps/map_table.h"
#include "tools/sample_content/maps/arena.h"
#include "tools/sample_content/maps/looks.h"

#include <string>
#include <string_view>

/// What each map of the game shows. Maps that share a minimap share their layout too.
namespace sample {

/// The game lights these maps by their codes.
enum class Hour { Day, Sunset, Night, Dusk };

struct MapDesign {
    std::string_view code;
    Layout layout;
    Look arena;   ///< inside the outer wall
    Look scenery; ///< beyond it
    Hour hour = Hour::Day;
};

const MapDesign& DesignOf(const lumivex::MapRow& map);

// Model ids below "mesh/scene/". The game builds no colliders for scenery that is called far.
std::string ArenaModel(const MapDesign& design);
std::string SceneryModel(const MapDesign& design);

} // namespace sample
