/*
 * Holds the plain data records in which the cloud service's messages reach the lobby: server
 * settings, ping replies, chat lines, park channels, room invites and the replies to creating a
 * room. The structs have no methods and check nothing, so a reader has to judge the values itself.
 * The defaults matter, because they are what a screen sees in a record that nothing has filled
 * yet. Where an ENG_RECORD line follows a struct, it lists the struct's fields, and a field added
 * to one has to be added to the other.
 */
#pragma once

#include "content/game_mode.h"
#include "engine/record.h"
#include "net/room_records.h"

#include <string>

/// Records of the cloud service that the screens read. Field names are the JSON keys.
namespace lumivex {

struct CloudServerConfigDto {
    bool maintenanceMode = false;
    std::string maintenanceMessage;
    std::string announcementBanner;
    // The factors start at 1, the neutral value, so a record left at its defaults scales nothing.
    float goldMultiplier = 1;
    float expMultiplier = 1;
    float enhanceRateMultiplier = 1;
    float chestRareRateMultiplier = 1;
    int shopDiscountPercent = 0;
    bool autoBotFillEnabled = true;
    int defaultRoomBotCount = 6;
    bool christmasTheme = true;
};
// Renaming a field also renames its JSON key, so a new name has to match what the service sends.
ENG_RECORD(CloudServerConfigDto, maintenanceMode, maintenanceMessage, announcementBanner, goldMultiplier,
           expMultiplier, enhanceRateMultiplier, chestRareRateMultiplier, shopDiscountPercent,
           autoBotFillEnabled, defaultRoomBotCount, christmasTheme)

struct CloudPingResponseDto {
    // False until a reply says otherwise, so an unfilled record reads as a failed ping.
    bool ok = false;
    std::string serverName;
    bool maintenanceMode = false;
    std::string maintenanceMessage;
    std::string announcementBanner;
    // Starts at 0, unlike the 1 in CloudServerConfigDto: multiplying by it before a reply has set
    // it gives 0.
    float goldMultiplier = 0;
    float expMultiplier = 0;
    int shopDiscountPercent = 0;
    bool christmasTheme = true;
    int onlineUsers = 0;
};
ENG_RECORD(CloudPingResponseDto, ok, serverName, maintenanceMode, maintenanceMessage, announcementBanner,
           goldMultiplier, expMultiplier, shopDiscountPercent, christmasTheme, onlineUsers)

/// One line of the world chat.
struct CloudChatDto {
    int id = 0;
    int channel = 0;
    bool isMegaphone = false;
    std::string sender;   ///< the character's name
    std::string username; ///< the account's name
    int rankTier = 0;
    int vipLevel = 0;
    std::string text;
    std::string createdAt;
};
ENG_RECORD(CloudChatDto, id, channel, isMegaphone, sender, username, rankTier, vipLevel, text, createdAt)

struct CloudParkChannelDto {
    int parkId = 0;
    std::string roomId;
    std::string name;
    int currentPlayers = 0;
    int maxPlayers = 0;
};
ENG_RECORD(CloudParkChannelDto, parkId, roomId, name, currentPlayers, maxPlayers)

/// The service names the inviter itself: `fromUsername` and `fromName` are set only when received.
struct CloudRoomInviteDto {
    std::string fromUsername;
    std::string fromName;
    std::string roomId;
    int roomNo = 0;
    std::string roomName;
    std::string category;
    // The default is a real mode, so an invite that was never given a mode looks the same as one
    // to a team battle.
    GameMode engineMode = GameMode::TeamBattle;
    int mapIndex = 0;
    std::string mapTitle;
};

/// The reply to creating a room and to matchmaking.
struct CloudRoomCreateResponseDto {
    bool ok = false;
    std::string error;
    std::string roomId;
    int roomNo = 0;
    std::string roomName;
    int mapIndex = 0;
    std::string mapTitle;
    GameMode engineMode = GameMode::TeamBattle;
    int zombieSubMode = 0;
    int curPlayers = 0;
    int maxPlayers = 0;
    int botCount = 0;
    bool botFallback = false;
    // Unknown keeps a reply without a status apart from a room that is really in one of the other
    // states.
    RoomStatus status = RoomStatus::Unknown;
    float countdownRemainingSec = 0;
    float matchRemainingSec = 0;
    int scoreBlue = 0;
    int scoreRed = 0;
    bool joinedExisting = false;
};
ENG_RECORD(CloudRoomCreateResponseDto, ok, error, roomId, roomNo, roomName, mapIndex, mapTitle, engineMode,
           zombieSubMode, curPlayers, maxPlayers, botCount, botFallback, status, countdownRemainingSec,
           matchRemainingSec, scoreBlue, scoreRed, joinedExisting)

} // namespace lumivex
