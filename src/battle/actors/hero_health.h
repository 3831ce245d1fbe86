#pragma once

namespace lumivex {

struct BattleState;

/// Tells the room the hero's health and shield.
void SendVitalsToRoom(const BattleState& state);

} // namespace lumivex
