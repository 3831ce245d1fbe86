#pragma once

#include "engine/task.h"
#include "net/lobby_records.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace lumivex {

class CloudContext;
class CloudSocket;
class RoundTripMeter;

/// The socket that a signed-in client keeps to the lobby, and what the client says on it. No send ever fails;
/// while the socket is closed it sends nothing.
class LobbySocket {
public:
    LobbySocket(CloudContext& context, std::shared_ptr<RoundTripMeter> meter)
        : _context(context), _meter(std::move(meter)) {}

    /// Gets each text message of the current socket, on the main thread.
    std::function<void(std::string_view)> Reader;
    /// Called with the service's reply when it refuses the session's token.
    std::function<void(const std::string&)> TokenRefused;

    bool IsLobbyWsConnected() const;
    bool IsConnectInFlight() const { return _connecting != nullptr; }
    /// Opens or reopens the socket. Does nothing when signed out or while another connect runs.
    eng::Task<> ConnectLobbyWebSocketAsync();
    /// At once, without a close handshake.
    void DisconnectLobbyWebSocket();

    eng::Task<> RequestLobbyRoomsRefreshAsync();
    eng::Task<> RequestOnlinePlayersListAsync();
    /// These two reconnect first when the socket is closed. False when a line could not be sent.
    eng::Task<bool> SendOnlineWorldChatAsync(int channel, bool isMegaphone, std::string_view sender,
                                             int rankTier, std::string_view text);
    eng::Task<> SendLobbyRoomInviteAsync(std::string_view targetUsername, const CloudRoomInviteDto& room);

    eng::Task<> SendLobbyJsonAsync(std::string_view json);
    void SendBinaryWsPing();

private:
    eng::Task<bool> ConnectAndSend(std::string json);

    CloudContext& _context;
    std::shared_ptr<RoundTripMeter> _meter;
    std::shared_ptr<CloudSocket> _lobbyWs;
    const CloudSocket* _connecting = nullptr;
};

} // namespace lumivex
