/*
 * Turns the keys, the touch requests and the fire button into calls on weapons, skills, ordnance
 * and view. Keys often write into the same queue in the touch input that the buttons use, and
 * std::exchange empties a queue as it is read, so a request acts once. HandleActions serves
 * reloads, skills and items first, then reads the trigger, lets a detonation swallow the press,
 * and hands what is left to sniper or ordinary fire. The trigger's past lives in FireWasHeldPrev
 * and _suppressFireUntilRelease, so its order of steps matters.
 */
#include "battle/player/action_input.h"

#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/player/hero_rules.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skill_casting.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/view/battle_camera.h"
#include "battle/view/crosshair.h"
#include "battle/view/scope.h"
#include "battle/view/touch_look.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/weapon_classes.h"
#include "content/weapon_class.h"
#include "engine/input.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "progression/growth/skill_ids.h"
#include "settings/player_settings.h"

#include <array>
#include <string>
#include <string_view>
#include <utility>

namespace lumivex {

namespace {

// The index is the weapon slot, so Digit1 selects slot 0. The loops run to the slot constants, so
// a table here must not be shorter than its constant.
constexpr std::array kWeaponKeys{eng::Key::Digit1, eng::Key::Digit2, eng::Key::Digit3};
// E is both skill slot 1 and the objective key. HandleRequests decides between the two.
constexpr std::array kSkillKeys{eng::Key::Q, eng::Key::E, eng::Key::F, eng::Key::G};
/// Takes a chest or a flag in reach, and casts a skill anywhere else.
constexpr eng::Key kObjectiveKey = eng::Key::E;
constexpr std::array kItemKeys{eng::Key::Digit4, eng::Key::Digit5, eng::Key::Digit6};
/// A younger grenade is not set off by the trigger, which fires another one instead.
constexpr float kMinTriggerDetonationAge = 0.1f;
/// From the hero to an enemy whom every swing strikes. The range of a blade is longer.
constexpr float kBladeReach = 2.3f;

} // namespace

// A key overwrites a slot queued by touch, and of two keys pressed together the higher slot wins.
// Cycling comes before the direct choice, so the chosen slot has the last word.
void ActionInput::HandleWeaponSelection() {
    MobileTouchInputState& input = *_state.Input;
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        if (WasKeyPressed(kWeaponKeys[slot])) input.SelectWeaponSlotQueued = slot;
    }
    if (std::exchange(input.NextWeaponQueued, false)) _uses.Weapons.Slots().CycleNextWeapon();
    if (const int slot = std::exchange(input.SelectWeaponSlotQueued, -1); slot >= 0)
        _uses.Weapons.Slots().SwitchToWeaponSlot(slot, true);
}

void ActionInput::HandleZoomRequest() {
    const bool toggled = std::exchange(_state.Input->SniperZoomToggleQueued, false);
    // The comparison flips the zoom: high with a toggle gives true != true, which is low. Without
    // an optical scope the zoom falls back to low and the toggle is already spent, so it can't act
    // on a later scope.
    _state.Aim->SniperHighZoom =
        _uses.View.Sights().IsUsingOpticalScope() && _state.Aim->SniperHighZoom != toggled;
}

// The detonation must come between reading the trigger and firing, because it may clear the
// trigger that the fire handlers receive.
void ActionInput::HandleActions(float dt) {
    HandleRequests();
    Trigger trigger = ReadTrigger();
    if (trigger.released) StopContinuousFire();
    HandleDetonation(trigger);

    // A flying hero doesn't fire. Aim that was on at takeoff is cancelled here, since neither fire
    // handler runs.
    if (_state.Motion->Wing.IsWingFlying) {
        if (_state.Aim->SniperHoldAimActive || _state.Input->AimToggled) _uses.View.Sights().CancelAim();
        if (_state.Body->PlayerAnimator) _state.Body->PlayerAnimator->NotifyContinuousFireStopped();
    } else if (Holds(WeaponClass::SniperRifle) &&
               LumivexSettings::Instance().SniperHoldToScopeReleaseToFire) {
        HandleSniperHold(trigger, dt);
    } else {
        HandleFire(trigger, dt);
    }
}

void ActionInput::HandleRequests() {
    MobileTouchInputState& input = *_state.Input;
    if (std::exchange(input.ReloadQueued, false) || WasKeyPressed(eng::Key::R))
        _uses.Weapons.Slots().StartReload(_state.Loadout->ActiveWeapon());
    for (int slot = 0; slot < kBattleSkillSlots; ++slot) {
        if (!WasKeyPressed(kSkillKeys[slot])) continue;
        // Beside an objective the key queues the interaction instead of the skill. A skill queued
        // by touch doesn't pass through this test.
        if (kSkillKeys[slot] == kObjectiveKey && IsBesideObjective())
            input.ObjectiveInteractQueued = true;
        else
            input.SkillQueued = slot;
    }
    for (int slot = 0; slot < kBattleItemSlots; ++slot) {
        if (WasKeyPressed(kItemKeys[slot])) _uses.Skills.Items().UseBattleQuickItem(slot);
    }
    // One skill at most is cast per frame: a key replaces the touch request, and the last matching
    // key in the table wins. -1 means none.
    if (const int slot = std::exchange(input.SkillQueued, -1); slot >= 0)
        _uses.Skills.Casting().ActivateSkill(slot);
}

/// Not with the chest on his back, which he could only drop.
bool ActionInput::IsBesideObjective() const {
    const ModeGoals& goals = *_state.Goals;
    return goals.Prompt.CanPlayerInteractObjective && !goals.Treasure.PlayerCarryingTreasure;
}

bool ActionInput::Holds(WeaponClass weaponClass) const {
    return _state.Loadout->ActiveWeapon().WeaponClass == weaponClass;
}

// FireWasHeldPrev stores the raw button, not the suppressed one. After a detonation the button is
// still down, so held and pressed stay false. Letting go clears the suppression and still reports
// released, and the next press counts as a new one.
ActionInput::Trigger ActionInput::ReadTrigger() {
    const bool down = _state.Input->FireHeld;
    const bool wasDown = std::exchange(_state.Loadout->FireWasHeldPrev, down);
    if (!down) _suppressFireUntilRelease = false;
    const bool held = down && !_suppressFireUntilRelease;
    return {.held = held, .pressed = held && !wasDown, .released = wasDown && !down};
}

void ActionInput::StopContinuousFire() {
    if (PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator) {
        animator->NotifyContinuousFireStopped();
        const std::string& set = animator->WeaponAnimSet;
        // These two animation sets get an extra overlay when the fire stops.
        if (eng::equalCaseless(set, "machinegun_08") || eng::equalCaseless(set, "machinegun_09"))
            animator->TriggerActionOverlay("stdshootstop", {});
    }
    TriggerEquippedWeaponPropClip(_state.Body->PlayerWeaponSocket, "shootstop", false, 1);
}

// An explicit request sets off grenades of any ready age and leaves the trigger as it is. The
// trigger does so only with the launcher in hand and at least one grenade of 0.1 seconds or more;
// otherwise the press goes on to the fire handlers.
void ActionInput::HandleDetonation(Trigger& trigger) {
    Projectiles& projectiles = _uses.Ordnance.Flying();
    int& ready = _state.Loadout->ActiveRemoteDetonatableCount;
    ready = projectiles.CountPlayerRemoteOrdinanceReady(0);
    // The queue is emptied before the early return, so a request made with nothing ready is
    // dropped rather than kept for the next grenade.
    const bool requested = std::exchange(_state.Input->DetonateQueued, false) ||
                           WasKeyPressed(eng::Key::MouseRight) || WasKeyPressed(eng::Key::V);
    if (ready == 0 || _state.Motion->Wing.IsWingFlying) return;

    if (!requested) {
        if (!trigger.pressed || !Holds(WeaponClass::GrenadeLauncher) ||
            projectiles.CountPlayerRemoteOrdinanceReady(kMinTriggerDetonationAge) == 0)
            return;
        // Clearing the trigger covers this frame, and the flag covers the following ones. Without
        // the flag, the button still held would launch a new grenade in the next frame.
        _suppressFireUntilRelease = true;
        trigger = {};
    }
    projectiles.DetonateAllPlayerRemoteOrdinance();
    // Counted again because IsAutoFireDue reads this number later in the same frame.
    ready = projectiles.CountPlayerRemoteOrdinanceReady(0);
}

// Pressing starts the aim, holding keeps it, and letting go fires and ends it. Being blocked goes
// first, so a roll, dash, reload or death during the hold ends the aim without a shot.
void ActionInput::HandleSniperHold(const Trigger& trigger, float dt) {
    WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    const bool holding = _state.Aim->SniperHoldAimActive;
    const bool blocked = weapon.IsSlotReloading() || !_state.Vitals->PlayerAlive ||
                         _state.Motion->RollTimer > 0 || _state.Motion->Dash.IsWindingUpOrDashing();
    ViewFacade& view = _uses.View;
    if (blocked) {
        if (holding) view.Sights().CancelAim();
    } else if (trigger.pressed && weapon.CurrentAmmo <= 0) {
        // An empty rifle asks for another weapon at the press and never begins to aim.
        _uses.Weapons.Slots().HandleOutOfAmmoAutoSwitch(weapon);
    } else if (trigger.pressed) {
        view.Look().FlushPendingLook(dt);
        _state.Aim->SniperHoldAimActive = _state.Input->AimToggled = true;
        // A step of zero time updates the camera at once for the new aim state, without advancing
        // time.
        view.Camera().UpdateCamera(0);
    } else if (holding && trigger.held) {
        _state.Input->AimToggled = true;
    } else if (holding && trigger.released) {
        view.Look().FlushPendingLook(dt);
        // The shot must come before CancelAim, so that it is still fired from the aimed state.
        // FireTimer is tested here and not at the press: the hero may aim while the weapon cools
        // down, but letting go too early just ends the aim.
        if (_state.Loadout->FireTimer <= 0 && weapon.CurrentAmmo > 0) _uses.Weapons.Trigger().FireWeapon();
        view.Sights().CancelAim();
        view.Camera().UpdateCamera(0);
    }
}

bool ActionInput::IsAutoFireDue() {
    if (!LumivexSettings::Instance().AutoFire || Holds(WeaponClass::SniperRifle)) return false;
    // Grenades waiting to be set off hold auto fire back. The count is the one HandleDetonation
    // stored earlier in the frame.
    if (Holds(WeaponClass::GrenadeLauncher) && _state.Loadout->ActiveRemoteDetonatableCount > 0) return false;
    const WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    // A melee weapon is tested at 2.3, not at its own longer range, so auto fire doesn't swing at
    // an enemy whom the blade might miss.
    return _uses.View.Targeting().HasEnemyInCrosshair(TraitsOf(weapon.WeaponClass).IsMelee ? kBladeReach
                                                                                           : weapon.Range);
}

void ActionInput::HandleFire(const Trigger& trigger, float dt) {
    // A hold begun with a sniper rifle can outlast a weapon switch or a change of the setting, and
    // HandleSniperHold would no longer end it.
    if (_state.Aim->SniperHoldAimActive) _uses.View.Sights().CancelAim();
    WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    if (!_state.Vitals->PlayerAlive || _state.Loadout->FireTimer > 0 || weapon.IsSlotReloading()) return;
    // This tests held rather than pressed, so a button kept down fires again whenever FireTimer
    // runs out.
    if (!trigger.held && !IsAutoFireDue()) return;
    if (_uses.Weapons.Slots().IsSlotBlockedBySharedRpgCooldown(_state.Loadout->ActiveWeaponSlot)) return;

    // Look input still waiting is applied first, so the shot follows the newest aim.
    _uses.View.Look().FlushPendingLook(dt);
    if (weapon.CurrentAmmo > 0)
        _uses.Weapons.Trigger().FireWeapon();
    else
        _uses.Weapons.Slots().HandleOutOfAmmoAutoSwitch(weapon);
}

} // namespace lumivex
