#include "battle/skills/skills_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct SkillsFacade::Features {
    Features(BattleState&, const Lower&) {}
};

SkillsFacade::SkillsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
SkillsFacade::~SkillsFacade() = default;

void SkillsFacade::ResetForMatch() {}

} // namespace lumivex
