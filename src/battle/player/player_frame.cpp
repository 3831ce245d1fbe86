/*
 * Runs one frame of the local hero as a fixed sequence of steps that share the battle state and a
 * `PlayerFrameValues` record. Timers, conditions and reloads advance first, whether he lives or
 * not. Then a dead hero waits for his respawn, while a living one is steered, moved, animated,
 * checked against the bounds and at last allowed to act. Later steps read what earlier ones wrote,
 * so moving a call can change behaviour by a frame.
 */
#include "battle/player/player_frame.h"

#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_hands.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/tutorial.h"
#include "battle/player/frame_values.h"
#include "battle/player/hero_rules.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/view/battle_camera.h"
#include "battle/view/scope.h"
#include "battle/view/touch_look.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "models/animation/skeleton_animator.h"

namespace lumivex {

PlayerFrame::PlayerFrame(BattleState& state, const PlayerFacade::Lower& lower)
    : _state(state), _lower(lower),
      _timers(state, {lower.Effects, lower.Actors, lower.Combat, lower.Weapons, lower.Modes}),
      _passives(state, lower.Effects, lower.Actors.Buffs(), lower.Combat.ToActors(), lower.Skills.Area()),
      _movement(state, lower.View.Sights()), _dash(state, lower.Effects, lower.Weapons.Spurt()),
      _roll(state, lower.Effects.Fx()), _jump(state, lower.Effects.Fx(), lower.Combat.ToHero()),
      _wings(state, lower.Actors.Wings()), _animation(state, lower.View.Sights()),
      _pet(state, lower.Effects.Fx()), _bounds(state, lower.Combat.ToHero()),
      _actions(state, {lower.View, lower.Ordnance, lower.Weapons, lower.Skills}),
      _respawn(state, lower.Effects, lower.Actors, lower.Weapons) {}

void PlayerFrame::ResetForMatch() { _animation.ResetForMatch(); }

void PlayerFrame::UpdatePlayer(float dt) {
    // Without a body and its controller nothing advances, not even the timers.
    if (!_state.Body->PlayerGo || !_state.Body->PlayerCc) return;
    _timers.Update(dt);
    if (_state.Vitals->PlayerAlive) _passives.UpdateClassPassives(dt);
    _lower.Combat.HeroConditions().TickPlayerMedicinesAndDebuffs(dt);
    _lower.Weapons.Slots().TickWeaponSlotsReload(dt);
    _lower.Actors.Hands().SyncEquippedWeaponChamberMeshVisibility(_state.Loadout->ActiveWeapon());
    // Runs before the respawn below, so protection granted on his return isn't shortened in that
    // same frame.
    _timers.TickSpawnProtection(dt);
    _wings.RefillDuringCooldown(dt);

    // Life is read again here: if a step above has killed him, the dead branch runs in this very
    // frame.
    if (!_state.Vitals->PlayerAlive) {
        DropRequests(); // Those of the frame in which he died would wait for his return.
        _respawn.Update(dt);
        _pet.Wait(dt);
        _lower.View.Camera().UpdateCamera(dt);
    } else if (UpdateAlive(dt) && !eng::playing()) {
        // No late update follows a frame that is stepped by hand.
        _lower.View.Camera().UpdateCamera(dt);
    }
}

bool PlayerFrame::UpdateAlive(float dt) {
    _actions.HandleWeaponSelection();
    // Copied before the look step handles the input, because the tutorial further down needs the
    // swipe as it came in.
    const glm::vec2 swipe = _state.Input->SwipeLookDelta;
    _lower.View.Look().ConsumeAndSmoothTouchLook(dt, false);
    // Choosing a weapon and looking around still work in the countdown; moving and acting don't.
    if (_state.Match->IsInPreMatchCountdown()) {
        HoldForCountdown();
        return true;
    }

    PlayerFrameValues frame{.Dt = dt, .Stick = _movement.ReadStick()};
    MoveHorizontally(frame);
    _actions.HandleZoomRequest();
    MoveVertically(frame);
    // Both halves of the velocity must be settled by now, since this step moves the body by them.
    _movement.Move(frame);
    _movement.Turn(frame);
    _animation.Update(frame);
    _pet.Update(frame);
    if (_state.Match->IsNoviceTutorialBattle)
        _lower.Modes.Course().UpdateTutorialProgress(dt, frame.Stick, swipe);

    // Comes before `Enforce`, which can end the frame early. In that case the yaw, the shadow and
    // the actions are skipped.
    _bounds.RememberSafePosition();
    _jump.TrackFall(frame);
    if (!_bounds.Enforce()) return false;

    const HeroBody& body = *_state.Body;
    _movement.ApplyBodyYaw();
    UpdateContactShadow(_state, body.PlayerContactShadow, body.PlayerGo, body.Position(), 1.18f);
    // Actions come last, so they start from the position and yaw that the hero has reached in this
    // frame.
    _actions.HandleActions(dt);
    return true;
}

void PlayerFrame::HoldForCountdown() {
    _movement.StandStill();
    if (_state.Body->PlayerAnimator) _state.Body->PlayerAnimator->PlayWeaponState("stdidle");
    DropRequests();
}

void PlayerFrame::DropRequests() {
    MobileTouchInputState& input = *_state.Input;
    input.JumpQueued = input.DodgeRollQueued = input.WingFlightQueued = false;
    input.SkillQueued = -1;
}

// Works out the walking speed as a product: a base of 6 with an injury factor of 0.5 and a boss
// skill factor of 1.5 gives 4.5. The contact and boss skill steps also have effects of their own,
// so they must run once per frame even if the speed goes unused.
void PlayerFrame::MoveHorizontally(PlayerFrameValues& frame) {
    frame.MoveSpeed = _movement.ComputeMoveSpeed();
    _passives.UpdateOverreactionContact(frame.Dt);
    frame.MoveSpeed *= _movement.InjuryFactor();
    frame.MoveSpeed *= _passives.UpdateBossSkill(frame.Dt);

    // Handled before the target is chosen, so a roll that starts here replaces walking at once.
    _roll.HandleRollRequest(frame.Stick);
    // The stick is turned by the yaw alone. Looking up or down therefore neither slows the walk
    // nor lifts it off the level.
    const glm::vec3 walk = eng::euler(0, _state.Aim->Yaw, 0) * glm::vec3(frame.Stick.x, 0, frame.Stick.y);
    const glm::vec3 target = _state.Motion->RollTimer > 0 ? _roll.RollVelocity() : walk * frame.MoveSpeed;
    _dash.Steer(frame);
    _movement.Accelerate(frame, target);
}

// Lets either the wings or gravity drive the vertical speed, never both in one frame. Requests are
// handled first, so a flight or jump that they start is already seen by the steps below.
void PlayerFrame::MoveVertically(PlayerFrameValues& frame) {
    _wings.HandleToggleRequest();
    frame.Jumped = _jump.HandleJumpRequest();
    _jump.CountAirborneTime(frame.Dt);
    if (IsFirmlyGrounded(_state)) _wings.TouchGround();

    // Kept because flight and falling overwrite the speed, and later steps get the older value
    // through `frame`.
    frame.VerticalVelBeforeForces = _state.Motion->VerticalVel;
    // A flight that runs out of energy still returns true, so gravity sets in with the next frame.
    if (!_wings.ControlFlight(frame)) _jump.LandAndFall(frame.Dt);
    _jump.SettleOnGround();
    _wings.DriveWingMotion(frame.Dt);
}

} // namespace lumivex
