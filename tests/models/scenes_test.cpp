/*
 * Builds small box meshes, registers them under resource paths and checks the object trees the
 * scene functions make of them. A map record, a path or a level code goes in, and the tests look
 * at the names of the root and its children, their colliders and renderers. Two tests go further:
 * one follows textures and meshes from one scene to the next to see when they are freed, the other
 * cuts single poles out of a mesh.
 */
#include "models/scenes.h"

#include "content/maps/map_level.h"
#include "content/sprites/sprite_library.h"
#include "engine/physics.h"
#include "models/flagpoles.h"
#include "models/model_factory.h"
#include "tests/models/model_stage.h"

#include <gmock/gmock.h>

namespace lumivex {
namespace {

using sample::MeshFile;
using sample::MeshPiece;
using testing::ElementsAre;

MeshFile Cube(const std::string& texture = "") {
    return {{MeshPiece{sample::Box({1, 1, 1}, 0.01f), texture, "s_scene"}}, {}};
}

// Keeps the order of the children, so ElementsAre also checks the order in which the models were
// attached.
std::vector<std::string> ChildNames(const eng::Object& root) {
    std::vector<std::string> names;
    for (const auto& child : root.children()) names.push_back(child->name());
    return names;
}

using Scenes = OwnModels;

TEST_F(Scenes, ListedModelsStandUnderOneRoot) {
    for (const char* name : {"ground", "sky_dome", "house"})
        Mesh(std::string("mesh/scene/level70/") + name, Cube());
    MapLevelRecord map;
    map.Code = "LEVEL70";
    // No mesh is registered for the second path. It has to be passed over without a gap, so
    // sky_dome becomes child 1.
    map.ExplicitSceneMeshes = {"mesh/scene/level70/ground", "mesh/scene/level70/missing",
                               "mesh/scene/level70/sky_dome", "mesh/scene/level70/house"};
    const auto root = InstantiateMapLevel(&map, true);
    ASSERT_TRUE(root);
    EXPECT_EQ(root->name(), "Scene_LEVEL70");
    EXPECT_THAT(ChildNames(*root), ElementsAre("ground", "sky_dome", "house"));
    EXPECT_TRUE(root->child(0)->get<eng::MeshCollider>());
    EXPECT_FALSE(root->child(1)->get<eng::MeshCollider>()) << "nobody touches the sky";
    EXPECT_TRUE(root->child(2)->get<eng::MeshRenderer>()->castsShadow());

    EXPECT_FALSE(InstantiateMapLevel(nullptr, true));
    map.ExplicitSceneMeshes = {"mesh/scene/level70/missing"};
    EXPECT_FALSE(InstantiateMapLevel(&map, true));
    // The root of the first call is still held and bears this name, so the lookup must give that
    // one and not a leftover of the failed call.
    EXPECT_FALSE(eng::findObject("Scene_LEVEL70", true) != root) << "an empty root is gone";
}

TEST_F(Scenes, PathsFoldersAndCodesLeadToTheSameLevel) {
    // Nothing is registered under level7, yet two cases ask for it. The model comes from another
    // folder while the root keeps the name of the level asked for.
    Mesh("mesh/scene/level1/scene_et02", Cube());
    Mesh("mesh/scene/other/scene_et02", Cube());
    struct Case {
        const char *asked, *root, *child;
    };
    // The first path has a leading blank and slash, backslashes, capitals and a double extension,
    // which must all be evened out before the lookup.
    for (const Case& c : {Case{" /Mesh\\Scene\\level7\\scene_et02.mesh.cache", "Scene_level7", "scene_et02"},
                          {"LEVEL7", "Scene_level7", "scene_et02"},
                          {"mesh/scene/other/scene_et02", "Scene_other", "scene_et02"}}) {
        const auto root = InstantiateCompleteScene(c.asked, false);
        ASSERT_TRUE(root) << c.asked;
        EXPECT_EQ(root->name(), c.root);
        EXPECT_THAT(ChildNames(*root), ElementsAre(c.child));
    }
    EXPECT_FALSE(InstantiateCompleteScene(" ", true));
    EXPECT_FALSE(InstantiateCompleteScene("level999", true));
}

TEST_F(Scenes, AnotherSceneFreesTheLastOne) {
    Bitmap("mesh/scene/a/wall.dds", eng::Bitmap(4, 4, {200, 100, 50, 255}));
    Bitmap("mesh/scene/avatarroom01/wall.dds", eng::Bitmap(4, 4, {200, 100, 50, 255}));
    Mesh("mesh/scene/a/a", Cube("mesh/scene/a/wall.dds"));
    Mesh("mesh/scene/b/b", Cube());
    Mesh("mesh/scene/avatarroom01/room", Cube("mesh/scene/avatarroom01/wall.dds"));
    const auto show = [](const char* path) {
        return InstantiateCompleteScene(path, false)->child(0)->get<eng::MeshRenderer>();
    };
    const auto first = show("mesh/scene/a/a");
    // This reference turns false once the texture is destroyed, which shows from outside whether
    // the caches were freed.
    const eng::Ref<eng::Texture> wall = first->material()->mainTexture();
    ASSERT_TRUE(wall);
    EXPECT_EQ(show("mesh/scene/a/a")->mesh(), first->mesh()) << "the same scene again keeps its caches";
    const auto room = show("mesh/scene/avatarroom01/room");
    const eng::Ref<eng::Texture> roomWall = room->material()->mainTexture();
    EXPECT_TRUE(wall) << "the lobby's room leaves the map alone";
    show("mesh/scene/b/b");
    EXPECT_FALSE(wall);
    EXPECT_TRUE(roomWall);
    // The caches of the first scene were freed for b, so its mesh is loaded anew as a different
    // object.
    EXPECT_NE(show("mesh/scene/a/a")->mesh(), first->mesh());
    EXPECT_EQ(show("mesh/scene/avatarroom01/room")->mesh(), room->mesh());
}

/// Two poles and a low fence in one mesh.
MeshFile Poles() {
    // Each box is raised by half its height, so all three stand on y = 0 and differ in height: 4,
    // 5 and 1.
    sample::Shape shape = sample::Box({0.2f, 4, 0.2f}, 0.02f).Move({5, 2, 1});
    shape.Add(sample::Box({0.2f, 5, 0.2f}, 0.02f).Move({-5, 2.5f, 1}));
    shape.Add(sample::Box({1, 1, 0.1f}, 0.02f).Move({0, 0.5f, 12}));
    return {{MeshPiece{shape, "", "s_scene"}}, {}};
}

TEST_F(Scenes, FindsAndCutsFlagpoles) {
    Mesh("mesh/scene/level7/flag_pole", Poles());
    std::string id;
    std::vector<eng::Bounds> poles;
    ASSERT_TRUE(TryExtractNativeFlagpoleClusters(" LEVEL7 ", id, poles));
    EXPECT_EQ(id, "mesh/scene/level7/flag_pole");
    ASSERT_EQ(poles.size(), 2u) << "the fence is too low";
    // The poles stand at x = 5 and x = -5. The absolute value leaves open which is found first.
    EXPECT_NEAR(std::abs(poles[0].center.x - poles[1].center.x), 10, 0.01f);

    const auto pole = InstantiateSingleFlagpoleFallback();
    ASSERT_TRUE(pole);
    const eng::Bounds bounds = pole->get<eng::MeshRenderer>()->worldBounds();
    EXPECT_NEAR(bounds.low().y, 0, 0.01f) << "it stands on its foot";
    EXPECT_NEAR(bounds.center.x, 0, 0.01f);
    EXPECT_LT(bounds.extents.x, 0.2f);

    // Both outputs still hold the results for level7, so this shows that a failure clears them.
    EXPECT_FALSE(TryExtractNativeFlagpoleClusters("level8", id, poles));
    EXPECT_EQ(id, "");
    EXPECT_TRUE(poles.empty());
}

} // namespace
} // namespace lumivex
