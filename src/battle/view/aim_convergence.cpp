/*
 * Finds the world point under the crosshair and turns the hero's yaw and pitch so that another
 * camera rig looks at the same point. On a change of mode, the first step casts the old view ray
 * and yields a target, which the second step converts into angles for the new rig. Both work on
 * the shared HeroAim, which also remembers a distance for the way back from the scope.
 */
#include "battle/view/aim_convergence.h"

#include "battle/arena/hit_shapes.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/view/aim_rays.h"
#include "content/teams.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace lumivex {

namespace {

constexpr float kMaxRange = 140, kOpenSkyDistance = 75;
constexpr float kMinSavedDistance = 2.25f, kMaxSavedDistance = 130;

glm::vec2 Horizontal(const glm::vec3& v) { return {v.x, v.z}; }

/// Moves a hit on the silhouette towards the body's axis, so that it stays on the actor from the new angle.
float DepthInsideActor(const eng::Ray& ray, const glm::vec3& root, float surfaceDistance, float limit) {
    const glm::vec2 direction = Horizontal(ray.direction);
    const float lengthSquared = glm::dot(direction, direction);
    if (lengthSquared <= 0.0001f) return surfaceDistance;
    // Dividing by the squared horizontal length gives a distance along the full ray, not along the
    // ground: with a horizontal part of 0.6 and the axis 3 m ahead, 1.8 / 0.36 = 5. A nearly
    // vertical ray has no usable value and keeps its surface hit. The result goes at most 0.55 m
    // past the surface.
    const float closest = glm::dot(Horizontal(root - ray.origin), direction) / lengthSquared;
    return eng::clampLow(closest, surfaceDistance, std::min(limit, surfaceDistance + 0.55f));
}

std::optional<glm::vec3> FirstPointOnRay(const BattleState& state, const eng::Ray& ray) {
    const eng::Ref<eng::Object>& hero = state.Body->PlayerGo;
    // Skips whatever lies between the camera and the hero, and the hero too: with the hero 3.28 m
    // along the ray, hits count from 4.73 m.
    const float nearLimit =
        hero ? std::max(glm::dot(hero->position() - ray.origin, ray.direction) + 1.45f, 0.25f) : 1.75f;

    std::optional<glm::vec3> point;
    float limit = kMaxRange;
    if (const std::optional<float> obstacle = NearestObstacleOnAimRay(state, ray, nearLimit, limit)) {
        limit = *obstacle;
        point = ray.at(limit);
    }
    for (const BotActor& actor : *state.Actors) {
        if (actor.Team == BattleTeam::Local) continue;
        const auto hit = TryIntersectRayWithBotSilhouette(state, {ray, nearLimit, limit, 0.08f}, actor);
        if (!hit) continue;
        // The depth is bounded by the old limit, so the point can't pass an obstacle or actor
        // found earlier. Only then does the limit shrink to this surface, which leaves the nearest
        // actor as the last one taken.
        point = actor.IsBoss ? hit->Point
                             : ray.at(DepthInsideActor(ray, actor.Root->position(), hit->Distance, limit));
        limit = hit->Distance;
    }
    return point;
}

} // namespace

CameraRigOffsets GetCameraModeRigOffsets(CameraAimMode mode, bool wingFlying) {
    if (mode == CameraAimMode::Optical)
        return {.Distance = 0, .Shoulder = 0, .Height = 1.24f, .ForwardOffset = 0.42f};
    if (mode == CameraAimMode::Aim)
        return {.Distance = 1.85f, .Shoulder = 0.45f, .Height = 1.25f, .ForwardOffset = 0};
    return {.Distance = wingFlying ? 4.05f : 3.28f, .Shoulder = 0.58f, .Height = 1.44f, .ForwardOffset = 0};
}

glm::quat ViewRotation(const HeroAim& aim) {
    // Negative pitch looks up, so subtracting the recoil lifts the view.
    return eng::euler(aim.Pitch - aim.DisplayRecoilPitch, aim.Yaw + aim.DisplayRecoilYaw, 0);
}

glm::vec3 AimConvergence::ResolveExactAimConvergenceTarget(const eng::Ray& prevRay, CameraAimMode prevMode,
                                                           CameraAimMode nextMode,
                                                           const glm::vec3& opticalBaseOrigin) {
    const std::optional<glm::vec3> hit = FirstPointOnRay(_state, prevRay);
    float& savedDistance = _state.Aim->SavedScopeConvergeDist;
    // Leaving the scope towards open sky reuses the distance saved when the free camera was left,
    // measured from the optical origin.
    if (!hit && prevMode == CameraAimMode::Optical && nextMode == CameraAimMode::Free) {
        const float distance = savedDistance > kMinSavedDistance ? savedDistance : kOpenSkyDistance;
        return opticalBaseOrigin + prevRay.direction * distance;
    }
    const glm::vec3 point = hit.value_or(prevRay.at(kOpenSkyDistance));
    if (prevMode == CameraAimMode::Free)
        savedDistance =
            std::clamp(glm::distance(point, opticalBaseOrigin), kMinSavedDistance, kMaxSavedDistance);
    return point;
}

void AimConvergence::ConvergeYawPitchToCameraModeTarget(const glm::vec3& playerPos,
                                                        const glm::vec3& targetWorldPt,
                                                        CameraAimMode targetMode, float effRecPitch,
                                                        float effRecYaw) {
    // Flying changes only Distance. That moves the camera along its own line of sight and doesn't
    // affect the angles, so false is fine here.
    const CameraRigOffsets rig = GetCameraModeRigOffsets(targetMode, false);
    const glm::vec3 toTarget = targetWorldPt - (playerPos + eng::kUp * rig.Height);
    const float range = glm::length(Horizontal(toTarget));
    if (range < 0.05f && std::abs(toTarget.y) < 0.05f) return;

    // The camera sits right of the hero, so the heading must turn left of the target's bearing by
    // asin(Shoulder / range): for 0.45 m at 10 m, about 2.6 degrees. Close up, the larger divisor
    // keeps the ratio below 1, where asin is defined.
    const float sideways = std::min(rig.Shoulder / std::max(range, rig.Shoulder + 0.15f), 0.85f);
    const float heading = glm::degrees(std::atan2(toTarget.x, toTarget.z) - std::asin(sideways));
    const glm::vec3 fromCamera = toTarget - eng::forwardOfYaw(heading + 90) * rig.Shoulder;

    HeroAim& aim = *_state.Aim;
    aim.Yaw = heading - effRecYaw;
    // Recoil is taken out here because ViewRotation adds it again: for a target 10 degrees up and
    // a recoil of 2, Pitch becomes -8 and the view shows -10.
    aim.Pitch = std::clamp(effRecPitch - ElevationOf(fromCamera), kMinLookPitch, kMaxLookPitch);
    aim.PendingLookYaw = aim.PendingLookPitch = 0;
}

} // namespace lumivex
