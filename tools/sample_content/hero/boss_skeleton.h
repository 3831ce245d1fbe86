#pragma once

#include "tools/sample_content/creatures/modelling.h"

#include <array>

/// The skeleton of the big machines on four legs, 3.6 m high, facing +z.
namespace sample {

enum BossBone {
    BossRoot,
    BossBody,
    BossChest,
    BossFront,
    BossHead,
    BossArmL,
    BossGunL,
    BossArmR,
    BossGunR,
    BossPelvis,
    BossLegs, ///< front left, front right, back left, back right
    BossShoulderL = BossLegs + 4,
    BossShoulderR,
    BossRack,
    BossBack
};
/// Weapons attach to the guns, the shoulders and the rack, wings on the back.
extern const std::array<CreatureBone, 18> kBossSkeleton;
inline constexpr float kBossMinionScale = 0.45f;

} // namespace sample
