#pragma once
#include "content/teams.h"
#include "engine/task.h"
#include "net/room_records.h"

#include <functional>
#include <string>
#include <vector>

namespace lumivex {

class Invites;
class RoomContext;
struct PracticeState;
struct V508PracticeRoomModel;

/// One side's column of a practice room. The local player comes first, then the members, then the bots.
struct PracticeSide {
    int Capacity = 0;
    bool HasLocalPlayer = false;
    std::vector<CloudRoomMemberDto> Members;
    int Bots = 0;

    int Humans() const { return static_cast<int>(Members.size()) + (HasLocalPlayer ? 1 : 0); }
    int Count() const { return Humans() + Bots; }
};
struct PracticeSides {
    PracticeSide Red, Blue;
};
/// The bots are spread evenly; those that fit on neither side are left out.
PracticeSides ArrangePracticeSides(const V508PracticeRoomModel& room,
                                   const std::vector<CloudRoomMemberDto>& others);

/// Copies the service's settings of a room into its model.
void TakePracticeRoomRecord(V508PracticeRoomModel& room, const CloudRoomDto& meta, RoomTeam localRoomTeam);
/// The map to play; a random room draws one.
int ResolvePracticeMap(const V508PracticeRoomModel& room);
/// Puts the room's match into the battle controller.
void SelectMatchOfPracticeRoom(const V508PracticeRoomModel& room, int mapIndex);

/// The practice room that the player waits in. Every control changes the local model first and tells the room
/// socket when it is open, so the view works the same without a service.
class PracticeRoom {
public:
    PracticeRoom(RoomContext& context, Invites& invites);

    /// Needs an active room.
    void BuildV508PracticeWaitingRoomView(eng::Object& panel);

private:
    using Action = void (PracticeRoom::*)(V508PracticeRoomModel&);

    /// A handler that runs the action on the room that is active at the time of the tap.
    std::function<void()> Handler(Action action);
    void BuildMapCard(eng::Object* root, const V508PracticeRoomModel& room);
    void BuildSide(eng::Object* parent, MapSide side, const PracticeSide& seats);
    void BuildButtons(eng::Object* parent);

    void OpenEditRoomSetup(V508PracticeRoomModel& room);
    void SwapSide(V508PracticeRoomModel& room);
    void AddBot(V508PracticeRoomModel& room);
    void RemoveBot(V508PracticeRoomModel& room);
    void Leave(V508PracticeRoomModel& room);
    void Start(V508PracticeRoomModel& room);
    eng::Routine StartOnSocketServer(int roomUid);

    RoomContext& _context;
    PracticeState& _practice;
    Invites& _invites;
    std::string _chatDraft;
};

} // namespace lumivex
