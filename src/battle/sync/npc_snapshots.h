#pragma once

#include "net/room_protocol.h"

#include <array>
#include <cstdint>
#include <span>

namespace lumivex {

class ActorsFacade;
class BattleRoom;
class BossSkills;
class CombatFacade;
class EffectsFacade;
class Roster;
struct BattleState;
struct BotActor;

/// Keeps bots, bosses, minions and mutants the same for everybody: the host simulates them and sends
/// snapshots, the other members follow those and report their hits.
class NpcSnapshots {
public:
    NpcSnapshots(BattleState& state, EffectsFacade& effects, ActorsFacade& actors, CombatFacade& combat,
                 BossSkills& bosses, Roster& participants)
        : _state(state), _effects(effects), _actors(actors), _combat(combat), _bosses(bosses),
          _participants(participants) {}

    // On the host.

    /// Sends all synced actors, dead ones too. When there are more than 16, they take turns.
    void BroadcastAuthoritativeNpcBinarySnapshot(BattleRoom& room);
    void HandleRemoteNpcDamaged(const RoomNpcHit& hit);

    // On the other members.

    /// Takes over who the bots are, too: it creates those that this client lacks and removes the others.
    void HandleRemoteNpcBinarySnapshot(std::span<const std::uint8_t> packet);
    /// The host takes only the scores from it.
    void HandleRemoteNpcKilled(const RoomNpcKill& kill);
    /// Shows a skill or rocket of the raid's boss. Other actions are ignored.
    void HandleRemoteBossAction(const RoomActionVfx& action);
    /// One frame of a living actor that has received a snapshot.
    void StepSyncedRemoteNpcActor(BotActor& actor, float dt);

private:
    struct Record;

    Record Describe(const BotActor& actor) const;
    BotActor* FindOrCreate(const Record& record);
    void Apply(const Record& record, BotActor& actor);
    void ShowStealthAndShots(BotActor& actor, float dt);
    void Kill(BotActor& actor, const RoomNpcKill& kill);

    BattleState& _state;
    EffectsFacade& _effects;
    ActorsFacade& _actors;
    CombatFacade& _combat;
    BossSkills& _bosses;
    Roster& _participants;
    int _nextToSend = 0; ///< the place in the actor list, when a frame doesn't hold all
    double _nextBossSkill = 0, _nextBossRocket = 0; ///< unscaled time before which no other is shown
    std::array<std::uint8_t, kMaxNpcSnapshotSize> _onlineNpcSnapshotBuf{};
};

} // namespace lumivex
