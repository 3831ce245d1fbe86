#pragma once

#include "models/animation/bone_rig.h"
#include "models/animation/step_state.h"

#include <array>

namespace lumivex {

/// Hair, hat, cape and hem of a hero swing after his motion. In combat only: elsewhere they hang at rest.
class ClothSprings {
public:
    /// At the end of a step, when the legs stand where they belong.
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
