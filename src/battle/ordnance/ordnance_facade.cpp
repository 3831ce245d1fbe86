#include "battle/ordnance/ordnance_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct OrdnanceFacade::Features {
    Features(BattleState&, const Lower&) {}
};

OrdnanceFacade::OrdnanceFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
OrdnanceFacade::~OrdnanceFacade() = default;

void OrdnanceFacade::ResetForMatch() {}

} // namespace lumivex
