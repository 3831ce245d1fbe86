#pragma once

namespace lumivex {

struct BattleState;
struct PlayerFrameValues;
class Vfx;

/// Keeps the pet beside the hero and lets it heal him now and then.
class PetFollow {
public:
    PetFollow(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    void Update(const PlayerFrameValues& frame);
    /// While the hero is dead.
    void Wait(float dt) const;

private:
    void Assist(float dt);

    BattleState& _state;
    Vfx& _vfx;
};

} // namespace lumivex
