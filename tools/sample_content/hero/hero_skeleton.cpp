/*
 * Holds the shared rest pose as one constant table and answers questions about it by name or as a
 * list. Lookups by name go through HeroBoneIndex; HeroBonePosition builds on it and turns a miss
 * into an exception. HeroBones converts the table's positions from the root into offsets from the
 * parent.
 */
#include "tools/sample_content/hero/hero_skeleton.h"

#include <stdexcept>

namespace sample {

namespace {

/// The game centres the head's hit sphere 0.14 m above this bone; from here it encloses skull and hair.
constexpr glm::vec3 kHead{0, 0.9f, -0.02f};

} // namespace

// parent is a row number in this table, so inserting or moving a row breaks the references to rows
// behind it. Each parent stands before its children, which lets code pose the bones in one pass
// from front to back. Wrist, hand and ankle rows directly follow their elbow or knee, because
// limbs are solved as runs of consecutive indices.
const std::array<HeroBone, kHeroBones> kHeroSkeleton{{
    {"skel_origin", -1, {0, 0, 0}},
    {"torso", 0, {0, 0.36f, 0}},
    {"hip", 1, {0, 0.34f, 0}},
    {"leg_l", 2, {-0.07f, 0.32f, 0}},
    {"knee_l", 3, {-0.07f, 0.18f, 0}},
    {"ankle_l", 4, {-0.07f, 0.05f, 0}},
    {"toe_l", 5, {-0.07f, 0.02f, 0.08f}},
    {"leg_r", 2, {0.07f, 0.32f, 0}},
    {"knee_r", 7, {0.07f, 0.18f, 0}},
    {"ankle_r", 8, {0.07f, 0.05f, 0}},
    {"toe_r", 9, {0.07f, 0.02f, 0.08f}},
    {"spare_11", 0, {0, 0, 0}},
    {"spare_12", 0, {0, 0, 0}},
    {"spare_13", 0, {0, 0, 0}},
    {"spare_14", 0, {0, 0, 0}},
    {"spare_15", 0, {0, 0, 0}},
    {"back_a", 1, {0, 0.42f, 0}},
    {"back_b", 16, {0, 0.52f, 0}},
    {"chest", 17, {0, 0.62f, 0}},
    {"shoulder_l", 18, {-0.06f, 0.72f, 0}},
    {"arm_l", 19, {-0.13f, 0.72f, 0}},
    {"elbow_l", 20, {-0.28f, 0.72f, 0}},
    {"wrist_l", 21, {-0.42f, 0.72f, 0}},
    {"hand_l", 22, {-0.46f, 0.72f, 0}},
    {"shoulder_r", 18, {0.06f, 0.72f, 0}},
    {"arm_r", 24, {0.13f, 0.72f, 0}},
    {"elbow_r", 25, {0.28f, 0.72f, 0}},
    {"wrist_r", 26, {0.42f, 0.72f, 0}},
    {"hand_r", 27, {0.46f, 0.72f, 0}},
    {"spare_29", 28, {0.46f, 0.72f, 0}},
    {"spare_30", 28, {0.46f, 0.72f, 0}},
    {"spare_31", 28, {0.46f, 0.72f, 0}},
    {"neck", 18, {0, 0.78f, 0}},
    {"head", 32, kHead},
    {"spare_34", 33, kHead},
    {"spare_35", 33, kHead},
    {"spare_36", 33, kHead},
    {"spare_37", 33, kHead},
    {"spare_38", 33, kHead},
    {"spare_39", 33, kHead},
    {"spare_40", 33, kHead},
    {"spare_41", 33, kHead},
    {"spare_42", 33, kHead},
    {"spare_43", 33, kHead},
    {"spare_44", 33, kHead},
    {"spare_45", 33, kHead},
    {"spare_46", 33, kHead},
    {"spare_47", 33, kHead},
    {"spare_48", 33, kHead},
    {"spare_49", 33, kHead},
    {"spare_50", 33, kHead},
    {"spare_51", 33, kHead},
    {"spare_52", 33, kHead},
    {"spare_53", 33, kHead},
    {"spare_54", 33, kHead},
    {"spare_55", 33, kHead},
    {"spare_56", 33, kHead},
    {"spare_57", 33, kHead},
    {"spare_58", 33, kHead},
    {"spare_59", 33, kHead},
    {"spare_60", 33, kHead},
    {"spare_61", 33, kHead},
    {"spare_62", 33, kHead},
    {"handweapon_r", 28, {0.46f, 0.72f, 0}},
    {"handweapon_l", 23, {-0.46f, 0.72f, 0}},
    {"spare_65", 0, {0, 0, 0}},
    {"spare_66", 0, {0, 0, 0}},
    {"spare_67", 0, {0, 0, 0}},
    {"spare_68", 0, {0, 0, 0}},
}};

// A linear, case-sensitive search. Callers that use the result as an index must rule out -1 first.
int HeroBoneIndex(std::string_view name) {
    for (int i = 0; i < kHeroBones; ++i) {
        if (name == kHeroSkeleton[static_cast<std::size_t>(i)].name) return i;
    }
    return -1;
}

glm::vec3 HeroBonePosition(std::string_view name) {
    const int index = HeroBoneIndex(name);
    // Checked before the cast below, which would turn -1 into a huge index.
    if (index < 0) throw std::out_of_range("heroes have no bone " + std::string(name));
    return kHeroSkeleton[static_cast<std::size_t>(index)].position;
}

std::vector<std::string> HeroBoneNames() {
    std::vector<std::string> names;
    for (const HeroBone& bone : kHeroSkeleton) names.emplace_back(bone.name);
    return names;
}

std::vector<Bone> HeroBones() {
    std::vector<Bone> bones;
    for (const HeroBone& bone : kHeroSkeleton) {
        // No bone is rotated at rest, so subtracting is enough: knee_l gets (-0.07, 0.18, 0) -
        // (-0.07, 0.32, 0) = (0, -0.14, 0). The root keeps its own position.
        const glm::vec3 parent =
            bone.parent < 0 ? glm::vec3(0) : kHeroSkeleton[static_cast<std::size_t>(bone.parent)].position;
        bones.push_back({bone.name, bone.parent, bone.position - parent});
    }
    return bones;
}

} // namespace sample
