#pragma once

#include "tools/sample_content/formats/skeleton_file.h"

#include <array>
#include <string_view>
#include <vector>

/// The skeleton that all heroes share, in its T-pose: a figure of 1.25 m with its feet on the ground, looking
/// along +z, its right side at +x. Clips track these names, bodies and clothes hang their vertices on them.
namespace sample {

struct HeroBone {
    const char* name;
    int parent;
    glm::vec3 position; ///< from the root, not from the parent; no bone is rotated at rest
};

/// Number and order are fixed: the game adds its springs for hair and cloth behind exactly these 69, and
/// takes upper and lower body by index. "spare" bones only hold places and lie at their parent.
inline constexpr int kHeroBones = 69;
extern const std::array<HeroBone, kHeroBones> kHeroSkeleton;

/// -1 for an unknown name.
int HeroBoneIndex(std::string_view name);
/// From the root. Throws std::out_of_range for an unknown name.
glm::vec3 HeroBonePosition(std::string_view name);
/// The names in order, as mesh files list them.
std::vector<std::string> HeroBoneNames();
/// Relative to their parents, as skeleton files hold them.
std::vector<Bone> HeroBones();

} // namespace sample
