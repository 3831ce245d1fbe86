#pragma once

namespace eng {
class Object;
}

namespace lumivex {

class MatchQueue;

/// The older layout of the arena tab: queue modes and a grid of maps on one page. No screen opens it.
void BuildTab0ArenaAndRooms(eng::Object& panel, MatchQueue& queue);

} // namespace lumivex
