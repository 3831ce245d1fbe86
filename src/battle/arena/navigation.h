#pragma once

#include "engine/space.h"

namespace eng {
class Collider;
}

/// How bots get through a map. All of it works without navigation data too, by steering and sliding.
namespace lumivex {

struct BattleState;
struct BotActor;

bool IsSolidBotMovementCollider(const BattleState& state, const eng::Collider* collider);
/// Floors and slopes are no walls. One-sided geometry counts from either side.
bool IsBotWallBetweenPoints(const BattleState& state, const glm::vec3& a, const glm::vec3& b);

/// Prefers waypoints on the same floor that no wall hides; -1 without any.
int FindNearestConnectedWaypoint(const BattleState& state, const glm::vec3& pos, int avoidWpId = -1);
/// Refills the bot's `PathWaypoints`; empty means "walk straight". Too costly for every frame.
void ComputeWaypointPath(const BattleState& state, BotActor& bot, const glm::vec3& fromPos,
                         const glm::vec3& goalPos);

/// A free horizontal unit direction near the desired one.
glm::vec3 SteerBotDirectionAroundObstacles(const BattleState& state, const BotActor& bot,
                                           const glm::vec3& pos, const glm::vec3& desiredDir);
/// Where a body ends after the horizontal part of `delta`: along walls, on the walk mask, inside the bounds.
glm::vec3 MoveBotAvoidingWalls(const BattleState& state, const glm::vec3& pos, const glm::vec3& delta,
                               bool isBoss);
/// The nearest place at which the body touches no wall, for one that has dropped off a ledge. The place
/// itself when there is none nearby.
glm::vec3 StepClearOfWalls(const BattleState& state, const glm::vec3& pos, bool isBoss);

} // namespace lumivex
