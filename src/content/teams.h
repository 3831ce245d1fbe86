#pragma once

/// Sides are numbered in four ways. Each set of numbers is stored, transmitted or compared exactly as defined
/// here.
namespace lumivex {

// The team of an actor, projectile or deployable, as the local player sees it. Test for "is not local".
inline constexpr int kTeamOpponents = 0;
inline constexpr int kTeamLocal = 1;

/// Who holds an objective: a flagpole, the domination zone or the treasure.
enum class GoalOwner { Nobody = 0, Local = 1, Opponents = 2 };

/// A half of the map, and a column of a practice room or scoreboard.
enum class MapSide { Red = 0, Blue = 1 };

// A member's team in a room of the service.
inline constexpr int kRoomTeamBlue = 1;
inline constexpr int kRoomTeamRed = 2;

constexpr GoalOwner OwnerOfTeam(int team) {
    return team == kTeamLocal ? GoalOwner::Local : GoalOwner::Opponents;
}
constexpr MapSide SideOfRoomTeam(int roomTeam) {
    return roomTeam == kRoomTeamRed ? MapSide::Red : MapSide::Blue;
}

} // namespace lumivex
