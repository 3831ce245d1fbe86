#include "battle/combat/combat_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct CombatFacade::Features {
    Features(BattleState&, const Lower&) {}
};

CombatFacade::CombatFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
CombatFacade::~CombatFacade() = default;

void CombatFacade::ResetForMatch() {}

} // namespace lumivex
