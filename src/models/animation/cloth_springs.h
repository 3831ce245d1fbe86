#pragma once

#include "models/animation/bone_rig.h"
#include "models/animation/step_state.h"

#include <array>

namespace lumivex {

/// Secondary motion of a hero's hair, hat, cape and hem. Active only in combat; otherwise they stay in the
/// rest pose.
class ClothSprings {
public:
    /// Call at the end of a step, once the legs are posed.
    void StepSecondaryHairAndClothSprings(const BoneRig& rig, const eng::Object& owner,
                                          const MotionState& motion, bool inCombatStance, float dt,
                                          float strideRad);

    // Readouts for developer tools.
    float DebugMaxSecondarySpringAngleDeg = 0;
    glm::vec3 DebugHairSpringEulerDeg{0}, DebugClothHemSpringEulerDeg{0};

private:
    static constexpr std::size_t kCount = 6;
    using Angles = std::array<glm::vec3, kCount>;

    void Pose(const BoneRig& rig) const;
    void Rest(const BoneRig& rig);

    Angles _secondarySpringAngles{}, _secondarySpringAngVels{}; ///< degrees, degrees per second
    glm::vec3 _prevSpringWorldPos{0};
    float _prevSpringWorldYaw = 0;
    bool _hasPrevSpringWorldState = false;
};

} // namespace lumivex
