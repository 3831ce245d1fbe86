/*
 * Puts a weapon into a character's hands. Two sockets are created on the hand bones; equipping
 * empties them and runs a short-lived Mount, which resolves the main mesh and derives the weapon's
 * folder and set from its path. The Mount then attaches the main mesh with its effects, the
 * off-hand mesh, the muzzle marker and the magazine, in that order, and the folder name selects
 * joints, offsets, borrowed parts and effect files. Two further functions play clips on an
 * existing grenade or beacon object.
 */
#include "avatar/actors/weapon_mount.h"

#include "avatar/actors/built_actor.h"
#include "avatar/companions/refit_glow.h"
#include "content/archive_store.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "models/animation/skeleton_animator.h"
#include "models/animation/weapon_joints.h"
#include "models/effects/vfx_player.h"
#include "models/mesh_factory.h"
#include "models/model_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <optional>

namespace lumivex {

namespace {

/// A set of matching weapons, with its own effects per refit level.
enum class SpecialSet { None, Ichigo, HacVuTru };

// The prefix is tested first, so a folder with both marks would count as Ichigo. "bow_88" belongs
// to HacVuTru, and "smg_901" to no set.
SpecialSet SetOf(std::string_view folder) {
    if (folder.starts_with("ichigoz1_")) return SpecialSet::Ichigo;
    return folder.ends_with("_88") ? SpecialSet::HacVuTru : SpecialSet::None;
}

/// The two sets number their effect files differently.
int EffectIndex(SpecialSet set, int refitLevel) {
    // Steps begin at levels 10, 16 and 20, and anything lower, including -1, is step 0. Level 17
    // is step 2, which gives file 2 for Ichigo and file 3 for HacVuTru; level 0 gives 4 and 1.
    const int step = refitLevel >= 20 ? 3 : refitLevel >= 16 ? 2 : refitLevel >= 10 ? 1 : 0;
    constexpr std::array<int, 4> ichigo{4, 1, 2, 3};
    return set == SpecialSet::Ichigo ? ichigo[static_cast<std::size_t>(step)] : step + 1;
}

struct FolderRow {
    std::string_view folder, value;
};
// Matches whole folder names only. The result is a view of the table or of the caller's own
// default, so that default must live as long as the result is used.
std::string_view FindRow(std::span<const FolderRow> rows, std::string_view folder,
                         std::string_view otherwise) {
    const auto row =
        std::find_if(rows.begin(), rows.end(), [&](const FolderRow& r) { return r.folder == folder; });
    return row == rows.end() ? otherwise : row->value;
}

/// The joint to which a set's effect is attached.
constexpr FolderRow kEffectJoints[] = {
    {"ichigoz1_bow", "Gun_MZ"}, {"ichigoz1_grenade", "Gun_RV"}, {"ichigoz1_shield", "Gun_fire_R"},
    {"bow_88", "Gun_MZ"},       {"grenade_88", "Gun_RV"},       {"shield_88", "Gun_fire_R"},
};
/// Weapons without a magazine or projectile of their own borrow another's.
constexpr FolderRow kBorrowedMuzzleParts[] = {
    {"ichigoz1_rpg", "rpg_33"},
    {"ichigoz1_crossbow", "crossbow_35"},
    {"ichigoz1_bow", "bow_39"},
    {"ichigoz1_machinegun", "machinegun_13"},
    {"smg_901", "smg_51"},
    {"ichigoz1_grenadelauncher", "grenadelauncher_02"},
    {"ichigoz1_sniperrifle", "sniperrifle_09"},
};

// Reads the instance unchecked; EquipWeaponOnSockets has made sure it exists before a Mount is
// created.
const ArchiveStore& Archives() { return LumivexDataManager::Instance()->Archives(); }
// Takes the path without its extension, which is how mesh paths are kept throughout this code.
bool HasMesh(const std::string& path) { return Archives().HasPdeEntry(path + ".mesh"); }
std::string WeaponFile(std::string_view folder, std::string_view file) {
    return fmt::format("mesh/weapon/{}/{}", folder, file);
}

// Passes null through, so a failed InstantiateModel can be handed in directly. The local transform
// is reset after parenting, which puts the object exactly at the given place on its parent
// whatever it had before.
eng::Ref<eng::Object> Attach(const eng::Ref<eng::Object>& object, eng::Object& parent,
                             const glm::vec3& at = glm::vec3(0)) {
    if (!object) return object;
    object->setParent(&parent, eng::Keep::Local);
    object->setLocal(at, eng::kIdentity);
    object->setLocalScale(1);
    return object;
}

void ClearSocket(eng::Object& socket) {
    auto children = socket.children();
    // Goes from the last child to the first, so that removing one doesn't shift those still to be
    // visited.
    for (auto child = children.rbegin(); child != children.rend(); ++child) eng::destroy(child->get());
}

/// The state of one weapon being mounted.
class Mount {
public:
    Mount(eng::Object& right, eng::Object* left, std::string_view weaponId, int refitLevel)
        : _right(right), _left(left), _refitLevel(refitLevel) {
        _mainMesh = LumivexDataManager::Instance()->Models().ResolveVerifiedWeaponMeshPath(weaponId, -1);
        // Taken from the resolved path and not from the id, so that parts, offsets and effects fit
        // the model that is really shown, even if resolution chose another one.
        _folder = ExtractWeaponFolderToken(_mainMesh);
        _set = SetOf(_folder);
        const std::string shield = WeaponFile(_folder, "rvr1_lod0");
        // A folder without the main mesh may still hold a right-hand shield mesh, which then takes
        // its place. The folder and set stay valid, because the shield lies in the same folder.
        if (!HasMesh(_mainMesh) && HasMesh(shield)) _mainMesh = shield;
    }

    // The main mesh must come first, since its animator decides how the magazine is attached. The
    // muzzle marker is created even when no model could be loaded, so the caller gets an object in
    // either case.
    eng::Ref<eng::Object> Run() {
        _weapon = Attach(InstantiateModel(_mainMesh), _right);
        if (_weapon) AddAttachments();
        MoveToLeftHand();
        const eng::Ref<eng::Object> tip = eng::Object::create("MuzzleTip", &_right);
        tip->setLocalPosition(MuzzlePosition());
        AddMuzzlePart();
        return tip;
    }

private:
    bool MeleeOrShield() const {
        // Looks for the word anywhere in the folder name, so "knives_47" is found by "knive" and
        // "shield_88" by "shield".
        return std::any_of(kMeleeOrShield.begin(), kMeleeOrShield.end(),
                           [&](std::string_view part) { return _folder.find(part) != std::string::npos; });
    }

    void AddAttachments() {
        const BattleSlots& battle = BattleOfHeroes();
        // InBattle is a callback that may be unset, hence the test before the call. In battle the
        // petals open as soon as the grenade is mounted, and the menu idle clip loops afterwards.
        if (IsMechanicalPetalGrenadeModel(_folder) && battle.InBattle && battle.InBattle())
            TriggerMechanicalGrenadePetalOpen(
                _weapon, 1.35f, "animation/prop/thirdperson/male/grenade_52/idlemenu.anim.cache");
        // The two kinds of effect exclude each other: a set weapon shows its set's effect at any
        // level, while other weapons glow from level 10 on.
        if (_set != SpecialSet::None)
            AddSetEffectAt(*_weapon, _folder, FindRow(kEffectJoints, _folder, "Gun_Fire"));
        else if (_refitLevel >= 10)
            AttachToWeapon(_weapon, _refitLevel, MeleeOrShield(), _folder);
    }

    /// The set's effect of this refit level, at a joint of the weapon's own skeleton.
    void AddSetEffectAt(eng::Object& weapon, std::string_view effect, std::string_view joint) {
        // For "bow_88" at level 12 this is "vfx/vfx_bow_88_2.vfx.cache", and if that is missing,
        // "vfx/vfx_bow_88.vfx.cache". Ichigo weapons have no such second choice. If no file is
        // found, the weapon goes without an effect and no anchor is created.
        std::string path = fmt::format("vfx/vfx_{}_{}.vfx.cache", effect, EffectIndex(_set, _refitLevel));
        if (!Archives().HasPdeEntry(path) && _set == SpecialSet::HacVuTru)
            path = fmt::format("vfx/vfx_{}.vfx.cache", effect);
        if (!Archives().HasPdeEntry(path)) return;
        const char* mark = _set == SpecialSet::Ichigo ? "IchigoAttach_" : "HacVuTruAttach_";
        const eng::Ref<eng::Object> anchor = eng::Object::create(fmt::format("{}{}", mark, joint), &weapon);
        // The joint is looked up under the weapon's folder and not under the effect's name,
        // because the left shield's effect has an extra "l" that is in no folder name.
        const BoneTransform transform = ResolveWeaponJointTransform(_folder, joint);
        anchor->setLocal(transform.position, transform.rotation);
        // Spawn takes the anchor's world position and rotation, so the anchor has to be placed
        // before this call.
        PdeVfxPlayer::Spawn(path, anchor->position(), anchor->rotation(), anchor, 1, true);
    }

    // Adds a second model to the left socket if the folder has a left-hand mesh; the right-hand
    // model stays where it is. Most of the setup is shared with the right hand, but the effects
    // are chosen separately.
    void MoveToLeftHand() {
        const std::string path = WeaponFile(_folder, "rvl1_lod0");
        if (!_left || !HasMesh(path)) return;
        const eng::Ref<eng::Object> weapon = Attach(InstantiateModel(path), *_left);
        if (!weapon) return;
        // Of the set weapons, only the two shields get an effect on the left. Other weapons get
        // the refit glow from level 10, with true in place of the MeleeOrShield result used for
        // the right hand.
        if (_folder == "ichigoz1_shield" || _folder == "shield_88")
            AddSetEffectAt(*weapon, _folder + "l", "Gun_fire_L");
        else if (_set == SpecialSet::None && _refitLevel >= 10)
            AttachToWeapon(weapon, _refitLevel, true, _folder);
    }

    glm::vec3 MuzzlePosition() const {
        // The position is in the right socket's space, which is also the weapon's, because Attach
        // resets the weapon's local transform. Three Ichigo weapons add a correction to the
        // resolved offset; the machine gun's moves by 0.05 along y and 0.18 along z.
        glm::vec3 position = ResolveWeaponMuzzleOffsets(_folder).muzzlePos;
        if (_folder == "ichigoz1_machinegun") position += glm::vec3(0, 0.05f, 0.18f);
        if (_folder == "ichigoz1_pistol") position += glm::vec3(0, -0.03f, 0.13f);
        if (_folder == "ichigoz1_sniperrifle") position += glm::vec3(0, -0.03f, 0.18f);
        return position;
    }

    /// The magazine, or the loaded projectile.
    void AddMuzzlePart() {
        std::string path = WeaponFile(_folder, "mz1_lod0");
        // The weapon's own part wins over a borrowed one: "smg_901" looks in its own folder, then
        // in "smg_51". A folder that isn't in the table falls back to itself, so the same path is
        // merely tested again and the method ends.
        if (!HasMesh(path)) path = WeaponFile(FindRow(kBorrowedMuzzleParts, _folder, _folder), "mz1_lod0");
        if (!HasMesh(path) || AddSkinnedMuzzlePart(path)) return;
        // A rigid part hangs on the socket, whereas a skinned one hangs on the weapon. It is used
        // only when skinning wasn't possible.
        if (const auto part = Attach(InstantiateModel(path), _right)) part->setName(kMuzzlePartName);
    }

    /// Moves with the weapon's own joints, if it has any.
    bool AddSkinnedMuzzlePart(const std::string& path) {
        const auto rig = _weapon ? _weapon->get<PdeSkeletonAnimator>() : nullptr;
        const ModelAssets* assets = rig && rig->Rig.SkeletonData ? LoadModelAssets(path) : nullptr;
        const auto parsed = LumivexDataManager::Instance()->Archives().LoadParsedMesh(path);
        if (!assets || assets->Materials.empty() || !parsed) return false;
        const BoneRig& bones = rig->Rig;
        // The weapon's name is part of the key, because the skinned mesh refers to that weapon's
        // joints. The same magazine on another skeleton needs a mesh of its own.
        const std::string key = fmt::format("{}#mz_sk_{}", path, _weapon->name());
        eng::Ref<eng::Mesh> mesh = FindSkinnedPropMesh(key);
        if (!mesh) {
            const eng::OrderedMap<int>& names = bones.SkeletonData->NameToIndex;
            int fallback = 0;
            for (const char* joint : {"Gun_RV", "Gun_shot", "Gun_MZ", "Gun_arrow"})
                fallback = names.get(joint, fallback);
            mesh = BuildSkinnedRenderMesh(parsed.get(), {names, bones.BindPoses, fallback},
                                          path.substr(path.find_last_of('/') + 1) + "_SkinnedMz");
            // A failed build isn't stored, and the caller then attaches the rigid part instead.
            if (!mesh) return false;
            KeepSkinnedPropMesh(key, mesh);
        }
        const eng::Ref<eng::Object> part = Attach(eng::Object::create(kMuzzlePartName), *_weapon);
        const auto renderer = part->add<eng::SkinnedRenderer>(mesh, MuzzlePartMaterials(*assets));
        renderer->setBones(bones.BoneTransforms);
        // Bone 1 is the root if there is more than one bone, otherwise bone 0.
        renderer->setRootBone(bones.Bone(bones.BoneCount() > 1 ? 1 : 0));
        renderer->setUpdateOffScreen(true);
        return true;
    }

    /// The borrowed arrow of one bow uses the bow's own texture.
    std::vector<eng::Ref<eng::Material>> MuzzlePartMaterials(const ModelAssets& assets) const {
        std::vector<eng::Ref<eng::Material>> materials = assets.Materials;
        if (_folder != "ichigoz1_bow") return materials;
        const auto image = LumivexDataManager::Instance()->Sprites().LoadTexture(
            "mesh/weapon/ichigoz1_bow/ichigoz1_bow_d.dds",
            {.maxDim = 512, .mipChain = true, .forceOpaqueAlpha = true});
        if (!image) return materials;
        for (eng::Ref<eng::Material>& material : materials) {
            // Each material is copied before its texture changes, because the originals belong to
            // the loaded model. Changing them in place would also repaint the arrow for other
            // users of those assets.
            material = material->copy();
            material->setMainTexture(image);
        }
        return materials;
    }

    static constexpr const char* kMuzzlePartName = "WeaponMagazineOrAmmoMesh";
    static constexpr std::array<std::string_view, 4> kMeleeOrShield{"knive", "katana", "wakizashi", "shield"};

    eng::Object& _right;
    eng::Object* _left;
    int _refitLevel;
    std::string _mainMesh, _folder;
    SpecialSet _set = SpecialSet::None;
    eng::Ref<eng::Object> _weapon;
};

eng::Ref<PdeSkeletonAnimator> AnimatorOf(const eng::Object* root) {
    if (!root) return {};
    // An animator on the object itself takes precedence over one further down. Null comes back for
    // a null root or when there is no animator.
    const auto own = root->get<PdeSkeletonAnimator>();
    return own ? own : root->getInSubtree<PdeSkeletonAnimator>();
}

} // namespace

WeaponSockets CreateWeaponSockets(eng::Object& root, const PdeSkeletonAnimator& animator) {
    // With a hand bone, the socket sits at the bone's origin and follows it. Without one, it hangs
    // on the root at a fixed place, mirrored in x for the two sides.
    const auto create = [&](const char* name, const eng::Ref<eng::Object>& bone,
                            const glm::vec3& withoutBone) {
        const auto socket = eng::Object::create(name, bone ? bone.get() : &root);
        if (!bone) socket->setLocalPosition(withoutBone);
        return socket;
    };
    return {create("WeaponSocket_R", animator.Rig.RightWeaponBone, {0.28f, 0.62f, 0.22f}),
            create("WeaponSocket_L", animator.Rig.LeftWeaponBone, {-0.28f, 0.62f, 0.22f})};
}

eng::Ref<eng::Object> EquipWeaponOnSockets(eng::Object* rightSocket, eng::Object* leftSocket,
                                           std::string_view weaponId, int refitLevel) {
    // Clearing comes before the checks, so an empty weapon id empties both hands and returns null.
    for (eng::Object* socket : {rightSocket, leftSocket}) {
        if (socket) ClearSocket(*socket);
    }
    if (weaponId.empty() || !rightSocket || !LumivexDataManager::Instance()) return {};
    return Mount(*rightSocket, leftSocket, weaponId, refitLevel).Run();
}

bool TriggerMechanicalGrenadePetalOpen(eng::Object* grenadeRoot, float speed,
                                       std::string_view loopAfterwards) {
    const auto animator = AnimatorOf(grenadeRoot);
    if (!animator) return false;
    const std::string folder = "animation/prop/thirdperson/male/grenade_52/";
    // The opening clip is tried first, and the weapon's idle clip only if that can't be played. In
    // that second case the given speed and following clip are not used.
    if (!animator->PlayDirectVirtualClip(folder + "change.anim.cache", false, true, speed, loopAfterwards) &&
        !animator->PlayDirectVirtualClip(folder + "weaponidle.anim.cache", true, true))
        return false;
    // Advances the clip a little at once, without waiting for the next regular update.
    animator->StepAnimation(0.01f);
    return true;
}

// Returns false for a null object, an object without an animator, or a clip that can't be played.
bool TriggerHealingBeaconClose(eng::Object* beaconRoot) {
    const auto animator = AnimatorOf(beaconRoot);
    return animator && animator->PlayDirectVirtualClip(
                           "animation/prop/thirdperson/energy/energy_close.anim.cache", false, false);
}

} // namespace lumivex
