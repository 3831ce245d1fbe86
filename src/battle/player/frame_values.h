#pragma once

#include "engine/space.h"

#include <algorithm>

namespace lumivex {

/// What the steps of one frame of the living hero hand to each other.
struct PlayerFrameValues {
    float Dt = 0;
    glm::vec2 Stick{0}; ///< from the joystick or the keyboard
    float MoveSpeed = 0;
    bool Jumped = false;
    float VerticalVelBeforeForces = 0; ///< before this frame's gravity or wing control
    float PreMoveVerticalVel = 0;
    glm::vec3 Velocity{0}; ///< walking, lunge and knockback, without the vertical speed
    float YawTurnRate = 0; ///< of the body, degrees per second
    float BodyYawLag = 0;  ///< by which the body trails the camera

    /// The step for smoothing, which is never zero.
    float SmoothingDt() const { return std::max(Dt, 0.001f); }
    /// The interpolation factor for smoothing at that rate in this frame.
    float Blend(float rate) const { return eng::smoothing(rate, SmoothingDt()); }
    float StickSquared() const { return glm::dot(Stick, Stick); }
    bool IsSteering() const { return StickSquared() > 0.05f; }
};

} // namespace lumivex
