#pragma once

#include "battle/match/match_facade.h"

namespace lumivex {

/// Destroys the scene of the last match, and lets every folder forget what it kept of it.
void ClearMatchScene(BattleState& state, const MatchFacade::Lower& folders);

/// Gives the shared records the values with which a match starts. The park's time, the rewards of the last
/// match and the lobby's selection stay.
void ResetRecordsForMatch(BattleState& state);

} // namespace lumivex
