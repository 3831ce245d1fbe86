#pragma once

#include "battle/arena/body_ray.h"

/// Bodies have no colliders: shots meet spheres and capsules that follow the root and a few bones.
namespace lumivex {

struct BattleState;

/// A bone that is missing is replaced by a fixed offset from the root.
struct Silhouette {
    const eng::Object* Root = nullptr;
    const eng::Object* HeadBone = nullptr;
    const eng::Object *LeftShoulderBone = nullptr, *RightShoulderBone = nullptr;
    const eng::Object *LeftHandBone = nullptr, *RightHandBone = nullptr;
    bool IsBoss = false; ///< a large head and torso without arms
    float BossHeight = 0;
};

/// For the local hero: `TryIntersectRayWithChibiSilhouette(ray, {.Root = state.Body.PlayerGo})`.
std::optional<BodyHit> TryIntersectRayWithChibiSilhouette(const BodyRay& ray, const Silhouette& body);

/// Any living actor; a boss by its parts.
std::optional<BodyHit> TryIntersectRayWithBotSilhouette(const BattleState& state, const BodyRay& ray,
                                                        const BotActor& actor);

} // namespace lumivex
