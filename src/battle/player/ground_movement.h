#pragma once

#include "engine/space.h"

namespace lumivex {

struct BattleState;
struct PlayerFrameValues;
class Scope;

/// The hero's speed, his horizontal velocity, the move itself and the turn of his body.
class GroundMovement {
public:
    GroundMovement(BattleState& state, const Scope& scope) : _state(state), _scope(scope) {}

    /// The keyboard counts only while no finger touches the screen.
    glm::vec2 ReadStick() const;
    /// By class, weapon, equipment, buffs and slows. Carrying the treasure also ends a flight.
    float ComputeMoveSpeed();
    /// For wounds and low health.
    float InjuryFactor() const;
    /// Lets pushes fade and, outside dashes and flights, eases the velocity towards the target.
    void Accelerate(const PlayerFrameValues& frame, const glm::vec3& targetVelocity);
    void Move(PlayerFrameValues& frame);
    void Turn(PlayerFrameValues& frame);
    /// During the countdown: no velocity, the body along the camera.
    void StandStill();
    void ApplyBodyYaw();

private:
    float TargetYaw(const PlayerFrameValues& frame) const;

    BattleState& _state;
    const Scope& _scope;
};

} // namespace lumivex
