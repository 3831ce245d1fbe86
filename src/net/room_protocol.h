#pragma once

#include "net/room_records.h"
#include "net/socket_message.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// Everything that is sent on a room's socket. The client and the local service both build on it.
///
/// To add a text message:
/// - describe it here, as `net/socket_message.h` shows, and append it to `RoomMessages`;
/// - send it with `BattleRoom::Send`;
/// - handle it in the service's `Room`, which doesn't compile without;
/// - subscribe to `BattleRoom::On<Message>()`. `RoomReader` changes the room copy where that is needed.
namespace lumivex {

// Binary frames, little-endian. The first byte is the kind.

inline constexpr std::uint8_t kFrameKindPlayerState = 1;
inline constexpr std::uint8_t kFrameKindNpcSnapshot = 3;

/// Where the fields of a player-state frame begin.
struct PlayerStateLayout {
    static constexpr std::size_t Slot = 1, Team = 2;
    static constexpr std::size_t ClassAndWeapon = 3; ///< class x 16 + weapon slot
    static constexpr std::size_t ActionFlags = 4;
    static constexpr std::size_t Position = 5, Yaw = 17;      ///< floats
    static constexpr std::size_t Health = 21, MaxHealth = 23; ///< 16 bits
    static constexpr std::size_t Pitch = 25;                  ///< half degrees, signed
    static constexpr std::size_t Velocity = 26;               ///< hundredths, signed 16 bits
};
inline constexpr std::size_t kPlayerStateFrameSize = 32;
/// Frames are accepted from this size on, then without the last two velocities.
inline constexpr std::size_t kMinPlayerStateFrameSize = 28;
inline constexpr std::size_t kMaxPlayerStateFrameSize = 64;

/// The bits of the action flags.
inline constexpr std::uint8_t kActionAlive = 1;
inline constexpr std::uint8_t kActionMoving = 2;
inline constexpr std::uint8_t kActionAirborne = 4;
inline constexpr std::uint8_t kActionFlying = 8;
inline constexpr std::uint8_t kActionFiring = 16;
inline constexpr std::uint8_t kActionAiming = 32;
inline constexpr std::uint8_t kActionStealth = 64;
inline constexpr std::uint8_t kActionShielded = 128;

/// A snapshot: kind, the host's slot, record count; then for each actor its synced id, flags, position (3
/// floats), and as 16 bits each: yaw x 80, health, max health, and the boss stage or, outside of raids, the
/// actor's kills and deaths in a byte each. Without records it says that there are no bots.
inline constexpr std::size_t kNpcSnapshotHeaderSize = 3, kNpcRecordSize = 22, kMaxNpcRecords = 16;
inline constexpr std::size_t kMinNpcSnapshotSize = kNpcSnapshotHeaderSize;
inline constexpr std::size_t kMaxNpcSnapshotSize = kNpcSnapshotHeaderSize + kMaxNpcRecords * kNpcRecordSize;

// The waiting room. All values are as another player sent them, so check them before they become indices;
// only floats are always finite.

/// The slot and team of the local player.
struct RoomJoined {
    static constexpr const char* ToClient = "room_joined";
    int yourSlotId = 0;
    RoomTeam yourTeam = RoomTeam::None;
    std::optional<CloudRoomDto> meta;
    std::optional<std::vector<CloudRoomMemberDto>> members;
};
SET_BY_SERVICE(RoomJoined, yourSlotId, yourTeam, meta, members)

struct RoomStateUpdate {
    static constexpr const char* ToClient = "room_state";
    std::optional<CloudRoomDto> meta;
    std::optional<std::vector<CloudRoomMemberDto>> members;
};
SET_BY_SERVICE(RoomStateUpdate, meta, members)

struct RoomMemberLeft {
    static constexpr const char* ToClient = "member_left";
    int slotId = 0;
    std::string username, charName;
    std::optional<CloudRoomDto> meta;
    std::optional<std::vector<CloudRoomMemberDto>> members;
};
SET_BY_SERVICE(RoomMemberLeft, slotId, username, charName, meta, members)

struct RoomClosed {
    static constexpr const char* ToClient = "room_closed";
    std::string reason;
};
SET_BY_SERVICE(RoomClosed, reason)

struct RoomLeave {
    static constexpr const char* ToService = "leave_room";
};

struct RoomSetReady {
    static constexpr const char* ToService = "set_ready";
    bool ready = false;
};
ENG_RECORD(RoomSetReady, ready)

struct RoomSwapTeam {
    static constexpr const char* ToService = "swap_team";
};

/// What a member says about himself. A missing value stays as it was.
struct RoomAppearance {
    static constexpr const char* ToService = "sync_appearance";
    std::optional<std::string> charName;
    std::optional<Occupation> occ;
    std::optional<int> gender, formIdx, rankTier, cardSid, maxHp;
    std::optional<std::string> weapon0, weapon1, weapon2;
    std::optional<int> refit0, refit1, refit2;
    std::optional<std::string> wingId, petId, avatarJson;
};
ENG_RECORD(RoomAppearance, charName, occ, gender, formIdx, rankTier, cardSid, maxHp, weapon0, weapon1,
           weapon2, refit0, refit1, refit2, wingId, petId, avatarJson)

/// A missing value stays as it was.
struct RoomConfigUpdate {
    static constexpr const char* ToService = "room_config";
    std::optional<std::string> roomName;
    std::optional<GameMode> engineMode;
    std::optional<int> zombieSubMode; ///< of a squad's room, the raid's difficulty
    std::optional<int> mapIndex;
    std::optional<std::string> mapTitle;
    std::optional<int> maxPlayers, botCount;
    std::optional<bool> autoBalance;
    std::optional<std::string> password; ///< only from the host; empty opens the room to everybody
};
ENG_RECORD(RoomConfigUpdate, roomName, engineMode, zombieSubMode, mapIndex, mapTitle, maxPlayers, botCount,
           autoBalance, password)

struct RoomChatLine {
    static constexpr const char *ToService = "room_chat", *ToClient = ToService;
    int slotId = 0;
    std::string sender = "Đồng Đội";
    int rankTier = 1;
    std::string text;
};
ENG_RECORD(RoomChatLine, text)
SET_BY_SERVICE(RoomChatLine, slotId, sender, rankTier)

// Start and end of a match

/// What is missing is left to the room.
struct RoomStage {
    std::optional<int> mapIndex;
    std::optional<std::string> mapTitle;
    std::optional<GameMode> engineMode;
};
ENG_RECORD(RoomStage, mapIndex, mapTitle, engineMode)

struct RoomStartMatch : RoomStage {
    static constexpr const char* ToService = "start_match";
};
struct RoomEnableBotFallback : RoomStage {
    static constexpr const char* ToService = "enable_bot_fallback";
};

struct RoomMatchStarted {
    static constexpr const char* ToClient = "match_started";
    std::optional<CloudRoomDto> meta;
    std::optional<std::vector<CloudRoomMemberDto>> members;
};
SET_BY_SERVICE(RoomMatchStarted, meta, members)

struct RoomMatchEnded {
    static constexpr const char* ToService = "match_ended";
    std::optional<int> matchNo; ///< the present match if missing
};
ENG_RECORD(RoomMatchEnded, matchNo)

struct RoomMatchResult {
    static constexpr const char* ToClient = "match_result";
    int winnerTeam = 0; ///< in free-for-all a slot
    std::string reason;
    int scoreBlue = 0, scoreRed = 0;
    std::optional<CloudRoomDto> meta;
    std::optional<std::vector<CloudRoomMemberDto>> members;
};
SET_BY_SERVICE(RoomMatchResult, winnerTeam, reason, scoreBlue, scoreRed, meta, members)

// The battle

/// What only the victim's own client knows whether he resists.
enum class HitToxin { Gas, Poison };

/// A hit on another member. One on himself says that he dies of a fall, with one of these as the weapon.
struct RoomCombatHit {
    static constexpr const char* ToService = "combat_hit";
    static constexpr const char *kFallOffMap = "fall", *kHardLanding = "fall_landing";
    int targetSlot = 0;
    int damage = 0;
    bool isCrit = false;
    bool isHeadshot = false;
    std::string weaponRes;
    std::optional<HitToxin> toxin;
    // Only in the hit of a bot, which the host reports.
    std::optional<bool> fromBot;
    std::optional<std::string> botName;
    std::optional<RoomTeam> botTeam;
};
ENG_RECORD(RoomCombatHit, fromBot, botName, botTeam, targetSlot, damage, isCrit, isHeadshot, weaponRes, toxin)

/// Slot 0 stands for the host's bots.
struct RoomCombatDamage {
    static constexpr const char* ToClient = "player_damaged";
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
    std::optional<HitToxin> toxin;
    int scoreBlue = 0;
    int scoreRed = 0;
};
SET_BY_SERVICE(RoomCombatDamage, attackerSlot, attackerName, targetSlot, targetName, damage, newHp, isCrit,
               isHeadshot, killed, weaponRes, toxin, scoreBlue, scoreRed)

struct RoomRespawn {
    static constexpr const char *ToService = "player_respawn", *ToClient = "player_respawned";
    int slotId = 0;
    RoomTeam team = RoomTeam::None;
    int hp = 0;
    int maxHp = 0;
    glm::vec3 pos{0};
    float yaw = 0;
};
ENG_RECORD(RoomRespawn, pos, yaw)
SET_BY_SERVICE(RoomRespawn, slotId, team, hp, maxHp)

/// A hit on an actor that the host simulates.
struct RoomNpcHit {
    static constexpr const char *ToService = "npc_hit", *ToClient = "npc_damaged";
    int attackerSlot = 0;
    std::string attackerName;
    int npcIndex = 0;
    int damage = 0;
    int partIdx = 0;
    bool isCrit = false;
    bool isHeadshot = false;
    std::string weaponRes;
};
ENG_RECORD(RoomNpcHit, npcIndex, damage, partIdx, isCrit, isHeadshot, weaponRes)
SET_BY_SERVICE(RoomNpcHit, attackerSlot, attackerName)

struct RoomNpcKill {
    static constexpr const char *ToService = "npc_killed", *ToClient = ToService;
    int npcIndex = 0;
    int killerSlot = 0;
    std::string killerName;
    RoomTeam killerTeam = RoomTeam::None;
    std::string victimName = "Bot";
    RoomTeam victimTeam = RoomTeam::None;
    bool isCrit = false;
    bool isHeadshot = false;
    std::string weaponRes;
    int scoreBlue = 0;
    int scoreRed = 0;
};
ENG_RECORD(RoomNpcKill, npcIndex, killerSlot, killerName, killerTeam, victimName, victimTeam, isCrit,
           isHeadshot, weaponRes)
SET_BY_SERVICE(RoomNpcKill, scoreBlue, scoreRed)

struct RoomKnockback {
    static constexpr const char *ToService = "skill_knockback", *ToClient = "player_knockback";
    int attackerSlot = 0;
    int targetSlot = 0;
    int skillId = 0;
    glm::vec3 dir{0};
    float force = 0;
    float lift = 0;
};
ENG_RECORD(RoomKnockback, targetSlot, skillId, dir, force, lift)
SET_BY_SERVICE(RoomKnockback, attackerSlot)

struct RoomAllyBuff {
    static constexpr const char *ToService = "skill_team_buff", *ToClient = "ally_skill_buff";
    int attackerSlot = 0;
    int skillId = 0;
    int value = 0;
    float duration = 0;
    int targetSlot = 0; ///< 0 or less means every member
};
ENG_RECORD(RoomAllyBuff, targetSlot, skillId, value, duration)
SET_BY_SERVICE(RoomAllyBuff, attackerSlot)

struct RoomSkillState {
    static constexpr const char* ToService = "skill_state_sync";
    std::optional<int> hp, maxHp;
    int shieldHp = 0;
    float shieldDurSec = 0;
};
ENG_RECORD(RoomSkillState, hp, maxHp, shieldHp, shieldDurSec)

/// An action effect that the other members replay. `net/room_actions.h` has a record for each kind.
struct RoomActionVfx {
    static constexpr const char *ToService = "action_vfx", *ToClient = ToService;
    int slotId = 0;
    std::string kind;
    int skillId = 0;
    int wpnSlot = 0;
    std::optional<std::string> extra;
    std::optional<glm::vec3> pos;
    std::optional<glm::vec3> dir;
    // Only of what flies.
    std::optional<int> explosion;
    std::optional<float> gravity, radius;
    std::optional<bool> poisons;
};
ENG_RECORD(RoomActionVfx, kind, skillId, wpnSlot, extra, pos, dir, explosion, gravity, radius, poisons)
SET_BY_SERVICE(RoomActionVfx, slotId)

/// The service passes it on with the room's scores.
struct RoomObjectiveSync {
    static constexpr const char *ToService = "objective_sync", *ToClient = ToService;
    int scoreBlue = 0;
    int scoreRed = 0;
    int bossStage = 0;
    std::optional<float> bossHpRatio;
    std::string objectiveJson;
    std::string eventTag;
};
ENG_RECORD(RoomObjectiveSync, scoreBlue, scoreRed, bossStage, bossHpRatio, objectiveJson, eventTag)

using RoomMessages =
    MessageList<RoomJoined, RoomStateUpdate, RoomMemberLeft, RoomClosed, RoomLeave, RoomSetReady,
                RoomSwapTeam, RoomAppearance, RoomConfigUpdate, RoomChatLine, RoomStartMatch,
                RoomEnableBotFallback, RoomMatchStarted, RoomMatchEnded, RoomMatchResult, RoomCombatHit,
                RoomCombatDamage, RoomRespawn, RoomNpcHit, RoomNpcKill, RoomKnockback, RoomAllyBuff,
                RoomSkillState, RoomActionVfx, RoomObjectiveSync, SystemToast, SocketPong>;

} // namespace lumivex
