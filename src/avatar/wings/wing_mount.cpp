/*
 * Finds the mesh for a wing id and builds the mounted wing from it. AttachWingToUpperBack resolves
 * the mesh, then WingMount places an object on the back, fills it with a skinned mesh or else a
 * rigid one, and adds the animator and the effects. The token taken from the mesh id drives the
 * other lookups: the skeleton, the clip folder, the effect files and whether it is a board. The
 * order in Run matters, because the sockets need the skeleton, the effects need the sockets, and
 * the first animation step needs all of them.
 */
#include "avatar/wings/wing_mount.h"

#include "avatar/art_folder.h"
#include "avatar/parts/rigged_mesh.h"
#include "avatar/wings/wing_flap.h"
#include "content/archive_store.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/wing_catalog.h"
#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_player.h"
#include "models/mesh_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace lumivex {

namespace {

struct SharedRig {
    std::string_view tokens, skeleton, clips;
};
// The tokens of a row are separated by spaces. Skeleton and clips may come from different wings:
// "wing25" uses the skeleton of "wing24" with the clips of "wing23". Rows aren't followed further,
// so "wing13" gets "wing12" itself and not the "wing03" that "wing12" maps to.
constexpr SharedRig kSharedRigs[] = {
    {"wing05 wing06 wing07 wing08 wing09 wing11 wing12", "wing03", "wing03"},
    {"wing13 wing14 wing16 wing21 wing22", "wing12", "wing12"},
    {"wing24 wing25", "wing24", "wing23"},
    {"wing30", "wing29", "wing29"},
    {"wing33", "wing33", "wing36"},
    {"wing39", "wing34", "wing34"},
    {"wing90", "wing40", "wing40"},
};
// Must be lower case, because tokens are lowered before the comparison. Boards keep their full
// size when mounted and are posed differently in flight.
constexpr std::array<std::string_view, 5> kHoverboards{"wing40", "wing41", "wing46", "wing47", "wing90"};

// The data manager has to exist before anything is mounted.
ArchiveStore& Archives() { return LumivexDataManager::Instance()->Archives(); }

std::string CleanToken(std::string_view token) { return eng::lower(eng::trim(token)); }

/// A wing's mesh, and the id that it was found under.
struct WingMesh {
    std::string id;
    std::shared_ptr<const ParsedMeshAsset> parsed;
};

WingMesh FindMesh(std::string_view wingMeshId) {
    const auto load = [](const std::string& id) -> WingMesh {
        auto parsed = Archives().LoadParsedMesh(id);
        // A mesh without submeshes counts as missing, so that a caller has a single null check to
        // make.
        if (parsed && parsed->Submeshes.empty()) parsed = nullptr;
        return {id, std::move(parsed)};
    };
    // Other players supply their own wing ids, so they must not be able to attach a whole map to their back.
    if (eng::containsCaseless(wingMeshId, "/wing/")) {
        if (WingMesh own = load(std::string(wingMeshId)); own.parsed) return own;
    }
    // Beyond this point only the token of the given id is used: first for the two usual file
    // names, then for a search through the catalog of wings.
    const std::string token = ExtractWingToken(wingMeshId);
    for (const char* ending : {"_indie_lod0", "_lod0"}) {
        const std::string id = AvatarArt("indie/wing/mesh_", token, ending);
        // The first file that exists decides. If it fails to load, the result is empty and the
        // catalog isn't tried.
        if (Archives().HasPdeEntry(id + ".mesh")) return load(id);
    }
    for (const ModelCatalogItem& wing : LumivexDataManager::Instance()->Models().WingModels) {
        if (eng::containsCaseless(wing.Id, token)) return load(wing.Id);
    }
    return {};
}

std::uint32_t BlendOfWing(const ParsedSubmeshData& submesh, bool hasAlpha) {
    // Such a submesh stays at mode 0 even when it has alpha. Otherwise alpha leads to mode 1,
    // whatever the submesh asks for: mode 2 with alpha becomes 1, and without alpha stays 2.
    if (submesh.BlendMode == 0 && eng::containsCaseless(submesh.PixelShaderName, "channel")) return 0;
    return hasAlpha ? 1 : submesh.BlendMode;
}

/// Bones of the wing's own skeleton that carry effects.
struct WingSockets {
    eng::Object *left = nullptr, *right = nullptr, *middle = nullptr, *front = nullptr, *fire = nullptr;
    std::vector<eng::Object*> feathers;
    eng::Object* last = nullptr; ///< the last feather, else the main bone

    explicit WingSockets(const BoneRig* rig) {
        // A rigid wing has no rig, and all its sockets stay null.
        if (!rig) return;
        eng::Object *wingL = nullptr, *wingR = nullptr, *main = nullptr;
        for (int i = 0; i < rig->BoneCount(); ++i) {
            const std::string name = eng::lower(rig->SkeletonData->BoneNames[static_cast<std::size_t>(i)]);
            eng::Object* bone = rig->Bone(i);
            if (name == "wing_vfx_l") left = bone;
            if (name == "wing_vfx_r") right = bone;
            if (name == "wing_vfx_m") middle = bone;
            if (name == "wing_f") front = bone;
            if (name == "wing_fire" || name == "wing_vfx") fire = bone;
            // The feathers are kept in the skeleton's bone order, so the last one is the one found
            // last, not the one with the highest number.
            if (name == "wing02" || name == "wing03" || name == "wing04" || name == "wing05")
                feathers.push_back(last = bone);
            if (name == "wing_l") wingL = bone;
            if (name == "wing_r") wingR = bone;
            if (name == "boat" || name == "wing01" || name == "wing") main = bone;
        }
        // The plainer bones below stand in only when there is no dedicated socket. A front bone
        // alone doesn't count as one.
        if (left || right || middle || fire || !feathers.empty()) return;
        if (wingL && wingR) {
            left = wingL;
            right = wingR;
        } else if (main) {
            last = main;
        }
    }
};

class WingMount {
public:
    // The token is read from _mesh, and the rig mapping and board flag from the token, so these
    // members must stay declared in this order.
    WingMount(eng::Object& root, PdeSkeletonAnimator& owner, WingMesh mesh)
        : _root(root), _owner(owner), _mesh(std::move(mesh)), _token(ExtractWingToken(_mesh.id)),
          _rigs(ResolveWingRigMapping(_token)), _hoverboard(IsHoverboardWingToken(_token)) {}

    eng::Ref<eng::Object> Run() {
        // Comes first: the later steps attach to the mount, and the animator captures its
        // transform as the rest pose.
        PlaceOnBack();
        auto materials = MakeOwnMaterials(*_mesh.parsed, {.DoubleSided = true, .BlendOf = BlendOfWing});
        AddRig(materials);
        // Judging by the renderer covers a missing skeleton file, bones that fail to load and a
        // skinned mesh that wasn't made. The materials are moved away here, so nothing after this
        // may use them.
        if (!_mount->getInSubtree<eng::Renderer>(true)) AddRigidMesh(std::move(materials));

        const auto flap = _mount->add<WingFlapAnimator>();
        const WingSockets sockets(_skeleton ? &_skeleton->Rig : nullptr);
        flap->WingSkeleton = _skeleton;
        flap->WingToken = _token;
        flap->WingAnimFolder = _rigs.AnimFolder;
        flap->OwnerFlyClip =
            LumivexDataManager::Instance()->Wings().ResolveWingFlightSpec(_token).FlyAnimation;
        flap->IsHoverboard = _hoverboard;
        flap->OwnerCharacterRoot = &_root;
        flap->OwnerCharacterSkeleton = &_owner;
        // Falls back to the mount itself, so it is never null here and AddEffects can use it
        // without a check.
        flap->FireSocket = sockets.fire ? sockets.fire : sockets.middle ? sockets.middle : _mount.get();
        // Effect files are named after the token, so there is nothing to look up without one.
        if (!_token.empty()) AddEffects(sockets, *flap);
        // Steps once by hand, so that the wing is aligned and has its first pose before the next
        // frame.
        flap->StepFlap(0.016f);
        return _mount;
    }

private:
    void PlaceOnBack() {
        const BoneRig& rig = _owner.Rig;
        eng::Object* parent = rig.SkeletonData ? rig.Bone(rig.SkeletonData->BoneIndex("chest")) : nullptr;
        if (!parent && rig.SkeletonData) parent = rig.Bone(rig.SkeletonData->BoneIndex("back_b"));
        // Without either bone the wing hangs on the root, 0.64 above it.
        const glm::vec3 back = parent ? parent->position() : _root.position() + glm::vec3(0, 0.64f, 0);
        _mount = eng::Object::create("WingBackMount", parent ? parent : &_root);
        // The offset and the rotation follow the character's root and not the bone, so the wing
        // starts out upright however the bone is turned.
        _mount->setPositionAndRotation(back + _root.vectorToWorld({0, 0.025f, -0.058f}), _root.rotation());
        const glm::vec3 size = _mesh.parsed->Bounds.size();
        const float side = std::max({size.x, size.y, size.z});
        // A wing with a longest side of 3 is scaled by 0.46, which brings it to 1.38. The lower
        // limit takes over when that side exceeds about 21.
        if (side > 1.5f && !_hoverboard) _mount->setLocalScale(eng::clampLow(1.38f / side, 0.065f, 0.95f));
    }

    void AddRig(const std::vector<eng::Ref<eng::Material>>& materials) {
        const std::string file = fmt::format("skeleton/{}.skel.cache", _rigs.SkelToken);
        if (!Archives().HasPdeEntry(file)) return;
        const auto rig = eng::Object::create("WingRig", _mount);
        const auto skeleton = rig->add<PdeSkeletonAnimator>();
        // WingFlapAnimator steps this skeleton itself, at a speed that depends on the state.
        skeleton->DisableAutoLateUpdate = true;
        // Without its bones it is a rigid wing, which flaps procedurally.
        if (!skeleton->InitializeFromPde(file)) return;
        // Set only once the bones are loaded, because a skeleton that isn't null makes the
        // animator play clips instead of flapping.
        _skeleton = skeleton;
        // The last argument is 1, or 0 for a skeleton with a single bone, which keeps it within
        // the rig.
        const auto wing = AttachRiggedMesh(*rig, *_skeleton, *_mesh.parsed, materials, _token,
                                           std::min(_skeleton->Rig.BoneCount() - 1, 1));
        if (wing) wing->setName(_token + "_SkinnedWing");
    }

    void AddRigidMesh(std::vector<eng::Ref<eng::Material>> materials) {
        const auto mesh = BuildCombinedRenderMesh(_mesh.parsed.get(), _token.empty() ? "WingMesh" : _token);
        if (!mesh) return;
        eng::Object::create((_token.empty() ? "wing" : _token) + "_Mesh", _mount)
            ->add<eng::MeshRenderer>(mesh, std::move(materials));
    }

    std::string TrailFile() const {
        std::string file;
        // The wing's own trail comes first, then those of the wings that it borrows from: for
        // "wing25" the order is "wing25", "wing24", "wing23".
        for (const std::string& name : {_token, _rigs.SkelToken, _rigs.AnimFolder}) {
            file = fmt::format("vfx/vfx_{}_trail.vfx.cache", name);
            if (!name.empty() && Archives().HasPdeEntry(file)) return file;
        }
        return {};
    }

    void AddEffects(const WingSockets& sockets, WingFlapAnimator& flap) {
        const auto spawn = [](const std::string& file, eng::Object& at, float scale) {
            return PdeVfxPlayer::Spawn(file, at.position(), at.rotation(), &at, scale, true);
        };
        const std::string ambient = fmt::format("vfx/vfx_{}_idle.vfx.cache", _token);
        if (Archives().HasPdeEntry(ambient)) {
            if (const auto effect = spawn(ambient, *flap.FireSocket, 0.85f))
                flap.AmbientEquipVfxRoots.push_back(effect);
        }

        const std::string trail = TrailFile();
        if (trail.empty()) return;
        auto& trails = flap.FlightTrailVfxRoots;
        // Skips null sockets and failed spawns, so trails.empty() below tells whether anything was
        // really attached. Trails start inactive, and ShowEffects turns them on.
        const auto add = [&](eng::Object* socket, float scale) {
            const auto effect = socket ? spawn(trail, *socket, scale) : nullptr;
            if (!effect) return;
            effect->setActive(false);
            trails.push_back(effect);
        };
        // Trails are a little smaller when the left one has a partner.
        const float side = sockets.left && (sockets.right || sockets.front) ? 0.76f : 0.85f;
        for (eng::Object* socket : {sockets.left, sockets.right, sockets.front}) add(socket, side);
        add(sockets.middle, 0.8f);
        // From here on the sockets are fallbacks, tried while there is no trail yet. The two named
        // wings get the fire trail in addition to the others.
        if (trails.empty() || _token == "wing10" || _token == "wing47") add(sockets.fire, 0.85f);
        if (trails.empty() && sockets.feathers.size() >= 2) {
            for (eng::Object* feather : sockets.feathers) add(feather, 0.62f);
        }
        // The last resort is a single feather, the main bone or the mount, so a wing with a trail
        // file always gets an attempt.
        if (trails.empty()) add(sockets.last ? sockets.last : _mount.get(), 0.75f);
    }

    eng::Object& _root;
    PdeSkeletonAnimator& _owner;
    WingMesh _mesh;
    std::string _token;
    WingRigMapping _rigs;
    bool _hoverboard;
    eng::Ref<eng::Object> _mount;
    eng::Ref<PdeSkeletonAnimator> _skeleton;
};

} // namespace

WingRigMapping ResolveWingRigMapping(std::string_view wingToken) {
    std::string token = CleanToken(wingToken);
    // An empty token falls back to "wing01". A token that no row lists uses a skeleton and clips
    // of its own name.
    if (token.empty()) token = "wing01";
    for (const SharedRig& rig : kSharedRigs) {
        for (const std::string& each : eng::split(rig.tokens, ' ')) {
            if (each == token) return {std::string(rig.skeleton), std::string(rig.clips)};
        }
    }
    return {token, token};
}

bool IsHoverboardWingToken(std::string_view wingToken) {
    return std::find(kHoverboards.begin(), kHoverboards.end(), CleanToken(wingToken)) != kHoverboards.end();
}

eng::Ref<eng::Object> AttachWingToUpperBack(eng::Object& characterRoot, PdeSkeletonAnimator& charSkel,
                                            std::string_view wingMeshId) {
    // An empty id means no wing, and no search is made for it.
    WingMesh mesh = wingMeshId.empty() ? WingMesh() : FindMesh(wingMeshId);
    if (!mesh.parsed) return {};
    return WingMount(characterRoot, charSkel, std::move(mesh)).Run();
}

} // namespace lumivex
