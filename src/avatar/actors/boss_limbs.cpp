/*
 * Hangs weapon models on a boss's or minion's bones. The model key and stage select weapon
 * folders, and each is mounted on a limb described by candidate bone names. Mounting resolves a
 * mesh in the folder, finds the bone by exact name, then by substring, then by a guess near the
 * trunk, and parents the model there. A weapon whose mesh or bone is not found is left out
 * silently.
 */
#include "avatar/actors/boss_builder.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "models/animation/skeleton_animator.h"
#include "models/model_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>
#include <string>

/// The weapons that bosses carry on their limbs. Bone names vary between skeletons, so each limb is looked up
/// under many names.
namespace lumivex {

namespace {

// The spans only point at the name tables below, so a table must outlive its Limb. Table order is
// priority: earlier entries win.
struct Limb {
    std::span<const std::string_view> names;     ///< exact names, tried first
    std::span<const std::string_view> fragments; ///< then substrings
    glm::vec3 guessed;                           ///< offset from the trunk when there is no such bone
};

constexpr std::string_view kMinionNames[] = {"gun",      "Gun_R",        "barm_r", "RArm03",
                                             "Weapon_R", "Bip01 R Hand", "r_hand"};
// The broad "_r" comes last, since it would match many bones on the right side.
constexpr std::string_view kMinionParts[] = {"gun", "arm_r", "hand_r", "_r"};
// Gun and weapon bones are mixed with hands and arm segments; the first name that the skeleton has
// is taken.
constexpr std::string_view kLeftHandNames[] = {"Gun_L",        "LArm03",       "Weapon_L",     "hand_l",
                                               "Bip01 L Hand", "Arm_L_part02", "Arm_L_part01", "DB3_L",
                                               "DB2_L",        "DB1_L"};
constexpr std::string_view kLeftHandParts[] = {"gun_l", "hand_l", "arm_l", "larm",
                                               "3_l",   "2_l",    "1_l",   "_lt"};
constexpr std::string_view kRightHandNames[] = {"Gun_R",        "gun",    "RArm03",       "Weapon_R",
                                                "RArm",         "hand_r", "Bip01 R Hand", "Arm_R_part02",
                                                "Arm_R_part01", "B_R"};
constexpr std::string_view kRightHandParts[] = {"gun_r", "hand_r", "arm_r", "rarm", "3_r",
                                                "2_r",   "b_r",    "_rt",   "gun"};
constexpr std::string_view kLeftShoulderNames[] = {"ArmHLT", "Hlt", "LShoulder", "Bip01 L Clavicle", "up_L"};
constexpr std::string_view kLeftShoulderParts[] = {"hlt", "shoulder_l", "up_l", "arm_l"};
constexpr std::string_view kRightShoulderNames[] = {"ArmHRT",           "Hrt",  "RShoulder",
                                                    "Bip01 R Clavicle", "up_R", "ard_R"};
constexpr std::string_view kRightShoulderParts[] = {"hrt", "shoulder_r", "up_r", "ard_r", "arm_r"};
constexpr std::string_view kBackNames[] = {"Hmt", "ArmHMT", "back_b", "chest", "_up"};
constexpr std::string_view kBackParts[] = {"hmt", "back", "chest", "_up"};
constexpr std::string_view kTrunkParts[] = {"chest", "_up", "body"};

// The guessed offsets mirror each other: left limbs have negative x, right ones positive, and the
// back sits behind with negative z.
const Limb kMinionHand{kMinionNames, kMinionParts, {0.35f, 0.45f, 0.25f}};
const Limb kLeftHand{kLeftHandNames, kLeftHandParts, {-0.75f, 0.55f, 0.25f}};
const Limb kRightHand{kRightHandNames, kRightHandParts, {0.75f, 0.55f, 0.25f}};
const Limb kLeftShoulder{kLeftShoulderNames, kLeftShoulderParts, {-0.6f, 1.05f, 0.1f}};
const Limb kRightShoulder{kRightShoulderNames, kRightShoulderParts, {0.6f, 1.05f, 0.1f}};
const Limb kBack{kBackNames, kBackParts, {0, 1.25f, -0.15f}};

// Holds references to the root and the rig, so it must not outlive them; it is meant as a
// short-lived local.
class LimbWeapons {
public:
    LimbWeapons(eng::Object& root, const BoneRig& rig) : _root(root), _rig(rig) {}

    // Without a file name the folder's name is used twice: "ba01armlt_001" looks for
    // "mesh/weapon/ba01armlt_001/ba01armlt_001".
    void Mount(const Limb& limb, const std::string& folder, std::string file = {}) {
        if (file.empty()) file = folder;
        const ArchiveStore& archives = LumivexDataManager::Instance()->Archives();
        const auto has = [&](const std::string& path) { return archives.HasPdeEntry(path + ".mesh"); };
        const std::string below = fmt::format("mesh/weapon/{}/", folder);
        std::string path = below + file;
        // If the expected mesh does not exist, "rv1_lod0" is tried, then whatever mesh the folder
        // lists first. An empty path means that there was none.
        if (!has(path))
            path =
                has(below + "rv1_lod0") ? below + "rv1_lod0" : FindFirstPdeMeshInFolder(below).value_or("");
        // The folder search may turn up ammunition, which must not be mounted as a weapon. The
        // test reads the whole path, so a folder with such a name is rejected too.
        if (path.empty() || eng::containsCaseless(path, "bullet") || eng::containsCaseless(path, "arrow"))
            return;

        bool guessed = false;
        eng::Object* bone = FindBone(limb, guessed);
        const auto weapon = bone ? InstantiateModel(path) : nullptr;
        if (!weapon) return;
        weapon->setName("BossWeapon_" + folder);
        weapon->setParent(bone, eng::Keep::Local);
        // On a bone found by name the weapon sits exactly at the bone. On a guessed trunk bone it
        // is shifted to about where the limb would be.
        weapon->setLocal(guessed ? limb.guessed : glm::vec3(0), eng::kIdentity);
        weapon->setLocalScale(1);
    }

private:
    /// The first bone whose name contains one of the substrings.
    eng::Object* BoneWith(std::span<const std::string_view> parts) const {
        for (const auto& [name, index] : _rig.SkeletonData->NameToIndex) {
            eng::Object* bone = _rig.Bone(index);
            const auto containsPart = [&, &whole = name](std::string_view part) {
                return eng::containsCaseless(whole, part);
            };
            // An index without a bone object is passed over, so a later match can still be used.
            if (bone && std::any_of(parts.begin(), parts.end(), containsPart)) return bone;
        }
        return nullptr;
    }

    eng::Object* FindBone(const Limb& limb, bool& guessed) const {
        for (const std::string_view name : limb.names) {
            if (eng::Object* bone = _rig.Bone(_rig.SkeletonData->BoneIndex(name))) return bone;
        }
        // Fragments are tried one at a time, so their order decides: every bone is checked for
        // "gun_l" before any is checked for "hand_l". Passing the whole list at once would let
        // bone order decide.
        for (const std::string_view& fragment : limb.fragments) {
            if (eng::Object* bone = BoneWith({&fragment, 1})) return bone;
        }
        if (_rig.BoneTransforms.empty()) return &_root;
        guessed = true;
        // Here the fragments are passed together, so the first bone that matches any of them
        // serves as the trunk. Failing that, bone 1 is used, or bone 0 if it is the only one.
        eng::Object* trunk = BoneWith(kTrunkParts);
        return trunk ? trunk : _rig.Bone(_rig.BoneCount() > 1 ? 1 : 0);
    }

    eng::Object& _root;
    const BoneRig& _rig;
};

} // namespace

void AttachBossOrMonsterLimbWeapons(eng::Object* root, PdeSkeletonAnimator* animator,
                                    std::string_view modelKey, int bossStage, bool isMonsterMinion) {
    if (!root || !animator || !animator->Rig.SkeletonData) return;
    LimbWeapons weapons(*root, animator->Rig);
    // Minion keys are written "boss01", without the underscore of boss keys, so the two sets of
    // prefixes do not overlap. A "boss02" minion gets nothing here, and the stage plays no part.
    if (isMonsterMinion) {
        if (modelKey.starts_with("boss01"))
            weapons.Mount(kMinionHand, "ba01monster_machinegun", "ba01monster_machinegun_001");
        if (modelKey.starts_with("boss03")) weapons.Mount(kMinionHand, "ba03monster_grenade_001");
        return;
    }
    if (modelKey.starts_with("boss_01")) {
        // The first boss gains weapons as well as new models: two at stage 1, four at stage 2 and
        // five from stage 3, where the suffix stays "003".
        const std::string stageSuffix = bossStage <= 1 ? "001" : bossStage == 2 ? "002" : "003";
        weapons.Mount(kLeftHand, "ba01armlt_" + stageSuffix);
        weapons.Mount(kRightHand, "ba01armrt_" + stageSuffix);
        if (bossStage >= 2) {
            weapons.Mount(kLeftShoulder, "ba01armhlt_" + stageSuffix);
            weapons.Mount(kRightShoulder, "ba01armhrt_" + stageSuffix);
        }
        if (bossStage >= 3) weapons.Mount(kBack, "ba01armhmt_003");
    } else if (modelKey.starts_with("boss_02")) {
        weapons.Mount(kRightHand, bossStage >= 2 ? "ba02armrt_002" : "ba02armrt_001");
    } else if (modelKey.starts_with("boss_03") || modelKey.starts_with("boss_04")) {
        // These two bosses share a layout and keep the "001" models at each stage. Only "boss_03"
        // adds a back weapon, from stage 2.
        const std::string boss = modelKey.starts_with("boss_03") ? "ba03" : "ba04";
        weapons.Mount(kLeftHand, boss + "armlt_001");
        weapons.Mount(kRightHand, boss + "armrt_001");
        weapons.Mount(kLeftShoulder, boss + "armhlt_001");
        weapons.Mount(kRightShoulder, boss + "armhrt_001");
        if (boss == "ba03" && bossStage >= 2) weapons.Mount(kBack, "ba03armhmt_001");
    }
}

} // namespace lumivex
