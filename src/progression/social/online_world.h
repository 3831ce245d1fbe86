#pragma once

#include "content/occupation.h"
#include "engine/record.h"

/// Data about other players. The cloud client fills it; friends and the leaderboard are derived from it.
namespace lumivex {

struct CloudWeaponSummaryDto {
    std::string res; ///< weapon resource
    std::string name;
    int refit = 0;
    int grade = 0;

    bool operator==(const CloudWeaponSummaryDto&) const = default;
};
ENG_RECORD(CloudWeaponSummaryDto, res, name, refit, grade)

struct CloudLeaderboardEntryDto {
    int rank = 0;
    std::string username;   ///< of the account
    std::string playerName; ///< of the character
    Occupation occupation = Occupation::Guardian;
    int gender = 0, formIdx = 0, cardIdx = 0;
    std::string guildName;
    int rankTier = 0, vipLevel = 0;
    int battleForce = 0, honorPoints = 0, expeditionScore = 0, guildContrib = 0;
    std::vector<CloudWeaponSummaryDto> weapons;

    bool operator==(const CloudLeaderboardEntryDto&) const = default;
};
ENG_RECORD(CloudLeaderboardEntryDto, rank, username, playerName, occupation, gender, formIdx, cardIdx,
           guildName, rankTier, vipLevel, battleForce, honorPoints, expeditionScore, guildContrib, weapons)

struct CloudOnlinePlayerBriefDto {
    std::string username;
    std::string charName;
    Occupation occ = Occupation::Guardian;
    int rankTier = 0;
    std::string screen; ///< "Lobby" or "Battle"
    std::string roomId; ///< empty in the lobby
};
ENG_RECORD(CloudOnlinePlayerBriefDto, username, charName, occ, rankTier, screen, roomId)

struct OnlineWorld {
    std::string Username; ///< of the signed-in account; empty without one
    std::vector<CloudOnlinePlayerBriefDto> OnlineLobbyPlayers;
    std::vector<CloudLeaderboardEntryDto> CachedLeaderboard;
};

} // namespace lumivex
