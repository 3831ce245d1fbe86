#include "battle/feeds/feeds_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct FeedsFacade::Features {
    Features(BattleState&, const Lower&) {}
};

FeedsFacade::FeedsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
FeedsFacade::~FeedsFacade() = default;

void FeedsFacade::ResetForMatch() {}

} // namespace lumivex
