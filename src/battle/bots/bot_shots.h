#pragma once

#include "battle/state/battle_field.h"
#include "engine/space.h"

namespace lumivex {

struct BattleState;
struct BotStep;
struct BotWeapon;
class BossSkills;
class CombatFacade;
class EffectsFacade;
class OrdnanceFacade;

/// One shot that a bot has decided to fire.
struct BotShot {
    const BotWeapon& Weapon;
    int Damage = 0;
    bool IsCrit = false;
    bool IsHeadshot = false;
    glm::vec3 Muzzle{0};
    glm::vec3 AimPoint{0};
    glm::vec3 LeadVelocity{0}; ///< the target's, horizontal
};

/// What a bot's shot does: a rocket, a grenade, another projectile or rays.
class BotShots {
public:
    BotShots(BattleState& state, EffectsFacade& effects, CombatFacade& combat, OrdnanceFacade& ordnance,
             BossSkills& bosses)
        : _state(state), _effects(effects), _combat(combat), _ordnance(ordnance), _bosses(bosses) {}

    /// True when a projectile was launched, which ends the bot's frame.
    bool FireAtTarget(const BotStep& step, const BotShot& shot);
    void FireAtDeployable(const BotShot& shot, const DeployablePtr& deployable);

private:
    void LaunchMinionGrenade(const BotStep& step, const BotShot& shot);
    bool TryLaunchWeaponProjectile(const BotStep& step, const BotShot& shot);
    void FireHitscan(const BotStep& step, const BotShot& shot);
    void HitPlayer(const BotStep& step, const BotShot& shot, const glm::vec3& point, int damage,
                   bool isFirst);
    void HitActor(const BotStep& step, const BotShot& shot, const glm::vec3& point, int damage, bool isFirst);

    BattleState& _state;
    EffectsFacade& _effects;
    CombatFacade& _combat;
    OrdnanceFacade& _ordnance;
    BossSkills& _bosses;
};

} // namespace lumivex
