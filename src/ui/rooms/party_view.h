#pragma once
#include <string>

namespace eng {
class Object;
}

namespace lumivex {

class Invites;
class MatchQueue;
class RoomContext;
struct PartyState;

/// The battlefield party: up to eight players pick a mode and start on a random map. With mates in its room
/// the room starts the match; a lone player goes to the queue.
class PartyView {
public:
    PartyView(RoomContext& context, MatchQueue& queue, Invites& invites);

    void BuildV510ChienTruongToDoiView(eng::Object& panel);

private:
    void BuildSlots(eng::Object* list);
    void BuildButtons(eng::Object* list);
    void RemoveLocalMate(const std::string& name);
    void Leave();
    void Start();

    RoomContext& _context;
    PartyState& _party;
    MatchQueue& _queue;
    Invites& _invites;
    std::string _chatDraft;
};

} // namespace lumivex
