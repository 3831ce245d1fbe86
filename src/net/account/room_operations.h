#pragma once

#include "engine/task.h"

#include <cstdint>
#include <string>

namespace lumivex {

class ChannelSocket;
class GameSocket;
class NetworkContext;

/// The network manager's rooms: the cloud service's while its session is signed in, else the game server's.
class RoomOperations {
public:
    RoomOperations(NetworkContext& context, GameSocket& game, ChannelSocket& channel)
        : _context(context), _game(game), _channel(channel) {}

    /// The list arrives later, in `NetworkState::Rooms`.
    eng::Task<> RefreshLobbyRoomsAsync();
    /// The room number or uid; 0 for every failure. A cloud room is also joined.
    eng::Task<int> CreateServerRoomAsync(std::string roomName, std::int64_t levelId, int gameType,
                                         int maxPlayers);
    eng::Task<> FillRoomWithServerBotsAsync(int roomUid);
    /// Needs a grant from the game socket; without one it yields false after five seconds.
    eng::Task<bool> JoinRoomChannelAndStartAsync(int roomUid, bool autoFillBots, bool autoStartMatch);

private:
    eng::Task<int> CreateCloudRoom(std::string roomName, std::int64_t levelId, int gameType, int maxPlayers);

    NetworkContext& _context;
    GameSocket& _game;
    ChannelSocket& _channel;
};

} // namespace lumivex
