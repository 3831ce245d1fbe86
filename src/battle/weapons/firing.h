#pragma once

#include "battle/weapons/weapon_shot.h"

namespace lumivex {

struct FusionBonuses;
class ActorsFacade;
class Dash;
class EffectsFacade;
class Hitscan;
class Launch;
class Recoil;
class Sprayer;
class ViewFacade;
class WeaponSlots;

/// One pull of the trigger: cadence, ammunition, clip and sound, then the attack of the weapon's class.
class Firing {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        ViewFacade& View;
        ActorsFacade& Actors;
        Recoil& Kick;
        WeaponSlots& Slots;
        Hitscan& Bullets;
        Dash& Spurt;
        Launch& Launcher;
        Sprayer& Spray;
    };
    Firing(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// The caller checks the shot timer, the reload and the magazine.
    void FireWeapon();

private:
    /// In the park, and while another rocket launcher still cools down.
    bool IsRefused();
    bool FinishDashInstead();
    /// `widening` multiplies the spread.
    void Shoot(const WeaponShot& shot, float widening);
    void SpendRound(WeaponClass weaponClass, float interval);
    void ShowShot(const WeaponShot& shot, float interval);
    WeaponDamage ComputeDamage(WeaponClass weaponClass, const FusionBonuses& fusion) const;
    float ComputeSpread(WeaponClass weaponClass) const;
    glm::vec3 MuzzlePoint() const;
    void FirePellets(const WeaponShot& shot, int count, float spread);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
