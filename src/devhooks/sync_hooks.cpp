/*
 * Counts and looks up the actors that the battle's list marks as remote online players.
 */
#include "devhooks/sync_hooks.h"

#include "battle/battle_controller.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"

namespace lumivex {

int DebugRemoteOnlinePlayersCount(const LumivexBattleController& battle) {
    int count = 0;
    // An actor without a root is left out, so the count can be lower than the number of remote
    // players listed.
    for (const BotActor& actor : *battle.State().Actors)
        count += actor.IsRemoteOnlinePlayer && actor.Root ? 1 : 0;
    return count;
}

eng::Ref<eng::Object> DebugGetRemoteOnlinePlayerRoot(LumivexBattleController& battle, int slotId) {
    const BotActor* actor = battle.Staging().Actors->FindRemotePlayer(slotId);
    return actor ? actor->Root : nullptr;
}

} // namespace lumivex
