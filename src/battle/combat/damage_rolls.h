#pragma once

namespace lumivex {

struct BattleState;

/// The damage of one hit: the nominal value, give or take 5 %.
int RollWeaponStatDamageVariance(BattleState& state, int nominalDamage);

/// The one rule for critical hits. The probes' crit mode overrides it, `forceCrit` included.
bool RollWeaponStatCritical(const BattleState& state, float critChance, bool forceCrit = false);

} // namespace lumivex
