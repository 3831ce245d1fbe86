/*
 * Keeps one lobby socket at a time and sends the client's lobby messages over it. A connect drops
 * the old socket, opens a new one and, once open, forwards its text messages through the main
 * queue to Reader. `_lobbyWs` tells which socket is current and `_connecting` whether its
 * handshake still runs; code that resumes after a wait compares against them, because a disconnect
 * or a newer connect may have come in between.
 */
#include "net/cloud/lobby_socket.h"

#include "engine/text.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_socket.h"
#include "net/cloud/json_message.h"
#include "net/cloud/local_loadout.h"
#include "net/lobby_protocol.h"
#include "net/net_settings.h"
#include "net/web_request.h"
#include "progression/game_systems.h"

#include <utility>

namespace lumivex {
namespace {

/// A connect that never ended would block every later one.
constexpr int kConnectTimeoutMs = 15000;

// The token and name are percent-encoded because either may hold characters that would break the
// query. Without the game systems the rank is 1.
std::string LobbyAddress(const CloudState& state) {
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    const Occupation occ = PlayedOccupation();
    return eng::format("{0}/api/ws/lobby?token={1}&charName={2}&occ={3}&rank={4}",
                       CurrentNetSettings().WsBaseUrl, eng::percentEncoded(state.AuthToken),
                       eng::percentEncoded(SlotNameOr(occ, state.Username)), NumberOf(occ),
                       systems ? systems->MilitaryRankTier : 1);
}

} // namespace

// Stays false until the connect coroutine has resumed and cleared `_connecting`, even if the
// socket itself is already open.
bool LobbySocket::IsLobbyWsConnected() const { return _lobbyWs && !_connecting && _lobbyWs->IsOpen(); }

eng::Task<> LobbySocket::ConnectLobbyWebSocketAsync() {
    const CloudState& state = _context.State;
    if (!state.IsOnlineAuthenticated || state.AuthToken.empty() || _connecting) co_return;
    const SessionTicket ticket = _context.Ticket();
    // Has to come before the new socket is stored, since it clears both `_lobbyWs` and
    // `_connecting`.
    DisconnectLobbyWebSocket();

    // The local pointer keeps the socket alive through the wait, even if the member is replaced
    // meanwhile.
    const auto socket = _lobbyWs = std::make_shared<CloudSocket>(_meter);
    _connecting = socket.get();
    const bool opened = co_await socket->Open(LobbyAddress(state), kConnectTimeoutMs);
    // Dropped or replaced during the wait. `_connecting` may now belong to a newer connect, so it
    // must not be touched.
    if (_lobbyWs != socket) co_return;
    _connecting = nullptr;
    if (!opened) {
        // Only a refused token is reported; any other failure just leaves the socket closed.
        if (socket->RefusalStatus() == kHttpUnauthorized && TokenRefused) TokenRefused(socket->RefusalBody());
        co_return;
    }

    // The queue runs an action only while the client lives; messages of a replaced socket are dropped.
    const std::weak_ptr<CloudSocket> source = socket;
    socket->StartReceiving([this, source, queue = _context.MainQueue](eng::WebSocketMessage message) {
        if (message.binary || message.data.empty()) return;
        queue->Post([this, source, text = std::move(message.data)] {
            // The first test matters: with no current socket and an expired source, both pointers
            // would be null and compare equal.
            if (_lobbyWs && _lobbyWs == source.lock()) _context.MainQueue->RunGuarded([&] { Reader(text); });
        });
    });
    // Starts after receiving does, so that the answers find a reader.
    socket->RunFastWsPingWarmupBurstAsync();
}

void LobbySocket::DisconnectLobbyWebSocket() {
    _connecting = nullptr;
    // The member is emptied before the drop, so waiting connects and queued messages see that this
    // socket is no longer current.
    if (const std::shared_ptr<CloudSocket> socket = std::exchange(_lobbyWs, nullptr)) socket->Drop();
}

eng::Task<> LobbySocket::SendLobbyJsonAsync(std::string_view json) {
    // The text is copied before the first wait, as callers pass views of temporary strings.
    if (IsLobbyWsConnected()) co_await _lobbyWs->SendText(std::string(json));
}

void LobbySocket::SendBinaryWsPing() {
    if (IsLobbyWsConnected()) _lobbyWs->SendBinaryPing();
}

eng::Task<> LobbySocket::RequestLobbyRoomsRefreshAsync() {
    return SendLobbyJsonAsync(ClientMessageJson(LobbyRoomsRefresh{}));
}

eng::Task<> LobbySocket::RequestOnlinePlayersListAsync() {
    return SendLobbyJsonAsync(ClientMessageJson(LobbyOnlineList{}));
}

// True means that the text was handed to the socket, not that it arrived. If another connect is
// already running, the connect returns at once and this gives false. The ticket is taken before
// the wait so that a line isn't sent in a later session.
eng::Task<bool> LobbySocket::ConnectAndSend(std::string json) {
    const SessionTicket ticket = _context.Ticket();
    if (!IsLobbyWsConnected()) co_await ConnectLobbyWebSocketAsync();
    if (!ticket.IsCurrent() || !IsLobbyWsConnected()) co_return false;
    co_await SendLobbyJsonAsync(json);
    co_return true;
}

// False only if the line is unsent and the session is still the same; a toast then says that the
// chat is reconnecting. Blank text and a changed session give true, as there is nothing left to
// retry.
eng::Task<bool> LobbySocket::SendOnlineWorldChatAsync(int channel, bool isMegaphone, std::string_view sender,
                                                      int rankTier, std::string_view text) {
    if (eng::blank(text)) co_return true;
    const SessionTicket ticket = _context.Ticket();
    const LobbyChatSend line{.channel = channel,
                             .isMegaphone = isMegaphone,
                             .sender = std::string(sender),
                             .rankTier = rankTier,
                             .text = std::string(eng::trim(text))};
    const std::string json = ClientMessageJson(line);
    const bool sent = co_await ConnectAndSend(json);
    if (sent || !ticket.IsCurrent()) co_return true;
    _context.Events.ToastRequested.raise("Đang kết nối lại kênh Chat Thế Giới Online...");
    co_return false;
}

eng::Task<> LobbySocket::SendLobbyRoomInviteAsync(std::string_view targetUsername,
                                                  const CloudRoomInviteDto& room) {
    if (eng::blank(targetUsername)) co_return;
    const LobbyRoomInvite invite{.targetUsername = std::string(eng::trim(targetUsername)),
                                 .roomId = room.roomId,
                                 .roomNo = room.roomNo,
                                 .roomName = room.roomName,
                                 .category = room.category,
                                 .engineMode = room.engineMode,
                                 .mapIndex = room.mapIndex,
                                 .mapTitle = room.mapTitle};
    const std::string json = ClientMessageJson(invite);
    co_await ConnectAndSend(json);
}

} // namespace lumivex
