/*
 * Builds the view features together in one heap object and hands out references to them, which
 * stay valid as long as the facade lives. Members are constructed in the order they are declared,
 * and some take references to earlier ones, so moving a member above one that it uses would hand
 * it an object that doesn't exist yet.
 */
#include "battle/view/view_facade.h"

#include "battle/view/aim_convergence.h"
#include "battle/view/atmosphere.h"
#include "battle/view/battle_camera.h"
#include "battle/view/camera_stack.h"
#include "battle/view/crosshair.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/scope.h"
#include "battle/view/touch_look.h"

namespace lumivex {

/// Each feature may use those before it.
struct ViewFacade::Features {
    Features(BattleState& battle, const Lower& folders) : state(battle), lower(folders) {}

    // Both come first because the initialisers below read them.
    BattleState& state;
    Lower lower;

    CameraStack cameras{state};
    GraphicsTier tier{state, cameras};
    Atmosphere atmosphere{state, cameras};
    Scope scope{state};
    AimConvergence convergence{state};
    BattleCamera camera{state, lower.Effects, scope, convergence};
    Crosshair crosshair{state, camera};
    TouchLook look{state, scope};
};

ViewFacade::ViewFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because unique_ptr needs the complete Features to delete it.
ViewFacade::~ViewFacade() = default;

CameraStack& ViewFacade::Cameras() { return _features->cameras; }
GraphicsTier& ViewFacade::Tier() { return _features->tier; }
Atmosphere& ViewFacade::Sky() { return _features->atmosphere; }
Scope& ViewFacade::Sights() { return _features->scope; }
BattleCamera& ViewFacade::Camera() { return _features->camera; }
Crosshair& ViewFacade::Targeting() { return _features->crosshair; }
TouchLook& ViewFacade::Look() { return _features->look; }

void ViewFacade::ResetForMatch() {
    _features->camera.ResetForMatch();
    _features->crosshair.ClearTarget();
}

} // namespace lumivex
