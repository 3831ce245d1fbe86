#include "content/teams.h"
#include "engine/text.h"
#include "net/cloud/json_message.h"
#include "net/cloud/live_room.h"
#include "net/cloud/local_loadout.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr int kMaxBots = 15;
constexpr int kMinSyncedMaxHp = 1500;
constexpr int kPositionDecimals = 2;
constexpr int kDirectionDecimals = 3;

int RoomTeamOf(int serverTeam) { return serverTeam < kRoomTeamRed ? kRoomTeamBlue : kRoomTeamRed; }

JsonMessage StartMessage(std::string_view type, int mapIndex, std::string_view mapTitle, int engineMode) {
    JsonMessage message(type);
    if (mapIndex >= 0) {
        message.Int("mapIndex", mapIndex);
        if (!mapTitle.empty()) message.Text("mapTitle", mapTitle);
    }
    if (engineMode >= 0) message.Int("engineMode", engineMode);
    return message;
}

JsonMessage& AddHit(JsonMessage& message, const RoomCombatHit& hit) {
    return message.Int("targetSlot", hit.targetSlotId)
        .Int("damage", hit.damage)
        .Flag("isCrit", hit.isCrit)
        .Flag("isHeadshot", hit.isHeadshot)
        .Text("weaponRes", hit.weaponRes);
}

JsonMessage ActionMessage(std::string_view kind, int skillId, int wpnSlot) {
    return JsonMessage("action_vfx").Text("kind", kind).Int("skillId", skillId).Int("wpnSlot", wpnSlot);
}

} // namespace

eng::Task<> LiveRoom::Send(const JsonMessage& message) { return SendRoomJsonAsync(message.Json()); }

eng::Task<> LiveRoom::SendRoomSetReadyAsync(bool ready) {
    return Send(JsonMessage("set_ready").Flag("ready", ready));
}

eng::Task<> LiveRoom::SendRoomSwapTeamAsync() { return Send(JsonMessage("swap_team")); }

eng::Task<> LiveRoom::SendRoomChatAsync(std::string_view text) {
    if (eng::blank(text)) co_return;
    const std::string json = JsonMessage("room_chat").Text("text", eng::trim(text)).Json();
    co_await SendRoomJsonAsync(json);
}

eng::Task<> LiveRoom::SendRoomConfigUpdateAsync(const RoomConfigUpdate& config) {
    return Send(JsonMessage("room_config")
                    .Text("roomName", config.roomName)
                    .Int("engineMode", config.engineMode)
                    .Int("mapIndex", config.mapIndex)
                    .Text("mapTitle", config.mapTitle)
                    .Int("maxPlayers", std::clamp(config.maxPlayers, kMinRoomSize, kMaxRoomSize))
                    .Int("botCount", std::clamp(config.botCount, 0, kMaxBots))
                    .Flag("autoBalance", config.autoBalance));
}

eng::Task<> LiveRoom::SendRoomUpdateBotCountAsync(int botCount) {
    return Send(JsonMessage("room_config").Int("botCount", std::clamp(botCount, 0, kMaxBots)));
}

eng::Task<> LiveRoom::SendRoomStartMatchAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                              int resolvedEngineMode) {
    return Send(StartMessage("start_match", resolvedMapIndex, resolvedMapTitle, resolvedEngineMode));
}

eng::Task<> LiveRoom::SendRoomEnableBotFallbackAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                                     int resolvedEngineMode) {
    return Send(StartMessage("enable_bot_fallback", resolvedMapIndex, resolvedMapTitle, resolvedEngineMode));
}

eng::Task<> LiveRoom::SendRoomMatchEndedAsync() { return Send(JsonMessage("match_ended")); }

eng::Task<> LiveRoom::SendRoomSyncAppearanceAsync() {
    if (!IsRoomWsConnected()) co_return;
    const LocalLoadout loadout = GatherLocalLoadout(Username());
    const std::string json = JsonMessage("sync_appearance")
                                 .Text("charName", loadout.charName)
                                 .Int("occ", loadout.occ)
                                 .Int("gender", loadout.gender)
                                 .Int("formIdx", loadout.formIdx)
                                 .Int("rankTier", loadout.rankTier)
                                 .Int("cardSid", loadout.cardSid)
                                 .Int("maxHp", loadout.maxHp)
                                 .Text("weapon0", loadout.weapons[0])
                                 .Text("weapon1", loadout.weapons[1])
                                 .Text("weapon2", loadout.weapons[2])
                                 .Int("refit0", loadout.refits[0])
                                 .Int("refit1", loadout.refits[1])
                                 .Int("refit2", loadout.refits[2])
                                 .Text("wingId", loadout.wingId)
                                 .Text("petId", loadout.petId)
                                 .Text("avatarJson", BuildAvatarJson(loadout))
                                 .Json();
    co_await SendRoomJsonAsync(json);
}

void LiveRoom::SendRoomPlayerRespawn(const glm::vec3& pos, float yaw) {
    Send(JsonMessage("player_respawn").Vector("pos", pos, kPositionDecimals).Fixed("yaw", yaw, 1));
}

void LiveRoom::SendRoomCombatHit(const RoomCombatHit& hit) {
    JsonMessage message("combat_hit");
    Send(AddHit(message, hit));
}

void LiveRoom::SendRoomBotCombatHit(const RoomCombatHit& hit, std::string_view botName, int botServerTeam) {
    if (!IsLocalPlayerAuthoritativeRoomHost()) return;
    JsonMessage message("combat_hit");
    message.Flag("fromBot", true).Text("botName", botName).Int("botTeam", RoomTeamOf(botServerTeam));
    Send(AddHit(message, hit));
}

void LiveRoom::SendRoomNpcHit(const RoomNpcHit& hit) {
    Send(JsonMessage("npc_hit")
             .Int("npcIndex", hit.npcIndex)
             .Int("damage", hit.damage)
             .Int("partIdx", hit.partIdx)
             .Flag("isCrit", hit.isCrit)
             .Flag("isHeadshot", hit.isHeadshot)
             .Text("weaponRes", hit.weaponRes));
}

void LiveRoom::SendRoomNpcKilled(const RoomNpcKill& kill) {
    if (!IsLocalPlayerAuthoritativeRoomHost()) return;
    Send(JsonMessage("npc_killed")
             .Int("npcIndex", kill.npcIndex)
             .Int("killerSlot", std::max(kill.killerSlot, 0))
             .Text("killerName", kill.killerName)
             .Int("killerTeam", RoomTeamOf(kill.killerServerTeam))
             .Text("victimName", kill.victimName)
             .Int("victimTeam", RoomTeamOf(kill.victimServerTeam))
             .Flag("isCrit", kill.isCrit)
             .Flag("isHeadshot", kill.isHeadshot)
             .Text("weaponRes", kill.weaponRes));
}

void LiveRoom::SendRoomSkillKnockback(const RoomKnockback& knockback) {
    if (knockback.targetSlot <= 0) return;
    Send(JsonMessage("skill_knockback")
             .Int("targetSlot", knockback.targetSlot)
             .Int("skillId", knockback.skillId)
             .Vector("dir", knockback.dir, kDirectionDecimals)
             .Fixed("force", knockback.force, 2)
             .Fixed("lift", knockback.lift, 2));
}

void LiveRoom::SendRoomSkillStateSync(int hp, int maxHp, int shieldHp, float shieldDurSec) {
    Send(JsonMessage("skill_state_sync")
             .Int("hp", std::max(hp, 1))
             .Int("maxHp", std::max(maxHp, kMinSyncedMaxHp))
             .Int("shieldHp", std::max(shieldHp, 0))
             .Fixed("shieldDurSec", std::max(0.0f, shieldDurSec), 1));
}

void LiveRoom::SendRoomAllySkillBuff(int targetSlotId, int skillId, int value, float duration) {
    if (targetSlotId <= 0) return;
    Send(JsonMessage("skill_team_buff")
             .Int("targetSlot", targetSlotId)
             .Int("skillId", skillId)
             .Int("value", std::max(value, 0))
             .Fixed("duration", std::max(0.0f, duration), 2));
}

void LiveRoom::SendRoomActionVfx(std::string_view kind, int skillId, int wpnSlot) {
    Send(ActionMessage(kind, skillId, wpnSlot));
}

void LiveRoom::SendRoomWorldActionVfx(const RoomActionVfx& action) {
    Send(ActionMessage(action.kind, action.skillId, action.wpnSlot)
             .Text("extra", action.extra)
             .Vector("pos", action.pos, kPositionDecimals)
             .Vector("dir", action.dir, kDirectionDecimals));
}

void LiveRoom::SendRoomObjectiveSync(const RoomObjectiveSync& objective) {
    Send(JsonMessage("objective_sync")
             .Int("scoreBlue", std::max(objective.scoreBlue, 0))
             .Int("scoreRed", std::max(objective.scoreRed, 0))
             .Int("bossStage", std::max(objective.bossStage, 1))
             .Fixed("bossHpRatio", std::clamp(objective.bossHpRatio, 0.0f, 1.0f), 3)
             .Text("objectiveJson", objective.objectiveJson)
             .Text("eventTag", objective.eventTag));
}

} // namespace lumivex
