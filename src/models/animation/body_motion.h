#pragma once

#include "models/animation/bone_rig.h"
#include "models/animation/step_state.h"

namespace lumivex {

/// Procedural motion added to the clips: breathing, stride, lean, bank and recoil, and airborne poses.
class BodyMotion {
public:
    /// Advances the smoothed values.
    static void Smooth(MotionState& motion, const StepFrame& step, float aimPitchDeg);

    /// Computes the oscillators for one step. `alivePhase` is independent for each actor, so that no two
    /// breathe in sync.
    BodyMotion(const MotionState& motion, const StepFrame& step, float alivePhase, bool swaysArms);

    /// Whether anything is added at all.
    bool Active() const { return _active; }
    /// Adds the bone's procedural offset. Returns true if the bone is affected by breathing.
    bool Apply(BoneRole role, glm::vec3& position, glm::quat& rotation) const;

private:
    struct Offset {
        glm::vec3 euler{0}, position{0};
    };
    bool IdleMotion(BoneRole role, Offset& offset) const;
    void Airborne(BoneRole role, Offset& offset) const;

    const MotionState& _motion;
    bool _active, _combat, _flying, _airPose;
    float _stance;           ///< 1 in combat, a little less elsewhere
    float _idleWeight;       ///< breathing weight: full while standing, zero in the air
    float _running, _aiming; ///< 0 to 1
    float _recoil, _bank, _arms, _lean = 0, _air = 0;
    // Slow oscillators with different periods, so that the idle never visibly repeats.
    float _breath, _lateBreath, _sway, _rock, _drift, _nod, _look, _glance, _wristTurn;
    // Stride oscillators: once per cycle, and twice per cycle because the body rises with each foot.
    float _stride, _bob, _bobAhead;
};

/// Rotates the upper body back against the legs' yaw, then toward the aim. Operates on bones that are already
/// posed.
void TwistUpperBody(const BoneRig& rig, const eng::Object& owner, const MotionState& motion,
                    const StepFrame& step, float actionBlend, bool spinning);

} // namespace lumivex
