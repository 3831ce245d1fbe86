/*
 * Tests the scene queries (rays, sphere and capsule casts, overlaps) against box, sphere, capsule
 * and mesh colliders. Small builders turn quads into meshes and place them, and many tests reduce
 * a query to the sorted distances of a ray straight down, so a scene can be checked as a short
 * list of numbers. Other tests compare two queries with each other over random scenes, where no
 * expected values could be written by hand. The fixture clears the scene after each test, since
 * colliders stay in it otherwise and would be hit by the next one.
 */
#include "engine/physics.h"
#include "engine/random.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

using namespace eng;
using testing::ElementsAre;
using testing::FloatNear;
using testing::UnorderedElementsAre;

constexpr float kNan = std::numeric_limits<float>::quiet_NaN();

/// Quads by their corners, clockwise as seen from the front.
Ref<Mesh> quads(const std::vector<std::array<glm::vec3, 4>>& corners) {
    Mesh::Data data;
    data.submeshes.emplace_back();
    for (const auto& quad : corners) {
        // Taken before the corners are inserted, so it is the index of this quad's first corner.
        // The second quad starts at 4 and gets the triangles 4 5 6 and 4 6 7; both contain its
        // corners 0 and 2, the shared diagonal.
        const auto first = static_cast<std::uint32_t>(data.positions.size());
        data.positions.insert(data.positions.end(), quad.begin(), quad.end());
        for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) data.submeshes[0].push_back(first + i);
    }
    return Mesh::create(std::move(data), "quads");
}

/// Facing up, `half` metres to each side.
std::array<glm::vec3, 4> floorAt(float y, float half = 10, glm::vec2 middle = {0, 0}) {
    // The second component of middle is a world z, not a height. A half of 2 around {5, 1} covers
    // x from 3 to 7 and z from -1 to 3.
    return {glm::vec3(middle.x - half, y, middle.y - half), glm::vec3(middle.x - half, y, middle.y + half),
            glm::vec3(middle.x + half, y, middle.y + half), glm::vec3(middle.x + half, y, middle.y - half)};
}
/// At z, facing -z.
std::array<glm::vec3, 4> wallAt(float z, float half = 10) {
    return {glm::vec3(-half, -half, z), glm::vec3(-half, half, z), glm::vec3(half, half, z),
            glm::vec3(half, -half, z)};
}

class Physics : public testing::Test {
protected:
    ~Physics() override { clearScene(); }

    static Ref<Object> place(const glm::vec3& at, std::string_view name = {}) {
        const Ref<Object> object = Object::create(name);
        object->setPosition(at);
        return object;
    }
    static Ref<MeshCollider> solid(const Ref<Mesh>& mesh, const glm::vec3& at = {}) {
        return place(at)->add<MeshCollider>(mesh);
    }
    static std::vector<float> distances(const std::vector<Hit>& hits) {
        std::vector<float> all;
        for (const Hit& hit : hits) all.push_back(hit.distance);
        return all;
    }
    static std::vector<float> down(const glm::vec3& from, const QueryFilter& filter = {}) {
        // Sorted here so that the tests do not depend on the order in which raycastAll reports its
        // hits.
        std::vector<float> all = distances(raycastAll({from, -kUp}, 100, filter));
        std::sort(all.begin(), all.end());
        return all;
    }
    // A NaN in either vector makes the length NaN and the comparison false, so it fails the test
    // instead of slipping through.
    static void expectNear(const glm::vec3& a, const glm::vec3& b, float tolerance = 1e-4f) {
        EXPECT_LE(glm::length(a - b), tolerance) << a.x << " " << a.y << " " << a.z;
    }
};

TEST_F(Physics, RaysHitEveryKindOfCollider) {
    place({0, 0, 0})->add<BoxCollider>(glm::vec3(0, 1, 0), glm::vec3(2));
    place({10, 0, 0})->add<SphereCollider>(glm::vec3(0, 1, 0), 0.5f);
    place({20, 0, 0})->add<CapsuleCollider>(glm::vec3(0, 1, 0), 0.5f, 3.0f);
    solid(quads({floorAt(1, 2)}), {30, 0, 0});
    struct Case {
        float x, top;
        ColliderKind kind;
    };
    // The tops follow from centre and size: the capsule of height 3 around y = 1 ends at 1 + 1.5 =
    // 2.5, so a ray from 10 meets it after 7.5. Shortened by 0.01, the same ray must miss.
    for (const Case& c : {Case{0, 2, ColliderKind::Box}, Case{10, 1.5f, ColliderKind::Sphere},
                          Case{20, 2.5f, ColliderKind::Capsule}, Case{30, 1, ColliderKind::Mesh}}) {
        Hit hit;
        ASSERT_TRUE(raycast({{c.x, 10, 0}, -kUp}, 100, hit));
        EXPECT_NEAR(hit.distance, 10 - c.top, 1e-4f);
        EXPECT_EQ(hit.collider->kind(), c.kind);
        expectNear(hit.point, {c.x, c.top, 0});
        expectNear(hit.normal, kUp);
        EXPECT_FALSE(raycast({{c.x, 10, 0}, -kUp}, 10 - c.top - 0.01f)); // too short
    }
}

TEST_F(Physics, CollidersFollowTheWholeTransform) {
    const Ref<Object> parent = place({5, 0, 0});
    parent->setRotation(euler(0, 90, 0));
    parent->setLocalScale({1, 2, 3});
    const Ref<Object> child = Object::create("box", parent);
    // The parent's scale turns (0, 1, 1) into (0, 2, 3), its rotation takes +z to +x and gives (3,
    // 2, 0), and its position adds 5 in x. The unit box becomes 1 x 2 x 3 and, once turned, 3 x 2
    // x 1 in world axes.
    child->setLocalPosition({0, 1, 1}); // at (8, 2, 0)
    const Ref<BoxCollider> box = child->add<BoxCollider>();
    expectNear(box->worldBounds().center, {8, 2, 0});
    expectNear(box->worldBounds().size(), {3, 2, 1});
    // The box ends at x = 8 + 1.5 = 9.5, so 9.4 is still on it and 9.6 is not. Its top is at 3,
    // which is 7 below the start of the ray.
    EXPECT_THAT(down({9.4f, 10, 0.4f}), ElementsAre(FloatNear(7, 1e-4f)));
    EXPECT_TRUE(down({9.6f, 10, 0}).empty());
    // The bounds can still be asked for while the object is inactive.
    child->setActive(false);
    expectNear(box->worldBounds().center, {8, 2, 0});
}

TEST_F(Physics, QueriesSeeTheSceneAsItIsNow) {
    const Ref<Object> top = place({0, 0, 0});
    const Ref<Object> floor = Object::create("floor", top);
    const Ref<Mesh> mesh = quads({floorAt(0, 2)});
    const Ref<MeshCollider> collider = floor->add<MeshCollider>(mesh);
    EXPECT_THAT(down({0, 5, 0}), ElementsAre(5));
    // No frame runs between a change and the next query, so the query itself has to notice that an
    // ancestor has moved.
    top->setPosition({0, 1, 0}); // by an ancestor
    EXPECT_THAT(down({0, 5, 0}), ElementsAre(4));
    top->setPosition({50, 1, 0});
    EXPECT_TRUE(down({0, 5, 0}).empty());
    EXPECT_THAT(down({50, 5, 0}), ElementsAre(4));
    top->setPosition({0, 2, 0});

    collider->setEnabled(false);
    EXPECT_TRUE(down({0, 5, 0}).empty());
    collider->setEnabled(true);
    top->setActive(false);
    EXPECT_TRUE(down({0, 5, 0}).empty());
    // Moved while inactive: once active again, the floor must be found at its new height, 5 - 3 =
    // 2 below the ray, and not where it was last seen.
    top->setPosition({0, 3, 0});
    top->setActive(true);
    EXPECT_THAT(down({0, 5, 0}), ElementsAre(2));

    // The collider keeps the same mesh object and has to follow its new content. The object stands
    // at y = 3, so the floor is now at 2, and x = 25 is reached only by the larger one.
    mesh->setData(Mesh::Data(quads({floorAt(-1, 30)})->data())); // larger and lower
    EXPECT_THAT(down({25, 5, 0}), ElementsAre(3));

    destroy(top); // counts as gone before the frame ends
    EXPECT_TRUE(down({0, 5, 0}).empty());
    const Ref<MeshCollider> next = solid(quads({floorAt(0)}));
    EXPECT_THAT(down({0, 5, 0}), ElementsAre(5));
    destroy(next);
    EXPECT_TRUE(down({0, 5, 0}).empty());
    const Ref<MeshCollider> last = solid(quads({floorAt(0)}));
    EXPECT_THAT(down({0, 5, 0}), ElementsAre(5));
    // Only the mesh is destroyed here, the collider stays. It must stop being hit at once and
    // still be harmless after the frame has ended.
    destroy(last->mesh());
    EXPECT_TRUE(down({0, 5, 0}).empty());
    runFrame();
    EXPECT_TRUE(down({0, 5, 0}).empty());
}

TEST_F(Physics, OnlyFrontFacesAreHit) {
    const Ref<MeshCollider> roof = solid(quads({floorAt(3)}));
    EXPECT_TRUE(raycast({{0, 5, 0}, -kUp}, 10));
    EXPECT_FALSE(raycast({{0, 0, 0}, kUp}, 10)); // the underside
    EXPECT_FALSE(sphereCastAll({{0, 0, 0}, kUp}, 0.3f, 10).size());
    // A mirror keeps fronts and normals outside.
    roof->object().setLocalScale({-1, 1, 1});
    Hit hit;
    ASSERT_TRUE(raycast({{1, 5, 2}, -kUp}, 10, hit));
    expectNear(hit.normal, kUp);
    EXPECT_FALSE(raycast({{0, 0, 0}, kUp}, 10));
    ASSERT_TRUE(sphereCast({{1, 5, 2}, -kUp}, 0.5f, 10, hit));
    expectNear(hit.normal, kUp);
    // The roof is now at y = -3 and faces down, so a ray from below meets its front.
    roof->object().setLocalScale({1, -1, 1}); // turned over
    EXPECT_FALSE(raycast({{0, 5, 0}, -kUp}, 10));
    EXPECT_TRUE(raycast({{0, -5, 0}, kUp}, 10));
}

TEST_F(Physics, AllHitsGivesEveryFrontFaceOnce) {
    // Roof and floors are one mesh; the ray runs through the edge between two triangles and a corner of four.
    solid(quads({floorAt(0), floorAt(3), floorAt(6, 5, {5, 5}), floorAt(6, 5, {-5, 5}),
                 floorAt(6, 5, {5, -5}), floorAt(6, 5, {-5, -5})}));
    // At the origin the ray meets the diagonals of the two large floors and the point where the
    // four small ones touch. Up to four triangles or more share that point, yet each height may
    // count only once.
    EXPECT_THAT(down({0, 10, 0}),
                ElementsAre(FloatNear(4, 1e-4f), FloatNear(7, 1e-4f), FloatNear(10, 1e-4f)));
    // With x equal to z this ray lies on the diagonal of every quad it meets, so each height is
    // again shared by two triangles.
    EXPECT_THAT(down({2, 10, 2}),
                ElementsAre(FloatNear(4, 1e-4f), FloatNear(7, 1e-4f), FloatNear(10, 1e-4f)));
    EXPECT_THAT(down({0, 2, 0}), ElementsAre(FloatNear(2, 1e-4f))); // from under a roof the floor is hit
}

TEST_F(Physics, NoRaySlipsThroughASeam) {
    Mesh::Data data;
    data.submeshes.emplace_back();
    for (int x = 0; x <= 20; ++x) {
        for (int z = 0; z <= 20; ++z) {
            // Neighbouring points differ in height by up to 0.3, so the triangles are tilted
            // against each other. The last row and column add points but no cells, hence the
            // continue after this line.
            data.positions.emplace_back(0.37f * static_cast<float>(x),
                                        0.1f * static_cast<float>((x * 7 + z * 5) % 4),
                                        0.41f * static_cast<float>(z));
            if (x == 20 || z == 20) continue;
            // Points are stored column by column, 21 to a column: i + 1 is the next one in z, i +
            // 21 the next in x, and i + 22 the one diagonally across.
            const auto i = static_cast<std::uint32_t>(x * 21 + z);
            for (const std::uint32_t corner : {i, i + 1, i + 22, i, i + 22, i + 21})
                data.submeshes[0].push_back(corner);
        }
    }
    // Copied because the mesh takes the data over in the next line, while the rays are aimed at
    // the same points later.
    const std::vector<glm::vec3> corners = data.positions;
    solid(Mesh::create(std::move(data)));
    for (std::size_t x = 1; x < 20; ++x) {
        for (std::size_t z = 1; z < 20; ++z) {
            const glm::vec3 a = corners[x * 21 + z], b = corners[x * 21 + z + 1];
            // At 0 the ray aims at a point where six triangles meet, otherwise at an edge between
            // two. The rim of the grid is left out, since a ray there may rightly miss.
            for (const float t : {0.0f, 0.3f, 0.5f}) {
                const glm::vec3 target = a + (b - a) * t;
                EXPECT_EQ(down(target + kUp * 50.0f).size(), 1u) << x << " " << z << " " << t;
            }
        }
    }
}

TEST_F(Physics, LayersAndTriggers) {
    const Ref<BoxCollider> box = place({0, 0, 0})->add<BoxCollider>();
    // The default filter leaves this layer out, but a filter with kAllLayers still finds it. The
    // second value of a filter says whether triggers count.
    box->object().setLayer(layers::kIgnoredByQueries);
    EXPECT_TRUE(down({0, 5, 0}).empty());
    EXPECT_EQ(down({0, 5, 0}, {kAllLayers, false}).size(), 1u);
    box->object().setLayer(7);
    EXPECT_EQ(down({0, 5, 0}).size(), 1u);
    EXPECT_TRUE(down({0, 5, 0}, {layerBit(6), false}).empty());
    box->setTrigger(true);
    EXPECT_TRUE(down({0, 5, 0}).empty());
    EXPECT_FALSE(capsuleOverlaps({0, 0, 0}, {0, 1, 0}, 0.2f));
    EXPECT_EQ(down({0, 5, 0}, {kAllLayers, true}).size(), 1u);
}

TEST_F(Physics, AFullBufferKeepsTheNearest) {
    std::vector<std::array<glm::vec3, 4>> floors;
    // Gives the heights 0 to 11 once each, but shuffled: 0, 5, 10, 3, 8 and so on. If the buffer
    // just kept the first four hits found, the result would be wrong.
    for (int i = 0; i < 12; ++i) floors.push_back(floorAt(static_cast<float>((i * 5) % 12)));
    solid(quads(floors));
    std::array<Hit, 4> hits;
    // From y = 20 the four highest floors, 11 down to 8, are 9 to 12 away. The other eight have to
    // give way to them.
    ASSERT_EQ(raycastAll({{1, 20, 2}, -kUp}, 100, hits), 4);
    std::vector<float> found = distances({hits.begin(), hits.end()});
    std::sort(found.begin(), found.end());
    EXPECT_THAT(found, ElementsAre(FloatNear(9, 1e-3f), FloatNear(10, 1e-3f), FloatNear(11, 1e-3f),
                                   FloatNear(12, 1e-3f)));
    // A sphere cast joins parallel faces of one mesh into a single hit, so twelve floors give one
    // result: the topmost, met 0.25 earlier than by the ray.
    ASSERT_EQ(sphereCastAll({{1, 20, 2}, -kUp}, 0.25f, 100, hits), 1); // one facing: its first contact
    EXPECT_NEAR(hits[0].distance, 8.75f, 1e-4f);
}

TEST_F(Physics, TheNearestOfAllHitsIsFoundAlone) {
    // A fixed seed, so a failing case comes back on the next run.
    Random random(3);
    for (int mesh = 0; mesh < 4; ++mesh) {
        std::vector<std::array<glm::vec3, 4>> floors;
        for (int i = 0; i < 60; ++i)
            floors.push_back(floorAt(random.range(-9.0f, 9.0f), random.range(0.5f, 4.0f),
                                     {random.range(-9.0f, 9.0f), random.range(-9.0f, 9.0f)}));
        solid(quads(floors));
    }
    int found = 0;
    for (int i = 0; i < 2000; ++i) {
        const Ray ray(random.onSphere() * 12.0f, random.onSphere());
        const std::vector<Hit> all = raycastAll(ray, 30);
        Hit nearest;
        // Compares the search for the nearest hit, which may skip whatever lies farther than what
        // it has, with the full list. The distances must be equal to the last bit, not just close.
        ASSERT_EQ(raycast(ray, 30, nearest), !all.empty());
        if (all.empty()) continue;
        ++found;
        ASSERT_EQ(nearest.distance, std::ranges::min(distances(all)));
    }
    // Makes sure that enough rays hit something; with only misses the comparison above would prove
    // little.
    EXPECT_GT(found, 200);
}

TEST_F(Physics, AnyHitIsFoundIfOneIsAccepted) {
    Random random(5);
    const auto somewhere = [&] { return random.insideSphere() * 9.0f; };
    for (int i = 0; i < 12; ++i) {
        std::vector<std::array<glm::vec3, 4>> floors;
        for (int k = 0; k < 12; ++k)
            floors.push_back(floorAt(random.range(-9.0f, 9.0f), 3, glm::vec2(somewhere())));
        solid(quads(floors));
        place(somewhere())->add<BoxCollider>();
        place(somewhere())->add<CapsuleCollider>();
    }
    // Refuses many hits on purpose. A search that stops at the first hit without asking would say
    // yes too often, and one that asks only about the nearest would say no too often.
    const HitTest accepts = [](const Hit& hit) { return hit.point.x > 0 && hit.normal.y > 0; };
    const auto accepted = [&](const Ray& ray, float distance) {
        return std::ranges::any_of(raycastAll(ray, distance), accepts);
    };
    int found = 0;
    for (int i = 0; i < 2000; ++i) {
        const glm::vec3 from = somewhere(), to = somewhere();
        const float length = glm::distance(from, to);
        const bool forth = accepted({from, to - from}, length), back = accepted({to, from - to}, length);
        ASSERT_EQ(raycastAny({from, to - from}, length, accepts), forth);
        // A line has no direction, so linecastAny must also find what is met only on the way back:
        // a floor crossed from below shows its front to the reversed ray alone.
        ASSERT_EQ(linecastAny(from, to, accepts), forth || back);
        found += forth ? 1 : 0;
    }
    EXPECT_GT(found, 200);
    EXPECT_LT(found, 1800);
}

TEST_F(Physics, SolidsThatContainTheOriginAreNotReported) {
    place({0, 0, 0})->add<BoxCollider>(kZero, glm::vec3(4));
    place({0, 0, 0})->add<SphereCollider>(kZero, 1.0f);
    place({0, 0, 0})->add<CapsuleCollider>(kZero, 1.0f, 3.0f);
    place({0, 0, 10})->add<BoxCollider>();
    for (const auto& hits : {raycastAll({kZero, kForward}, 50), sphereCastAll({kZero, kForward}, 0.2f, 50)}) {
        ASSERT_EQ(hits.size(), 1u);
        // The near side of the box is at 9.5. The sphere of 0.2 arrives at 9.3, and the tolerance
        // of 0.21 covers both kinds of query.
        EXPECT_NEAR(hits[0].distance, 9.5f, 0.21f);
    }
}

TEST_F(Physics, SphereCastsReportTheDistanceOfTheCentre) {
    solid(quads({wallAt(5)}));
    Hit hit;
    ASSERT_TRUE(sphereCast({{0, 0, 0}, {0, 0, 7}}, 0.5f, 10, hit)); // the length of the direction is ignored
    EXPECT_NEAR(hit.distance, 4.5f, 1e-4f);
    expectNear(hit.point, {0, 0, 5});
    expectNear(hit.normal, -kForward);
    EXPECT_FALSE(sphereCast({{0, 0, 0}, kForward}, 0.5f, 4.4f, hit));
    // Past the rim of the wall by less than the radius: the rim is hit, with the wall's own normal.
    ASSERT_TRUE(sphereCast({{10.3f, 0, 0}, kForward}, 0.5f, 10, hit));
    // The centre passes 0.3 beyond the rim, so a sphere of 0.5 touches it when it is sqrt(0.25 -
    // 0.09) = 0.4 before the wall.
    EXPECT_NEAR(hit.distance, 5 - 0.4f, 1e-4f);
    expectNear(hit.normal, -kForward);
}

TEST_F(Physics, CastsThatStartInContact) {
    solid(quads({wallAt(5), floorAt(0)}));
    Hit hit;
    // The centre is 0.2 from the wall, less than the radius, so the cast begins in contact. The
    // distance is then 0 and the normal points against the motion, not out of the wall.
    ASSERT_TRUE(sphereCast({{0, 3, 4.8f}, glm::vec3(1, 0, 1)}, 0.5f, 3, hit));
    EXPECT_EQ(hit.distance, 0);
    expectNear(hit.normal, -glm::normalize(glm::vec3(1, 0, 1)));
    EXPECT_FALSE(sphereCast({{0, 3, 4.8f}, -kForward}, 0.5f, 3, hit)); // away from it
    EXPECT_FALSE(sphereCast({{0, 3, 4.8f}, kRight}, 0.5f, 3, hit));    // along it
}

TEST_F(Physics, ASphereGlidesOverAFlatFloor) {
    std::vector<std::array<glm::vec3, 4>> tiles;
    for (int x = -5; x <= 5; ++x)
        for (int z = -5; z <= 5; ++z) tiles.push_back(floorAt(0, 0.5f, {x, z}));
    solid(quads(tiles));
    // The sphere just touches a floor of separate tiles, then sinks in by 0.0001. Moving along the
    // floor, it must not catch on the seams between them.
    EXPECT_TRUE(sphereCastAll({{-4, 0.3f, 0.2f}, {1, 0, 0.3f}}, 0.3f, 8).empty());
    EXPECT_TRUE(sphereCastAll({{-4, 0.2999f, 0.2f}, {1, 0, 0.3f}}, 0.3f, 8).empty());
}

TEST_F(Physics, ASlopeUnderfootDoesNotHideTheWallBehindIt) {
    const auto slope =
        std::array{glm::vec3(-10, 0, 0), glm::vec3(-10, 5, 10), glm::vec3(10, 5, 10), glm::vec3(10, 0, 0)};
    const Ref<MeshCollider> terrain = solid(quads({slope, wallAt(6)}));
    std::array<Hit, 8> hits;
    const int count = capsuleCastAll({0, 0.3f, -1}, {0, 1.2f, -1}, 0.25f, kForward, 10, hits);
    // Faces of one mesh that point different ways are reported separately. Were only the nearest
    // kept per collider, the slope, touched after about 1.04 m, would hide the wall at 6.75.
    ASSERT_EQ(count, 2);
    std::sort(hits.begin(), hits.begin() + 2,
              [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
    expectNear(hits[0].normal, glm::normalize(glm::vec3(0, 2, -1)));
    EXPECT_LT(hits[0].distance, 2);
    expectNear(hits[1].normal, -kForward);
    EXPECT_NEAR(hits[1].distance, 7 - 0.25f, 1e-4f);
    EXPECT_EQ(hits[1].collider, terrain);
}

TEST_F(Physics, OverlapCountsAnyContactFromEitherSide) {
    const Ref<MeshCollider> floor = solid(quads({floorAt(0)}));
    const Ref<BoxCollider> crate = place({0, 5, 0})->add<BoxCollider>(kZero, glm::vec3(3));
    const Ref<SphereCollider> ball = place({0, 9, 0})->add<SphereCollider>();
    std::array<Ref<Collider>, 8> found;
    const auto touched = [&](float low, float high) {
        const int count = capsuleOverlap({0, low, 0}, {0, high, 0}, 0.2f, found);
        return std::vector<Ref<Collider>>(found.begin(), found.begin() + count);
    };
    // Unlike rays and casts, an overlap also counts the back of a face: a capsule whose end is 0.1
    // from the floor touches it from above and from below.
    EXPECT_THAT(touched(0.1f, 1), ElementsAre(floor));
    EXPECT_THAT(touched(-1, -0.1f), ElementsAre(floor));
    EXPECT_THAT(touched(0.3f, 1), ElementsAre());
    EXPECT_THAT(touched(4.9f, 5.1f), ElementsAre(crate)); // wholly inside
    EXPECT_THAT(touched(-1, 10), UnorderedElementsAre(floor, crate, ball));
    // Three colliders are touched, but the span has room for two, and the count never exceeds that
    // room.
    EXPECT_EQ(capsuleOverlap({0, -1, 0}, {0, 10, 0}, 0.2f, std::span(found).first(2)), 2);
}

TEST_F(Physics, NonFiniteQueriesHitNothing) {
    const Ref<BoxCollider> box = place({0, 0, 0})->add<BoxCollider>();
    const glm::vec3 broken(kNan, 0, 0);
    EXPECT_FALSE(raycast({broken, -kUp}, 10));
    EXPECT_FALSE(raycast({{0, 5, 0}, broken}, 10));
    EXPECT_FALSE(raycast({{0, 5, 0}, kZero}, 10));
    EXPECT_FALSE(raycast({{0, 5, 0}, -kUp}, kNan));
    Hit hit;
    EXPECT_FALSE(sphereCast({{0, 5, 0}, -kUp}, kNan, 10, hit));
    EXPECT_FALSE(capsuleOverlaps(broken, kZero, 1));
    EXPECT_FALSE(linecast({0, 5, 0}, {0, 5, 0}));

    // A collider at a broken position is not hit, but it must not stay lost: with a finite
    // position it is found again.
    box->object().setPosition(broken);
    EXPECT_TRUE(down({0, 5, 0}).empty());
    box->object().setPosition(kZero);
    EXPECT_EQ(down({0, 5, 0}).size(), 1u);
}

TEST_F(Physics, MeshesWithoutUsableTrianglesAreRefused) {
    const Ref<Object> object = Object::create("prop");
    EXPECT_THROW(object->add<MeshCollider>(Mesh::create({})), std::runtime_error);
    EXPECT_THROW(object->add<MeshCollider>(nullptr), std::runtime_error);
    // The first corner belongs to both triangles of a quad, so one NaN there spoils them both.
    const auto broken = std::array{glm::vec3(kNan), glm::vec3(0), glm::vec3(1), glm::vec3(0, 1, 0)};
    auto bad = broken;
    bad[2] = glm::vec3(kNan);
    EXPECT_THROW(object->add<MeshCollider>(quads({bad})), std::runtime_error);
    // A refused collider must not stay behind on the object.
    EXPECT_FALSE(object->get<Collider>());
    solid(quads({broken, floorAt(0)})); // one bad corner spoils only its own triangles
    EXPECT_THAT(down({3, 5, 2}), ElementsAre(FloatNear(5, 1e-4f)));
}

} // namespace
