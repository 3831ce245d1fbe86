#pragma once

#include "engine/space.h"

#include <optional>

namespace lumivex {

struct BattleState;
class Scope;

/// Turns swipes and the gyroscope into yaw and pitch, with a light aim assist.
class TouchLook {
public:
    TouchLook(BattleState& state, const Scope& scope) : _state(state), _scope(scope) {}

    /// Consumes the swipe. The turn is smoothed over a few frames unless `immediateFlush` is set.
    void ConsumeAndSmoothTouchLook(float dt, bool immediateFlush);
    /// Applies look input that is still pending, so that a shot goes where the finger last aimed.
    void FlushPendingLook(float dt);
    /// Slows a turn near an enemy and bends it towards him. Angles are degrees.
    void ApplyLightFpsAimAssist(float& addYaw, float& addPitch, float dt);

private:
    struct AssistTarget {
        glm::vec3 direction;
        float offCenter; ///< 0 under the crosshair, 1 at the edge of the cone
    };

    /// Also between the shots that the game fires by itself.
    bool IsFiring() const;
    /// x is yaw and y is pitch.
    glm::vec2 GyroscopeTurn(float dt) const;
    bool CanAssist() const;
    std::optional<AssistTarget> FindAssistTarget() const;
    float PullFactor(float lookInput) const;

    BattleState& _state;
    const Scope& _scope;
};

} // namespace lumivex
