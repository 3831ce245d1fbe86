/*
 * Moves bots through a map in three layers: waypoint paths, steering around what is just ahead,
 * and the collision-checked move itself. A path starts with the cheapest waypoint near each end
 * and a breadth-first search between them. Steering only picks a direction, and the move then
 * sweeps a capsule in short steps, slides along walls and limits the result to the walk mask and
 * the arena. All layers share one notion of a wall, a steep surface on a solid collider, so a
 * change to that test affects paths, steering and movement alike.
 */
#include "battle/arena/navigation.h"

#include "battle/arena/ground.h"
#include "battle/arena/scenery_names.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "content/maps/map_nav_data.h"
#include "engine/geometry.h"
#include "engine/physics.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <span>

namespace lumivex {

namespace {

using SweepHits = std::array<eng::Hit, 24>;

/// A surface whose normal rises less than this is a wall.
constexpr float kMaxWallNormalY = 0.5f;
// Sight lines and probes start at about waist height, so that low steps and the floor itself don't
// block them.
constexpr glm::vec3 kSightLift{0, 0.8f, 0}, kProbeLift{0, 0.78f, 0};
constexpr float kProbeReach = 1.45f;
// The gap that a body keeps from a wall. Sweeps look this much farther than the move, so a wall is
// noticed before the body touches it.
constexpr float kSkin = 0.045f;
constexpr float kMinMove = 0.0001f;

bool IsWall(const BattleState& state, const eng::Hit& hit) {
    return hit.normal.y < kMaxWallNormalY && IsSolidBotMovementCollider(state, hit.collider);
}

// The hits may come in any order, so all are compared. The distance is checked first because the
// wall test has to look at names. The result points into `hits` and lives no longer than that
// buffer.
const eng::Hit* NearestWall(const BattleState& state, const SweepHits& hits, int count) {
    const eng::Hit* nearest = nullptr;
    for (const eng::Hit& hit : std::span(hits).first(count)) {
        if ((!nearest || hit.distance < nearest->distance) && IsWall(state, hit)) nearest = &hit;
    }
    return nearest;
}

/// The path from `start` to `goal` without `start`, or to the reachable waypoint that is nearest to
/// `goalPos`.
struct PathQuery {
    int Start, Goal, Avoid;
    glm::vec3 GoalPos;
};
// Breadth-first, so the path has the fewest waypoints, not the shortest length. `Start` must be a
// valid index and `path` empty, as the result is pushed in front of what is there.
void SearchPath(const std::vector<MapWaypoint>& waypoints, const PathQuery& query, std::deque<int>& path) {
    const int count = static_cast<int>(waypoints.size());
    const auto toGoal = [&](int index) {
        return eng::distanceSquared(waypoints[index].Position, query.GoalPos);
    };
    std::vector<int> parents(count, -1), queue;
    queue.reserve(count);
    queue.push_back(query.Start);
    // A parent other than -1 also marks a waypoint as visited. The start is its own parent, so no
    // neighbor can queue it again.
    parents[query.Start] = query.Start;

    int end = query.Start;
    for (std::size_t next = 0; next < queue.size(); ++next) {
        const int at = queue[next];
        if (at == query.Goal) {
            end = at;
            break;
        }
        // Remembers the visited waypoint closest to the goal position. If the search runs dry, the
        // path leads there, and it stays empty when that is the start.
        if (toGoal(at) < toGoal(end)) end = at;
        for (const int neighbor : waypoints[at].Neighbors) {
            if (neighbor < 0 || neighbor >= count || parents[neighbor] != -1) continue;
            // The avoided waypoint can't be passed through, but it can still be the destination.
            if (neighbor == query.Avoid && neighbor != query.Goal) continue;
            parents[neighbor] = at;
            queue.push_back(neighbor);
        }
    }
    for (int at = end; at != query.Start; at = parents[at]) path.push_front(at);
}

/// How far the probe gets in a direction that is blocked; none when it is free.
std::optional<float> ProbeObstacle(const BattleState& state, const eng::Ray& ray, float radius) {
    SweepHits hits;
    const eng::Hit* wall = NearestWall(state, hits, eng::sphereCastAll(ray, radius, kProbeReach, hits));
    if (wall && wall->distance < kProbeReach) return wall->distance;
    // Catches a wall that the sphere sweep missed. The line gives no distance, so a small fixed
    // clearance of 0.2 ranks this direction below those where the sweep got farther.
    if (IsBotWallBetweenPoints(state, ray.origin, ray.at(0.85f * kProbeReach))) return 0.2f;
    return std::nullopt;
}

/// A bot's body, as the centers of its capsule's ends above the feet.
struct MoverBody {
    // Both bodies below begin 0.46 above the feet (0.74 - 0.28 and 1.14 - 0.68), so anything lower
    // passes beneath them without counting as a wall.
    float Radius, LowY, HighY;
};
constexpr MoverBody kBotBody{.Radius = 0.28f, .LowY = 0.74f, .HighY = 1.06f};
constexpr MoverBody kBossBody{.Radius = 0.68f, .LowY = 1.14f, .HighY = 2.55f};

bool TouchesWall(const BattleState& state, const MoverBody& body, const glm::vec3& pos) {
    std::array<eng::Ref<eng::Collider>, 8> found;
    const int count =
        eng::capsuleOverlap(pos + eng::kUp * body.LowY, pos + eng::kUp * body.HighY, body.Radius, found);
    return std::any_of(found.begin(), found.begin() + count, [&](const eng::Collider* collider) {
        return IsSolidBotMovementCollider(state, collider);
    });
}

struct WallContact {
    float Distance;
    glm::vec3 Normal; ///< horizontal, of unit length
};

std::optional<WallContact> SweepBody(const BattleState& state, const MoverBody& body, const eng::Ray& move,
                                     float length) {
    SweepHits hits;
    const int count =
        eng::capsuleCastAll(move.origin + eng::kUp * body.LowY, move.origin + eng::kUp * body.HighY,
                            body.Radius, move.direction, length + kSkin, hits);
    if (const eng::Hit* wall = NearestWall(state, hits, count)) {
        const glm::vec3 normal = eng::flat(wall->normal);
        // The underside of a ceiling is a wall too, but its normal has no horizontal part to
        // normalize. The contact then pushes straight back against the move.
        return WallContact{wall->distance,
                           eng::lengthSquared(normal) < 0.0001f ? -move.direction : glm::normalize(normal)};
    }
    // The sweep doesn't meet the back of a one-sided wall.
    if (IsBotWallBetweenPoints(state, move.origin + kProbeLift, move.at(length + kSkin) + kProbeLift))
        return WallContact{0, -move.direction};
    return std::nullopt;
}

/// One short move, and one slide along the wall that stops it. Tells in `metWall` when there is one.
glm::vec3 SlideStep(const BattleState& state, const MoverBody& body, glm::vec3 position, glm::vec3 move,
                    bool& metWall) {
    // With a move of 0.2 and a wall at 0.1, the body advances 0.055 and turns the remaining 0.145
    // into a slide along the wall. If the slide meets a wall as well, the body stops there, as in
    // a corner. `metWall` is only ever set, so the caller must start it as false.
    for (int sweep = 0; sweep < 2; ++sweep) {
        const float length = glm::length(move);
        if (length < kMinMove) break;
        const glm::vec3 direction = move / length;
        const std::optional<WallContact> wall = SweepBody(state, body, {position, direction}, length);
        if (!wall) return position + move;

        metWall = true;
        const float advance = std::max(wall->Distance - kSkin, 0.0f);
        // The tiny push along the normal keeps the next sweep from starting in contact with the
        // same wall.
        position += direction * advance + wall->Normal * 0.003f;
        const float remaining = length - advance;
        if (remaining < 0.0005f) break;
        move = eng::projectOnPlane(direction * remaining, wall->Normal);
    }
    return position;
}

// Returns `to` unchanged without a mask, in the novice tutorial, and when the mask would shift it
// by no more than about 3 cm.
glm::vec3 KeepOnWalkMask(const BattleState& state, const glm::vec3& from, const glm::vec3& to) {
    const MapNavData* nav = state.Arena->ActiveMapNav.get();
    if (!nav || !nav->HasWalkMask() || state.Match->IsNoviceTutorialBattle) return to;
    const glm::vec3 clamped = nav->ClampToWalkableWorldXZ(from, to);
    if (eng::distanceSquared(clamped, to) <= 0.001f) return to;
    // The mask describes the ground floor only, not stairs and platforms. The arena's own floor height can
    // lie metres above it, where many roofs and decks do.
    const bool onPlatform = to.y > nav->FloorY + 0.55f && HasWalkableHeadroom(state, to);
    return onPlatform ? to : clamped;
}

} // namespace

// The local hero's own colliders don't count, so bots aren't stopped by the hero.
bool IsSolidBotMovementCollider(const BattleState& state, const eng::Collider* collider) {
    return collider && !collider->trigger() && !IsPartOf(collider->object(), state.Body->PlayerGo) &&
           !IsNonGroundEnvironmentNameFast(collider->object().name());
}

bool IsBotWallBetweenPoints(const BattleState& state, const glm::vec3& a, const glm::vec3& b) {
    // Points closer than 5 cm have no wall between them by definition, which also spares the cast
    // a line of almost no length.
    return glm::distance(a, b) >= 0.05f &&
           eng::linecastAny(a, b, [&](const eng::Hit& hit) { return IsWall(state, hit); });
}

int FindNearestConnectedWaypoint(const BattleState& state, const glm::vec3& pos, int avoidWpId) {
    // Costs are squared meters plus penalties. A visible waypoint 17 m away costs 289 and beats a
    // hidden one at 5 m, which costs 25 + 360 = 385.
    constexpr float kAvoidedCost = 900, kCostPerMeterOfFloors = 140, kHiddenCost = 360;
    constexpr float kSameFloorGap = 2.4f, kWallTestRange = 18;
    if (!state.Arena->ActiveMapNav) return -1;
    const std::vector<MapWaypoint>& waypoints = state.Arena->ActiveMapNav->Waypoints;

    const auto costInPlainSight = [&](int index) {
        const MapWaypoint& waypoint = waypoints[index];
        // A waypoint without neighbors leads nowhere. Infinity never beats the initial best cost,
        // so a map with only such waypoints gives -1.
        if (waypoint.Neighbors.empty()) return std::numeric_limits<float>::infinity();
        const float heightGap = std::abs(waypoint.Position.y - pos.y);
        return eng::distanceSquared(waypoint.Position, pos) + (index == avoidWpId ? kAvoidedCost : 0) +
               (heightGap > kSameFloorGap ? kCostPerMeterOfFloors * heightGap : 0);
    };
    int best = -1;
    float bestCost = std::numeric_limits<float>::max();
    const auto consider = [&](int index) {
        // Ties go to the lower index. This keeps the result independent of which waypoint is
        // tested first.
        const auto wins = [&](float cost) { return cost < bestCost || (cost == bestCost && index < best); };
        float cost = costInPlainSight(index);
        // The hidden penalty can only raise the cost, so a waypoint that already loses here needs
        // no ray.
        if (!wins(cost)) return;
        const glm::vec3& position = waypoints[index].Position;
        // Untested ones count as hidden, or a point inside a crate would get a waypoint far away from it.
        if (glm::distance(position, pos) >= kWallTestRange ||
            IsBotWallBetweenPoints(state, pos + kSightLift, position + kSightLift))
            cost += kHiddenCost;
        if (!wins(cost)) return;
        best = index;
        bestCost = cost;
    };

    // Walls only add cost. With the likeliest waypoint tested first, most others lose without a ray.
    const int count = static_cast<int>(waypoints.size());
    int likeliest = 0;
    for (int index = 1; index < count; ++index) {
        if (costInPlainSight(index) < costInPlainSight(likeliest)) likeliest = index;
    }
    if (count > 0) consider(likeliest);
    for (int index = 0; index < count; ++index) {
        if (index != likeliest) consider(index);
    }
    return best;
}

void ComputeWaypointPath(const BattleState& state, BotActor& bot, const glm::vec3& fromPos,
                         const glm::vec3& goalPos) {
    bot.PathWaypoints.clear();
    // A blocked waypoint is avoided only while its timer runs. The goal below is looked up without
    // it, since the bot may still have to end there.
    const int avoid = bot.BotBlockedWpTimer > 0.05f ? bot.BotBlockedWpId : -1;
    const int start = FindNearestConnectedWaypoint(state, fromPos, avoid);
    const int goal = FindNearestConnectedWaypoint(state, goalPos);
    // Also guards the access below: both lookups give -1 when there is no navigation data.
    if (start < 0 || goal < 0) return;
    const std::vector<MapWaypoint>& waypoints = state.Arena->ActiveMapNav->Waypoints;
    if (start != goal) SearchPath(waypoints, {start, goal, avoid, goalPos}, bot.PathWaypoints);
    // The nearest waypoint is left out unless a wall stands before what comes after it.
    const glm::vec3& next =
        bot.PathWaypoints.empty() ? goalPos : waypoints[bot.PathWaypoints.front()].Position;
    // The start is kept if the direct way is walled off. With start and goal the same, the path is
    // then that single waypoint instead of empty.
    if (IsBotWallBetweenPoints(state, fromPos + kSightLift, next + kSightLift))
        bot.PathWaypoints.push_front(start);
}

glm::vec3 SteerBotDirectionAroundObstacles(const BattleState& state, const BotActor& bot,
                                           const glm::vec3& pos, const glm::vec3& desiredDir) {
    // Without a horizontal direction there is nothing to normalize, so the caller gets a fixed
    // unit vector.
    if (eng::lengthSquared(eng::flat(desiredDir)) < 0.0001f) return eng::kForward;
    const glm::vec3 desired = glm::normalize(eng::flat(desiredDir));
    const float radius = bot.IsBoss ? 0.55f : 0.26f;
    if (!ProbeObstacle(state, {pos + kProbeLift, desired}, radius)) return desired;

    // Decides which side is tried first at each angle, so bots with opposite signs go around the
    // same obstacle on different sides.
    const float side = bot.BotFlankSign < 0 ? -1.0f : 1.0f;
    glm::vec3 best = desired;
    float bestClearance = -1;
    // Small turns come first, and the first free direction wins even if a wider turn would have
    // more room.
    for (const float degrees : {30.0f, -30.0f, 62.0f, -62.0f, 88.0f, -88.0f}) {
        const glm::vec3 candidate = eng::angleAxis(side * degrees, eng::kUp) * desired;
        const std::optional<float> clearance = ProbeObstacle(state, {pos + kProbeLift, candidate}, radius);
        if (!clearance) return candidate;
        // On equal clearance the earlier, smaller turn stays. If all six are blocked, the one that
        // gets farthest is used.
        if (*clearance <= bestClearance) continue;
        best = candidate;
        bestClearance = *clearance;
    }
    return best;
}

glm::vec3 MoveBotAvoidingWalls(const BattleState& state, const glm::vec3& pos, const glm::vec3& delta,
                               bool isBoss) {
    constexpr float kStepLength = 0.2f, kMaxSteps = 8, kBoundsSlack = 0.2f;
    const glm::vec3 move = eng::flat(delta);
    const float length = glm::length(move);
    if (length < kMinMove) return pos;

    // A move of 0.5 takes three steps of about 0.17. Beyond 1.6 the count stays at eight and the
    // steps grow longer instead.
    const float steps = std::clamp(std::ceil(length / kStepLength), 1.0f, kMaxSteps);
    glm::vec3 end = pos;
    bool metWall = false;
    for (int step = 0; step < static_cast<int>(steps); ++step)
        end = SlideStep(state, isBoss ? kBossBody : kBotBody, end, move / steps, metWall);
    // Several slides in a row can carry a body around or through thin geometry. If a wall now
    // separates the end from the start, the whole move is dropped.
    if (metWall && IsBotWallBetweenPoints(state, pos + kSightLift, end + kSightLift)) return pos;
    // The mask comes first and the rectangle last, so the bounds hold whatever the mask returns.
    // The negative inset widens the rectangle by 0.2 on each side.
    return ClampIntoArenaRect(*state.Arena, KeepOnWalkMask(state, pos, end), -kBoundsSlack);
}

glm::vec3 StepClearOfWalls(const BattleState& state, const glm::vec3& pos, bool isBoss) {
    constexpr int kDirections = 16;
    const MoverBody& body = isBoss ? kBossBody : kBotBody;
    if (!TouchesWall(state, body, pos)) return pos;
    // The rings scale with the body: 0.14 to 0.70 for a bot, 0.34 to 1.70 for a boss. Inner rings
    // are tried first, which makes the shift as small as the rings allow.
    for (const float reach : {0.5f, 1.0f, 1.5f, 2.0f, 2.5f}) {
        for (int i = 0; i < kDirections; ++i) {
            const float angle = eng::kTwoPi * static_cast<float>(i) / kDirections;
            const glm::vec3 place =
                pos + glm::vec3(std::cos(angle), 0, std::sin(angle)) * (reach * body.Radius);
            // A free place behind a wall is refused, or the body would be pushed out on the wrong
            // side.
            if (!TouchesWall(state, body, place) &&
                !IsBotWallBetweenPoints(state, pos + kSightLift, place + kSightLift))
                return place;
        }
    }
    return pos;
}

} // namespace lumivex
