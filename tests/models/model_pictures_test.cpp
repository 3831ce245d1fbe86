/*
 * Draws maps, weapons and weapon thumbnails for pictures, and tests the navigation data of maps
 * against their geometry. Nothing is mounted here, so maps and weapons come from what the data
 * manager finds by itself. Build puts a map's models on the stage and leaves them there; a test
 * that goes through several maps has to remove them in between, or they would overlap. Look moves
 * one camera, so it has to come before the picture it is meant for.
 */
#include "content/maps/map_catalog.h"
#include "engine/physics.h"
#include "models/item_icons.h"
#include "models/model_factory.h"
#include "tests/models/model_stage.h"
#include "tests/support/stage.h"

namespace lumivex {
namespace {

using ModelPictures = ModelStage;

/// All models of a map, with its colliders and without the fog and sky that a battle adds.
void Build(std::string_view code) {
    for (const std::string& id :
         LumivexDataManager::Instance()->Maps().ResolveExplicitSceneMeshes(code, "")) {
        // Water gets no collider, so the rays in BotsFindTheirWay pass through it to the floor.
        const auto part = InstantiateModel(id, !eng::containsCaseless(id, "water"));
        // A failure leaves Build but not the calling test, which goes on with an unfinished map.
        ASSERT_TRUE(part) << id;
        EnableShadowsRecursive(part);
    }
}

TEST_F(ModelPictures, StartMap) {
    setSize(1280, 720);
    Build("LEVEL13");
    Look({-27, 6, -12}, {0, 1.5f, 6}, 62);
    picture("arena_blue_base");
    Look({9, 3.4f, -6}, {-4, 3.2f, 18}, 62);
    picture("arena_deck");
    Look({-19, 5, -26}, {-9, 1, -18}, 50);
    picture("arena_ramp");
    Look({0, 58, -92}, {0, 0, 0}, 55);
    picture("arena_above");
}

TEST_F(ModelPictures, OtherMaps) {
    setSize(1280, 720);
    Build("LEVEL14");
    Look({-40, 60, -90}, {0, 0, 0}, 55);
    picture("arena_treasure");
    for (const auto& part : eng::rootObjects()) {
        // The sun, the camera and the data manager are roots too, but without a MeshRenderer, so
        // they outlive the change of maps.
        if (part->get<eng::MeshRenderer>()) eng::destroy(part);
    }
    Build("LEVEL10001");
    Look({-14, 9, -44}, {0, 0, 0}, 60);
    picture("arena_boss");
}

/// Everything that bots know about a map lies on its floor, and there is a path between any two points.
TEST_F(ModelPictures, BotsFindTheirWay) {
    // One for each layout.
    for (const std::string_view code :
         {"LEVEL13", "LEVEL11", "LEVEL8", "LEVEL24", "LEVEL33", "LEVEL14", "LEVEL19", "LEVEL10001"}) {
        const MapNavRef nav = LumivexDataManager::Instance()->Maps().MapNavDatabase.get(code);
        ASSERT_TRUE(nav && nav->HasWalkMask()) << code;
        Build(code);
        std::vector<glm::vec3> places = nav->BlueSpawns;
        places.insert(places.end(), nav->RedSpawns.begin(), nav->RedSpawns.end());
        for (const MapWaypoint& point : nav->Waypoints) places.push_back(point.Position);
        ASSERT_GE(places.size(), 16u + 8u) << code;
        for (const glm::vec3& place : places) {
            eng::Hit floor;
            // Starts 2 above the place and reaches 8 below it. Anything solid less than 2 overhead
            // would be hit first and fail the height check.
            ASSERT_TRUE(eng::raycast({place + glm::vec3(0, 2, 0), {0, -1, 0}}, 10, floor)) << code;
            EXPECT_NEAR(floor.point.y, place.y, 0.1f) << code << " " << place.x << " " << place.z;
            EXPECT_TRUE(nav->IsWalkableWorldXZ(place.x, place.z)) << code << " " << place.x << " " << place.z;
        }
        // Serves as queue and as list of the visited: the loop reads on while links append to the
        // end, and stops once no new neighbour turns up. Equal sizes mean that each waypoint can
        // be reached from the first; with links that run both ways, that makes a path between any
        // two.
        std::vector<int> reached{0};
        for (std::size_t i = 0; i < reached.size(); ++i) {
            for (const int next : nav->Waypoints[static_cast<std::size_t>(reached[i])].Neighbors) {
                if (std::find(reached.begin(), reached.end(), next) == reached.end()) reached.push_back(next);
            }
        }
        EXPECT_EQ(reached.size(), nav->Waypoints.size()) << code;
        // Without this the next map's rays could hit the floor of this one.
        for (const auto& part : eng::rootObjects()) {
            if (part->get<eng::MeshRenderer>()) eng::destroy(part);
        }
    }
}

/// On the maps of this mode everyone starts at an entry of one side's list, beginning with its base.
TEST_F(ModelPictures, FreeForAllsDontStartInACrowd) {
    for (const std::string_view code : {"LEVEL11", "LEVEL13", "LEVEL29", "LEVEL45"}) {
        const MapNavRef nav = LumivexDataManager::Instance()->Maps().MapNavDatabase.get(code);
        ASSERT_TRUE(nav) << code;
        std::vector<glm::vec3> starts = nav->BlueSpawns;
        starts.push_back(nav->BlueBase);
        EXPECT_EQ(starts.size(), 8u) << code;
        // Seven spawns and the base make eight. With k below i each pair is measured once, 28 in
        // all, and no start is compared with itself.
        for (std::size_t i = 0; i < starts.size(); ++i) {
            for (std::size_t k = 0; k < i; ++k)
                EXPECT_GE(glm::distance(starts[i], starts[k]), 12) << code << " " << i << " " << k;
        }
    }
}

TEST_F(ModelPictures, Weapons) {
    setSize(1500, 1000);
    constexpr std::string_view kFamilies[] = {
        "smg",    "shotgun",         "bow",     "machinegun", "rpg",    "shield", "sniperrifle", "pistol",
        "knives", "grenadelauncher", "sprayer", "crossbow",   "grenade"};
    constexpr std::string_view kOthers[] = {"smg_88", "smg_09", "stick_sh01"};
    int place = 0;
    const auto show = [&](const std::string& id) {
        const auto weapon = InstantiateModel("mesh/weapon/" + id);
        ASSERT_TRUE(weapon) << id;
        // Four to a row, going down: the 16 weapons fill four rows, and number 5 stands in column
        // 1 of row 1, at (1.15, -0.85).
        weapon->setPosition(
            {1.15f * static_cast<float>(place % 4), -0.85f * static_cast<float>(place / 4), 0});
        weapon->setRotation(eng::euler({8, 68, 0}));
        ++place;
    };
    for (const std::string_view family : kFamilies)
        show(std::string(family) + (family == "shield" ? "_01/rvr1_lod0" : "_01/rv1_lod0"));
    for (const std::string_view other : kOthers) show(std::string(other) + "/rv1_lod0");
    Look({1.7f, -1.1f, -6}, {1.7f, -1.25f, 0}, 34);
    picture("weapons");
}

TEST_F(ModelPictures, Thumbnails) {
    setSize(1120, 640);
    constexpr std::string_view kTokens[] = {"smg_01",    "shotgun_01",        "bow_01",     "machinegun_01",
                                            "rpg_01",    "shield_01",         "pistol_01",  "sniperrifle_01",
                                            "knives_01", "grenade_01",        "sprayer_01", "crossbow_01",
                                            "smg_88",    "grenadelauncher_01"};
    int place = 0;
    for (const std::string_view token : kTokens) {
        // Draws the weapon into a texture off screen; a quad then shows it, 1.6 wide in steps of
        // 1.7, so that neighbours don't touch.
        const auto sprite = RenderOffscreenWeaponThumbnailSprite(token);
        ASSERT_TRUE(sprite) << token;
        const glm::vec3 at(static_cast<float>(place % 5) * 1.7f, static_cast<float>(place / 5) * -1.25f, 0);
        stage::thing(eng::shapeMesh(eng::Shape::Quad),
                     stage::material("Lumivex/Sprite", {}, sprite->texture()), at, {1.6f, 1.12f, 1});
        ++place;
    }
    // Look sets a background when it makes the camera and not afterwards, so this pale one stays.
    Look({3.4f, -1.25f, -6}, {3.4f, -1.25f, 0}, 47).background = {0.93f, 0.95f, 0.98f, 1};
    picture("weapon_thumbnails");
}

} // namespace
} // namespace lumivex
