/*
 * Tests a ray against a body made of one head sphere and up to three capsules, built anew for
 * every ray from the root and the bones. The bot entry point fills a silhouette from the actor and
 * hands it to the general test, except for bosses, which go to a test of their own parts. The
 * general test drops distant rays with one large sphere, builds the shapes, finds the nearest
 * capsule and then chooses between it and the head. Nothing is cached, so a result holds for the
 * pose at the moment of the call.
 */
#include "battle/arena/hit_shapes.h"

#include "battle/arena/boss_hit_shapes.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>
#include <array>
#include <span>

namespace lumivex {

namespace {

// A root that is scaled below this keeps the shapes of this scale, so a tiny body stays possible
// to hit.
constexpr float kMinScale = 0.8f;
/// A head that the ray enters this little behind the body still counts.
constexpr float kHeadPreference = 0.08f;
/// No pose takes a chibi's shapes farther than this from its middle, at scale 1.
constexpr float kChibiMiddleY = 0.8f, kChibiReach = 2.0f;

struct Shapes {
    glm::vec3 HeadCenter{0};
    float HeadRadius = 0;
    std::array<Capsule, 3> Body;
    int BodyCount = 0;
};

float ScaleOf(const eng::Object& root) { return std::max(root.localScale().y, kMinScale); }

Shapes BossShapes(const Silhouette& body) {
    const glm::vec3 foot = body.Root->position();
    const float scale = ScaleOf(*body.Root);
    const float height = std::max(body.BossHeight, 2.8f) * scale;
    // The minimum height keeps the capsule upright: at scale 1 its axis runs from 0.65 to at least
    // 0.66 * 2.8 = 1.85.
    const Capsule torso{foot + eng::kUp * (0.65f * scale), foot + eng::kUp * (0.66f * height), 1.12f * scale};
    return {.HeadCenter = foot + eng::kUp * (0.78f * height),
            .HeadRadius = 0.76f * scale,
            .Body = {torso},
            .BodyCount = 1};
}

Shapes ChibiShapes(const Silhouette& body) {
    const glm::vec3 foot = body.Root->position();
    const glm::quat facing = body.Root->rotation();
    const float scale = ScaleOf(*body.Root);
    // Right and forward turn with the root, while up stays the world's up, so a tilted root
    // doesn't tip these offsets over.
    const auto at = [&](float right, float up, float forward) {
        return foot + (facing * glm::vec3(right, 0, forward) + eng::kUp * up) * scale;
    };
    const auto arm = [&](const eng::Object* shoulder, const eng::Object* hand, float side) {
        return Capsule{shoulder ? shoulder->position() : at(0.20f * side, 0.76f, 0),
                       hand ? hand->position() : at(0.26f * side, 0.64f, 0.22f), 0.15f * scale};
    };

    glm::vec3 head = at(0, 1.15f, 0);
    if (body.HeadBone) {
        head = body.HeadBone->position() + facing * eng::kUp * (0.14f * scale);
        // Only the height is limited. The head still follows the bone sideways, but a crouch or a
        // jump in the animation can't move it out of the 0.88 to 1.30 band.
        head.y = std::clamp(head.y, foot.y + 0.88f * scale, foot.y + 1.30f * scale);
    }
    return {.HeadCenter = head,
            .HeadRadius = 0.34f * scale,
            .Body = {Capsule{at(0, 0.24f, 0), at(0, 0.92f, 0), 0.29f * scale},
                     arm(body.LeftShoulderBone, body.LeftHandBone, -1),
                     arm(body.RightShoulderBone, body.RightHandBone, 1)},
            .BodyCount = 3};
}

/// Most rays pass far from most actors; this test spares them reading five bones.
bool ComesNearChibi(const BodyRay& ray, const eng::Object& root) {
    const float scale = ScaleOf(root);
    return TryRaySphereEntry(ray.Ray, ray.MinDist, ray.MaxDist,
                             root.position() + eng::kUp * (kChibiMiddleY * scale),
                             kChibiReach * scale + ray.ExtraRadius)
        .has_value();
}

} // namespace

std::optional<BodyHit> TryIntersectRayWithChibiSilhouette(const BodyRay& anyRay, const Silhouette& body) {
    if (!body.Root || anyRay.MinDist >= anyRay.MaxDist) return std::nullopt;
    const BodyRay ray = anyRay.Normalized();
    // Bosses skip the quick test because its sphere fits a chibi: it ends 2.8 above the foot at
    // scale 1, and a boss's head reaches at least 2.94.
    if (!body.IsBoss && !ComesNearChibi(ray, *body.Root)) return std::nullopt;

    const Shapes shapes = body.IsBoss ? BossShapes(body) : ChibiShapes(body);
    const std::optional<float> head = TryRaySphereEntry(ray.Ray, ray.MinDist, ray.MaxDist, shapes.HeadCenter,
                                                        shapes.HeadRadius + ray.ExtraRadius);
    std::optional<float> limb;
    for (Capsule capsule : std::span(shapes.Body).first(shapes.BodyCount)) {
        // The loop works on a copy, so the widening stays out of the shapes.
        capsule.Radius += ray.ExtraRadius;
        const std::optional<float> entry = TryRayCapsuleEntry(ray.Ray, ray.MinDist, ray.MaxDist, capsule);
        if (entry && (!limb || *entry < *limb)) limb = entry;
    }
    if (!head && !limb) return std::nullopt;

    // With the body entered at 5.00 and the head at 5.05, the hit is a headshot at 5.05. With the
    // head at 5.10 it is a body hit at 5.00.
    const bool headshot = head && (!limb || *head <= *limb + kHeadPreference);
    const float distance = headshot ? *head : *limb;
    return BodyHit{.Distance = distance, .Point = ray.Ray.at(distance), .IsHeadshot = headshot};
}

std::optional<BodyHit> TryIntersectRayWithBotSilhouette(const BattleState& state, const BodyRay& ray,
                                                        const BotActor& actor) {
    if (!actor.IsPresent()) return std::nullopt;
    if (actor.IsBoss) return EvaluateBossPartRayHit(state, ray, actor);
    Silhouette body{.Root = actor.Root,
                    .HeadBone = actor.HeadBone,
                    .LeftShoulderBone = actor.LeftShoulderBone,
                    .RightShoulderBone = actor.RightShoulderBone};
    // Without an animator both hands stay null, and the arms end at their fixed offsets.
    if (actor.Animator) {
        body.LeftHandBone = actor.Animator->Rig.LeftWeaponBone;
        body.RightHandBone = actor.Animator->Rig.RightWeaponBone;
    }
    return TryIntersectRayWithChibiSilhouette(ray, body);
}

} // namespace lumivex
