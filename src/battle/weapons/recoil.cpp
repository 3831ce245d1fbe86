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

using namespace weapon_class;

/// In degrees.
struct RecoilPattern {
    float Climb = 0;    ///< of the aim
    float Kick = 0;     ///< of the camera only
    float Sideways = 0; ///< at most, to either side
    float BloomStep = 0, BloomCap = 0;
};

constexpr struct {
    std::string_view WeaponClass;
    RecoilPattern Pattern;
} kPatterns[] = {
    {kPistol, {.Climb = 0.26f, .Kick = 0.5f, .Sideways = 0.1f, .BloomStep = 0.2f, .BloomCap = 1.35f}},
    {kSmg, {.Climb = 0.22f, .Kick = 0.44f, .Sideways = 0.13f, .BloomStep = 0.22f, .BloomCap = 1.85f}},
    {kMachineGun, {.Climb = 0.3f, .Kick = 0.56f, .Sideways = 0.24f, .BloomStep = 0.28f, .BloomCap = 2.65f}},
    {kShotgun, {.Climb = 0.82f, .Kick = 1.62f, .Sideways = 0.28f, .BloomStep = 0.78f, .BloomCap = 2.4f}},
    {kSniperRifle, {.Climb = 1.18f, .Kick = 2.55f, .Sideways = 0.12f, .BloomStep = 1.1f, .BloomCap = 2.8f}},
    {kSprayer, {.Climb = 0.07f, .Kick = 0.16f, .Sideways = 0.06f, .BloomStep = 0.08f, .BloomCap = 0.85f}},
    {kRpg, {.Climb = 1.38f, .Kick = 2.45f, .Sideways = 0.22f, .BloomStep = 0.45f, .BloomCap = 1.8f}},
    {kGrenadeLauncher,
     {.Climb = 0.88f, .Kick = 1.68f, .Sideways = 0.2f, .BloomStep = 0.36f, .BloomCap = 1.65f}},
    {kBow, {.Climb = 0.34f, .Kick = 0.72f, .Sideways = 0.08f, .BloomStep = 0.16f, .BloomCap = 0.9f}},
    {kCrossbow, {.Climb = 0.52f, .Kick = 1.02f, .Sideways = 0.09f, .BloomStep = 0.24f, .BloomCap = 1.2f}},
};
constexpr RecoilPattern kOtherExplosive{
    .Climb = 1.1f, .Kick = 2.1f, .Sideways = 0.14f, .BloomStep = 0.22f, .BloomCap = 1.9f};
constexpr RecoilPattern kOther{
    .Climb = 0.24f, .Kick = 0.48f, .Sideways = 0.14f, .BloomStep = 0.22f, .BloomCap = 1.9f};

constexpr float kMaxSustainedClimb = 9.5f, kMaxKick = 6.5f, kMaxSidewaysKick = 2.4f;

const RecoilPattern& PatternOf(std::string_view weaponClass, bool isExplosive) {
    for (const auto& row : kPatterns) {
        if (row.WeaponClass == weaponClass) return row.Pattern;
    }
    return isExplosive ? kOtherExplosive : kOther;
}

float ArmKick(std::string_view weaponClass) {
    if (weaponClass == kRpg || weaponClass == kSniperRifle || weaponClass == kShotgun) return 1.35f;
    return weaponClass == kBow || weaponClass == kCrossbow ? 0.95f : 0.75f;
}

} // namespace

void Recoil::ApplyPostShotRecoilAndImpulse(std::string_view weaponClass, bool isExplosive) {
    ApplyAuthentic4ClassWeaponRecoilAndBloom(weaponClass, _scope.IsAimingDownSightsOrScoped(),
                                             _scope.IsUsingOpticalScope(), isExplosive);
    if (PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator)
        animator->TriggerProceduralRecoilImpulse(ArmKick(weaponClass));
}

void Recoil::ApplyAuthentic4ClassWeaponRecoilAndBloom(std::string_view weaponClass, bool ads, bool optical,
                                                      bool isExplosive) {
    const RecoilPattern& pattern = PatternOf(weaponClass, isExplosive);
    const float fraction = optical ? 0.48f : ads ? 0.62f : 1;
    const float climb = fraction * pattern.Climb;
    const float sideways = fraction * _state.Random.range(-pattern.Sideways, pattern.Sideways);

    HeroAim& aim = *_state.Aim;
    aim.SustainedClimbPitch = std::min(aim.SustainedClimbPitch + climb, kMaxSustainedClimb);
    aim.RecoilPitch = std::min(aim.RecoilPitch + fraction * pattern.Kick, kMaxKick);
    aim.RecoilYaw = std::clamp(aim.RecoilYaw + sideways, -kMaxSidewaysKick, kMaxSidewaysKick);
    aim.SpreadBloom = std::min(aim.SpreadBloom + fraction * pattern.BloomStep, pattern.BloomCap);
    if (eng::playing()) {
        aim.PendingRecoilClimbPitch += climb;
        return;
    }
    // Frames that are stepped by hand show the whole recoil at once.
    aim.Pitch = std::clamp(aim.Pitch - climb, -68.0f, 72.0f);
    aim.DisplayRecoilPitch = aim.RecoilPitch;
    aim.DisplayRecoilYaw = aim.RecoilYaw;
}

float Recoil::CrosshairSpreadNormalized() const {
    const bool moving = glm::length(_state.Motion->SmoothedHorizVel) > 0.4f;
    return eng::clamp01(0.18f + 14 * _state.Aim->SpreadBloom + (moving ? 0.2f : 0));
}

} // namespace lumivex
