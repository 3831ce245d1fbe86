#include "battle/state/free_for_all.h"

#include "battle/state/battle_state.h"

#include <algorithm>

namespace lumivex {

void CountFreeForAllScores(BattleState& state) {
    if (state.Setup.SelectedGameMode != GameMode::FreeForAll) return;
    state.Match.ScoreBlue = state.Match.Kills;
    state.Match.ScoreRed = 0;
    for (const BotActor& actor : state.Actors)
        state.Match.ScoreRed = std::max(state.Match.ScoreRed, actor.Kills);
}

} // namespace lumivex
