/*
 * Ties the sockets, login, rooms and characters into one component and exposes them through
 * accessors. The features live in a shared context, so a waiting task can keep them alive after
 * the component is gone. Waking claims the single instance and starts one ping; each update then
 * runs what other threads have queued; destruction of the claimed instance closes the connections.
 */
#include "net/network_manager.h"

#include "net/account/account_login.h"
#include "net/account/character_operations.h"
#include "net/account/room_operations.h"
#include "net/cloud/cloud_ping.h"
#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "net/network_context.h"
#include "net/sockets/channel_socket.h"
#include "net/sockets/game_socket.h"

#include <utility>

namespace lumivex {
namespace {

eng::Ref<LumivexNetworkManager> instance;

} // namespace

/// Deriving from the context lets a task keep every feature alive through it.
struct LumivexNetworkManager::Features final : NetworkContext {
    // The order of these members matters: they are constructed from top to bottom, and the later
    // ones take references to the earlier ones. CharacterOperations, for example, needs both game
    // and rooms.
    GameSocket game{*this};
    ChannelSocket channel{*this};
    AccountLogin login{*this, game, channel};
    RoomOperations rooms{*this, game, channel};
    CharacterOperations characters{*this, game, rooms};
};

LumivexNetworkManager::LumivexNetworkManager() : _features(std::make_shared<Features>()) {
    // The host is copied once, here, so settings loaded after the manager is constructed no longer
    // reach ServerHost.
    State().ServerHost = CurrentNetSettings().ServiceHost;
}
LumivexNetworkManager::~LumivexNetworkManager() = default;

LumivexNetworkManager* LumivexNetworkManager::Instance() { return instance; }

void LumivexNetworkManager::wake() {
    // A second manager destroys itself and returns before the ping, leaving the first one in
    // charge. The test against this lets wake go on when EnsureInitialized has already claimed the
    // instance.
    if (instance && instance != this) return eng::destroy(&object());
    instance = this;
    AutoDiscoverServerIpFromCloudflareAsync();
}

// Status lines posted through the inbox reach their listeners only here, so they wait while the
// component is not updated.
void LumivexNetworkManager::update() { _features->DrainMainThreadActions(); }

void LumivexNetworkManager::destroyedNow() {
    // A duplicate that destroys itself must not leave the first manager's room.
    if (instance.id() == id()) DisconnectAll();
}

// Claims the instance only if there is none. Unlike wake, it neither pings nor destroys a
// duplicate.
void LumivexNetworkManager::EnsureInitialized() {
    if (!instance) instance = this;
}

NetworkState& LumivexNetworkManager::State() { return _features->State; }
NetworkEvents& LumivexNetworkManager::Events() { return _features->Events; }
bool LumivexNetworkManager::IsConnectedToGame() const { return _features->game.IsConnectedToGame(); }
bool LumivexNetworkManager::IsInChannelRoom() const { return _features->channel.IsInChannelRoom(); }

void LumivexNetworkManager::PostLog(std::string text) { _features->Inbox.PostLog(std::move(text)); }

void LumivexNetworkManager::StartOfflineMode(std::string_view) {
    PostLog("Chế độ Offline đã bị gỡ bỏ — Game chỉ hoạt động 100% Online!");
}

eng::Task<> LumivexNetworkManager::AutoDiscoverServerIpFromCloudflareAsync() {
    co_await LumivexCloudOnlineService::EnsureExists().Ping().PingOnlineServerAsync();
}

void LumivexNetworkManager::DisconnectChannelOnly() { Channel().DisconnectChannelOnly(); }

void LumivexNetworkManager::DisconnectAll() {
    Channel().DisconnectChannelOnly();
    Game().Disconnect();
}

AccountLogin& LumivexNetworkManager::Login() { return _features->login; }
CharacterOperations& LumivexNetworkManager::Characters() { return _features->characters; }
RoomOperations& LumivexNetworkManager::Rooms() { return _features->rooms; }
ChannelSocket& LumivexNetworkManager::Channel() { return _features->channel; }
GameSocket& LumivexNetworkManager::Game() { return _features->game; }

std::string ActiveCharacterName(std::string_view fallback) {
    // A missing manager and a missing character are treated alike, and the result is a copy that
    // stays valid when the character changes.
    return instance && instance->State().ActiveCharacter ? instance->State().ActiveCharacter->Name
                                                         : std::string(fallback);
}

} // namespace lumivex
