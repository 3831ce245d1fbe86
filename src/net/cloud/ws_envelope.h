#pragma once

#include "net/lobby_records.h"
#include "net/room_records.h"
#include "progression/social/online_world.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

/// Every key of every text message of both sockets. A field is optional where a reader tells a missing key
/// from an empty value.
struct WsEnvelopeHeader {
    std::string type;
    int seq = 0;
    std::int64_t clientTs = 0, serverTs = 0;
    std::optional<std::string> sender;
    std::string text, message, reason;

    // The lobby
    int onlineCount = 0;
    std::optional<CloudChatDto> item;
    std::vector<CloudChatDto> chats;
    std::optional<std::vector<CloudRoomDto>> rooms;
    std::vector<CloudParkChannelDto> parks;
    std::vector<CloudOnlinePlayerBriefDto> onlinePlayers;
    std::string fromUsername, fromName, roomId;
    int roomNo = 0;
    std::optional<std::string> roomName, category;
    int engineMode = 0, mapIndex = 0;
    std::optional<std::string> mapTitle;
    std::optional<CloudServerConfigDto> serverConfig;
    int assetVersion = 0;
    std::string patchTitle;

    // The room
    int yourSlotId = 0, yourTeam = 0;
    bool hotJoinActive = false;
    std::optional<CloudRoomDto> meta;
    std::optional<std::vector<CloudRoomMemberDto>> members;
    std::string username, charName;
    int rankTier = 0;

    // The battle
    int attackerSlot = 0;
    std::string attackerName;
    int targetSlot = 0;
    std::string targetName;
    int damage = 0, newHp = 0;
    bool isCrit = false, isHeadshot = false, killed = false;
    std::string weaponRes;
    int scoreBlue = 0, scoreRed = 0, bossStage = 0;
    float bossHpRatio = 0;
    std::string objectiveJson, eventTag;
    int slotId = 0;
    std::string kind;
    int skillId = 0, wpnSlot = 0;
    std::string extra;
    float posX = 0, posY = 0, posZ = 0, dirX = 0, dirY = 0, dirZ = 0, yaw = 0;
    int team = 0, hp = 0, maxHp = 0;
    int npcIndex = 0, partIdx = 0, winnerTeam = 0, killerSlot = 0;
    std::string killerName;
    int killerTeam = 0;
    std::optional<std::string> victimName;
    int victimTeam = 0;
    bool fromBot = false;
    float force = 0, lift = 0;
    int value = 0;
    float duration = 0;
};

/// An empty text gives a record without a type. Throws eng::JsonError for one that is not a JSON object.
WsEnvelopeHeader ReadWsEnvelope(std::string_view rawJson);

} // namespace lumivex
