/*
 * Advances what is on screen by a given time, choosing between showroom and battle by whether a
 * battle is running. The showroom takes the whole time in one step and updates the components
 * below its turntable. A battle is cut into short slices, each running the hero's timers and dash
 * first, then shots, field and effects, then the wings, pet and actor animations. Camera and
 * crosshair follow once, after the last slice.
 */
#include "devhooks/preview_frame.h"

#include "avatar/companions/pet_companion.h"
#include "avatar/companions/refit_glow.h"
#include "avatar/face/face_animator.h"
#include "avatar/wings/wing_flap.h"
#include "battle/battle_controller.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/effects/boss_aura.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effects_facade.h"
#include "battle/modes/flags.h"
#include "battle/modes/modes_facade.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/player/player_facade.h"
#include "battle/player/player_frame.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/view/battle_camera.h"
#include "battle/view/crosshair.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/dash.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/game_mode.h"
#include "engine/physics.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_instance.h"
#include "ui/backdrop/dynamic_backdrop.h"

#include <algorithm>

namespace lumivex {

namespace {

// Upper limit for one battle slice, in seconds; it bounds how far a dash or a shot travels between
// two checks.
constexpr float kMaxSubStep = 0.02f;

/// A step may destroy components that come later in the list.
template <class T> void StepAllBelow(const eng::Object* root, void (T::*step)(float), float dt) {
    // A missing root is accepted and means there is nothing to step, so callers pass theirs
    // unchecked.
    if (!root) return;
    for (const eng::Ref<T>& component : root->getAllInSubtree<T>()) {
        if (component) (component.get()->*step)(dt);
    }
}

void StepShowroom(Showroom& stage, float dt) {
    stage.StepHoldRotation(dt);
    // The descent gets at least 0.016 seconds, so it moves on even when the frame is called with a
    // time of zero.
    stage.StepDescent(std::max(dt, 0.016f));
    if (const eng::Ref<PdeSkeletonAnimator> animator = stage.Animator()) animator->StepAnimation(dt);
    if (auto* backdrop = ChibiDynamicBackdropController::Instance()) backdrop->StepAnimation(dt);
    const eng::Ref<eng::Object> turntable = stage.Turntable();
    // These two effect kinds are stepped by hand only while the engine is not playing; wings, pets
    // and faces below are stepped in both cases.
    if (!eng::playing()) {
        StepAllBelow(turntable, &PdeVfxInstance::StepVfx, dt);
        StepAllBelow(turntable, &WeaponRefitVfxController::StepVfx, dt);
    }
    StepAllBelow(turntable, &WingFlapAnimator::StepFlap, dt);
    StepAllBelow(turntable, &PetCompanionController::StepPet, dt);
    StepAllBelow(turntable, &ChibiFaceExpressionAnimator::StepAnimation, dt);
}

/// A staged dash runs straight and leaves afterimages.
void StepRunningDash(LumivexBattleController& battle, float dt) {
    BattleState& state = battle.Staging();
    DashState& dash = state.Motion->Dash;
    dash.SpurtDashTimer -= dt;
    // Progress runs from 0 to 1 over the dash and slows it from 20.4 to 16.6. With a duration of
    // 0.4 and 0.1 left, progress is 0.75 and the speed 17.55, a stride of 0.351 in a 0.02 slice.
    // The floor of 0.05 prevents a division by zero.
    const float progress = 1 - eng::clamp01(dash.SpurtDashTimer / std::max(dash.SpurtDashDuration, 0.05f));
    const glm::vec3 from = state.Body->Position();
    const glm::vec3 stride = dash.SpurtDashDir * ((20.4f - 3.8f * progress) * dt);
    if (state.Body->PlayerCc && state.Body->PlayerCc->enabled())
        state.Body->PlayerCc->move(stride);
    else if (state.Body->PlayerGo)
        state.Body->PlayerGo->setPosition(from + stride);
    state.Probes->DebugLastSpurtDashDistance = glm::distance(state.Body->Position(), dash.SpurtDashStartPos);
    // Sweeps from the old position to the one actually reached, read again after the move, so that
    // targets between the two are covered and not just those at the end point.
    battle.Weapons().Spurt().SweepSpurtPierceDamageAlongSegment(from, state.Body->Position());

    dash.SpurtTrailTick -= dt;
    // The timer is reset, not topped up, so spacing rounds up to whole slices: at 0.02 a slice,
    // the fourth one after a reset brings the next afterimage, about 0.08 seconds later.
    if (dash.SpurtTrailTick <= 0) {
        dash.SpurtTrailTick = 0.065f;
        battle.Effects().Trails().SpawnSpurtAfterimageGhost();
    }
    // The finisher is due in the last 0.04 seconds, before the cleanup below, and only if the
    // second phase is still pending.
    if (dash.SpurtDashTimer <= 0.04f && dash.SpurtPhase2Pending)
        battle.Weapons().Spurt().ExecuteSpurtPhase2FinisherSlash(true);
    if (dash.SpurtDashTimer <= 0) battle.Effects().Trails().StopAndClearAllSpurtTrailingEffects();
}

void StepHero(LumivexBattleController& battle, float dt) {
    const BattleState& state = battle.State();
    StatusTimers& timers = battle.Player().Frame().Timers();
    // Windup takes precedence: while it lasts, the running dash is not stepped here, and even when
    // it ends in this slice the movement starts with the next one at the earliest.
    if (state.Motion->Dash.SpurtWindupTimer > 0)
        timers.TickDash(dt);
    else if (state.Motion->Dash.SpurtDashTimer > 0)
        StepRunningDash(battle, dt);
    timers.TickSpawnProtection(dt);
    timers.TickTemporaryWeapons(dt);
    timers.TickMeleeCombo(dt);
    timers.TickRoll(dt);
    battle.Combat().HeroConditions().TickPlayerMedicinesAndDebuffs(dt);
    battle.Weapons().Slots().TickWeaponSlotsReload(dt);
    timers.TickShield(dt);
    if (state.Body->PlayerAnimator) state.Body->PlayerAnimator->StepAnimation(dt);
}

void StepBattle(LumivexBattleController& battle, float dt) {
    BattleState& state = battle.Staging();
    StepHero(battle, dt);
    // Counts down silently; the ticks, start cue and toast belong to DebugStepPreMatchCountdown.
    state.Match->PreMatchCountdownRemaining = std::max(state.Match->PreMatchCountdownRemaining - dt, 0.0f);
    battle.Ordnance().Flying().UpdateProjectiles(dt);
    if (state.Setup->SelectedGameMode == GameMode::CaptureTheFlag)
        battle.Modes().Flagpoles().UpdateCtfDuoQiObjectives(dt);
    battle.Ordnance().StepField(dt);
    // While nothing steps by itself, this also steps every effect.
    battle.Effects().UpdateTracers(dt);

    if (state.Body->PlayerWingFlap) state.Body->PlayerWingFlap->StepFlap(dt);
    if (state.Body->BattlePetCtrl) state.Body->BattlePetCtrl->StepPet(dt);
    // Actors get their animation stepped and nothing else, so they keep their pose changes but
    // make no decisions here.
    for (const BotActor& actor : *state.Actors) {
        if (actor.Animator) actor.Animator->StepAnimation(dt);
    }
    if (!eng::playing()) StepAllBelow(state.Match->BattleRoot, &WeaponRefitVfxController::StepVfx, dt);
    battle.Effects().Aura().AnimateBossProcVfxRig(dt);
}

} // namespace

void StepPreviewFrame(LumivexBattleController& battle, float dt) {
    if (!battle.State().Match->InBattle) {
        StepShowroom(battle.Showroom().Stage(), dt);
        return;
    }
    float remaining = dt;
    // The small threshold drops rounding leftovers that would otherwise cost an extra slice. A
    // time of 0.05 gives slices of 0.02, 0.02 and 0.01; a time of zero runs none, yet the camera
    // below is still updated.
    while (remaining > 0.0001f) {
        StepBattle(battle, std::min(remaining, kMaxSubStep));
        remaining -= kMaxSubStep;
    }
    battle.View().Camera().UpdateCamera(dt);
    battle.View().Targeting().RefreshCrosshairEnemyTarget(dt);
}

} // namespace lumivex
