/*
 * Brings the game into the lobby. The start of the game, the end of a match and the skipped
 * tutorial all go through EnterShowroomMode, which clears the battle flags and the scene and then
 * shows the stage. ForgetChoices only resets selections and does not change the mode.
 */
#include "battle/match/lobby_entry.h"

#include "audio/sound_synthesizer.h"
#include "audio/voice_chat_controller.h"
#include "battle/match/match_reset.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/showroom/showroom_state.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_motion.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/view/camera_stack.h"
#include "battle/view/view_facade.h"
#include "progression/game_systems.h"
#include "settings/player_settings.h"

#include <utility>

namespace lumivex {

namespace {

void SelectStartMap(MatchSetup& setup) {
    // If no map has the start code, the first one in the list is taken.
    SelectMapByIndex(setup, FindMapIndexByCode(kStartMapCode).value_or(0));
}

} // namespace

void LobbyEntry::EnsureCameraAndShowroom(eng::Object& owner) {
    _folders.View.Cameras().EnsureCameras(owner);
    SelectStartMap(*_state.Setup);
    EnterShowroomMode();
}

void LobbyEntry::ForgetChoices() {
    MatchSetup& setup = *_state.Setup;
    // The new setup is built completely before it overwrites the old one, so class and card can
    // still be read from it. Everything else falls back to its default, which is why the map is
    // selected again.
    setup = MatchSetup{.SelectedOccupation = setup.SelectedOccupation,
                       .SelectedAvatarCardIndex = setup.SelectedAvatarCardIndex};
    SelectStartMap(setup);
    _folders.Showroom.State() = {};
    // An open microphone was his choice too.
    eng::destroyNow(LumivexVoiceChatController::Instance());
    // The old controller has to be gone by now, or this would find it and keep its state.
    LumivexVoiceChatController::EnsureInstance();
}

void LobbyEntry::EnterShowroomMode() {
    MatchProgress& match = *_state.Match;
    // The old value is kept because the flag is cleared before the cleanup. At the start of the
    // game it is false, and the battle's audio, microphone and quality are left alone.
    const bool wasInBattle = std::exchange(match.InBattle, false);
    match.IsPaused = match.IsNoviceTutorialBattle = false;
    match.PreMatchCountdownRemaining = 0;
    *_state.Motion = {};
    ClearMatchScene(_state, _folders);

    if (wasInBattle) {
        LumivexSettings::Instance().RestoreQuality();
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->StopBattleAudioCleanly();
        if (auto* voice = LumivexVoiceChatController::Instance()) voice->StopMicrophoneCapture();
    }
    _folders.Showroom.Stage().ShowStage();
}

void LobbyEntry::SkipNoviceTutorial() {
    _state.Goals->Tutorial = {};
    if (auto* systems = LumivexGameSystems::Instance()) {
        systems->HasCompletedNovicePrompt = true;
        systems->NotifyChanged();
    }
    EnterShowroomMode();
    // Comes after EnterShowroomMode, which stops the battle's audio and could otherwise cut the
    // music off.
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayBgm("bgm_lobby");
}

void LobbyEntry::ShowNewlyMountedArt() {
    // Nothing is lost during a battle, since leaving it shows the stage anew.
    if (!_state.Match->InBattle) _folders.Showroom.Stage().RefreshShowroomHero();
}

} // namespace lumivex
