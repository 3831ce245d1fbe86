/*
 * Builds the features that sync a battle with its room and owns them behind one pointer. Each gets
 * the battle state and the parts of the lower folders it needs; the sender also gets the snapshots
 * and objectives, and the receiver gets all the other features. Callers reach four of them through
 * accessors, whose references are valid as long as the facade lives.
 */
#include "battle/sync/sync_facade.h"

#include "battle/actors/actors_facade.h"
#include "battle/actors/remote_players.h"
#include "battle/combat/combat_facade.h"
#include "battle/modes/modes_facade.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_state.h"
#include "battle/sync/npc_snapshots.h"
#include "battle/sync/objective_sync.h"
#include "battle/sync/outbound.h"
#include "battle/sync/remote_actions.h"
#include "battle/sync/remote_combat.h"
#include "battle/sync/remote_motion.h"
#include "battle/sync/room_events.h"
#include "battle/view/view_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct SyncFacade::Features {
    Features(BattleState& state, const Lower& lower)
        : npcs(state, lower.Effects, lower.Actors, lower.Combat, lower.Skills.OfBosses(),
               lower.Modes.Participants()),
          motion(state, lower.Effects, lower.Actors.Peers(), lower.Ordnance),
          actions(state, lower.Effects, lower.Actors.Peers(), lower.Ordnance, lower.Skills),
          combat(state, lower.Effects, lower.Actors, lower.Combat),
          objectives(state, {lower.Actors.Carry(), lower.Modes.Chest(), lower.Modes.Flagpoles(),
                             lower.Modes.Infection(), lower.Combat.End(), lower.Actors.Peers().Allowance()}),
          outbound(state, {lower.View.Sights(), lower.Actors.Buffs(), npcs, objectives}),
          events(state, {lower.Actors, lower.Combat.End(), lower.Modes.Participants(), npcs, motion, actions,
                         combat, objectives, outbound, lower.Ordnance.Placed()}),
          onMatchFinished(
              state.Events->OnMatchFinished.subscribe([this](bool) { outbound.SendFinalState(); })) {}

    // Members are built in this order, whatever the initialiser list says. Keep npcs and
    // objectives ahead of outbound, and all of these ahead of events, which hold references to
    // them.
    NpcSnapshots npcs;
    RemoteMotion motion;
    RemoteActions actions;
    RemoteCombat combat;
    ObjectiveSync objectives;
    Outbound outbound;
    RoomEvents events;
    // Its callback uses outbound through the captured this. Declared last, it is created after
    // outbound and destroyed before it.
    eng::Subscription onMatchFinished;
};

SyncFacade::SyncFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because the unique_ptr needs the complete Features to delete it.
SyncFacade::~SyncFacade() = default;

// The features themselves live on across matches, so the subscription to the match's end isn't
// renewed here.
void SyncFacade::ResetForMatch() {
    _features->objectives.ResetForMatch();
    _features->outbound.ResetForMatch();
    _features->events.ResetForMatch();
}

NpcSnapshots& SyncFacade::Npcs() { return _features->npcs; }
RemoteMotion& SyncFacade::Motion() { return _features->motion; }
Outbound& SyncFacade::Sender() { return _features->outbound; }
RoomEvents& SyncFacade::Receiver() { return _features->events; }

} // namespace lumivex
