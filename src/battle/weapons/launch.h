#pragma once

#include "battle/weapons/weapon_shot.h"

namespace lumivex {

struct ProjectileLaunch;
class Crosshair;
class EffectsFacade;
class MeleeContacts;
class OrdnanceFacade;

bool LaunchesProjectiles(WeaponClass weaponClass);

/// The attacks that are not resolved at once: combo swings of melee weapons, and projectiles.
class Launch {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        Crosshair& Targeting;
        OrdnanceFacade& Ordnance;
        MeleeContacts& Melee;
    };
    Launch(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// The next of three combo steps. It sets the shot timer itself.
    void Swing(const WeaponShot& shot);
    /// Aims a projectile so that its arc ends where the crosshair is.
    void LaunchProjectile(const WeaponShot& shot);

private:
    void PlaySwingClip(const WeaponShot& shot, std::string_view clip, float interval);
    void ShowSwingTrail(const WeaponShot& shot, int comboStep);
    void StrikeDeployables(float reach, int nominalDamage);
    void AddChemistExtras(WeaponClass weaponClass, ProjectileLaunch& launch) const;
    void PrepareBowArrow();

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
