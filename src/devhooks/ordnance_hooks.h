#pragma once

#include "engine/space.h"

/// Read-outs of projectiles and stuck arrows. The other lists count themselves: see the `Debug…Count`
/// accessors of `Deployables`, `ArrowRain`, `WaveRings` and `DashTrails`.
namespace lumivex {

class LumivexBattleController;

/// All zero without projectiles.
struct ProjectileMetrics {
    glm::vec3 Centroid{0};
    float MaxRadiusFromCentroid = 0;
    float AvgVy = 0, AvgSpeed = 0;
};
ProjectileMetrics DebugGetActiveProjectilesMetrics(LumivexBattleController& battle);

int DebugActiveProjectileCount(LumivexBattleController& battle);
int DebugEmbeddedArrowCount(LumivexBattleController& battle);
/// Nothing explodes.
void DebugClearProjectilesForVerification(LumivexBattleController& battle);

/// How full the gunner's transfer is, 0 to 1. The skills' timers are plain fields of `HeroStatus`.
float StoredTransferProgress(const LumivexBattleController& battle);

int DebugActiveLxLegendsPushBackVfxCount();
int DebugActiveLxLegendsWeakenVfxCount();

} // namespace lumivex
