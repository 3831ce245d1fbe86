#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class ModesFacade;
class OrdnanceFacade;
class SkillsFacade;
class ViewFacade;

class NpcSnapshots; // npc_snapshots.h
class Outbound;     // outbound.h
class RemoteMotion; // remote_motion.h
class RoomEvents;   // room_events.h

/// Keeps the match in step with the other members of a room. It receives every room message and sends the
/// periodic ones; hits, skills and respawns are sent by the rules that cause them.
class SyncFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        OrdnanceFacade& Ordnance;
        SkillsFacade& Skills;
        ModesFacade& Modes;
    };
    SyncFacade(BattleState& state, const Lower& lower);
    ~SyncFacade();

    /// Forgets what the room was told in the last match.
    void ResetForMatch();

    NpcSnapshots& Npcs();
    RemoteMotion& Motion();
    Outbound& Sender();
    RoomEvents& Receiver();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
