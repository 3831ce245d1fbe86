#pragma once

#include "engine/object.h"
#include "net/room_records.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

/// The first byte of a binary room message.
inline constexpr std::uint8_t kFrameKindPlayerState = 1;
inline constexpr std::uint8_t kFrameKindNpcSnapshot = 3;
/// A player-state frame is sent with 32 bytes and accepted from 28 on (then without the last two velocities).
inline constexpr std::size_t kPlayerStateFrameSize = 32;
inline constexpr std::size_t kMinPlayerStateFrameSize = 28;
inline constexpr std::size_t kMinNpcSnapshotSize = 4;

/// The bits of `PlayerStateFrame::actionFlags`.
inline constexpr std::uint8_t kActionAlive = 1;
inline constexpr std::uint8_t kActionMoving = 2;
inline constexpr std::uint8_t kActionAirborne = 4;
inline constexpr std::uint8_t kActionFlying = 8;
inline constexpr std::uint8_t kActionFiring = 16;
inline constexpr std::uint8_t kActionAiming = 32;
inline constexpr std::uint8_t kActionStealth = 64;
inline constexpr std::uint8_t kActionShielded = 128;

// What the battle sends. The room limits, rounds and escapes the values.

/// `net/player_state_frame.h` packs it.
struct PlayerStateFrame {
    int occ = 0;
    int wpnSlot = 0;
    std::uint8_t actionFlags = 0;
    glm::vec3 pos{0};
    float yaw = 0;
    int hp = 0;
    int maxHp = 0;
    float aimPitchDeg = 0;
    glm::vec3 velocity{0};
};

/// A hit on another member.
struct RoomCombatHit {
    int targetSlotId = 0;
    int damage = 0;
    bool isCrit = false;
    bool isHeadshot = false;
    std::string weaponRes;
};

/// A hit on an actor that the host simulates. `attackerSlot` and `attackerName` are set only when received.
struct RoomNpcHit {
    int attackerSlot = 0;
    std::string attackerName;
    int npcIndex = 0;
    int damage = 0;
    int partIdx = 0;
    bool isCrit = false;
    bool isHeadshot = false;
    std::string weaponRes;
};

/// Teams use the room's numbering. The scores are set only when received.
struct RoomNpcKill {
    int npcIndex = 0;
    int killerSlot = 0;
    std::string killerName;
    int killerServerTeam = 0;
    std::string victimName;
    int victimServerTeam = 0;
    bool isCrit = false;
    bool isHeadshot = false;
    std::string weaponRes;
    int scoreBlue = 0;
    int scoreRed = 0;
};

/// `attackerSlot` is set only when received.
struct RoomKnockback {
    int attackerSlot = 0;
    int targetSlot = 0;
    int skillId = 0;
    glm::vec3 dir{0};
    float force = 0;
    float lift = 0;
};

/// An action effect that the other members replay. `slotId` is set only when received.
struct RoomActionVfx {
    int slotId = 0;
    std::string kind;
    int skillId = 0;
    int wpnSlot = 0;
    std::string extra;
    glm::vec3 pos{0};
    glm::vec3 dir{0};
};

struct RoomObjectiveSync {
    int scoreBlue = 0;
    int scoreRed = 0;
    int bossStage = 0;
    float bossHpRatio = 0;
    std::string objectiveJson;
    std::string eventTag;
};

// What the battle only receives. Floats are finite; every other value is as another player sent it.

struct RoomCombatDamage {
    int attackerSlot = 0;
    std::string attackerName;
    int targetSlot = 0;
    std::string targetName;
    int damage = 0;
    int newHp = 0;
    bool isCrit = false;
    bool isHeadshot = false;
    bool killed = false;
    std::string weaponRes;
    int scoreBlue = 0;
    int scoreRed = 0;
};

struct RoomRespawn {
    int slotId = 0;
    int serverTeam = 0;
    int hp = 0;
    int maxHp = 0;
    glm::vec3 pos{0};
    float yaw = 0;
};

struct RoomAllyBuff {
    int attackerSlot = 0;
    int skillId = 0;
    int value = 0;
    float duration = 0;
};

struct RoomMatchResult {
    int winnerServerTeamOrSlot = 0;
    std::string reason;
    int scoreBlue = 0;
    int scoreRed = 0;
};

/// The live room as a running match sees it. The cloud client implements it; tests record it. Everything runs
/// on the main thread. A send returns at once and does nothing while the room socket is closed.
class BattleRoom {
public:
    virtual ~BattleRoom() = default;

    virtual bool IsRoomWsConnected() const = 0;
    /// The host simulates bots and other non-player actors. True outside a room.
    virtual bool IsLocalPlayerAuthoritativeRoomHost() const = 0;
    /// Null until the first snapshot. The record and the roster may change with the next room message.
    virtual const CloudRoomDto* ActiveRoomMeta() const = 0;
    virtual const std::vector<CloudRoomMemberDto>& ActiveRoomMembers() const = 0;
    virtual int LocalRoomSlotId() const = 0;
    virtual int LocalRoomTeam() const = 0;
    /// The signed-in account; empty before the first sign-in.
    virtual const std::string& Username() const = 0;
    virtual int LastPingMs() const = 0;

    /// Connected, and somebody else is in the room.
    bool HasOtherMembers() const { return IsRoomWsConnected() && ActiveRoomMembers().size() > 1; }

    /// Binary frames are dropped, not queued, while another write is under way.
    virtual void SendBinaryBattleState(const PlayerStateFrame& state) = 0;
    /// The bytes are copied inside the call.
    virtual void SendBinaryNpcSnapshot(std::span<const std::uint8_t> packet) = 0;
    virtual void SendRoomSyncAppearance() = 0;
    virtual void SendRoomPlayerRespawn(const glm::vec3& pos, float yaw) = 0;
    virtual void SendRoomCombatHit(const RoomCombatHit& hit) = 0;
    /// Only the host sends it.
    virtual void SendRoomBotCombatHit(const RoomCombatHit& hit, std::string_view botName,
                                      int botServerTeam) = 0;
    virtual void SendRoomNpcHit(const RoomNpcHit& hit) = 0;
    /// Only the host sends it.
    virtual void SendRoomNpcKilled(const RoomNpcKill& kill) = 0;
    virtual void SendRoomSkillKnockback(const RoomKnockback& knockback) = 0;
    virtual void SendRoomSkillStateSync(int hp, int maxHp, int shieldHp, float shieldDurSec) = 0;
    virtual void SendRoomAllySkillBuff(int targetSlotId, int skillId, int value, float duration) = 0;
    virtual void SendRoomActionVfx(std::string_view kind, int skillId, int wpnSlot) = 0;
    virtual void SendRoomWorldActionVfx(const RoomActionVfx& action) = 0;
    virtual void SendRoomObjectiveSync(const RoomObjectiveSync& objective) = 0;

    /// Whole frames, kind byte first and otherwise unchecked. The bytes are valid during the call.
    eng::Event<std::span<const std::uint8_t>> OnRemotePlayerBinaryState{"OnRemotePlayerBinaryState"};
    eng::Event<std::span<const std::uint8_t>> OnRemoteNpcBinarySnapshot{"OnRemoteNpcBinarySnapshot"};
    eng::Event<const RoomCombatDamage&> OnRemoteCombatDamage{"OnRemoteCombatDamage"};
    eng::Event<const RoomRespawn&> OnRemotePlayerRespawned{"OnRemotePlayerRespawned"};
    eng::Event<const RoomNpcHit&> OnRemoteNpcDamaged{"OnRemoteNpcDamaged"};
    eng::Event<const RoomNpcKill&> OnRemoteNpcKilled{"OnRemoteNpcKilled"};
    eng::Event<const RoomKnockback&> OnRemotePlayerKnockback{"OnRemotePlayerKnockback"};
    eng::Event<const RoomAllyBuff&> OnRemoteAllySkillBuff{"OnRemoteAllySkillBuff"};
    eng::Event<const RoomMatchResult&> OnRoomMatchResult{"OnRoomMatchResult"};
    /// Every objective message raises both, in this order, with the values as they were received.
    eng::Event<const RoomObjectiveSync&> OnRemoteObjectiveSync{"OnRemoteObjectiveSync"};
    eng::Event<const RoomObjectiveSync&> OnRemoteObjectiveFullSync{"OnRemoteObjectiveFullSync"};
    eng::Event<const RoomActionVfx&> OnRemotePlayerWorldActionVfx{"OnRemotePlayerWorldActionVfx"};
    /// The roster or the room record changed.
    eng::Event<> OnRoomRosterUpdated{"OnRoomRosterUpdated"};
};

} // namespace lumivex
