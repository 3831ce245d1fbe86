/*
 * Loads what a match will show before it is needed, so that play does not stall on first use.
 * Samples are built, uploaded to the GPU and thrown away, and the caches keep their assets.
 * PreloadMatchContent does this in one go for a match that is already set up, while MatchLoader
 * cuts the work into pieces and does a few with each Step. Both share ArchivesLoaded, so the
 * archives' general content is not loaded twice.
 */
#include "battle/match/match_preload.h"

#include "audio/sound_synthesizer.h"
#include "avatar/actors/hero_builder.h"
#include "avatar/actors/weapon_mount.h"
#include "battle/actors/actor_factory.h"
#include "battle/effects/props.h"
#include "battle/match/match_start.h"
#include "battle/modes/roster.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/preload.h"
#include "engine/text.h"
#include "models/animation/animation_library.h"
#include "models/content_cache.h"
#include "models/effects/vfx_player.h"
#include "models/model_factory.h"
#include "models/scenes.h"
#include "progression/items/quick_item_catalog.h"
#include "settings/player_settings.h"

#include <fmt/format.h>

#include <exception>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace lumivex {

namespace {

/// Archives may hold far more than a match shows. Beyond this many files of a kind, the rest loads on first
/// use.
constexpr std::size_t kMaxFilesOfAKind = 400;

constexpr std::string_view kPackedEnding = ".cache";

/// The paths below a folder that end so, packed or not: in lower case and without the ending.
std::set<std::string> FilesBelow(const ArchiveStore& archives, std::string_view folder,
                                 std::string_view ending) {
    // The patches are read along with the main archives. A reader may be null and is skipped
    // below.
    std::vector<const PdeArchiveReader*> readers{archives.MainPde(), archives.ViPde()};
    for (const auto& patch : archives.PatchPdes()) readers.push_back(patch.get());

    std::set<std::string> paths;
    for (const PdeArchiveReader* reader : readers) {
        if (!reader) continue;
        for (const PdeEntry& entry : reader->Entries()) {
            // For the folder "vfx/" and the ending ".vfx", the entry "VFX/Fire.vfx.cache" becomes
            // "vfx/fire".
            std::string_view path = entry.Path;
            if (path.ends_with(kPackedEnding)) path.remove_suffix(kPackedEnding.size());
            // The limit holds for all archives together. A file found in several of them, or both
            // packed and unpacked, counts once, because the set drops duplicates.
            if (paths.size() == kMaxFilesOfAKind) return paths;
            if (eng::startsWithCaseless(path, folder) && eng::endsWithCaseless(path, ending))
                paths.insert(eng::lower(path.substr(0, path.size() - ending.size())));
        }
    }
    return paths;
}

/// The caches keep an object's assets after it is destroyed.
void UploadAndDiscard(eng::Object* sample) {
    // Accepts null, so the result of a failed build can be passed on as it is.
    if (!sample) return;
    eng::uploadToGpu(*sample);
    eng::destroyNow(sample);
}

/// Loading what the archives hold for every match, one file at a time.
std::vector<std::function<void()>> ArchivePieces(const ArchiveStore& archives) {
    // Each piece captures its path by value, since the set of paths is gone when the piece runs.
    std::vector<std::function<void()>> pieces;
    for (const std::string& clip : FilesBelow(archives, "animation/character/thirdperson/", ".anim"))
        pieces.emplace_back([clip] { LoadOrGetClip(clip + ".anim.cache"); });
    for (const std::string& effect : FilesBelow(archives, "vfx/", ".vfx"))
        pieces.emplace_back(
            [effect] { UploadAndDiscard(PdeVfxPlayer::Spawn(effect + ".vfx.cache", eng::kZero)); });
    for (const std::string_view folder : {"vfx/textures/", "decal/textures/"}) {
        for (const std::string& texture : FilesBelow(archives, folder, ".dds"))
            pieces.emplace_back([texture] { eng::uploadToGpu(LoadEffectTexture(texture + ".dds").get()); });
    }
    for (const std::string& model : FilesBelow(archives, "mesh/prop/", ".mesh"))
        pieces.emplace_back([model] { UploadAndDiscard(InstantiateModel(model)); });
    return pieces;
}

/// Whether all of that is in the caches.
bool& ArchivesLoaded() {
    // Allocated and never deleted, so it stays usable until the process ends, whatever the order
    // of other static destructors.
    static auto& loaded = *new ContentCache<bool>;
    return loaded.Get();
}

// Collects the models of throwable items, the hero's slots and all actors in a set first, so a
// weapon carried by several is built once.
void PreloadWeapons(const BattleState& state) {
    std::set<std::string> models;
    for (const BattleQuickItemDef& item : AllBattleQuickItems) {
        if (!item.ThrowsGrenadeModel.empty())
            models.insert(fmt::format("mesh/weapon/{}/rv1_lod0", item.ThrowsGrenadeModel));
    }
    for (const WeaponSlotDef& slot : state.Loadout->WeaponSlots) models.insert(slot.ModelId);
    for (const BotActor& actor : *state.Actors) {
        models.insert({actor.PrimaryWeaponModelId, actor.SecondaryWeaponModelId, actor.MeleeWeaponModelId});
        models.insert(actor.RemoteWeaponIds.begin(), actor.RemoteWeaponIds.end());
    }
    // An empty id means no weapon. Inserting without a check and removing it here once covers all
    // sources.
    models.erase("");

    for (const std::string& model : models) {
        // Stands in for a hero: a weapon is mounted on two sockets, so an empty object with a
        // right and a left child is enough. Discarding it takes both children and the weapon
        // along.
        const eng::Ref<eng::Object> hands = eng::Object::create("PreloadHands");
        EquipWeaponOnSockets(eng::Object::create("Right", hands), eng::Object::create("Left", hands), model,
                             0);
        UploadAndDiscard(hands);
        // Some weapons also have a projectile, whose mesh would otherwise load with the first
        // shot.
        if (const std::optional<std::string> projectile = ResolveProjectileMeshPath(model))
            UploadAndDiscard(InstantiateModel(*projectile));
    }
}

// One broken file must not stop the pieces after it. Only exceptions derived from std::exception
// are caught.
void Load(const std::function<void()>& piece) {
    try {
        piece();
    } catch (const std::exception&) {
        // The match does without it, and reports it.
    }
}

} // namespace

// The battle root is uploaded even when there is no data manager, the rest needs one.
void PreloadMatchContent(const BattleState& state) {
    if (state.Match->BattleRoot) eng::uploadToGpu(*state.Match->BattleRoot);
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return;
    // After a MatchLoader has finished the archive pieces, this block is skipped and only the
    // weapons are left to do.
    if (!std::exchange(ArchivesLoaded(), true)) {
        for (const auto& load : ArchivePieces(content->Archives())) load();
    }
    PreloadWeapons(state);
}

// The samples hang below an inactive object, so map and bots are loaded without appearing or
// moving. Several pieces capture this, so the loader must stay at its address until they are done.
MatchLoader::MatchLoader(const BattleState& state) : _samples(eng::Object::create("MatchLoader")) {
    _samples->setActive(false);
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return;
    // First, since textures are reduced as they are loaded.
    LumivexSettings::Instance().RestoreQuality();
    // Flushed before ArchivesLoaded is asked, so the list of pieces is chosen by the state that
    // remains afterwards.
    if (eng::texturesNeedReload()) content->Archives().FlushRuntimeAssetCaches();
    if (!ArchivesLoaded()) {
        _pieces = ArchivePieces(content->Archives());
        // Comes behind all archive pieces. A loader that is dropped halfway leaves the flag false,
        // and the next one queues them again.
        _pieces.emplace_back([] { ArchivesLoaded() = true; });
    }
    const MatchSetup& setup = *state.Setup;
    _pieces.emplace_back([] {
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PrepareBattleCues();
    });
    _pieces.emplace_back([music = std::string(MusicKey(setup, SelectedMapCode(setup)))] {
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->GetClip(sound->NormalizeBgmKey(music));
    });
    _pieces.emplace_back([this, record = SelectedMapRecord(setup)] {
        if (const eng::Ref<eng::Object> map = InstantiateMapLevel(record, true))
            map->setParent(_samples, eng::Keep::Local);
    });
    // Runs right after the map was built and uploads it. The bots come later and upload themselves
    // in DressBot.
    _pieces.emplace_back([this] { eng::uploadToGpu(*_samples); });
    // Each bot takes two pieces that must stay neighbours: the first composes the body texture and
    // holds it in _nextBody, the second builds the bot with the same card.
    for (const int offset : CardOffsetsOfBots(setup)) {
        // A piece of its own, since composing takes as long as the rest.
        _pieces.emplace_back(
            [this, offset] { _nextBody = ComposeBodyTexture({.AvatarCardIndex = CardIndexAt(offset)}); });
        _pieces.emplace_back([this, offset] { DressBot(offset); });
    }
}

// The samples were only needed to fill the caches.
MatchLoader::~MatchLoader() { eng::destroy(_samples.get()); }

// A hero that could not be built is left out, and the bot is then loaded in the match itself.
void MatchLoader::DressBot(int cardOffset) {
    const BuiltActor hero = BuildAnimatedChibiHero({.AvatarCardIndex = CardIndexAt(cardOffset)});
    if (!hero.Root) return;
    hero.Root->setParent(_samples, eng::Keep::Local);
    eng::uploadToGpu(*hero.Root);
}

// Works for about 12 milliseconds and returns true while pieces are left, so it is meant to be
// called once per frame. The time is checked between pieces only, so a long one can exceed it. The
// index moves on before a piece runs, so one that fails is not tried again.
bool MatchLoader::Step() {
    constexpr std::int64_t kNanoseconds = 12'000'000;
    for (const std::int64_t end = eng::nanoTicks() + kNanoseconds;
         _next < _pieces.size() && eng::nanoTicks() < end;)
        Load(_pieces[_next++]);
    return _next < _pieces.size();
}

// Measured in pieces and not in time: 3 of 12 give 0.25, however long each takes. With no pieces
// at all the loader counts as finished, which also avoids dividing by zero.
float MatchLoader::Progress() const {
    return _pieces.empty() ? 1 : static_cast<float>(_next) / static_cast<float>(_pieces.size());
}

} // namespace lumivex
