/*
 * Starts and ends the hero's wing flight and picks the worn wings' profile for it. The button
 * handler checks whether flying is allowed, then either ends the running flight or begins one with
 * a launch that depends on ground contact and on how much of the last flight was used. Flown time,
 * energy and cooldown live in the shared wing state, so several short flights can draw on the same
 * allowance. ResolveProfileForMatch sets up energy and cooldown before the first launch.
 */
#include "battle/actors/wing_switch.h"

#include "audio/sound_synthesizer.h"
#include "avatar/wings/wing_flap.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "battle/view/view_facade.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "engine/physics.h"
#include "models/animation/skeleton_animator.h"
#include "progression/game_systems.h"

#include <algorithm>

namespace lumivex {

namespace {

/// A launch this soon after leaving the ground still counts as one from the ground.
constexpr float kGroundLaunchGrace = 0.14f;

// How long the rise lasts and the least upward speed it starts with.
struct Launch {
    float RiseTime = 0;
    float Speed = 0;
};

// The kinds are tested in order, so a board stays a board whatever other flags are set. The limits
// keep odd profiles playable: a rise time of 0.5 becomes 0.72 for ordinary wings, and a speed of 9
// becomes 10.2, or 12.6 for takeoff-only ones.
Launch GroundLaunch(const WingFlightSpec& spec) {
    if (spec.IsBoard) return {std::clamp(spec.RiseTime, 0.1f, 0.16f), 3.5f};
    if (spec.IsCloakOrLevitate) return {std::clamp(spec.RiseTime, 1.0f, 1.25f), std::max(spec.RiseV0Y, 3.3f)};
    const float riseTime = std::clamp(spec.RiseTime, 0.72f, 0.9f);
    if (spec.IsTakeoffOnly) return {riseTime, std::clamp(spec.RiseV0Y, 12.6f, 13.8f)};
    return {riseTime, std::clamp(spec.RiseV0Y, 10.2f, 14.0f)};
}

// Weaker than from the ground: a ground speed of 10.2 becomes about 8.6, and a rise of 0.9 becomes
// 0.54. A board gets a fixed rise time.
Launch FreshAirLaunch(const WingFlightSpec& spec) {
    const Launch full = GroundLaunch(spec);
    return {spec.IsBoard ? 0.1f : 0.6f * full.RiseTime, 0.84f * full.Speed};
}

Launch ResumedLaunch(const WingFlightSpec& spec) {
    return {spec.IsBoard ? 0.08f : 0.18f, spec.IsTakeoffOnly ? 3.4f : 2.2f};
}

// Equipped wings come first; the catalog's first model is lent only in the tutorial. The pointer
// leads into the owner's data, so use it at once and don't keep it.
const std::string* WornWings(const BattleState& state) {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (systems && !systems->EquippedWingId.empty()) return &systems->EquippedWingId;
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!state.Match->IsNoviceTutorialBattle || !content || content->Models().WingModels.empty())
        return nullptr;
    return &content->Models().WingModels.front().Id;
}

} // namespace

std::string MatchWingMeshId(const BattleState& state) {
    const std::string* wings = WornWings(state);
    return wings ? *wings : std::string();
}

bool HeroHasWings(const BattleState& state) { return WornWings(state) != nullptr; }

void WingSwitch::RefreshProfile() {
    auto& spec = _state.Motion->Wing.ActiveWingSpec;
    // With content the profile is resolved anew on every call, so a change of wings takes effect.
    // Without content an earlier profile stays, and a default fills an empty one, as callers
    // dereference it unchecked.
    if (auto* content = LumivexDataManager::Instance())
        spec = content->Wings().ResolveWingFlightSpec(MatchWingMeshId(_state));
    else if (!spec)
        spec = WingFlightSpec();
}

void WingSwitch::ResolveProfileForMatch() {
    WingState& wing = _state.Motion->Wing;
    // Cleared first, or without content the profile of the previous match would survive
    // RefreshProfile.
    wing.ActiveWingSpec.reset();
    RefreshProfile();
    wing.WingEnergy = wing.WingMaxEnergy = std::max(wing.ActiveWingSpec->EnergyMax(), 40.0f);
    wing.WingCooldownRemaining = 0;
    wing.WingCooldownDuration = std::max(wing.ActiveWingSpec->Cooldown, 8.0f);
    wing.WingUsedSinceLastGrounded = false;
}

void WingSwitch::ToggleOrTriggerWingFlight() {
    if (!_state.Match->InBattle || !_state.Body->PlayerGo || !_state.Vitals->PlayerAlive ||
        _state.Goals->Treasure.PlayerCarryingTreasure || !HeroHasWings(_state))
        return;

    RefreshProfile();
    const WingState& wing = _state.Motion->Wing;
    // Comes before the cooldown and energy checks, so a running flight can be ended even when a
    // new one would be refused.
    if (wing.IsWingFlying) {
        EndAuthenticPcWingFlight(false);
        return;
    }
    if (wing.IsWingOnCooldown() || wing.WingEnergy <= 1) return;
    // At least 0.08 seconds of flight must be left: with a maximum of 5, a press is refused from
    // 4.92 on.
    if (wing.WingFlightElapsed >= wing.GetMaxWingFlightDuration() - 0.08f) return;

    const eng::CharacterController* controller = _state.Body->PlayerCc;
    // A hero without a controller counts as standing on the ground.
    BeginAuthenticPcWingFlight(!controller || controller->grounded() ||
                               _state.Motion->AirborneGraceTimer < kGroundLaunchGrace);
}

void WingSwitch::BeginAuthenticPcWingFlight(bool fromGround) {
    RefreshProfile();
    HeroMotion& motion = *_state.Motion;
    WingState& wing = motion.Wing;
    const WingFlightSpec& spec = *wing.ActiveWingSpec;

    // Nothing flown yet and energy within 0.5 of full. Otherwise an air launch resumes the old
    // flight with its flown time and energy, so switching off and on gains nothing.
    const bool unused = wing.WingFlightElapsed <= 0.01f && wing.WingEnergy >= wing.WingMaxEnergy - 0.5f;
    Launch launch = ResumedLaunch(spec);
    if (fromGround || unused) {
        launch = fromGround ? GroundLaunch(spec) : FreshAirLaunch(spec);
        wing.WingFlightElapsed = 0;
        wing.WingEnergy = wing.WingMaxEnergy;
    }
    wing.WingRiseTimer = launch.RiseTime;
    // A fall is cut off, while a faster climb is kept: -6 becomes the launch speed.
    motion.VerticalVel = std::max(motion.VerticalVel, launch.Speed);

    if (_state.Aim->SniperHoldAimActive || _state.Input->AimToggled) _view.Sights().CancelAim();
    const HeroBody& body = *_state.Body;
    if (body.PlayerAnimator) {
        body.PlayerAnimator->NotifyContinuousFireStopped();
        body.PlayerAnimator->IsActivelyWingFlying = true;
    }

    wing.IsWingFlying = wing.IsGliding = true;
    wing.WingButtonLatched = true;
    wing.WingUsedSinceLastGrounded = true;
    motion.RollTimer = 0;
    // Lies above kGroundLaunchGrace, so a second press right after takeoff isn't taken for a
    // ground launch by the timer.
    motion.AirborneGraceTimer = std::max(motion.AirborneGraceTimer, 0.24f);

    if (body.PlayerWingFlap) body.PlayerWingFlap->TriggerTakeoffBurstVfx();
    if (body.PlayerGo && !eng::equalCaseless(ExtractWingToken(MatchWingMeshId(_state)), "wing10")) {
        _effects.Fx().SpawnAuthenticPcVfx(kRollSmokeVfx, body.Position() + eng::kUp * 0.12f,
                                          {.Rotation = body.PlayerGo->rotation(), .Scale = 0.68f});
    }
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayGlide();
}

void WingSwitch::EndAuthenticPcWingFlight(bool applyCooldown) {
    WingState& wing = _state.Motion->Wing;
    wing.IsWingFlying = wing.IsGliding = wing.WingButtonLatched = false;
    wing.WingRiseTimer = 0;
    if (_state.Body->PlayerAnimator) _state.Body->PlayerAnimator->IsActivelyWingFlying = false;
    // Flown time and energy stay as they are, which lets a later launch resume this flight.
    if (!applyCooldown) return;

    float full = 16, flownFraction = 1;
    if (const auto& spec = wing.ActiveWingSpec) {
        full = std::clamp(spec->Cooldown, 8.0f, 22.0f);
        // The lower bound on the duration rules out a division by zero, and even the shortest
        // flight counts as a quarter.
        flownFraction = std::clamp(wing.WingFlightElapsed / std::max(spec->Duration, 1.0f), 0.25f, 1.0f);
    }
    wing.WingCooldownDuration = full;
    // Half of the flight flown with a full cooldown of 20 gives 20 * (0.45 + 0.275) = 14.5
    // seconds. A longer cooldown already running is never shortened.
    wing.WingCooldownRemaining = std::max(wing.WingCooldownRemaining, full * (0.45f + 0.55f * flownFraction));
}

} // namespace lumivex
