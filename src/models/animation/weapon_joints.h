#pragma once

#include "models/animation/animation_data.h"

#include <string_view>

/// The transforms of a weapon's joints in its own skeleton, in the rest pose.
namespace lumivex {

/// Returns the root transform if the joint or skeleton is missing.
BoneTransform ResolveWeaponJointTransform(std::string_view weaponFolder, std::string_view jointName);

struct WeaponMuzzle {
    glm::vec3 muzzlePos{0, 0.14f, 0.52f}; ///< where projectiles spawn
    glm::vec3 mzPos{0, 0.08f, 0.36f};     ///< where the magazine or the loaded projectile is attached
    glm::vec3 leftFirePos{0};             ///< of the left one of two barrels
};
WeaponMuzzle ResolveWeaponMuzzleOffsets(std::string_view weaponFolder);

} // namespace lumivex
