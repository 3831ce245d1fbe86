#pragma once

namespace lumivex {

struct BattleState;
class HeroDamage;

/// Keeps the hero in the playable arena: warns at its edge, rescues him from dead volumes, or kills him.
class ArenaBounds {
public:
    ArenaBounds(BattleState& state, HeroDamage& damage) : _state(state), _damage(damage) {}

    void RememberSafePosition();
    /// False when the hero has left the arena and died of it.
    bool Enforce();

private:
    BattleState& _state;
    HeroDamage& _damage;
};

} // namespace lumivex
