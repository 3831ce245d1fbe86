/*
 * Summarises the projectiles in flight and counts stuck arrows and shockwave effects, reading the
 * live lists each time and storing nothing. Clearing the projectiles is the one call here that
 * changes the battle. The shockwave counts come from static counters and therefore need no battle.
 */
#include "devhooks/ordnance_hooks.h"

#include "battle/battle_controller.h"
#include "battle/effects/shockwave_instance.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_status.h"

#include <algorithm>

namespace lumivex {

// Takes two passes, because the radius can only be measured once the centroid is complete. Each
// projectile adds its share divided by the count; with none in flight neither loop runs, so that
// division never happens. Projectiles at x = 0 and x = 4 give a centroid at 2 and a radius of 2.
ProjectileMetrics DebugGetActiveProjectilesMetrics(LumivexBattleController& battle) {
    const std::span<const ActiveProjectile> projectiles = battle.Ordnance().Flying().Active();
    const auto count = static_cast<float>(projectiles.size());
    ProjectileMetrics metrics;
    for (const ActiveProjectile& projectile : projectiles) {
        metrics.Centroid += projectile.Pos / count;
        metrics.AvgVy += projectile.Velocity.y / count;
        metrics.AvgSpeed += glm::length(projectile.Velocity) / count;
    }
    for (const ActiveProjectile& projectile : projectiles) {
        metrics.MaxRadiusFromCentroid =
            std::max(metrics.MaxRadiusFromCentroid, glm::distance(projectile.Pos, metrics.Centroid));
    }
    return metrics;
}

int DebugActiveProjectileCount(LumivexBattleController& battle) {
    return static_cast<int>(battle.Ordnance().Flying().Active().size());
}

int DebugEmbeddedArrowCount(LumivexBattleController& battle) {
    return static_cast<int>(battle.Ordnance().Arrows().Active().size());
}

void DebugClearProjectilesForVerification(LumivexBattleController& battle) {
    battle.Ordnance().Flying().Clear();
}

float StoredTransferProgress(const LumivexBattleController& battle) {
    // 550 stored damage counts as full: 275 gives 0.5, and 700 is held at 1.
    return eng::clamp01(battle.State().Status->StoredTransferDmg / 550);
}

int DebugActiveLxLegendsPushBackVfxCount() { return LxLegendsShockwaveVfxInstance::ActivePushBackCount(); }
int DebugActiveLxLegendsWeakenVfxCount() { return LxLegendsShockwaveVfxInstance::ActiveWeakenCount(); }

} // namespace lumivex
