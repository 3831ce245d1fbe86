#pragma once

#include "engine/task.h"
#include "net/network_state.h"

#include <memory>
#include <string>
#include <string_view>

namespace lumivex {

class AccountLogin;        // account/account_login.h: login, registration, starting the session
class CharacterOperations; // account/character_operations.h: listing, creating and selecting characters
class ChannelSocket;       // sockets/channel_socket.h: channel ping and skill activation
class GameSocket;          // sockets/game_socket.h
class RoomOperations;      // account/room_operations.h: listing, creating, filling and joining rooms

/// The account and socket side of the game. Most operations go through the cloud client while its session is
/// signed in, and over the game socket otherwise. Everything is called on the main thread, and tasks resume
/// there.
class LumivexNetworkManager final : public eng::Component {
public:
    LumivexNetworkManager();
    ~LumivexNetworkManager() override;

    /// Null before the start and after the end of the game.
    static LumivexNetworkManager* Instance();

    void wake() override;
    void update() override;
    void destroyedNow() override;
    void EnsureInitialized();

    NetworkState& State();
    NetworkEvents& Events();
    /// The game is played online only.
    static constexpr bool IsOfflineMode() { return false; }
    /// Signed in to the cloud service, or logged in on the game socket.
    bool IsConnectedToGame() const;
    /// The cloud room's socket or the channel socket is open.
    bool IsInChannelRoom() const;

    /// Logs the line and raises `OnStatusLog` in the next update.
    void PostLog(std::string text);
    /// Only reports that offline play was removed.
    void StartOfflineMode(std::string_view playerName);
    /// Pings the cloud service once; changes no setting.
    eng::Task<> AutoDiscoverServerIpFromCloudflareAsync();
    /// Leaves the cloud room and closes the channel socket.
    void DisconnectChannelOnly();
    /// The same, and closes the game socket. Token, wallet and lists stay.
    void DisconnectAll();

    AccountLogin& Login();
    CharacterOperations& Characters();
    RoomOperations& Rooms();
    ChannelSocket& Channel();
    GameSocket& Game();

private:
    struct Features;
    /// Shared with running tasks, which may outlive the component.
    std::shared_ptr<Features> _features;
};

/// The name of the character being played, or `fallback` when there is no manager or no character.
std::string ActiveCharacterName(std::string_view fallback = {});

} // namespace lumivex
