#include "battle/match/match_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct MatchFacade::Features {
    Features(BattleState&, const Lower&) {}
};

MatchFacade::MatchFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
MatchFacade::~MatchFacade() = default;

void MatchFacade::ResetForMatch() {}

} // namespace lumivex
