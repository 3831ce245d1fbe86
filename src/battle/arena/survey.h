#pragma once

namespace eng {
class Object;
}

namespace lumivex {

struct BattleState;

/// Fills `state.Arena` from the map's colliders and records. Without a map it lays a flat floor.
void DiscoverPlayableFloorAndSpawns(BattleState& state, eng::Object* map);

/// Four invisible walls and a ceiling around the arena's rectangle.
void BuildMapPerimeterSafetyWalls(BattleState& state, eng::Object* parent);

} // namespace lumivex
