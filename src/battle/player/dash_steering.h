#pragma once

namespace lumivex {

struct BattleState;
class Dash;
class EffectsFacade;
struct PlayerFrameValues;

/// Aims the assassin's dash during its wind-up and drives the hero while it runs.
class DashSteering {
public:
    DashSteering(BattleState& state, EffectsFacade& effects, Dash& dash)
        : _state(state), _effects(effects), _dash(dash) {}

    /// Sets the hero's velocity while a wind-up or dash runs.
    void Steer(const PlayerFrameValues& frame);

private:
    void SteerWindup(const PlayerFrameValues& frame);
    void SteerDash(const PlayerFrameValues& frame);
    void LeaveTrail(float dt);

    BattleState& _state;
    EffectsFacade& _effects;
    Dash& _dash;
};

} // namespace lumivex
