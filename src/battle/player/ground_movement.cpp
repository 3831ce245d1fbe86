/*
 * Turns the player's input into a speed, a velocity, a collision move and a body yaw.
 * SmoothedHorizVel in HeroMotion carries the hero's own motion from frame to frame, while lunge
 * and knockback are separate velocities that fade by themselves; Move adds the three. Within a
 * frame, Move has to come before Turn, because it fills in the Velocity that TargetYaw reads as
 * the flight heading. Move in turn expects VerticalVelBeforeForces to be set already.
 */
#include "battle/player/ground_movement.h"

#include "battle/arena/ground.h"
#include "battle/player/frame_values.h"
#include "battle/player/hero_rules.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "content/occupation.h"
#include "content/weapon_class.h"
#include "engine/geometry.h"
#include "engine/input.h"
#include "engine/physics.h"
#include "engine/text.h"
#include "engine/text_focus.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <utility>

namespace lumivex {

namespace {

constexpr PerClass<float> kBaseSpeedByClass{3.76f, 3.52f, 4.0f, 3.76f};

// Smoothing rates per second.
constexpr float kSpeedUpRate = 16.5f, kSlowDownRate = 18.5f, kKnockbackFadeRate = 6.2f, kLungeFadeRate = 14;
constexpr float kMaxTurnSpeed = 1200;
/// A move that lifts the hero further than this has climbed something it shouldn't.
constexpr float kMaxStepUp = 1.45f;

// Badge and wing bonuses count by half and add at most 6 percent together: a sum of 0.08 gives
// 1.04, and from 0.12 upwards the factor stays at 1.06.
float EquipmentFactor() {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return 1;
    const float bonus = GetBadgeStatBonuses(systems->EquippedBadgeRes).Speed +
                        GetWingStatBonuses(systems->EquippedWingId).Speed;
    return 1 + std::min(bonus * 0.5f, 0.06f);
}

} // namespace

glm::vec2 GroundMovement::ReadStick() const {
    const glm::vec2 keys(eng::horizontalAxis(), eng::verticalAxis());
    // While the player types, the keys belong to the text, so only the joystick may move the hero.
    if (!eng::touches().empty() || eng::typingText() || keys == glm::vec2(0))
        return _state.Input->JoystickMove;
    // Only vectors longer than 1 are shortened: (1, 1) becomes about (0.71, 0.71), so diagonals
    // aren't faster, and a partly deflected axis keeps its value.
    return keys / std::max(glm::length(keys), 1.0f);
}

float GroundMovement::ComputeMoveSpeed() {
    const HeroStatus& status = *_state.Status;
    const DashState& dash = _state.Motion->Dash;
    const float baseSpeed = kBaseSpeedByClass[_state.Setup->SelectedOccupation];

    float speed =
        baseSpeed * TraitsOf(_state.Loadout->ActiveWeapon().WeaponClass).WalkSpeed * EquipmentFactor();
    // Up to 32 percent extra after a spurt, fading with the timer: 16 percent when half of the
    // time is left.
    speed *= 1 + 0.32f * eng::clamp01(dash.SpurtPostSpeedTimer / std::max(dash.SpurtPostSpeedMaxDur, 0.2f));
    // The minimum helps slow heroes most: 3.5 becomes 4.48 and is lifted to 5. The boosts stack,
    // so overdrive then makes 7.4 of that 5.
    if (status.SpeedBoostTimer > 0) speed = std::max(speed * 1.28f, 5.0f);
    if (status.OverdriveTimer > 0) speed = std::max(speed * 1.48f, 6.0f);
    // Replaces the speed worked out so far, so weapon, equipment and boosts don't count for a
    // carrier. Aiming and the slows come later and still do: a base of 4 gives 2.32, and 1.48
    // while aiming.
    if (_state.Goals->Treasure.PlayerCarryingTreasure) {
        _state.Motion->Wing.IsWingFlying = _state.Motion->Wing.IsGliding = false;
        speed = baseSpeed * 0.58f;
    }
    if (_state.Input->AimToggled) speed *= 0.64f;
    if (status.PlayerSlowTimer > kConditionActiveAbove) speed *= 0.72f;
    if (status.PlayerMagneticSlowTimer > kConditionActiveAbove) speed *= 0.9f;
    _state.Probes->DebugLastPlayerMoveSpeed = speed;
    return speed;
}

float GroundMovement::InjuryFactor() const {
    constexpr float kInjured = 0.9f;
    // Low health is looked at first, so Iron Wall also cancels the slowdown of a wound while
    // health is low. The two penalties don't multiply.
    if (HasLowHealth(_state)) return EquippedBossSkillLevel(kBossSkillIronWall) > 0 ? 1 : kInjured;
    return _state.Status->PlayerWoundTimer > kConditionActiveAbove ? kInjured : 1;
}

void GroundMovement::Accelerate(const PlayerFrameValues& frame, const glm::vec3& targetVelocity) {
    HeroMotion& motion = *_state.Motion;
    // Done before the early return, so pushes also wear off during dashes and flights.
    motion.BlastKnockbackVel *= 1 - frame.Blend(kKnockbackFadeRate);
    motion.MeleeLungeVel *= 1 - frame.Blend(kLungeFadeRate);
    // SteerDash sets SmoothedHorizVel itself; easing it towards the walking target here would eat
    // up the dash speed.
    if (motion.Dash.IsWindingUpOrDashing() || motion.Wing.IsWingFlying) return;
    // Compares lengths only, so reversing at equal speed uses the slow-down rate.
    const bool speedsUp = eng::lengthSquared(targetVelocity) > eng::lengthSquared(motion.SmoothedHorizVel);
    motion.SmoothedHorizVel = eng::lerp(motion.SmoothedHorizVel, targetVelocity,
                                        frame.Blend(speedsUp ? kSpeedUpRate : kSlowDownRate));
}

void GroundMovement::Move(PlayerFrameValues& frame) {
    HeroMotion& motion = *_state.Motion;
    const HeroBody& body = *_state.Body;
    frame.Velocity = CombinedVelocity(_state);
    // TrackFall reads it after the move to tell whether a glide came down softly.
    frame.PreMoveVerticalVel = motion.VerticalVel;

    // The mean speed over the frame gives jumps and take-offs the same height at every frame rate.
    const float verticalVel = (frame.VerticalVelBeforeForces + motion.VerticalVel) * 0.5f;
    const glm::vec3 before = body.Position();
    body.PlayerCc->move((frame.Velocity + eng::kUp * verticalVel) * frame.Dt);
    // Takes back the whole move, its horizontal part included. A jump is exempt through its upward
    // speed.
    if (motion.VerticalVel <= 0.1f && body.Position().y - before.y > kMaxStepUp)
        Teleport(*body.PlayerGo, body.PlayerCc, before);

    if (_state.Probes->BypassPerimeterForDebugTest) return;
    EnforceCharacterGroundFloorSafety(_state, body.PlayerGo, body.PlayerCc, motion.VerticalVel,
                                      motion.Wing.IsWingFlying);
}

float GroundMovement::TargetYaw(const PlayerFrameValues& frame) const {
    const DashState& dash = _state.Motion->Dash;
    // The dash direction comes first, then the heading of a free flight, then the camera. Firing
    // or aiming in flight turns the body back to the camera, as does flying slower than about 0.8,
    // where the heading means little.
    if (dash.SpurtDashTimer > 0 && eng::lengthSquared(dash.SpurtDashDir) > 0.01f)
        return eng::yawOf(dash.SpurtDashDir);
    const bool fliesFreely =
        _state.Motion->Wing.IsWingFlying && !_state.Input->FireHeld && !_scope.IsAimingDownSightsOrScoped();
    const glm::vec3 heading = eng::flat(frame.Velocity);
    return fliesFreely && eng::lengthSquared(heading) > 0.65f ? eng::yawOf(heading) : _state.Aim->Yaw;
}

void GroundMovement::Turn(PlayerFrameValues& frame) {
    HeroMotion& motion = *_state.Motion;
    const bool active = frame.IsSteering() || _state.Input->FireHeld || _scope.IsAimingDownSightsOrScoped();
    // Later cases override earlier ones, so a dash wins over flight and flight over walking. A
    // shorter time turns the body faster.
    float smoothTime = active ? 0.054f : 0.086f;
    if (motion.Wing.IsWingFlying) smoothTime = 0.068f;
    if (motion.Dash.IsWindingUpOrDashing()) smoothTime = 0.022f;

    const float before = motion.CharacterBodyYaw;
    motion.CharacterBodyYaw = eng::smoothDampAngle(before, TargetYaw(frame), motion.BodyYawSmoothVel,
                                                   smoothTime, kMaxTurnSpeed, frame.SmoothingDt());
    // Measures the turn really made, after smoothing and the speed limit: 6 degrees in 0.02 s are
    // 300 per second.
    frame.YawTurnRate = eng::deltaAngle(before, motion.CharacterBodyYaw) / frame.SmoothingDt();
    frame.BodyYawLag = eng::deltaAngle(motion.CharacterBodyYaw, _state.Aim->Yaw);
    ApplyBodyYaw();
}

// Sets the yaw at once instead of easing it, so the body has no lag to make up when play starts.
void GroundMovement::StandStill() {
    _state.Motion->CharacterBodyYaw = _state.Aim->Yaw;
    _state.Motion->SmoothedHorizVel = eng::kZero;
    ApplyBodyYaw();
}

void GroundMovement::ApplyBodyYaw() {
    _state.Body->PlayerGo->setRotation(eng::euler(0, _state.Motion->CharacterBodyYaw, 0));
}

} // namespace lumivex
