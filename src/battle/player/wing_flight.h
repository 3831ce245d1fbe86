#pragma once

namespace lumivex {

struct BattleState;
struct PlayerFrameValues;
class WingSwitch;

/// Moves the hero while he flies, and keeps the wing's energy and cooldown.
class WingFlight {
public:
    WingFlight(BattleState& state, WingSwitch& wings) : _state(state), _wings(wings) {}

    /// Every frame, alive or dead. The energy bar refills with the cooldown, but not in the air.
    void RefillDuringCooldown(float dt);
    void HandleToggleRequest();
    /// Every frame on firm ground: ends a flight and starts the cooldown for the time flown.
    void TouchGround();
    /// True when the wing has set this frame's velocity, so that gravity doesn't.
    bool ControlFlight(const PlayerFrameValues& frame);
    /// Tells the wing model what its owner does.
    void DriveWingMotion(float dt);

private:
    bool CanKeepFlying() const;
    void ControlRise(float dt);
    void ControlCruise(float dt);
    float HorizontalSpeed(const PlayerFrameValues& frame) const;
    bool IsAtCeiling() const;

    BattleState& _state;
    WingSwitch& _wings;
};

} // namespace lumivex
