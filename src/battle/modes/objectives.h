#pragma once

namespace lumivex {

struct BattleState;
class CombatFacade;
class Domination;
class EffectsFacade;
class Flags;
class Treasure;
class Zombies;

/// Runs the rules of the selected mode, and the hazards of a boss arena.
class Objectives {
public:
    struct Rules {
        Domination& CapturePoint;
        Flags& Flagpoles;
        Treasure& Chest;
        Zombies& Infection;
    };

    Objectives(BattleState& state, EffectsFacade& effects, CombatFacade& combat, const Rules& rules)
        : _state(state), _effects(effects), _combat(combat), _rules(rules) {}

    /// Once per running frame, after the local player's.
    void UpdateModeObjectives(float dt);
    /// The HUD's objective button.
    void RequestObjectiveInteract();

private:
    void UpdateBossArena(float dt);

    BattleState& _state;
    EffectsFacade& _effects;
    CombatFacade& _combat;
    Rules _rules;
};

} // namespace lumivex
