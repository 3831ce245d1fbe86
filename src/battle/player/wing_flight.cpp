/*
 * Flies the hero on his wings and manages their energy and cooldown. A flight has a rise and then
 * a cruise, each of which sets the vertical speed by the kind of wing, while the stick steers the
 * horizontal speed. Energy drains in the air; landing turns the time flown into a cooldown, and
 * the energy returns as that runs down. `PlayerFrame` handles the toggle and the landing before
 * `ControlFlight`, whose result tells it whether gravity applies. `WingState` carries all this
 * between the calls.
 */
#include "battle/player/wing_flight.h"

#include "avatar/wings/wing_flap.h"
#include "battle/actors/wing_switch.h"
#include "battle/player/frame_values.h"
#include "battle/player/hero_rules.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "engine/input.h"
#include "engine/text.h"

#include <algorithm>
#include <utility>

namespace lumivex {

namespace {

/// Above the spawn point.
constexpr float kCeilingHeight = 13.5f;
constexpr float kHoverStepUp = 0.85f;
// Energy at or below this counts as none, which spares an exact comparison with zero.
constexpr float kEmptyEnergy = 0.1f;

/// How a wing flies when it has no profile.
const WingFlightSpec& PlainWing() {
    // Static, so that `SpecOf` can return a reference to it.
    static const WingFlightSpec plain{.GlideSpeed = 7.5f,
                                      .FallSpeed = 1.2f,
                                      .FinalVerticalSpeed = 0,
                                      .FlightSpeed = 8.2f,
                                      .Duration = 8,
                                      .Cooldown = 12,
                                      .RiseTime = 0.8f,
                                      .RiseV0X = 1.8f,
                                      .RiseA0Y = -15,
                                      .FlightAccel = 1.6f};
    return plain;
}

const WingFlightSpec& SpecOf(const WingState& wing) {
    return wing.ActiveWingSpec ? *wing.ActiveWingSpec : PlainWing();
}

bool IsDevice(const WingFlightSpec& spec) { return eng::startsWithCaseless(spec.ProfileName, "device"); }

// The floor keeps the division in `HorizontalSpeed` away from zero when a profile has no rise
// time.
float RiseLength(const WingFlightSpec& spec) { return std::max(spec.RiseTime, 0.1f); }

// Stays at zero during the rise, so the glide curve and the gain in speed begin with the cruise.
float TimeSinceRise(const WingState& wing) {
    return std::max(wing.WingFlightElapsed - RiseLength(SpecOf(wing)), 0.0f);
}

/// A board springs back into a band of heights over the ground.
float HoverSpeed(float height) {
    // At a height of 0.5 the board rises at 3.12, at 2 it sinks at 2.04, and from 0.92 to 1.45 it
    // is left alone. Each pull aims at a point inside the band, so it doesn't die away at the
    // edge.
    if (height < 0.92f) return std::min((0.98f - height) * 6.5f, 3.8f);
    return height > 1.45f ? std::max((1.15f - height) * 2.4f, -2.4f) : 0;
}

/// A powered wing climbs where the player looks up, and keeps clear of the ground.
float PoweredSpeed(const WingFlightSpec& spec, float pitch, float height) {
    // Looking up is a negative pitch, and climbing begins beyond 14 degrees: at -24 the speed is
    // 0.8. Looking down gives 0, not a dive.
    const float climb = std::clamp((-pitch - 14) * 0.08f, 0.0f, IsDevice(spec) ? 2.0f : 1.4f);
    // Near the ground the stronger push wins: at a height of 0.75 it is 1.5, even when the player
    // looks down.
    return height < 0.95f ? std::max(climb, (1.05f - height) * 5) : climb;
}

/// A glide sinks fastest right after the rise and then flattens out.
float GlideSpeed(const WingFlightSpec& spec, float timeSinceRise, bool atCeiling) {
    // For the plain wing the sink goes from 1.2 to 0 over a ramp of 5.2 seconds, and is 0.6
    // halfway. At the ceiling it stays at least 0.6, so the hero can't hang there.
    const float fall = std::clamp(spec.FallSpeed, 0.9f, 2.2f);
    const float ramp = std::max(spec.Duration, 3.0f) * 0.65f;
    const float speed = eng::lerp(-fall, std::clamp(spec.FinalVerticalSpeed, -1.5f, 0.0f),
                                  eng::smoothstep(timeSinceRise / ramp));
    return atCeiling ? std::min(speed, -0.5f * fall) : speed;
}

// A higher rate makes the velocity follow the stick sooner.
float SteeringRate(const WingFlightSpec& spec) {
    if (spec.IsTakeoffOnly) return 22;
    if (spec.IsBoard) return 14;
    return IsDevice(spec) ? 12 : 9.8f;
}

} // namespace

// Counts the cooldown down between flights. The energy shown grows with it only on the ground or
// in death: with 3 of 12 seconds left it stands at 75 percent. In the air the time still runs, and
// the energy is filled when it is over.
void WingFlight::RefillDuringCooldown(float dt) {
    WingState& wing = _state.Motion->Wing;
    if (wing.IsWingFlying || wing.WingCooldownRemaining <= 0) return;
    wing.WingCooldownRemaining -= dt;
    if (wing.WingCooldownRemaining <= 0.001f) {
        wing.WingCooldownRemaining = 0;
        wing.WingEnergy = wing.WingMaxEnergy;
    } else if (!_state.Vitals->PlayerAlive || IsGrounded(_state)) {
        const float left =
            eng::clamp01(wing.WingCooldownRemaining / std::max(wing.WingCooldownDuration, 0.1f));
        wing.WingEnergy = wing.WingMaxEnergy * (1 - left);
    }
}

void WingFlight::HandleToggleRequest() {
    // `exchange` takes the request as it reads it, so one tap toggles once. Button and key in the
    // same frame also make a single toggle.
    if (std::exchange(_state.Input->WingFlightQueued, false) || WasKeyPressed(eng::Key::C))
        _wings.ToggleOrTriggerWingFlight();
}

void WingFlight::TouchGround() {
    WingState& wing = _state.Motion->Wing;
    // Right after the takeoff the hero still touches the ground; without this grace the flight
    // would end as it began.
    if (wing.IsWingFlying && wing.WingFlightElapsed > 0.18f) _wings.EndAuthenticPcWingFlight(false);
    wing.WingButtonLatched = false;
    if (wing.IsWingFlying) return;

    if (wing.WingUsedSinceLastGrounded || wing.WingExhaustedUntilLanded || wing.WingFlightElapsed > 0.02f) {
        const float fullCooldown = std::max(SpecOf(wing).Cooldown, 6.0f);
        // A short hop costs less than a full flight. With a cooldown of 12, the range is 5.4 to
        // 12, and half the flight time gives 8.7.
        wing.WingCooldownDuration = eng::lerp(fullCooldown * 0.45f, fullCooldown,
                                              wing.WingFlightElapsed / wing.GetMaxWingFlightDuration());
        // A longer cooldown that is already running is kept.
        wing.WingCooldownRemaining = std::max(wing.WingCooldownRemaining, wing.WingCooldownDuration);
        // Clearing the elapsed time and the flags keeps the next grounded frame from charging the
        // same flight again.
        wing.WingEnergy = wing.WingFlightElapsed = 0;
        wing.WingExhaustedUntilLanded = wing.WingUsedSinceLastGrounded = false;
    }
    if (wing.WingCooldownRemaining <= 0.001f) wing.WingEnergy = wing.WingMaxEnergy;
}

// Being exhausted, carrying the treasure or having no wings ends a flight even during the rise.
// Otherwise the rise goes on regardless of ground, button and energy, which count from the cruise
// on.
bool WingFlight::CanKeepFlying() const {
    const WingState& wing = _state.Motion->Wing;
    if (wing.WingExhaustedUntilLanded || _state.Goals->Treasure.PlayerCarryingTreasure ||
        !HeroHasWings(_state))
        return false;
    if (wing.WingRiseTimer > 0) return true;
    return !IsGrounded(_state) && (wing.WingButtonLatched || _state.Input->WingGlideHeld) &&
           wing.WingEnergy > kEmptyEnergy;
}

// Returns true if the wings have set this frame's speed, and false if the hero should fall as
// usual.
bool WingFlight::ControlFlight(const PlayerFrameValues& frame) {
    HeroMotion& motion = *_state.Motion;
    WingState& wing = motion.Wing;
    if (wing.IsWingFlying && !CanKeepFlying()) _wings.EndAuthenticPcWingFlight(true);
    if (!wing.IsWingFlying) {
        wing.IsGliding = wing.WingButtonLatched = false;
        wing.WingRiseTimer = 0;
        return false;
    }

    const float dt = frame.Dt;
    const float flightTime = wing.GetMaxWingFlightDuration();
    wing.WingFlightElapsed += dt;
    wing.WingRiseTimer = std::max(wing.WingRiseTimer - dt, 0.0f);
    // Drains a full store in exactly the longest flight: 100 over 8 seconds is 12.5 per second.
    wing.WingEnergy = std::max(wing.WingEnergy - dt * wing.WingMaxEnergy / flightTime, 0.0f);
    if (wing.WingFlightElapsed >= flightTime || wing.WingEnergy <= kEmptyEnergy) {
        wing.WingEnergy = 0;
        // Set to the full time so that landing charges the whole cooldown, even if the energy ran
        // out early.
        wing.WingFlightElapsed = flightTime;
        wing.WingExhaustedUntilLanded = true;
        _wings.EndAuthenticPcWingFlight(false);
        return true;
    }

    if (wing.WingRiseTimer > 0)
        ControlRise(dt);
    else
        ControlCruise(dt);
    const glm::vec3 target = StickDirection(frame.Stick, _state.Aim->Yaw, 0.05f) * HorizontalSpeed(frame);
    motion.SmoothedHorizVel =
        eng::lerp(motion.SmoothedHorizVel, target, frame.Blend(SteeringRate(SpecOf(wing))));
    return true;
}

bool WingFlight::IsAtCeiling() const {
    return _state.Body->Position().y >= _state.Motion->SafeSpawnRefY + kCeilingHeight;
}

// Boards settle at a gentle climb and cloaks or devices gain speed up to 6.2. Other wings are only
// slowed here: their upward speed must come from the takeoff, and a pull of -15 takes 12 off it in
// 0.8 seconds.
void WingFlight::ControlRise(float dt) {
    constexpr float kStrongestPull = -16.9f, kWeakestPull = -14.2f;
    const WingState& wing = _state.Motion->Wing;
    const WingFlightSpec& spec = SpecOf(wing);
    float& speed = _state.Motion->VerticalVel;
    if (spec.IsBoard) {
        speed = eng::moveTowards(speed, 0.8f, 22 * dt);
    } else if (spec.IsCloakOrLevitate || IsDevice(spec)) {
        const float lift = std::clamp(spec.RiseA0Y + spec.RiseAAY * wing.WingFlightElapsed, 1.0f, 3.8f);
        speed = std::min(speed + lift * dt, 6.2f);
    } else {
        speed +=
            (spec.IsTakeoffOnly ? kStrongestPull : std::clamp(spec.RiseA0Y, kStrongestPull, kWeakestPull)) *
            dt;
    }
    // Stops the climb at the ceiling but leaves a fall as it is.
    if (IsAtCeiling()) speed = std::min(speed, 0.0f);
}

void WingFlight::ControlCruise(float dt) {
    const WingState& wing = _state.Motion->Wing;
    const WingFlightSpec& spec = SpecOf(wing);
    const bool atCeiling = IsAtCeiling();
    float target = 0, acceleration = 16;
    if (spec.IsTakeoffOnly) {
        target = -0.25f;
    } else if (spec.IsBoard) {
        target = HoverSpeed(HeightOverGround(_state, kHoverStepUp));
        acceleration = 22;
    } else if (spec.IsPoweredHorizontal) {
        target = PoweredSpeed(spec, _state.Aim->Pitch, HeightOverGround(_state, kHoverStepUp));
        acceleration = 20;
    } else {
        target = GlideSpeed(spec, TimeSinceRise(wing), atCeiling);
    }
    // Hovering and powered wings could still ask for a climb here, so the ceiling has the last
    // word.
    if (atCeiling) target = std::min(target, 0.0f);
    // The speed approaches its target by a limited step, which smooths the change from rise to
    // cruise.
    _state.Motion->VerticalVel = eng::moveTowards(_state.Motion->VerticalVel, target, acceleration * dt);
}

float WingFlight::HorizontalSpeed(const PlayerFrameValues& frame) const {
    const WingState& wing = _state.Motion->Wing;
    const WingFlightSpec& spec = SpecOf(wing);
    if (spec.IsTakeoffOnly) return frame.StickSquared() > 0.08f ? std::min(spec.FlightSpeed, 0.45f) : 0.08f;
    if (wing.WingRiseTimer > 0 && !spec.IsBoard) {
        const float risen = 1 - eng::clamp01(wing.WingRiseTimer / RiseLength(spec));
        // The plain wing starts at 1.8 and, steered, has 2.175 halfway through the rise, as the
        // gain grows with the square. Without steering it stays at 0.81.
        const float launchSpeed = std::clamp(spec.RiseV0X, 0.8f, 2.4f);
        return frame.IsSteering() ? launchSpeed + 1.5f * risen * risen : launchSpeed * 0.45f;
    }
    const float acceleration = spec.FlightAccel > 0.05f ? spec.FlightAccel : 1.6f;
    // The cruise starts at the glide speed and gains up to the flight speed: the plain wing goes
    // from 7.5 to 8.2 in about 0.44 seconds.
    return std::min(std::max(spec.FlightSpeed, 7.2f),
                    std::max(spec.GlideSpeed, 5.8f) + acceleration * TimeSinceRise(wing));
}

// Passes the settled flight state to the wing animation, so it has to run after flight or fall has
// set the vertical speed.
void WingFlight::DriveWingMotion(float dt) {
    WingFlapAnimator* flap = _state.Body->PlayerWingFlap;
    if (!flap) return;
    const WingState& wing = _state.Motion->Wing;
    const glm::vec3 velocity = CombinedVelocity(_state);
    flap->IsInBattle = true;
    flap->IsActiveWingFlight = wing.IsWingFlying;
    flap->IsRisePhase = wing.IsWingFlying && wing.WingRiseTimer > kVisibleRiseSeconds;
    flap->IsGlidingOrAirborne = wing.IsWingFlying || wing.IsGliding || !IsGrounded(_state);
    flap->IsOwnerMoving = glm::dot(velocity, velocity) > 0.18f;
    flap->OwnerVerticalVelocity = _state.Motion->VerticalVel;
    // Outside play the flap is advanced by hand here.
    if (!eng::playing()) flap->StepFlap(dt);
}

} // namespace lumivex
