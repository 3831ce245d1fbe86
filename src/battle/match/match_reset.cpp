/*
 * Takes the shared battle state back to where a match starts, in two passes. ClearMatchScene drops
 * the aim, destroys the scene's root, empties the records tied to it and then passes the reset on
 * to the folders. ResetRecordsForMatch gives the remaining records default values. StartBattle
 * runs both in this order and creates the new root only afterwards.
 */
#include "battle/match/match_reset.h"

#include "battle/actors/actors_facade.h"
#include "battle/bots/bots_facade.h"
#include "battle/effects/effects_facade.h"
#include "battle/modes/modes_facade.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/player/player_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/sync/sync_facade.h"
#include "battle/view/scope.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/weapons_facade.h"

namespace lumivex {

namespace {

// Touches only the fields named here. InBattle and BattleRoot keep their values, and StartBattle
// assigns both itself.
void ResetProgress(MatchProgress& match) {
    match.IsPaused = match.IsMatchEnded = match.HasWon = false;
    match.Room = {};
    match.LastCompanyAt = kNever;
    match.FirstBloodTriggered = false;
    match.LastKillerBotName.clear();
}

void ResetLoadout(HeroLoadout& loadout) {
    loadout.ActiveWeaponSlot = 0;
    loadout.PreviousWeaponSlot = 1;
    // Read from a fresh HeroLoadout, so it can't drift away from the member's own default.
    loadout.TimeSinceLastShot = HeroLoadout{}.TimeSinceLastShot;
    loadout.ActiveRemoteDetonatableCount = 0;
}

} // namespace

void ClearMatchScene(BattleState& state, const MatchFacade::Lower& folders) {
    folders.View.Sights().CancelAim();
    eng::destroy(state.Match->BattleRoot);
    state.Actors->Clear();
    *state.Field = {};
    *state.Body = {};
    state.Input->ResetAll();

    folders.Effects.ResetForMatch();
    folders.View.ResetForMatch();
    folders.Actors.ResetForMatch();
    folders.Ordnance.ResetForMatch();
    folders.Weapons.ResetForMatch();
    folders.Modes.ResetForMatch();
    folders.Player.ResetForMatch();
    folders.Sync.ResetForMatch();
    folders.Bots.ResetForMatch();
}

// Whole records are replaced, so a field added to one of them is reset without a change here. Aim
// hands its MainCamera over to the new value.
void ResetRecordsForMatch(BattleState& state) {
    ResetProgress(*state.Match);
    ResetLoadout(*state.Loadout);
    *state.Vitals = {};
    *state.Status = {};
    *state.Motion = {};
    *state.Aim = {.MainCamera = state.Aim->MainCamera};
    *state.Goals = {};
    static_cast<MatchProbes&>(*state.Probes) = {};
}

} // namespace lumivex
