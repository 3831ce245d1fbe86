#pragma once

#include "models/animation/animation_data.h"

#include <string_view>

/// Where a weapon's joints lie in its own skeleton, in the rest pose.
namespace lumivex {

/// The root for a joint or a skeleton that isn't there.
BonePlace ResolveWeaponJointTransform(std::string_view weaponFolder, std::string_view jointName);

struct WeaponMuzzle {
    glm::vec3 muzzlePos{0, 0.14f, 0.52f}; ///< where shots leave
    glm::vec3 mzPos{0, 0.08f, 0.36f};     ///< where the magazine or the loaded shot sits
    glm::vec3 leftFirePos{0};             ///< of the left one of two barrels
};
WeaponMuzzle ResolveWeaponMuzzleOffsets(std::string_view weaponFolder);

} // namespace lumivex
