/*
 * Owns the running match and gives the rest of the game one object to reach it by. The shared
 * state and the facades sit together in a private struct; the public methods forward to the match
 * facade, touch that state or return references into the struct. Waking publishes the object as
 * the single instance, hooks it into the global battle queries and picks a first class, and
 * starting adds the cameras if they are missing. The frame callbacks then pass the clock's delta
 * to the match.
 */
#include "battle/battle_controller.h"

#include "audio/voice_chat_controller.h"
#include "avatar/actors/built_actor.h"
#include "battle/actors/actors_facade.h"
#include "battle/bots/bots_facade.h"
#include "battle/combat/combat_facade.h"
#include "battle/effects/effects_facade.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/match/class_defaults.h"
#include "battle/match/lobby_entry.h"
#include "battle/match/match_facade.h"
#include "battle/match/match_frame.h"
#include "battle/match/match_start.h"
#include "battle/modes/modes_facade.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/player/player_facade.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/sync/sync_facade.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/weapons_facade.h"
#include "engine/clock.h"
#include "engine/random.h"

namespace lumivex {

namespace {
eng::Ref<LumivexBattleController> instance;
}

/// Each folder may use those before it.
struct LumivexBattleController::Folders {
    explicit Folders(eng::Random& random) : state(random) {}

    // Has to stay the first member. Members are built in the order of declaration and each facade
    // takes a reference to the state, so the state must be built before them and destroyed after
    // them.
    BattleState state;
    EffectsFacade effects{state};
    ViewFacade view{state, {effects}};
    ShowroomFacade showroom{state, {view}};
    ActorsFacade actors{state, {effects, view}};
    CombatFacade combat{state, {effects, view, actors}};
    OrdnanceFacade ordnance{state, {effects, combat}};
    WeaponsFacade weapons{state, {effects, view, showroom, actors, combat, ordnance}};
    SkillsFacade skills{state, {effects, view, actors, combat, ordnance, weapons}};
    ModesFacade modes{state, {effects, actors, combat, weapons}};
    PlayerFacade player{state, {effects, view, showroom, actors, combat, ordnance, weapons, skills, modes}};
    SyncFacade sync{state, {effects, view, actors, combat, ordnance, skills, modes}};
    BotsFacade bots{state, {effects, actors, combat, ordnance, skills, sync}};
    FeedsFacade feeds{state, {actors}};
    MatchFacade match{
        state,
        {effects, view, showroom, actors, combat, ordnance, weapons, skills, modes, player, sync, bots}};
};

LumivexBattleController::LumivexBattleController(eng::Random* random)
    : _folders(std::make_unique<Folders>(random ? *random : eng::random())) {}
// Defaulted here and not in the header, because `unique_ptr` needs the complete `Folders` to
// delete it.
LumivexBattleController::~LumivexBattleController() = default;

LumivexBattleController* LumivexBattleController::Instance() { return instance; }

void LumivexBattleController::wake() {
    // A second controller removes its own object and returns before it touches the hooks, the
    // voice chat's home or the class, so those stay with the first one.
    if (instance && instance != this) {
        eng::destroy(&object());
        return;
    }
    instance = this;
    LumivexVoiceChatController::Home = &object();
    // The hooks capture nothing and look the instance up on each call. With no controller they
    // answer slot 0 and not in battle.
    BattleOfHeroes() = {
        .ActiveWeaponSlot = [] { return instance ? instance->State().Loadout->ActiveWeaponSlot : 0; },
        .InBattle = [] { return instance && instance->State().Match->InBattle; },
    };
    // Runs after `instance` is set, so that code below which asks for `Instance()` finds this
    // object.
    ApplyOccupationDefaults(Occupation::Guardian);
}

void LumivexBattleController::start() {
    // Whoever needed the cameras before the first frame has set them up, and may have chosen a map since.
    if (!State().Aim->MainCamera) EnsureCameraAndShowroom();
}

// Steps in a pause too: `SetPaused` only sets a flag in the state, and the frame code has to heed
// it.
void LumivexBattleController::update() { Match().Frame().Step(eng::deltaTime()); }
void LumivexBattleController::lateUpdate() { Match().Frame().LateStep(eng::deltaTime()); }

void LumivexBattleController::destroyedNow() {
    // Compares ids, so that a duplicate destroyed from `wake` doesn't clear the hooks of the first
    // controller.
    if (instance.id() == id()) BattleOfHeroes() = {};
}

const BattleState& LumivexBattleController::State() const { return _folders->state; }
MatchSetup& LumivexBattleController::Setup() { return *_folders->state.Setup; }
MobileTouchInputState& LumivexBattleController::Input() { return *_folders->state.Input; }
BattleEvents& LumivexBattleController::Events() { return *_folders->state.Events; }
BattleOutside& LumivexBattleController::Outside() { return *_folders->state.Outside; }
BattleState& LumivexBattleController::Staging() { return _folders->state; }

void LumivexBattleController::EnsureCameraAndShowroom() { Match().Lobby().EnsureCameraAndShowroom(object()); }
void LumivexBattleController::StartBattle() { Match().Start().StartBattle(); }
void LumivexBattleController::StartNoviceTutorialBattle() { Match().Start().StartNoviceTutorialBattle(); }
void LumivexBattleController::SkipNoviceTutorial() { Match().Lobby().SkipNoviceTutorial(); }
void LumivexBattleController::EnterShowroomMode() { Match().Lobby().EnterShowroomMode(); }
void LumivexBattleController::ApplyOccupationDefaults(Occupation occupation) {
    Match().Classes().ApplyOccupationDefaults(occupation);
}
void LumivexBattleController::ForgetChoices() { Match().Lobby().ForgetChoices(); }
// The qualifier is needed: inside the class the plain name finds this method, which hides the free
// function with two parameters.
void LumivexBattleController::SelectMapByIndex(int index) { lumivex::SelectMapByIndex(Setup(), index); }
void LumivexBattleController::SetPaused(bool paused) { _folders->state.Match->IsPaused = paused; }

// The references from these accessors are valid as long as the controller lives. The sync facade
// has no accessor; only the bots and the match receive it.
EffectsFacade& LumivexBattleController::Effects() { return _folders->effects; }
ViewFacade& LumivexBattleController::View() { return _folders->view; }
ShowroomFacade& LumivexBattleController::Showroom() { return _folders->showroom; }
ActorsFacade& LumivexBattleController::Actors() { return _folders->actors; }
CombatFacade& LumivexBattleController::Combat() { return _folders->combat; }
OrdnanceFacade& LumivexBattleController::Ordnance() { return _folders->ordnance; }
WeaponsFacade& LumivexBattleController::Weapons() { return _folders->weapons; }
SkillsFacade& LumivexBattleController::Skills() { return _folders->skills; }
ModesFacade& LumivexBattleController::Modes() { return _folders->modes; }
PlayerFacade& LumivexBattleController::Player() { return _folders->player; }
BotsFacade& LumivexBattleController::Bots() { return _folders->bots; }
FeedsFacade& LumivexBattleController::Feeds() { return _folders->feeds; }
MatchFacade& LumivexBattleController::Match() { return _folders->match; }

} // namespace lumivex
