/*
 * Tests how a capsule-shaped character controller gets through small scenes: resting, sliding,
 * climbing and leaving overlaps. A fixture holds one hero and its controller; helpers build the
 * scenery, put() sets the hero down somewhere, and walk() makes one move per simulated frame, with
 * a fall speed that depends on whether the controller was grounded before it. The expected numbers
 * come from the capsule: on a floor at 0 the object rests at y = 0.03 + 0.66 - 0.67 = 0.02, and
 * walls stop it at 0.28 + 0.03 = 0.31.
 */
#include "engine/physics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

using namespace eng;

class Character : public testing::Test {
protected:
    Character() { enter(); }
    // Runs again in the slope test after clearScene(), so it builds a new hero and sets its limits
    // anew. The step height of 0.46 lies between the stair cases of 0.44 and 0.52, the slope limit
    // between the slopes of 60 and 65 degrees.
    void enter() {
        hero = Object::create("hero");
        body = hero->add<CharacterController>(glm::vec3(0, 0.67f, 0), 0.28f, 1.32f);
        body->stepHeight = 0.46f;
        body->slopeLimit = 62;
        body->skin = 0.03f;
        body->minMoveDistance = 0;
    }
    ~Character() override { clearScene(); }

    static void triangles(const std::vector<std::array<glm::vec3, 3>>& all) {
        Mesh::Data data;
        data.submeshes.emplace_back();
        for (const auto& triangle : all) {
            for (const glm::vec3& corner : triangle) {
                // The size is read before the corner is added, so the first corner gets index 0.
                // In the other order every index would be one too high.
                data.submeshes[0].push_back(static_cast<std::uint32_t>(data.positions.size()));
                data.positions.push_back(corner);
            }
        }
        Object::create("scenery")->add<MeshCollider>(Mesh::create(std::move(data)));
    }
    static void quad(const glm::vec3& a, const glm::vec3& b, const glm::vec3& c, const glm::vec3& d) {
        triangles({{a, b, c}, {a, c, d}});
    }
    static void floor(float y = 0, float from = -20, float to = 20) {
        quad({-20, y, from}, {-20, y, to}, {20, y, to}, {20, y, from});
    }
    static Ref<Object> box(const glm::vec3& center, const glm::vec3& size) {
        const Ref<Object> object = Object::create("box");
        object->setPosition(center);
        object->add<BoxCollider>(kZero, size);
        return object;
    }

    /// Walks like the game does: pressed down while on the ground, falling otherwise.
    void walk(const glm::vec3& velocity, float seconds, float rate = 60) {
        const float dt = 1 / rate;
        for (int i = 0, frames = static_cast<int>(std::lround(seconds * rate)); i < frames; ++i) {
            // On the ground a steady 4.5 m/s downward keeps the hero pressed to it. In the air the
            // speed grows by 22 * dt from whatever it was, so a walk off an edge starts to fall at
            // 4.5, not at 0.
            _falling = body->grounded() ? -4.5f : _falling - 22 * dt;
            body->move((velocity + kUp * _falling) * dt);
        }
    }
    void put(const glm::vec3& at) {
        body->setEnabled(false);
        hero->setPosition(at);
        body->setEnabled(true);
    }
    glm::vec3 at() const { return hero->position(); }

    Ref<Object> hero;
    Ref<CharacterController> body;

private:
    // Upward speed, negative in a fall. It carries over from one walk() to the next, and put()
    // leaves it alone.
    float _falling = 0;
};

TEST_F(Character, RestsOnTheGroundAtTheSkinsWidth) {
    floor();
    put({0, 2, 0});
    body->move({0, -0.5f, 0});
    EXPECT_FALSE(body->grounded());
    walk(kZero, 1);
    EXPECT_TRUE(body->grounded());
    EXPECT_NEAR(at().y, 0.02f, 1e-3f); // the capsule's foot is 0.01 above the object
    body->move({0, 0.16f, 0});
    EXPECT_FALSE(body->grounded());
    EXPECT_NEAR(at().y, 0.18f, 1e-3f);
}

TEST_F(Character, SlidesAlongWallsAndStopsInCorners) {
    floor();
    quad({-20, -1, 5}, {-20, 5, 5}, {20, 5, 5}, {20, -1, 5});
    box({4, 1, 0}, {1, 4, 20});
    put({0, 0.02f, 0});
    walk({2, 0, 4}, 1.4f);
    EXPECT_NEAR(at().z, 5 - 0.31f, 5e-3f);
    EXPECT_NEAR(at().x, 2.8f, 0.02f); // full speed along the wall
    walk({2, 0, 4}, 3);
    EXPECT_NEAR(at().z, 5 - 0.31f, 5e-3f);
    EXPECT_NEAR(at().x, 3.5f - 0.31f, 5e-3f);
    EXPECT_TRUE(body->grounded());
}

TEST_F(Character, CollidesWithBothSidesOfThinWalls) {
    floor();
    quad({-20, -1, 5}, {-20, 5, 5}, {20, 5, 5}, {20, -1, 5}); // faces -z
    put({0, 0.02f, 8});
    // Comes from behind the wall. Ray queries pass through the back of a mesh face, but a
    // character has to be stopped by it.
    walk({0, 0, -5}, 2);
    EXPECT_NEAR(at().z, 5.31f, 5e-3f);
    put({0, 0.02f, 2});
    body->move({0, -0.05f, 30}); // also in one long move
    EXPECT_NEAR(at().z, 4.69f, 5e-3f);
}

struct Stairs {
    float rise, tread, speed, rate;
    bool climbs;
};
class Steps : public Character, public testing::WithParamInterface<Stairs> {};

TEST_P(Steps, ClimbsWhatIsNotTooHigh) {
    const Stairs& stairs = GetParam();
    floor();
    // Step i has its top at rise * (i + 1) and its front at z = 3 + tread * i; the extra 10 m of
    // height lies below the floor. With a rise of 0.2 and a tread of 1, the last step is 1.0 high
    // and begins at z = 7.
    for (int i = 0; i < 5; ++i)
        box({0, stairs.rise * (0.5f + i) - 5, 3 + stairs.tread * i + 10}, {20, stairs.rise + 10, 20});
    put({0, 0.02f, 2});
    // Lasts for 9 m at any speed, from z = 2 to 11 if nothing is in the way. At 6 m/s and 20 Hz
    // one move is 0.3 m long, at 1 m/s and 120 Hz under 0.01 m; the outcome must not depend on
    // that.
    walk({0, 0, stairs.speed}, 9 / stairs.speed, stairs.rate);
    if (stairs.climbs) {
        EXPECT_NEAR(at().y, stairs.rise * 5 + 0.02f, 5e-3f);
        EXPECT_GT(at().z, 9);
    } else {
        EXPECT_NEAR(at().y, 0.02f, 5e-3f);
        EXPECT_NEAR(at().z, 3 - 0.31f, 5e-3f);
    }
}
INSTANTIATE_TEST_SUITE_P(Character, Steps,
                         testing::Values(Stairs{0.2f, 1, 4, 60, true}, Stairs{0.2f, 0.3f, 4, 60, true},
                                         Stairs{0.4f, 0.4f, 4, 60, true}, Stairs{0.44f, 1, 4, 60, true},
                                         Stairs{0.44f, 1, 1, 120, true}, Stairs{0.44f, 1, 6, 20, true},
                                         Stairs{0.52f, 1, 4, 60, false}, Stairs{0.52f, 1, 6, 20, false},
                                         Stairs{0.52f, 1, 1, 120, false}, Stairs{1.2f, 1, 4, 60, false}));

TEST_F(Character, NeedsHeadroomOnAStep) {
    floor();
    // This step is lower than the step height, so only the room above it, 1.1 m for a capsule of
    // 1.32, can keep the hero off.
    box({0, 0.2f, 5}, {20, 0.4f, 4});
    box({0, 3, 5}, {20, 3, 4}); // 1.1 m between step and ceiling
    put({0, 0.02f, 0});
    walk({0, 0, 4}, 2);
    EXPECT_NEAR(at().z, 3 - 0.31f, 5e-3f);
    EXPECT_NEAR(at().y, 0.02f, 5e-3f);
}

TEST_F(Character, StopsUnderCeilings) {
    floor();
    quad({-5, 2, 5}, {-5, 2, -5}, {5, 2, -5}, {5, 2, 5}); // faces down
    put({0, 0.02f, 0});
    body->move({0.5f, 3, 0});
    EXPECT_NEAR(at().y + 0.67f + 0.66f, 2 - 0.03f, 2e-3f);
    EXPECT_NEAR(at().x, 0.5f, 1e-3f);
    quad({-5, 4, -5}, {-5, 4, 5}, {5, 4, 5}, {5, 4, -5}); // faces up, and stops from below too
    put({0, 2.5f, 0});
    body->move({0, 3, 0});
    EXPECT_NEAR(at().y + 0.67f + 0.66f, 4 - 0.03f, 2e-3f);
}

TEST_F(Character, RestsOnSlopesUpToTheLimitAndSlidesDownSteeperOnes) {
    for (const float degrees : {35.0f, 60.0f, 65.0f, 80.0f}) {
        // Height gained per metre of z: about 1.73 at 60 degrees, so the 2 m walk up that slope
        // gains 3.46 m.
        const float rise = std::tan(glm::radians(degrees));
        quad({-20, 0, 0}, {-20, 40 * rise, 40}, {20, 40 * rise, 40}, {20, 0, 0});
        floor(0, -20, 0);
        const float start = 5 * rise + 1;
        put({0, start, 5});
        walk(kZero, 2);
        if (degrees < 62) {
            EXPECT_TRUE(body->grounded()) << degrees;
            EXPECT_NEAR(at().z, 5, 1e-3f) << degrees;
            const float height = at().y;
            walk({0, 0, 2}, 1); // up at full speed
            EXPECT_NEAR(at().z, 7, 0.01f) << degrees;
            EXPECT_NEAR(at().y - height, 2 * rise, 0.02f) << degrees;
            walk({0, 0, -2}, 1);
            EXPECT_NEAR(at().z, 5, 0.01f) << degrees;
        } else {
            EXPECT_LT(at().y, start - 4) << degrees;
            put({0, 0.02f, -2});
            walk({0, 0, 4}, 2); // and can't be climbed
            EXPECT_LT(at().y, 0.3f) << degrees;
        }
        // The next angle needs an empty scene, or its slope would be added to this one.
        clearScene();
        enter();
    }
}

TEST_F(Character, CatchesOnNoEdgeOfRoughGround) {
    std::vector<std::array<glm::vec3, 3>> ground;
    // Height depends on the grid point alone, so neighbouring triangles meet without gaps. It
    // stays within 0.35 + 0.2 = 0.55, which the limit of 0.7 further down builds on.
    const auto corner = [](int x, int z) {
        const float height = 0.35f * std::sin(x * 1.7f) * std::cos(z * 2.3f) + 0.2f * std::sin(x * 0.6f + z);
        return glm::vec3(0.7f * x, height, 0.7f * z);
    };
    for (int x = -5; x < 30; ++x) {
        for (int z = -5; z < 30; ++z) {
            ground.push_back({corner(x, z), corner(x, z + 1), corner(x + 1, z + 1)});
            ground.push_back({corner(x, z), corner(x + 1, z + 1), corner(x + 1, z)});
        }
    }
    triangles(ground);
    for (const float rate : {20.0f, 60.0f, 120.0f}) {
        put({0, 1, 0});
        walk(kZero, 0.5f);
        walk({3, 0, 4}, 3, rate);
        EXPECT_NEAR(at().x, 9, 0.1f) << rate;
        EXPECT_NEAR(at().z, 12, 0.1f) << rate;
        EXPECT_LT(std::abs(at().y), 0.7f) << rate;
    }
}

TEST_F(Character, WedgedBetweenSteepSlopesCountsAsGround) {
    // Both sides rise 30 m over 10, about 72 degrees, so neither would count as ground alone. A
    // ball of 0.31 m touches both when its centre is 0.98 above the crease, which puts the hero
    // near y = 0.69.
    quad({-20, 0, 0}, {-20, 30, 10}, {20, 30, 10}, {20, 0, 0});
    quad({-20, 30, -10}, {-20, 0, 0}, {20, 0, 0}, {20, 30, -10});
    put({0, 5, 0.1f});
    walk(kZero, 2);
    EXPECT_TRUE(body->grounded());
    EXPECT_LT(at().y, 2);
}

TEST_F(Character, StandsOnRimsAndWalksOffThem) {
    floor();
    box({0, 0.5f, 0}, {2, 1, 2});
    put({0, 1.02f, 0.9f});
    // 15 moves take z from 0.9 to 1.15, past the edge at 1. The overhang is smaller than the
    // radius, so the round foot still rests on the rim, only a little lower.
    walk({0, 0, 1}, 0.25f); // the middle is beyond the edge by now
    EXPECT_GT(at().z, 1.1f);
    EXPECT_TRUE(body->grounded());
    EXPECT_GT(at().y, 0.8f);
    walk({0, 0, 1}, 1);
    EXPECT_NEAR(at().y, 0.02f, 1e-2f);
}

TEST_F(Character, ResolvesInitialOverlaps) {
    floor();
    put({0, -0.2f, 0}); // sunk into the floor
    walk(kZero, 0.1f);
    EXPECT_NEAR(at().y, 0, 0.03f);
    const Ref<Object> crate = box({5, 1, 0}, {3, 2, 3});
    put({5, 0.02f, 0}); // inside a crate: it can be left
    // The crate spans x = 3.5 to 6.5. Walking out from 5 must not be held up by it, but on the way
    // back it is solid again.
    walk({2, 0, 0}, 2);
    EXPECT_GT(at().x, 8.5f);
    walk({-2, 0, 0}, 2);
    EXPECT_NEAR(at().x, 6.5f + 0.31f, 5e-3f);
}

TEST_F(Character, DisabledItNeitherMovesNorIsHit) {
    put({3, 0, 0});
    Hit hit;
    ASSERT_TRUE(raycast({{3, 5, 0}, -kUp}, 10, hit));
    EXPECT_EQ(hit.collider, body);
    EXPECT_NEAR(hit.point.y, 0.67f + 0.66f, 1e-4f);
    body->set(body->center(), body->radius(), 2.32f);
    ASSERT_TRUE(raycast({{3, 5, 0}, -kUp}, 10, hit));
    EXPECT_NEAR(hit.point.y, 0.67f + 1.16f, 1e-4f);
    body->setEnabled(false);
    EXPECT_FALSE(raycast({{3, 5, 0}, -kUp}, 10));
    body->move({1, 0, 0});
    EXPECT_EQ(at(), glm::vec3(3, 0, 0));
}

TEST_F(Character, IgnoresTriggersItsOwnPartsAndNonFiniteNumbers) {
    floor();
    put({0, 0.02f, 0});
    const Ref<Object> shield = Object::create("shield", hero);
    // Reaches from 0.1 m behind the hero to 0.9 m in front, so it overlaps the capsule from the
    // start and would be in the way if it counted.
    shield->add<BoxCollider>(glm::vec3(0, 1, 0.4f), glm::vec3(1));
    box({0, 1, 3}, {4, 2, 1})->get<Collider>()->setTrigger(true);
    walk({0, 0, 4}, 2);
    EXPECT_NEAR(at().z, 8, 0.05f);
    const glm::vec3 before = at();
    body->move(glm::vec3(std::numeric_limits<float>::quiet_NaN()));
    EXPECT_EQ(at(), before);
}

} // namespace
