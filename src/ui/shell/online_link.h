#pragma once

#include <string>

namespace lumivex {

/// What the shell of the interface asks of the cloud service. Messages are sent and not waited for; their
/// failures are the service's own.
class OnlineLink {
public:
    virtual ~OnlineLink() = default;
    virtual bool IsOnlineAuthenticated() const = 0;
    virtual void SaveProfileToCloud() = 0;

    // The room that the player is in.
    virtual bool IsRoomWsConnected() const = 0;
    /// "party-…" for a battlefield party; empty without a room.
    virtual std::string ActiveOnlineRoomId() const = 0;
    virtual void SendRoomSyncAppearance() = 0;
    virtual void SendRoomMatchEnded() = 0;
    virtual void SendRoomSetReady(bool ready) = 0;
    virtual void DisconnectRoomWebSocket() = 0;

    // The lobby.
    virtual bool IsLobbyWsConnected() const = 0;
    virtual void RequestLobbyRoomsRefresh() = 0;
};

} // namespace lumivex
