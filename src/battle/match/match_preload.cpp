#include "battle/match/match_preload.h"

#include "avatar/actors/weapon_mount.h"
#include "battle/effects/props.h"
#include "battle/state/battle_state.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/preload.h"
#include "engine/text.h"
#include "models/animation/animation_library.h"
#include "models/effects/vfx_player.h"
#include "models/model_factory.h"

#include <set>
#include <string>
#include <vector>

namespace lumivex {

namespace {

/// Archives may hold far more than a match shows. Beyond this many files of a kind, the rest loads on first
/// use.
constexpr std::size_t kMaxFilesOfAKind = 400;

constexpr std::string_view kPackedEnding = ".cache";

/// What the quick items throw.
constexpr std::string_view kItemGrenades[]{
    "mesh/weapon/grenade_91/rv1_lod0", "mesh/weapon/grenade_92/rv1_lod0", "mesh/weapon/grenade_93/rv1_lod0"};

/// The paths below a folder that end so, packed or not: in lower case and without the ending.
std::set<std::string> FilesBelow(const ArchiveStore& archives, std::string_view folder,
                                 std::string_view ending) {
    std::vector<const PdeArchiveReader*> readers{archives.MainPde(), archives.ViPde()};
    for (const auto& patch : archives.PatchPdes()) readers.push_back(patch.get());

    std::set<std::string> paths;
    for (const PdeArchiveReader* reader : readers) {
        if (!reader) continue;
        for (const PdeEntry& entry : reader->Entries()) {
            std::string_view path = entry.Path;
            if (path.ends_with(kPackedEnding)) path.remove_suffix(kPackedEnding.size());
            if (paths.size() == kMaxFilesOfAKind) return paths;
            if (eng::startsWithCaseless(path, folder) && eng::endsWithCaseless(path, ending))
                paths.insert(eng::lower(path.substr(0, path.size() - ending.size())));
        }
    }
    return paths;
}

/// The caches keep an object's assets after it is destroyed.
void UploadAndDiscard(eng::Object* sample) {
    if (!sample) return;
    eng::uploadToGpu(*sample);
    eng::destroyNow(sample);
}

void PreloadEffects(const ArchiveStore& archives) {
    for (const std::string& effect : FilesBelow(archives, "vfx/", ".vfx"))
        UploadAndDiscard(PdeVfxPlayer::Spawn(effect + ".vfx.cache", eng::kZero));
    for (const std::string_view folder : {"vfx/textures/", "decal/textures/"}) {
        for (const std::string& texture : FilesBelow(archives, folder, ".dds"))
            eng::uploadToGpu(LoadEffectTexture(texture + ".dds").get());
    }
}

void PreloadProps(const ArchiveStore& archives) {
    for (const std::string& model : FilesBelow(archives, "mesh/prop/", ".mesh"))
        UploadAndDiscard(InstantiateModel(model));
}

void PreloadClips(const ArchiveStore& archives) {
    for (const std::string& clip : FilesBelow(archives, "animation/character/thirdperson/", ".anim"))
        LoadOrGetClip(clip + ".anim.cache");
}

void PreloadWeapons(const BattleState& state) {
    std::set<std::string_view> models(std::begin(kItemGrenades), std::end(kItemGrenades));
    for (const WeaponSlotDef& slot : state.Loadout.WeaponSlots) models.insert(slot.ModelId);
    for (const BotActor& actor : state.Actors) {
        models.insert({actor.PrimaryWeaponModelId, actor.SecondaryWeaponModelId, actor.MeleeWeaponModelId});
        models.insert(actor.RemoteWeaponIds.begin(), actor.RemoteWeaponIds.end());
    }
    models.erase("");

    for (const std::string_view model : models) {
        const eng::Ref<eng::Object> hands = eng::Object::create("PreloadHands");
        EquipWeaponOnSockets(eng::Object::create("Right", hands), eng::Object::create("Left", hands), model,
                             0);
        UploadAndDiscard(hands);
        if (const std::optional<std::string> projectile = ResolveProjectileMeshPath(model))
            UploadAndDiscard(InstantiateModel(*projectile));
    }
}

} // namespace

void PreloadMatchContent(const BattleState& state) {
    if (state.Match.BattleRoot) eng::uploadToGpu(*state.Match.BattleRoot);
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return;
    PreloadClips(content->Archives());
    PreloadEffects(content->Archives());
    PreloadProps(content->Archives());
    PreloadWeapons(state);
}

} // namespace lumivex
