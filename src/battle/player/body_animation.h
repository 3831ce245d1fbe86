#pragma once

namespace lumivex {

struct BattleState;
class PdeSkeletonAnimator;
struct PlayerFrameValues;
class Scope;

/// Tells the hero's animator what the body does, after it has moved and turned.
class BodyAnimation {
public:
    BodyAnimation(BattleState& state, const Scope& scope) : _state(state), _scope(scope) {}

    void Update(const PlayerFrameValues& frame);
    void ResetForMatch() { _wasWingFlyingInAir = false; }

private:
    bool LooksGrounded() const;
    void TrackAirTime(bool onGround, bool jumped);
    bool IsHighJumpOrFall(float drop) const;
    void SetPosture(PdeSkeletonAnimator& animator) const;
    void PlayFlight(PdeSkeletonAnimator& animator) const;

    BattleState& _state;
    const Scope& _scope;
    float _animAirborneTakeoffY = 0, _animAirbornePeakY = 0;
    bool _wasWingFlyingInAir = false;
};

} // namespace lumivex
