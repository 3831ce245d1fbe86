#pragma once

#include "engine/space.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"

namespace lumivex {

/// The rating of a class that wears this card, as shown in the lobby and sent to the leaderboard.
inline int CombatPower(LumivexGameSystems& systems, Occupation occupation, int cardSid) {
    constexpr float kBase = 2200, kPerBonusHp = 1.4f;
    constexpr int kPerRefitLevel = 185;
    const int refit = kPerRefitLevel * systems.Weapons().GetEffectiveVisualRefitLevel(occupation, 0);
    const float bonusHp = systems.Stats().GetBonusMaxHp(cardSid);
    return eng::roundEven(bonusHp * kPerBonusHp + kBase + static_cast<float>(refit));
}

} // namespace lumivex
