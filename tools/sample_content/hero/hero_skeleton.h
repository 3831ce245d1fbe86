#pragma once

#include "tools/sample_content/formats/skeleton_file.h"

#include <array>
#include <string_view>
#include <vector>

/// The skeleton that all heroes share, in its T-pose: a figure of 1.25 m with its feet on the ground, facing
/// +z, its right side at +x. Clip tracks use these bone names, and bodies and clothes are skinned to them.
namespace sample {

struct HeroBone {
    const char* name;
    int parent;
    glm::vec3 position; ///< from the root, not from the parent; no bone is rotated at rest
};

/// Count and order are fixed: the game appends its hair and cloth spring bones after exactly these 69, and
/// selects upper and lower body by index. "spare" bones are placeholders located at their parent.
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
