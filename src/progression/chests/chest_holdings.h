#pragma once

#include "progression/player_state.h"

/// The player's chests and keys. Live rules change the chest catalog, so the code of each count is kept
/// beside it.
namespace lumivex {

/// Brings the counts into the order of the chest catalog. Those of chests that it lacks come after it and
/// wait for their return.
void EnsureChestArraysSized(PlayerState& player);

/// Takes the numbers of chests that a service has stored, in the order of these codes. Other chests keep
/// theirs.
void TakeChestCounts(PlayerState& player, const std::vector<int>& counts,
                     const std::vector<std::string>& codes);

} // namespace lumivex
