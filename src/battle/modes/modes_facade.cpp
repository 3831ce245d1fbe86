#include "battle/modes/modes_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct ModesFacade::Features {
    Features(BattleState&, const Lower&) {}
};

ModesFacade::ModesFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
ModesFacade::~ModesFacade() = default;

void ModesFacade::ResetForMatch() {}

} // namespace lumivex
