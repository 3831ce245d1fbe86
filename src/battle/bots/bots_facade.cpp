#include "battle/bots/bots_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct BotsFacade::Features {
    Features(BattleState&, const Lower&) {}
};

BotsFacade::BotsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
BotsFacade::~BotsFacade() = default;

void BotsFacade::ResetForMatch() {}

} // namespace lumivex
