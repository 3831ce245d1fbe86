#pragma once

#include <string_view>

namespace lumivex {

class CloudContext;
class CloudSession;
class LiveRoomList;
class LobbySocket;
class OnlineLeaderboard;
class ProfileSync;
class RoundTripMeter;
struct WsEnvelopeHeader;

/// Turns the lobby's text messages into changes and events.
class LobbyReader {
public:
    struct Parts {
        RoundTripMeter& Meter;
        LobbySocket& Lobby;
        LiveRoomList& RoomList;
        ProfileSync& Profile;
        OnlineLeaderboard& Ranking;
        CloudSession& Session;
    };
    LobbyReader(CloudContext& context, const Parts& parts) : _context(context), _parts(parts) {}

    /// Ignores unknown types. Throws eng::JsonError for a malformed text, before anything is changed.
    void HandleLobbyWsJsonOnMainThread(std::string_view rawJson);

private:
    void OnWelcome(const WsEnvelopeHeader& message);
    void OnAnnouncement(const WsEnvelopeHeader& message);
    void OnPresence(const WsEnvelopeHeader& message);
    void OnOnlineList(const WsEnvelopeHeader& message);
    void OnInvite(const WsEnvelopeHeader& message);
    void OnHotfixUpdate(const WsEnvelopeHeader& message);

    CloudContext& _context;
    Parts _parts;
};

} // namespace lumivex
