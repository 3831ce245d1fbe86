#pragma once
#include "battle/state/match_setup.h"

namespace eng {
class Object;
}

namespace lumivex {

class MatchQueue;
class RoomContext;

/// The lobby of the zombie mode: a sub-mode, one of its maps, then the queue or the match at once.
class ZombieView {
public:
    ZombieView(RoomContext& context, MatchQueue& queue) : _context(context), _queue(queue) {}

    /// Selects the stored sub-mode with one of its maps, and turns to the first page.
    void Enter();
    void BuildV510LacVienZombieOnlyView(eng::Object& panel);

private:
    void SelectMatch() const;
    void BuildSubModeTabs(eng::Object* parent);
    void BuildButtons(eng::Object* parent);

    RoomContext& _context;
    MatchQueue& _queue;
    int _subMode = kZombieInfection;
    int _mapPage = 0;
};

} // namespace lumivex
