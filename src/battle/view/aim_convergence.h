#pragma once

#include "battle/state/hero_aim.h"
#include "engine/space.h"

namespace lumivex {

struct BattleState;

/// The range of pitch that look input can reach.
inline constexpr float kMinLookPitch = -35, kMaxLookPitch = 48;

/// Where the camera sits, in metres from the hero's position.
struct CameraRigOffsets {
    float Distance;      ///< back along the view
    float Shoulder;      ///< to the camera's right
    float Height;        ///< along world up
    float ForwardOffset; ///< along the view
};
CameraRigOffsets GetCameraModeRigOffsets(CameraAimMode mode, bool wingFlying);

/// The view as the camera shows it, including the displayed recoil.
glm::quat ViewRotation(const HeroAim& aim);

/// Keeps the crosshair on the same world point when the camera moves to another rig.
class AimConvergence {
public:
    explicit AimConvergence(BattleState& state) : _state(state) {}

    /// The world point under the crosshair of the previous mode.
    glm::vec3 ResolveExactAimConvergenceTarget(const eng::Ray& prevRay, CameraAimMode prevMode,
                                               CameraAimMode nextMode, const glm::vec3& opticalBaseOrigin);
    /// Sets yaw and pitch so that the crosshair of `targetMode` meets the point.
    void ConvergeYawPitchToCameraModeTarget(const glm::vec3& playerPos, const glm::vec3& targetWorldPt,
                                            CameraAimMode targetMode, float effRecPitch, float effRecYaw);

private:
    BattleState& _state;
};

} // namespace lumivex
