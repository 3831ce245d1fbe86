#pragma once

#include "content/game_mode.h"
#include "content/occupation.h"
#include "content/teams.h"
#include "engine/record.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

/// The records of a live room as the cloud service sends them. Field names are the JSON keys.
namespace lumivex {

inline constexpr int kMinRoomSize = 2;
inline constexpr int kMaxRoomSize = 16;

enum class RoomStatus { Unknown, Waiting, Countdown, Playing };
constexpr std::array<std::string_view, 4> enumNames(RoomStatus) {
    return {"", "waiting", "countdown", "playing"};
}
constexpr bool IsInMatch(RoomStatus status) {
    return status == RoomStatus::Countdown || status == RoomStatus::Playing;
}

struct CloudRoomDto {
    std::string roomId;
    int roomNo = 0;
    std::string roomName;
    std::string hostUsername;
    std::string hostName;
    std::string category;
    GameMode engineMode = GameMode::TeamBattle;
    int zombieSubMode = 0;
    int mapIndex = 0;
    std::string mapTitle;
    int maxPlayers = 0;
    int curPlayers = 0;
    int botCount = 0;
    bool botFallback = false; ///< bots fill the free slots
    bool autoBalance = false;
    bool hasPassword = false;
    RoomStatus status = RoomStatus::Unknown;
    int scoreBlue = 0;
    int scoreRed = 0;
    int bossStage = 1;
    float bossHpRatio = 1;
    float assembleRemainingSec = 0;
    float countdownRemainingSec = 0;
    float matchRemainingSec = 600;
    float matchDurationSec = 600;
    std::string objectiveJson;
    std::int64_t serverNowMs = 0;
    /// Of the match that the room plays or will play next. It grows when a match ends.
    int matchNo = 0;
};
ENG_RECORD(CloudRoomDto, roomId, roomNo, roomName, hostUsername, hostName, category, engineMode,
           zombieSubMode, mapIndex, mapTitle, maxPlayers, curPlayers, botCount, botFallback, autoBalance,
           hasPassword, status, scoreBlue, scoreRed, bossStage, bossHpRatio, assembleRemainingSec,
           countdownRemainingSec, matchRemainingSec, matchDurationSec, objectiveJson, serverNowMs, matchNo)

/// One match of one room. Only this tells whether a record still belongs to a match.
struct RoomMatch {
    std::string roomId;
    int matchNo = 0;

    static RoomMatch Of(const CloudRoomDto& record) { return {record.roomId, record.matchNo}; }
    bool operator==(const RoomMatch&) const = default;
    /// Whether the room has ended this match. It may already play the next one.
    bool IsOverIn(const CloudRoomDto& record) const {
        return record.roomId == roomId && record.matchNo > matchNo;
    }
    /// Whether the record shows how this match has ended. It does until the room begins the next one.
    bool HasResultIn(const CloudRoomDto& record) const {
        return record.status == RoomStatus::Waiting && record.roomId == roomId &&
               record.matchNo == matchNo + 1;
    }
};

/// Other players choose most of these values: check them before they become indices.
struct CloudRoomMemberDto {
    int slotId = 0;
    int accountId = 0;
    std::string username;
    std::string charName;
    Occupation occ = Occupation::Guardian;
    int gender = 0;
    int formIdx = 0;
    int rankTier = 0;
    int cardSid = 0;
    std::string weapon0, weapon1, weapon2;
    int refit0 = 0, refit1 = 0, refit2 = 0;
    std::string wingId;
    std::string petId;
    std::string avatarJson; ///< the member's effective avatar card
    RoomTeam team = RoomTeam::None;
    bool ready = false;
    int kills = 0;
    int deaths = 0;
    int hp = 0;
    int maxHp = 0;
};
ENG_RECORD(CloudRoomMemberDto, slotId, accountId, username, charName, occ, gender, formIdx, rankTier, cardSid,
           weapon0, weapon1, weapon2, refit0, refit1, refit2, wingId, petId, avatarJson, team, ready, kills,
           deaths, hp, maxHp)

} // namespace lumivex
