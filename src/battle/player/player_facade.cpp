#include "battle/player/player_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct PlayerFacade::Features {
    Features(BattleState&, const Lower&) {}
};

PlayerFacade::PlayerFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
PlayerFacade::~PlayerFacade() = default;

void PlayerFacade::ResetForMatch() {}

} // namespace lumivex
