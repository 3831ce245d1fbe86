#pragma once

#include "content/teams.h"
#include "engine/record.h"

#include <map>
#include <optional>
#include <string_view>
#include <vector>

namespace lumivex {

class BattleRoom;
class Flags;
class MatchEnd;
class PeerAllowance;
class Treasure;
class TreasureCarry;
class Zombies;
struct BattleState;
struct CtfFlagpoleState;
struct RoomObjectiveSync;

/// The state of one flagpole, counted from 0. The owner is as the blue team sees it.
struct FlagReport {
    int pole = 0;
    GoalOwner owner = GoalOwner::Nobody;
    bool hoisted = false;
};
ENG_RECORD(FlagReport, pole, owner, hoisted)

/// The JSON text of an objective message. Blue and red are the room's teams; field names are the keys.
struct OnlineObjectiveStatePayload {
    GoalOwner domOwner = GoalOwner::Nobody; ///< as the blue team sees it
    float domGauge = 0;                     ///< positive leans to blue
    float domBlueRem = 0, domRedRem = 0;
    int treasureCarrierSlot = 0; ///< 0 when nobody carries the chest, below 0 for a bot
    float treasureX = 0, treasureY = 0, treasureZ = 0;
    bool hasTreasureCoords = false;
    std::vector<FlagReport> flags; ///< all from the host; from a guest the one that he has just taken
    // Of a zombie match. The room's scores only rise, so the living are counted here.
    int survivors = 0, mutants = 0;
    bool outbreak = false, outbreakIsOver = false, survivorsWon = false;
};
ENG_RECORD(OnlineObjectiveStatePayload, domOwner, domGauge, domBlueRem, domRedRem, treasureCarrierSlot,
           treasureX, treasureY, treasureZ, hasTreasureCoords, flags, survivors, mutants, outbreak,
           outbreakIsOver, survivorsWon)

/// Scores, boss stage, domination, flags and treasure between the members. The host runs the rules for
/// everybody; a guest reports what his own hero does. Scores only rise and countdowns only fall.
class ObjectiveSync {
public:
    struct Rules {
        TreasureCarry& Carry;
        Treasure& Chest;
        Flags& Flagpoles;
        Zombies& Infection;
        MatchEnd& End;
        PeerAllowance& Allowance;
    };
    ObjectiveSync(BattleState& state, const Rules& rules) : _state(state), _rules(rules) {}

    /// Checks for changes four times a second, and at once when the hero has taken or lost an objective.
    void Step(BattleRoom& room, float dt);
    /// Sends what the room doesn't know yet.
    void SendChanges(BattleRoom& room);

    void HandleRemoteObjectiveFullSyncPacket(const RoomObjectiveSync& message);
    /// Raises the local scores, and notes that the room has these.
    void TakeRoomScores(int roomBlue, int roomRed);
    /// From the room's record, when this client joins the match, which may be over. A text that can't be read
    /// changes nothing.
    void TakeObjectives(std::string_view objectiveJson);
    /// Only how long each side has held the zone. Another host may have counted on while this client was
    /// away.
    void TakeHoldingTimes(std::string_view objectiveJson);
    /// Before whoever has played on alone joins the match again: all objectives are as at its start.
    void Forget();
    /// After a break the room may know something else than what it was told last.
    void TellAnew() { _room = {.TreasureCarrierSlot = kUnknownSlot}; }

    void ResetForMatch() { _room = {}; }

private:
    static constexpr int kUnknownSlot = -1000; ///< below those of all bots
    /// The start values make the first check of a match send.
    struct KnownToRoom {
        float SinceCheck = 0;
        int ScoreBlue = -1, ScoreRed = -1;
        int BossStage = -1;
        int TreasureCarrierSlot = 0;
        GoalOwner ZoneOwner = GoalOwner::Nobody; ///< as the host has reported it
        std::map<int, double> OwnFlagsUntil;     ///< by pole; unscaled time
    };

    /// Of a payload: the room's record, or the message of a member.
    enum class Source { Record, Member };
    void Take(std::string_view objectiveJson, Source source);
    std::optional<OnlineObjectiveStatePayload> ReadFromOwnSide(std::string_view objectiveJson) const;

    int OwnCarrierSlot(const BattleRoom& room) const;
    bool HasTreasureNews(const BattleRoom& room) const;
    bool HasNews(const BattleRoom& room) const;
    OnlineObjectiveStatePayload DescribeObjectives(const BattleRoom& room) const;
    void ForgetPointsUnderWay(BattleTeam team, int reportedPoints);
    void TakeTreasure(const OnlineObjectiveStatePayload& payload, const BattleRoom& room);
    void HandChestTo(int slotId, const BattleRoom& room);
    void TakeDomination(const OnlineObjectiveStatePayload& payload, Source source);
    bool IsMemberAt(const CtfFlagpoleState& pole, GoalOwner side) const;
    void TakeFlags(const std::vector<FlagReport>& flags, Source source);
    void TakeOutbreak(const OnlineObjectiveStatePayload& payload);

    BattleState& _state;
    Rules _rules;
    KnownToRoom _room;
};

} // namespace lumivex
