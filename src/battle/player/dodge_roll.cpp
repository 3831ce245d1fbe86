/*
 * Starts the hero's roll and supplies its velocity while it lasts. HandleRollRequest filters the
 * button and the key, then TriggerPlayerDirectionalRoll stores a world direction and the timers in
 * HeroMotion and passes the roll on to the clip, the effects, the sound and the shared room.
 * RollVelocity only reads that stored state, so turning the camera or moving the stick doesn't
 * bend a roll that has begun.
 */
#include "battle/player/dodge_roll.h"

#include "audio/sound_synthesizer.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/player/hero_rules.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "engine/input.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/room_actions.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

namespace {

// Both are set at the same moment, so the cooldown outlasts the roll by 0.48 s.
constexpr float kRollSeconds = 0.52f, kRollCooldown = 1;

/// A short push, a long coast and a quick stop.
float SpeedAt(float progress) {
    // The pieces meet at 8.4 and 6.1, so the speed has no jumps. At progress 0.5 the coast is 0.36
    // / 0.62 = 0.58 done, which gives about 7.07.
    constexpr float kPushEnd = 0.14f, kCoastEnd = 0.76f;
    if (progress < kPushEnd) return eng::lerp(6.8f, 8.4f, progress / kPushEnd);
    if (progress < kCoastEnd) return eng::lerp(8.4f, 6.1f, eng::inverseLerp(kPushEnd, kCoastEnd, progress));
    return eng::lerp(6.1f, 3.6f, eng::inverseLerp(kCoastEnd, 1, progress));
}

} // namespace

// Four quarters of 90 degrees. Of the exact diagonals, 45 and -45 roll forward, while 135 and -135
// roll to the side.
RollClip RollClipFor(float angle) {
    if (std::abs(angle) <= 45) return {"stdrollforward", 0};
    if (std::abs(angle) > 135) return {"stdrollback", 180};
    return angle > 0 ? RollClip{"stdrollright", 90} : RollClip{"stdrollleft", -90};
}

void DodgeRoll::HandleRollRequest(const glm::vec2& stick) {
    // The exchange clears the queued request even if the roll is refused below, so a press during
    // the cooldown doesn't cause a late roll.
    if (!std::exchange(_state.Input->DodgeRollQueued, false) && !WasKeyPressed(eng::Key::LeftShift)) return;
    const HeroMotion& motion = *_state.Motion;
    if (motion.Wing.IsWingFlying || motion.RollTimer > 0 || motion.RollCooldownRemaining > 0 ||
        motion.Dash.IsWindingUpOrDashing())
        return;
    TriggerPlayerDirectionalRoll(stick);
}

void DodgeRoll::TriggerPlayerDirectionalRoll(const glm::vec2& moveInput) {
    HeroMotion& motion = *_state.Motion;
    // The clip follows the stick itself: a round trip through world space would tip exact diagonals either
    // way.
    const float angle =
        glm::dot(moveInput, moveInput) > 0.05f ? eng::yawOf({moveInput.x, 0, moveInput.y}) : 0;
    // With a neutral stick the angle is 0 and the hero rolls the way the camera looks.
    motion.RollDir = eng::forwardOfYaw(_state.Aim->Yaw + angle);
    motion.RollTimer = motion.RollDuration = kRollSeconds;
    motion.RollCooldownRemaining = kRollCooldown;

    // Wraps the angle into the range that RollClipFor expects: 270 becomes -90 and picks the left
    // roll.
    PlayClip(eng::deltaAngle(0, angle));
    // Smoke and trail would give a stealthed hero away. The sound and the room message don't
    // depend on stealth.
    if (_state.Body->PlayerGo && _state.Status->StealthTimer <= 0) SpawnEffects();
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) sound->PlayRoll();
    if (IsSharedRoom(_state))
        ConnectedRoom(_state)->Send<RoomActionVfx>(
            RollAction{_state.Loadout->ActiveWeaponSlot, motion.RollDir});
}

void DodgeRoll::PlayClip(float angleToCamera) {
    const RollClip clip = RollClipFor(angleToCamera);
    _state.Probes->DebugLastRollClip = clip.Name;
    PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator;
    if (!animator) return;
    // Four clips can't cover every direction, so the body turns by the rest: a roll at 60 degrees
    // uses the right clip, centred on 90, with an offset of -30.
    animator->SetRollYawOffset(eng::deltaAngle(clip.CenterAngle, angleToCamera));
    // Fits the clip to the roll: one of 0.78 s plays at 1.5. Outside the limits, clip and roll no
    // longer end together.
    const float speed =
        std::clamp(animator->GetResolvedActionClipDuration(clip.Name) / kRollSeconds, 0.75f, 1.85f);
    animator->TriggerActionOverlay(clip.Name, {.fullBody = true,
                                               .speedMultiplier = speed,
                                               .lockLegsWhenMoving = true,
                                               .blendIn = 0.035f,
                                               .blendOut = 0.06f});
}

// Needs a PlayerGo, which the caller checks.
void DodgeRoll::SpawnEffects() {
    eng::Object& hero = *_state.Body->PlayerGo;
    const glm::quat rotation = eng::lookRotation(_state.Motion->RollDir);
    _vfx.SpawnAuthenticPcVfx(kRollSmokeVfx, hero.position(), {.Rotation = rotation});
    // Parented to the hero, so the trail travels with him while the smoke stays where the roll
    // began.
    _vfx.SpawnAuthenticPcVfx("vfx/vfx_roll_trail.vfx.cache", hero.position() + eng::kUp * 0.45f,
                             {.Rotation = rotation, .Parent = &hero, .Life = 0.72f});
}

glm::vec3 DodgeRoll::RollVelocity() const {
    const HeroMotion& motion = *_state.Motion;
    // Once the timer has run out, progress stays at 1 and the result is still the end speed along
    // RollDir, not zero. Use it only while RollTimer is above zero.
    const float progress = 1 - eng::clamp01(motion.RollTimer / std::max(motion.RollDuration, 0.01f));
    const float load = _state.Goals->Treasure.PlayerCarryingTreasure ? 0.62f : 1;
    return motion.RollDir * SpeedAt(progress) * load;
}

} // namespace lumivex
