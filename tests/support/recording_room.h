#pragma once

#include "net/battle_room.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace lumivex {

/// A room without a socket. A test sets the answers, raises the events and reads what the battle sent.
class RecordingRoom : public BattleRoom {
public:
    struct Respawn {
        glm::vec3 pos;
        float yaw;
    };
    struct BotHit {
        RoomCombatHit hit;
        std::string botName;
        int botServerTeam;
    };
    struct SkillState {
        int hp, maxHp, shieldHp;
        float shieldDurSec;
    };
    struct AllyBuff {
        int targetSlotId, skillId, value;
        float duration;
    };

    bool connected = true;
    bool host = true;
    std::optional<CloudRoomDto> meta;
    std::vector<CloudRoomMemberDto> members;
    int slotId = 1;
    int team = 1;
    std::string username = "local";
    int pingMs = 24;

    std::vector<PlayerStateFrame> states;
    std::vector<std::vector<std::uint8_t>> snapshots;
    int appearanceSyncs = 0;
    std::vector<Respawn> respawns;
    std::vector<RoomCombatHit> combatHits;
    std::vector<BotHit> botHits;
    std::vector<RoomNpcHit> npcHits;
    std::vector<RoomNpcKill> npcKills;
    std::vector<RoomKnockback> knockbacks;
    std::vector<SkillState> skillStates;
    std::vector<AllyBuff> allyBuffs;
    std::vector<RoomActionVfx> actions; ///< both kinds of action effect
    std::vector<RoomObjectiveSync> objectives;

    bool IsRoomWsConnected() const override { return connected; }
    bool IsLocalPlayerAuthoritativeRoomHost() const override { return !connected || host; }
    const CloudRoomDto* ActiveRoomMeta() const override { return meta ? &*meta : nullptr; }
    const std::vector<CloudRoomMemberDto>& ActiveRoomMembers() const override { return members; }
    int LocalRoomSlotId() const override { return slotId; }
    int LocalRoomTeam() const override { return team; }
    const std::string& Username() const override { return username; }
    int LastPingMs() const override { return pingMs; }

    void SendBinaryBattleState(const PlayerStateFrame& state) override { Record(states, state); }
    void SendBinaryNpcSnapshot(std::span<const std::uint8_t> packet) override {
        Record(snapshots, std::vector<std::uint8_t>(packet.begin(), packet.end()));
    }
    void SendRoomSyncAppearance() override { appearanceSyncs += connected ? 1 : 0; }
    void SendRoomPlayerRespawn(const glm::vec3& pos, float yaw) override {
        Record(respawns, Respawn{pos, yaw});
    }
    void SendRoomCombatHit(const RoomCombatHit& hit) override { Record(combatHits, hit); }
    void SendRoomBotCombatHit(const RoomCombatHit& hit, std::string_view botName,
                              int botServerTeam) override {
        if (host) Record(botHits, BotHit{hit, std::string(botName), botServerTeam});
    }
    void SendRoomNpcHit(const RoomNpcHit& hit) override { Record(npcHits, hit); }
    void SendRoomNpcKilled(const RoomNpcKill& kill) override {
        if (host) Record(npcKills, kill);
    }
    void SendRoomSkillKnockback(const RoomKnockback& knockback) override {
        if (knockback.targetSlot > 0) Record(knockbacks, knockback);
    }
    void SendRoomSkillStateSync(int hp, int maxHp, int shieldHp, float shieldDurSec) override {
        Record(skillStates, SkillState{hp, maxHp, shieldHp, shieldDurSec});
    }
    void SendRoomAllySkillBuff(int targetSlotId, int skillId, int value, float duration) override {
        if (targetSlotId > 0) Record(allyBuffs, AllyBuff{targetSlotId, skillId, value, duration});
    }
    void SendRoomActionVfx(std::string_view kind, int skillId, int wpnSlot) override {
        Record(actions, RoomActionVfx{.kind = std::string(kind), .skillId = skillId, .wpnSlot = wpnSlot});
    }
    void SendRoomWorldActionVfx(const RoomActionVfx& action) override { Record(actions, action); }
    void SendRoomObjectiveSync(const RoomObjectiveSync& objective) override { Record(objectives, objective); }

private:
    template <class T> void Record(std::vector<T>& list, const T& value) const {
        if (connected) list.push_back(value);
    }
};

} // namespace lumivex
