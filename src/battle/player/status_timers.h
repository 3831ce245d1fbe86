#pragma once

namespace lumivex {

class ActorsFacade;
struct BattleState;
class CombatFacade;
class EffectsFacade;
class ModesFacade;
class WeaponsFacade;

/// Counts the hero's timers down, alive or dead, and applies their ends. Other features start them.
class StatusTimers {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        WeaponsFacade& Weapons;
        ModesFacade& Modes;
    };
    StatusTimers(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void Update(float dt);
    void TickSpawnProtection(float dt);

    // The parts of `Update` that manual stepping repeats.
    void TickShield(float dt);
    void TickMeleeCombo(float dt);
    void TickRoll(float dt);
    void TickDash(float dt);
    void TickTemporaryWeapons(float dt);

private:
    void TickSpread(float dt);
    void TickHealOverTime(float dt);
    void TickReconnaissance(float dt);
    void RecoverFromRecoil(float dt);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
