#include "battle/ordnance/projectile.h"

#include "engine/text.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

std::string ProjectileLaunch::ModelText() const {
    return eng::lower(WeaponModelKey + '|' + ProjectileMeshPath);
}

glm::vec3 ComputeExactBallisticLaunchVelocity(const glm::vec3& launchPos, const glm::vec3& targetPt,
                                              float speed, float gravityY) {
    constexpr float kMaxAimDistance = 44;
    const glm::vec3 toTarget = targetPt - launchPos;
    const float distance = glm::length(toTarget);
    if (distance <= 0.001f) return eng::kForward * speed;
    if (distance < 0.12f || std::abs(gravityY) < 0.05f) return toTarget / distance * speed;

    const glm::vec3 aimed = eng::clampLength(toTarget, kMaxAimDistance);
    const float flightTime = std::clamp(glm::length(aimed) / std::max(speed, 6.0f), 0.035f, 1.85f);
    return aimed / flightTime - eng::kUp * (0.5f * gravityY * flightTime);
}

} // namespace lumivex
