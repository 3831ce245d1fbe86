#pragma once

#include "engine/object.h"

#include <optional>
#include <vector>

namespace lumivex {

class ActorsFacade;
class BattleRoom;
class Deployables;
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
        Deployables& Placed;
    };
    RoomEvents(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// Cheap enough for every frame, so that a cloud client that is created later is picked up. The
    /// subscriptions outlive the match; every handler checks that a battle runs.
    void EnsureOnlineBattleEventsBound();
    /// Scores, boss stage and match clock. When the client has just joined the match, also the countdown, its
    /// own kills and deaths, and the objectives.
    void ApplyOnlineRoomSnapshotToBattle(const CloudRoomDto& meta, bool isInitialBattleLoad);
    /// At the start of a match, whose room may have been lost while it was loading.
    void EnterMatch();
    /// Call it every frame, also after the end, whose table lists all members. It compares the match with
    /// what the room plays, so nothing is missed for good while the connection is broken.
    void FollowRoom();

    void ResetForMatch() {
        _isInRoom = false;
        _reportedWinner.reset();
    }

private:
    void HandleOnlineRoomRosterUpdatedInBattle();
    void HandleOnlineMatchResult(const RoomMatchResult& result);

    void PlayOnAlone();
    void JoinMatch(const CloudRoomDto& record);
    void ForgetMatch();
    void EndWithRoom(const CloudRoomDto& record);
    bool HasLocalSideWon(const CloudRoomDto& record) const;
    bool OthersPlayOn() const;

    void TakeClocks(const CloudRoomDto& meta);
    void CorrectClocks(const CloudRoomDto& meta);
    void TakeBossStage(int stage);
    void TakeOwnTally();
    void RemoveBots();
    void RemoveAbsentMembers(const BattleRoom& room);
    void ShowMembers(const BattleRoom& room);
    void GreetNewcomers();

    BattleState& _state;
    Dependencies _uses;
    const BattleRoom* _boundRoom = nullptr;
    bool _isInRoom = false;     ///< it has the room's word on this match, and gets all that happens there
    double _membersShownAt = 0; ///< unscaled
    std::optional<int> _reportedWinner; ///< a room team; the match isn't over yet as far as this client sees
    std::vector<eng::Subscription> _subscriptions;
};

} // namespace lumivex
