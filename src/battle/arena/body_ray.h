#pragma once

#include "battle/state/bot_actor.h"
#include "engine/space.h"

#include <optional>

namespace lumivex {

/// A stretch of a ray that is tested against bodies. The tests of whole bodies normalize its direction.
struct BodyRay {
    eng::Ray Ray;
    float MinDist = 0, MaxDist = 0;
    float ExtraRadius = 0; ///< widens every shape

    /// With a unit direction; forward where it had none.
    BodyRay Normalized() const;
};

struct BodyHit {
    float Distance = 0;
    glm::vec3 Point{0};
    bool IsHeadshot = false; ///< of a boss: a weak point
    BossPart Part = BossPart::Body;
};

// The distance at which a ray with a unit direction enters a shape; `minT` when it starts inside.
std::optional<float> TryRaySphereEntry(const eng::Ray& ray, float minT, float maxT, const glm::vec3& center,
                                       float radius);
struct Capsule {
    glm::vec3 A{0}, B{0};
    float Radius = 0;
};
std::optional<float> TryRayCapsuleEntry(const eng::Ray& ray, float minT, float maxT, const Capsule& capsule);

} // namespace lumivex
