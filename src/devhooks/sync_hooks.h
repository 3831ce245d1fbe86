#pragma once

#include "engine/object.h"

/// Inspects the actors that stand for the other members of a room.
namespace lumivex {

class LumivexBattleController;

/// Those that have a model.
int DebugRemoteOnlinePlayersCount(const LumivexBattleController& battle);
/// None for a slot without an actor.
eng::Ref<eng::Object> DebugGetRemoteOnlinePlayerRoot(LumivexBattleController& battle, int slotId);

} // namespace lumivex
