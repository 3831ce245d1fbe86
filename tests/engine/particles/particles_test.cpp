/*
 * Runs particle systems without a window and checks how many particles exist, where they are and
 * which vertices a camera would get. Most tests build settings, make a system from them and
 * advance its simulation directly, so time is exact and no frame loop is involved. The stall and
 * activation tests go through the global frame hook instead and take it out again at the end. A
 * fixed seed makes the random values repeatable. The expected numbers follow from the settings,
 * often with a single particle so that its bounds give its position.
 */
#include "engine/particles.h"

#include "engine/clock.h"
#include "engine/graphics/draw_list.h"
#include "engine/graphics/draw_state.h"
#include "engine/particles/simulation.h"
#include "engine/scene/frame_hooks.h"
#include "engine/space.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

namespace {

using namespace eng;

class Particles : public testing::Test {
protected:
    void TearDown() override { clearScene(); }

    // The seed is overwritten here, so a seed in the settings passed in has no effect; a test that
    // wants another one changes it on the system.
    static Ref<ParticleSystem> make(ParticleSettings settings, Object* parent = nullptr) {
        settings.seed = 7;
        return Object::create("effect", parent)->add<ParticleSystem>(std::move(settings));
    }
    static void advance(ParticleSystem& system, float seconds, float step = 1 / 60.0f) {
        // Rounding to whole steps matters: 0.1 s in steps of 1/60 s has to give six, even if the
        // division comes out slightly below.
        for (int i = 0; i < static_cast<int>(std::lround(seconds / step)); ++i)
            system.simulation().advance(step);
    }
    // Refers to the simulation's own list, so the system has to outlive it and a later advance may
    // change what it shows.
    static const std::vector<detail::Particle>& flying(const ParticleSystem& system) {
        return system.simulation().particles();
    }
    /// What a camera at (0, 1, -10) that looks along +z gets to draw.
    static std::vector<gfx::Vertex> vertices(ParticleSystem& system) {
        // Sets a material only where the test gave none.
        if (!system.material()) system.setMaterial(Material::create("Lumivex/VfxAdditive"));
        const Ref<Object> object = Object::create("camera");
        const Ref<Camera> camera = object->add<Camera>();
        object->setPosition({0, 1, -10});
        gfx::DrawList list;
        list.prepare(*camera);
        std::vector<gfx::Vertex> all = list.state().vertices;
        // Removes the camera at once, so repeated calls do not fill the scene with cameras.
        destroyNow(object.get());
        return all;
    }
};

// One schedule and the number of particles expected at rising times. The lifetime in the test is
// 100 s, far beyond the last time, so no particle dies and the counts are totals of what was
// emitted.
struct Emission {
    const char* name;
    float duration;
    bool loop;
    float delay, rate;
    std::vector<ParticleSettings::Burst> bursts;
    int limit;
    std::vector<std::pair<float, int>> counts; ///< after so many seconds
    bool endsThen;
};
// GoogleTest finds this by argument type and prints the name of a failing case instead of its raw
// bytes.
void PrintTo(const Emission& emission, std::ostream* out) { *out << emission.name; }

class Emissions : public Particles, public testing::WithParamInterface<Emission> {};

TEST_P(Emissions, AreEmittedOnSchedule) {
    const Emission& e = GetParam();
    ParticleSettings settings;
    settings.duration = e.duration;
    settings.loop = e.loop;
    settings.startDelay = e.delay;
    settings.rate = e.rate;
    settings.bursts = e.bursts;
    settings.limit = e.limit;
    settings.lifetime = 100;
    // The counts must not depend on the frame length. With 0.5 s steps, times such as 1.25 s or
    // 1.75 s fall inside a step and must still be honoured.
    for (const float step : {1 / 120.0f, 1 / 24.0f, 0.5f}) {
        const Ref<ParticleSystem> system = make(settings);
        float now = 0;
        for (const auto& [when, count] : e.counts) {
            // Time goes on from the previous check. Half a step of tolerance keeps the summed
            // rounding error from adding or losing a step.
            for (; now < when - step * 0.5f; now += step) system->simulation().advance(step);
            EXPECT_EQ(system->count(), count) << "after " << when << " s in steps of " << step;
        }
        EXPECT_EQ(system->emitting(), !e.endsThen) << "in steps of " << step;
    }
}

// In the case with a burst beyond the cycle, each 1 s cycle fires 1 particle at 0.25 s and 10 more
// at 1.25 s, when the next cycle is already running. After 1 s that makes 1, after 2 s 1 + 1 + 10
// = 12, after 3 s 23. A system that does not loop still fires a burst later than its duration, and
// it counts as emitting until then. The limit cuts a burst of 30 down to 20.
INSTANTIATE_TEST_SUITE_P(
    Particles, Emissions,
    testing::Values(Emission{"rate, once", 2, false, 0, 10, {}, 1000, {{1, 10}, {2, 20}, {4, 20}}, true},
                    Emission{"rate, looping", 2, true, 0, 10, {}, 1000, {{1, 10}, {5, 50}}, false},
                    Emission{"burst at once", 1, false, 0, 0, {{0, 5}}, 1000, {{0.5f, 5}, {3, 5}}, true},
                    Emission{"burst after the end",
                             0.5f,
                             false,
                             0,
                             0,
                             {{0, 1}, {1.75f, 2}},
                             1000,
                             {{1.5f, 1}, {2.5f, 3}},
                             true},
                    Emission{"bursts looping, one beyond the cycle",
                             1,
                             true,
                             0,
                             0,
                             {{0.25f, 1}, {1.25f, 10}},
                             1000,
                             {{1, 1}, {2, 12}, {3, 23}},
                             false},
                    Emission{"delay", 1, false, 1.25f, 0, {{0, 3}}, 1000, {{1, 0}, {3, 3}}, true},
                    Emission{"limit", 1, true, 0, 100, {{0, 30}}, 20, {{1, 20}, {3, 20}}, false}));

TEST_F(Particles, RateFollowsItsCurveAndTheDistanceMoved) {
    ParticleSettings settings;
    settings.rate = 100;
    settings.duration = 1;
    settings.lifetime = 100;
    // The rate climbs from 0 to 100 within the second, so the total after t seconds is 50 t²: 12.5
    // at half time and 50 at the end.
    settings.rateOverCycle = Curve::linear(0, 0, 1, 1);
    const Ref<ParticleSystem> rising = make(settings);
    advance(*rising, 0.5f);
    EXPECT_NEAR(rising->count(), 12, 1);
    advance(*rising, 0.5f);
    EXPECT_NEAR(rising->count(), 50, 1);

    ParticleSettings perMetre;
    perMetre.ratePerMetre = 4;
    perMetre.worldSpace = true;
    perMetre.lifetime = 100;
    const Ref<ParticleSystem> wheel = make(perMetre);
    // Standing still for a second emits nothing, as only distance counts here.
    advance(*wheel, 1);
    EXPECT_EQ(wheel->count(), 0);
    // Three metres at four per metre make 12 particles, one every 0.25 m, although the whole move
    // happens in a single step.
    wheel->object().setPosition({3, 0, 0});
    wheel->simulation().advance(1 / 60.0f);
    ASSERT_EQ(wheel->count(), 12);
    // Spread along the whole path, not bunched at its end.
    EXPECT_NEAR(flying(*wheel).front().position.x, 0.25f, 0.01f);
    EXPECT_NEAR(flying(*wheel).back().position.x, 3, 0.01f);
}

TEST_F(Particles, OneEffectAlwaysLooksTheSame) {
    ParticleSettings settings;
    settings.rate = 40;
    settings.bursts = {{0, 10}, {0.3f, 5}};
    settings.shape = EmitterShape::Sphere;
    settings.speed = {1, 3};
    settings.size = {0.1f, 0.5f};
    settings.gravity = 1;
    const Ref<ParticleSystem> smooth = make(settings), rough = make(settings);
    advance(*smooth, 1, 1 / 120.0f);
    advance(*rough, 1, 1 / 20.0f);
    // The two lists may be ordered differently, so particles are matched by their random size,
    // which does not change in flight here.
    const auto where = [](const ParticleSystem& system) {
        std::vector<std::pair<float, glm::vec3>> places;
        for (const auto& p : flying(system)) places.emplace_back(p.size.x, p.position);
        std::sort(places.begin(), places.end(),
                  [](const auto& a, const auto& b) { return a.first < b.first; });
        return places;
    };
    const auto a = where(*smooth), b = where(*rough);
    // 40 from the rate within one second, plus bursts of 10 and 5.
    ASSERT_EQ(a.size(), 55u);
    ASSERT_EQ(b.size(), a.size());
    for (std::size_t i = 0; i < a.size(); ++i) {
        // Sizes are drawn at birth and must match; positions are integrated over different steps
        // and may differ a little.
        EXPECT_FLOAT_EQ(a[i].first, b[i].first);
        EXPECT_LT(glm::distance(a[i].second, b[i].second), 0.01f);
    }
    // Another seed looks different.
    smooth->settings.seed = 8;
    // The second argument starts the effect over, so the new seed applies from the first particle
    // on.
    smooth->simulate(1, true);
    EXPECT_NE(where(*smooth).front().first, a.front().first);
}

TEST_F(Particles, WorldParticlesStayBehindLocalOnesFollow) {
    for (const bool world : {true, false}) {
        ParticleSettings settings;
        settings.bursts = {{0, 1}};
        settings.worldSpace = world;
        settings.speed = 1;
        const Ref<ParticleSystem> system = make(settings);
        system->object().setRotation(euler(0, 90, 0)); // its +z is the world's +x
        system->simulation().advance(0.5f);
        // Half a metre is flown before the move and half after it. Both kinds end at x = 1, but
        // only the local particle is carried along to z = 20.
        system->object().setPosition({0, 0, 20});
        system->simulation().advance(0.5f);
        const glm::vec3 middle = system->worldBounds().center;
        EXPECT_LT(glm::distance(middle, glm::vec3(1, 0, world ? 0 : 20)), 0.01f) << "world " << world;
    }
}

TEST_F(Particles, OwnScaleCountsNotTheParents) {
    const Ref<Object> parent = Object::create("parent");
    // If the parent's scale counted too, the distance and width below would be 30 instead of 3.
    parent->setLocalScale(10);
    for (const bool world : {true, false}) {
        ParticleSettings settings;
        settings.bursts = {{0, 1}};
        settings.speed = 1;
        settings.worldSpace = world;
        const Ref<ParticleSystem> system = make(settings, parent);
        system->object().setLocalScale(3);
        advance(*system, 1);
        const Bounds bounds = system->worldBounds();
        EXPECT_NEAR(bounds.center.z, 3, 0.01f);
        const auto drawn = vertices(*system);
        ASSERT_EQ(drawn.size(), 4u);
        EXPECT_NEAR(drawn[1].position.x - drawn[0].position.x, 3, 0.01f);
        // The next round draws the whole scene again and expects one quad, so this system has to
        // go first.
        destroyNow(&system->object());
    }
}

TEST_F(Particles, ForcesActInTheWorldsAxes) {
    for (const bool world : {true, false}) {
        ParticleSettings settings;
        settings.bursts = {{0, 1}};
        settings.worldSpace = world;
        settings.gravity = 1;
        // This velocity turns with the system: 2 m/s along its +z becomes 2 m down in one second.
        // Gravity ignores the rotation and adds 9.81 / 2 = 4.905 m.
        settings.velocity = {0, 0, 2};
        const Ref<ParticleSystem> system = make(settings);
        system->object().setRotation(euler(90, 0, 0)); // +z down
        advance(*system, 1);
        EXPECT_LT(glm::distance(system->worldBounds().center, glm::vec3(0, -2 - 4.905f, 0)), 0.01f);
    }
    ParticleSettings limited;
    limited.bursts = {{0, 1}};
    limited.speed = 9;
    limited.speedLimit = 1;
    limited.damping = 0.5f;
    const Ref<ParticleSystem> system = make(limited);
    advance(*system, 0.1f);
    // Damping takes half of the speed above the limit every 1/30 s, whatever the step. After 0.1 s
    // the excess of 8 has been halved three times, to 1, which leaves 2 m/s.
    EXPECT_NEAR(flying(*system)[0].velocity.z, 1 + 8 * std::pow(0.5f, 3.0f), 0.01f);
}

TEST_F(Particles, ShapesEmitWithinTheirVolume) {
    ParticleSettings settings;
    settings.bursts = {{0, 500}};
    settings.speed = 1;
    // Reads the settings by reference, so changes made between calls count. The tiny step fires
    // the burst but hardly moves anything, so positions are still the starting points. The list is
    // returned as a copy, because the system handle ends here.
    const auto start = [&](EmitterShape shape) {
        settings.shape = shape;
        const Ref<ParticleSystem> system = make(settings);
        system->simulation().advance(1e-5f);
        return flying(*system);
    };
    // Full edge lengths: positions reach 1 and 2 to either side, and the box is flat along z.
    settings.boxSize = {2, 4, 0};
    float widest = 0;
    for (const auto& p : start(EmitterShape::Box)) {
        EXPECT_LE(std::abs(p.position.x), 1.001f);
        EXPECT_LE(std::abs(p.position.y), 2.001f);
        EXPECT_NEAR(p.velocity.z, 1, 1e-4f);
        widest = std::max(widest, std::abs(p.position.y));
    }
    // Rules out an emitter that stays inside only because it bunches everything in the middle.
    EXPECT_GT(widest, 1.9f);

    settings.radius = 2;
    // A share of the radius: particles start in the outer quarter, between 1.5 and 2.
    settings.thickness = 0.25f;
    for (const EmitterShape shape : {EmitterShape::Sphere, EmitterShape::Circle}) {
        for (const auto& p : start(shape)) {
            const float far = glm::length(p.position);
            EXPECT_GT(far, 1.499f);
            EXPECT_LT(far, 2.001f);
            // Speed is 1, so the dot product over the distance is the cosine between flight and
            // the outward direction.
            EXPECT_GT(glm::dot(p.velocity, p.position) / far, 0.999f);
            EXPECT_TRUE(shape == EmitterShape::Sphere || p.position.z == 0);
        }
    }

    settings.coneAngle = 20;
    settings.radius = 0.1f;
    // The cone opens along +z, and this turns it upwards. The thickness set above still applies.
    settings.shapeRotation = {-90, 0, 0}; // up
    float widestAngle = 0;
    for (const auto& p : start(EmitterShape::Cone)) {
        const float angle = angleBetween(p.velocity, kUp);
        EXPECT_LT(angle, 20.1f);
        widestAngle = std::max(widestAngle, angle);
        EXPECT_LT(glm::length(p.position), 0.101f);
    }
    EXPECT_GT(widestAngle, 18);
}

TEST_F(Particles, StopLetsThemFinishAndPlayRestarts) {
    ParticleSettings settings;
    // The burst comes late on purpose: a count above zero proves that a cycle really ran for half
    // a second.
    settings.bursts = {{0.5f, 4}};
    settings.lifetime = 1;
    settings.playOnStart = false;
    const Ref<ParticleSystem> system = make(settings);
    advance(*system, 1);
    EXPECT_FALSE(system->alive());
    system->play();
    advance(*system, 0.6f);
    EXPECT_EQ(system->count(), 4);
    system->play(); // changes nothing while it plays
    // Stopping ends emission only; the four in flight live on.
    system->stop();
    EXPECT_TRUE(system->alive());
    system->play();
    advance(*system, 0.6f);
    // The first four are 0.7 s old by now and still alive, and the restarted cycle has added four
    // more.
    EXPECT_EQ(system->count(), 8);
    system->stop();
    advance(*system, 1.1f);
    EXPECT_FALSE(system->alive());
    // Without particles the bounds shrink to a point.
    EXPECT_EQ(system->worldBounds().extents, glm::vec3(0));
    // Simulating from the start works on a stopped system too, and 0.55 s is just past the burst.
    system->simulate(0.55f, true);
    EXPECT_EQ(system->count(), 4);
}

TEST_F(Particles, SurviveALongStall) {
    ParticleSettings settings;
    settings.loop = false;
    settings.duration = 10;
    settings.bursts = {{9, 3}};
    const Ref<ParticleSystem> system = make(settings);
    detail::installParticles();
    // Calls the installed hook, and hides the fixture's helper of the same name.
    const auto& advance = detail::frameHooks().advanceParticles;
    // Eight hours in one call must be cut to less than the 10 s duration, or the effect would be
    // over unseen. The following 5 s then reach the burst at 9 s.
    advance(8 * 3600);
    EXPECT_TRUE(system->emitting());
    advance(5);
    EXPECT_EQ(system->count(), 3);
    detail::frameHooks().advanceParticles = nullptr;
}

TEST_F(Particles, DisablingTheComponentDiffersFromDeactivatingTheObject) {
    ParticleSettings settings;
    settings.rate = 10;
    settings.lifetime = 100;
    settings.playOnStart = false;
    const Ref<ParticleSystem> system = make(settings);
    system->play();
    detail::installParticles();
    // At 0.1 s a frame and 10 particles a second, a running system gains about one per frame.
    clocks::fixFrameTime(0.1f);
    runFrame();
    runFrame();
    const int before = system->count();
    // A disabled component goes on simulating and is merely not drawn; a deactivated object loses
    // its particles.
    system->setEnabled(false);
    runFrame();
    EXPECT_GT(system->count(), before);
    EXPECT_TRUE(vertices(*system).empty());
    system->setEnabled(true);
    system->object().setActive(false);
    runFrame();
    EXPECT_EQ(system->count(), 0);
    system->object().setActive(true);
    runFrame();
    EXPECT_GT(system->count(), 0) << "what looped begins anew";

    // Neither a time scale of zero nor a halted game may add particles.
    setTimeScale(0);
    const int paused = system->count();
    for (int i = 0; i < 5; ++i) runFrame();
    EXPECT_EQ(system->count(), paused);
    setTimeScale(1);
    setPlaying(false);
    runFrame();
    EXPECT_EQ(system->count(), paused);
    setPlaying(true);
    // Clock and hook are global, so both are put back for the tests that follow.
    clocks::fixFrameTime(0);
    detail::frameHooks().advanceParticles = nullptr;
}

// A render mode and the two edges expected of its quad, measured from vertex 0 to vertex 1 and
// from vertex 0 to vertex 2.
struct Look {
    const char* name;
    ParticleRenderMode renderMode;
    float rotation;
    glm::vec3 right, up; ///< of the surface, from edge to edge
};
void PrintTo(const Look& look, std::ostream* out) { *out << look.name; }

class Looks : public Particles, public testing::WithParamInterface<Look> {};

TEST_P(Looks, AreOrientedByTheirRenderMode) {
    const Look& want = GetParam();
    ParticleSettings settings;
    settings.bursts = {{0, 1}};
    settings.size = 1;
    settings.height = 2;
    settings.speed = 4;
    // Cancels the 4 m/s along +z, so the particle stays at the origin and the edges are easy to
    // predict.
    settings.velocity = {0, 0, -4};
    settings.renderMode = want.renderMode;
    settings.rotation = want.rotation;
    settings.lengthFactor = 3;
    // Only the stretched case uses these: 3 times the size of 1, plus 0.25 times 4 m/s, gives a
    // ribbon 4 long.
    settings.speedFactor = 0.25f;
    if (want.renderMode == ParticleRenderMode::Stretched)
        settings.velocity = {4, 0, -4}; // to the right at 4 m/s
    settings.colorOverLife = Gradient(Color(1, 0.5f, 0, 1), Color(1, 0.5f, 0, 0));
    settings.lifetime = 2;
    const Ref<ParticleSystem> system = make(settings);
    // Half of the 2 s lifetime, so alpha has faded from 1 to about a half.
    system->simulation().advance(1);
    const auto drawn = vertices(*system);
    ASSERT_EQ(drawn.size(), 4u);
    const glm::vec3 right = drawn[1].position - drawn[0].position, up = drawn[2].position - drawn[0].position;
    EXPECT_LT(glm::distance(right, want.right), 0.02f) << right.x << " " << right.y << " " << right.z;
    EXPECT_LT(glm::distance(up, want.up), 0.02f) << up.x << " " << up.y << " " << up.z;
    EXPECT_EQ(drawn[0].color.r, 255);
    EXPECT_EQ(drawn[0].color.g, 128);
    EXPECT_NEAR(drawn[0].color.a, 128, 1);
    const Bounds bounds = system->worldBounds();
    // The bounds have to cover the corners, not just the particle's centre.
    for (const auto& vertex : drawn) EXPECT_TRUE(bounds.contains(vertex.position));
}

// The stretched particle is at (4, 0, 0) after one second, seen from (0, 1, -10). Its side vector
// is +x crossed with the view direction (4, -1, 10), which is (0, -10, -1), or (0, -0.995,
// -0.0995) at length 1. In the turned case a quarter turn clockwise sends right to down and up to
// right.
INSTANTIATE_TEST_SUITE_P(
    Particles, Looks,
    testing::Values(
        Look{"facing", ParticleRenderMode::Facing, 0, {1, 0, 0}, {0, 2, 0}},
        Look{"facing, turned clockwise", ParticleRenderMode::Facing, eng::kPi / 2, {0, -1, 0}, {2, 0, 0}},
        Look{"upright", ParticleRenderMode::Upright, 0, {1, 0, 0}, {0, 2, 0}},
        Look{"flat", ParticleRenderMode::Flat, 0, {1, 0, 0}, {0, 0, 2}},
        // Along +x; from below the eye the ribbon's side vector is up or down.
        Look{"stretched", ParticleRenderMode::Stretched, 0, {0, -0.995f, -0.0995f}, {4, 0, 0}}));

TEST_F(Particles, MeshParticlesTurnAboutTheSystemsY) {
    Mesh::Data data;
    data.positions = {{0, 0, 0}, {0, 0, 1}, {0, 1, 0}};
    data.submeshes = {{0, 1, 2}};
    ParticleSettings settings;
    // Two particles, so the test also covers how the second copy of the mesh is placed.
    settings.bursts = {{0, 2}};
    settings.renderMode = ParticleRenderMode::Mesh;
    settings.mesh = Mesh::create(std::move(data));
    settings.rotation = eng::kPi / 2;
    settings.size = 2;
    const Ref<ParticleSystem> system = make(settings);
    system->simulation().advance(0.1f);
    const auto drawn = vertices(*system);
    ASSERT_EQ(drawn.size(), 6u);
    // Vertices 3 to 5 are the second particle's. The mesh point (0, 0, 1) doubles with the size
    // and a quarter turn about y takes it to +x; the point on the axis only doubles.
    EXPECT_LT(glm::distance(drawn[4].position, glm::vec3(2, 0, 0)), 1e-4f);
    EXPECT_LT(glm::distance(drawn[5].position, glm::vec3(0, 2, 0)), 1e-4f);
}

TEST_F(Particles, SheetsPlayFromTheTopLeftRowByRow) {
    ParticleSettings settings;
    settings.bursts = {{0, 1}};
    settings.columns = 4;
    settings.rows = 2;
    settings.sheetCycles = 1;
    // Eight frames over 8 s are one frame per second.
    settings.lifetime = 8;
    const Ref<ParticleSystem> system = make(settings);
    const std::vector<glm::vec2> corners{{0, 0.5f}, {0.25f, 0.5f}, {0.5f, 0.5f}, {0.75f, 0.5f},
                                         {0, 0},    {0.25f, 0},    {0.5f, 0},    {0.75f, 0}};
    for (const glm::vec2& corner : corners) {
        // Looks at the middle of each frame's second, away from the change, then moves on to its
        // end.
        system->simulation().advance(0.5f);
        const auto drawn = vertices(*system);
        EXPECT_EQ(drawn.at(0).uv, corner);
        // Vertex 3 is the corner opposite vertex 0, one cell of 1/4 by 1/2 further. V grows
        // upwards, which is why the top row begins at 0.5.
        EXPECT_EQ(drawn.at(3).uv, corner + glm::vec2(0.25f, 0.5f));
        system->simulation().advance(0.5f);
    }
    // A still one keeps the frame that it began with, wrapped.
    ParticleSettings still = settings;
    still.sheetCycles = 0;
    // Counted in whole sheets: 1.3 times 8 is 10.4, so frame 10, which wraps to 2, the third in
    // the top row.
    still.firstFrame = 1.3f;
    system->settings = still;
    system->simulate(5, true);
    EXPECT_EQ(vertices(*system).at(0).uv, glm::vec2(0.5f, 0.5f));
}

} // namespace
