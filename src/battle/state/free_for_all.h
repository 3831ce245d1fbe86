#pragma once

#include "content/teams.h"

/// In a free-for-all everybody fights for himself; only the bots spare each other.
namespace lumivex {

struct BattleState;

/// The team of a remote player: one that he shares with nobody. The bots are `BattleTeam::Opponents`.
constexpr BattleTeam TeamInFreeForAll(int roomSlotId) {
    return roomSlotId > 0 ? BattleTeam{-roomSlotId} : BattleTeam::Opponents;
}

/// The scores are the local player's kills and those of the best other. Nothing in other modes.
void CountFreeForAllScores(BattleState& state);

} // namespace lumivex
