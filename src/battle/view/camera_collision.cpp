/*
 * Keeps the camera out of geometry in two ways that share NearestBlocker, a sphere cast that skips
 * the hero and the actors. CastCameraBoom measures a free length with a thin sphere against every
 * other collider. SlideCamera moves a wider sphere and heeds only visible geometry, so it can
 * settle the final position after the boom is chosen.
 */
#include "battle/view/camera_collision.h"

#include "battle/arena/combat_rays.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "engine/physics.h"

#include <algorithm>
#include <array>
#include <span>

namespace lumivex {

namespace {

constexpr float kBoomRadius = 0.16f;
/// Reaches the corners of the near plane at the widest field of view on a 21:9 screen.
constexpr float kNearPlaneRadius = 0.24f;
/// Kept between the camera and a surface, so that the next cast doesn't start in contact.
constexpr float kSkin = 0.01f;

enum class Blockers { Everything, VisibleOnly };

bool IsPartOfCharacter(const BattleState& state, const eng::Object& object) {
    if (state.Body->PlayerGo && object.isBelow(state.Body->PlayerGo)) return true;
    for (const BotActor& actor : *state.Actors) {
        if (actor.Root && object.isBelow(actor.Root)) return true;
    }
    return false;
}

std::optional<eng::Hit> NearestBlocker(const BattleState& state, const eng::Ray& ray, float radius,
                                       float length, Blockers blockers) {
    std::array<eng::Hit, 24> hits;
    const auto count = static_cast<std::size_t>(eng::sphereCastAll(ray, radius, length, hits));
    std::optional<eng::Hit> nearest;
    for (const eng::Hit& hit : std::span(hits).first(count)) {
        // The hits aren't assumed to be sorted. Testing the distance first spares farther hits the
        // costlier character and visibility checks.
        if (nearest && hit.distance >= nearest->distance) continue;
        const eng::Ref<eng::Object> object = hit.object();
        if (!object || IsPartOfCharacter(state, *object)) continue;
        if (blockers == Blockers::VisibleOnly && IsIgnoredCombatRayCollider(state, object, true)) continue;
        nearest = hit;
    }
    return nearest;
}

} // namespace

std::optional<float> CastCameraBoom(const BattleState& state, const eng::Ray& boom, float length) {
    const std::optional<eng::Hit> hit =
        NearestBlocker(state, boom, kBoomRadius, length, Blockers::Everything);
    return hit ? std::optional(hit->distance) : std::nullopt;
}

glm::vec3 SlideCamera(const BattleState& state, const glm::vec3& from, const glm::vec3& to) {
    constexpr int kMaxSurfaces = 3;
    glm::vec3 position = from;
    glm::vec3 remaining = to - from;
    for (int i = 0; i < kMaxSurfaces; ++i) {
        const float length = glm::length(remaining);
        if (length < 0.0001f) break;
        const eng::Ray ray(position, remaining / length);
        const auto hit = NearestBlocker(state, ray, kNearPlaneRadius, length, Blockers::VisibleOnly);
        if (!hit) return position + remaining;
        // The sphere already touches a surface here, so the camera stays where it is.
        if (hit->distance <= 0) break;
        position = ray.at(hit->distance) + hit->normal * kSkin;
        // Drops the part of the unused motion that points into the surface. With 1 unit left at 45
        // degrees to a wall, about 0.71 remains along it.
        remaining = eng::projectOnPlane(ray.direction * (length - hit->distance), hit->normal);
    }
    // Motion left after three surfaces, as in a tight corner, is given up.
    return position;
}

} // namespace lumivex
