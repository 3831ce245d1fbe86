/*
 * Keeps the hero's vertical speed and works out what a landing costs him. LandAndFall and
 * SettleOnGround have to run before the move and TrackFall after it. TrackFall compares the height
 * with the highest point of the fall and leaves the drop in _landingDrop. In the next frame
 * LandAndFall notices the touchdown, because SettleOnGround stored WasGroundedPrev before the
 * move, and sizes the puff by that drop.
 */
#include "battle/player/jump_and_fall.h"

#include "audio/sound_synthesizer.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/player/frame_values.h"
#include "battle/player/hero_rules.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "engine/clock.h"
#include "engine/input.h"

#include <algorithm>
#include <utility>

namespace lumivex {

namespace {

// A jump rises 8.4 * 8.4 / 44, about 1.6 units, and lasts about 0.76 s on level ground, so by
// itself it stays below both landing drops.
constexpr float kJumpSpeed = 8.4f, kGravity = 22;
constexpr float kJumpGraceSeconds = 0.1f;
/// Presses the standing hero onto slopes and steps.
constexpr float kGroundedFallSpeed = -4.5f;
constexpr float kHardLandingDrop = 2.5f, kHarmfulDrop = 4.4f;
constexpr int kMinFallDamage = 85;
/// A wing that sinks more slowly than this lands softly.
constexpr float kSoftLandingSpeed = -3.2f;

} // namespace

bool JumpAndFall::HandleJumpRequest() {
    if (!std::exchange(_state.Input->JumpQueued, false) && !WasKeyPressed(eng::Key::Space)) return false;
    HeroMotion& motion = *_state.Motion;
    // Recorded for a refused press as well, including one made in flight.
    motion.LastJumpInputTime = eng::gameTime();
    if (motion.Wing.IsWingFlying) return false;
    if (!IsGrounded(_state) && motion.AirborneGraceTimer >= kJumpGraceSeconds) return false;
    motion.VerticalVel = kJumpSpeed;
    motion.AirborneGraceTimer = 0.02f;
    SpawnPuff(0.06f, 0.52f);
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) sound->PlayJump();
    return true;
}

void JumpAndFall::CountAirborneTime(float dt) {
    HeroMotion& motion = *_state.Motion;
    // Uses the firm test, so a hero being launched counts as airborne even while the controller
    // still reports ground.
    motion.AirborneGraceTimer = IsFirmlyGrounded(_state) ? 0 : motion.AirborneGraceTimer + dt;
    motion.BlastFallGraceTimer = std::max(motion.BlastFallGraceTimer - dt, 0.0f);
}

void JumpAndFall::LandAndFall(float dt) {
    if (IsGrounded(_state) && !_state.Motion->WasGroundedPrev) {
        SpawnPuff(0.05f, _landingDrop >= kHardLandingDrop ? 0.95f : 0.58f);
        if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) sound->PlayJumpLand();
    }
    // Gravity also pulls on a standing hero. SettleOnGround limits the sum; otherwise he would
    // step off a ledge with a huge downward speed.
    _state.Motion->VerticalVel -= kGravity * dt;
}

void JumpAndFall::SettleOnGround() {
    HeroMotion& motion = *_state.Motion;
    // Raises -10 to -4.5 but lets a jump's 8.4 through.
    if (IsFirmlyGrounded(_state)) motion.VerticalVel = std::max(motion.VerticalVel, kGroundedFallSpeed);
    motion.WasGroundedPrev = IsGrounded(_state);
}

void JumpAndFall::TrackFall(const PlayerFrameValues& frame) {
    HeroMotion& motion = *_state.Motion;
    const float height = _state.Body->Position().y;
    const bool blasted = motion.BlastFallGraceTimer > 0;
    if (!IsGrounded(_state)) {
        // A blast doesn't count as a fall while its grace lasts, and the peak follows the hero
        // down. If the grace ends in mid-air, the drop is measured from the height at that moment,
        // not from the top of the launch.
        motion.WasAirborneForFall = !blasted;
        motion.AirbornePeakY = blasted ? height : std::max(motion.AirbornePeakY, height);
        return;
    }
    const bool fell = std::exchange(motion.WasAirborneForFall, false);
    _landingDrop = fell ? motion.AirbornePeakY - height : 0;
    // On the ground the peak follows the hero, so the next fall is measured from the ledge he
    // leaves.
    motion.AirbornePeakY = height;

    const WingState& wing = motion.Wing;
    // A wing that serves only for take-off doesn't soften the landing.
    const bool glidedDown = wing.IsWingFlying && wing.ActiveWingSpec && !wing.ActiveWingSpec->IsTakeoffOnly &&
                            frame.PreMoveVerticalVel > kSoftLandingSpeed;
    if (_landingDrop >= kHarmfulDrop && !glidedDown && !blasted) ApplyFallDamage(_landingDrop);
}

void JumpAndFall::ApplyFallDamage(float drop) {
    // A drop of 4.4 gives 43, which the minimum raises to 85; a drop of 6 gives 158. The upper
    // limit is 58 percent of the maximum health, so 580 of 1000.
    const int uncapped = eng::roundEven((drop - 3.8f) * 72);
    const int damage =
        eng::clampLow(uncapped, kMinFallDamage, eng::roundEven(_state.Vitals->PlayerMaxHp * 0.58f));
    if (damage < 1) return;
    _state.Probes->DebugLastFallDamageApplied = static_cast<float>(damage);
    const eng::Object& hero = *_state.Body->PlayerGo;
    _damage.ApplyDamageToPlayer(damage, "Rơi Từ Trên Cao", kKillIconFall,
                                hero.position() - hero.forward() * 2.0f);
}

void JumpAndFall::SpawnPuff(float height, float scale) {
    const eng::Object& hero = *_state.Body->PlayerGo;
    _vfx.SpawnAuthenticPcVfx(kRollSmokeVfx, hero.position() + eng::kUp * height,
                             {.Rotation = hero.rotation(), .Scale = scale});
}

} // namespace lumivex
