#pragma once

#include "engine/space.h"

#include <string_view>

namespace lumivex {

struct BattleState;
class CombatFacade;
class EffectsFacade;

/// What the HUD's arrow points at: "move", "aim", "fire", "fly", "skill" or "chest". Empty outside the
/// tutorial.
std::string_view GetTutorialHintKey(const BattleState& state);

/// The practice yard of a new player and its six steps.
class Tutorial {
public:
    Tutorial(BattleState& state, EffectsFacade& effects, CombatFacade& combat)
        : _state(state), _effects(effects), _combat(combat) {}

    /// Builds targets, gate and reward chest where there is the most space, and turns the hero towards them.
    void BuildNoviceTutorialCourse();
    /// Once per frame of a tutorial battle, with that frame's movement and look input.
    void UpdateTutorialProgress(float dt, const glm::vec2& move, const glm::vec2& look);

private:
    glm::vec3 MostOpenDirection() const;
    glm::vec3 GroundAt(const glm::vec3& point) const;
    void BuildTargets(const glm::vec3& start, const glm::vec3& forward);
    void BuildGate(const glm::vec3& start, const glm::vec3& forward);
    void BuildChest(const glm::vec3& start, const glm::vec3& forward);
    bool IsStepDone(const glm::vec2& move, const glm::vec2& look) const;
    void Complete();

    BattleState& _state;
    EffectsFacade& _effects;
    CombatFacade& _combat;
};

} // namespace lumivex
