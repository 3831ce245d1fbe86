/*
 * Rolls the two random parts of a weapon hit: how far the damage strays from its nominal value,
 * and whether it is critical. The probes in the battle state can take the chance out of both.
 */
#include "battle/combat/damage_rolls.h"

#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "engine/random.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>

namespace lumivex {

int RollWeaponStatDamageVariance(BattleState& state, int nominalDamage) {
    int damage = std::max(nominalDamage, 1);
    const DamageBand band = ComputeWeaponDamageVarianceBand(damage);
    if (!state.Probes->DebugForceVarianceCenterMode && band.Max > band.Min) {
        // A nominal 100 rolls between 95 and 105, then the band clamps the rounded result.
        const int rolled = eng::roundEven(static_cast<float>(damage) * state.Random.range(0.95f, 1.05f));
        damage = std::clamp(rolled, band.Min, band.Max);
    }
    return damage;
}

bool RollWeaponStatCritical(const BattleState& state, float critChance, bool forceCrit) {
    switch (state.Probes->DebugForceCritRollMode) {
    case CritRollMode::Never:
        return false;
    case CritRollMode::Always:
        // A hit with no crit chance stays normal here, even if forced.
        return critChance > 0.0001f;
    case CritRollMode::Random:
        break;
    }
    return forceCrit || state.Random.chance(critChance);
}

} // namespace lumivex
