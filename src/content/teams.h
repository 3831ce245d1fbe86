#pragma once

/// Sides are numbered in four ways. Each set of numbers is stored, transmitted or compared exactly as defined
/// here.
namespace lumivex {

/// The team of an actor, projectile or deployable, as the local player sees it.
enum class BattleTeam { Opponents = 0, Local = 1 };

/// Who holds an objective: a flagpole, the domination zone or the treasure.
enum class GoalOwner { Nobody = 0, Local = 1, Opponents = 2 };

/// A half of the map, and a column of a practice room or scoreboard.
enum class MapSide { Red = 0, Blue = 1 };

/// A member's team in a room of the service. What a peer sent may be any other number, so compare it and
/// never index with it.
enum class RoomTeam { None = 0, Blue = 1, Red = 2 };

constexpr GoalOwner OwnerOfTeam(BattleTeam team) {
    return team == BattleTeam::Local ? GoalOwner::Local : GoalOwner::Opponents;
}
/// Blue or red, whatever number a peer sent.
constexpr RoomTeam KnownRoomTeam(RoomTeam team) {
    return team < RoomTeam::Red ? RoomTeam::Blue : RoomTeam::Red;
}
constexpr MapSide SideOfRoomTeam(RoomTeam team) {
    return team == RoomTeam::Red ? MapSide::Red : MapSide::Blue;
}

} // namespace lumivex
