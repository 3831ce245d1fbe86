/*
 * Declares the reader that takes lobby texts through one public method and spreads each parsed
 * message over the client's parts. It owns none of them.
 */
#pragma once

#include "net/lobby_protocol.h"

#include <string_view>

namespace lumivex {

// Forward declarations are enough here, since the parts are held only by reference.
class CloudContext;
class CloudSession;
class LiveRoomList;
class LobbySocket;
class OnlineLeaderboard;
class ProfileSync;
class RoundTripMeter;

/// Turns the lobby's text messages into changes and events.
class LobbyReader {
public:
    // Bundles the parts a message can touch. Copying it copies references only, so every part must
    // outlive the reader.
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
    // One overload per message type, chosen at compile time by the parsed type.
    void Take(const LobbyRoomsSnapshot& message);
    void Take(const LobbyWelcome& message);
    void Take(const LobbyPresence& message);
    void Take(const LobbyPong& pong);
    void Take(const LobbyOnlineList& message);
    void Take(const LobbyRoomInvite& message);
    void Take(const LobbyChatLine& message);
    void Take(const LobbyChatReplace& message);
    void Take(const GmAnnouncement& message);
    void Take(const SessionEnd& message);
    void Take(const ProfileChange& message);
    void Take(const ConfigUpdated& message);
    void Take(const HotfixUpdate& message);
    void Take(const SystemToast& message);

    CloudContext& _context;
    Parts _parts;
};

} // namespace lumivex
