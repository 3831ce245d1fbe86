#pragma once

#include "engine/space.h"

#include <optional>
#include <span>

namespace eng {
class CharacterController;
class Object;
struct Hit;
} // namespace eng

/// Where one can stand. Every snapped point lies `kGroundLift` above the floor.
namespace lumivex {

struct ArenaLayout;
struct BattleState;

inline constexpr float kGroundLift = 0.14f;
/// The step-up with which `SnapGroundLocal` places something anywhere.
inline constexpr float kFreeGroundSearch = 999;
inline constexpr int kMaxFloorHits = 32;

/// The surfaces straight below a point that are ground and flat enough, the highest first, in the buffer.
std::span<eng::Hit> FloorsBelow(const glm::vec3& from, float length, float minNormalY,
                                std::span<eng::Hit> buffer);

bool ContainsDeadBox(const eng::Bounds& box, const glm::vec3& point, float floorRefY);
/// With the base grace, points within 3.5 of a base are never dead.
bool IsInDeadVolume(const BattleState& state, const glm::vec3& point, bool ignoreBaseGrace);

bool IsPointInsideArenaRect(const ArenaLayout& arena, const glm::vec3& point, float margin);
/// An axis that is too narrow for the inset keeps its whole width.
glm::vec3 ClampIntoArenaRect(const ArenaLayout& arena, const glm::vec3& point, float inset);

/// Nothing but the local hero is in the way of a body that stands there.
bool HasWalkableHeadroom(const BattleState& state, const glm::vec3& foot);
bool HasSlimWalkableHeadroom(const BattleState& state, const glm::vec3& foot, float radius);

struct WalkableSearch {
    float RayTop = 0; ///< above the point
    float RayLength = 0;
    float MaxFloorDeviation = 0; ///< from the arena's floor height; 0 is no limit
    bool IgnoreBaseGrace = false;
    float MaxClimb = 0; ///< above the point; 0 is no limit
};
/// The floor below or above the point that has headroom and is not deadly, the nearest in height first.
std::optional<glm::vec3> TrySnapWalkableNear(const BattleState& state, const glm::vec3& approx,
                                             const WalkableSearch& search);
/// Only on "_SolidCol" meshes; a cramped spot is a last resort here, not refused.
std::optional<glm::vec3> TrySnapSolidFloorNear(const BattleState& state, const glm::vec3& approx,
                                               float maxVertDiff);
/// A standing point at or around a base of the navigation data.
std::optional<glm::vec3> TrySnapNavAnchor(const BattleState& state, const glm::vec3& approx);

/// With a step-up below 50 it follows the ground and returns the point unchanged where there is none. From 50
/// on it searches freely and falls back to the higher of the point and `fallbackY`.
glm::vec3 SnapGroundLocal(const BattleState& state, const glm::vec3& approx, float fallbackY,
                          float maxStepUp);
glm::vec3 FindNearestWalkablePoint(const BattleState& state, const glm::vec3& desired);
glm::vec3 RandomArenaPoint(const BattleState& state);

/// Moves without sweeping the controller through what lies between. The controller may be null.
void Teleport(eng::Object& actor, eng::CharacterController* controller, const glm::vec3& position);
/// Lets the body of somebody who died in the air fall to the ground below, if there is any.
void DropBody(const BattleState& state, eng::Object& body, float& verticalVel, float dt);
/// Keeps the hero inside the arena's rectangle, and lifts it back onto a floor that it has sunk into.
void EnforceCharacterGroundFloorSafety(const BattleState& state, eng::Object* actor,
                                       eng::CharacterController* controller, float& vertVel, bool isFlying);

} // namespace lumivex
