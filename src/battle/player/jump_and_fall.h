#pragma once

namespace lumivex {

struct BattleState;
class HeroDamage;
struct PlayerFrameValues;
class Vfx;

/// The hero's vertical motion outside wing flight: jump, gravity, landing and fall damage.
class JumpAndFall {
public:
    JumpAndFall(BattleState& state, Vfx& vfx, HeroDamage& damage)
        : _state(state), _vfx(vfx), _damage(damage) {}

    /// True when the hero jumps. A press just after leaving a ledge still counts.
    bool HandleJumpRequest();
    void CountAirborneTime(float dt);
    /// The puff and sound of a landing, then gravity.
    void LandAndFall(float dt);
    /// Limits the downward speed while standing. Call it right before the move.
    void SettleOnGround();
    /// After the move. A high fall hurts, and may kill.
    void TrackFall(const PlayerFrameValues& frame);

private:
    void SpawnPuff(float height, float scale);
    void ApplyFallDamage(float drop);

    BattleState& _state;
    Vfx& _vfx;
    HeroDamage& _damage;
    float _landingDrop = 0; ///< the landing shows one frame after the fall has ended
};

} // namespace lumivex
