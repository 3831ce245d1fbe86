/*
 * Turns high-level poses into clip tracks, one pose per frame. HeroClip asks its callback for a
 * pose, lets a Solver place the bones relative to the root, and stores each tracked bone relative
 * to its parent through Local. The Solver's constructor works outward: trunk and head first, then
 * the legs, then the shoulders, arms and weapon. That order matters, because Follow and CarriedBy
 * read transforms that must already be final.
 */
#include "tools/sample_content/hero/hero_pose.h"

#include "tools/sample_content/hero/hero_skeleton.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

namespace sample {

namespace {

using eng::euler;

/// The left hand on the foregrip, relative to the weapon.
const glm::vec3 kForegrip(-0.02f, 0.05f, 0.10f);

struct Transform {
    glm::vec3 position{0};
    glm::quat rotation = eng::kIdentity;
};

/// One limb: two long bones and the bones that follow them rigidly, up to the bone whose position is given.
struct Limb {
    // The indices must run without gaps from lower to end, since Reach moves every bone in
    // between.
    int upper, lower, end;
    glm::vec3 restPole;
};

glm::quat Frame(const glm::vec3& along, const glm::vec3& hinge) {
    return glm::quat_cast(glm::mat3(along, hinge, glm::cross(along, hinge)));
}

/// Poses one frame of all bones.
class Solver {
public:
    explicit Solver(const HeroPose& pose);
    /// Relative to the parent.
    Pose Local(int bone) const;

private:
    const HeroBone& Rest(int bone) const { return kHeroSkeleton[static_cast<std::size_t>(bone)]; }
    Transform& At(int bone) { return _world[static_cast<std::size_t>(bone)]; }
    /// Transforms a rest-pose point by this bone.
    glm::vec3 CarriedBy(int bone, const glm::vec3& restPoint) {
        return At(bone).position + At(bone).rotation * (restPoint - Rest(bone).position);
    }
    void Follow(int bone, const glm::quat& turn = eng::kIdentity);
    void Reach(const Limb& limb, const glm::vec3& target, const glm::vec3& pole);
    void MoveShoulder(int shoulder, const Limb& arm, const glm::vec3& target);
    void PlantFoot(const Limb& leg, int toe, const LimbPose& foot, float toesDown, float yaw, bool follows);

    std::array<Transform, kHeroBones> _world;
};

int Bone(std::string_view name) { return HeroBoneIndex(name); }

Solver::Solver(const HeroPose& pose) {
    // Puts every bone into its rest position first. This works in index order because the skeleton
    // lists each parent before its children.
    for (int bone = 0; bone < kHeroBones; ++bone) Follow(bone);
    const int torso = Bone("torso"), chest = Bone("chest"), handR = Bone("hand_r"),
              weaponR = Bone("handweapon_r");

    At(torso).position = Rest(torso).position + glm::vec3(0, pose.height, 0);
    At(torso).rotation = euler(pose.bodyTurn);
    Follow(Bone("hip"), euler(pose.hipTurn));
    // The three shares add up to one: a spine turn of 30 degrees about x gives 9, 9 and 12.
    Follow(Bone("back_a"), euler(pose.spineTurn * 0.3f));
    Follow(Bone("back_b"), euler(pose.spineTurn * 0.3f));
    Follow(chest, euler(pose.spineTurn * 0.4f));
    Follow(Bone("neck"), euler(pose.headTurn * 0.3f));
    Follow(Bone("head"), euler(pose.headTurn * 0.7f));
    for (const char* shoulder : {"shoulder_l", "shoulder_r", "arm_l", "arm_r"}) Follow(Bone(shoulder));

    const Limb legL{Bone("leg_l"), Bone("knee_l"), Bone("ankle_l"), eng::kForward};
    const Limb legR{Bone("leg_r"), Bone("knee_r"), Bone("ankle_r"), eng::kForward};
    PlantFoot(legL, Bone("toe_l"), pose.footL, pose.toesL, pose.yawL, pose.feetFollow);
    PlantFoot(legR, Bone("toe_r"), pose.footR, pose.toesR, pose.yawR, pose.feetFollow);

    const Limb armL{Bone("arm_l"), Bone("elbow_l"), Bone("hand_l"), -eng::kForward};
    const Limb armR{Bone("arm_r"), Bone("elbow_r"), Bone("hand_r"), -eng::kForward};
    const glm::quat& chestTurn = At(chest).rotation;
    // With planted feet the weapon's direction ignores the chest's rotation, though its position
    // below still moves with the chest.
    const glm::quat steady = pose.feetFollow ? chestTurn : eng::kIdentity;
    const Transform weapon{CarriedBy(chest, pose.weapon), steady * euler(pose.weaponTurn)};
    glm::vec3 left = CarriedBy(chest, pose.handL.end), right = CarriedBy(chest, pose.handR.end);
    if (pose.armed) {
        right = weapon.position;
        left = eng::lerp(weapon.position + weapon.rotation * kForegrip, left, pose.leftHandFree);
    }
    // Shoulders go first, because Reach starts the upper arm from wherever its shoulder now is.
    MoveShoulder(Bone("shoulder_r"), armR, right);
    MoveShoulder(Bone("shoulder_l"), armL, left);
    Reach(armR, right, chestTurn * pose.handR.pole);
    Reach(armL, left, chestTurn * pose.handL.pole);
    // Reach may stop short of a distant target, so an armed hero's weapon uses its own position
    // and not the hand's.
    At(weaponR) = {pose.armed ? weapon.position : At(handR).position, weapon.rotation};
    for (int bone = Bone("spare_34"); bone <= Bone("spare_62"); ++bone) Follow(bone);
}

void Solver::Follow(int bone, const glm::quat& turn) {
    const int parent = Rest(bone).parent;
    if (parent < 0)
        At(bone) = {Rest(bone).position, turn};
    else
        At(bone) = {CarriedBy(parent, Rest(bone).position), At(parent).rotation * turn};
}

void Solver::Reach(const Limb& limb, const glm::vec3& target, const glm::vec3& pole) {
    Follow(limb.upper);
    const glm::vec3 from = At(limb.upper).position,
                    restUpper = Rest(limb.lower).position - Rest(limb.upper).position,
                    restLower = Rest(limb.end).position - Rest(limb.lower).position;
    const float a = glm::length(restUpper), b = glm::length(restLower);
    const glm::vec3 delta = target - from;
    // The arm's bones are 0.15 and 0.18 long, so its reach is limited to between 0.035 and about
    // 0.329. Outside the two lengths' difference and sum, the triangle solved below would not
    // exist.
    const float distance = std::clamp(glm::length(delta), std::fabs(a - b) + 0.005f, (a + b) * 0.998f);
    // target must not coincide with the upper joint, and pole must not be parallel to the
    // direction, as normalising would then divide by zero.
    const glm::vec3 direction = glm::normalize(delta);
    const glm::vec3 side = glm::normalize(pole - direction * glm::dot(pole, direction));
    // Law of cosines: how far along the line the middle joint lies. With the arm's bones and a
    // distance of 0.24 it is 0.0477 / 0.48 = 0.099, and the joint sits 0.112 off the line.
    const float along = (a * a + distance * distance - b * b) / (2 * distance);
    const glm::vec3 middle =
        from + direction * along + side * std::sqrt(std::max(a * a - along * along, 0.0f));
    const glm::vec3 end = from + direction * distance;

    // The hinge stays with the joint, so that the skin doesn't twist around the bone.
    const glm::vec3 hinge = glm::normalize(glm::cross(side, direction));
    const auto turned = [&](const glm::vec3& rest, const glm::vec3& now) {
        const glm::vec3 restDirection = glm::normalize(rest);
        const glm::vec3 restHinge = glm::normalize(glm::cross(limb.restPole, restDirection));
        // Undoes the rest frame, then applies the new one. A limb that is in its rest position and
        // bends the rest way thus gets no rotation.
        return Frame(glm::normalize(now), hinge) * glm::inverse(Frame(restDirection, restHinge));
    };
    At(limb.upper).rotation = turned(restUpper, middle - from);
    At(limb.lower) = {middle, turned(restLower, end - middle)};
    for (int bone = limb.lower + 1; bone <= limb.end; ++bone) Follow(bone);
}

/// Turns the shoulder forward with an arm that reaches across the chest. The skin would fold if the arm made
/// the whole turn alone.
void Solver::MoveShoulder(int shoulder, const Limb& arm, const glm::vec3& target) {
    constexpr float kFreeDegrees = 45, kShare = 0.6f, kFullyAhead = 0.4f;
    const int chest = Rest(shoulder).parent;
    const glm::vec3 reach = glm::normalize(glm::inverse(At(chest).rotation) *
                                           (target - CarriedBy(chest, Rest(arm.upper).position)));
    const float side = Rest(arm.upper).position.x < 0 ? -1.0f : 1.0f;
    const float angle = glm::degrees(std::atan2(reach.z, side * reach.x)); // 90 is straight ahead
    // None for an arm that hangs or reaches back.
    const float ahead = eng::clamp01(reach.z / kFullyAhead);
    // An arm at 105 degrees is 60 past the free range, so the shoulder turns by 36. A negative
    // turn about y brings +x towards +z, hence the opposite signs for the two sides.
    Follow(shoulder, euler(0, -side * std::max(angle - kFreeDegrees, 0.0f) * kShare * ahead, 0));
}

void Solver::PlantFoot(const Limb& leg, int toe, const LimbPose& foot, float toesDown, float yaw,
                       bool follows) {
    const int torso = Bone("torso");
    // A planted foot keeps its target in root space, so lowering or turning the body bends the leg
    // instead of dragging the foot along.
    const glm::quat ground = follows ? At(torso).rotation : eng::kIdentity;
    const glm::vec3 target = follows ? CarriedBy(torso, foot.end) : foot.end;
    Reach(leg, target, ground * foot.pole);
    // Replaces the ankle rotation that Reach took over from the shin; the toe must follow after
    // this.
    At(leg.end).rotation = ground * euler(toesDown, yaw, 0);
    Follow(toe);
}

Pose Solver::Local(int bone) const {
    const auto& rest = kHeroSkeleton[static_cast<std::size_t>(bone)];
    const Transform& transform = _world[static_cast<std::size_t>(bone)];
    if (rest.parent < 0) return {transform.position, transform.rotation};
    const Transform& parent = _world[static_cast<std::size_t>(rest.parent)];
    const glm::quat back = glm::inverse(parent.rotation);
    return {back * (transform.position - parent.position), glm::normalize(back * transform.rotation)};
}

} // namespace

eng::Bytes HeroClip(int frames, const std::function<HeroPose(float)>& pose) {
    std::vector<Track> tracks;
    std::vector<int> bones;
    for (int bone = 0; bone < kHeroBones; ++bone) {
        const std::string name = kHeroSkeleton[static_cast<std::size_t>(bone)].name;
        // Without a second weapon the left socket follows its hand automatically.
        if (name.starts_with("spare") || name == "handweapon_l") continue;
        bones.push_back(bone);
        tracks.push_back({name, {}});
    }
    for (int frame = 0; frame < frames; ++frame) {
        // frames must be at least 2, as a single frame would divide 0 by 0. Of 31 frames, number
        // 15 gets 0.5.
        const Solver solved(pose(static_cast<float>(frame) / static_cast<float>(frames - 1)));
        for (std::size_t i = 0; i < bones.size(); ++i) tracks[i].frames.push_back(solved.Local(bones[i]));
    }
    return ClipFile(tracks);
}

} // namespace sample
