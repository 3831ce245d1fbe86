#pragma once

#include "engine/space.h"

#include <optional>

/// Ray tests that the crosshair, the aim assist and the camera's re-aiming share.
namespace lumivex {

struct BattleState;

/// Degrees above the horizon.
float ElevationOf(const glm::vec3& direction);

/// The distance of the nearest combat geometry between the two limits.
std::optional<float> NearestWorldHitOnAimRay(const BattleState& state, const eng::Ray& ray, float nearLimit,
                                             float farLimit);
/// The same, but enemy deployables count too.
std::optional<float> NearestObstacleOnAimRay(const BattleState& state, const eng::Ray& ray, float nearLimit,
                                             float farLimit);

} // namespace lumivex
