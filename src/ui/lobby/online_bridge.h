#pragma once

#include "engine/object.h"
#include "engine/task.h"

#include <initializer_list>
#include <string>
#include <vector>

namespace lumivex {

class LiveRoom;
class LumivexCloudOnlineService;
class MobileUIManager;
class PartyNotices;
enum class ArenaView;
struct CloudRoomDto;
struct RoomChatLine;

/// Turns the events of the cloud client into lobby state, toasts and rebuilds.
class OnlineBridge {
public:
    OnlineBridge(MobileUIManager& ui, PartyNotices& notices) : _ui(ui), _notices(notices) {}

    /// Creates the cloud client when it is missing. Binds once.
    void EnsureOnlineServiceEventsBound();
    /// Enters the match that the player's room has started, and runs the rebuild that room events asked for:
    /// once a frame, and not under a finger, whose tap it would eat.
    void Step();

    /// The network manager's room list changed.
    void HandleRoomListUpdated();

private:
    template <class Event, class Handler> void Bind(Event& event, Handler handler) {
        _subscriptions.push_back(event.subscribe(handler));
    }
    void BindLobbyEvents(LumivexCloudOnlineService& cloud);
    void BindRoomEvents(LiveRoom& room);
    void BindRequests(LumivexCloudOnlineService& cloud);
    void HandleAnnouncement(const std::string& sender, const std::string& text);
    void HandleRoomsOrParks(LumivexCloudOnlineService& cloud);
    void HandleRoster(const LiveRoom& room);
    void HandleRoomChat(const RoomChatLine& line);
    /// Whatever the player missed of its start, he is led into the match that his room plays.
    void EnterDueMatch();
    void WatchRoomConnection();
    bool IsArenaShown() const;
    bool IsSettingUpRoom() const;
    void RequestRebuildIn(std::initializer_list<ArenaView> views);

    MobileUIManager& _ui;
    PartyNotices& _notices;
    std::vector<eng::Subscription> _subscriptions;
    eng::RoutineHandle _rebuild; ///< for data of the service
    bool _roomConnected = false;
};

} // namespace lumivex
