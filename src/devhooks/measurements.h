#pragma once

#include "engine/space.h"

#include <functional>

/// Each stages a situation, runs the ordinary rules and reports what it saw; none of them judges. What can't
/// be measured keeps its default.
namespace lumivex {

class LumivexBattleController;

/// A damage of -1 is a shot that hit nothing.
struct WeaponDamageReadings {
    int ExpectedBulletDmg = 0;
    float ExpectedCritMult = 1.5f;
    int ActualHeadNoCritDmg = 0;
    bool HeadTriggeredCrit = false;
    int ActualBodyCritDmg = 0;
    bool BodyTriggeredCrit = false;
};
/// One head shot that can't be critical and one body shot that must be, both without variance.
WeaponDamageReadings DebugV507VerifyWeaponStatDamageAndNoHeadshotCrit(LumivexBattleController& battle);

struct BlastFalloffReadings {
    float RpgSplashRadius = 0;
    float FalloffAt0m3 = 0, FalloffAt1m7 = 0, FalloffAt2m8 = 0, FalloffAt3m8 = 0;
};
/// Selects the gunner's rocket launcher. It needs no battle.
BlastFalloffReadings DebugV507VerifyExplosionRadiusAndDistanceFalloff(LumivexBattleController& battle);

struct FallDamageReadings {
    float HpLostNormalJump = 0, HpLostHighFlightDrop = 0;
};
/// Drops from 1.6 m, and from 8.6 m out of wing flight. It leaves the hero at full health.
FallDamageReadings DebugV507VerifyHighAltitudeFallDamage(LumivexBattleController& battle);

struct DashReadings {
    float DashDistanceMeters = 0;
    int ActiveTrailCountAfterEnd = 0; ///< effects and afterimages, 1.3 seconds after the cast
};
DashReadings
DebugV507VerifyAssassinExtendedPhiDotDash(LumivexBattleController& battle,
                                          const std::function<void()>& midDashScreenshotHook = {});

struct SpawnSeparation {
    int BlueCount = 0, RedCount = 0;
    float TeamCenterDistance = 0;
    bool AllValidCoords = false;
};
SpawnSeparation DebugV507GetCurrentMapSpawnSeparation(const LumivexBattleController& battle);

struct HealingWaveReadings {
    glm::vec3 BottleBasePos{0};
    int ActiveWaves = 0;
    float MinWaveOffsetY = 999, MaxWaveOffsetY = -999; ///< above the bottle
};
/// Removes every other deployable and wave ring first.
HealingWaveReadings DebugV507StageHealingBottleAndMeasureWaves(LumivexBattleController& battle);

/// How many metres two blasts lift an enemy that stands under a low roof.
float DebugV507VerifyBotAntiSkyLaunch(LumivexBattleController& battle);
/// The hit meets an unprotected hero at full health.
void DebugV507TriggerDirectionalDamageOnPlayer(LumivexBattleController& battle,
                                               const glm::vec3& worldOffsetFromPlayer, int dmg);

} // namespace lumivex
