#pragma once

#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/object.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace lumivex {

struct RemoteCharacterInfo {
    int Id = 0; ///< class + 1 for a character of the class slots, else the game server's id
    std::string Name;
    int Level = 0;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int BattleForce = 0;
};

/// Values of `LobbyRoomEntry::RoomState`. The game server uses any value but 0 for a room in battle.
inline constexpr std::uint8_t kRoomStateWaiting = 0;
inline constexpr std::uint8_t kRoomStatePlaying = 1;
inline constexpr std::uint8_t kRoomStateCountdown = 2;

/// A room uid holds the channel token in its high half and the room id in its low half.
constexpr int RoomIdOf(int roomUid) { return static_cast<std::uint16_t>(roomUid); }
constexpr int ChannelTokenOf(int roomUid) {
    return static_cast<int>(static_cast<std::uint32_t>(roomUid) >> 16);
}

/// One room of the list, from the cloud service or from the game socket.
struct LobbyRoomEntry {
    int RoomUid = 0;         ///< the room number for a cloud room
    std::string CloudRoomId; ///< empty for a socket room
    int MapIndex = -1;
    GameMode EngineMode = GameMode::TeamBattle;
    std::uint8_t RoomState = kRoomStateWaiting;
    std::string RoomName;
    std::string MapName;
    std::uint8_t GameType = 0;
    std::string HostName;
    bool UsePassword = false;
    std::uint8_t MaxPlayers = 0;
    std::uint8_t CurrentPlayers = 0;
    std::int64_t LevelId = 0; ///< socket rooms only

    int RoomId() const { return RoomIdOf(RoomUid); }
    int ChannelToken() const { return ChannelTokenOf(RoomUid); }
};

/// What the network manager knows. Main thread only; nothing of it is stored.
struct NetworkState {
    /// The host of the socket servers; at first the cloud service's.
    std::string ServerHost;
    std::string AuthToken; ///< never logged or shown
    std::optional<RemoteCharacterInfo> ActiveCharacter;
    std::vector<RemoteCharacterInfo> Characters;
    std::vector<LobbyRoomEntry> Rooms;
    int ActiveRoomUid = 0; ///< of the room last created or joined
    // A copy of the wallet.
    int Gold = 99999;
    int Diamond = 8888; ///< stars
    int Tem = 12500;
};

/// Raised on the main thread.
struct NetworkEvents {
    eng::Event<const std::string&> OnStatusLog{"OnStatusLog"};
    /// The game socket replaced `Rooms`. The cloud client's mirror does not raise it.
    eng::Event<> OnRoomListUpdated{"OnRoomListUpdated"};
    /// With the opcode that announced it.
    eng::Event<int> OnChannelBattleStarted{"OnChannelBattleStarted"};
};

} // namespace lumivex
