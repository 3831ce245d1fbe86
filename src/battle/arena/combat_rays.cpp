/*
 * Casts rays for shots and sight through the world, looking past scenery that shouldn't stop them.
 * The casts share one rule for what to ignore, `IsIgnored`, which joins the scenery names, the
 * local hero and the target's own subtree. Deployables are tested apart from that, by arithmetic
 * on their positions and not by colliders, so a caller that wants both must compare the two
 * distances.
 */
#include "battle/arena/combat_rays.h"

#include "battle/arena/scenery_names.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "engine/geometry.h"

#include <span>

namespace lumivex {

namespace {

// Must stay above `kSightSlack`: the shortest segment that is cast still keeps a length of about
// 0.02, and the division by its length can't hit zero.
constexpr float kAlwaysInSight = 0.16f;
/// A wall that the target touches must not hide it.
constexpr float kSightSlack = 0.14f;
constexpr float kMinDeployableDistance = 0.2f;

struct DeployableShape {
    float CenterY, TopY;
};
// Heights are measured from the deployable's own position, its foot.
constexpr DeployableShape kTrapShape{.CenterY = 0.32f, .TopY = 0.82f};
constexpr DeployableShape kDeviceShape{.CenterY = 0.65f, .TopY = 1.38f};
constexpr float kDeployableBottomY = -0.12f;

bool IsIgnored(const BattleState& state, const eng::Object& object, const RayIgnores& ignores) {
    return IsIgnoredCombatRayCollider(state, &object, ignores.LocalPlayer) ||
           IsPartOf(object, ignores.TargetRoot);
}

} // namespace

bool IsIgnoredCombatRayCollider(const BattleState& state, const eng::Object* object, bool ignorePlayer) {
    // A hit without an object can't block anything.
    if (!object) return true;
    if (ignorePlayer && IsPartOf(*object, state.Body->PlayerGo)) return true;
    if (IsAirWallName(object->name()) || IsWaterOrSkyName(object->name())) return true;
    // Only the direct parent is looked at, so a collider deeper inside an air wall group needs a
    // telling name of its own.
    const eng::Ref<eng::Object> parent = object->parent();
    return parent && IsAirWallGroupName(parent->name());
}

std::optional<eng::Hit> RaycastCombatWorld(const BattleState& state, const eng::Ray& ray, float distance,
                                           const RayIgnores& ignores) {
    const auto ignored = [&](const eng::Hit& hit) {
        return IsIgnored(state, hit.collider->object(), ignores);
    };
    // The nearest hit usually decides, and finding it alone is much cheaper than finding all.
    eng::Hit first;
    if (!eng::raycast(ray, distance, first)) return std::nullopt;
    // An ignored first hit may hide a real one behind it, so only then are all hits gathered.
    if (!ignored(first)) return first;

    CombatHits hits;
    const eng::Hit* nearest = nullptr;
    for (const eng::Hit& hit : std::span(hits).first(eng::raycastAll(ray, distance, hits))) {
        // The loop assumes no order among the hits. Distance is compared first, which spares the
        // name checks for hits that can't win.
        if ((!nearest || hit.distance < nearest->distance) && !ignored(hit)) nearest = &hit;
    }
    if (!nearest) return std::nullopt;
    return *nearest;
}

std::optional<glm::vec3> FindSightBlocker(const BattleState& state, const glm::vec3& from,
                                          const glm::vec3& to, const RayIgnores& ignores) {
    const float length = glm::distance(from, to);
    if (length <= kAlwaysInSight) return std::nullopt;
    // The cast stops short of the end: for points 10 apart it covers 9.86.
    const auto hit = RaycastCombatWorld(state, {from, (to - from) / length}, length - kSightSlack, ignores);
    if (!hit) return std::nullopt;
    return hit->point;
}

bool HasCombatWorldLineOfSight(const BattleState& state, const glm::vec3& from, const glm::vec3& to,
                               const RayIgnores& ignores) {
    const float length = glm::distance(from, to);
    if (length <= kAlwaysInSight) return true;
    // Uses the same rule and lengths as `FindSightBlocker`. Change both together, or they will
    // disagree about the same segment.
    const auto blocks = [&](const eng::Hit& hit) {
        return !IsIgnored(state, hit.collider->object(), ignores);
    };
    return !eng::raycastAny({from, (to - from) / length}, length - kSightSlack, blocks);
}

std::optional<DeployableRayHit> TryRaycastEnemyDeployable(const BattleState& state, const eng::Ray& ray,
                                                          float maxDist, BattleTeam attackerTeam) {
    std::optional<DeployableRayHit> nearest;
    for (const DeployablePtr& deployable : state.Field->Deployables) {
        if (!deployable->Destructible || deployable->Hp <= 0 || !deployable->Go) continue;
        // There are just two sides here, local and everyone else, so teams that aren't local never
        // hit each other's deployables.
        if ((deployable->OwnerTeam == BattleTeam::Local) == (attackerTeam == BattleTeam::Local)) continue;

        const DeployableShape& shape = deployable->IsTrap ? kTrapShape : kDeviceShape;
        const glm::vec3 foot = deployable->Go->position();
        // With a unit direction this is the distance to the ray's point nearest to the shape's
        // center. The height and radius checks below look at that one point.
        const float along = glm::dot(ray.direction, foot + eng::kUp * shape.CenterY - ray.origin);
        // The limit shrinks to the best hit so far, so the order of the list matters only for
        // ties, which the earlier one wins.
        if (along < kMinDeployableDistance || along >= (nearest ? nearest->Distance : maxDist)) continue;

        const glm::vec3 point = ray.at(along);
        const float height = point.y - foot.y;
        if (height < kDeployableBottomY || height > shape.TopY) continue;
        if (eng::flatDistance(point, foot) > deployable->HitRadius) continue;
        nearest = DeployableRayHit{deployable, along, point};
    }
    return nearest;
}

} // namespace lumivex
