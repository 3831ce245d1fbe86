#pragma once

namespace lumivex {

class ActorDamage;
class EffectsFacade;
struct BattleState;

/// The explosion of the hero's energy barrier.
class ShieldBreak {
public:
    ShieldBreak(BattleState& state, EffectsFacade& effects, ActorDamage& damage)
        : _state(state), _effects(effects), _damage(damage) {}

    /// Disarms the barrier, then pushes and hurts every enemy within 5 m.
    void TriggerPlayerShieldBreakExplosion();

private:
    BattleState& _state;
    EffectsFacade& _effects;
    ActorDamage& _damage;
};

} // namespace lumivex
