#pragma once

#include "models/animation/bone_rig.h"
#include "models/animation/step_state.h"

namespace lumivex {

/// The motion that code adds to the clips: breathing, stride, lean, bank and recoil, and the poses of the
/// air.
class BodyMotion {
public:
    /// Moves the smoothed values on.
    static void Smooth(MotionState& motion, const StepFrame& step, float aimPitchDeg);

    /// The waves of one step. `alivePhase` runs on its own in every actor, so that no two breathe together.
    BodyMotion(const MotionState& motion, const StepFrame& step, float alivePhase, bool swaysArms);

    /// Whether anything is added at all.
    bool Active() const { return _active; }
    /// Adds what the bone gets. True when it was one that breathes with the body.
    bool Apply(BoneRole role, glm::vec3& position, glm::quat& rotation) const;

private:
    struct Offset {
        glm::vec3 euler{0}, position{0};
    };
    bool Alive(BoneRole role, Offset& offset) const;
    void Airborne(BoneRole role, Offset& offset) const;

    const MotionState& _motion;
    bool _active, _combat, _flying, _airPose;
    float _stance;           ///< 1 in combat, a little less elsewhere
    float _alive;            ///< how much of the breathing shows: all while standing, none in the air
    float _running, _aiming; ///< 0 to 1
    float _kick, _bank, _arms, _lean = 0, _air = 0;
    // Slow waves of many lengths, so that standing never repeats itself to the eye …
    float _breath, _lateBreath, _sway, _rock, _drift, _nod, _look, _glance, _wristTurn;
    // … and those of the stride: once a cycle, and twice, since the body rises with each foot.
    float _stride, _bob, _bobAhead;
};

/// Turns the upper body back against the legs' yaw, then toward the aim. On bones that are already written.
void TwistUpperBody(const BoneRig& rig, const eng::Object& owner, const MotionState& motion,
                    const StepFrame& step, float actionBlend, bool spinning);

} // namespace lumivex
