#pragma once

#include "tools/sample_content/formats/skeleton_file.h"

#include <functional>

/// Hero clips, authored as high-level poses: foot positions, hand positions and spine bend. The joints in
/// between are solved from those.
namespace sample {

/// Where a hand or a foot is, and to which side the elbow or knee points.
struct LimbPose {
    glm::vec3 end{0};
    glm::vec3 pole{0};
};

/// All positions are in the space of the rest pose, which faces +z from the origin: hands move with the
/// chest, and feet stay on the ground. Rotations are in degrees; positive about x leans forward.
struct HeroPose {
    float height = 0;       ///< of the body relative to standing upright
    glm::vec3 bodyTurn{0};  ///< of everything above the ground, about the centre of the body
    glm::vec3 hipTurn{0};   ///< relative to the trunk
    glm::vec3 spineTurn{0}; ///< shared by the back and the chest
    glm::vec3 headTurn{0};
    LimbPose footL{{-0.075f, 0.05f, 0.01f}, {-0.15f, 0, 1}}, footR{{0.075f, 0.05f, -0.01f}, {0.15f, 0, 1}};
    float toesL = 0, toesR = 0; ///< degrees by which the foot points down
    float yawL = 0, yawR = 0;   ///< degrees by which it points outward to +x
    bool feetFollow = false;    ///< the feet turn with the body: in the air, and rolling

    bool armed = true; ///< both hands on the weapon; otherwise it is held in the right one
    /// The weapon moves with the chest, but points ahead regardless of the spine, unless the feet leave the
    /// ground.
    glm::vec3 weapon{0.15f, 0.60f, 0.13f};
    glm::vec3 weaponTurn{0};
    /// While armed the right hand holds the weapon; how far the left one has let go of it, 0 to 1.
    float leftHandFree = 0;
    LimbPose handL{{-0.22f, 0.47f, 0.03f}, {-0.6f, -0.3f, -1}},
        handR{{0.22f, 0.47f, 0.03f}, {0.6f, -0.3f, -1}};
};

/// Bakes a pose per frame; `pose` gets 0 for the first and 1 for the last frame. A loop must end as it
/// begins.
eng::Bytes HeroClip(int frames, const std::function<HeroPose(float)>& pose);

} // namespace sample
