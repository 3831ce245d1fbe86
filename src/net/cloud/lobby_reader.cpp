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
#include "net/cloud/ws_envelope.h"
#include "progression/game_systems.h"
#include "progression/social/friend_book.h"

#include <string>

namespace lumivex {

void LobbyReader::HandleLobbyWsJsonOnMainThread(std::string_view rawJson) {
    const WsEnvelopeHeader message = ReadWsEnvelope(rawJson);
    const std::string& type = message.type;
    CloudEvents& events = _context.Events;

    if (type == "welcome") {
        OnWelcome(message);
    } else if (type == "system_toast") {
        if (!message.text.empty()) events.ToastRequested.raise(message.text);
    } else if (type == "chat_msg") {
        if (message.item) events.OnWorldChatReceived.raise(*message.item);
    } else if (type == "chat_replace") {
        events.OnWorldChatReplaced.raise(message.chats);
    } else if (type == "gm_announce") {
        OnAnnouncement(message);
    } else if (type == "gm_maintenance" || type == "gm_kick" || type == "gm_ban") {
        _parts.Session.ForceReturnToLogin(message.reason.empty() ? "Phiên kết nối đã bị ngắt bởi Máy chủ GM."
                                                                 : message.reason);
    } else if (type == "gm_mail" || type == "gm_sync") {
        _parts.Profile.PullGmSyncNowAsync(message.message);
    } else if (type == "pong") {
        _parts.Meter.TryMeasureMainThreadFallbackPongRtt(message.seq, message.clientTs);
        OnPresence(message);
    } else if (type == "presence") {
        OnPresence(message);
    } else if (type == "config_updated") {
        if (!message.serverConfig) return;
        _context.TakeServerConfig(*message.serverConfig);
        events.LobbyRightContentRebuildRequested.raise();
    } else if (type == "online_list") {
        OnOnlineList(message);
    } else if (type == "room_invite") {
        OnInvite(message);
    } else if (type == "rooms_snapshot") {
        _parts.RoomList.UpdateLiveRoomsAndParks(message.rooms, message.parks);
    } else if (type == "hotfix_update") {
        OnHotfixUpdate(message);
    }
}

void LobbyReader::OnWelcome(const WsEnvelopeHeader& message) {
    if (message.onlineCount > 0) _context.State.OnlineUsersCount = message.onlineCount;
    if (!message.chats.empty()) _context.Events.OnWorldChatReplaced.raise(message.chats);
    _parts.RoomList.UpdateLiveRoomsAndParks(message.rooms, message.parks);
    _parts.Lobby.SendBinaryWsPing();
    _parts.Lobby.RequestOnlinePlayersListAsync();
    _parts.Ranking.FetchOnlineLeaderboardAsync(0);
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance())
        systems->FriendList().ReloadRealFriendsFromPrefs();
}

void LobbyReader::OnAnnouncement(const WsEnvelopeHeader& message) {
    CloudEvents& events = _context.Events;
    const std::string sender = message.sender.value_or("");
    if (message.item) events.OnWorldChatReceived.raise(*message.item);
    events.OnGmAnnouncement.raise(sender.empty() ? "GM HỆ THỐNG" : sender, message.text);
    events.ToastRequested.raise("📢 [" + sender + "] " + message.text);
}

void LobbyReader::OnPresence(const WsEnvelopeHeader& message) {
    if (message.onlineCount > 0) _context.State.OnlineUsersCount = message.onlineCount;
    if (!message.parks.empty()) _parts.RoomList.UpdateLiveRoomsAndParks(std::nullopt, message.parks);
}

void LobbyReader::OnOnlineList(const WsEnvelopeHeader& message) {
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance())
        systems->Online.OnlineLobbyPlayers = message.onlinePlayers;
    _context.Events.OnOnlinePlayersListUpdated.raise();
}

void LobbyReader::OnInvite(const WsEnvelopeHeader& message) {
    const CloudRoomInviteDto invite{.fromUsername = message.fromUsername,
                                    .fromName = eng::blank(message.fromName) ? "Đồng Đội" : message.fromName,
                                    .roomId = message.roomId,
                                    .roomNo = message.roomNo,
                                    .roomName = message.roomName.value_or("Phòng Đấu"),
                                    .category = message.category.value_or("team"),
                                    .engineMode = message.engineMode,
                                    .mapIndex = message.mapIndex,
                                    .mapTitle = message.mapTitle.value_or("Ngẫu Nhiên")};
    _context.Events.OnRoomInviteReceived.raise(invite);
    _context.Events.ToastRequested.raise("📩 [" + invite.fromName + "] mời bạn vào " + invite.roomName + " (" +
                                         invite.mapTitle + ")!");
}

void LobbyReader::OnHotfixUpdate(const WsEnvelopeHeader& message) {
    _context.Events.ToastRequested.raise(
        message.message.empty() ? "⚡ Phát hiện bản vá tự cập nhật mới: " + message.patchTitle + "!"
                                : message.message);
    const NetHooks& hooks = CurrentNetHooks();
    if (IsBattleRunning()) {
        if (hooks.MarkPendingPostBattleHotfix) hooks.MarkPendingPostBattleHotfix();
    } else if (hooks.StartBackgroundIncrementalCheck) {
        hooks.StartBackgroundIncrementalCheck(
            [client = _context.weak_from_this()](const std::string& status) {
                if (const auto context = client.lock()) context->Events.ToastRequested.raise(status);
            });
    }
}

} // namespace lumivex
