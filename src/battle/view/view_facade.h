#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class EffectsFacade;
class CameraStack;
class GraphicsTier;
class Atmosphere;
class Scope;
class BattleCamera;
class Crosshair;
class TouchLook;

/// Cameras, lights and atmosphere, and how the player looks and aims.
class ViewFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
    };

    ViewFacade(BattleState& state, const Lower& lower);
    ~ViewFacade();

    CameraStack& Cameras(); ///< camera_stack.h
    GraphicsTier& Tier();   ///< graphics_tier.h
    Atmosphere& Sky();      ///< atmosphere.h
    Scope& Sights();        ///< scope.h
    BattleCamera& Camera(); ///< battle_camera.h
    Crosshair& Targeting(); ///< crosshair.h
    TouchLook& Look();      ///< touch_look.h

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
