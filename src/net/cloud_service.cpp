/*
 * Builds the features of the cloud client, wires them together and drives them from the
 * component's callbacks. `Features` owns them all and is held by a shared pointer, so running
 * tasks can keep it beyond the component. Each frame, `update` runs the queued actions and then
 * steps the profile and the ping. The accessors hand out references into `Features`, and `wake`
 * keeps the component single.
 */
#include "net/cloud_service.h"

#include "engine/clock.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_ping.h"
#include "net/cloud/cloud_session.h"
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud/lobby_reader.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/online_auction.h"
#include "net/cloud/online_leaderboard.h"
#include "net/cloud/online_mail.h"
#include "net/cloud/online_shop.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud/room_finder.h"
#include "net/cloud/room_reader.h"
#include "net/cloud/round_trip_meter.h"

namespace lumivex {
namespace {

eng::Ref<LumivexCloudOnlineService> instance;

} // namespace

/// Deriving from the context lets its tickets keep every feature alive.
struct LumivexCloudOnlineService::Features final : CloudContext {
    // The body runs after all members are built, so these callbacks can name `lobbyReader` and
    // `session`, which are declared long after `lobby`.
    Features() {
        meter->AnySocketOpen = [this] { return lobby.IsLobbyWsConnected() || room.IsRoomWsConnected(); };
        lobby.Reader = [this](std::string_view text) { lobbyReader.HandleLobbyWsJsonOnMainThread(text); };
        lobby.TokenRefused = [this](const std::string& reply) { session.LeaveExpiredSession(reply); };
        room.Reader = [this](std::string_view text) { roomReader.HandleRoomWsJsonOnMainThread(text); };
    }

    // Members are built in this order and handed to later ones, so a feature must stand below all
    // those it takes: `lobbyReader` takes `session` and comes last. The sockets receive the shared
    // pointer to the meter, the others a reference.
    const std::shared_ptr<RoundTripMeter> meter = std::make_shared<RoundTripMeter>();
    LiveRoomList roomList{Events};
    LobbySocket lobby{*this, meter};
    LiveRoom room{*this, meter, lobby};
    RoomReader roomReader{Events, *meter, room};
    RoomFinder finder{*this};
    CloudPing ping{*this, *meter, lobby, room};
    ProfileSync profile{*this, lobby, room};
    OnlineMail mail{*this, profile};
    OnlineAuction auction{*this, profile};
    OnlineShop shop{*this, profile};
    OnlineLeaderboard ranking{*this};
    CloudSession session{*this, {profile, lobby, room, roomList, shop}};
    LobbyReader lobbyReader{*this, {*meter, lobby, roomList, profile, ranking, session}};
};

LumivexCloudOnlineService::LumivexCloudOnlineService() : _features(std::make_shared<Features>()) {}
LumivexCloudOnlineService::~LumivexCloudOnlineService() = default;

LumivexCloudOnlineService* LumivexCloudOnlineService::Instance() { return instance; }

LumivexCloudOnlineService& LumivexCloudOnlineService::EnsureExists() {
    if (!instance) instance = eng::findComponent<LumivexCloudOnlineService>(true);
    // The new component's `wake` sets `instance`, so it must have run before the return below
    // dereferences it.
    if (!instance) eng::Object::create("LumivexCloudOnlineService")->add<LumivexCloudOnlineService>();
    return *instance;
}

void LumivexCloudOnlineService::wake() {
    // A second component removes its own object and leaves the first in charge. Finding itself
    // here is fine, as `EnsureExists` may have set `instance` before `wake` ran.
    if (instance && instance != this) return eng::destroy(&object());
    instance = this;
}

void LumivexCloudOnlineService::start() {
    Profile().HookSystemsChangeEvents();
    if (eng::playing()) Ping().PingOnlineServerAsync();
}

void LumivexCloudOnlineService::update() {
    // Unscaled time goes on when the game's time is slowed or stopped, and so do the steps below.
    const float dt = eng::unscaledDeltaTime();
    RoundTrip().BeginFrame(dt);
    // The actions run before the steps, so a sign-in or sign-out among them already counts for the
    // ping condition in this frame.
    Context().MainQueue->Drain(CloudActionQueue::Failures::Log);
    Profile().Step(dt);
    if (eng::playing() && IsOnlineAuthenticated() && !Context().IsAwaitingProfile()) Ping().Step(dt);
}

void LumivexCloudOnlineService::pauseChanged(bool paused) {
    // A paused program may be ended without another frame.
    if (paused) Profile().FlushPendingSave();
}

void LumivexCloudOnlineService::destroyedNow() {
    // The save goes first, while the sockets and the context still work, and the context shuts
    // down last. The hooks are removed by hand because a running task may keep the features alive
    // after this component.
    Profile().FlushPendingSave();
    Profile().UnhookSystemsChangeEvents();
    DisconnectAllOnlineSockets();
    Context().Shutdown();
}

void LumivexCloudOnlineService::DisconnectAllOnlineSockets() {
    // The room was built with the lobby socket, so it leaves while that one is still there.
    Room().DisconnectRoomWebSocket(true);
    Lobby().DisconnectLobbyWebSocket();
}

// These references last as long as `Features`; a task that shares its ownership may use them after
// the component is gone.
CloudState& LumivexCloudOnlineService::State() { return _features->State; }
CloudEvents& LumivexCloudOnlineService::Events() { return _features->Events; }
bool LumivexCloudOnlineService::IsOnlineAuthenticated() const {
    return _features->State.IsOnlineAuthenticated;
}
const std::string& LumivexCloudOnlineService::Username() const { return _features->State.Username; }
// Starts at 24, the meter's initial value, before there is any sample.
int LumivexCloudOnlineService::LastPingMs() const { return _features->meter->LastPingMs(); }
bool LumivexCloudOnlineService::IsLobbyWsConnected() const { return _features->lobby.IsLobbyWsConnected(); }
bool LumivexCloudOnlineService::IsRoomWsConnected() const { return _features->room.IsRoomWsConnected(); }

CloudSession& LumivexCloudOnlineService::Session() { return _features->session; }
ProfileSync& LumivexCloudOnlineService::Profile() { return _features->profile; }
CloudPing& LumivexCloudOnlineService::Ping() { return _features->ping; }
LobbySocket& LumivexCloudOnlineService::Lobby() { return _features->lobby; }
LiveRoom& LumivexCloudOnlineService::Room() { return _features->room; }
LiveRoomList& LumivexCloudOnlineService::RoomList() { return _features->roomList; }
RoomFinder& LumivexCloudOnlineService::Finder() { return _features->finder; }
OnlineMail& LumivexCloudOnlineService::Mail() { return _features->mail; }
OnlineAuction& LumivexCloudOnlineService::Auction() { return _features->auction; }
OnlineShop& LumivexCloudOnlineService::Shop() { return _features->shop; }
OnlineLeaderboard& LumivexCloudOnlineService::Ranking() { return _features->ranking; }
CloudContext& LumivexCloudOnlineService::Context() { return *_features; }
RoundTripMeter& LumivexCloudOnlineService::RoundTrip() { return *_features->meter; }
LobbyReader& LumivexCloudOnlineService::LobbyMessages() { return _features->lobbyReader; }
RoomReader& LumivexCloudOnlineService::RoomMessages() { return _features->roomReader; }

// The answer holds for the moment only: a task should ask again after it resumes, as the session
// may have ended meanwhile.
LumivexCloudOnlineService* SignedInCloud() {
    return instance && instance->IsOnlineAuthenticated() ? instance.get() : nullptr;
}

} // namespace lumivex
