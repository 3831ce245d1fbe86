/*
 * Moves the local hero and the pre-match countdown forward by hand, one call at a time. The
 * countdown pair shares the remaining time and the last announced digit in the match state: one
 * function sets them, the other counts down, ticks and raises the start message. The frame stepper
 * works only inside a battle, while the roll and locomotion hooks go straight to the hero's roll
 * logic and animator.
 */
#include "devhooks/player_hooks.h"

#include "audio/sound_synthesizer.h"
#include "avatar/wings/wing_flap.h"
#include "battle/battle_controller.h"
#include "battle/effects/effects_facade.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/player/player_facade.h"
#include "battle/player/player_frame.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/view/battle_camera.h"
#include "battle/view/crosshair.h"
#include "battle/view/view_facade.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

void DebugSetPreMatchCountdown(LumivexBattleController& battle, float seconds) {
    BattleState& state = battle.Staging();
    state.Match->PreMatchCountdownRemaining = std::max(seconds, 0.0f);
    // Marks the starting digit as already announced, so stepping within that same second plays no
    // tick.
    state.Match->LastPreMatchTickSec = static_cast<int>(std::ceil(seconds));
    if (!state.Match->InBattle || state.Match->IsInPreMatchCountdown()) return;
    // Overwrites the smoothed distance and pivot height, so the camera update does not ease in
    // from values left by an earlier view.
    state.Aim->SmoothedCamDist = 3.9f;
    state.Aim->SmoothedCamPivotY = state.Body->Position().y;
    battle.View().Camera().UpdateCamera(0.25f);
}

void DebugStepPreMatchCountdown(LumivexBattleController& battle, float dt) {
    MatchProgress& match = *battle.Staging().Match;
    if (!match.IsInPreMatchCountdown()) return;
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    match.PreMatchCountdownRemaining = std::max(match.PreMatchCountdownRemaining - dt, 0.0f);
    if (const int digit = match.PreMatchCountdownSecondsDisplay(); digit > 0) {
        // A tick sounds only when the digit changes; many small steps within one second stay
        // silent after the first.
        if (sound && digit != match.LastPreMatchTickSec) sound->PlayCountdownTick(digit);
        match.LastPreMatchTickSec = digit;
        return;
    }
    match.PreMatchCountdownRemaining = 0;
    if (sound) sound->PlayMatchStart();
    battle.Events().OnSupplyPickupToast.raise("KHAI CHIẾN! XUNG PHONG!");
}

void DebugStepLookAndGameplayFrame(LumivexBattleController& battle, float dt) {
    const BattleState& state = battle.State();
    if (!state.Match->InBattle) return;
    // The hero moves before his shots, and camera and crosshair come last so that they work from
    // this frame's positions.
    battle.Player().UpdatePlayer(dt);
    if (state.Body->PlayerAnimator && !eng::playing()) state.Body->PlayerAnimator->StepAnimation(dt);
    battle.Ordnance().Flying().UpdateProjectiles(dt);
    battle.Ordnance().StepField(dt);
    battle.Effects().UpdateTracers(dt);
    if (state.Body->PlayerWingFlap) state.Body->PlayerWingFlap->StepFlap(dt);
    battle.View().Camera().UpdateCamera(dt);
    battle.View().Targeting().RefreshCrosshairEnemyTarget(dt);
}

void DebugTriggerDirectionalRollForVerification(LumivexBattleController& battle, const glm::vec2& moveInput) {
    if (battle.State().Match->InBattle && battle.State().Body->PlayerGo)
        battle.Player().Frame().Roll().TriggerPlayerDirectionalRoll(moveInput);
}

void DebugStepLocomotionForVerification(LumivexBattleController& battle, const glm::vec2& moveInput,
                                        float totalDt) {
    constexpr float kMaxStep = 0.02f;
    PdeSkeletonAnimator* animator = battle.State().Body->PlayerAnimator;
    if (!animator) return;
    // At least 0.01 seconds are played, in slices of up to 0.02: a total of 0.05 runs as 0.02,
    // 0.02 and 0.01.
    float remaining = std::max(totalDt, 0.01f);
    while (remaining > 0) {
        animator->SetInCombatStance(true);
        // Speed follows the stick's length: (0.6, 0.8) has length 1 and gives 6, half that
        // deflection gives 3.
        animator->UpdateLocomotion({.localMoveDir = moveInput, .worldSpeedMps = 6 * glm::length(moveInput)});
        animator->StepAnimation(std::min(remaining, kMaxStep));
        remaining -= kMaxStep;
    }
}

} // namespace lumivex
