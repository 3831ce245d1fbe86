#pragma once

#include "content/teams.h"
#include "engine/record.h"

#include <string_view>

namespace lumivex {

class BattleRoom;
class PeerAllowance;
class TreasureCarry;
struct BattleState;
struct RoomObjectiveSync;

/// The JSON text of an objective message. Blue and red are the room's teams; field names are the keys.
struct OnlineObjectiveStatePayload {
    GoalOwner domOwner = GoalOwner::Nobody; ///< as the blue team sees it
    float domGauge = 0;                     ///< positive leans to blue
    float domBlueRem = 0, domRedRem = 0;
    int treasureCarrierSlot = 0; ///< 0 when no member carries the chest
    float treasureX = 0, treasureY = 0, treasureZ = 0;
    bool hasTreasureCoords = false;
};
ENG_RECORD(OnlineObjectiveStatePayload, domOwner, domGauge, domBlueRem, domRedRem, treasureCarrierSlot,
           treasureX, treasureY, treasureZ, hasTreasureCoords)

/// Scores, boss stage, domination and treasure between the members. Every client runs the objective rules
/// itself and tells the room what it has ahead of it; scores only rise and countdowns only fall.
class ObjectiveSync {
public:
    ObjectiveSync(BattleState& state, TreasureCarry& treasure, PeerAllowance& allowance)
        : _state(state), _treasure(treasure), _allowance(allowance) {}

    /// Checks for changes four times a second, and at once when the treasure changes hands.
    void Step(BattleRoom& room, float dt);
    /// Sends what the room doesn't know yet.
    void SendChanges(BattleRoom& room);

    void HandleRemoteObjectiveFullSyncPacket(const RoomObjectiveSync& message);
    /// Raises the local scores, and notes that the room has these.
    void TakeRoomScores(int roomBlue, int roomRed);
    /// From the payload of a room record; a text that can't be read changes nothing.
    void TakeDominationClocks(std::string_view objectiveJson);

    void ResetForMatch() { _room = {}; }

private:
    /// The start values make the first check of a match send.
    struct KnownToRoom {
        float SinceCheck = 0;
        int ScoreBlue = -1, ScoreRed = -1;
        int BossStage = -1;
        int TreasureCarrierSlot = -2;
    };

    int TreasureCarrierSlot(const BattleRoom& room) const;
    bool HasCarrierChanged(const BattleRoom& room) const;
    OnlineObjectiveStatePayload DescribeObjectives(const BattleRoom& room) const;
    void ForgetPointsUnderWay(BattleTeam team, int reportedPoints);
    void TakeTreasure(const OnlineObjectiveStatePayload& payload, const BattleRoom& room);
    void HandChestTo(int slotId);

    BattleState& _state;
    TreasureCarry& _treasure;
    PeerAllowance& _allowance;
    KnownToRoom _room;
};

} // namespace lumivex
