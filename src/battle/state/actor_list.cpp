/*
 * Adds, removes and finds actors by identity or network id; the finders return the first match in
 * creation order.
 */
#include "battle/state/actor_list.h"

namespace lumivex {

bool ActorSet::Add(BotActor& actor) {
    if (Contains(actor)) return false;
    _actors.push_back(actor.Ref());
    return true;
}

// Each record has its own allocation, so growth of the vector moves pointers and leaves references
// to actors valid.
BotActor& ActorList::Add() { return *_actors.emplace_back(std::make_shared<BotActor>()); }

void ActorList::Remove(const BotActor& actor) {
    std::erase_if(_actors, [&](const auto& held) { return held.get() == &actor; });
}

BotActor* ActorList::FindRemotePlayer(int roomSlotId) {
    for (BotActor& actor : *this) {
        if (actor.IsRemoteOnlinePlayer && actor.RemoteOnlineSlotId == roomSlotId) return &actor;
    }
    return nullptr;
}

BotActor* ActorList::FindSyncedNpc(int syncedNpcId) {
    for (BotActor& actor : *this) {
        if (!actor.IsRemoteOnlinePlayer && actor.SyncedNpcId == syncedNpcId) return &actor;
    }
    return nullptr;
}

} // namespace lumivex
