/*
 * Rebuilds both scores from the kill counts on each call, so they can't drift from them.
 */
#include "battle/state/free_for_all.h"

#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"

#include <algorithm>

namespace lumivex {

void CountFreeForAllScores(BattleState& state) {
    if (state.Setup->SelectedGameMode != GameMode::FreeForAll) return;
    state.Match->ScoreBlue = state.Match->Kills;
    // Starts again from 0, so the score falls when the leading actor leaves the list.
    state.Match->ScoreRed = 0;
    for (const BotActor& actor : *state.Actors)
        state.Match->ScoreRed = std::max(state.Match->ScoreRed, actor.Kills);
}

} // namespace lumivex
