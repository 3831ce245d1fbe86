#include "battle/effects/effects_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct EffectsFacade::Features {
    explicit Features(BattleState&) {}
};

EffectsFacade::EffectsFacade(BattleState& state) : _features(std::make_unique<Features>(state)) {}
EffectsFacade::~EffectsFacade() = default;

void EffectsFacade::ResetForMatch() {}

} // namespace lumivex
