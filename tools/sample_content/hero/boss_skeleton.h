#pragma once

#include "tools/sample_content/formats/skeleton_file.h"

#include <array>

/// The skeleton of the big machines on four legs, 3.6 m high, looking along +z.
namespace sample {

/// Places from the root; no bone is rotated at rest.
extern const std::array<Bone, 14> kBossSkeleton;
/// Relative to their parents, as skeleton files hold them. Smaller kin take a scale below 1.
std::vector<Bone> BossBones(float scale = 1);
inline constexpr const char* kBossKeys[] = {"boss_01_01", "boss_02_01", "boss_03_01", "boss_04_01"};
inline constexpr const char* kBossMinionKey = "boss01_001_monster_01";
inline constexpr float kBossMinionScale = 0.45f;

} // namespace sample
