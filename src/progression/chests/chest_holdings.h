#pragma once

#include "progression/player_state.h"

namespace lumivex {

/// Grows the counts of chests and keys to the chest catalog's length; they never shrink.
void EnsureChestArraysSized(PlayerState& player);

} // namespace lumivex
