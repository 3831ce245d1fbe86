/*
 * Checks the closed-form sweeps and casts of the shape code against slower methods that are easy
 * to trust, over thousands of random cases. Capsule sweeps are compared with a stepwise walk that
 * uses only gaps between shapes, and rays on boxes with the nearest of the box's own triangles.
 * The counts at the end of each test make sure that enough cases really ended in a hit.
 */
#include "engine/physics/shapes.h"

#include <gtest/gtest.h>

#include <random>

namespace {

using namespace eng::shapes;

/// Walks toward the obstacle by what is certainly free: slow, and right by construction.
double walkUntilContact(Capsule moving, const Vec& direction, double length, const auto& gapTo) {
    // The gap is how far the shape can move in any direction without touching, so a step of that
    // length can't jump over the obstacle. This needs a direction of length 1. Head-on, one step
    // arrives; at 60 degrees to a flat face, each step leaves half of the gap. Without contact
    // within the length, the result is infinite.
    double distance = 0;
    const Vec start = moving.center;
    for (int i = 0; i < 200'000 && distance <= length; ++i) {
        moving.center = start + direction * distance;
        const double room = gapTo(moving);
        if (room < 1e-7) return distance;
        distance += room;
    }
    return HUGE_VAL;
}

class Shapes : public testing::Test {
protected:
    Vec point(double size) {
        std::uniform_real_distribution<double> number(-size, size);
        return {number(source), number(source), number(source)};
    }
    // The fixed seed gives the same cases on each run, and braces in point() make sure the three
    // numbers are drawn in order.
    std::mt19937 source{7};
};

TEST_F(Shapes, SweptCapsulesHitTrianglesExactly) {
    int hits = 0, fronts = 0;
    for (int i = 0; i < 3000; ++i) {
        const Triangle triangle{point(2), point(2), point(2)};
        // Every third capsule has no length and is a sphere; the radii run from 0.05 to 0.45.
        Capsule moving{point(4), i % 3 == 0 ? Vec(0) : point(0.8), 0.05 + 0.1 * (i % 5)};
        // Every fifth one lies along the triangle, where the extruded shape is flat.
        if (i % 5 == 1) moving.half = (triangle.b - triangle.a) * 0.3 + (triangle.c - triangle.a) * 0.1;
        const Vec direction =
            glm::normalize(triangle.a + (triangle.b - triangle.a) * 0.4 + point(1) - moving.center);
        const auto gapTo = [&](const Capsule& at) { return gap(at, triangle).distance - at.radius; };
        // Starts that touch or overlap are left out, since the walk would end at once and say
        // nothing about the sweep.
        if (gapTo(moving) < 1e-3) continue;
        const double expected = walkUntilContact(moving, direction, 8, gapTo);
        const auto found = sweepSolid(moving, direction, 8, triangle);
        ASSERT_EQ(found.has_value(), expected <= 8) << "case " << i;
        if (!found) continue;
        ++hits;
        // The walk stops at a gap of 1e-7, but at a grazing angle the way still left along the
        // path is much longer than that, hence the wider tolerance.
        ASSERT_NEAR(found->distance, expected, 2e-5) << "case " << i;
        ASSERT_LE(glm::dot(found->normal, direction), 0);

        const auto front = sweepFront(moving, direction, 8, triangle);
        // Faces seen almost edge-on count as not facing, so sweepFront must find nothing there
        // although sweepSolid did.
        const bool faces = glm::dot(glm::normalize(triangle.normal()), direction) < -1e-5;
        if (!faces) {
            ASSERT_FALSE(front);
        } else if (front) {
            ++fronts;
            ASSERT_NEAR(front->distance, expected, 2e-5) << "case " << i;
        }
    }
    EXPECT_GT(hits, 1000);
    EXPECT_GT(fronts, 400);
}

TEST_F(Shapes, SweptCapsulesHitCapsulesExactly) {
    int hits = 0;
    for (int i = 0; i < 2000; ++i) {
        const Capsule standing{point(1), i % 4 == 0 ? Vec(0) : point(1), 0.3};
        // With neither length nor radius the moving shape is a mere point, so the sweep has to
        // cope with a plain ray too.
        Capsule moving{point(4), i % 3 == 0 ? Vec(0) : point(0.8), i % 7 == 0 ? 0 : 0.2};
        if (i % 5 == 1) moving.half = standing.half * 0.5; // parallel
        const Vec direction = glm::normalize(standing.center + point(0.8) - moving.center);
        const auto gapTo = [&](const Capsule& at) {
            return gap(at, standing).distance - at.radius - standing.radius;
        };
        if (gapTo(moving) < 1e-3) continue;
        const double expected = walkUntilContact(moving, direction, 8, gapTo);
        const auto found = sweep(moving, direction, 8, standing);
        ASSERT_EQ(found.has_value(), expected <= 8) << "case " << i;
        if (!found) continue;
        ++hits;
        ASSERT_NEAR(found->distance, expected, 2e-5) << "case " << i;
        // A capsule of no size measures from the contact point to the axis of the standing one;
        // being one radius away means the point is on its surface.
        ASSERT_NEAR(gap({found->point, Vec(0), 0}, standing).distance, standing.radius, 1e-5);
    }
    EXPECT_GT(hits, 800);
}

TEST_F(Shapes, RaysHitSkewedBoxesOnTheirFaces) {
    // The three axes are not at right angles: the first two have a dot product of 0.4. The faces
    // are therefore slanted.
    const auto box = Box::make({1, 2, 3}, {Vec(1, 0.2, 0), Vec(0, 2, 0.5), Vec(0.3, 0, 0.7)});
    ASSERT_TRUE(box);
    int hits = 0;
    for (int i = 0; i < 2000; ++i) {
        const Vec from = box->center + point(6);
        const Vec direction = glm::normalize(box->center + point(1.5) - from);
        if (box->holds(from)) continue;
        std::optional<double> nearest;
        for (const Triangle& face : box->triangles()) {
            // The result is a fraction of the 20 m segment, so 0.25 stands for 5 m.
            const auto distance = crossFront(from, direction * 20.0, face);
            if (distance && (!nearest || *distance * 20 < *nearest)) nearest = *distance * 20;
        }
        const auto found = cast(from, direction, 20, *box);
        ASSERT_EQ(found.has_value(), nearest.has_value()) << "case " << i;
        if (!found) continue;
        ++hits;
        ASSERT_NEAR(found->distance, *nearest, 1e-9);
        ASSERT_LT(glm::dot(found->normal, direction), 0);
    }
    EXPECT_GT(hits, 1000);
}

} // namespace
