#pragma once

#include "battle/arena/body_ray.h"

/// A boss is hit by spheres on its bones: weak points, body and armor.
namespace lumivex {

struct BattleState;

/// Builds the spheres once per boss and family. The functions below call it themselves.
void EnsureBossPartHitboxesCached(const BattleState& state, const BotActor& boss);

/// Falls back to the model's bounds where the ray misses every sphere.
std::optional<BodyHit> EvaluateBossPartRayHit(const BattleState& state, const BodyRay& ray,
                                              const BotActor& boss);

/// Where the boss's plate belongs.
glm::vec3 GetBossLiveOverheadWorldPos(const BattleState& state, const BotActor& boss);

struct BossAimPoint {
    glm::vec3 Point{0};
    BossPart Part = BossPart::Body;
};
/// The nearest center of a weak point or body sphere; never armor.
BossAimPoint GetClosestBossVulnerablePoint(const BattleState& state, const BotActor& boss,
                                           const glm::vec3& fromPos);

} // namespace lumivex
