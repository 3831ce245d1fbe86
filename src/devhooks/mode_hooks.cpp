/*
 * Drives the objective modes, the tutorial and wing flight without player input, and reads back
 * zone, chest, vault and actor state. The functions that change something go through the battle's
 * staging state or its facades, and those that need a running match or a certain mode do nothing
 * without it. The read-outs take a const state and change nothing; the pointers they return still
 * belong to the battle. Tutorial and wing staging end with a camera update, so the view already
 * follows the new situation.
 */
#include "devhooks/mode_hooks.h"

#include "avatar/wings/wing_flap.h"
#include "battle/battle_controller.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/objectives.h"
#include "battle/modes/treasure.h"
#include "battle/player/player_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_motion.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "content/game_mode.h"
#include "devhooks/battle_stage.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>

namespace lumivex {

namespace {

// The test sees every actor in the list, dead ones and those without a model included, so each
// caller has to exclude what it doesn't want.
template <class Test> int CountActors(const BattleState& state, const Test& test) {
    int count = 0;
    for (const BotActor& actor : *state.Actors) count += test(actor) ? 1 : 0;
    return count;
}

} // namespace

void DebugStepFullBattleObjectiveFrame(LumivexBattleController& battle, float dt) {
    MatchProgress& match = *battle.Staging().Match;
    if (!match.InBattle || match.IsMatchEnded) return;
    // The clock goes down before the hero and the objectives are updated, so both work with this
    // frame's time. It stops at 0: with 0.01 s left, a step of 0.05 s leaves 0 and not -0.04.
    match.MatchTimeRemaining = std::max(match.MatchTimeRemaining - dt, 0.0f);
    battle.Player().UpdatePlayer(dt);
    battle.Modes().Rules().UpdateModeObjectives(dt);
}

void DebugForceEquipTreasureForVerification(LumivexBattleController& battle) {
    const BattleState& state = battle.State();
    // A hero that already carries the treasure is left alone, so repeated calls don't complete the
    // pickup twice.
    if (state.Setup->SelectedGameMode == GameMode::Treasure && !state.Goals->Treasure.PlayerCarryingTreasure)
        battle.Modes().Chest().CompletePlayerEquipTreasure();
}

void DebugTriggerNoviceTutorialForVerification(LumivexBattleController& battle) {
    battle.StartNoviceTutorialBattle();
    battle.View().Camera().UpdateCamera(0.05f);
}

void DebugTriggerWingFlightForVerification(LumivexBattleController& battle) {
    BattleState& state = battle.Staging();
    const HeroBody& body = *state.Body;
    if (!state.Match->InBattle || !body.PlayerGo) return;
    WingState& wing = state.Motion->Wing;
    // A roll still in progress would compete with the flight for the hero's movement.
    state.Motion->RollTimer = 0;
    state.Motion->VerticalVel = 2.4f;
    wing.IsWingFlying = true;
    wing.WingRiseTimer = 0.25f;
    // Scaled to the wing's own capacity: a maximum of 100 gives 78.
    wing.WingEnergy = 0.78f * wing.WingMaxEnergy;
    BattleStage(battle).LiftHero(3.8f);
    if (body.PlayerWingFlap) body.PlayerWingFlap->IsGlidingOrAirborne = true;
    battle.View().Camera().UpdateCamera(0.05f);
}

float DebugDominationZoneRadius(const BattleState& state) {
    return state.Goals->Domination.DominationZoneRadius;
}
glm::vec3 DebugCaptureCenter(const BattleState& state) { return state.Arena->CaptureCenter; }
eng::Object* DebugDominationRingGo(const BattleState& state) {
    return state.Goals->Domination.DominationRingGo;
}
eng::Object* DebugTreasureChestGo(const BattleState& state) { return state.Goals->Treasure.TreasureChestGo; }
eng::Object* DebugBlueTreasureVaultGo(const BattleState& state) {
    return state.Goals->Treasure.BlueTreasureVaultGo;
}
eng::Object* DebugRedTreasureVaultGo(const BattleState& state) {
    return state.Goals->Treasure.RedTreasureVaultGo;
}

int DebugMutantBotCount(const BattleState& state) {
    return CountActors(state, [](const BotActor& actor) { return actor.IsMutant && actor.Alive; });
}

int DebugNonRemoteAiBotsCount(const BattleState& state) {
    // Neither life nor team is tested, so dead bots and allies count too as long as they have a
    // model.
    return CountActors(state, [](const BotActor& actor) {
        return actor.Root && !actor.IsRemoteOnlinePlayer && !actor.IsBoss;
    });
}

int DebugTotalBotActorsCount(const BattleState& state) { return state.Actors->Count(); }

bool DebugBossHasSkeletalAnimator(const BattleState& state) {
    // The animator is tested for null before its rig is read, so a boss without one simply doesn't
    // count.
    const auto isAnimatedBoss = [](const BotActor& actor) {
        return actor.IsBoss && actor.Alive && actor.Animator && actor.Animator->Rig.BoneTransforms.size() > 5;
    };
    return CountActors(state, isAnimatedBoss) > 0;
}

} // namespace lumivex
