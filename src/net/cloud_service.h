#pragma once

#include "engine/object.h"
#include "net/cloud/cloud_state.h"

#include <memory>

namespace lumivex {

class CloudContext;      // cloud/cloud_context.h: what the features share
class CloudPing;         // cloud/cloud_ping.h: the HTTP ping and the probes
class CloudSession;      // cloud/cloud_session.h: bootstrap, forced return to login
class LiveRoom;          // cloud/live_room.h: the joined room, its socket, senders and events; a BattleRoom
class LiveRoomList;      // cloud/live_room_list.h: LiveRooms, LiveParks
class LobbyReader;       // cloud/lobby_reader.h: what lobby messages do
class LobbySocket;       // cloud/lobby_socket.h: world chat, invitations, list requests
class OnlineAuction;     // cloud/online_auction.h
class OnlineLeaderboard; // cloud/online_leaderboard.h
class OnlineMail;        // cloud/online_mail.h: mail claims and gift codes
class OnlineShop;        // cloud/online_shop.h: shop overrides, chest purchases
class ProfileSync;       // cloud/profile_sync.h: SaveProfileToCloudAsync, PullGmSyncNowAsync
class RoomFinder;        // cloud/room_finder.h: creating rooms, matchmaking
class RoomReader;        // cloud/room_reader.h: what room messages do
class RoundTripMeter;    // cloud/round_trip_meter.h

/// The one client of the cloud service. Everything is called on the main thread, and tasks resume there. A
/// task may be dropped: its work goes on. `OnlineLobbyPlayers` and `CachedLeaderboard` are kept in the player
/// state's `Online`.
class LumivexCloudOnlineService final : public eng::Component {
public:
    LumivexCloudOnlineService();
    ~LumivexCloudOnlineService() override;

    /// Null before the start and after the end of the game.
    static LumivexCloudOnlineService* Instance();
    static LumivexCloudOnlineService& EnsureExists();

    void wake() override;
    void start() override;
    void update() override;
    void pauseChanged(bool paused) override;
    void destroyedNow() override;

    CloudState& State();
    CloudEvents& Events();
    bool IsOnlineAuthenticated() const;
    const std::string& Username() const;
    int LastPingMs() const;
    bool IsLobbyWsConnected() const;
    bool IsRoomWsConnected() const;

    /// Leaves the room and closes both sockets. The session stays signed in.
    void DisconnectAllOnlineSockets();

    CloudSession& Session();
    ProfileSync& Profile();
    CloudPing& Ping();
    LobbySocket& Lobby();
    LiveRoom& Room();
    LiveRoomList& RoomList();
    RoomFinder& Finder();
    OnlineMail& Mail();
    OnlineAuction& Auction();
    OnlineShop& Shop();
    OnlineLeaderboard& Ranking();

    // For staging hooks and tests.
    CloudContext& Context();
    RoundTripMeter& RoundTrip();
    LobbyReader& LobbyMessages();
    RoomReader& RoomMessages();

private:
    struct Features;
    /// Shared with running tasks, which may outlive the component.
    std::shared_ptr<Features> _features;
};

/// The cloud client while a session is signed in, else null.
LumivexCloudOnlineService* SignedInCloud();

} // namespace lumivex
