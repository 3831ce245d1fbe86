#pragma once

/// Sides are numbered in four ways. Each set of numbers is transmitted or compared exactly as defined here.
namespace lumivex {

// The team of an actor, projectile or deployable, as the local player sees it. Test for "is not local".
inline constexpr int kTeamOpponents = 0;
inline constexpr int kTeamLocal = 1;

// Who holds an objective: a flagpole, the domination zone or the treasure.
inline constexpr int kOwnerNobody = 0;
inline constexpr int kOwnerLocal = 1;
inline constexpr int kOwnerOpponents = 2;

// A half of the map, and a column of a practice room or scoreboard.
inline constexpr int kSideRed = 0;
inline constexpr int kSideBlue = 1;

// A member's team in a room of the service.
inline constexpr int kRoomTeamBlue = 1;
inline constexpr int kRoomTeamRed = 2;

constexpr int OwnerOfTeam(int team) { return team == kTeamLocal ? kOwnerLocal : kOwnerOpponents; }
constexpr int SideOfRoomTeam(int roomTeam) { return roomTeam == kRoomTeamRed ? kSideRed : kSideBlue; }

} // namespace lumivex
