#include "battle/ordnance/projectile.h"

#include "engine/text.h"
#include "models/model_factory.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

std::string ProjectileLaunch::ModelText() const {
    return eng::lower(WeaponModelKey + '|' + ProjectileMeshPath);
}

std::string ProjectileMeshOf(ExplosionKind kind, std::string_view weaponModelId) {
    if (auto own = ResolveProjectileMeshPath(weaponModelId)) return *own;
    switch (kind) {
    case ExplosionKind::Grenade:
        return "mesh/weapon/grenade_01/rv1_lod0";
    case ExplosionKind::Rocket:
        return "mesh/weapon/rpg_01/rpgbullet_01";
    case ExplosionKind::LauncherShell:
        return "mesh/weapon/grenadelauncher_01/grenadelauncherbullet_01";
    case ExplosionKind::Bow:
        return "mesh/weapon/bow_01/arrow_01";
    default:
        return "";
    }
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
