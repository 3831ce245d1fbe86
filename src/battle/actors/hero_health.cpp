#include "battle/actors/hero_health.h"

#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "net/battle_room.h"

#include <algorithm>
#include <utility>

namespace lumivex {

void SendVitalsToRoom(const BattleState& state) {
    BattleRoom* room = state.Outside->Room;
    if (!room) return;
    const HeroVitals& vitals = *state.Vitals;
    room->SendRoomSkillStateSync(eng::roundEven(vitals.PlayerHp), eng::roundEven(vitals.PlayerMaxHp),
                                 eng::roundEven(vitals.PlayerShield), state.Status->ShieldTimer);
}

void RemoveOverreactionBonus(BattleState& state) {
    constexpr float kMinMaxHp = 1500;
    if (state.Status->BioOverreactionBonusMaxHp <= 0.5f) return;
    HeroVitals& vitals = *state.Vitals;
    const float bonus = std::exchange(state.Status->BioOverreactionBonusMaxHp, 0.0f);
    vitals.PlayerMaxHp = std::max(vitals.PlayerMaxHp - bonus, kMinMaxHp);
    if (vitals.PlayerAlive) vitals.PlayerHp = std::clamp(vitals.PlayerHp, 1.0f, vitals.PlayerMaxHp);
}

} // namespace lumivex
