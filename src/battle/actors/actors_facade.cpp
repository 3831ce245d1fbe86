#include "battle/actors/actors_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct ActorsFacade::Features {
    Features(BattleState&, const Lower&) {}
};

ActorsFacade::ActorsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
ActorsFacade::~ActorsFacade() = default;

void ActorsFacade::ResetForMatch() {}

} // namespace lumivex
