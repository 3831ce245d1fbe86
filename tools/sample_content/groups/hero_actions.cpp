/*
 * Describes the hero's movements as functions that return a pose for a time t, from 0 at the start
 * of a clip to 1 at its end, and registers a clip for each row of a table. A function starts from
 * a base such as Ready or AtEase, or from another pose here, and then changes turns, height, hands
 * and feet. Motion comes from keyed curves and from Wave, so a pose depends on its arguments alone
 * and nothing carries over between frames. Order matters within a function: an assignment drops
 * what the base had put there, while += builds on it.
 */
#include "engine/space.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/pose_curves.h"
#include "tools/sample_content/package.h"

#include <algorithm>
#include <string>

/// Hero clips for blade attacks, throwing, eating and emotes: on their cards, in gestures and dances.
namespace sample {

// The weapon offsets add to whatever the given pose holds, so applying this twice would shift and
// turn the weapon twice.
HeroPose WithBlade(HeroPose pose) {
    pose.weapon += glm::vec3(0.06f, -0.06f, 0.03f);
    pose.weaponTurn += glm::vec3(-42, 14, 68);
    const glm::vec3 guard(-0.08f, 0.62f, 0.2f);
    // The mix has to read leftHandFree before the next line sets it to 1. At 0 the left hand goes
    // wholly to the guard position, at 1 it keeps its own place and at 0.5 it lies halfway.
    // Setting the value first would leave the guard unused. The elbow direction is replaced in
    // each case.
    pose.handL = {glm::mix(guard, pose.handL.end, pose.leftHandFree), {-0.7f, -0.8f, -0.4f}};
    pose.leftHandFree = 1;
    return pose;
}

// Overwrites both hands, so hand movement has to be added after this call, as HoldGrenade does, or
// it is lost.
HeroPose WithGrenade(HeroPose pose) {
    pose.armed = false;
    pose.handR = {{0.27f, 0.76f, 0.1f}, {1, -0.6f, -0.3f}};
    pose.handL = {{-0.14f, 0.6f, 0.18f}, {-0.7f, -0.8f, -0.4f}};
    return pose;
}

namespace {

/// An envelope that rises in the first part of a clip, holds, and returns to zero at its end.
float Held(float t, float up = 0.2f, float down = 0.8f) {
    // The keys stay in order only while 0 < up < down < 1. Movement multiplied by this curve
    // begins and ends at the base pose.
    return Numbers(t, {{0, 0}, {up, 1}, {down, 1}, {1, 0}});
}

// Besides being the idle clip, this pose at t = 0 is the fixed base that Cut and Lunge leave and
// return to. A change here shifts those attacks as well.
HeroPose Blade(float t) {
    HeroPose pose = WithBlade(Ready());
    pose.spineTurn = {9 - 1.4f * Wave(t), 20, 0};
    pose.headTurn = {-7, -19, 0};
    pose.height -= 0.012f - 0.004f * Wave(t);
    return pose;
}

/// One slash from a position behind the shoulder to one on the other side.
HeroPose Cut(float t, const glm::vec3& from, const glm::vec3& to, const glm::vec3& fromTurn,
             const glm::vec3& toTurn, float twist) {
    HeroPose pose = Blade(0);
    // Copied before the weapon moves, because both curves below need the untouched stance for
    // their first and last keys.
    const glm::vec3 rest = pose.weapon, restTurn = pose.weaponTurn;
    pose.weapon = Positions(t, {{0, rest}, {0.28f, from}, {0.5f, to}, {0.66f, to}, {1, rest}});
    // Bows the slash forward instead of letting it run straight. Halfway, at t = 0.39, the clamped
    // value is 0.5 and the sine 1, which adds the full 0.1 to z. The clamp keeps the bow out of
    // the rest of the clip, and max removes the tiny negative that rounding can give at the end of
    // the half circle.
    pose.weapon.z += 0.1f * std::max(std::sin(eng::kTwoPi * 0.5f * eng::clamp01((t - 0.28f) / 0.22f)), 0.0f);
    pose.weaponTurn =
        Positions(t, {{0, restTurn}, {0.28f, fromTurn}, {0.5f, toTurn}, {0.66f, toTurn}, {1, restTurn}});
    // Goes from -1 at the wind-up to 1 at the end of the slash, so one twist covers both. With
    // CutLeft's -32 the spine turns by 32 degrees at 0.28 and by -32 at 0.5. The head turns the
    // other way by 60 percent of that, 19.2 degrees, which keeps it facing closer to the front.
    const float swing = Numbers(t, {{0, 0}, {0.28f, -1}, {0.5f, 1}, {0.68f, 0.9f}, {1, 0}});
    pose.spineTurn += glm::vec3(8 * std::max(swing, 0.0f), twist * swing, 0);
    pose.headTurn.y -= 0.6f * twist * swing;
    return pose;
}
// The weapon travels from x 0.3 to -0.12, against the direction of CutRight, hence the opposite
// sign of the twist.
HeroPose CutLeft(float t) {
    return Cut(t, {0.3f, 0.7f, -0.02f}, {-0.12f, 0.5f, 0.2f}, {-20, 80, 40}, {10, -80, 60}, -32);
}
HeroPose CutRight(float t) {
    return Cut(t, {-0.1f, 0.66f, 0.14f}, {0.3f, 0.55f, 0.1f}, {-10, -80, -60}, {5, 70, -50}, 32);
}
// Mostly a drop in height, from 0.98 to 0.46, so a small twist is enough.
HeroPose CutDown(float t) {
    return Cut(t, {0.14f, 0.98f, -0.05f}, {0.06f, 0.46f, 0.24f}, {-125, 0, 0}, {42, 0, 0}, -8);
}
/// A lunging thrust.
HeroPose Lunge(float t) {
    HeroPose pose = Blade(0);
    // The dip to -0.3 draws the weapon back before the thrust, by 0.14 * 0.3 = 0.042 in z. The
    // body follows ahead, which is clamped at zero, so feet, spine and free hand wait until the
    // thrust itself.
    const float out = Numbers(t, {{0, 0}, {0.15f, -0.3f}, {0.38f, 1}, {0.7f, 1}, {1, 0}}),
                ahead = std::max(out, 0.0f);
    pose.weapon += glm::vec3(-0.06f, 0.09f, 0.14f) * out;
    // Mixing towards zero makes the final angle independent of the stance; an added offset would
    // have to be retuned whenever Blade changes.
    pose.weaponTurn = glm::mix(pose.weaponTurn, glm::vec3(0), ahead);
    pose.height -= 0.07f * ahead;
    pose.spineTurn += glm::vec3(18, -26, 0) * ahead;
    pose.headTurn += glm::vec3(-14, 22, 0) * ahead;
    pose.footL.end.z += 0.12f * ahead;
    pose.footR.end.z -= 0.12f * ahead;
    pose.handL.end = glm::mix(pose.handL.end, glm::vec3(-0.34f, 0.7f, -0.1f), ahead);
    return pose;
}

/// From behind the head in a high arc.
HeroPose Throw(float t) {
    HeroPose pose = Ready();
    pose.armed = false;
    // The curves overlap: out begins to rise at 0.35, just when back is at its peak. The spine's
    // added y turn therefore swings from 26 degrees at 0.35 to -28 at 0.55 without a pause.
    const float back = Numbers(t, {{0, 0}, {0.35f, 1}, {0.5f, 0}}),
                out = Numbers(t, {{0.35f, 0}, {0.55f, 1}, {0.75f, 0.8f}, {1, 0}});
    // The keys at 0.35 and 0.55 match the peaks of back and out, so the hand and the body must be
    // retimed together.
    pose.handR.end = Positions(t, {{0, {0.14f, 0.58f, 0.16f}},
                                   {0.35f, {0.3f, 0.98f, -0.12f}},
                                   {0.55f, {0.12f, 0.84f, 0.3f}},
                                   {1, {0.14f, 0.55f, 0.16f}}});
    pose.handR.pole = {1, 0.1f, -0.3f};
    pose.handL.end = glm::mix(glm::vec3(-0.16f, 0.56f, 0.14f), glm::vec3(-0.26f, 0.8f, 0.2f), back);
    pose.spineTurn += glm::vec3(-12 * back + 18 * out, 26 * back - 28 * out, 0);
    pose.headTurn += glm::vec3(-6 * out, -20 * back + 18 * out, 0);
    return pose;
}

/// A grenade leaves the hand at once, so there is no time to wind up.
HeroPose QuickThrow(float t) { return Throw(eng::lerp(0.35f, 1.0f, t)); }

HeroPose HoldGrenade(float t) {
    HeroPose pose = WithGrenade(Ready());
    pose.height += 0.004f * Wave(t);
    pose.spineTurn += glm::vec3(-1.4f * Wave(t), 10, 0);
    pose.headTurn.y -= 9;
    pose.handR.end.y += 0.006f * Wave(t);
    return pose;
}

/// Draws the weapon in across the chest, then pushes the stored blow out with it.
HeroPose Release(float t) {
    HeroPose pose = Ready();
    // While across is 1, the other two curves move the weapon around (0.11, 0.62, 0.12). At 0.25
    // back pulls it to (0.11, 0.57, 0.08), and at 0.4 out has pushed it to (0.11, 0.72, 0.29).
    const float across = Numbers(t, {{0, 0}, {0.22f, 1}, {0.75f, 1}, {1, 0}}),
                back = Numbers(t, {{0, 0}, {0.25f, 1}, {0.4f, 0}}),
                out = Numbers(t, {{0.25f, 0}, {0.4f, 1}, {0.75f, 1}, {1, 0}});
    pose.weapon = glm::mix(pose.weapon, glm::vec3(0.11f, 0.62f, 0.12f), across) +
                  glm::vec3(0, -0.05f, -0.04f) * back + glm::vec3(0, 0.1f, 0.17f) * out;
    // Assigned, not added, so the turn grows from zero and Ready's own weapon turn plays no part.
    pose.weaponTurn = glm::vec3(-8, -72, 0) * across;
    pose.spineTurn += glm::vec3(-14 * back + 16 * out, -8 * across, 0);
    pose.headTurn += glm::vec3(10 * back - 10 * out, 8 * across, 0);
    pose.height -= 0.03f * back;
    return pose;
}

HeroPose Catch(float t) {
    HeroPose pose = Ready();
    pose.armed = false;
    // The hands are fully out from 0.25 to 0.6, closing from 0.28 to 0.14 apart in x as they reach
    // forward.
    const float out = Held(t, 0.25f, 0.6f);
    pose.handL = {glm::mix(glm::vec3(-0.14f, 0.55f, 0.14f), glm::vec3(-0.07f, 0.76f, 0.27f), out),
                  {-1, -0.7f, 0}};
    pose.handR = {glm::mix(glm::vec3(0.14f, 0.55f, 0.14f), glm::vec3(0.07f, 0.76f, 0.27f), out),
                  {1, -0.7f, 0}};
    pose.spineTurn.x += 10 * out;
    pose.height -= 0.02f * out;
    return pose;
}

/// Both hands to the mouth, and chewing.
HeroPose Eat(float t) {
    HeroPose pose = AtEase(0);
    // Scaling bite by up keeps the head from chewing before the hands arrive. Clamping the wave
    // leaves a rest between bites instead of a nod the other way.
    const float up = Held(t, 0.18f, 0.82f), bite = up * std::max(Wave(3 * t), 0.0f);
    pose.handL = {glm::mix(pose.handL.end, glm::vec3(-0.05f, 0.86f + 0.02f * bite, 0.21f), up),
                  {-1, -0.8f, 0}};
    pose.handR = {glm::mix(pose.handR.end, glm::vec3(0.05f, 0.86f + 0.02f * bite, 0.21f), up), {1, -0.8f, 0}};
    pose.headTurn = {9 * bite + 4 * up, 0, 0};
    pose.spineTurn.x = 5 * up;
    return pose;
}

/// A battle cry, fists down and chest out.
HeroPose CryOut(float t) {
    HeroPose pose = AtEase(0);
    // The tremble is scaled by cry, so it dies away with the pose. It is added to one hand and
    // subtracted from the other on all three axes, which makes the fists shake against each other.
    const float cry = Held(t, 0.22f, 0.75f), shiver = cry * 0.012f * Wave(12 * t);
    pose.handL = {glm::mix(pose.handL.end, glm::vec3(-0.36f, 0.5f, -0.06f), cry) + glm::vec3(shiver),
                  {-0.6f, 0.6f, -1}};
    pose.handR = {glm::mix(pose.handR.end, glm::vec3(0.36f, 0.5f, -0.06f), cry) - glm::vec3(shiver),
                  {0.6f, 0.6f, -1}};
    pose.spineTurn.x = -14 * cry;
    pose.headTurn.x = -16 * cry;
    pose.height = -0.03f * cry;
    pose.footL.end.x -= 0.04f * cry;
    pose.footR.end.x += 0.04f * cry;
    return pose;
}

/// The best of the winners: leaps with both fists in the air, and one full turn on the way.
HeroPose Triumph(float t) {
    // Opposite halves of one wave, so at most one of the two is above zero: a crouch and a leap
    // alternate and never mix.
    const float leap = std::max(Wave(2 * t), 0.0f), dip = std::max(-Wave(2 * t), 0.0f);
    HeroPose pose = AtEase(0);
    pose.feetFollow = true;
    pose.height = 0.15f * leap - 0.05f * dip;
    // The turn is complete at the middle of the clip, and 360 degrees looks the same as 0, so the
    // end meets the start without a jump.
    pose.bodyTurn.y = Numbers(t, {{0, 0}, {0.5f, 360}});
    // The left foot rises by 0.13 in a leap and the right by only 0.05, so the legs are not level
    // in the air. The dip term lifts both by 0.04 while the body sinks by 0.05.
    pose.footL = {{-0.1f, 0.05f + 0.13f * leap + 0.04f * dip, -0.07f * leap}, {-0.1f, 0, 1}};
    pose.footR = {{0.1f, 0.05f + 0.05f * leap + 0.04f * dip, 0.03f * leap}, {0.1f, 0, 1}};
    pose.toesL = pose.toesR = 45 * leap;
    pose.handL = {{-0.28f - 0.04f * dip, 0.95f + 0.05f * leap - 0.12f * dip, 0.06f}, {-1, -0.5f, 0}};
    pose.handR = {{0.28f + 0.04f * dip, 0.95f + 0.05f * leap - 0.12f * dip, 0.06f}, {1, -0.5f, 0}};
    pose.weaponTurn = {-78, 12, 0};
    pose.spineTurn = {-6 * leap + 8 * dip, 0, 0};
    pose.headTurn = {-12 * leap, 0, 5 * Wave(t)};
    return pose;
}

/// The best of the losers: one hand on the hip, shaking the head, and a fist that swears revenge.
HeroPose Unbowed(float t) {
    HeroPose pose = AtEase(t);
    // The fist comes up as the head stops shaking; the two windows share only the short span from
    // 0.45 to 0.48.
    const float fist = Numbers(t, {{0.45f, 0}, {0.58f, 1}, {0.85f, 1}, {1, 0}});
    const float shake = Wave(6 * t) * Numbers(t, {{0.05f, 0}, {0.12f, 1}, {0.4f, 1}, {0.48f, 0}});
    pose.handL = {{-0.13f, 0.42f, 0.07f}, {-1, 0, -0.25f}};
    pose.handR.end = glm::mix(pose.handR.end, glm::vec3(0.17f, 0.8f + 0.02f * Wave(12 * t), 0.2f), fist);
    // The elbow direction is mixed along with the hand, otherwise the raised arm would keep the
    // bend of the resting one.
    pose.handR.pole = glm::mix(pose.handR.pole, glm::vec3(1, -0.8f, 0), fist);
    pose.spineTurn = {9 - 12 * fist, -8 * fist, 0};
    pose.headTurn = {16 - 20 * fist, 14 * shake, 0};
    pose.footL.end.x = -0.11f;
    pose.footR.end.x = 0.11f;
    return pose;
}

/// Standing at ease with both hands at given positions.
HeroPose Posed(float t, const LimbPose& left, const LimbPose& right) {
    // Passing t keeps the base and the hands alive with breathing, while passing 0 freezes both,
    // which suits callers that supply their own motion. Both hands are replaced, including their
    // elbow directions.
    HeroPose pose = AtEase(t);
    const glm::vec3 breath(0, 0.005f * Wave(2 * t), 0);
    pose.handL = {left.end + breath, left.pole};
    pose.handR = {right.end + breath, right.pole};
    return pose;
}

HeroPose HandsBehindHead(float t) {
    HeroPose pose =
        Posed(t, {{-0.17f, 0.98f, -0.15f}, {-1, 0.2f, 0.2f}}, {{0.17f, 0.98f, -0.15f}, {1, 0.2f, 0.2f}});
    pose.spineTurn += glm::vec3(-7, 0, 4 * Wave(t));
    pose.hipTurn = {0, 0, -5};
    return pose;
}
HeroPose ArmsCrossed(float t) {
    HeroPose pose =
        Posed(t, {{0.1f, 0.6f, 0.14f}, {-1, -0.3f, 0.2f}}, {{-0.1f, 0.57f, 0.16f}, {1, -0.3f, 0.2f}});
    pose.spineTurn += glm::vec3(-5, 0, 0);
    pose.headTurn += glm::vec3(-4, 0, 5);
    pose.footL.end.x = -0.11f;
    pose.footR.end.x = 0.11f;
    return pose;
}
HeroPose FistUp(float t) {
    // One pulse drives fist and body together, by 0.04 and 0.012 at its height, with a rest
    // between pulses.
    const float pump = std::max(Wave(2 * t), 0.0f);
    HeroPose pose = Posed(t, {{-0.13f, 0.42f, 0.07f}, {-1, 0, -0.25f}},
                          {{0.22f, 1.0f + 0.04f * pump, 0.05f}, {1, -0.2f, 0}});
    pose.spineTurn += glm::vec3(-6, -8, -5);
    pose.height += 0.012f * pump;
    return pose;
}
HeroPose LeanIn(float t) {
    HeroPose pose = Posed(t, {{-0.1f, 0.4f, 0.12f}, {-1, 0.3f, 0}}, {{0.1f, 0.4f, 0.12f}, {1, 0.3f, 0}});
    // Spine and head are assigned, so AtEase's own turns are dropped. The different wave offsets
    // keep the three swings from peaking at once, and the head's -27 nearly cancels the bend of
    // 30, so the face stays forward.
    pose.spineTurn = {30 + 2 * Wave(t), 0, 5 * Wave(t, 0.1f)};
    pose.headTurn = {-27, 0, 12 * Wave(t, 0.2f)};
    pose.height = -0.035f;
    return pose;
}
HeroPose BothArmsUp(float t) {
    const float hop = std::max(Wave(2 * t), 0.0f);
    HeroPose pose = Posed(t, {{-0.34f, 0.96f + 0.03f * hop, 0.02f}, {-1, -0.6f, 0}},
                          {{0.34f, 0.96f + 0.03f * hop, 0.02f}, {1, -0.6f, 0}});
    pose.feetFollow = true;
    pose.height = 0.05f * hop;
    // Only the right foot kicks up and back; the left stays where AtEase puts it.
    pose.footR.end = {0.08f, 0.05f + 0.16f * hop, -0.1f * hop};
    pose.toesR = 50 * hop;
    pose.headTurn = {-10, 0, 7 * Wave(t)};
    return pose;
}
HeroPose Thinking(float t) {
    HeroPose pose = Posed(t, {{0.06f, 0.56f, 0.14f}, {-1, -0.4f, 0}}, {{0.05f, 0.84f, 0.18f}, {0.8f, -1, 0}});
    pose.headTurn += glm::vec3(3, -9, -10);
    pose.hipTurn = {0, 0, 5};
    return pose;
}
HeroPose PeaceSign(float t) {
    HeroPose pose =
        Posed(t, {{-0.13f, 0.42f, 0.07f}, {-1, 0, -0.25f}}, {{0.2f, 0.97f, 0.14f}, {1, -0.8f, 0}});
    pose.headTurn += glm::vec3(0, 0, -13 + 2 * Wave(2 * t));
    pose.spineTurn += glm::vec3(0, -6, -7);
    return pose;
}
HeroPose Waving(float t) {
    const float sway = Wave(4 * t);
    HeroPose pose = Posed(t, {{-0.2f, 0.46f, 0.04f}, {-0.6f, -0.3f, -1}},
                          {{0.3f + 0.05f * sway, 0.97f, 0.1f}, {1, -0.7f, -0.2f}});
    pose.headTurn += glm::vec3(-3, 0, 6 + 3 * sway);
    pose.spineTurn += glm::vec3(0, 0, 3 * sway);
    return pose;
}
HeroPose Clapping(float t) {
    // Six claps in a clip: the cosine begins at 1 with each hand 0.12 from the middle, and at t =
    // 1/12 it is -1 and the distance 0.05. It never reaches zero, so the hands do not pass through
    // each other.
    const float up = Held(t, 0.12f, 0.88f),
                apart = 0.05f + 0.07f * (0.5f + 0.5f * std::cos(eng::kTwoPi * 6 * t));
    HeroPose pose = AtEase(0);
    pose.handL = {glm::mix(pose.handL.end, glm::vec3(-apart, 0.74f, 0.24f), up), {-1, -0.8f, 0}};
    pose.handR = {glm::mix(pose.handR.end, glm::vec3(apart, 0.74f, 0.24f), up), {1, -0.8f, 0}};
    pose.headTurn.x = -4 * up;
    return pose;
}
/// Holds the right hand at a given position for a while.
HeroPose RightHand(float t, const LimbPose& hand, const glm::vec3& spine, const glm::vec3& head) {
    // The given hand may itself change with t, as in Defy and Threaten; this curve only blends it
    // with the resting arm. The spine is added to AtEase, but the head replaces its value.
    const float up = Held(t);
    HeroPose pose = AtEase(0);
    pose.handR = {glm::mix(pose.handR.end, hand.end, up), glm::mix(pose.handR.pole, hand.pole, up)};
    pose.spineTurn += spine * up;
    pose.headTurn = head * up;
    return pose;
}
HeroPose Charge(float t) {
    return RightHand(t, {{0.13f, 0.84f, 0.3f}, {1, -0.3f, 0}}, {10, -18, 0}, {-8, 12, 0});
}
HeroPose Defy(float t) {
    return RightHand(t, {{0.2f, 0.6f - 0.05f * std::max(Wave(3 * t), 0.0f), 0.26f}, {1, 0.6f, 0}},
                     {-4, -8, 0}, {-8, 6, 9});
}
HeroPose HideFace(float t) {
    return RightHand(t, {{0.03f, 0.98f, 0.2f}, {1, -0.8f, 0}}, {13, 0, 0}, {20, 7 * Wave(3 * t), 0});
}
HeroPose Disdain(float t) {
    HeroPose pose = ArmsCrossed(0);
    // The envelope makes the head shake start and end at nothing, although the wave runs through
    // the whole clip.
    pose.headTurn += glm::vec3(-6, 16 * Wave(2 * t) * Held(t), 0);
    return pose;
}
HeroPose CallForHelp(float t) {
    const float up = Held(t, 0.12f, 0.88f), sway = Wave(4 * t);
    HeroPose pose = AtEase(0);
    // Both hands add sway with the same sign, so they swing to the same side together and not as
    // mirror images. The spine leans with them.
    pose.handL = {glm::mix(pose.handL.end, glm::vec3(-0.2f + 0.12f * sway, 1.0f, 0.03f), up), {-1, -0.3f, 0}};
    pose.handR = {glm::mix(pose.handR.end, glm::vec3(0.2f + 0.12f * sway, 1.0f, 0.03f), up), {1, -0.3f, 0}};
    pose.spineTurn.z = -5 * sway * up;
    return pose;
}

/// Mirrors a right-hand position or elbow direction to the left hand.
LimbPose Mirrored(const LimbPose& right) {
    // Only x changes sign: a right hand at (0.27, 0.9, 0.03) gives a left hand at (-0.27, 0.9,
    // 0.03). Poses that build one arm and mirror it stay symmetrical in every frame.
    constexpr glm::vec3 kMirror{-1, 1, 1};
    return {right.end * kMirror, right.pole * kMirror};
}

HeroPose SoundTheCharge(float t) {
    HeroPose pose = Posed(0, {{-0.03f, 0.86f, 0.22f}, {-1, -0.6f, 0}}, {{0.03f, 0.88f, 0.3f}, {1, -0.5f, 0}});
    pose.spineTurn = {-12 + 3 * Wave(3 * t), 14 * Wave(t), 0};
    pose.headTurn = {-14, 0, 0};
    pose.footL.end.z += 0.08f;
    return pose;
}
/// Points at the opponent, then draws the hand across the throat.
HeroPose Threaten(float t) {
    // The path's keys lie between 0.3 and 0.72, inside the span from 0.2 to 0.8 in which RightHand
    // holds the hand fully at the given place. Moving a key outside it would blend that part of
    // the gesture with the resting arm.
    const glm::vec3 hand = Positions(
        t, {{0.3f, {0.14f, 0.78f, 0.32f}}, {0.5f, {-0.1f, 0.76f, 0.16f}}, {0.72f, {0.28f, 0.76f, 0.12f}}});
    return RightHand(t, {hand, {1, -0.2f, 0}}, {6, -10, 0}, {8, 8, -8});
}
HeroPose Flex(float t) {
    const LimbPose arm{{0.27f - 0.04f * std::max(Wave(3 * t), 0.0f), 0.9f, 0.03f}, {1, -0.5f, 0}};
    HeroPose pose = Posed(0, Mirrored(arm), arm);
    pose.height = -0.04f;
    pose.spineTurn = {-6, 20 * Wave(t), 0};
    pose.headTurn = {-4, 22 * Wave(t), 0};
    pose.footL.end.x = -0.13f;
    pose.footR.end.x = 0.13f;
    return pose;
}
/// A hop with a full turn, arms out, to show a new outfit from all sides.
HeroPose Twirl(float t) {
    const LimbPose arm{{0.22f + 0.14f * Held(t), 0.47f + 0.17f * Held(t), 0.03f}, {0.6f, -0.3f, -1}};
    HeroPose pose = Posed(0, Mirrored(arm), arm);
    pose.feetFollow = true;
    // A turn back of 20 degrees gathers momentum before the spin. The spin and the hop both run
    // from 0.15 to 0.85 and should be retimed as a pair, or the hero would turn on the ground.
    pose.bodyTurn.y = Numbers(t, {{0, 0}, {0.15f, -20}, {0.85f, 360}, {1, 360}});
    pose.height = Numbers(t, {{0, 0}, {0.15f, 0}, {0.5f, 0.1f}, {0.85f, 0}, {1, 0}});
    return pose;
}

HeroPose TurnAway(float t) {
    HeroPose pose = ArmsCrossed(0);
    pose.spineTurn.y += 32 * Held(t);
    pose.headTurn += glm::vec3(-14, 42, 0) * Held(t);
    return pose;
}
HeroPose Weep(float t) {
    const float sob = std::max(Wave(5 * t), 0.0f);
    // The fists rub sideways over the full wave, while sob lifts the body only in its positive
    // half.
    const LimbPose fist{{0.09f + 0.02f * Wave(5 * t), 0.95f, 0.21f}, {1, -0.7f, 0}};
    HeroPose pose = Posed(0, Mirrored(fist), fist);
    pose.height = -0.025f + 0.012f * sob;
    pose.spineTurn = {10 - 4 * sob, 8 * Wave(2 * t), 0};
    pose.headTurn = {12, 0, 0};
    return pose;
}

/// Steps from side to side with the arms swinging the opposite way.
HeroPose Dance(float t) {
    // Also the base of the disco, pointing, street and park dances, which replace the arms and
    // keep the steps, so a change of beat here reaches them all. Taking the absolute value gives
    // two bounces for each full swing.
    const float beat = Wave(2 * t), bounce = std::fabs(Wave(2 * t, 0.125f));
    HeroPose pose;
    pose.armed = false;
    pose.weaponTurn = {62, 0, 0};
    pose.height = -0.05f + 0.035f * bounce;
    pose.hipTurn = {0, 12 * beat, 8 * beat};
    pose.spineTurn = {3, -14 * beat, -9 * beat};
    pose.headTurn = {-3, 8 * beat, 9 * Wave(2 * t, 0.1f)};
    // At beat 1 the left foot is lifted to 0.10 while the right steps out to x 0.14; at -1 they
    // swap. The clamps keep a foot from sinking below 0.05 or stepping inwards.
    pose.footL.end = {-0.09f - 0.05f * std::max(-beat, 0.0f), 0.05f + 0.05f * std::max(beat, 0.0f), 0.02f};
    pose.footR.end = {0.09f + 0.05f * std::max(beat, 0.0f), 0.05f + 0.05f * std::max(-beat, 0.0f), 0.02f};
    pose.handL = {{-0.25f, 0.66f + 0.16f * beat, 0.14f}, {-1, -0.6f, -0.3f}};
    pose.handR = {{0.25f, 0.66f - 0.16f * beat, 0.14f}, {1, -0.6f, -0.3f}};
    return pose;
}

/// Points from the hip to the sky and back.
HeroPose DiscoDance(float t) {
    HeroPose pose = Dance(t);
    pose.handL = {{-0.13f, 0.44f, 0.07f}, {-1, 0, -0.25f}};
    // Halving the wave and adding 0.5 turns -1 to 1 into the 0 to 1 that mix needs, without
    // overshooting either hand position.
    pose.handR = {
        glm::mix(glm::vec3(0, 0.48f, 0.18f), glm::vec3(0.36f, 0.98f, 0.08f), 0.5f + 0.5f * Wave(2 * t)),
        {1, -0.6f, 0}};
    return pose;
}
/// A gallop on the spot, with reins and then a lasso.
HeroPose RidingDance(float t) {
    // Switches the right hand from the reins to the lasso around the middle of the clip, while the
    // left hand keeps the reins throughout.
    const float bounce = std::fabs(Wave(3 * t)), lasso = Numbers(t, {{0.45f, 0}, {0.55f, 1}});
    const glm::vec3 reins(0, 0.62f + 0.04f * bounce, 0.24f);
    // The 0.25 offset keeps x and z out of step, so the hand goes round instead of back and forth
    // along a line.
    const glm::vec3 overhead(0.26f + 0.05f * Wave(6 * t), 0.98f, 0.05f * Wave(6 * t, 0.25f));
    HeroPose pose = Posed(0, {reins, {-1, -0.3f, 0}},
                          {glm::mix(reins + glm::vec3(0, 0.04f, 0), overhead, lasso), {1, -0.3f, 0}});
    pose.height = -0.08f + 0.05f * bounce;
    pose.footL.end = {-0.14f, 0.05f + 0.08f * std::max(Wave(3 * t), 0.0f), 0};
    pose.footR.end = {0.14f, 0.05f + 0.08f * std::max(-Wave(3 * t), 0.0f), 0};
    return pose;
}
/// Claps to one side, then points ahead.
HeroPose PointingDance(float t) {
    // The clap is centred on x -0.1, not on the body. With apart at 0.09 the hands are at -0.19
    // and -0.01. Only their positions are replaced, so the elbows keep the directions from Dance.
    const float apart = 0.04f + 0.05f * std::fabs(Wave(4 * t));
    const float pointing = Numbers(t, {{0.45f, 0}, {0.55f, 1}});
    HeroPose pose = Dance(t);
    pose.handL.end =
        glm::mix(glm::vec3(-0.1f - apart, 0.8f, 0.2f), glm::vec3(-0.13f, 0.44f, 0.07f), pointing);
    pose.handR.end = glm::mix(glm::vec3(-0.1f + apart, 0.8f, 0.2f),
                              glm::vec3(0.14f + 0.1f * Wave(2 * t), 0.76f, 0.3f), pointing);
    return pose;
}
/// Low and leaning, the arms crossing on every beat.
HeroPose StreetDance(float t) {
    // When the wave is at -1, x becomes -0.08 and the mirrored hand is at 0.08, so the arms have
    // crossed.
    const LimbPose arm{{0.12f + 0.2f * Wave(4 * t), 0.56f, 0.2f}, {1, -0.3f, 0}};
    HeroPose pose = Dance(t);
    pose.handL = Mirrored(arm);
    pose.handR = arm;
    // Raises one hand above the other so that they pass without meeting.
    pose.handL.end.y += 0.05f;
    pose.height -= 0.05f;
    pose.spineTurn.x = 18 + 6 * Wave(4 * t);
    pose.headTurn.x = -14;
    return pose;
}
/// Kicks from a squat with folded arms.
HeroPose SquatDance(float t) {
    // Each half of the wave kicks one leg, so the legs take turns and the hero is lifted by up to
    // 0.04 with either kick.
    const float left = std::max(Wave(3 * t), 0.0f), right = std::max(-Wave(3 * t), 0.0f);
    HeroPose pose = ArmsCrossed(0);
    pose.height = -0.15f + 0.04f * (left + right);
    pose.footL.end += glm::vec3(0, 0.12f, 0.26f) * left;
    pose.footR.end += glm::vec3(0, 0.12f, 0.26f) * right;
    return pose;
}
/// Slow, with wide arms that rise and fall in opposition.
HeroPose ClassicalDance(float t) {
    const float sway = Wave(t);
    // At sway 1 the left hand is at 0.96 and the right at 0.52; at -1 they have changed places.
    HeroPose pose = Posed(0, {{-0.36f, 0.74f + 0.22f * sway, 0.08f}, {-1, -0.5f, -0.3f}},
                          {{0.36f, 0.74f - 0.22f * sway, 0.08f}, {1, -0.5f, -0.3f}});
    pose.height = -0.05f * std::fabs(sway);
    pose.spineTurn = {0, 24 * Wave(t, 0.25f), -10 * sway};
    pose.headTurn = {0, -18 * sway, -8 * sway};
    return pose;
}
/// The same steps under swaying arms.
HeroPose ParkDance(float t) {
    const float sway = 0.1f * Wave(2 * t);
    HeroPose pose = Dance(t);
    // Adding the same sway to both hands moves them in parallel, always 0.56 apart.
    pose.handL = {{-0.28f + sway, 0.96f, 0.06f}, {-1, -0.4f, 0}};
    pose.handR = {{0.28f + sway, 0.96f, 0.06f}, {1, -0.4f, 0}};
    return pose;
}

/// Lets a standing pose sit on the throne, whose seat is at the hero's origin; the short legs stick out.
HeroPose Seated(HeroPose pose, float t, float kick) {
    // Only the upper body of the given pose survives: height, hips, feet and toes are replaced.
    // Anything set there beforehand is lost, such as the wide stance of ArmsCrossed, so this must
    // be the last step.
    pose.height = -0.29f;
    pose.hipTurn = {};
    pose.spineTurn.x -= 5;
    // The factor 1 + wave runs from 0 to 2 and the other foot gets 1 - wave, so the feet alternate
    // and never drop below 0.085. EnthronedKicking's 0.03 lifts a foot to at most 0.145, and a
    // kick of 0 keeps both still.
    pose.footL = {{-0.11f, 0.085f + kick * (1 + Wave(3 * t)), 0.3f}, {-0.2f, 1, 0.2f}};
    pose.footR = {{0.11f, 0.085f + kick * (1 - Wave(3 * t)), 0.3f}, {0.2f, 1, 0.2f}};
    pose.toesL = pose.toesR = -55;
    return pose;
}
HeroPose HandsOnSeat(float t) {
    return Posed(t, {{-0.25f, 0.46f, 0.1f}, {-1, 0, -1}}, {{0.25f, 0.46f, 0.1f}, {1, 0, -1}});
}
HeroPose Enthroned(float t) { return Seated(HandsOnSeat(t), t, 0); }
// Fading the kick with Held starts and ends the clip with still feet, placed as in Enthroned.
HeroPose EnthronedKicking(float t) { return Seated(HandsOnSeat(t), t, 0.03f * Held(t)); }
HeroPose EnthronedProud(float t) { return Seated(ArmsCrossed(t), t, 0); }
HeroPose EnthronedWaving(float t) { return Seated(Waving(t), t, 0); }

// A row gives the name below the common folder, the number of frames and the pose function.
// Functions may be shared between rows, and the frame count then sets the pace: Flex serves both a
// card and a gesture. New rows need a function that accepts t alone.
const ClipRow kClips[] = {
    {"lx_chibi/gameover_victory_mvp", 76, Triumph},
    {"lx_chibi/gameover_defeat_svp", 121, Unbowed},
    {"lx_chibi/pt_transfer_custom", 26, Release},
    {"indie/gaddi/gaddi_idle", 121, Enthroned},
    {"indie/gaddi/gaddi_idle01", 91, EnthronedKicking},
    {"indie/gaddi/gaddi_idle02", 91, EnthronedProud},
    {"indie/gaddi/gaddi_idle03", 61, EnthronedWaving},
    {"thirdperson/male/knives_01/stdidle", 61, Blade},
    // The other players' attacks, and those of mutants.
    {"thirdperson/male/knives_01/stdattack1", 16, CutLeft},
    {"thirdperson/male/knives_01/stdshoot", 16, CutLeft},
    {"thirdperson/male/knives_01/stdshoot1", 16, CutLeft},
    {"thirdperson/male/knives_01/stdshoot2", 16, CutRight},
    {"thirdperson/male/knives_01/stdshoot3", 16, CutDown},
    {"thirdperson/male/knives_01/stdspurt1", 16, Lunge},
    {"thirdperson/male/knives_01/stdspurt2", 16, CutDown},
    {"thirdperson/male/skill_anim/stdcatch", 21, Catch},
    {"thirdperson/male/skill_anim/stdeat", 61, Eat},
    {"thirdperson/male/skill_anim/stdoutcry", 36, CryOut},
    {"thirdperson/male/throwdropitem/throwdropitem", 21, Throw},
    {"thirdperson/male/grenade_01/stdidle", 61, HoldGrenade},
    {"thirdperson/male/grenade_01/stdshoot", 16, QuickThrow},
    {"card/card_01", 91, HandsBehindHead},
    {"card/card_02", 91, ArmsCrossed},
    {"card/card_03", 61, FistUp},
    {"card/card_04", 91, LeanIn},
    {"card/card_05", 61, BothArmsUp},
    {"card/card_06", 91, Thinking},
    {"card/card_07", 91, PeaceSign},
    {"card/card_08", 61, Waving},
    {"card/card_09", 61, Flex},
    {"avatar/character_change", 31, Twirl},
    {"gesture/gesture_congratulate", 61, Clapping},
    {"gesture/gesture_charge", 46, Charge},
    {"gesture/gesture_defiance", 46, Defy},
    {"gesture/gesture_disdain", 61, Disdain},
    {"gesture/gesture_help", 61, CallForHelp},
    {"gesture/gesture_pity", 61, HideFace},
    {"gesture/gesture_charge02", 61, SoundTheCharge},
    {"gesture/gesture_defiance02", 61, Threaten},
    {"gesture/gesture_defiance03", 61, Flex},
    {"gesture/gesture_disdain02", 61, TurnAway},
    {"gesture/gesture_pity02", 61, Weep},
    {"gesture/gesture_kv", 76, DiscoDance},
    {"gesture/gesture_ride", 91, RidingDance},
    {"gesture/gesture_nobody", 91, PointingDance},
    {"gesture/gesture_street1", 76, StreetDance},
    {"gesture/gesture_russia", 76, SquatDance},
    {"gesture/gesture_ancient", 121, ClassicalDance},
    {"avatar/danceb", 61, Dance},
    {"avatar/dancec", 76, ParkDance},
};

} // namespace

// Ends in HoldGrenade(0), the first pose of the grenade idle, so the two follow on without a jump.
// The hand waits low at the side until 0.2 and is up by 0.6; the bend of spine and head is scaled
// by 1 - up and is gone by then.
HeroPose DrawGrenade(float t) {
    HeroPose pose = HoldGrenade(0);
    const float up = Numbers(t, {{0, 0}, {0.2f, 0}, {0.6f, 1}});
    pose.handR.end = glm::mix(glm::vec3(0.2f, 0.42f, -0.02f), pose.handR.end, up);
    pose.spineTurn += glm::vec3(6, 8, 0) * (1 - up);
    pose.headTurn.x += 8 * (1 - up);
    return pose;
}

// The prefix is added here, so the names in the table must not repeat it.
void MakeHeroActions(Package& package) {
    for (const ClipRow& row : kClips)
        package.Clip(std::string("animation/character/") + row.name, HeroClip(row.frames, row.pose));
}

} // namespace sample
