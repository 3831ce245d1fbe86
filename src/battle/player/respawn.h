#pragma once

namespace lumivex {

class ActorsFacade;
struct BattleState;
class EffectsFacade;
class WeaponsFacade;

/// The time between the hero's death and his return.
class Respawn {
public:
    Respawn(BattleState& state, EffectsFacade& effects, ActorsFacade& actors, WeaponsFacade& weapons)
        : _state(state), _effects(effects), _actors(actors), _weapons(weapons) {}

    /// Every frame while the hero is dead.
    void Update(float dt);

private:
    void RestoreVitals();
    void RestoreLoadout();
    void RestoreLook();
    void PlaceAtSpawn();
    void Announce();

    BattleState& _state;
    EffectsFacade& _effects;
    ActorsFacade& _actors;
    WeaponsFacade& _weapons;
};

} // namespace lumivex
