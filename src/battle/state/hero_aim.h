#pragma once

#include "engine/object.h"

namespace eng {
class Camera;
}

namespace lumivex {

/// The camera's rig.
enum class CameraAimMode { None = -1, Free = 0, Aim = 1, Optical = 2 };

/// Where the local player looks. Angles are degrees; a positive pitch looks down.
struct HeroAim {
    eng::Ref<eng::Camera> MainCamera;
    float Yaw = 0, Pitch = 7;
    float PendingLookYaw = 0, PendingLookPitch = 0;

    // The camera.
    float SmoothedCamPivotY = 0;
    float SmoothedCamDist = 3.55f;
    CameraAimMode LastCamAimMode = CameraAimMode::None;
    bool IsFrontPreviewCameraActive = false;

    // The scope.
    bool SniperHighZoom = false;
    bool SniperHoldAimActive = false;
    bool PlayerHiddenForScope = false;
    float SavedScopeConvergeDist = 75;

    // Recoil and spread.
    float SpreadBloom = 0;
    float RecoilPitch = 0, RecoilYaw = 0;
    float DisplayRecoilPitch = 0, DisplayRecoilYaw = 0;
    float PendingRecoilClimbPitch = 0, SustainedClimbPitch = 0;
};

} // namespace lumivex
