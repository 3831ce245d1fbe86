/*
 * Applies the lobby's messages to the client. Each text is parsed into one message type, and the
 * matching Take overload updates state, passes the data to a part such as the room list or the
 * profile, or raises an event for the screens. Where a Take both stores and announces, it stores
 * first, so that listeners read the new values. Absent or empty fields mostly mean that the
 * service said nothing about them, and the old values stay.
 */
#include "net/cloud/lobby_reader.h"

#include "engine/text.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_session.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/local_loadout.h"
#include "net/cloud/online_leaderboard.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud/round_trip_meter.h"
#include "progression/game_systems.h"
#include "progression/social/friend_book.h"
#include "progression/social/online_world.h"

#include <string>

namespace lumivex {

// The generic lambda lets overload resolution pick the Take for the parsed type, so a type added
// to LobbyMessages needs an overload too.
void LobbyReader::HandleLobbyWsJsonOnMainThread(std::string_view rawJson) {
    ReadServiceMessage<LobbyMessages>(rawJson, [this](const auto& message) { Take(message); });
}

void LobbyReader::Take(const SystemToast& message) {
    if (!message.text.empty()) _context.Events.ToastRequested.raise(message.text);
}

void LobbyReader::Take(const LobbyChatLine& message) {
    if (message.item) _context.Events.OnWorldChatReceived.raise(*message.item);
}

// Raised for an empty list as well, unlike in LobbyWelcome, where an empty list leaves the chat
// alone.
void LobbyReader::Take(const LobbyChatReplace& message) {
    _context.Events.OnWorldChatReplaced.raise(message.chats);
}

void LobbyReader::Take(const SessionEnd& message) {
    _parts.Session.ForceReturnToLogin(message.reason.empty() ? "Phiên kết nối đã bị ngắt bởi Máy chủ GM."
                                                             : message.reason);
}

void LobbyReader::Take(const ProfileChange& message) { _parts.Profile.PullGmSyncNowAsync(message.message); }

void LobbyReader::Take(const ConfigUpdated& message) {
    if (!message.serverConfig) return;
    // The config is taken before the event, as the rebuilt content should already show it.
    _context.TakeServerConfig(*message.serverConfig);
    _context.Events.LobbyRightContentRebuildRequested.raise();
}

void LobbyReader::Take(const LobbyRoomsSnapshot& message) {
    _parts.RoomList.UpdateLiveRoomsAndParks(message.rooms, message.parks);
}

// The first picture of the lobby: count, chat and rooms come from the message itself, while the
// list of online players and the leaderboard are requested separately and arrive later.
void LobbyReader::Take(const LobbyWelcome& message) {
    // A count of zero or less keeps the last known number.
    if (message.onlineCount > 0) _context.State.OnlineUsersCount = message.onlineCount;
    if (!message.chats.empty()) _context.Events.OnWorldChatReplaced.raise(message.chats);
    _parts.RoomList.UpdateLiveRoomsAndParks(message.rooms, message.parks);
    _parts.Lobby.SendBinaryWsPing();
    _parts.Lobby.RequestOnlinePlayersListAsync();
    _parts.Ranking.FetchOnlineLeaderboardAsync(0);
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance())
        systems->FriendList().ReloadRealFriendsFromPrefs();
}

void LobbyReader::Take(const GmAnnouncement& message) {
    CloudEvents& events = _context.Events;
    // The chat line is optional; the announcement event below is raised with or without it.
    if (message.item) events.OnWorldChatReceived.raise(*message.item);
    events.OnGmAnnouncement.raise(message.sender.empty() ? "GM HỆ THỐNG" : message.sender, message.text);
    events.ToastRequested.raise("📢 [" + message.sender + "] " + message.text);
}

// A pong also carries presence data, so after the round trip is measured it goes the same way as a
// LobbyPresence message.
void LobbyReader::Take(const LobbyPong& pong) {
    _parts.Meter.TryMeasureMainThreadFallbackPongRtt(pong.seq, pong.clientTs);
    Take(LobbyPresence{.onlineCount = pong.onlineCount, .parks = pong.parks});
}

void LobbyReader::Take(const LobbyPresence& message) {
    if (message.onlineCount > 0) _context.State.OnlineUsersCount = message.onlineCount;
    // Passing no rooms keeps LiveRooms and the mirror as they are. Without parks the room list
    // isn't called, so no update event is raised.
    if (message.parks && !message.parks->empty())
        _parts.RoomList.UpdateLiveRoomsAndParks(std::nullopt, *message.parks);
}

void LobbyReader::Take(const LobbyOnlineList& message) {
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance()) {
        // The players are stored before the friends are refreshed, and the event comes after both.
        // It is raised even without the game systems.
        systems->Online->OnlineLobbyPlayers = message.onlinePlayers;
        systems->FriendList().RefreshFromOnlineWorld();
    }
    _context.Events.OnOnlinePlayersListUpdated.raise();
}

void LobbyReader::Take(const LobbyRoomInvite& message) {
    CloudRoomInviteDto invite{.fromUsername = message.fromUsername,
                              .fromName = eng::blank(message.fromName) ? "Đồng Đội" : message.fromName,
                              .roomId = message.roomId,
                              .roomNo = message.roomNo,
                              .roomName = message.roomName,
                              .category = message.category,
                              .engineMode = message.engineMode,
                              .mapIndex = message.mapIndex,
                              .mapTitle = message.mapTitle};
    // A party plays on a random map, which its room doesn't know yet.
    if (eng::equalCaseless(message.category, "party")) invite.mapTitle = LobbyRoomInvite().mapTitle;
    _context.Events.OnRoomInviteReceived.raise(invite);
}

void LobbyReader::Take(const HotfixUpdate& message) {
    _context.Events.ToastRequested.raise(
        message.message.empty() ? "⚡ Phát hiện bản vá tự cập nhật mới: " + message.patchTitle + "!"
                                : message.message);
    // During a battle the update is only marked for later; otherwise the check starts at once.
    // Either hook may be unset, and then only the toast above appears.
    const NetOutside& outside = OutsideOfNet();
    if (IsBattleRunning()) {
        if (outside.MarkPendingPostBattleHotfix) outside.MarkPendingPostBattleHotfix();
    } else if (outside.StartBackgroundIncrementalCheck) {
        outside.StartBackgroundIncrementalCheck(
            [client = _context.weak_from_this()](const std::string& status) {
                if (const auto context = client.lock()) context->Events.ToastRequested.raise(status);
            });
    }
}

} // namespace lumivex
