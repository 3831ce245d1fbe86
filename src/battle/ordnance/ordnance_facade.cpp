#include "battle/ordnance/ordnance_facade.h"

#include "battle/effects/effects_facade.h"
#include "battle/effects/wave_rings.h"
#include "battle/ordnance/arrow_impacts.h"
#include "battle/ordnance/arrow_rain.h"
#include "battle/ordnance/blasts.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/explosions.h"
#include "battle/ordnance/projectile_models.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/ordnance/zones.h"

namespace lumivex {

/// Each feature may use those before it.
struct OrdnanceFacade::Features {
    Features(BattleState& state, EffectsFacade& effects, CombatFacade& combat)
        : Effects(effects), Blast(state, effects.Fx()), Areas(state, effects.Fx()),
          Placed(state, effects, combat), Models(state, effects.Fx()),
          Arrows(state, {effects, combat, Blast, Placed, Models}),
          Impacts(state, {effects, combat, Placed, Arrows}),
          Bursts(state, {effects, combat, Blast, Areas, Placed}),
          Flying(state, Models, Arrows, Impacts, Bursts), Rain(state, {effects, combat, Placed, Flying}) {}

    EffectsFacade& Effects;
    Blasts Blast;
    Zones Areas;
    Deployables Placed;
    ProjectileModels Models;
    StuckArrows Arrows;
    ArrowImpacts Impacts;
    Explosions Bursts;
    Projectiles Flying;
    ArrowRain Rain;
};

OrdnanceFacade::OrdnanceFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower.Effects, lower.Combat)) {}
OrdnanceFacade::~OrdnanceFacade() = default;

Blasts& OrdnanceFacade::Blast() { return _features->Blast; }
Zones& OrdnanceFacade::Areas() { return _features->Areas; }
Deployables& OrdnanceFacade::Placed() { return _features->Placed; }
StuckArrows& OrdnanceFacade::Arrows() { return _features->Arrows; }
Explosions& OrdnanceFacade::Bursts() { return _features->Bursts; }
Projectiles& OrdnanceFacade::Flying() { return _features->Flying; }
ArrowRain& OrdnanceFacade::Rain() { return _features->Rain; }

void OrdnanceFacade::StepField(float dt) {
    _features->Effects.Rings().UpdateHealingSoundWaves(dt);
    Rain().UpdateArrowRainZones(dt);
    Placed().UpdateDeployables(dt);
}

void OrdnanceFacade::ResetForMatch() {
    Arrows().ResetForMatch();
    Flying().ResetForMatch();
    Rain().ResetForMatch();
}

} // namespace lumivex
