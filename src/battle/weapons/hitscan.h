#pragma once

#include "battle/weapons/weapon_shot.h"

namespace lumivex {

class CombatFacade;
class Deployables;
class EffectsFacade;
class Scope;

/// One bullet or pellet of the local hero.
struct HitscanPellet {
    glm::vec3 Muzzle{0}; ///< where the streak starts
    eng::Ray AimRay;     ///< with the spread, and a unit direction
    float MaxDist = 0;
    WeaponDamage Damage;
    bool ForceCrit = false;
    lumivex::WeaponClass WeaponClass = lumivex::WeaponClass::Smg;
};

/// Resolves bullets at once. Targets are sought along the aim ray; only where that finds none do walls and
/// actors between the muzzle and the aimed point count.
class Hitscan {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        const Scope& Sights;
        CombatFacade& Combat;
        Deployables& Placed;
    };
    Hitscan(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void PerformHitscanShot(const HitscanPellet& pellet);
    /// Only knocks down a practice target of the tutorial. They have no body that a projectile or a spray
    /// could meet.
    void TestTutorialTargets(const HitscanPellet& pellet);

private:
    struct Impact;

    Impact Trace(const HitscanPellet& pellet) const;
    void TraceWorld(const eng::Ray& ray, float minDist, float& limit, Impact& impact) const;
    void TraceActors(const eng::Ray& ray, float minDist, float& limit, Impact& impact) const;
    void ShowStreak(const HitscanPellet& pellet, const glm::vec3& end);
    void ShowSniperTrail(const HitscanPellet& pellet, const glm::vec3& start, const glm::vec3& end);
    void HitActor(const HitscanPellet& pellet, const Impact& impact);
    void MaybeMarkWeakPoint(BotActor& victim, WeaponClass weaponClass);
    bool HitTutorialTarget(const HitscanPellet& pellet, float aimDistance);
    void HitSurface(const Impact& impact);
    void ShowImpact(std::string_view effect, const glm::vec3& point, const glm::vec3& facing,
                    float scale = 1);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
