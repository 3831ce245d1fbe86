/*
 * Measures distances along an aim ray to what blocks it: first the world's colliders, then enemy
 * deployables in front of them. Results are distances from the ray's origin, and empty means
 * nothing counted between the limits.
 */
#include "battle/view/aim_rays.h"

#include "battle/arena/combat_rays.h"
#include "battle/state/battle_state.h"
#include "content/teams.h"
#include "engine/physics.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace lumivex {

float ElevationOf(const glm::vec3& direction) {
    return glm::degrees(std::atan2(direction.y, std::max(std::hypot(direction.x, direction.z), 0.0001f)));
}

std::optional<float> NearestWorldHitOnAimRay(const BattleState& state, const eng::Ray& ray, float nearLimit,
                                             float farLimit) {
    CombatHits hits;
    const auto count = static_cast<std::size_t>(eng::raycastAll(ray, farLimit, hits));
    std::optional<float> nearest;
    for (const eng::Hit& hit : std::span(hits).first(count)) {
        // The scan doesn't rely on the order of the hits. A hit exactly at the far limit is
        // dropped, one at the near limit counts.
        if (hit.distance < nearLimit || hit.distance >= nearest.value_or(farLimit)) continue;
        if (!IsIgnoredCombatRayCollider(state, hit.object(), true)) nearest = hit.distance;
    }
    return nearest;
}

std::optional<float> NearestObstacleOnAimRay(const BattleState& state, const eng::Ray& ray, float nearLimit,
                                             float farLimit) {
    const std::optional<float> world = NearestWorldHitOnAimRay(state, ray, nearLimit, farLimit);
    const auto deployable =
        TryRaycastEnemyDeployable(state, ray, world.value_or(farLimit), BattleTeam::Local);
    // With a wall at 20 m and a near limit of 4, a deployable at 12 m wins, while one at 3 m is
    // passed over for the wall.
    if (deployable && deployable->Distance >= nearLimit) return deployable->Distance;
    return world;
}

} // namespace lumivex
