#pragma once

namespace lumivex {

class ActorDamage;
class EffectsFacade;
struct BattleState;

/// The end of the hero's shield, and the explosion of his energy barrier.
class ShieldBreak {
public:
    ShieldBreak(BattleState& state, EffectsFacade& effects, ActorDamage& damage)
        : _state(state), _effects(effects), _damage(damage) {}

    /// Ends the shield that `HeroBuffs` gave. An armed barrier explodes.
    void EndPlayerShield();
    /// Disarms the barrier, then pushes and hurts every enemy within 5 m.
    void TriggerPlayerShieldBreakExplosion();

private:
    BattleState& _state;
    EffectsFacade& _effects;
    ActorDamage& _damage;
};

} // namespace lumivex
