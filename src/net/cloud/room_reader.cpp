#include "net/cloud/room_reader.h"

#include "net/cloud/cloud_state.h"
#include "net/cloud/live_room.h"
#include "net/cloud/local_loadout.h"
#include "net/cloud/round_trip_meter.h"
#include "net/cloud/ws_envelope.h"

#include <algorithm>
#include <string>

namespace lumivex {
namespace {

constexpr int kDefaultKnockbackSkill = 3;
constexpr float kMinKnockbackForce = 0.1f;
constexpr float kDefaultKnockbackForce = 15;
constexpr float kDefaultKnockbackLift = 2.5f;

glm::vec3 PositionOf(const WsEnvelopeHeader& message) { return {message.posX, message.posY, message.posZ}; }
glm::vec3 DirectionOf(const WsEnvelopeHeader& message) { return {message.dirX, message.dirY, message.dirZ}; }

RoomCombatDamage CombatDamageOf(const WsEnvelopeHeader& message) {
    return {.attackerSlot = message.attackerSlot,
            .attackerName = message.attackerName,
            .targetSlot = message.targetSlot,
            .targetName = message.targetName,
            .damage = message.damage,
            .newHp = message.newHp,
            .isCrit = message.isCrit,
            .isHeadshot = message.isHeadshot,
            .killed = message.killed,
            .weaponRes = message.weaponRes,
            .scoreBlue = message.scoreBlue,
            .scoreRed = message.scoreRed};
}

RoomRespawn RespawnOf(const WsEnvelopeHeader& message) {
    return {.slotId = message.slotId,
            .serverTeam = message.team,
            .hp = message.hp,
            .maxHp = message.maxHp,
            .pos = PositionOf(message),
            .yaw = message.yaw};
}

RoomNpcHit NpcHitOf(const WsEnvelopeHeader& message) {
    return {.attackerSlot = message.attackerSlot,
            .attackerName = message.attackerName,
            .npcIndex = message.npcIndex,
            .damage = message.damage,
            .partIdx = message.partIdx,
            .isCrit = message.isCrit,
            .isHeadshot = message.isHeadshot,
            .weaponRes = message.weaponRes};
}

RoomNpcKill NpcKillOf(const WsEnvelopeHeader& message) {
    return {.npcIndex = message.npcIndex,
            .killerSlot = message.killerSlot,
            .killerName = message.killerName,
            .killerServerTeam = message.killerTeam,
            .victimName = message.victimName.value_or("Bot"),
            .victimServerTeam = message.victimTeam,
            .isCrit = message.isCrit,
            .isHeadshot = message.isHeadshot,
            .weaponRes = message.weaponRes,
            .scoreBlue = message.scoreBlue,
            .scoreRed = message.scoreRed};
}

RoomKnockback KnockbackOf(const WsEnvelopeHeader& message) {
    return {.attackerSlot = message.attackerSlot,
            .targetSlot = message.targetSlot,
            .skillId = message.skillId > 0 ? message.skillId : kDefaultKnockbackSkill,
            .dir = DirectionOf(message),
            .force = message.force > kMinKnockbackForce ? message.force : kDefaultKnockbackForce,
            .lift = message.lift >= 0 ? message.lift : kDefaultKnockbackLift};
}

RoomActionVfx ActionOf(const WsEnvelopeHeader& message) {
    return {.slotId = message.slotId,
            .kind = message.kind,
            .skillId = message.skillId,
            .wpnSlot = message.wpnSlot,
            .extra = message.extra,
            .pos = PositionOf(message),
            .dir = DirectionOf(message)};
}

} // namespace

void RoomReader::HandleRoomWsJsonOnMainThread(std::string_view rawJson) {
    const WsEnvelopeHeader message = ReadWsEnvelope(rawJson);
    if (!HandleBattleMessage(message)) HandleRoomMessage(message);
}

bool RoomReader::HandleBattleMessage(const WsEnvelopeHeader& message) {
    const std::string& type = message.type;
    if (type == "player_damaged") {
        _room.OnRemoteCombatDamage.raise(CombatDamageOf(message));
    } else if (type == "player_respawned") {
        _room.OnRemotePlayerRespawned.raise(RespawnOf(message));
    } else if (type == "npc_damaged") {
        _room.OnRemoteNpcDamaged.raise(NpcHitOf(message));
    } else if (type == "npc_killed") {
        MergeScores(message);
        _room.OnRemoteNpcKilled.raise(NpcKillOf(message));
    } else if (type == "player_knockback") {
        _room.OnRemotePlayerKnockback.raise(KnockbackOf(message));
    } else if (type == "ally_skill_buff") {
        if (message.targetSlot <= 0 || message.targetSlot == _room.LocalRoomSlotId())
            _room.OnRemoteAllySkillBuff.raise(
                {message.attackerSlot, message.skillId, message.value, message.duration});
    } else if (type == "objective_sync") {
        OnObjectiveSync(message);
    } else if (type == "action_vfx") {
        const RoomActionVfx action = ActionOf(message);
        _room.OnRemotePlayerActionVfx.raise(action);
        _room.OnRemotePlayerWorldActionVfx.raise(action);
    } else {
        return false;
    }
    return true;
}

void RoomReader::HandleRoomMessage(const WsEnvelopeHeader& message) {
    const std::string& type = message.type;
    if (type == "room_joined") {
        OnRoomJoined(message);
    } else if (type == "room_state") {
        TakeMetaAndRoster(message);
        TakeLocalTeam(message);
        _room.OnRoomRosterUpdated.raise();
    } else if (type == "member_left") {
        TakeMetaAndRoster(message);
        _room.OnRoomMemberLeft.raise(message.slotId, message.username, message.charName);
        _room.OnRoomRosterUpdated.raise();
    } else if (type == "match_started") {
        TakeMetaAndRoster(message);
        TakeLocalTeam(message);
        _room.OnRoomMatchStarted.raise(message.meta ? &*message.meta : nullptr);
    } else if (type == "match_result") {
        TakeMetaAndRoster(message);
        _room.OnRoomMatchResult.raise(
            {message.winnerTeam, message.reason, message.scoreBlue, message.scoreRed});
    } else if (type == "room_closed") {
        OnRoomClosed(message);
    } else if (type == "system_toast") {
        if (!message.text.empty()) _events.ToastRequested.raise(message.text);
    } else if (type == "room_chat") {
        _room.OnRoomChatReceived.raise({message.slotId, message.sender.value_or("Đồng Đội"),
                                        std::max(message.rankTier, 1), message.text});
    } else if (type == "pong") {
        _meter.TryMeasureMainThreadFallbackPongRtt(message.seq, message.clientTs);
    }
}

void RoomReader::TakeMetaAndRoster(const WsEnvelopeHeader& message) {
    if (message.meta) _room.Copy.ActiveRoomMeta = message.meta;
    if (message.members) _room.Copy.ActiveRoomMembers = *message.members;
}

void RoomReader::TakeLocalTeam(const WsEnvelopeHeader& message) {
    if (!message.members) return;
    for (const CloudRoomMemberDto& member : *message.members) {
        if (member.slotId == _room.Copy.LocalRoomSlotId) _room.Copy.LocalRoomTeam = member.team;
    }
}

void RoomReader::MergeScores(const WsEnvelopeHeader& message) {
    std::optional<CloudRoomDto>& meta = _room.Copy.ActiveRoomMeta;
    if (!meta) return;
    meta->scoreBlue = std::max(meta->scoreBlue, message.scoreBlue);
    meta->scoreRed = std::max(meta->scoreRed, message.scoreRed);
}

void RoomReader::OnRoomJoined(const WsEnvelopeHeader& message) {
    _room.Copy.LocalRoomSlotId = std::max(message.yourSlotId, 1);
    _room.Copy.LocalRoomTeam = std::max(message.yourTeam, 1);
    TakeMetaAndRoster(message);
    _room.SendBinaryWsPing();
    _room.SendRoomSyncAppearanceAsync();
    _room.OnRoomRosterUpdated.raise();
}

void RoomReader::OnRoomClosed(const WsEnvelopeHeader& message) {
    _room.DisconnectRoomWebSocket(true);
    if (IsBattleRunning()) _events.LobbyScreenRequested.raise();
    _events.ToastRequested.raise(message.reason.empty() ? "Phòng đấu đã đóng." : message.reason);
}

void RoomReader::OnObjectiveSync(const WsEnvelopeHeader& message) {
    MergeScores(message);
    if (std::optional<CloudRoomDto>& meta = _room.Copy.ActiveRoomMeta) {
        if (message.bossStage > 0) meta->bossStage = message.bossStage;
        if (message.bossHpRatio >= 0) meta->bossHpRatio = message.bossHpRatio;
        if (!message.objectiveJson.empty()) meta->objectiveJson = message.objectiveJson;
    }
    const RoomObjectiveSync objective{.scoreBlue = message.scoreBlue,
                                      .scoreRed = message.scoreRed,
                                      .bossStage = message.bossStage,
                                      .bossHpRatio = message.bossHpRatio,
                                      .objectiveJson = message.objectiveJson,
                                      .eventTag = message.eventTag};
    _room.OnRemoteObjectiveSync.raise(objective);
    _room.OnRemoteObjectiveFullSync.raise(objective);
}

} // namespace lumivex
