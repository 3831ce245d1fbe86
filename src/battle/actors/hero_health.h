#pragma once

/// Steps on the local hero's health that damage, deployables, skills and timers share.
namespace lumivex {

struct BattleState;

/// Tells the room the hero's health and shield.
void SendVitalsToRoom(const BattleState& state);
/// Takes back the maximum health that the chemist's overreaction lent. A living hero's health stays between 1
/// and the new maximum.
void RemoveOverreactionBonus(BattleState& state);

} // namespace lumivex
