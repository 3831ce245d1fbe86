#pragma once

namespace eng {
class Object;
}

namespace lumivex {

/// Gives the battle its room, and lets the network code ask what the battle has selected.
void LinkNetworkAndBattle(eng::Object& root);

} // namespace lumivex
