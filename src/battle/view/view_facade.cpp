#include "battle/view/view_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct ViewFacade::Features {
    Features(BattleState&, const Lower&) {}
};

ViewFacade::ViewFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
ViewFacade::~ViewFacade() = default;

void ViewFacade::ResetForMatch() {}

} // namespace lumivex
