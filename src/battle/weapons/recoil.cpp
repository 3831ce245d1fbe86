/*
 * Adds the recoil of one shot to the hero's aim state and works out from it how far the crosshair
 * opens. The public entry point reads the scope, passes its state to the calculation and then
 * kicks the arms. Shots add up until the caps are reached; nothing here lowers the values again.
 */
#include "battle/weapons/recoil.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/view/scope.h"
#include "content/weapon_class.h"
#include "engine/random.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr float kMaxSustainedClimb = 9.5f, kMaxKick = 6.5f, kMaxSidewaysKick = 2.4f;

} // namespace

void Recoil::ApplyPostShotRecoilAndImpulse(WeaponClass weaponClass) {
    ApplyAuthentic4ClassWeaponRecoilAndBloom(weaponClass, _scope.IsAimingDownSightsOrScoped(),
                                             _scope.IsUsingOpticalScope());
    if (PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator)
        animator->TriggerProceduralRecoilImpulse(TraitsOf(weaponClass).ArmKick);
}

void Recoil::ApplyAuthentic4ClassWeaponRecoilAndBloom(WeaponClass weaponClass, bool ads, bool optical) {
    const RecoilPattern& pattern = TraitsOf(weaponClass).Recoil;
    // The optical scope is tested first, so it wins when both flags are set: a climb of 1 becomes
    // 0.48 with it, 0.62 with plain aiming.
    const float fraction = optical ? 0.48f : ads ? 0.62f : 1;
    const float climb = fraction * pattern.Climb;
    const float sideways = fraction * _state.Random.range(-pattern.Sideways, pattern.Sideways);

    HeroAim& aim = *_state.Aim;
    aim.SustainedClimbPitch = std::min(aim.SustainedClimbPitch + climb, kMaxSustainedClimb);
    aim.RecoilPitch = std::min(aim.RecoilPitch + fraction * pattern.Kick, kMaxKick);
    aim.RecoilYaw = std::clamp(aim.RecoilYaw + sideways, -kMaxSidewaysKick, kMaxSidewaysKick);
    aim.SpreadBloom = std::min(aim.SpreadBloom + fraction * pattern.BloomStep, pattern.BloomCap);
    if (eng::playing()) {
        // In play the climb is only queued here, and Pitch stays as it is.
        aim.PendingRecoilClimbPitch += climb;
        return;
    }
    // Frames that are stepped by hand show the whole recoil at once.
    aim.Pitch = std::clamp(aim.Pitch - climb, kMinRecoilPitch, kMaxRecoilPitch);
    aim.DisplayRecoilPitch = aim.RecoilPitch;
    aim.DisplayRecoilYaw = aim.RecoilYaw;
}

float Recoil::CrosshairSpreadNormalized() const {
    const bool moving = glm::length(_state.Motion->SmoothedHorizVel) > 0.4f;
    // Standing still with a bloom of 0.02 gives 0.18 + 0.28 = 0.46; moving makes it 0.66.
    return eng::clamp01(0.18f + 14 * _state.Aim->SpreadBloom + (moving ? 0.2f : 0));
}

} // namespace lumivex
