/*
 * Declares a struct for each text message of the lobby, with its name on the wire and its fields.
 * `ToService` marks what the client sends and `ToClient` what it receives; a message with both
 * goes either way. `ENG_RECORD` lists the fields that the client fills in, `SET_BY_SERVICE` those
 * that come from the service. `LobbyMessages` at the end gathers the messages, together with the
 * shared `SystemToast`.
 */
#pragma once

#include "net/lobby_records.h"
#include "net/room_records.h"
#include "net/socket_message.h"
#include "progression/social/online_world.h"

#include <optional>
#include <string>
#include <vector>

/// Every text message of the lobby's socket. `net/socket_message.h` tells how to add one.
namespace lumivex {

// Rooms and players

struct LobbyRoomsRefresh {
    // Has no fields and so no field list: the name is the whole message.
    static constexpr const char* ToService = "rooms_refresh";
};

/// Missing rooms leave the list as it is.
struct LobbyRoomsSnapshot {
    static constexpr const char* ToClient = "rooms_snapshot";
    std::optional<std::vector<CloudRoomDto>> rooms;
    std::vector<CloudParkChannelDto> parks;
};
SET_BY_SERVICE(LobbyRoomsSnapshot, rooms, parks)

struct LobbyWelcome {
    static constexpr const char* ToClient = "welcome";
    int onlineCount = 0;
    std::vector<CloudChatDto> chats;
    std::optional<std::vector<CloudRoomDto>> rooms;
    std::vector<CloudParkChannelDto> parks;
};
SET_BY_SERVICE(LobbyWelcome, onlineCount, chats, rooms, parks)

struct LobbyPresence {
    static constexpr const char* ToClient = "presence";
    int onlineCount = 0;
    // Optional here, unlike in the welcome and the pong, so a presence without parks can be told
    // from one with an empty list.
    std::optional<std::vector<CloudParkChannelDto>> parks;
};
SET_BY_SERVICE(LobbyPresence, onlineCount, parks)

/// Repeats the ping, and may tell the presence too.
struct LobbyPong {
    static constexpr const char* ToClient = "pong";
    // `RoundTripMeter::TryMeasureMainThreadFallbackPongRtt` takes these two values to match the
    // pong to its ping.
    int seq = 0;
    std::int64_t clientTs = 0;
    // A pong without the count reads as 0, so 0 doesn't prove that nobody is online.
    int onlineCount = 0;
    std::vector<CloudParkChannelDto> parks;
};
SET_BY_SERVICE(LobbyPong, seq, clientTs, onlineCount, parks)

/// The request is empty.
struct LobbyOnlineList {
    // `ToClient` is set from `ToService`, so the request and its reply can't drift apart in name.
    static constexpr const char *ToService = "online_list", *ToClient = ToService;
    std::vector<CloudOnlinePlayerBriefDto> onlinePlayers;
};
SET_BY_SERVICE(LobbyOnlineList, onlinePlayers)

/// A missing value stays as it was.
struct LobbyPresenceUpdate {
    static constexpr const char* ToService = "presence_update";
    // An empty text is a value of its own here and differs from an unset one.
    std::optional<std::string> roomId, screen;
    std::optional<std::string> charName;
    std::optional<Occupation> occ;
    std::optional<int> rankTier, vipLevel;
};
ENG_RECORD(LobbyPresenceUpdate, roomId, screen, charName, occ, rankTier, vipLevel)

/// The service names the inviter.
struct LobbyRoomInvite {
    static constexpr const char *ToService = "room_invite", *ToClient = ToService;
    std::optional<std::string> targetUsername; ///< only to the service
    std::string roomId;
    int roomNo = 0;
    // What the sender leaves alone keeps these defaults: an invitation with only a target and a
    // room id still carries the category `team` and the mode `TeamBattle`.
    std::string roomName = "Phòng Đấu";
    std::string category = "team";
    GameMode engineMode = GameMode::TeamBattle;
    int mapIndex = 0;
    std::string mapTitle = "Ngẫu Nhiên";
    std::string fromUsername, fromName;
};
// The inviter's two names are absent here and stand in the list for the service instead.
ENG_RECORD(LobbyRoomInvite, targetUsername, roomId, roomNo, roomName, category, engineMode, mapIndex,
           mapTitle)
SET_BY_SERVICE(LobbyRoomInvite, fromUsername, fromName)

// Chat

struct LobbyChatSend {
    static constexpr const char* ToService = "chat_send";
    int channel = 0;
    bool isMegaphone = false;
    std::string sender;
    int rankTier = 0;
    std::string text;
};
ENG_RECORD(LobbyChatSend, channel, isMegaphone, sender, rankTier, text)

struct LobbyChatLine {
    static constexpr const char* ToClient = "chat_msg";
    // Must be checked before use, as a message without the line leaves it unset.
    std::optional<CloudChatDto> item;
};
SET_BY_SERVICE(LobbyChatLine, item)

struct LobbyChatReplace {
    static constexpr const char* ToClient = "chat_replace";
    // A missing list can't be told from an empty one here.
    std::vector<CloudChatDto> chats;
};
SET_BY_SERVICE(LobbyChatReplace, chats)

// Announcements and the end of a session

struct GmAnnouncement {
    static constexpr const char* ToClient = "gm_announce";
    std::string sender, text;
    // May be unset while `sender` and `text` are filled, so a reader can't rely on the chat line.
    std::optional<CloudChatDto> item;
};
SET_BY_SERVICE(GmAnnouncement, sender, text, item)

struct SessionEnd {
    std::string reason;
};
// The base has no wire name and is no message itself. The three below add only their names and
// share this field list, so a field added to the base belongs to all of them.
SET_BY_SERVICE(SessionEnd, reason)
struct GmMaintenance : SessionEnd {
    static constexpr const char* ToClient = "gm_maintenance";
};
struct GmKick : SessionEnd {
    static constexpr const char* ToClient = "gm_kick";
};
struct GmBan : SessionEnd {
    static constexpr const char* ToClient = "gm_ban";
};

/// The client fetches its profile and shows the text.
struct ProfileChange {
    std::string message;
};
// Shared in the same way by `GmMail` and `GmSync`, which differ only in name.
SET_BY_SERVICE(ProfileChange, message)
struct GmMail : ProfileChange {
    static constexpr const char* ToClient = "gm_mail";
};
struct GmSync : ProfileChange {
    static constexpr const char* ToClient = "gm_sync";
};

struct ConfigUpdated {
    static constexpr const char* ToClient = "config_updated";
    // Unset if the message brings no configuration, which differs from one whose fields are all at
    // their defaults.
    std::optional<CloudServerConfigDto> serverConfig;
};
SET_BY_SERVICE(ConfigUpdated, serverConfig)

struct HotfixUpdate {
    static constexpr const char* ToClient = "hotfix_update";
    std::string message, patchTitle;
};
SET_BY_SERVICE(HotfixUpdate, message, patchTitle)

using LobbyMessages =
    MessageList<LobbyRoomsRefresh, LobbyRoomsSnapshot, LobbyWelcome, LobbyPresence, LobbyPong,
                LobbyOnlineList, LobbyPresenceUpdate, LobbyRoomInvite, LobbyChatSend, LobbyChatLine,
                LobbyChatReplace, GmAnnouncement, GmMaintenance, GmKick, GmBan, GmMail, GmSync, ConfigUpdated,
                HotfixUpdate, SystemToast>;

} // namespace lumivex
