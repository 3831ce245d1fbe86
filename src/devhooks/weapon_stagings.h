#pragma once

#include "engine/space.h"

#include <memory>
#include <string_view>

/// Shows or checks one weapon or skill at a time. "The enemy" is the first living ordinary enemy; without one
/// a staging leaves out what concerns it. All but the shield and the grenade need a hero.
namespace lumivex {

struct BotActor;
struct PlacedDeployable;
class LumivexBattleController;
enum class BattleTeam;

/// The target's health around the shots of `DebugStageEnemyForTightHitboxVerification`.
struct HitboxReadings {
    BotActor* Target = nullptr;
    float ChestBefore = 0, ChestAfter = 0; ///< equal unless all three chest shots hurt
    float HeadBefore = 0, HeadAfter = 0;
    bool HeadWasHeadshot = false;
    float SideMissBefore = 0, SideMissAfter = 0;
    float OverHeadBefore = 0, OverHeadAfter = 0;
};
/// Revives an enemy 6.5 m ahead and shoots past it, at its chest and at its head.
HitboxReadings DebugStageEnemyForTightHitboxVerification(LumivexBattleController& battle);
/// The hero's body lags behind the aim by that angle. Returns the enemy that stands ahead, or none.
BotActor* DebugStageEnemyForAssassinMeleeTest(LumivexBattleController& battle, float distAheadMeters,
                                              float laggedBodyYawOffsetDeg,
                                              bool enemyFacingSameWayForBackstab);
/// Puts a shield into the third slot and raises it.
void DebugEquipShieldForVerification(LumivexBattleController& battle);
/// Also aims at it.
std::shared_ptr<PlacedDeployable>
DebugSpawnEnemyHealingBottleAheadForVerification(LumivexBattleController& battle);

void DebugFireBowAndCrossbowIntoGroundForVerification(LumivexBattleController& battle);
void DebugFireChemistCrossbowHitForVerification(LumivexBattleController& battle);
/// A rocket under the hero's feet throws it into the air.
void DebugTriggerExplosiveRocketLaunchForVerification(LumivexBattleController& battle);
/// One shell throws the enemy into the air while a second one flies.
void DebugShowcaseChemistExplosiveBlastLaunchForVerification(LumivexBattleController& battle);
void DebugStageChemistMephitisAndSprayerForVerification(LumivexBattleController& battle);
void DebugStageChemistCrossbowCloneForVerification(LumivexBattleController& battle);
void DebugStageGuardianBowAndArrowRainCloneForVerification(LumivexBattleController& battle);
void DebugStageGunnerRpgCannonCloneForVerification(LumivexBattleController& battle, bool showImpactExplosion);
void DebugStageHitscanMuzzleShellsAndImpactsForVerification(LumivexBattleController& battle);
/// An arrow sticks at the hero's feet and burns its fuse down.
void DebugTriggerSingleArrowBlastForVerification(LumivexBattleController& battle);
void DebugTriggerMovingKnifeSpinForVerification(LumivexBattleController& battle);
/// Swings at the enemy through a wall that stands for this call only.
void DebugVerifyMeleeWallOcclusionForVerification(LumivexBattleController& battle);

/// How high the same blast throws a standing and a jumping hero.
struct RocketJumpGains {
    float StandingGainY = 0, RocketJumpGainY = 0;
};
RocketJumpGains DebugSimulateGunnerRocketJumpComparison(LumivexBattleController& battle);

struct IronWallReadings {
    bool ActiveBeforeHit = false, VfxVisibleBeforeHit = false;
    bool VfxVisibleAfterHit = false, ReductionRemainsActive = false;
};
IronWallReadings DebugTestIronWallHitBreakForVerification(LumivexBattleController& battle);

/// An empty key is "grenade_92".
void DebugDetonateTacticalGrenadeAt(LumivexBattleController& battle, std::string_view grenadeModelKey,
                                    const glm::vec3& worldPos, BattleTeam ownerTeam);

} // namespace lumivex
