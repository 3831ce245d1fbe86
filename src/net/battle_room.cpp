/*
 * Brings outgoing room messages into range before they leave. Each function corrects the fields of
 * its message, then hands it to `Send`, which turns it into JSON for `SendRoomText`. Reports about
 * bots and NPC kills stop silently unless this client is the host, so that one client speaks for
 * those actors.
 */
#include "net/battle_room.h"

#include "content/teams.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

constexpr int kMinSyncedMaxHp = 1500;

} // namespace

void BattleRoom::SendRoomPlayerRespawn(const glm::vec3& pos, float yaw) {
    Send(RoomRespawn{.pos = pos, .yaw = yaw});
}

void BattleRoom::SendRoomBotCombatHit(RoomCombatHit hit, std::string_view botName, RoomTeam botTeam) {
    if (!IsLocalPlayerAuthoritativeRoomHost()) return;
    hit.fromBot = true;
    hit.botName = botName;
    hit.botTeam = KnownRoomTeam(botTeam);
    Send(hit);
}

void BattleRoom::SendRoomNpcKilled(RoomNpcKill kill) {
    if (!IsLocalPlayerAuthoritativeRoomHost()) return;
    kill.killerSlot = std::max(kill.killerSlot, 0);
    kill.killerTeam = KnownRoomTeam(kill.killerTeam);
    kill.victimTeam = KnownRoomTeam(kill.victimTeam);
    Send(kill);
}

// A target of 0 or less is dropped, not raised to 1, which would push the player in slot 1
// instead.
void BattleRoom::SendRoomSkillKnockback(const RoomKnockback& knockback) {
    if (knockback.targetSlot > 0) Send(knockback);
}

void BattleRoom::SendRoomSkillStateSync(int hp, int maxHp, int shieldHp, float shieldDurSec) {
    // A sync never reports a dead player: hp 0 with maxHp 1200 goes out as 1 and 1500.
    Send(RoomSkillState{.hp = std::max(hp, 1),
                        .maxHp = std::max(maxHp, kMinSyncedMaxHp),
                        .shieldHp = std::max(shieldHp, 0),
                        .shieldDurSec = std::max(0.0f, shieldDurSec)});
}

void BattleRoom::SendRoomAllySkillBuff(int targetSlot, int skillId, int value, float duration) {
    if (targetSlot <= 0) return;
    Send(RoomAllyBuff{.skillId = skillId,
                      .value = std::max(value, 0),
                      .duration = std::max(0.0f, duration),
                      .targetSlot = targetSlot});
}

void BattleRoom::SendRoomWorldActionVfx(RoomActionVfx action) {
    // Missing optionals are filled here, so the message leaves with all three set.
    action.extra = std::move(action.extra).value_or("");
    action.pos = action.pos.value_or(eng::kZero);
    action.dir = action.dir.value_or(eng::kZero);
    Send(action);
}

void BattleRoom::SendRoomObjectiveSync(RoomObjectiveSync objective) {
    objective.scoreBlue = std::max(objective.scoreBlue, 0);
    objective.scoreRed = std::max(objective.scoreRed, 0);
    objective.bossStage = std::max(objective.bossStage, 1);
    // A missing ratio is sent as 0, and 1.2 becomes 1.
    objective.bossHpRatio = std::clamp(objective.bossHpRatio.value_or(0), 0.0f, 1.0f);
    Send(objective);
}

} // namespace lumivex
