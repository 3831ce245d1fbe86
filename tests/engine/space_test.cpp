/*
 * Fixes the conventions of the vector, rotation, smoothing, rounding and colour helpers by worked
 * values and awkward input such as zero vectors, NaN and flattened scales. Angles are in degrees,
 * forward is +z, right is +x, and yaw grows from forward toward right. Rotations are mostly
 * checked by what they do to a direction, because q and -q are the same turn. The tests share no
 * state, only the constants and expectNear.
 */
#include "engine/space.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

using namespace eng;

constexpr float kInfinite = std::numeric_limits<float>::infinity();
constexpr float kNan = std::numeric_limits<float>::quiet_NaN();

// Compares the length of the difference, not single components. A NaN in either vector fails,
// since no comparison with NaN is true.
void expectNear(const glm::vec3& a, const glm::vec3& b, float tolerance = 1e-5f) {
    EXPECT_LE(glm::length(a - b), tolerance)
        << a.x << " " << a.y << " " << a.z << " instead of " << b.x << " " << b.y << " " << b.z;
}

TEST(Space, EulerTurnsAboutZThenXThenY) {
    const glm::quat q = euler(-103.476f, -0.005f, -44.545f);
    EXPECT_NEAR(q.x, -0.7266f, 1e-4f);
    EXPECT_NEAR(q.y, -0.2976f, 1e-4f);
    EXPECT_NEAR(q.z, -0.2347f, 1e-4f);
    EXPECT_NEAR(q.w, 0.5730f, 1e-4f);
    // A positive first angle tips forward down: y is -sin 30 = -0.5 and z is cos 30, the root of
    // 0.75.
    expectNear(euler(30, 0, 0) * kForward, {0, -0.5f, std::sqrt(0.75f)}); // looks down
    expectNear(euler(0, 90, 0) * kForward, kRight);
}

TEST(Space, EulerAnglesRoundTrip) {
    for (const glm::vec3& angles :
         {glm::vec3(10, 20, 30), glm::vec3(-80, 190, -170), glm::vec3(90, 40, 0), glm::vec3(-90, 40, 25),
          glm::vec3(120, 0, 0), glm::vec3(0, 359.99999f, 0)}) {
        const glm::vec3 back = eulerAngles(euler(angles));
        // The same turn can have several sets of angles, above all at a first angle of 90 or -90,
        // so the rotations are compared and not the numbers.
        EXPECT_LT(angleBetween(euler(angles), euler(back)), 0.01f) << angles.x << " " << angles.y;
        // 360 itself is not allowed. The literal 359.99999f rounds to 360 as a float and so must
        // come back below it.
        for (int i = 0; i < 3; ++i) EXPECT_TRUE(back[i] >= 0 && back[i] < 360);
    }
}

TEST(Space, YawGrowsFromForwardTowardRight) {
    expectNear(forwardOfYaw(0), kForward);
    expectNear(forwardOfYaw(90), kRight);
    // Height and length play no part in yaw. The result is signed, so -120 stays -120 and does not
    // become 240.
    EXPECT_NEAR(yawOf({1, 5, 1}), 45, 1e-4f);
    EXPECT_NEAR(yawOf(forwardOfYaw(-120)), -120, 1e-4f);
}

TEST(Space, LookRotationFacesForwardAndIsNeverNan) {
    struct Case {
        glm::vec3 forward, up;
    };
    // Several cases have an up that is zero or parallel to forward, where a plain cross product
    // gives no sideways axis and normalizing it would give NaN. Forward must still be met exactly;
    // the roll is left open.
    for (const Case& c : {Case{{1, 2, 3}, kUp}, Case{{0, 5, 0}, kUp}, Case{{0, -1, 0}, kUp},
                          Case{{0, 0, 2}, kForward}, Case{{3, 0, 0}, kZero}, Case{{1, 0, 0}, {2, 0, 0}}}) {
        const glm::quat q = lookRotation(c.forward, c.up);
        ASSERT_TRUE(isFinite(q));
        expectNear(q * kForward, glm::normalize(c.forward));
        EXPECT_NEAR(glm::length(q), 1, 1e-5f);
    }
    const glm::quat level = lookRotation({1, 0, 1});
    expectNear(level * kUp, kUp);
    expectNear(level * kRight, glm::normalize(glm::vec3(1, 0, -1)));
    // Without a direction to face, the result is no turn at all.
    EXPECT_EQ(lookRotation(kZero), kIdentity);
}

TEST(Space, TurnsBetweenDirectionsAndRotations) {
    expectNear(fromTo({0, 2, 0}, {3, 0, 0}) * kUp, kRight);
    // Opposite directions have no single axis between them. Any half turn that reaches -v will do,
    // so nothing else is checked.
    for (const glm::vec3& v : {kUp, kRight, kForward, glm::normalize(glm::vec3(1, -2, 3))})
        expectNear(fromTo(v, -v) * v, -v, 1e-4f);

    // The two are 80 degrees apart. A quarter of the way is 10 + 20 = 30, a share of 2 stops at 90
    // when clamped and reaches 10 + 160 = 170 when not.
    const glm::quat a = euler(0, 10, 0), b = euler(0, 90, 0);
    EXPECT_NEAR(yawOf(slerp(a, -b, 0.25f) * kForward), 30, 1e-3f); // q and -q are the same rotation
    EXPECT_NEAR(yawOf(slerp(a, b, 2) * kForward), 90, 1e-3f);
    EXPECT_NEAR(yawOf(slerpUnclamped(a, b, 2) * kForward), 170, 1e-3f);
    EXPECT_NEAR(yawOf(rotateTowards(a, b, 20) * kForward), 30, 1e-3f);
    // A step larger than the 80 degrees left gives the target itself, not a value near it.
    EXPECT_EQ(rotateTowards(a, b, 81), b);
    EXPECT_NEAR(angleBetween(a, b), 80, 1e-3f);
    // The cosine of so small an angle rounds to 1 in a float, so an angle taken from the cosine
    // alone would be 0.
    EXPECT_NEAR(angleBetween(a, euler(0, 10.01f, 0)), 0.01f, 1e-4f);
}

TEST(Space, SignedAngles) {
    EXPECT_NEAR(signedAngle(kForward, kRight, kUp), 90, 1e-4f);
    EXPECT_NEAR(signedAngle(kRight, kForward, kUp), -90, 1e-4f);
    EXPECT_EQ(signedAngle(kForward, -kForward, kUp), 180);
    struct Case {
        float a, b, way;
    };
    // Differences lie above -180 and up to 180. A half turn is therefore positive in both
    // directions, and 181 becomes -179.
    for (const Case& c : {Case{350, 10, 20}, Case{10, 350, -20}, Case{0, 180, 180}, Case{180, 0, 180},
                          Case{0, 181, -179}, Case{-720, 90, 90}}) {
        EXPECT_NEAR(deltaAngle(c.a, c.b), c.way, 1e-4f) << c.a << " to " << c.b;
    }
    EXPECT_NEAR(moveTowardsAngle(350, 10, 5), 355, 1e-4f);
    // The step of 50 exceeds the 20 degrees left, so the target is returned as given. The halfway
    // value below is not wrapped: 350 + 10 = 360.
    EXPECT_EQ(moveTowardsAngle(350, 10, 50), 10);
    EXPECT_NEAR(lerpAngle(350, 10, 0.5f), 360, 1e-4f);
}

TEST(Space, InversesSurviveScaleZero) {
    const glm::quat turn = euler(20, 30, 40);
    const glm::mat4 whole = trs({1, 2, 3}, turn, {2, 3, -0.5f});
    expectNear(transformPoint(inverseSafe(whole), transformPoint(whole, {4, 5, 6})), {4, 5, 6}, 1e-4f);

    // Flattened along y: what is left comes back exactly, the lost direction as 0.
    const glm::mat4 flat = trs({1, 2, 3}, turn, {2, 0, 4});
    expectNear(transformPoint(inverseSafe(flat), transformPoint(flat, {4, 5, 6})), {4, 0, 6}, 1e-4f);
    // The same below a turned parent, where rounding hides the zero.
    const glm::mat4 below = trs({7, 8, 9}, euler(50, 60, 70), {1, 2, 3}) * flat;
    expectNear(transformPoint(inverseSafe(below), transformPoint(below, {4, 5, 6})), {4, 0, 6}, 1e-3f);
    expectNear(transformPoint(inverseSafe(trs({1, 2, 3}, turn, kZero)), {9, 9, 9}), kZero);
    // Small is not flat.
    const glm::mat4 tiny = trs({1, 2, 3}, turn, glm::vec3(1e-6f));
    // The determinant here is about 1e-18, so a fixed limit on it would take this matrix for a
    // flat one.
    EXPECT_NEAR(transformVector(inverseSafe(tiny), turn * kRight).x, 1e6f, 10);
}

TEST(Space, SmoothDampFollowsItsFormula) {
    // w = 4, x = 0.4, e = 1 / 1.49184; d = -10, m = (1 - 40) / 10.
    const float e = 1 / (1 + 0.4f + 0.48f * 0.16f + 0.235f * 0.064f);
    // The starting speed of 1 enters m, which is -3.9. The new speed is (1 - 4 * -3.9) * e, the
    // 15.6 below.
    float velocity = 1;
    EXPECT_NEAR(smoothDamp(0, 10, velocity, 0.5f, kInfinite, 0.1f), 10 + (-10 - 3.9f) * e, 1e-5f);
    EXPECT_NEAR(velocity, (1 + 15.6f) * e, 1e-5f);

    velocity = 0;
    float limited = 0;
    // Ten steps of 0.02 s at a speed of at most 20 cover no more than 4 units, however far the
    // target is.
    for (int i = 0; i < 10; ++i) limited = smoothDamp(limited, 100, velocity, 0.1f, 20, 0.02f);
    EXPECT_LT(limited, 20 * 0.2f);

    // On passing the target the value lands on it exactly and the speed is dropped, so it does not
    // swing back.
    velocity = 500; // would pass the target
    EXPECT_EQ(smoothDamp(0, 1, velocity, 0.5f, kInfinite, 0.1f), 1);
    EXPECT_EQ(velocity, 0);

    glm::vec3 speed(0), place(0);
    for (int i = 0; i < 200; ++i) place = smoothDamp(place, {1, -2, 3}, speed, 0.3f, kInfinite, 0.02f);
    expectNear(place, {1, -2, 3}, 1e-3f);

    velocity = 0;
    // The short way from 350 to 10 leads up through 360, so the first step must raise the angle.
    EXPECT_GT(smoothDampAngle(350, 10, velocity, 0.2f, kInfinite, 0.05f), 350);
}

TEST(Space, SmoothingSettlesAlikeAtAnyFrameRate) {
    float slow = 1, fast = 1;
    // Both loops cover one second, in 20 or in 120 steps, and leave exp(-3) of the start. A share
    // that grew linearly with the step would leave different rests.
    for (int i = 0; i < 20; ++i) slow -= slow * smoothing(3, 0.05f);
    for (int i = 0; i < 120; ++i) fast -= fast * smoothing(3, 1 / 120.0f);
    EXPECT_NEAR(slow, fast, 1e-5f);
    EXPECT_NEAR(slow, std::exp(-3.0f), 1e-5f);
}

TEST(Space, RoundsHalvesToEven) {
    struct Case {
        double x;
        int rounded;
    };
    // Halves go to the even neighbour. Finite values beyond int stop at its limits, but NaN and
    // infinity give 0.
    for (const Case& c : {Case{0.5, 0}, Case{1.5, 2}, Case{2.5, 2}, Case{-0.5, 0}, Case{-1.5, -2},
                          Case{2.4999, 2}, Case{1e12, std::numeric_limits<int>::max()},
                          Case{-1e12, std::numeric_limits<int>::min()}, Case{kNan, 0}, Case{kInfinite, 0}}) {
        EXPECT_EQ(roundEven(c.x), c.rounded) << c.x;
    }
    // The float product rounds up to 1.5 and gives 2. The exact product lies just below 1.5 and
    // would give 1.
    volatile float share = 0.015f; // no fused multiply-add
    EXPECT_EQ(roundEven(share * 100), 2);
}

TEST(Space, ToIntTruncatesAndRejects) {
    EXPECT_EQ(toInt(2.9), 2);
    EXPECT_EQ(toInt(-2.9), -2);
    // The fraction is dropped before the range counts, so this still fits, while one half more
    // does not.
    EXPECT_EQ(toInt(2147483647.5), 2147483647);
    for (const double x : {2147483648.0, -2147483649.0, std::nan(""), HUGE_VAL}) EXPECT_FALSE(toInt(x)) << x;
}

TEST(Space, LimitsAndWraps) {
    // The limits are crossed here, low 3 above high 1. The low one goes first: 2 is below 3 and
    // gives 3, while 5 is not and drops to 1.
    EXPECT_EQ(clampLow(5, 3, 1), 1);
    EXPECT_EQ(clampLow(2, 3, 1), 3);
    EXPECT_EQ(clamp01(kNan), 0);
    // Adding 360 to so small a negative number rounds to 360, which lies outside the range, so 0
    // is expected.
    EXPECT_EQ(repeat(-1e-9f, 360), 0);
    EXPECT_FLOAT_EQ(repeat(-30, 360), 330);
    EXPECT_EQ(repeat(5, 0), 0);
    EXPECT_EQ(normalizeSafe(glm::vec3(1e-6f)), kZero);
    EXPECT_EQ(normalizeSafe(glm::vec3(kNan, 0, 0)), kZero);
    expectNear(projectOnPlane({1, 2, 3}, {0, 4, 0}), {1, 0, 3});
    expectNear(projectOnPlane({1, 2, 3}, kZero), {1, 2, 3});
    expectNear(moveTowards(kZero, glm::vec3(0, 0, 10), 4), {0, 0, 4});
    expectNear(clampLength({3, 4, 0}, 1), {0.6f, 0.8f, 0});
}

TEST(Space, Colours) {
    // Grey and black have no hue of their own, so only the way there and back is compared.
    for (const Color& c : {Color(1, 0, 0), Color(0.2f, 0.8f, 0.4f), Color(0.3f, 0.1f, 0.9f),
                           Color(0.5f, 0.5f, 0.5f), Color(0.9f, 0.1f, 0.5f), Color(0, 0, 0)}) {
        const glm::vec3 hsv = toHsv(c);
        const Color back = fromHsv(hsv.x, hsv.y, hsv.z);
        expectNear({back.r, back.g, back.b}, {c.r, c.g, c.b});
    }
    // 0.5 * 255 is 127.5 and becomes 128, hex 80. In parsing, the # may be missing and eight
    // digits carry alpha at the end.
    EXPECT_EQ(hexColor({1, 0.5f, 0}), "FF8000");
    EXPECT_EQ(parseHexColor("#ff8000"), Color(1, 128 / 255.0f, 0));
    EXPECT_EQ(parseHexColor("00000080")->a, 128 / 255.0f);
    for (const char* text : {"", "#", "#12345", "#12345g", "1234567"})
        EXPECT_FALSE(parseHexColor(text)) << text;
}

TEST(Space, BoundsGrow) {
    Bounds bounds = Bounds::between({0, 0, 0}, {1, 1, 1});
    // The point lies outside in x and y only, so the box grows on those two axes. Points on the
    // border count as inside.
    bounds.include(glm::vec3(3, -1, 0.5f));
    expectNear(bounds.low(), {0, -1, 0});
    expectNear(bounds.high(), {3, 1, 1});
    EXPECT_TRUE(bounds.contains({3, 1, 1}));
    EXPECT_FALSE(bounds.contains({3.1f, 1, 1}));
}

} // namespace
