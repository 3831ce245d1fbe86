/*
 * Builds a match in one synchronous call from the lobby's MatchSetup. StartBattle first clears the
 * last match, then settles mode, countdown and music, loads the map under a new BattleRoot, and
 * places objectives, hero and bots before it joins the room. Later steps read what earlier ones
 * wrote: the countdown and the music depend on the mode and the tutorial flag that SettleMode
 * leaves behind. A map that can't be loaded is logged and passed on as null instead of stopping
 * the start.
 */
#include "battle/match/match_start.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/wing_switch.h"
#include "battle/arena/survey.h"
#include "battle/match/hero_spawn.h"
#include "battle/match/match_frame.h"
#include "battle/match/match_preload.h"
#include "battle/match/match_reset.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/objective_props.h"
#include "battle/modes/roster.h"
#include "battle/modes/tutorial.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/skills/skill_slots.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/sync/room_events.h"
#include "battle/sync/sync_facade.h"
#include "battle/view/atmosphere.h"
#include "battle/view/battle_camera.h"
#include "battle/view/camera_stack.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/view_facade.h"
#include "content/data_manager.h"
#include "content/maps/map_level.h"
#include "engine/log.h"
#include "engine/text.h"
#include "models/scenes.h"
#include "net/battle_room.h"

#include <algorithm>
#include <exception>
#include <utility>

namespace lumivex {

namespace {

constexpr std::string_view kTutorialMapCode = "LEVEL15";
constexpr float kSecondsToOutbreak = 12;

constexpr std::string_view kMapsWithSecondMusic[]{"LEVEL2",  "LEVEL4",  "LEVEL10", "LEVEL14", "LEVEL16",
                                                  "LEVEL17", "LEVEL18", "LEVEL19", "LEVEL22", "LEVEL23",
                                                  "LEVEL24", "LEVEL25", "LEVEL31", "LEVEL43", "LEVEL48"};

/// The werewolves belong to their own maps, and those maps to them.
int ZombieSubModeOnMap(const MatchSetup& setup) {
    // The scene id only has to contain the code, in upper or lower case. On other maps a selected
    // werewolf night turns into infection, and the remaining sub-modes pass through unchanged.
    if (eng::containsCaseless(setup.SelectedMapSceneId, "LEVEL43") ||
        eng::containsCaseless(setup.SelectedMapSceneId, "LEVEL44"))
        return kZombieWerewolfNight;
    return setup.SelectedZombieSubMode == kZombieWerewolfNight ? kZombieInfection
                                                               : setup.SelectedZombieSubMode;
}

} // namespace

// The park comes before everything else, then boss mode, then the list. Codes are compared
// exactly: LEVEL2 gets the second track, while LEVEL3 gets it only in boss mode.
std::string_view MusicKey(const MatchSetup& setup, std::string_view mapCode) {
    if (IsSocialParkMode(setup)) return "bgm_lobby";
    const bool second = IsBossMode(setup) || std::ranges::count(kMapsWithSecondMusic, mapCode) > 0;
    return second ? "bgm_battle2" : "bgm_battle";
}

void MatchStart::StartBattle() {
    MatchProgress& match = *_state.Match;
    _folders.Showroom.ResetForMatch();
    ClearMatchScene(_state, _folders);
    ResetRecordsForMatch(_state);
    // Has to exist before LoadMap, which hangs the map under it. Destroying this one object is how
    // ClearMatchScene later removes the map too.
    match.BattleRoot = eng::Object::create("BattleWorld");
    match.InBattle = true;
    _folders.Skills.Slots().SyncSkillSlotMetadata();

    const std::string mapCode = SelectedMapCode(*_state.Setup);
    // Runs after ResetRecordsForMatch, which would wipe the tutorial flag and the outbreak
    // countdown again, and before ArmCountdown and StartMusic, which read the result.
    SettleMode(mapCode);
    ArmCountdown();
    _frame.ResetForMatch();
    _folders.View.Cameras().PrepareForBattle(IsBossMode(*_state.Setup));
    StartMusic(mapCode);

    DiscoverPlayableFloorAndSpawns(_state, LoadMap());
    BuildMapPerimeterSafetyWalls(_state, match.BattleRoot);
    _folders.View.Sky().ApplyHyperRealisticMapAtmosphere(mapCode, IsBossMode(*_state.Setup));
    _hero.ConfigurePlayerStats();
    // The objectives may swap the bases, so they come before anybody is placed.
    _folders.Modes.Props().BuildModeObjectives();
    _folders.Actors.Wings().ResolveProfileForMatch();
    _hero.SpawnHero();
    if (match.IsNoviceTutorialBattle)
        _folders.Modes.Course().BuildNoviceTutorialCourse();
    else
        _folders.Modes.Participants().SpawnBots();
    _folders.Modes.Participants().PreloadLaterActors();
    PreloadMatchContent(_state);
    // After everything that takes long, since the room's clocks go on meanwhile.
    if (!match.IsNoviceTutorialBattle) JoinRoom();

    _folders.View.Tier().ApplyEffectiveBattleGraphicsTier();
    // A long step settles the camera at once.
    _folders.View.Camera().UpdateCamera(1);
    // Nobody has switched yet; this tells the listeners which weapon the match starts with.
    _state.Events->OnWeaponSwitched.raise(_state.Loadout->ActiveWeaponSlot,
                                          _state.Loadout->ActiveWeaponName());
}

// The request travels in MatchSetup, which the reset leaves alone, so it survives until
// SettleMode. It also makes the match a tutorial when the map isn't found and the selection stays
// as it was.
void MatchStart::StartNoviceTutorialBattle() {
    if (const std::optional<int> map = FindMapIndexByCode(kTutorialMapCode))
        SelectMapByIndex(*_state.Setup, *map);
    _state.Setup->SelectedGameMode = GameMode::TeamBattle;
    _state.Setup->PendingNoviceTutorialStart = true;
    StartBattle();
}

void MatchStart::SettleMode(const std::string& mapCode) {
    MatchSetup& setup = *_state.Setup;
    const bool park = IsSocialParkMode(setup);
    const MapLevelRecord* map = SelectedMapRecord(setup);
    // A mode that the map doesn't support gives way to the map's own. The park is exempt, and
    // without a map record the selected mode stays.
    if (map && !park && !MapSupportsGameMode(map, setup.SelectedGameMode))
        setup.SelectedGameMode = GetOfficialEngineModeForMap(map);

    // Reading the request also clears it, so the next match isn't a tutorial by accident. Choosing
    // the tutorial's map in the lobby has the same effect as a request, except in the park.
    const bool requested = std::exchange(setup.PendingNoviceTutorialStart, false);
    _state.Match->IsNoviceTutorialBattle = requested || (!park && mapCode == kTutorialMapCode);
    if (setup.SelectedGameMode != GameMode::Zombie) return;
    setup.SelectedZombieSubMode = ZombieSubModeOnMap(setup);
    _state.Goals->Zombies.ZombiePreInfectionCountdown = kSecondsToOutbreak;
}

void MatchStart::ArmCountdown() {
    MatchProgress& match = *_state.Match;
    const bool startsAtOnce = match.IsNoviceTutorialBattle || IsSocialParkMode(*_state.Setup);
    match.PreMatchCountdownRemaining = startsAtOnce ? 0 : kCountdownSeconds;
    // One more than the countdown's whole seconds, and so above any time that can remain. A
    // countdown of 5 would give 6.
    match.LastPreMatchTickSec = startsAtOnce ? 0 : static_cast<int>(kCountdownSeconds) + 1;
}

void MatchStart::StartMusic(const std::string& mapCode) {
    _state.Match->ActiveBattleBgmKey = MusicKey(*_state.Setup, mapCode);
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    if (!sound) return;
    sound->StopSfxCleanly();
    sound->PlayBgm(_state.Match->ActiveBattleBgmKey);
    sound->PlayEnvironmentAmbience("none");
    if (_state.Match->IsNoviceTutorialBattle) sound->PlayMatchStart();
}

// Returns null without a warning when there is no data manager, and with one when loading throws
// or yields nothing. The caller passes null on to the floor survey.
eng::Ref<eng::Object> MatchStart::LoadMap() const {
    if (!LumivexDataManager::Instance()) return nullptr;
    const MatchSetup& setup = *_state.Setup;
    // Stays in place when the loader returns null without throwing; an exception replaces it with
    // its own text.
    std::string reason = "none of its models can be made";
    try {
        const MapLevelRecord* record = SelectedMapRecord(setup);
        // A map without a record is built straight from its scene id.
        const eng::Ref<eng::Object> map = record ? InstantiateMapLevel(record, true)
                                                 : InstantiateCompleteScene(setup.SelectedMapSceneId, true);
        if (map) {
            map->setParent(_state.Match->BattleRoot, eng::Keep::Local);
            return map;
        }
    } catch (const std::exception& error) {
        reason = error.what();
    }
    eng::logWarning("[Battle] Map load fallback triggered on {}: {}", setup.SelectedMapSceneId, reason);
    return nullptr;
}

// The receiver is bound and told of the match even when no room is connected. Only the two
// messages, appearance first and the hero's state second, need a room.
void MatchStart::JoinRoom() {
    RoomEvents& receiver = _folders.Sync.Receiver();
    receiver.EnsureOnlineBattleEventsBound();
    receiver.EnterMatch();
    BattleRoom* room = ConnectedRoom(_state);
    if (!room) return;
    room->SendRoomSyncAppearance();
    room->SendBinaryBattleState(FrameOfStandingHero(_state));
}

} // namespace lumivex
