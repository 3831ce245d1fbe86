#pragma once

#include "engine/object.h"

#include <optional>
#include <vector>

namespace lumivex {

class ActorsFacade;
class BattleRoom;
class MatchEnd;
class NpcSnapshots;
class ObjectiveSync;
class Outbound;
class RemoteActions;
class RemoteCombat;
class RemoteMotion;
class Roster;
struct BattleState;
struct CloudRoomDto;
struct RoomMatchResult;

/// Connects the room's events to their handlers, and handles those about the room itself: its record, its
/// roster and the result of the match.
class RoomEvents {
public:
    struct Dependencies {
        ActorsFacade& Actors;
        MatchEnd& End;
        Roster& Participants;
        NpcSnapshots& Npcs;
        RemoteMotion& Motion;
        RemoteActions& Actions;
        RemoteCombat& Combat;
        ObjectiveSync& Objectives;
        Outbound& Sender;
    };
    RoomEvents(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// Cheap enough for every frame, so that a cloud client that is created later is picked up. The
    /// subscriptions outlive the match; every handler checks that a battle runs.
    void EnsureOnlineBattleEventsBound();
    /// Scores, boss stage and match clock. When the client has just joined the match, also the countdown, its
    /// own kills and deaths, and the objectives.
    void ApplyOnlineRoomSnapshotToBattle(const CloudRoomDto& meta, bool isInitialBattleLoad);
    /// Call it every frame, also after the end, whose table lists all members. It shows those who came, or
    /// changed their looks, faster than their allowance.
    void ShowLateLooks();
    /// Call it every frame. The other players of a room that was lost would stand still and take no damage,
    /// so they leave as if they had quit.
    void WatchConnection();
    /// Whoever has lost his line while the match was loading returns to it like everybody else.
    void BeginAway();

    void ResetForMatch() {
        _wasConnected = _matchIsOn = _isAway = _looksToShow = false;
        _reportedWinner.reset();
    }

private:
    void HandleOnlineRoomRosterUpdatedInBattle();
    void HandleOnlineMatchResult(const RoomMatchResult& result);
    void FinishIfOver();
    bool OthersPlayOn() const;

    void LetGoOfChest();
    void ReturnToMatch(const CloudRoomDto& meta);
    bool IsNextMatch(const CloudRoomDto& meta) const;
    void ForgetMatch();
    void TakeClocks(const CloudRoomDto& meta);
    void CorrectClocks(const CloudRoomDto& meta);
    void TakeBossStage(int stage);
    void TakeOwnTally();
    void RemoveBots();
    void RemoveDepartedMembers(const BattleRoom& room);
    void ShowMembers(const BattleRoom& room);
    void RepeatFinalState(const BattleRoom& room);

    BattleState& _state;
    Dependencies _uses;
    const BattleRoom* _boundRoom = nullptr;
    bool _wasConnected = false;
    bool _matchIsOn = false;   ///< as the room last said
    bool _isAway = false;      ///< from a match that the others play on
    bool _looksToShow = false; ///< of a member who has used up his allowance
    double _looksShownAt = 0;
    std::optional<int> _reportedWinner; ///< a room team; the match isn't over yet as far as this client sees
    std::vector<eng::Subscription> _subscriptions;
};

} // namespace lumivex
