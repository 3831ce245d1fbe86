#pragma once

#include "battle/state/battle_field.h"
#include "engine/physics.h"

#include <array>
#include <optional>

/// Rays of shots, blasts and sight against the world. Directions are unit vectors; nothing allocates.
namespace lumivex {

struct BattleState;

/// The buffer of one cast. Keep it on the stack.
using CombatHits = std::array<eng::Hit, 32>;

/// What combat rays pass through: air walls, water, sky, clouds, and the local hero when asked.
bool IsIgnoredCombatRayCollider(const BattleState& state, const eng::Object* object, bool ignorePlayer);

/// What a combat ray passes through besides the scenery above.
struct RayIgnores {
    const eng::Object* TargetRoot = nullptr; ///< with everything below it
    bool LocalPlayer = true;
};

/// The nearest hit that is not ignored.
std::optional<eng::Hit> RaycastCombatWorld(const BattleState& state, const eng::Ray& ray, float distance,
                                           const RayIgnores& ignores = {});

/// Where the world blocks the segment. What lies within 0.14 of its end doesn't block.
std::optional<glm::vec3> FindSightBlocker(const BattleState& state, const glm::vec3& from,
                                          const glm::vec3& to, const RayIgnores& ignores = {});
/// Whether it blocks none; much cheaper than finding out where.
bool HasCombatWorldLineOfSight(const BattleState& state, const glm::vec3& from, const glm::vec3& to,
                               const RayIgnores& ignores = {});

struct DeployableRayHit {
    DeployablePtr Deployable;
    float Distance = 0;
    glm::vec3 Point{0};
};
/// The nearest destructible deployable that belongs to the other side.
std::optional<DeployableRayHit> TryRaycastEnemyDeployable(const BattleState& state, const eng::Ray& ray,
                                                          float maxDist, BattleTeam attackerTeam);

} // namespace lumivex
