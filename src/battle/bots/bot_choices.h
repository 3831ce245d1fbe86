#pragma once

#include "engine/space.h"

namespace lumivex {

struct BattleState;
struct BotActor;
struct BotStep;
struct BotTarget;
class SkillsFacade;

/// Where a bot heads: for the mode's objective, else for its target, else for its patrol point.
glm::vec3 ResolveBotModeObjectiveGoal(const BattleState& state, const BotActor& bot, const BotTarget& target);

/// Decides when a bot casts its two class skills, and counts their cooldowns down.
class BotChoices {
public:
    BotChoices(BattleState& state, SkillsFacade& skills) : _state(state), _skills(skills) {}

    void UpdateBotSkills(const BotStep& step);

private:
    bool WantsFirstSkill(const BotStep& step) const;
    bool IsHealingNeeded(const BotActor& healer) const;

    BattleState& _state;
    SkillsFacade& _skills;
};

} // namespace lumivex
