#pragma once

#include "engine/input.h"
#include "engine/space.h"

namespace lumivex {

struct BattleState;

/// The fraction of the maximum at and below which health counts as low.
inline constexpr float kLowHealthFraction = 0.3f;
/// The take-off is animated while more than this is left of the rise.
inline constexpr float kVisibleRiseSeconds = 0.12f;

/// The key went down in this frame, and not as part of a chat message.
bool WasKeyPressed(eng::Key key);

/// Whether the last move met ground.
bool IsGrounded(const BattleState& state);
/// On the ground, and neither launched by a blast nor taking off.
bool IsFirmlyGrounded(const BattleState& state);
bool HasLowHealth(const BattleState& state);

/// The world direction of the stick as seen from the camera; straight ahead while its squared length is
/// within the dead zone.
glm::vec3 StickDirection(const glm::vec2& stick, float cameraYaw, float squaredDeadZone);
/// Own velocity, lunge and knockback together.
glm::vec3 CombinedVelocity(const BattleState& state);
/// Measured from the snapped ground point, which lies a little above the floor.
float HeightOverGround(const BattleState& state, float maxStepUp);

} // namespace lumivex
