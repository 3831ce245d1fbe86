/*
 * Decides where actors may stand and puts them there. `FloorsBelow` casts down and yields the
 * usable surfaces; the snapping functions pick among them by height, dead volumes and headroom,
 * each with its own limits and fallbacks. `FindNearestWalkablePoint` and `RandomArenaPoint` build
 * on these and on prepared samples, so they always return some point, while the `TrySnap`
 * functions may return none. The last functions move actors: they teleport them, let bodies fall
 * and lift those that sank into the floor.
 */
#include "battle/arena/ground.h"

#include "battle/arena/scenery_names.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "content/maps/map_level.h"
#include "content/maps/map_nav_data.h"
#include "engine/geometry.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace lumivex {

namespace {

constexpr float kNoCost = std::numeric_limits<float>::max();
/// From this step-up on, `SnapGroundLocal` searches freely.
constexpr float kMinFreeStepUp = 50;

bool HasHeadroom(const BattleState& state, const glm::vec3& low, const glm::vec3& high, float radius) {
    std::array<eng::Ref<eng::Collider>, 8> found;
    const int count = eng::capsuleOverlap(low, high, radius, found);
    // The hero's own colliders don't count as obstacles. With nothing found the check passes.
    return std::all_of(found.begin(), found.begin() + count, [&](const eng::Collider* collider) {
        return IsPartOf(collider->object(), state.Body->PlayerGo);
    });
}

bool IsSolidFloorMesh(const eng::Collider& collider) {
    if (collider.kind() != eng::ColliderKind::Mesh) return false;
    // The cast is valid only because the kind was checked above. A collider without a mesh isn't a
    // solid floor.
    const eng::Ref<eng::Mesh>& mesh = static_cast<const eng::MeshCollider&>(collider).mesh();
    return mesh && eng::endsWithCaseless(mesh->name(), "_SolidCol");
}

bool AnyKills(const std::vector<eng::Bounds>& boxes, const glm::vec3& point, float floorRefY) {
    return std::ranges::any_of(
        boxes, [&](const eng::Bounds& box) { return ContainsDeadBox(box, point, floorRefY); });
}

/// The `index`-th of `count` horizontal directions, from +x towards +z.
glm::vec3 RingDirection(int index, int count) {
    // Of 12 directions, index 0 is +x and index 3, a quarter turn, is +z.
    const float angle = eng::kTwoPi * static_cast<float>(index) / static_cast<float>(count);
    return {std::cos(angle), 0, std::sin(angle)};
}

/// The highest surface around the actor's feet that could be the floor it has sunk into.
std::optional<float> FindFloorAroundFeet(const eng::Object& actor, const glm::vec3& feet) {
    std::array<eng::Hit, 24> hits;
    // The ray starts above the feet because the floor in question lies over them once the actor
    // has sunk.
    const int count = eng::raycastAll({feet + eng::kUp * 1.15f, -eng::kUp}, 3.2f, hits);
    std::optional<float> highest;
    for (const eng::Hit& hit : std::span(hits).first(count)) {
        const eng::Object* object = hit.object();
        if (!object || hit.normal.y < 0.45f) continue;
        // Surfaces more than 0.34 above the feet are left out, so an actor isn't lifted onto
        // something it merely stands under or beside.
        if (hit.point.y < feet.y - 0.95f || hit.point.y > feet.y + 0.34f) continue;
        if (IsAirWallName(object->name()) || IsWaterOrSkyName(object->name()) || IsPartOf(*object, &actor))
            continue;
        if (!highest || hit.point.y > *highest) highest = hit.point.y;
    }
    return highest;
}

} // namespace

// The result is a view into `buffer`, sorted from the highest floor down, and lives only as long
// as the buffer does. Hits without a collider are removed, which is why callers use `hit.collider`
// unchecked. A larger `minNormalY` demands flatter ground: 0.62 allows slopes up to about 52
// degrees.
std::span<eng::Hit> FloorsBelow(const glm::vec3& from, float length, float minNormalY,
                                std::span<eng::Hit> buffer) {
    const auto end = buffer.begin() + eng::raycastAll({from, -eng::kUp}, length, buffer);
    const auto floorsEnd = std::remove_if(buffer.begin(), end, [&](const eng::Hit& hit) {
        return hit.normal.y < minNormalY || !hit.collider ||
               IsNonGroundEnvironmentNameFast(hit.collider->object().name());
    });
    std::sort(buffer.begin(), floorsEnd,
              [](const eng::Hit& a, const eng::Hit& b) { return a.distance < b.distance; });
    return {buffer.begin(), floorsEnd};
}

bool ContainsDeadBox(const eng::Bounds& box, const glm::vec3& point, float floorRefY) {
    if (!box.contains(point)) return false;
    // This far below the floor any box kills, whatever its size or height.
    if (point.y <= floorRefY - 1.4f) return true;
    // At floor level only flat, local boxes kill: not buildings, and not a box under the whole map.
    const bool underWholeMap = box.size().x > 48 && box.size().z > 48;
    // With the floor at 0 and a point at 0.2, a box 10 wide with its top at 0.4 kills, but one
    // with its top at 3 doesn't. A box must exceed 48 on both axes to count as lying under the
    // whole map.
    return !underWholeMap && box.high().y <= floorRefY + 0.5f;
}

bool IsInDeadVolume(const BattleState& state, const glm::vec3& point, bool ignoreBaseGrace) {
    const ArenaLayout& arena = *state.Arena;
    const auto atBase = [&](const glm::vec3& base) {
        // A base at the origin counts as not set and grants no grace.
        return base != eng::kZero && glm::distance(point, base) <= 3.5f;
    };
    if (!ignoreBaseGrace && (atBase(arena.BlueBasePos) || atBase(arena.RedBasePos))) return false;

    float floorRefY = arena.FloorY;
    bool nearNavBase = false;
    if (const MapNavData* nav = arena.ActiveMapNav.get()) {
        // The lowest of the three heights is the reference, so a base that lies deeper than the
        // arena floor isn't mistaken for a pit.
        floorRefY = std::min({floorRefY, nav->BlueBase.y, nav->RedBase.y});
        nearNavBase =
            std::min(eng::flatDistance(point, nav->BlueBase), eng::flatDistance(point, nav->RedBase)) <= 7.5f;
    }
    // Nearness to a nav base lifts only these volumes, even when `ignoreBaseGrace` is set. The
    // dead zones of the map record below apply there as well.
    if (arena.ActiveTovarekBounds && !nearNavBase &&
        AnyKills(arena.ActiveTovarekBounds->DeadVolumes, point, floorRefY))
        return true;
    const MapLevelRecord* map = SelectedMapRecord(*state.Setup);
    return map && AnyKills(map->DeadZones, point, floorRefY);
}

bool IsPointInsideArenaRect(const ArenaLayout& arena, const glm::vec3& point, float margin) {
    // A positive margin shrinks the rectangle and a negative one widens it.
    return point.x >= arena.MapBoundMinX + margin && point.x <= arena.MapBoundMaxX - margin &&
           point.z >= arena.MapBoundMinZ + margin && point.z <= arena.MapBoundMaxZ - margin;
}

glm::vec3 ClampIntoArenaRect(const ArenaLayout& arena, const glm::vec3& point, float inset) {
    const auto clampAxis = [&](float value, float low, float high) {
        // When the insets from both sides would cross, the inset is dropped for that axis. An axis
        // from 0 to 1.5 with inset 0.9 would give a low end of 0.9 and a high end of 0.6, so the
        // plain bounds are used.
        const float margin = high - inset < low + inset ? 0 : inset;
        return eng::clampLow(value, low + margin, high - margin);
    };
    return {clampAxis(point.x, arena.MapBoundMinX, arena.MapBoundMaxX), point.y,
            clampAxis(point.z, arena.MapBoundMinZ, arena.MapBoundMaxZ)};
}

bool HasWalkableHeadroom(const BattleState& state, const glm::vec3& foot) {
    // The capsule's low point is 0.48 up and its radius 0.3, which leaves at least 0.18 free above
    // the foot, so flat floor underneath isn't taken for an obstacle.
    return HasHeadroom(state, foot + eng::kUp * 0.48f, foot + eng::kUp * 1.32f, 0.3f);
}

bool HasSlimWalkableHeadroom(const BattleState& state, const glm::vec3& foot, float radius) {
    return HasHeadroom(state, foot + eng::kUp * 0.52f, foot + eng::kUp * 1.28f, radius);
}

std::optional<glm::vec3> TrySnapWalkableNear(const BattleState& state, const glm::vec3& approx,
                                             const WalkableSearch& search) {
    std::array<eng::Hit, kMaxFloorHits> hits;
    std::optional<glm::vec3> best;
    float bestCost = kNoCost;
    for (const eng::Hit& hit :
         FloorsBelow(approx + eng::kUp * search.RayTop, search.RayLength, 0.62f, hits)) {
        const glm::vec3 candidate = hit.point + eng::kUp * kGroundLift;
        const float climb = candidate.y - approx.y;
        const float deviation = std::abs(candidate.y - state.Arena->FloorY);
        // A limit of zero or less means no limit, here and for the floor deviation.
        if (search.MaxClimb > 0 && climb > search.MaxClimb) continue;
        if (search.MaxFloorDeviation > 0 && deviation > search.MaxFloorDeviation) continue;

        // Climbing more than 1.5 is charged heavily. With `approx` and the arena floor at 0, a
        // floor 2 up costs 2 + 0.5 + 3 = 5.5, while one 3 down costs 3 + 0.75 = 3.75 and wins.
        const float cost = std::abs(climb) + 0.25f * deviation + 6 * std::max(climb - 1.5f, 0.0f);
        // The costlier checks for dead volumes and headroom run only for a candidate that would
        // become the best. One that fails them leaves `bestCost` alone, so a worse but usable
        // floor can still be chosen.
        if (cost >= bestCost || IsPartOf(hit.collider->object(), state.Body->PlayerGo)) continue;
        if (IsInDeadVolume(state, candidate, search.IgnoreBaseGrace) ||
            !HasWalkableHeadroom(state, candidate))
            continue;
        best = candidate;
        bestCost = cost;
    }
    return best;
}

std::optional<glm::vec3> TrySnapSolidFloorNear(const BattleState& state, const glm::vec3& approx,
                                               float maxVertDiff) {
    constexpr float kCrampedCost = 3;
    std::array<eng::Hit, kMaxFloorHits> hits;
    std::optional<glm::vec3> best;
    float bestCost = kNoCost;
    for (const eng::Hit& hit : FloorsBelow(approx + eng::kUp * 6.5f, 18, 0.54f, hits)) {
        const float heightGap = std::abs(hit.point.y - approx.y);
        if (!IsSolidFloorMesh(*hit.collider) || (maxVertDiff > 0 && heightGap > maxVertDiff)) continue;
        const glm::vec3 candidate = hit.point + eng::kUp * kGroundLift;
        if (IsInDeadVolume(state, candidate, true)) continue;
        // Cramped floor is accepted here, unlike in `TrySnapWalkableNear`, but only as a poor
        // choice: at a gap of 0.5 it costs 3.5 and loses to open floor at a gap of 3.
        const float cost = heightGap + (HasSlimWalkableHeadroom(state, candidate, 0.18f) ? 0 : kCrampedCost);
        if (cost >= bestCost) continue;
        best = candidate;
        bestCost = cost;
    }
    return best;
}

std::optional<glm::vec3> TrySnapNavAnchor(const BattleState& state, const glm::vec3& approx) {
    constexpr WalkableSearch kClose{
        .RayTop = 2.6f, .RayLength = 6.8f, .IgnoreBaseGrace = true, .MaxClimb = 2.4f};
    constexpr WalkableSearch kAround{
        .RayTop = 3.2f, .RayLength = 9, .IgnoreBaseGrace = true, .MaxClimb = 2.8f};
    constexpr WalkableSearch kTall{
        .RayTop = 6.5f, .RayLength = 18, .IgnoreBaseGrace = true, .MaxClimb = 4.5f};
    constexpr float kInset = 0.9f, kMaxSolidGap = 4.5f;
    constexpr int kRingSteps = 12, kSolidSteps = 8;

    // Every point tried is clamped, so near the edge of the arena parts of a ring fold back inside
    // instead of being lost.
    const glm::vec3 center = ClampIntoArenaRect(*state.Arena, approx, kInset);
    const auto beside = [&](const glm::vec3& offset) {
        return ClampIntoArenaRect(*state.Arena, center + offset, kInset);
    };
    // The first success ends the search, so the order is the preference: near the center, rings
    // growing outwards, a taller search at the center, and solid floor meshes last. If all fail,
    // 59 searches have run, 48 of them on the rings.
    if (const auto point = TrySnapWalkableNear(state, center, kClose)) return point;
    for (const float radius : {1.1f, 2.2f, 3.4f, 4.6f}) {
        for (int step = 0; step < kRingSteps; ++step) {
            const glm::vec3 around = beside(RingDirection(step, kRingSteps) * radius);
            if (const auto point = TrySnapWalkableNear(state, around, kAround)) return point;
        }
    }
    if (const auto point = TrySnapWalkableNear(state, center, kTall)) return point;
    if (const auto point = TrySnapSolidFloorNear(state, center, kMaxSolidGap)) return point;
    for (int step = 0; step < kSolidSteps; ++step) {
        const glm::vec3 around = beside(RingDirection(step, kSolidSteps) * 1.4f);
        if (const auto point = TrySnapSolidFloorNear(state, around, kMaxSolidGap)) return point;
    }
    return std::nullopt;
}

glm::vec3 SnapGroundLocal(const BattleState& state, const glm::vec3& approx, float fallbackY,
                          float maxStepUp) {
    const bool free = maxStepUp >= kMinFreeStepUp;
    // Only this first attempt checks dead volumes and headroom. The plain search after it takes
    // the floor nearest in height.
    if (free) {
        if (const auto point = TrySnapWalkableNear(state, approx, {.RayTop = 1.9f, .RayLength = 5.8f}))
            return *point;
    }
    // A limited search starts at `approx.y + maxStepUp`, so no higher floor can be found, and
    // reaches 16 below `approx`. A free one with both heights at 0 runs from 18 down to -30.
    const float top = free ? std::max(approx.y + 12, fallbackY + 18) : approx.y + maxStepUp;
    const float length = free ? 48 : maxStepUp + 16;

    std::array<eng::Hit, kMaxFloorHits> hits;
    std::optional<float> groundY;
    for (const eng::Hit& hit : FloorsBelow({approx.x, top, approx.z}, length, 0.55f, hits)) {
        // The hero's capsule is no floor, or bots would climb onto its head.
        if (IsPartOf(hit.collider->object(), state.Body->PlayerGo)) continue;
        if (!groundY || std::abs(hit.point.y - approx.y) < std::abs(*groundY - approx.y))
            groundY = hit.point.y;
    }
    // A limited search that finds nothing leaves the point exactly as it was, without the lift. A
    // free one uses the higher of `approx.y` and `fallbackY`.
    if (!groundY && !free) return approx;
    return {approx.x, groundY.value_or(std::max(approx.y, fallbackY)) + kGroundLift, approx.z};
}

glm::vec3 FindNearestWalkablePoint(const BattleState& state, const glm::vec3& desired) {
    if (const auto point =
            TrySnapWalkableNear(state, desired, {.RayTop = 4, .RayLength = 16, .MaxFloorDeviation = 8}))
        return *point;
    const std::vector<glm::vec3>& samples = state.Arena->WalkableArenaSamples;
    // `min_element` needs at least one sample, so an empty list must leave here.
    if (samples.empty()) return SnapGroundLocal(state, desired, state.Arena->FloorY, kFreeGroundSearch);
    return *std::ranges::min_element(
        samples, {}, [&](const glm::vec3& sample) { return eng::distanceSquared(sample, desired); });
}

glm::vec3 RandomArenaPoint(const BattleState& state) {
    constexpr int kTooFewPoints = 4, kWaypointTries = 6;
    constexpr int kFirstRoamingWaypoint = 3;
    const ArenaLayout& arena = *state.Arena;
    const int samples = arena.ValidatedWalkableSamples();
    // The count is passed as the upper bound, here and for the waypoints, so `range` must exclude
    // it for the index to be valid.
    if (samples > kTooFewPoints) return arena.WalkableArenaSamples[state.Random.range(0, samples)];

    const int waypoints = arena.ActiveMapNav ? static_cast<int>(arena.ActiveMapNav->Waypoints.size()) : 0;
    for (int attempt = 0; waypoints > kTooFewPoints && attempt < kWaypointTries; ++attempt) {
        // The first three waypoints are never drawn. More than four must exist, which keeps the
        // range from being empty.
        const MapWaypoint& waypoint =
            arena.ActiveMapNav->Waypoints[state.Random.range(kFirstRoamingWaypoint, waypoints)];
        // A waypoint without neighbors is a dead end for roaming, so another is drawn, up to six
        // times in all.
        if (!waypoint.Neighbors.empty()) return waypoint.Position;
    }
    const glm::vec2 offset = state.Random.insideDisc() * (0.55f * arena.ArenaRadius);
    const glm::vec3 point{arena.ArenaCenter.x + offset.x, arena.FloorY + 0.4f,
                          arena.ArenaCenter.z + offset.y};
    return SnapGroundLocal(state, point, arena.FloorY, kFreeGroundSearch);
}

void Teleport(eng::Object& actor, eng::CharacterController* controller, const glm::vec3& position) {
    // The controller is off while the position is set. Afterwards it is on, even if it was off
    // before the call.
    if (controller) controller->setEnabled(false);
    actor.setPosition(position);
    if (controller) controller->setEnabled(true);
}

void DropBody(const BattleState& state, eng::Object& body, float& verticalVel, float dt) {
    constexpr float kGravity = 22, kLyingLift = 0.02f, kReach = 60;
    const glm::vec3 position = body.position();
    std::array<eng::Hit, kMaxFloorHits> hits;
    // The ray starts a little above the body, so that one lying right on the floor still finds it.
    // The first floor that isn't part of the hero decides.
    for (const eng::Hit& hit : FloorsBelow(position + eng::kUp * kGroundLift, kReach, 0.55f, hits)) {
        if (IsPartOf(hit.collider->object(), state.Body->PlayerGo)) continue;
        // Close enough to the floor counts as lying: the loop ends and the speed is reset below.
        if (position.y <= hit.point.y + kGroundLift + 0.01f) break;
        // Upward speed is discarded first. From rest, a step of 0.1 gives a speed of -2.2 and a
        // fall of 0.22, which the next line stops at the floor.
        verticalVel = std::min(verticalVel, 0.0f) - kGravity * dt;
        const float next = std::max(position.y + verticalVel * dt, hit.point.y + kLyingLift);
        body.setPosition({position.x, next, position.z});
        return;
    }
    // Reached at rest, and also when there is no floor within reach; then the body stays where it
    // is instead of falling forever.
    verticalVel = 0;
}

void EnforceCharacterGroundFloorSafety(const BattleState& state, eng::Object* actor,
                                       eng::CharacterController* controller, float& vertVel, bool isFlying) {
    if (!actor) return;
    const glm::vec3 before = actor->position();
    // The pull back into the arena applies to everyone, flying actors included; only the floor
    // check below has exceptions.
    glm::vec3 position = ClampIntoArenaRect(*state.Arena, before, 0);

    // Being grounded isn't enough: an actor standing more than 0.8 below the lowest walkable
    // height still gets the floor check.
    const bool standsSafely =
        controller && controller->grounded() && position.y >= state.Arena->MinWalkableY - 0.8f;
    // An actor on its way up must not be set back on the floor, or its jump or launch would end at
    // once.
    const bool goesUp = isFlying || vertVel > 0.1f || state.Motion->BlastLaunchAirTimer > 0;
    if (!standsSafely && !goesUp) {
        const std::optional<float> floorY = FindFloorAroundFeet(*actor, position);
        // Sinking up to 0.16 is tolerated. Feet 0.2 below a floor at 0 are put at 0.02, and the
        // fall speed is cleared so the actor doesn't sink again at once.
        if (floorY && position.y < *floorY - 0.16f) {
            vertVel = 0;
            position.y = *floorY + 0.02f;
        }
    }
    // Without a change the controller isn't switched off and on.
    if (position != before) Teleport(*actor, controller, position);
}

} // namespace lumivex
