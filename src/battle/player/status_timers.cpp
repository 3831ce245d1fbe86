/*
 * Advances the hero's timers once per frame and carries out what is due when one ends, such as
 * dropping a shield, ending stealth or starting a dash. `Update` begins with the time since the
 * last shot, which spread and recoil both depend on, and finishes with the recoil. Spawn
 * protection is ticked by a separate call, and some parts are public so that they can be stepped
 * alone.
 */
#include "battle/player/status_timers.h"

#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_hands.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/shield_break.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/vote_kick.h"
#include "battle/state/battle_state.h"
#include "battle/state/count_down.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "battle/weapons/dash.h"
#include "battle/weapons/recoil.h"
#include "battle/weapons/weapons_facade.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>

namespace lumivex {

namespace {

/// Recoil and spread recover slowly for this long after a shot.
constexpr float kBurstSeconds = 0.17f;

/// Manual stepping shows the result at once.
float SmoothingFactor(float rate, float dt) {
    // While playing, a frame of zero length counts as a millisecond, so the easing still makes
    // progress.
    return eng::playing() ? eng::smoothing(rate, std::max(dt, 0.001f)) : 1;
}

// Negative degrees raise the aim and positive ones lower it.
void AddPitch(HeroAim& aim, float degrees) {
    aim.Pitch = std::clamp(aim.Pitch + degrees, kMinRecoilPitch, kMaxRecoilPitch);
}

} // namespace

void StatusTimers::Update(float dt) {
    HeroStatus& status = *_state.Status;
    HeroMotion& motion = *_state.Motion;
    // Must precede `RecoverFromRecoil`, which reads the `TimeSinceLastShot` advanced here.
    TickSpread(dt);
    _uses.Modes.Votes().UpdateTeamVoteKick(dt);
    for (float& cooldown : _state.Loadout->SkillCooldowns) CountDown(cooldown, dt);
    if (CountDown(motion.RecentBlastStackTimer, dt)) motion.RecentBlastStackCount = 0;
    TickShield(dt);
    if (CountDown(status.OverdriveTimer, dt)) _uses.Actors.Buffs().EndOverdrive();
    CountDown(status.SpeedBoostTimer, dt);
    if (CountDown(status.StealthTimer, dt)) _uses.Effects.Stealth().BreakPlayerStealth(true, true);
    CountDown(status.ConductionTimer, dt);
    TickHealOverTime(dt);
    CountDown(status.DamageSupplyTimer, dt);
    CountDown(_state.Loadout->FireTimer, dt);
    TickMeleeCombo(dt);
    TickReconnaissance(dt);
    TickRoll(dt);
    CountDown(motion.RollCooldownRemaining, dt);
    CountDown(motion.Dash.SpurtPostSpeedTimer, dt);
    // Runs before the temporary weapons, so a knife held back by a dash can go in the frame in
    // which the dash ends.
    TickDash(dt);
    CountDown(motion.BlastLaunchAirTimer, dt);
    TickTemporaryWeapons(dt);
    RecoverFromRecoil(dt);
}

void StatusTimers::TickSpread(float dt) {
    _state.Loadout->TimeSinceLastShot += dt;
    const bool firing = _state.Loadout->TimeSinceLastShot < kBurstSeconds || _state.Input->FireHeld;
    // A bloom of 1 fades in about 0.34 seconds at rest, but takes about 1.18 while firing. Holding
    // the button counts as firing even when no shot leaves.
    _state.Aim->SpreadBloom = std::max(_state.Aim->SpreadBloom - dt * (firing ? 0.85f : 2.95f), 0.0f);
}

void StatusTimers::TickShield(float dt) {
    if (CountDown(_state.Status->ShieldTimer, dt)) _uses.Combat.Barrier().EndPlayerShield();
}

void StatusTimers::TickHealOverTime(float dt) {
    HeroStatus& status = *_state.Status;
    // The timer stands still while the hero is dead. Healing is paid per frame: 20 per second over
    // 0.05 seconds gives 1, before `Conducted` adjusts it.
    if (status.GuardianCureHotTimer <= 0 || !_state.Vitals->PlayerAlive) return;
    CountDown(status.GuardianCureHotTimer, dt);
    _state.Vitals->Heal(status.Conducted(status.GuardianCureHotPerSec * dt));
}

void StatusTimers::TickMeleeCombo(float dt) {
    // If the window closes without another strike, the combo starts over from step 0.
    if (CountDown(_state.Loadout->MeleeComboWindowTimer, dt)) _state.Loadout->MeleeComboStep = 0;
}

void StatusTimers::TickReconnaissance(float dt) {
    HeroStatus& status = *_state.Status;
    CountDown(status.PlayerRadarFireTimer, dt);
    // Tested before its own countdown, so the radar reveal is still cancelled in the last frame of
    // the counter effect.
    if (status.CounterReconTimer > kConditionActiveAbove) status.PlayerRadarFireTimer = 0;
    CountDown(status.CounterReconTimer, dt);
    CountDown(status.PlayerCounterReconIcdTimer, dt);
    CountDown(status.PlayerSmokeArrowIcdTimer, dt);
    CountDown(status.BattleRefreshIcdTimer, dt);
}

void StatusTimers::TickRoll(float dt) {
    // The countdown stands first in the condition so that it also runs without an animator.
    if (CountDown(_state.Motion->RollTimer, dt) && _state.Body->PlayerAnimator)
        _state.Body->PlayerAnimator->SetRollYawOffset(0);
}

void StatusTimers::TickDash(float dt) {
    DashState& dash = _state.Motion->Dash;
    // Windup and dash never tick in the same frame: a dash begun at the end of the windup keeps
    // its full time until the next one.
    if (dash.SpurtWindupTimer > 0) {
        if (CountDown(dash.SpurtWindupTimer, dt))
            _uses.Weapons.Spurt().BeginSpurtLinearPierceDash(_state.Loadout->ActiveWeapon().ModelId);
    } else if (CountDown(dash.SpurtDashTimer, dt)) {
        // The finishing slash is struck here only if it is still owed. The trails are cleared
        // either way.
        if (dash.SpurtPhase2Pending && !dash.SpurtPhase2Triggered)
            _uses.Weapons.Spurt().ExecuteSpurtPhase2FinisherSlash(true);
        _uses.Effects.Trails().StopAndClearAllSpurtTrailingEffects();
    }
}

void StatusTimers::TickTemporaryWeapons(float dt) {
    HeroLoadout& loadout = *_state.Loadout;
    if (loadout.TempSpurtKnifeVisualActive) {
        CountDown(loadout.TempSpurtKnifeTimer, dt);
        // The timer is compared with zero each frame instead of acting on its end alone, because a
        // windup or dash may still need the knife at that moment. The bow below has no such wait.
        if (loadout.TempSpurtKnifeTimer <= 0 && !_state.Motion->Dash.IsWindingUpOrDashing())
            _uses.Actors.Hands().RestoreTempSpurtWeaponIfNeeded();
    }
    if (loadout.TempBowVisualActive) {
        CountDown(loadout.TempBowSkillRestoreTimer, dt);
        if (loadout.TempBowSkillRestoreTimer <= 0) _uses.Actors.Hands().RestoreTempBowIfNeeded();
    }
}

void StatusTimers::RecoverFromRecoil(float dt) {
    HeroAim& aim = *_state.Aim;
    const float sinceShot = _state.Loadout->TimeSinceLastShot;
    // Scaling `dt` sets the speed: the recoil falls by 6.8 per second during a burst and by 14.5
    // after it.
    CountDown(aim.RecoilPitch, dt * (sinceShot < kBurstSeconds ? 6.8f : 14.5f));
    aim.RecoilYaw = eng::moveTowards(aim.RecoilYaw, 0, dt * 11.5f);

    if (float& pending = aim.PendingRecoilClimbPitch; pending > 0.0001f) {
        float climb = pending * SmoothingFactor(42, dt);
        // Easing by a fraction would never quite finish, so a remainder under 0.0005 is taken
        // whole.
        if (pending - climb < 0.0005f) climb = pending;
        pending -= climb;
        AddPitch(aim, -climb);
    }

    const float shown = SmoothingFactor(40, dt);
    // The shown recoil trails the real one, which softens the kick on screen.
    aim.DisplayRecoilPitch = eng::lerp(aim.DisplayRecoilPitch, aim.RecoilPitch, shown);
    aim.DisplayRecoilYaw = eng::lerp(aim.DisplayRecoilYaw, aim.RecoilYaw, shown);

    // After a burst the aim sinks back by most of what it has climbed.
    if (aim.SustainedClimbPitch > 0 && sinceShot > 0.18f && !_state.Input->FireHeld) {
        const float recovered = std::min(dt * 8.5f, aim.SustainedClimbPitch);
        aim.SustainedClimbPitch -= recovered;
        // With 2 degrees of climb and a frame of 0.1 seconds, 0.85 is taken off the record and the
        // aim sinks by 0.578. The rest of the climb stays with the player.
        AddPitch(aim, 0.68f * recovered);
    }
}

// Removes the halo together with the protection, so the sign never outlasts what it stands for.
void StatusTimers::TickSpawnProtection(float dt) {
    if (CountDown(_state.Vitals->PlayerSpawnProtection, dt))
        _uses.Effects.Fx().ClearTimedPcBuffVfx(_state.Body->PlayerGo, kProtectionHaloVfx);
}

} // namespace lumivex
