/*
 * Collects the battle facts that the HUD groups share during one update and gives access to the
 * touch input.
 */
#include "ui/hud/hud_frame.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_vitals.h"
#include "battle/view/crosshair.h"
#include "battle/view/scope.h"
#include "battle/view/view_facade.h"

namespace lumivex::hud {

// Members are set in declaration order, so `State` must stay ahead of `OnTarget` and `InPark`. A
// dead hero skips the target query.
Frame::Frame(LumivexBattleController& battle, float dt)
    : Battle(battle), State(battle.State()), Dt(dt), Sight(battle.View().Sights().ScopeOverlayMode()),
      Scoped(battle.View().Sights().IsUsingOpticalScope()),
      OnTarget(State.Vitals->PlayerAlive && battle.View().Targeting().HasCrosshairTargetEnemy()),
      InPark(IsSocialParkMode(*State.Setup)) {}

MobileTouchInputState* TouchInput() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    return battle ? &battle->Input() : nullptr;
}

} // namespace lumivex::hud
