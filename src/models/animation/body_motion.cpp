/*
 * Adds procedural life to the clips: breathing, sway, recoil, banking and airborne poses, plus the
 * turn of the spine toward the aim. Smooth first eases the persistent motion state, then a
 * BodyMotion turns it into weights and waves that stay fixed for the step, and Apply adds a small
 * offset per bone from them. TwistUpperBody works differently: it turns the finished bones in
 * world space, so it must run after they have been posed.
 */
#include "models/animation/body_motion.h"
#include "engine/space.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

/// A rotation distributed over a chain of bones.
struct ChainWeights {
    // Each member is a share of the whole angle. The full-chain sets add up to 1, so the parts
    // together make the requested turn.
    float backA, backB, chest, head;
};

void TurnSpine(const BoneRig& rig, const glm::vec3& axis, float degrees, const ChainWeights& spine,
               const ChainWeights& shortSpine, float chestOnlyWeight) {
    eng::Object *backA = rig.Bone(rig.BackABoneIndex), *backB = rig.Bone(rig.BackBBoneIndex),
                *chest = rig.Bone(rig.ChestBoneIndex),
                *head = rig.HeadBoneIndex >= 1 ? rig.HeadBone.get() : nullptr;
    const auto turn = [&](eng::Object* bone, float fraction) {
        // Multiplying from the left turns the bone about a world axis, whatever its own
        // orientation.
        if (bone && fraction > 0)
            bone->setRotation(eng::angleAxis(degrees * fraction, axis) * bone->rotation());
    };
    // A rig may use one bone for both upper parts; without the last check it would be turned
    // twice.
    if (backA && backB && chest && backB != chest) {
        turn(backA, spine.backA);
        turn(backB, spine.backB);
        turn(chest, spine.chest);
        turn(head, spine.head);
    } else if (shortSpine.chest > 0 && backA && chest && backA != chest) {
        turn(backA, shortSpine.backA);
        turn(chest, shortSpine.chest);
    } else {
        turn(chest, chestOnlyWeight);
    }
}

} // namespace

void BodyMotion::Smooth(MotionState& motion, const StepFrame& step, float aimPitchDeg) {
    Settle(motion.smoothedAimPitchDeg, aimPitchDeg, 20, step.smoothingTime);
    if (!step.inCombatStance || step.battleFrontPreview)
        Settle(motion.smoothedBodyYawLagDeg, 0, 16, step.smoothingTime);
    // The kick fades at a constant speed: a kick of 1 is gone after about 0.12 seconds.
    if (motion.proceduralRecoilKick > 0.001f)
        motion.proceduralRecoilKick = eng::moveTowards(motion.proceduralRecoilKick, 0, 8.5f * step.dt);
    const bool banks = motion.isLocomotionMoving && step.inCombatStance;
    // Full sideways movement banks the body by 2.4 degrees against its direction, and the clamp
    // holds faster input to 2.6.
    const float bank = banks ? eng::clampLow(-2.4f * motion.smoothedLocalMoveDir.x, -2.6f, 2.6f) : 0;
    Settle(motion.smoothedStrafeBankDeg, bank, 12, step.smoothingTime);
}

BodyMotion::BodyMotion(const MotionState& motion, const StepFrame& step, float alivePhase, bool swaysArms)
    : _motion(motion), _combat(step.inCombatStance), _flying(step.base.Is(ClipTrait::Fly)) {
    const bool posedClip =
        step.base.Is(ClipTrait::Avatar) || step.base.Is(ClipTrait::Card) || step.base.Is(ClipTrait::Chibi);
    // Clips with a deliberate pose are left alone, except that avatar, card and chibi clips still
    // move in combat stance.
    _active = !step.base.Is(ClipTrait::Gaddi) && !step.rollAction && !step.gesture && !step.spurtAction &&
              !step.base.Is(ClipTrait::ThirdPerson) && (_combat || !posedClip);
    // The values below stay at their defaults here, so callers must ask Active before using Apply.
    if (!_active) return;

    const bool airborne = motion.wasAirbornePrev;
    const float run = eng::clamp01(motion.locoMoveBlend), p = alivePhase,
                theta = eng::kTwoPi * step.cyclePhase;
    // The short delay keeps brief hops over uneven ground from flashing the airborne pose.
    _airPose = airborne && motion.airborneElapsed > 0.04f && !step.action;
    _stance = _combat ? 1 : 0.92f;
    // Breathing never fades out fully in a run: at a blend of 1, a weight of 0.18 remains.
    _idleWeight = airborne ? 0 : 1 - eng::clamp01(0.82f * motion.locoMoveBlend);
    _running = airborne ? 0 : run;
    _aiming = step.aim.weight;
    _recoil = motion.proceduralRecoilKick;
    _bank = _combat ? motion.smoothedStrafeBankDeg : 0;
    _arms = swaysArms && !_combat ? 0.72f : 0;
    if (_combat && !step.battleFrontPreview)
        _lean = eng::clampLow(-0.013f * motion.smoothedAimYawVel, -4.2f, 4.2f);
    if (airborne && !motion.highFallTriggeredInAir && !_flying) {
        const float q = motion.smoothedAirVertVel / -8.4f;
        // The first part is limited to 4.84 either way: falling at 8.4 gives q = 1 and 4.4
        // degrees, and a fast rise gives -4.84. The sine adds a slight flutter.
        _air =
            (q < -1.1f ? -4.84f : 4.4f * std::min(q, 1.1f)) + 1.8f * std::sin(8.5f * motion.airborneElapsed);
    }

    // Uneven frequencies and offsets keep the joints from moving in lockstep and make the pattern
    // slow to repeat.
    _breath = std::sin(p);
    _sway = std::sin(0.53f * p + 0.4f);
    _drift = std::sin(0.37f * p + 1.15f) + 0.35f * std::sin(0.83f * p);
    _nod = std::cos(0.71f * p + 0.25f);
    _look = std::sin(0.48f * p + 0.85f);
    _glance = std::sin(1.05f * p);
    _wristTurn = std::sin(0.71f * p + 0.9f);
    _lateBreath = std::sin(p - 0.32f);
    _rock = std::cos(0.53f * p);
    _stride = std::sin(theta);
    // The body rises and falls twice per stride cycle, once for each foot.
    _bob = std::sin(2 * theta);
    _bobAhead = std::cos(2 * theta);
}

bool BodyMotion::Apply(BoneRole role, glm::vec3& position, glm::quat& rotation) const {
    if (role == BoneRole::Other) return false;
    Offset offset;
    const bool alive = IdleMotion(role, offset);
    // The return value tells only about idle motion, so joints in an airborne pose are not
    // counted.
    if (!alive && _airPose) Airborne(role, offset);
    // Multiplying from the right applies the offset in the bone's own axes, on top of what the
    // clip did.
    if (offset.euler != glm::vec3(0)) rotation = rotation * eng::euler(offset.euler);
    position += offset.position;
    return alive;
}

bool BodyMotion::IdleMotion(BoneRole role, Offset& offset) const {
    const float k = _stance, a = _idleWeight, m = _running, r = _aiming, ka = _stance * _idleWeight;
    glm::vec3& turn = offset.euler;
    // The spine moves in the air too; everything else has separate airborne poses.
    switch (role) {
    case BoneRole::BackA:
        // Recoil grows up the spine, from 1.15 through 1.65 to 4.2 at the chest. The stride shows
        // in the back only when aiming and running together, as both weights are multiplied.
        turn = {-1.15f * _recoil + k * (1.55f * a * _breath + 1.85f * r * m * _bob),
                k * (1.75f * a * _drift + 2.15f * r * m * _stride), 0.3f * _bank + 1.25f * ka * _sway};
        return true;
    case BoneRole::BackB:
        turn = {-1.65f * _recoil + k * (1.95f * a * _breath + 2.15f * r * m * _bob),
                k * (2.15f * a * _drift + 2.55f * r * m * _stride), 0.35f * _bank + 1.45f * ka * _sway};
        return true;
    case BoneRole::Chest:
        turn = {_air + k * (2.55f * a * _breath + 2.65f * m * _bob) - 4.2f * _recoil,
                _lean + k * (2.45f * a * _drift + 2.85f * r * m * _stride),
                0.65f * _bank + 1.45f * ka * _sway};
        return true;
    default:
        break;
    }
    if (_motion.wasAirbornePrev) return false;

    const auto knee = [&](float sway) {
        // The knee never bends backward: the least sum is 2.35 - 2.15 = 0.2. The extra bend comes
        // on one half of the sway, and the other leg gets the opposite sign, so the knees take
        // turns.
        turn = {ka * (2.15f * _breath + 2.35f + 3.65f * std::max(sway, 0.0f)), 0, 0};
        return a > 0.05f;
    };
    const auto leg = [&](float sway) {
        turn = {ka * (2.75f * sway - 2.15f * _breath), 0, -1.75f * a * _sway};
        return a > 0.05f;
    };
    const auto shoulder = [&](float side) {
        turn = {_arms * (-1.6f * _recoil + k * (2.65f * m * _bob + 2.85f * a * _lateBreath)), 0,
                side * 1.45f * _arms * ka * _breath};
        return true;
    };
    const auto counted = [&](bool applies) {
        // The offset was already written, so it is wiped; otherwise Apply would add it although
        // the joint reports no motion.
        if (!applies) offset = {};
        return applies;
    };
    switch (role) {
    case BoneRole::Torso:
        turn = {1.15f * a * _breath, 2.1f * a * _sway, -1.65f * a * _sway};
        // The torso is the only part that also shifts, which moves the weight of the whole body
        // gently.
        offset.position = k * glm::vec3(0.0185f * a * _sway, 0.0155f * a * _breath + 0.0115f * r * m * _bob,
                                        0.0085f * a * _rock);
        return true;
    case BoneRole::Hip:
        turn = {-1.35f * a * _breath, -2.45f * a * _sway, 2.35f * a * _sway};
        return true;
    case BoneRole::LegL:
        return counted(leg(_sway));
    case BoneRole::LegR:
        return counted(leg(-_sway));
    case BoneRole::KneeL:
        return counted(knee(_sway));
    case BoneRole::KneeR:
        return counted(knee(-_sway));
    case BoneRole::Head:
        // Breath and bob run against those of the chest, so the head stays steadier than the body
        // below it.
        turn = {ka * (1.35f * _nod - 1.95f * _breath) - 1.25f * m * _bob,
                ka * (4.85f * _look + 1.65f * _glance), 2.25f * ka * _sway};
        return true;
    case BoneRole::ShoulderL:
        return shoulder(-1);
    case BoneRole::ShoulderR:
        return shoulder(1);
    case BoneRole::ArmL:
    case BoneRole::ArmR:
        turn = {_arms * k * (2.35f * m * _bobAhead + 2.65f * a * _nod), 1.85f * _arms * ka * _sway, 0};
        return true;
    case BoneRole::ElbowL:
    case BoneRole::ElbowR:
        turn = {_arms * (2.4f * _recoil + k * (2.25f * m * _bob - 2.55f * a * _breath)), 0, 0};
        return true;
    case BoneRole::WristL:
    case BoneRole::WristR:
        turn = {_arms * (1.95f * ka * _wristTurn - 1.5f * _recoil), 1.25f * _arms * a * _sway, 0};
        return true;
    default:
        return false;
    }
}

void BodyMotion::Airborne(BoneRole role, Offset& offset) const {
    glm::vec3& turn = offset.euler;
    if (_flying) {
        const float s = std::sin(9.5f * _motion.airborneElapsed);
        // Left and right get opposite signs, so the limbs beat alternately in flight.
        if (role == BoneRole::ShoulderL || role == BoneRole::ArmL) turn = {5.2f * s, 0, 3.6f * s};
        if (role == BoneRole::ShoulderR || role == BoneRole::ArmR) turn = {-5.2f * s, 0, -3.6f * s};
        if (role == BoneRole::KneeL) turn.x = 4.5f * s;
        if (role == BoneRole::KneeR) turn.x = -4.5f * s;
        return;
    }
    if (_motion.highFallTriggeredInAir) return;
    const float v = eng::clampLow(_motion.smoothedAirVertVel / 8.4f, -1.15f, 1.15f);
    // h peaks at the top of a jump and down grows with the fall. At -4.2 both are 0.5, so the left
    // knee bends 7.5 degrees and the right 6.35, before the swing.
    const float h = 1 - std::min(std::fabs(v), 1.0f), down = std::max(-v, 0.0f);
    const float s = std::sin(8.6f * _motion.airborneElapsed);
    if (role == BoneRole::Hip) turn.x = -3.2f * v + 1.4f * s;
    if (role == BoneRole::KneeL) turn.x = 8.5f * h + 6.5f * down + 2.8f * s;
    if (role == BoneRole::KneeR) turn.x = 5.5f * down + 7.2f * h - 2.8f * s;
    if (role == BoneRole::ShoulderL || role == BoneRole::ShoulderR) turn.x = 1.8f * s;
}

void TwistUpperBody(const BoneRig& rig, const eng::Object& owner, const MotionState& motion,
                    const StepFrame& step, float actionBlend, bool spinning) {
    if (!step.inCombatStance || step.rollAction || step.base.Is(ClipTrait::Gaddi)) return;
    if (!spinning && !step.wholeBodyAction) {
        const float lag = step.battleFrontPreview ? 0 : motion.smoothedBodyYawLagDeg;
        // Taking away the leg yaw keeps the upper body on target: with legs at 30 degrees and no
        // lag, the spine turns back by 30.
        const float degrees = lag - motion.lowerBodyYawDeg;
        if (std::fabs(degrees) > 0.18f)
            TurnSpine(rig, owner.up(), degrees, {0.28f, 0.34f, 0.30f, 0.08f}, {0.45f, 0, 0.55f, 0}, 1);
    }
    // A special action gradually takes the spine over: at a blend of 0.75 only a quarter of the
    // pitch is left, and a spurt leaves none.
    const float available = step.spurtAction ? 0 : step.specialAction ? eng::clamp01(1 - actionBlend) : 1;
    if (step.battleFrontPreview || available <= 0.02f || std::fabs(motion.smoothedAimPitchDeg) <= 0.2f)
        return;
    // The spine follows about half the aim pitch: 30 degrees become 16.2, and the limit of 24 is
    // reached near 44.
    const float degrees = eng::clampLow(available * motion.smoothedAimPitchDeg * 0.54f, -24.0f, 24.0f);
    TurnSpine(rig, owner.right(), degrees, {0.22f, 0.30f, 0.36f, 0.12f}, {}, 0.85f);
}

} // namespace lumivex
