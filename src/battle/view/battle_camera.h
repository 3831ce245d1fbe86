#pragma once

#include "battle/state/hero_aim.h"
#include "engine/object.h"

namespace lumivex {

class AimConvergence;
struct BattleState;
class EffectsFacade;
class Scope;

/// The third-person camera: three rigs, a boom that avoids walls, the countdown's flight over the arena and
/// the front view.
class BattleCamera {
public:
    BattleCamera(BattleState& state, EffectsFacade& effects, Scope& scope, AimConvergence& convergence)
        : _state(state), _effects(effects), _scope(scope), _convergence(convergence) {}

    /// Places the main camera. A step of 0 shows new angles or a new mode at once.
    void UpdateCamera(float dt);
    /// Switches between the view from behind and the view of the hero's front.
    void ToggleFrontPreviewCamera();
    void ResetForMatch() { _anchorCorrection = {}; }

private:
    struct Pose {
        glm::vec3 position;
        glm::quat rotation;
    };

    void UpdateShieldGuardAura(bool shown, float dt);
    float TargetFieldOfView(CameraAimMode mode) const;
    glm::vec3 Anchor(const glm::vec3& pivot, CameraAimMode mode) const;
    void ReAim(const glm::vec3& pivot, CameraAimMode mode);
    Pose GameplayPose(const glm::vec3& pivot, CameraAimMode mode, bool modeChanged, float dt);
    Pose CountdownPose(const Pose& gameplay, float gameplayFieldOfView, float& fieldOfView) const;
    Pose FrontViewPose(const glm::vec3& pivot) const;
    /// What stands before the sun also hides its glow.
    void UpdateSunExposure(float dt) const;

    BattleState& _state;
    EffectsFacade& _effects;
    Scope& _scope;
    AimConvergence& _convergence;
    eng::Ref<eng::Object> _shieldGuardAuraGo;
    glm::vec3 _anchorCorrection{0}; ///< how far a wall has pushed the anchor aside; eases back to zero
};

} // namespace lumivex
