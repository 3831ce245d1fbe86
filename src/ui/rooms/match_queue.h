#pragma once
#include "engine/task.h"
#include "ui/rooms/queue_card.h"

#include <optional>
#include <string>
#include <vector>

namespace lumivex {

enum class QueueMode;
class LiveRoom;
class RoomContext;
struct CloudRoomCreateResponseDto;
struct CloudRoomDto;
struct QueueState;

/// The dialog in which the player waits for an online match. It asks the service for a room, shows who joins,
/// and launches the battle when the room is full or started, or with bots after the fallback time.
class MatchQueue {
public:
    explicit MatchQueue(RoomContext& context);

    /// Searches for the mode and map that are selected in the battle controller.
    void OpenMatchmakingQueueModal();
    /// Does nothing while the queue is closed.
    void UpdateMatchmakingQueueTick(float dt);
    void CancelOnlineMatchmakingQueue();
    /// Until the queue is opened again, neither a full room nor the fallback time launches the battle.
    void DisableAutoEnter() { _autoEnterEnabled = false; }

    bool IsMatchmakingQueueOpen() const;
    float MatchmakingElapsedSeconds() const { return _elapsed; }
    int MatchmakingRealPlayerCount() const { return _realPlayers; }
    /// Empty while the queue is closed.
    std::string CurrentMatchmakingStatusText() const;
    bool LastLaunchFilledWithBots() const { return _filledWithBots; }
    bool LastRunAttemptedOnline() const { return _attemptedOnline; }

private:
    struct Launch {
        bool NotifyServerStart, FillWithBots;
    };

    eng::Routine BeginRealPlayerMatchmakingSearch(int run, QueueMode queue);
    void JoinRunningMatch(const CloudRoomCreateResponseDto& reply);
    void HandleMatchmakingServerRosterUpdated();
    void HandleMatchmakingServerMatchStarted(const CloudRoomDto* meta);
    void ShowStatus(int target);
    void DecideLaunch(int target);
    void RefreshMatchmakingLiveSlotsUi();
    void LaunchBattleFromMatchmakingQueue(const Launch& launch);
    void EndRun();
    void HandleClosed();

    RoomContext& _context;
    QueueState& _state;
    std::optional<QueueCard> _card;
    std::vector<eng::Subscription> _roomEvents;
    int _run = 0; ///< a search that started with a different value stops
    float _elapsed = 0;
    int _realPlayers = 1;
    bool _autoEnterEnabled = true;
    bool _filledWithBots = false, _attemptedOnline = false;
};

} // namespace lumivex
