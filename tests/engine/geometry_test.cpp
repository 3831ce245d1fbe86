/*
 * Checks where a ray enters a box and how one direction turns into another.
 */
#include "engine/geometry.h"

#include <gtest/gtest.h>

namespace eng {
namespace {

TEST(Geometry, ARayEntersABoxAtItsNearSide) {
    const Bounds box{{0, 0, 10}, {1, 2, 3}};
    // The box is given by its centre and half its size, so its near side lies at 10 - 3 = 7.
    EXPECT_EQ(rayEntry({kZero, kForward}, box), 7);
    EXPECT_EQ(rayEntry({{0, 0, 9}, kUp}, box), 0);
    EXPECT_FALSE(rayEntry({kZero, -kForward}, box));
    EXPECT_FALSE(rayEntry({{1.5f, 0, 0}, kForward}, box));
    // At the near side this ray is already at x = 7 / 5 = 1.4, past the box's 1.
    EXPECT_FALSE(rayEntry({kZero, glm::normalize(glm::vec3(1, 0, 5))}, box));
}

TEST(Geometry, ADirectionTurnsAtAnEvenSpeed) {
    EXPECT_NEAR(yawOf(slerpDirection(kForward, kRight, 0.25f)), 22.5f, 1e-3f);
    EXPECT_NEAR(glm::length(slerpDirection(kForward, -kForward, 0.5f)), 1, 1e-5f);
}

} // namespace
} // namespace eng
