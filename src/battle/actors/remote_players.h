#pragma once

#include "battle/actors/peer_allowance.h"
#include "content/occupation.h"
#include "content/teams.h"
#include "engine/space.h"

#include <map>
#include <string>
#include <string_view>

namespace lumivex {

struct BattleState;
struct BotActor;
struct CloudRoomMemberDto;
struct RoomRespawn;
class ActorFactory;
class ActorLife;
class EffectsFacade;
class TreasureCarry;

/// How long a killed remote player or synced actor lies before its model is hidden.
inline constexpr float kRemoteCorpseSeconds = 1.65f;
/// A smaller maximum health in a room message counts as this.
inline constexpr float kMinRemoteMaxHp = 500;

/// Which member is to be shown.
struct RemotePlayerRequest {
    int SlotId = 0;
    BattleTeam Team = BattleTeam::Opponents;
    glm::vec3 Spawn{0};                         ///< of a new actor
    const CloudRoomMemberDto* Member = nullptr; ///< none before the roster lists the slot
    // From a state frame.
    Occupation FrameOccupation = Occupation::None;
    int FrameWeaponSlot = 0;
};

/// Two equal texts stand for the same model. The member may be null.
std::string ComputeRemoteAppearanceSignature(const CloudRoomMemberDto* member, Occupation fallbackOcc,
                                             BattleTeam team);
/// An unknown class counts as the guardian, an unknown slot as the first.
std::string ResolveDefaultRemoteWeaponForClass(Occupation occupation, int slot);

/// The actors that stand for the other members of the room: their models, weapons and respawns.
class RemotePlayers {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        TreasureCarry& Treasure;
        ActorLife& Life;
        ActorFactory& Factory;
    };
    RemotePlayers(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// Creates the slot's actor, or rebuilds its model when the looks have changed. Null without content or a
    /// match. A member who changes his looks too often keeps the old ones, and one who comes and goes too
    /// often stays away, until a later call. A new actor may take a bot's place, so never call it inside a
    /// loop over the actors.
    BotActor* SpawnOrRefreshRemoteOnlinePlayerActor(const RemotePlayerRequest& request);
    /// Nothing happens in the park, where heroes carry no weapon.
    void EquipRemotePlayerWeaponSlot(BotActor& actor, int slot, bool playSwitchAnim);

    void HandleRemotePlayerRespawned(const RoomRespawn& respawn);
    /// Shows a dead player again at the position.
    void Revive(BotActor& actor, const glm::vec3& position);

    /// Frames that were in flight when the room reported a kill still say "alive".
    void DistrustFramesInFlight(int slotId);
    /// Whether a state frame proves that the player lives. Call it for every frame.
    bool ConfirmsAlive(int slotId, bool aliveBit);

    /// Whether the member takes part in the match. From some seconds into the fight on, whoever isn't heard
    /// is still loading it, or looks at the result of the one before.
    bool TakesPart(int slotId) const;
    /// Call it for every state frame, also before the match.
    void NoteFrame(int slotId);

    /// What each member may cause, for all handlers of room messages.
    PeerAllowance& Allowance() { return _allowance; }

    void ResetForMatch() {
        _aliveBitIgnoredUntil.clear();
        _allowance.Reset();
    }

private:
    void FreeSlotOnSide(BattleTeam team);
    void BuildModel(BotActor& actor, const RemotePlayerRequest& request);

    BattleState& _state;
    Dependencies _uses;
    PeerAllowance _allowance;
    std::map<int, double> _aliveBitIgnoredUntil; ///< by room slot; unscaled time
    std::map<int, double> _heardAt;              ///< the same
};

} // namespace lumivex
