#pragma once

#include "engine/space.h"

namespace lumivex {

struct ActiveProjectile;
struct BattleState;
struct BotActor;
struct ProjectileHit;
class CombatFacade;
class Deployables;
class EffectsFacade;
class StuckArrows;

/// What arrows and bolts do when they arrive. A bolt deals all its damage, a bow arrow a fraction of it and
/// keeps the rest for its blast, a rain shaft nothing; then each sticks.
class ArrowImpacts {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        CombatFacade& Combat;
        Deployables& Placed;
        StuckArrows& Arrows;
    };
    ArrowImpacts(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void Resolve(const ActiveProjectile& arrow, const ProjectileHit& hit);

private:
    float DistanceToHero(const glm::vec3& point) const;
    void ResolveBolt(const ActiveProjectile& bolt, const ProjectileHit& hit);
    void StrikeWithBolt(const ActiveProjectile& bolt, const ProjectileHit& hit);
    void MaybeMakePuppet(BotActor& victim);
    void ResolveBowArrow(const ActiveProjectile& arrow, const ProjectileHit& hit);
    void ResolveRainShaft(const ActiveProjectile& shaft, const ProjectileHit& hit);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
