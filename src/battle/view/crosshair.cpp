/*
 * Casts the crosshair's ray and finds the actor, obstacle or open point it meets. HeroAimRay
 * supplies the ray for targeting and automatic fire, while ResolveCrosshairTargetPoint takes one
 * from its caller; NearLimit then cuts off the stretch between camera and hero.
 * RefreshCrosshairEnemyTarget stores its result in the target fields, which the getters serve
 * until the next refresh or ClearTarget. The other queries compute afresh and store nothing.
 */
#include "battle/view/crosshair.h"

#include "battle/arena/combat_rays.h"
#include "battle/arena/hit_shapes.h"
#include "battle/arena/visibility.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/view/aim_rays.h"
#include "battle/view/battle_camera.h"
#include "content/teams.h"
#include "engine/render.h"

#include <algorithm>
#include <optional>

namespace lumivex {

namespace {

constexpr float kTargetRange = 96;
constexpr float kMaxOpenDistance = 85;
constexpr float kMinNearLimit = 0.25f;

bool CanBeTargeted(const BattleState& state, const BotActor& actor) {
    return IsEnemyOfLocalPlayer(state, actor) && actor.Alive && actor.Root &&
           actor.Root->activeInHierarchy() && actor.StealthTimer <= 0;
}

} // namespace

eng::Ray Crosshair::GetExactCrosshairAimRay(const glm::vec3& fallbackOrigin, bool syncCameraFirst) {
    const eng::Ref<eng::Camera>& camera = _state.Aim->MainCamera;
    if (!camera)
        return {fallbackOrigin, _state.Body->PlayerGo ? _state.Body->PlayerGo->forward() : eng::kForward};
    if (syncCameraFirst && _state.Match->InBattle && _state.Vitals->PlayerAlive) {
        _state.Aim->IsFrontPreviewCameraActive = false;
        _camera.UpdateCamera(0);
    }

    // The callback may be unset, or may return no point; either way the ray goes through the
    // centre of the viewport.
    const auto& screenPoint = _state.Outside->CrosshairScreenPoint;
    const std::optional<glm::vec2> pixel = screenPoint ? screenPoint() : std::nullopt;
    return pixel ? camera->screenRay(*pixel) : camera->viewportRay({0.5f, 0.5f});
}

eng::Ray Crosshair::HeroAimRay() {
    return GetExactCrosshairAimRay(_state.Body->Position() + eng::kUp * 1.15f, false);
}

float Crosshair::NearLimit(const eng::Ray& aimRay) const {
    if (!_state.Body->PlayerGo) return kMinNearLimit;
    // Projects the hero onto the ray, which needs a direction of unit length. A hero 5 ahead of
    // the camera gives 4.9; one level with the camera or behind it gives the floor of 0.25.
    return std::max(glm::dot(aimRay.direction, _state.Body->Position() - aimRay.origin) - 0.1f,
                    kMinNearLimit);
}

void Crosshair::RefreshCrosshairEnemyTarget(float dt) {
    // Clearing first means that each early return below leaves no target. The reveal timers also
    // run down before those returns, so they expire outside battle too.
    ClearTarget();
    for (BotActor& actor : *_state.Actors)
        actor.CrosshairRevealTimer = std::max(actor.CrosshairRevealTimer - dt, 0.0f);
    if (!_state.Match->InBattle || !_state.Aim->MainCamera || !_state.Vitals->PlayerAlive ||
        _state.Match->IsInPreMatchCountdown())
        return;

    const eng::Ray ray = HeroAimRay();
    const float nearLimit = NearLimit(ray);
    float farLimit = NearestWorldHitOnAimRay(_state, ray, nearLimit, kTargetRange).value_or(kTargetRange);
    BotActor* target = nullptr;
    BossPart part = BossPart::Body;
    for (BotActor& actor : *_state.Actors) {
        if (!CanBeTargeted(_state, actor)) continue;
        const auto hit = TryIntersectRayWithBotSilhouette(_state, {ray, nearLimit, farLimit, 0.08f}, actor);
        if (!hit || IsEnemyHiddenFromLocalPlayer(_state, actor)) continue;
        // A boss skips this test and is held back only by the world hit that capped the far limit.
        if (!actor.IsBoss &&
            !HasCombatWorldLineOfSight(_state, ray.origin, hit->Point, {.TargetRoot = actor.Root}))
            continue;
        target = &actor;
        // Pulling the far limit in makes the nearest actor win whatever the list order. With
        // actors at 40, 60 and 25, the second is out of range and the third replaces the first.
        farLimit = hit->Distance;
        part = actor.IsBoss ? hit->Part : BossPart::Body;
    }
    if (!target) return;
    _target = target->Ref();
    _bossPartKind = static_cast<int>(part);
    // The maximum keeps a longer reveal that is already running.
    target->CrosshairRevealTimer = std::max(target->CrosshairRevealTimer, 0.2f);
    // Armour takes damage only through the boss's skill shield.
    _hasDamageableTarget = part != BossPart::Armor || (target->ShieldHp > 0 && target->ShieldTimer > 0);
}

bool Crosshair::HasEnemyInCrosshair(float range) {
    // Whoever looks at his hero aims at nobody.
    if (!_state.Aim->MainCamera || _state.Aim->IsFrontPreviewCameraActive) return false;
    const eng::Ray ray = HeroAimRay();
    const float nearLimit = NearLimit(ray);
    for (BotActor& actor : *_state.Actors) {
        if (actor.Team == BattleTeam::Local) continue;
        // The range is added to the near limit: 4.9 and a range of 30 search from 4.9 to 34.9
        // along the ray.
        const auto hit =
            TryIntersectRayWithBotSilhouette(_state, {ray, nearLimit, nearLimit + range, 0.02f}, actor);
        if (hit && !IsEnemyHiddenFromLocalPlayer(_state, actor) &&
            HasCombatWorldLineOfSight(_state, ray.origin, hit->Point, {.TargetRoot = actor.Root}))
            return true;
    }
    return false;
}

CrosshairPoint Crosshair::ResolveCrosshairTargetPoint(const eng::Ray& aimRay, float maxDist) {
    const float nearLimit = NearLimit(aimRay);
    // In the open the point stops at 85 while the distance keeps the full range: a maxDist of 120
    // gives a point at 85 and a Distance of 120.
    CrosshairPoint best{aimRay.at(std::min(maxDist, kMaxOpenDistance)), maxDist};
    if (const std::optional<float> obstacle = NearestObstacleOnAimRay(_state, aimRay, nearLimit, maxDist))
        best = {aimRay.at(*obstacle), *obstacle};
    for (BotActor& actor : *_state.Actors) {
        if (actor.Team == BattleTeam::Local) continue;
        // The best distance so far is the far limit, so an obstacle shields the actors behind it.
        if (const auto hit =
                TryIntersectRayWithBotSilhouette(_state, {aimRay, nearLimit, best.Distance, 0.04f}, actor))
            best = {hit->Point, hit->Distance};
    }
    return best;
}

} // namespace lumivex
