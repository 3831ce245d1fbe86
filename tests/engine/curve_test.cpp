/*
 * Checks curves and gradients at chosen times, before the first key, between keys and after the
 * last, and with no keys.
 */
#include "engine/curve.h"

#include <gtest/gtest.h>

namespace {

using namespace eng;

TEST(Curve, RunsSmoothlyThroughItsKeys) {
    const Curve hump{{1, 0}, {0, 0}, {0.5f, 2}}; // in any order
    EXPECT_FLOAT_EQ(hump.at(0.25f), 1);
    EXPECT_FLOAT_EQ(hump.at(0.5f), 2);
    EXPECT_LT(hump.at(0.05f), 0.1f); // level at the keys
    EXPECT_FLOAT_EQ(hump.at(-1), 0);
    EXPECT_FLOAT_EQ(Curve({{0, 3}, {1, 5}}).at(9), 5);
    // One segment by its formula: h10(0.5) * 2 * 4 + h01(0.5) * 1 + h11(0.5) * 2 * -1.
    EXPECT_FLOAT_EQ(Curve({{0, 0, 0, 4}, {2, 1, -1, 0}}).at(1), 0.125f * 8 + 0.5f + 0.125f * 2);
    // From value 1 at time 0 to 5 at time 2, so a quarter of the way gives 2.
    EXPECT_FLOAT_EQ(Curve::linear(0, 1, 2, 5).at(0.5f), 2);
    EXPECT_EQ(Curve().at(0.5f), 0);
}

TEST(Curve, TwoKeysAtOneTimeAreAStep) {
    const Curve step{{0, 1}, {0.5f, 1}, {0.5f, 3}, {1, 3}};
    EXPECT_FLOAT_EQ(step.at(0.4999f), 1);
    EXPECT_FLOAT_EQ(step.at(0.5f), 3);
}

TEST(Gradient, ColourAndAlphaInterpolateSeparately) {
    const Gradient gradient({{0, {1, 0, 0}}, {1, {0, 0, 1}}}, {{0.5f, 1}, {0, 0}, {1, 0}});
    // The alpha keys are out of order too. At 0.25 the colour is a quarter of the way to blue,
    // while alpha is halfway from 0 to its peak at 0.5.
    EXPECT_EQ(gradient.at(0.25f), Color(0.75f, 0, 0.25f, 0.5f));
    EXPECT_EQ(gradient.at(2), Color(0, 0, 1, 0));
    EXPECT_EQ(Gradient().at(0.5f), Color(1, 1, 1, 1));
    EXPECT_EQ(Gradient({}, {{0, 0.5f}}).at(0.5f), Color(1, 1, 1, 0.5f));
    EXPECT_EQ(Gradient({}, std::vector<Gradient::AlphaKey>(20)).alphas().size(), 8u);
}

} // namespace
