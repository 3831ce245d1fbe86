#pragma once

#include "battle/ordnance/projectile.h"

#include <optional>
#include <span>
#include <vector>

namespace lumivex {

struct BattleState;
class ArrowImpacts;
class Explosions;
class ProjectileModels;
class StuckArrows;

/// Rockets, grenades, shells, arrows and bolts from their launch to their impact.
class Projectiles {
public:
    Projectiles(BattleState& state, ProjectileModels& models, StuckArrows& arrows, ArrowImpacts& impacts,
                Explosions& explosions)
        : _state(state), _models(models), _arrows(arrows), _impacts(impacts), _explosions(explosions) {}

    /// Everything that flies starts here, and the others see it fly, too.
    void SpawnProjectile(ProjectileLaunch launch);
    /// Explodes the copy of what that actor has launched, at the place that his client tells. False if there
    /// is none.
    bool ExplodeCopy(const BotActor& shooter, ExplosionKind kind, const glm::vec3& pos);
    /// The next launch takes the level if it is the local player's bow arrow; any launch uses it up.
    void ArmSmokeArrow(int skillLv) { _nextBowArrowSmokeSkillLv = skillLv; }

    /// Answers a detonate request, burns the fuses of stuck arrows and moves all projectiles.
    void UpdateProjectiles(float dt);

    // The local player's launcher shells and stuck explosive arrows wait for his detonation.

    /// Arrows count whatever their age.
    int CountPlayerRemoteOrdinanceReady(float minAgeSec) const;
    void DetonateAllPlayerRemoteOrdinance();
    void QueueDetonateAllRemoteOrdinance();

    /// In launch order.
    std::span<const ActiveProjectile> Active() const { return _projectiles; }
    /// Removes all projectiles without exploding any.
    void Clear();
    void ResetForMatch() { Clear(); }

private:
    /// A sphere around an actor that holds all of its hit shapes.
    struct ActorBounds {
        BotActor* Actor;
        glm::vec3 Center;
        float Radius;
    };

    void ShowToOthers(const ProjectileLaunch& launch) const;
    void GatherActorBounds();
    /// Where the projectile ends; none while it flies on or waits.
    std::optional<ProjectileHit> Fly(ActiveProjectile& projectile, float dt);
    std::optional<ProjectileHit> FindHit(ActiveProjectile& projectile, const glm::vec3& segment) const;
    std::optional<ProjectileHit> FindBodyHit(ActiveProjectile& projectile, const eng::Ray& ray, float length,
                                             bool endsAtWall) const;
    /// Takes the projectile out of the list, then lets it act.
    void End(std::size_t index, const ProjectileHit& hit);

    BattleState& _state;
    ProjectileModels& _models;
    StuckArrows& _arrows;
    ArrowImpacts& _impacts;
    Explosions& _explosions;
    std::vector<ActiveProjectile> _projectiles;
    std::vector<ActorBounds> _actorBounds; ///< valid during a step only
    int _nextBowArrowSmokeSkillLv = 0;
};

} // namespace lumivex
