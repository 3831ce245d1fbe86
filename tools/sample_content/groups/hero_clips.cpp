/*
 * Builds the hero's animation clips from code: pose functions map a time from 0 to 1 to a
 * HeroPose, and HeroClip turns each into frames for the package. Weapon clips are written once,
 * for a rifle. A hold function then adapts the finished pose to bow, pistol, blade, grenade or
 * claws, so holds depend on what the clips leave in `weapon`, `handL` and `leftHandFree`.
 * MakeHeroClips crosses the families with the weapon clips their part bits allow, then adds the
 * single clips, whose order matters because two of them take names the first pass has already
 * written.
 */
#include "engine/space.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/pose_curves.h"
#include "tools/sample_content/package.h"

#include <cmath>
#include <string>

/// Hero clips for standing, running, jumping, shooting and celebrating. Every clip is a function of
/// normalized time, 0 to 1.
namespace sample {

// The stance that most armed clips start from and return to. It leaves `weapon` at its default,
// and WithClaws relies on that to measure how far a clip has moved the weapon. A change here
// shifts Idle, the jumps, Land, Shoot, Reload, Change, Roll and Die together.
HeroPose Ready() {
    HeroPose pose;
    pose.height = -0.022f;
    pose.spineTurn = {6, 8, 0};
    pose.headTurn = {-4, -8, 0};
    pose.footL.end = {-0.085f, 0.05f, 0.05f};
    pose.footR.end = {0.095f, 0.05f, -0.045f};
    pose.yawL = -8;
    pose.yawR = 24;
    return pose;
}

// The unarmed counterpart of Ready. HandsOnHips, Mourn, Salute and Beckon overwrite parts of it
// and inherit the rest, such as the foot yaw and the turn of the weapon.
HeroPose AtEase(float t) {
    HeroPose pose;
    pose.armed = false;
    pose.weaponTurn = {62, 0, 0};
    const float breath = Wave(2 * t), sway = Wave(t);
    pose.height = -0.008f + 0.004f * breath;
    // The spine rolls by the opposite amount in the next line, so the hips shift while the
    // shoulders stay level.
    pose.hipTurn = {0, 0, 2.5f * sway};
    pose.spineTurn = {-1 - 1.4f * breath, 3 * Wave(t, 0.1f), -2.5f * sway};
    pose.headTurn = {2 * breath, 12 * Wave(t, 0.05f), 5 * Wave(t, 0.2f)};
    pose.handL.end += glm::vec3(0, 0.006f * breath, 0.012f * sway);
    pose.handR.end += glm::vec3(0, 0.006f * breath, -0.012f * sway);
    pose.yawL = -14;
    pose.yawR = 14;
    return pose;
}

namespace {

// Adds small offsets to Ready instead of setting values, so the stance can be retuned without
// touching the breathing. The phases differ so that head and weapon do not move in step with the
// chest.
HeroPose Idle(float t) {
    HeroPose pose = Ready();
    const float breath = Wave(t), sway = Wave(t, 0.18f);
    pose.height += 0.004f * breath;
    pose.spineTurn += glm::vec3(-1.6f * breath, 0.8f * sway, 0.7f * sway);
    pose.headTurn += glm::vec3(1.8f * Wave(t, -0.08f), 1.5f * sway, -0.8f * sway);
    pose.weapon.y += 0.004f * Wave(t, -0.06f);
    return pose;
}

/// In menus: the weapon low, the weight on one leg.
HeroPose MenuIdle(float t) {
    HeroPose pose = Idle(t);
    pose.weapon += glm::vec3(0.01f, -0.1f, -0.01f);
    pose.weaponTurn = {22, -18, 0};
    // The 5 degrees of hip roll are taken back by the -5 in the spine below, which keeps the chest
    // upright over the tilted hips.
    pose.hipTurn = {0, 0, 5};
    pose.spineTurn += glm::vec3(-4, 0, -5 + 1.2f * Wave(t, 0.3f));
    pose.headTurn += glm::vec3(2, 6 * Wave(t, 0.1f), 4);
    pose.footL.end = {-0.09f, 0.05f, 0.02f};
    pose.footR.end = {0.07f, 0.05f, -0.02f};
    return pose;
}

/// The motion of one foot through a run cycle. `u` is 0 when it lands.
struct Stride {
    // Metres along the running direction, metres above the resting height of the foot, and degrees
    // the toes point down.
    float along, lift, toesDown;
};
// Ground phase and air phase have to meet in all three values, or the foot jumps at the seam. The
// ground phase ends at -reach, 0.012 and 22, which are the first keys of the air curves. Those end
// at reach, 0 and 0, where the next landing begins.
Stride StrideAt(float u) {
    // On the ground the foot moves back as fast as the body moves forward, 1.62 m per cycle: it must not
    // slide.
    constexpr float stance = 0.18f, reach = 1.62f * stance / 2;
    // Brings every phase into 0 to 1, negative ones too: Run passes -0.14 for the left foot at t =
    // 0, which becomes 0.86, late in the air phase.
    u -= std::floor(u);
    // With a reach of 0.1458 the foot goes from 0.1458 in front to 0.1458 behind during the
    // stance. The toes begin to tip halfway through it and the foot begins to lift at 60 percent.
    // Before that the arguments are negative, so smoothstep has to stay at 0 there.
    if (u < stance)
        return {reach - 1.62f * u, 0.012f * eng::smoothstep((u / stance - 0.6f) / 0.4f),
                22 * eng::smoothstep((u / stance - 0.5f) * 2)};
    // Progress through the air, 0 at lift-off and 1 at landing. The foot first trails 0.035
    // further back, then overshoots the landing point by 0.03 and comes back to it.
    const float w = (u - stance) / (1 - stance);
    return {Numbers(w, {{0, -reach}, {0.12f, -reach - 0.035f}, {0.85f, reach + 0.03f}, {1, reach}}),
            Numbers(w, {{0, 0.012f}, {0.35f, 0.125f}, {0.75f, 0.05f}, {1, 0}}),
            Numbers(w, {{0, 22}, {0.3f, 62}, {0.8f, -14}, {1, 0}})};
}

/// `heading` in degrees, 0 ahead, positive to the right. The upper body keeps facing forward.
HeroPose Run(float t, float heading) {
    // Starts from a plain pose and not from Ready, because feet, hips and spine are all set from
    // the heading.
    HeroPose pose;
    const glm::vec3 direction = eng::forwardOfYaw(heading);
    const bool backward = std::fabs(heading) > 100;
    // The hips turn toward the heading, or toward its opposite when running backward, so the legs
    // never have to run sideways to the full angle. A heading of 135 is 45 degrees away from 180
    // and is cut to 42; 180 itself gives 0.
    const float hips = eng::clampLow(eng::deltaAngle(backward ? 180.0f : 0.0f, heading), -42.0f, 42.0f);
    const float swing = Wave(t, -0.14f + 0.25f);

    // Peaks twice per cycle, at t = 0.23 and 0.73. These are the middles of the two ground phases,
    // 0.14 to 0.32 and 0.64 to 0.82, so the body is lowest, at -0.056, when a foot carries it.
    // Shift this together with the foot phases below.
    const float bob = std::cos(2 * eng::kTwoPi * (t - 0.23f));
    pose.height = -0.042f - 0.014f * bob;
    // The body leans into the direction of travel: 9 degrees forward at heading 0, 9 back at 180,
    // 7 to the side at 90. The head takes back the whole pitch and 3 of the 7 degrees of roll, so
    // the eyes stay on the target.
    pose.bodyTurn = {9 * direction.z, 0, -7 * direction.x};
    pose.hipTurn = {0, hips + 7 * swing * (backward ? -1.0f : 1.0f), 0};
    pose.spineTurn = {4 + 1.5f * bob, -6 * swing, 2 * swing};
    pose.headTurn = {-9 * direction.z, 5 * swing, 3 * direction.x};

    // Places one foot, with `side` -1 for left and 1 for right. The stride runs along the heading
    // while the knee points where the hips face, which is why both `direction` and `hips` are
    // needed.
    const auto foot = [&](float u, float side, LimbPose& limb, float& toes) {
        const Stride stride = StrideAt(u);
        limb.end = direction * stride.along + glm::vec3(side * 0.055f, 0.05f + stride.lift, 0);
        limb.pole = eng::forwardOfYaw(hips) + glm::vec3(side * 0.15f, 0, 0);
        // Sideways and backward the toes stay nearer to the ground.
        toes = stride.toesDown * (backward ? 0.35f : 1 - 0.45f * std::fabs(direction.x));
    };
    // Half a cycle apart. Each foot is down for only 0.18 of the cycle, so between the steps both
    // are in the air. Moving one phase alone makes the run limp.
    foot(t - 0.14f, -1, pose.footL, pose.toesL);
    foot(t - 0.64f, 1, pose.footR, pose.toesR);
    pose.yawL = pose.yawR = hips * 0.8f;
    pose.weapon += glm::vec3(0.012f * swing, 0.01f * std::cos(2 * eng::kTwoPi * (t - 0.3f)), 0);
    pose.weaponTurn = {3 * bob, 3 * swing, 0};
    return pose;
}

// From a crouch through the push-off, with toes down at 0.3, to legs drawn up. The last keys are
// also the pose InAir floats in, so changing them changes both clips.
HeroPose JumpUp(float t) {
    HeroPose pose = Ready();
    pose.feetFollow = true;
    pose.height = Numbers(t, {{0, -0.07f}, {0.35f, 0.02f}, {1, 0.01f}});
    pose.spineTurn.x = Numbers(t, {{0, 16}, {0.4f, -6}, {1, 4}});
    pose.footL.end = Positions(
        t, {{0, {-0.09f, 0.11f, 0.04f}}, {0.3f, {-0.08f, 0.03f, -0.02f}}, {1, {-0.09f, 0.17f, 0.09f}}});
    pose.footR.end = Positions(
        t, {{0, {0.09f, 0.11f, -0.03f}}, {0.3f, {0.08f, 0.03f, -0.05f}}, {1, {0.09f, 0.1f, -0.08f}}});
    pose.toesL = Numbers(t, {{0, 0}, {0.3f, 45}, {1, 15}});
    pose.toesR = Numbers(t, {{0, 0}, {0.3f, 45}, {1, 50}});
    return pose;
}

// Holds the end of JumpUp and lets feet, spine and weapon drift around it for as long as the hero
// is in the air.
HeroPose InAir(float t) {
    HeroPose pose = JumpUp(1);
    pose.footL.end += glm::vec3(-0.015f, -0.02f + 0.015f * Wave(t), 0.02f * Wave(t, 0.2f));
    pose.footR.end += glm::vec3(0.02f, 0.015f * Wave(t, 0.5f), -0.015f * Wave(t, 0.3f));
    pose.spineTurn += glm::vec3(3 + 2 * Wave(t, 0.1f), 0, 2 * Wave(t));
    pose.weapon.y += 0.02f + 0.008f * Wave(t, 0.4f);
    return pose;
}

// Begins already a third bent, since the legs give way on contact, is deepest at 0.3 and ends
// exactly in Ready. At the deepest point the height is -0.022 - 0.1 = -0.122 and the spine bends 6
// + 16 = 22 degrees, while the head lifts by 9 to keep looking ahead.
HeroPose Land(float t) {
    HeroPose pose = Ready();
    const float crouch = Numbers(t, {{0, 0.35f}, {0.3f, 1}, {1, 0}});
    pose.height -= 0.1f * crouch;
    pose.spineTurn.x += 16 * crouch;
    pose.headTurn.x -= 9 * crouch;
    pose.footL.end.x -= 0.02f * crouch;
    pose.footR.end.x += 0.02f * crouch;
    return pose;
}

// The kick is 0 at both ends, so the clip starts and ends in Ready and shots can follow one
// another without a jump.
HeroPose Shoot(float t) {
    HeroPose pose = Ready();
    const float kick = Numbers(t, {{0, 0}, {0.18f, 1}, {1, 0}});
    pose.weapon += glm::vec3(0, 0.008f, -0.03f) * kick;
    pose.weaponTurn.x = -5 * kick;
    pose.spineTurn.x -= 4 * kick;
    pose.headTurn.x += 2 * kick;
    return pose;
}

/// The weapon tips up, the left hand fetches a magazine from the hip and slams it in.
HeroPose Reload(float t) {
    HeroPose pose = Ready();
    // The weapon stays tipped from 0.15 to 0.8. The trip of the left hand has to fit into that
    // time.
    const float tipped = Numbers(t, {{0, 0}, {0.15f, 1}, {0.8f, 1}, {1, 0}});
    // The jolt as the magazine goes in. It peaks at 0.74, the moment `leftHandFree` below returns
    // to 0 and the hand is back at the weapon. Move both keys together.
    const float strike = Numbers(t, {{0.68f, 0}, {0.74f, 1}, {0.84f, 0}});
    pose.weapon += glm::vec3(-0.01f, 0.03f, -0.03f) * tipped + glm::vec3(0, 0.02f, 0) * strike;
    pose.weaponTurn = glm::vec3(-26, -14, 24) * tipped;
    pose.headTurn += glm::vec3(14, -6, 0) * tipped;
    // A weight: 0 keeps the left hand on the weapon, 1 puts it at `handL.end`. WithBow and
    // WithPistol read it to blend in their own grip.
    pose.leftHandFree = Numbers(t, {{0.1f, 0}, {0.24f, 1}, {0.56f, 1}, {0.7f, 0.35f}, {0.74f, 0}});
    pose.handL.end = Positions(
        t, {{0.2f, {-0.1f, 0.5f, 0.15f}}, {0.4f, {-0.17f, 0.38f, 0.02f}}, {0.6f, {-0.06f, 0.48f, 0.16f}}});
    return pose;
}

/// The new weapon comes up from the hip. It may fire after 0.14 s, and the flash must not hit the floor.
HeroPose Change(float t) {
    HeroPose pose = Ready();
    // Most of the way is done early: at 0.26 only 0.12 is left, so the weapon points about 7
    // degrees down instead of 62 and hangs 0.018 too low instead of 0.15.
    const float down = Numbers(t, {{0, 1}, {0.26f, 0.12f}, {0.5f, 0.04f}, {1, 0}});
    pose.weapon += glm::vec3(0.06f, -0.15f, -0.08f) * down;
    pose.weaponTurn = glm::vec3(62, 20, 0) * down;
    pose.leftHandFree = Numbers(t, {{0, 1}, {0.2f, 0.8f}, {0.6f, 0}});
    pose.handL.end = {-0.18f, 0.5f, 0.08f};
    pose.spineTurn += glm::vec3(5, 10, 0) * down;
    return pose;
}

/// One full turn about `axis`, curled up into a ball that stays on the ground.
HeroPose Roll(float t, const glm::vec3& axis) {
    HeroPose pose = Ready();
    // Neither end is fully stretched: the roll starts at 0.35 and ends at 0.1, which leaves a
    // spine bend of about 8 degrees.
    const float curl = Numbers(t, {{0, 0.35f}, {0.25f, 1}, {0.72f, 1}, {1, 0.1f}});
    pose.feetFollow = true;
    // 360 and 0 degrees are the same orientation. The last pose takes plain 0, so no full turn
    // remains in its angles.
    pose.bodyTurn = axis * (t < 1 ? 360.0f * eng::smoothstep(0.06f + t * 0.94f) : 0.0f);
    // The middle of the curled body, relative to the point it turns about. It swings round with
    // the turn, so the height has to make up for it.
    const glm::vec3 middle = eng::euler(pose.bodyTurn) * glm::vec3(0, 0.24f, 0.17f);
    // At full curl, 0.36 + height + middle.y comes to 0.35 at every angle, so the ball rolls
    // level. Upright, middle.y is 0.24 and the height -0.25; upside down they are -0.24 and 0.23.
    // A smaller curl blends back to the height of Ready.
    pose.height = eng::lerp(pose.height, 0.35f - middle.y - 0.36f, curl);
    pose.spineTurn = {84 * curl, 0, 0};
    pose.headTurn = {48 * curl, 0, 0};
    pose.hipTurn = {-30 * curl, 0, 0};
    pose.footL.end = glm::mix(pose.footL.end, glm::vec3(-0.08f, 0.22f, 0.14f), curl);
    pose.footR.end = glm::mix(pose.footR.end, glm::vec3(0.08f, 0.2f, 0.12f), curl);
    pose.toesL = pose.toesR = 25 * curl;
    pose.weapon += glm::vec3(0, -0.05f, -0.02f) * curl;
    return pose;
}

/// Like a swimmer: the body leans into the wind, arms and legs trail.
HeroPose Fly(float t, float lean) {
    HeroPose pose;
    pose.armed = false;
    pose.feetFollow = true;
    pose.height = 0.012f * Wave(t);
    pose.bodyTurn = {lean + 2 * Wave(t, 0.2f), 0, 2 * Wave(t)};
    // The head takes back three quarters of the lean, so the hero looks ahead: at a lean of 58 it
    // lifts by 43.5 degrees.
    pose.headTurn = {-lean * 0.75f, 0, 0};
    pose.footL.end = {-0.07f, 0.06f + 0.02f * Wave(t), -0.04f + 0.03f * Wave(t, 0.1f)};
    pose.footR.end = {0.07f, 0.07f - 0.02f * Wave(t), -0.06f - 0.03f * Wave(t, 0.1f)};
    pose.toesL = pose.toesR = 55;
    pose.handL = {{-0.3f, 0.56f + 0.015f * Wave(t, 0.3f), -0.12f}, {-0.3f, 0.4f, -1}};
    pose.handR = {{0.3f, 0.56f + 0.015f * Wave(t, 0.35f), -0.12f}, {0.3f, 0.4f, -1}};
    return pose;
}

/// On a board that hangs from the chest: the knees are bent, and the feet stay with the body.
HeroPose Stand(float t, float sway) {
    // Shared by Surf and Steer, which add only the arms. The head rolls against the spine by the
    // same `sway`, in degrees, and so stays level.
    HeroPose pose;
    pose.armed = false;
    pose.feetFollow = true;
    pose.height = 0.012f * Wave(t);
    pose.spineTurn = {6, 0, sway * Wave(t, 0.1f)};
    pose.headTurn = {-4, 0, -sway * Wave(t, 0.1f)};
    pose.footL.end = {-0.045f, 0.11f, 0.13f};
    pose.footR.end = {0.045f, 0.11f, -0.09f};
    pose.yawL = -20;
    pose.yawR = 45;
    return pose;
}

/// The arms keep the balance.
HeroPose Surf(float t) {
    HeroPose pose = Stand(t, 5);
    // The hands rise and fall in opposition, one by as much as the other sinks.
    pose.handL = {{-0.36f, 0.66f + 0.03f * Wave(t, 0.2f), 0.1f}, {-0.3f, -1, -0.3f}};
    pose.handR = {{0.36f, 0.66f - 0.03f * Wave(t, 0.2f), -0.06f}, {0.3f, -1, -0.3f}};
    return pose;
}

/// Like a captain, hands on the hips.
HeroPose Steer(float t) {
    HeroPose pose = Stand(t, 2);
    pose.handL = {{-0.13f, 0.42f, 0.07f}, {-1, 0, -0.25f}};
    pose.handR = {{0.13f, 0.42f, 0.07f}, {1, 0, -0.25f}};
    return pose;
}

HeroPose HandsOnHips(float t) {
    // Both hands are replaced as a whole, so they rest on the hips and no longer move with the
    // breath as in AtEase.
    HeroPose pose = AtEase(t);
    pose.handL = {{-0.13f, 0.42f, 0.07f}, {-1, 0, -0.25f}};
    pose.handR = {{0.13f, 0.42f, 0.07f}, {1, 0, -0.25f}};
    pose.spineTurn.x -= 4;
    pose.footL.end.x = -0.11f;
    pose.footR.end.x = 0.11f;
    pose.height -= 0.006f;
    return pose;
}

/// How a hero goes down: the turn of the body as it lies, and for blasts the way there.
struct Fall {
    // Degrees at rest. The sign of x decides the side: negative lies on the back, positive on the
    // face.
    glm::vec3 lying;
    float somersaults = 0, leap = 0;
};
/// Knees give way, then flat on the ground with a small bounce.
HeroPose Die(float t, const Fall& fall) {
    HeroPose pose = Ready();
    pose.armed = false;
    pose.feetFollow = true;
    // Reaches the ground at 0.5, springs back to 0.93 and settles at 0.7. For the rest of the clip
    // the body lies still, which needs the last key to hold.
    const float fallen = Numbers(t, {{0, 0}, {0.12f, 0.04f}, {0.5f, 1}, {0.6f, 0.93f}, {0.7f, 1}});
    const float buckle = Numbers(t, {{0, 0}, {0.18f, 1}, {0.55f, 0.3f}, {1, 0.15f}});
    // The flight takes the first half of the clip and ends when `fallen` first reaches 1. `onBack`
    // is 1 or -1 and mirrors the bend of spine and head and the turn of the weapon.
    const float flight = eng::clamp01(t * 2), onBack = fall.lying.x > 0 ? -1.0f : 1.0f;
    pose.weaponTurn = glm::vec3(-84 * onBack, 0, 90) * fallen;
    // Somersaults have to be whole numbers. One of them ends at -86 - 360 = -446 degrees, which
    // lies just like -86; half of one would leave the hero on the wrong side.
    pose.bodyTurn = fall.lying * fallen - glm::vec3(360 * fall.somersaults * eng::smoothstep(flight), 0, 0);
    // The knees lower the body only until it has fallen, when the second term takes over. The sine
    // is 0 at both ends of the flight, so a leap adds no height at the start or once the hero
    // lies; a leap of 0.6 peaks at t = 0.25.
    pose.height = -0.07f * buckle * (1 - fallen) - 0.235f * fallen + fall.leap * std::sin(eng::kPi * flight);
    pose.spineTurn = {18 * buckle + 5 * fallen * onBack, 0, 0};
    pose.headTurn = {20 * buckle * onBack + 14 * fallen * onBack, 22 * fallen, 0};
    pose.footL.end = glm::mix(glm::vec3(-0.09f, 0.05f, 0.03f), glm::vec3(-0.13f, 0.07f, 0.05f), fallen) +
                     glm::vec3(0, 0.07f, 0) * buckle;
    pose.footR.end = glm::mix(glm::vec3(0.09f, 0.05f, 0), glm::vec3(0.12f, 0.12f, 0.1f), fallen) +
                     glm::vec3(0, 0.07f, 0) * buckle;
    pose.handL.end = Positions(
        t, {{0, {-0.12f, 0.58f, 0.16f}}, {0.3f, {-0.3f, 0.8f, 0.12f}}, {0.6f, {-0.37f, 0.76f, -0.03f}}});
    pose.handR.end = Positions(
        t, {{0, {0.12f, 0.58f, 0.16f}}, {0.3f, {0.3f, 0.85f, 0.12f}}, {0.6f, {0.36f, 0.62f, -0.03f}}});
    return pose;
}
// The deaths differ only in their Fall. Where the last two numbers are missing, there is no
// somersault and no leap.
HeroPose DieOnBack(float t) { return Die(t, {{-86, 6, 0}}); }
HeroPose DieOnFace(float t) { return Die(t, {{84, -8, 0}}); }
HeroPose DieTurning(float t) { return Die(t, {{-86, 170, 0}}); }
HeroPose DieThrownBack(float t) { return Die(t, {{-86, -10, 0}, 0, 0.22f}); }
HeroPose DieInBlast(float t) { return Die(t, {{-86, 24, 0}, 1, 0.6f}); }

/// Small hops on the right leg, one fist in the air and the other on the hip. Card portraits show it too.
HeroPose Cheer(float t) {
    HeroPose pose;
    pose.armed = false;
    pose.weaponTurn = {-78, 12, 0};
    // The two halves of one wave: at most one of them is above 0, so the hero is either in the air
    // or bending the knee.
    const float hop = std::max(Wave(2 * t), 0.0f), dip = std::max(-Wave(2 * t), 0.0f);
    pose.height = 0.07f * hop - 0.04f * dip;
    pose.feetFollow = true;
    pose.footL = {{-0.17f, 0.15f + 0.03f * hop, -0.08f}, {-0.1f, 0, 1}};
    // The foot follows the body, so a dip has to raise it by what the body sinks: -0.04 + 0.09 is
    // the resting 0.05 again. In a hop the body rises 0.07 and the foot 0.02 less, which stretches
    // the leg.
    pose.footR.end = {0.05f, 0.05f - 0.02f * hop + 0.04f * dip, 0};
    pose.toesL = 40;
    pose.toesR = 35 * hop;
    pose.spineTurn = {3, 6 + 5 * Wave(t), -5};
    pose.headTurn = {4 + 4 * dip, 0, 15 + 3 * Wave(t, 0.25f)};
    pose.handL = {{-0.15f, 0.47f, 0.06f}, {-1, 0, -0.25f}};
    pose.handR = {{0.37f, 0.9f + 0.03f * hop, 0.06f}, {1, -0.6f, 0}};
    return pose;
}

HeroPose Mourn(float t) {
    // Keeps the hips and feet of AtEase but sets the height, spine, head and hands anew.
    HeroPose pose = AtEase(t);
    pose.spineTurn = {17 + 1.5f * Wave(2 * t), 0, 1.5f * Wave(t)};
    pose.headTurn = {30, 9 * Wave(2 * t, 0.1f), 0};
    pose.height = -0.02f;
    pose.handL.end = {-0.15f, 0.43f, 0.1f};
    pose.handR.end = {0.15f, 0.43f, 0.1f};
    return pose;
}

HeroPose Salute(float t) {
    // Time stands still at 0, so only `up` moves the hero and the gesture is not mixed with
    // breathing.
    HeroPose pose = AtEase(0);
    const float up = Numbers(t, {{0.05f, 0}, {0.28f, 1}, {0.78f, 1}, {1, 0}});
    pose.handR.end = glm::mix(pose.handR.end, glm::vec3(0.17f, 1.0f, 0.13f), up);
    pose.handR.pole = glm::mix(pose.handR.pole, glm::vec3(1, -0.3f, 0), up);
    pose.spineTurn.x -= 6 * up;
    pose.headTurn = glm::vec3(-3, 0, -4) * up;
    pose.footL.end.x += 0.02f * up;
    pose.footR.end.x -= 0.02f * up;
    return pose;
}

/// "Come here!", twice.
HeroPose Beckon(float t) {
    HeroPose pose = AtEase(0);
    const float up = Numbers(t, {{0, 0}, {0.2f, 1}, {0.82f, 1}, {1, 0}});
    // Two full waves between 0.2 and 0.82, exactly while the arm is up. The hand is pulled in most
    // at 0.355 and 0.665 and is out again at 0.2, 0.51 and 0.82. Outside that time the clamp keeps
    // the pull at 0. If the keys of `up` move, 0.2 and 0.62 have to follow.
    const float pull = up * (0.5f - 0.5f * std::cos(eng::kTwoPi * 2 * eng::clamp01((t - 0.2f) / 0.62f)));
    pose.handR.end = glm::mix(pose.handR.end, glm::vec3(0.16f, 0.78f, 0.25f), up) +
                     glm::vec3(-0.04f, 0.07f, -0.13f) * pull;
    pose.handR.pole = glm::mix(pose.handR.pole, glm::vec3(0.8f, -1, 0), up);
    pose.spineTurn += glm::vec3(6, -10, 0) * up - glm::vec3(8, 0, 0) * pull;
    pose.headTurn = glm::vec3(-6, 6, 8) * up;
    return pose;
}

/// A rifle pose for an archer: the bow at arm's length and clear of the head, the other hand at its string.
HeroPose WithBow(HeroPose pose) {
    pose.weapon += glm::vec3(0.04f, 0.06f, 0.18f);
    pose.weaponTurn.z -= 12;
    pose.handL.pole = {-0.4f, -0.5f, 1};
    // Needs the weapon already shifted, and the weight before the next line overwrites it. At 0
    // the hand is at the string, at 1 where the clip wants it, as in the middle of Reload. After
    // that the target is final, so the weight becomes 1.
    pose.handL.end = glm::mix(pose.weapon - glm::vec3(0.07f, 0, 0.17f), pose.handL.end, pose.leftHandFree);
    pose.leftHandFree = 1;
    return pose;
}

/// A small gun would disappear behind the shoulder where a rifle is held.
HeroPose WithPistol(HeroPose pose) {
    const glm::vec3 guard(-0.13f, 0.57f, 0.17f);
    pose.weapon += glm::vec3(0.07f, 0.05f, 0.06f);
    // The free hand waits at a fixed guard position and does not follow the weapon. As with the
    // bow, the old weight has to be used before it is set to 1.
    pose.handL = {glm::mix(guard, pose.handL.end, pose.leftHandFree), {-0.7f, -0.8f, -0.4f}};
    pose.leftHandFree = 1;
    return pose;
}

// The clips are made for a rifle, so nothing changes. The table still needs a function to call.
HeroPose WithRifle(HeroPose pose) { return pose; }

/// Arms stretched out for the next victim, claws hanging.
HeroPose WithClaws(HeroPose pose) {
    // How far the clip has moved the weapon from its default place. With no weapon to show it,
    // this motion goes to the arms, one along with it and the other against it.
    const glm::vec3 sway = pose.weapon - HeroPose().weapon;
    pose.armed = false;
    pose.weaponTurn = {24, 0, 0};
    pose.handL = {glm::vec3(-0.15f, 0.76f, 0.27f) - sway, {-1, -0.7f, 0}};
    pose.handR = {glm::vec3(0.17f, 0.7f, 0.29f) + sway, {1, -0.7f, 0}};
    pose.spineTurn += glm::vec3(10, -6, 5);
    pose.headTurn += glm::vec3(-8, 4, 8);
    return pose;
}

/// What a family of weapons has clips for. Where it has none, the game takes the rifle's to stand, run and
/// jump, but for everything else it looks into the folders of blades and bows first.
enum Part : unsigned { kMenu = 1, kStanding = 2, kMoving = 4, kHandling = 8, kFiring = 16 };

// `set` is the folder name, `hold` runs on every pose of the family, and `parts` is a sum of Part
// bits.
struct Family {
    const char* set;
    HeroPose (*hold)(HeroPose);
    unsigned parts;
};
// A missing bit means that no such clips are written for the folder: pistols get no menu clip, and
// a shield only landing, weapon change and rolls.
constexpr Family kFamilies[] = {
    {"smg_01", WithRifle, kMenu | kStanding | kMoving | kHandling | kFiring},
    {"bow_01", WithBow, kMenu | kStanding | kMoving | kHandling | kFiring},
    {"pistol_01", WithPistol, kStanding | kMoving | kHandling | kFiring},
    {"knives_01", WithBlade, kMoving | kHandling},
    {"grenade_01", WithGrenade, kMoving | kHandling},
    // Their weapons are invisible during actions from these folders, so mutants strike with a blade's clips.
    {"knives_sh01", WithClaws, kStanding | kMoving},
    {"knives_sh03", WithClaws, kStanding | kMoving},
    {"knives_sh04", WithClaws, kStanding | kMoving},
    {"knives_sh05", WithClaws, kStanding | kMoving},
    {"shield_01", WithRifle, kHandling},
    {"shotgun_01", WithRifle, kHandling | kFiring},
    {"machinegun_01", WithRifle, kHandling | kFiring},
    {"sniperrifle_01", WithRifle, kHandling | kFiring},
    {"rpg_01", WithRifle, kHandling | kFiring},
    {"grenadelauncher_01", WithRifle, kHandling | kFiring},
    {"sprayer_01", WithRifle, kHandling | kFiring},
    {"crossbow_03", WithRifle, kHandling | kFiring},
};

// `pose` is a plain function pointer, so it can carry no extra arguments.
struct WeaponClip {
    Part part;
    const char* name;
    int frames;
    HeroPose (*pose)(float);
};
// Turn the axis or heading into a template argument, which gives each direction a function of its
// own that fits into the table.
template <int x, int z> HeroPose RollAbout(float t) { return Roll(t, {x, 0, z}); }
template <int heading> HeroPose RunTo(float t) { return Run(t, heading); }
constexpr WeaponClip kWeaponClips[] = {
    {kMenu, "stdidlemenu", 61, MenuIdle},
    {kStanding, "stdidle", 61, Idle},
    {kMoving, "stdjumpup", 13, JumpUp},
    {kMoving, "stdjump", 21, InAir},
    {kMoving, "stdrunforward", 17, RunTo<0>},
    {kMoving, "stdrunforwardright", 17, RunTo<45>},
    {kMoving, "stdrunright", 17, RunTo<90>},
    {kMoving, "stdrunbackright", 17, RunTo<135>},
    {kMoving, "stdrunback", 17, RunTo<180>},
    {kMoving, "stdrunbackleft", 17, RunTo<-135>},
    {kMoving, "stdrunleft", 17, RunTo<-90>},
    {kMoving, "stdrunforwardleft", 17, RunTo<-45>},
    {kHandling, "stdjumpdown", 11, Land},
    {kHandling, "stdchange", 16, Change},
    {kHandling, "stdrollforward", 17, RollAbout<1, 0>},
    {kHandling, "stdrollfront", 17, RollAbout<1, 0>},
    {kHandling, "stdrollback", 17, RollAbout<-1, 0>},
    {kHandling, "stdrollleft", 17, RollAbout<0, 1>},
    {kHandling, "stdrollright", 17, RollAbout<0, -1>},
    {kFiring, "stdshoot", 7, Shoot},
    {kFiring, "stdreload", 46, Reload},
};

/// The left hand pushes the magazine into the grip.
HeroPose ReloadPistol(float t) {
    // WithPistol alone would bring the hand back to its guard. This runs after it because the grip
    // is measured from the shifted weapon, and because the weight is 1 by then, so `handL.end`
    // decides. The hand stays at the grip from 0.72 to 0.84, around the strike at 0.74.
    HeroPose pose = WithPistol(Reload(t));
    const float atGrip = Numbers(t, {{0.56f, 0}, {0.72f, 1}, {0.84f, 1}, {0.96f, 0}});
    pose.handL.end = glm::mix(pose.handL.end, pose.weapon + glm::vec3(-0.04f, -0.06f, 0.02f), atGrip);
    return pose;
}

// These poses are used as they are, without a hold. The pistol's stdreload and the grenade's
// stdchange also come out of the families; the other names are new.
constexpr ClipRow kClips[] = {
    {"thirdperson/male/pistol_01/stdreload", 46, ReloadPistol},
    {"thirdperson/male/grenade_01/stdchange", 16, DrawGrenade},
    {"thirdperson/male/grenade_01/stdreload", 31, DrawGrenade},
    {"thirdperson/male/fly/fly", 31, [](float t) { return Fly(t, 58); }},
    {"thirdperson/male/fly/jumpfly", 31, [](float t) { return Fly(t, 28); }},
    {"thirdperson/male/fly/fly04", 61, Surf},
    {"thirdperson/male/fly/fly05", 61, Steer},
    {"avatar/idlea", 91, AtEase},
    {"avatar/idleb", 91, HandsOnHips},
    {"lx_chibi/death_standard", 31, DieOnBack},
    {"lx_chibi/dead_by_smg", 31, DieOnBack},
    {"lx_chibi/dead_by_knife", 31, DieOnFace},
    {"lx_chibi/dead_by_fall", 31, DieOnFace},
    {"lx_chibi/dead_by_sniper", 31, DieTurning},
    {"lx_chibi/dead_by_shotgun", 31, DieThrownBack},
    {"lx_chibi/dead_by_shield", 31, DieThrownBack},
    {"lx_chibi/dead_by_bow_and_grenade", 31, DieInBlast},
    {"lx_chibi/death_style_1", 31, DieOnFace},
    {"lx_chibi/death_style_2", 31, DieTurning},
    {"lx_chibi/death_style_3", 31, DieOnBack},
    {"lx_chibi/death_style_4", 31, DieThrownBack},
    {"lx_chibi/death_style_5", 31, DieOnFace},
    {"lx_chibi/death_style_6", 31, DieOnBack},
    {"lx_chibi/death_style_7", 31, DieTurning},
    {"lx_chibi/gameover_victory_normal", 61, Cheer},
    {"lx_chibi/gameover_defeat_normal", 61, Mourn},
    {"gesture/gesture_salute", 46, Salute},
    {"gesture/gesture_beck", 46, Beckon},
};

} // namespace

// The hold is applied to the finished pose of the clip, not the other way round, because holds
// read where the clip has put the weapon and the left hand.
void MakeHeroClips(Package& package) {
    const std::string folder = "animation/character/";
    for (const Family& family : kFamilies) {
        for (const WeaponClip& clip : kWeaponClips) {
            if (!(family.parts & clip.part)) continue;
            package.Clip(folder + "thirdperson/male/" + family.set + "/" + clip.name,
                         HeroClip(clip.frames, [&](float t) { return family.hold(clip.pose(t)); }));
        }
    }
    // Some replace what the families share.
    for (const ClipRow& row : kClips) package.Clip(folder + row.name, HeroClip(row.frames, row.pose));
}

} // namespace sample
