#pragma once

#include "battle/state/hero_loadout.h"

#include <optional>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class Pickups;
class Roster;
class WeaponsFacade;

/// Zombie infection: the countdown, the outbreak, supply crates, the last survivors' hero and the end.
class Zombies {
public:
    Zombies(BattleState& state, EffectsFacade& effects, ActorsFacade& actors, CombatFacade& combat,
            WeaponsFacade& weapons, Pickups& pickups, Roster& participants)
        : _state(state), _effects(effects), _actors(actors), _combat(combat), _weapons(weapons),
          _pickups(pickups), _participants(participants) {}

    void UpdateAuthenticZombieModeLifecycle(float dt);

    /// Turns one or two bots into mutants, once per match. In a room only the host does.
    void TriggerAuthenticZombieOutbreak();
    void SpawnZombieAirDropSupplyCrate();
    /// Once per match, and only while the local player lives.
    void TransformLocalPlayerIntoZombieHero();

    /// Gives back the weapon that the hero's stick replaced.
    void ResetForMatch();

private:
    void ConvertMothers();

    BattleState& _state;
    EffectsFacade& _effects;
    ActorsFacade& _actors;
    CombatFacade& _combat;
    WeaponsFacade& _weapons;
    Pickups& _pickups;
    Roster& _participants;
    std::optional<WeaponSlotDef> _replacedWeapon;
};

} // namespace lumivex
