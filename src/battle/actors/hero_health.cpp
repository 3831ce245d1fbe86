/*
 * Rounds the hero's health, maximum and shield to whole numbers and sends them, with the shield's
 * unrounded remaining time, to the battle room; without a room it does nothing, so callers needn't
 * check.
 */
#include "battle/actors/hero_health.h"

#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "net/battle_room.h"

namespace lumivex {

void SendVitalsToRoom(const BattleState& state) {
    BattleRoom* room = state.Outside->Room;
    if (!room) return;
    const HeroVitals& vitals = *state.Vitals;
    room->SendRoomSkillStateSync(eng::roundEven(vitals.PlayerHp), eng::roundEven(vitals.PlayerMaxHp),
                                 eng::roundEven(vitals.PlayerShield), state.Status->ShieldTimer);
}

} // namespace lumivex
