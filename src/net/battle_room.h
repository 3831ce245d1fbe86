#pragma once

#include "engine/object.h"
#include "net/cloud/json_message.h"
#include "net/room_protocol.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

namespace lumivex {

/// `net/player_state_frame.h` packs it.
struct PlayerStateFrame {
    Occupation occ = Occupation::Guardian;
    int wpnSlot = 0;
    std::uint8_t actionFlags = 0;
    glm::vec3 pos{0};
    float yaw = 0;
    int hp = 0;
    int maxHp = 0;
    float aimPitchDeg = 0;
    glm::vec3 velocity{0};
};

/// The live room as a running match sees it. The cloud client implements it; tests record it. Everything runs
/// on the main thread. A send returns at once and does nothing while the room socket is closed.
class BattleRoom {
    RoomMessages::ForEach<MessageEvent> _messageEvents;

public:
    virtual ~BattleRoom() = default;

    virtual bool IsRoomWsConnected() const = 0;
    /// The room's record from before the connection broke, until the room has sent it again. Null while
    /// connected, and once the room is left or has refused the return.
    virtual const CloudRoomDto* LostRecord() const = 0;
    /// The host simulates bots and other non-player actors. True outside a room.
    virtual bool IsLocalPlayerAuthoritativeRoomHost() const = 0;
    /// Null until the first snapshot. The record and the roster may change with the next room message.
    virtual const CloudRoomDto* ActiveRoomMeta() const = 0;
    virtual const std::vector<CloudRoomMemberDto>& ActiveRoomMembers() const = 0;
    virtual int LocalRoomSlotId() const = 0;
    virtual RoomTeam LocalRoomTeam() const = 0;
    /// The signed-in account; empty before the first sign-in.
    virtual const std::string& Username() const = 0;
    virtual int LastPingMs() const = 0;

    /// Also while the connection is lost.
    const CloudRoomDto* LastRecord() const {
        const CloudRoomDto* lost = LostRecord();
        return lost ? lost : ActiveRoomMeta();
    }
    /// Connected, and somebody else is in the room.
    bool HasOtherMembers() const { return IsRoomWsConnected() && ActiveRoomMembers().size() > 1; }

    /// Binary frames are dropped, not queued, while another write is under way. False when that has happened.
    virtual bool SendBinaryBattleState(const PlayerStateFrame& state) = 0;
    /// The bytes are copied inside the call.
    virtual void SendBinaryNpcSnapshot(std::span<const std::uint8_t> packet) = 0;
    virtual void SendRoomSyncAppearance() = 0;
    /// Sends the message again with which the player has started the match, if it was he. The answer takes a
    /// while, so it does this only every few seconds.
    virtual void RepeatStart() = 0;

    /// Sends a message as it is. The functions below limit their values first.
    template <class Message> void Send(const Message& message) {
        static_assert(RoomMessages::IsSentBy<MessageSender::Client, Message>, "append it to RoomMessages");
        SendRoomText(ClientMessageJson(message));
    }
    void SendRoomPlayerRespawn(const glm::vec3& pos, float yaw);
    void SendRoomCombatHit(const RoomCombatHit& hit) { Send(hit); }
    /// Only the host sends it.
    void SendRoomBotCombatHit(RoomCombatHit hit, std::string_view botName, RoomTeam botTeam);
    void SendRoomNpcHit(const RoomNpcHit& hit) { Send(hit); }
    /// Only the host sends it.
    void SendRoomNpcKilled(RoomNpcKill kill);
    void SendRoomSkillKnockback(const RoomKnockback& knockback);
    void SendRoomSkillStateSync(int hp, int maxHp, int shieldHp, float shieldDurSec);
    void SendRoomAllySkillBuff(int targetSlot, int skillId, int value, float duration);
    void SendRoomWorldActionVfx(RoomActionVfx action);
    void SendRoomObjectiveSync(RoomObjectiveSync objective);

    /// Whole frames, kind byte first and otherwise unchecked. The bytes are valid during the call.
    eng::Event<std::span<const std::uint8_t>> OnRemotePlayerBinaryState{"OnRemotePlayerBinaryState"};
    eng::Event<std::span<const std::uint8_t>> OnRemoteNpcBinarySnapshot{"OnRemoteNpcBinarySnapshot"};
    /// Raised for each message of this type, with the values as they were received. What only changes the
    /// record or the roster raises `OnRoomRosterUpdated` instead.
    template <class Message> eng::Event<const Message&>& On() {
        return std::get<MessageEvent<Message>>(_messageEvents);
    }
    eng::Event<const RoomCombatDamage&>& OnRemoteCombatDamage = On<RoomCombatDamage>();
    eng::Event<const RoomRespawn&>& OnRemotePlayerRespawned = On<RoomRespawn>();
    eng::Event<const RoomNpcHit&>& OnRemoteNpcDamaged = On<RoomNpcHit>();
    eng::Event<const RoomNpcKill&>& OnRemoteNpcKilled = On<RoomNpcKill>();
    eng::Event<const RoomKnockback&>& OnRemotePlayerKnockback = On<RoomKnockback>();
    eng::Event<const RoomAllyBuff&>& OnRemoteAllySkillBuff = On<RoomAllyBuff>();
    eng::Event<const RoomMatchResult&>& OnRoomMatchResult = On<RoomMatchResult>();
    eng::Event<const RoomObjectiveSync&>& OnRemoteObjectiveFullSync = On<RoomObjectiveSync>();
    eng::Event<const RoomActionVfx&>& OnRemotePlayerWorldActionVfx = On<RoomActionVfx>();

    /// The roster or the room record changed.
    eng::Event<> OnRoomRosterUpdated{"OnRoomRosterUpdated"};

protected:
    virtual void SendRoomText(std::string json) = 0;
};

} // namespace lumivex
