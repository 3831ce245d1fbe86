#pragma once

#include "content/teams.h"

/// Who a bot is, for every client of a room: its number among the bots of its room team, or among the actors
/// of its raid stage. Side, name, class and looks follow from it, so whoever lacks a bot can create the same
/// one.
namespace lumivex {

/// More than a side or a stage ever has.
inline constexpr int kMaxSyncedGroup = 16;

constexpr int SyncedIdOfBot(RoomTeam team, int number) {
    return team == RoomTeam::Red ? kMaxSyncedGroup + number : number;
}
constexpr RoomTeam TeamOfSyncedId(int id) { return id < kMaxSyncedGroup ? RoomTeam::Blue : RoomTeam::Red; }
constexpr int NumberOfSyncedId(int id) { return id % kMaxSyncedGroup; }
constexpr bool IsSyncedIdOfBot(int id) { return id >= 0 && id < 2 * kMaxSyncedGroup; }

/// Number 0 is the stage's boss.
constexpr int SyncedIdOfStage(int stage, int number) { return (stage - 1) * kMaxSyncedGroup + number; }

} // namespace lumivex
