#include "battle/showroom/showroom_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct ShowroomFacade::Features {
    Features(BattleState&, const Lower&) {}
};

ShowroomFacade::ShowroomFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
ShowroomFacade::~ShowroomFacade() = default;

void ShowroomFacade::ResetForMatch() {}

} // namespace lumivex
