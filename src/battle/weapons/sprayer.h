#pragma once

#include "battle/weapons/weapon_shot.h"

namespace lumivex {

class ActorDamage;
class Crosshair;
class Deployables;
class Vfx;

/// The chemist's sprayer: every shot hits everything in a cone.
class Sprayer {
public:
    struct Dependencies {
        Vfx& Fx;
        Crosshair& Targeting;
        ActorDamage& ToActors;
        Deployables& Placed;
    };
    Sprayer(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void Spray(const WeaponShot& shot);

private:
    void Hit(BotActor& victim, const WeaponDamage& damage);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
