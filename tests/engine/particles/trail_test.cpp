/*
 * Checks the ribbons that trails and lines hand to the renderer. A trail collects points as it is
 * advanced and lets them expire with age, while a line shows the points it is given. The tests
 * advance trails by hand and read the vertices a camera would draw, two for each point along the
 * ribbon. Widths, colours and ends are then compared with values worked out from the settings.
 */
#include "engine/trail.h"

#include "engine/graphics/draw_list.h"
#include "engine/graphics/draw_state.h"

#include <gtest/gtest.h>

namespace {

using namespace eng;

class Trails : public testing::Test {
protected:
    void SetUp() override {
        camera = Object::create("camera")->add<Camera>();
        // The ribbons lie around z = 0, ten units in front of the camera, so they are seen face
        // on.
        camera->object().setPosition({0, 0, -10});
    }
    void TearDown() override { clearScene(); }

    std::vector<gfx::Vertex> vertices() const {
        gfx::DrawList list;
        list.prepare(*camera);
        return list.state().vertices;
    }
    static Ref<Material> material() { return Material::create("Lumivex/VfxAdditive"); }

    Ref<Camera> camera;
};

TEST_F(Trails, FollowsTheObjectAndFadesFromTheTail) {
    const Ref<TrailRenderer> trail = Object::create("trail")->add<TrailRenderer>(material());
    trail->time = 1;
    trail->width = 0.5f;
    trail->widthCurve = Curve::linear(0, 1, 1, 0.1f);
    trail->color = Gradient(Color(1, 1, 1, 1), Color(1, 1, 1, 0));
    EXPECT_EQ(trail->worldBounds().extents, glm::vec3(0));
    for (int i = 0; i <= 40; ++i) {
        // Moves 0.1 per 0.05 s, or 2 units a second, and ends at x = 4. With a time of 1 s the
        // tail is therefore near x = 2, give or take one step.
        trail->object().setPosition({0.1f * static_cast<float>(i), 0, 0});
        trail->advance(0.05f);
    }
    const auto drawn = vertices();
    ASSERT_GT(drawn.size(), 4u);
    // The head stands at the object, wide and opaque; the tail where the object was one second ago.
    EXPECT_NEAR(drawn[0].position.x, 4, 1e-3f);
    EXPECT_NEAR(glm::distance(drawn[0].position, drawn[1].position), 0.5f, 1e-3f);
    EXPECT_EQ(drawn[0].color.a, 255);
    EXPECT_EQ(drawn[0].uv.x, 0);
    EXPECT_NEAR(drawn.back().position.x, 2, 0.11f);
    // The width of 0.5 times the curve's last value of 0.1.
    EXPECT_NEAR(glm::distance(drawn.back().position, drawn[drawn.size() - 2].position), 0.05f, 1e-3f);
    EXPECT_EQ(drawn.back().color.a, 0);
    EXPECT_EQ(drawn.back().uv.x, 1);
    const Bounds bounds = trail->worldBounds();
    for (const auto& vertex : drawn) EXPECT_TRUE(bounds.contains(vertex.position));

    trail->emitting = false;
    // 1.25 s without new points is longer than the trail's time, so the last one expires too.
    for (int i = 0; i < 25; ++i) trail->advance(0.05f);
    EXPECT_EQ(trail->pointCount(), 0);
    EXPECT_TRUE(vertices().empty());
}

TEST_F(Trails, ShowsGivenPointsAtOnceWithoutRunningBackToItsObject) {
    const Ref<TrailRenderer> trail = Object::create("tracer")->add<TrailRenderer>(material());
    trail->time = 0.5f;
    const std::vector<glm::vec3> arc{{0, 0, 0}, {1, 1, 0}, {2, 1.2f, 0}, {3, 1, 0}};
    trail->clear();
    // These points arrive together and so age together, unlike those left by a moving object.
    trail->add(arc);
    EXPECT_EQ(trail->pointCount(), 4);
    trail->advance(0.1f);
    auto drawn = vertices();
    // Four points at two vertices each: advancing must not add a fifth at the object, which still
    // stands at the origin.
    ASSERT_EQ(drawn.size(), 8u);
    EXPECT_NEAR(drawn[0].position.x, 3, 0.5f);
    // It fades as a whole, softly.
    EXPECT_EQ(drawn[0].color.a, 255);
    // 0.4 s of 0.5 s have passed, so the fade is past its half; the next 0.2 s end it.
    trail->advance(0.3f);
    drawn = vertices();
    EXPECT_GT(drawn[0].color.a, 0);
    EXPECT_LT(drawn[0].color.a, 128);
    trail->advance(0.2f);
    EXPECT_TRUE(vertices().empty());
}

TEST_F(Trails, ADeactivatedObjectLeavesNoStreak) {
    const Ref<TrailRenderer> trail = Object::create("trail")->add<TrailRenderer>(material());
    trail->advance(0.1f);
    trail->object().setPosition({1, 0, 0});
    trail->advance(0.1f);
    EXPECT_FALSE(vertices().empty());
    trail->object().setActive(false);
    // Joined to the old points, this jump would draw a streak 49 units long.
    trail->object().setPosition({50, 0, 0});
    trail->object().setActive(true);
    trail->advance(0.1f);
    EXPECT_TRUE(vertices().empty());
}

TEST_F(Trails, LinesRunThroughTheirPoints) {
    const Ref<LineRenderer> line = Object::create("line")->add<LineRenderer>(material());
    line->object().setPosition({0, 2, 0});
    line->points = {{-1, 0, 0}, {1, 0, 0}};
    line->startWidth = 0.2f;
    line->endWidth = 0.4f;
    line->startColor = {1, 0, 0, 1};
    line->endColor = {0, 0, 1, 0.5f};
    auto drawn = vertices();
    ASSERT_EQ(drawn.size(), 4u);
    // Half the width to either side: 0.1 above the first point, and 0.2 below the last one. The
    // object's height of 2 does not count, as the points are in world space.
    EXPECT_LT(glm::distance(drawn[0].position, glm::vec3(-1, 0.1f, 0)), 1e-3f);
    EXPECT_LT(glm::distance(drawn[3].position, glm::vec3(1, -0.2f, 0)), 1e-3f);
    EXPECT_EQ(drawn[0].color, (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(drawn[3].color, (Pixel{0, 0, 255, 128}));

    line->worldSpace = false;
    // Now the points are relative to the object, so its height of 2 is added to the half width of
    // 0.1.
    EXPECT_NEAR(vertices().at(0).position.y, 2.1f, 1e-2f);

    // A closed one comes back to where it began; bends get rounder with more corners.
    line->points = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    line->closed = true;
    line->startWidth = line->endWidth = 0.2f;
    drawn = vertices();
    // Four points and the first one again, two vertices each.
    ASSERT_EQ(drawn.size(), 10u);
    EXPECT_LT(glm::distance(drawn[0].position, drawn[8].position), 1e-4f);
    line->cornerVertices = 3;
    drawn = vertices();
    // Each of the four corners now takes five pairs, and one more pair closes the loop: 21 pairs,
    // 42 vertices.
    EXPECT_EQ(drawn.size(), 2u * (4 * 5 + 1));
    // Walks along one edge of the ribbon: neighbouring pairs must not coincide, even in the
    // rounded corners.
    for (std::size_t i = 2; i < drawn.size(); i += 2)
        EXPECT_GT(glm::distance(drawn[i].position, drawn[i - 2].position), 1e-4f);
}

} // namespace
