/*
 * Mounts handmade meshes, skeletons and clips in an archive in memory, instantiates models by id
 * and checks the objects that come out: renderers, shared materials, colliders and animated rigs.
 * Loaded assets are cached, so a test that replaces a file after its first use has to flush before
 * it asks again. One test draws a lettered cube to prove which way faces and pictures are turned.
 * Picture sampling and the search for a weapon's projectile are checked without loading a mesh.
 */
#include "engine/log.h"
#include "engine/physics.h"
#include "models/animation/skeleton_animator.h"
#include "models/bitmap_sampling.h"
#include "models/model_factory.h"
#include "tests/models/model_stage.h"
#include "tools/sample_content/formats/skeleton_file.h"

namespace lumivex {
namespace {

using sample::MeshFile;
using sample::MeshPiece;

MeshFile Cube(const std::string& shader = "s_scene", const std::string& texture = "") {
    return {{MeshPiece{sample::Box({1, 1, 1}, 0.01f), texture, shader}}, {}};
}

/// A cube whose faces all show the letter F, seen from outside.
sample::Shape LetteredCube() {
    sample::Shape cube;
    for (const auto& [normal, up] :
         {std::pair(eng::kForward, eng::kUp), std::pair(-eng::kForward, eng::kUp),
          std::pair(eng::kRight, eng::kUp), std::pair(-eng::kRight, eng::kUp),
          std::pair(eng::kUp, eng::kForward), std::pair(-eng::kUp, eng::kForward)}) {
        // The viewer's right, for someone outside looking along -normal. For the face towards -z
        // it is +x, for the opposite one -x; swapped operands would mirror the letters.
        const glm::vec3 right = glm::cross(up, -normal);
        const auto first = static_cast<std::uint32_t>(cube.positions.size());
        for (const glm::vec2& uv : {glm::vec2(0, 0), glm::vec2(1, 0), glm::vec2(1, 1), glm::vec2(0, 1)}) {
            // uv (0, 0) is the upper left corner: v grows downwards, hence 1 - 2 * uv.y.
            cube.positions.push_back((normal + right * (2 * uv.x - 1) + up * (1 - 2 * uv.y)) / 2.0f);
            cube.normals.push_back(normal);
            cube.uv.push_back(uv);
        }
        // Upper left, upper right, lower right: clockwise as seen from outside, which marks that
        // side as the front.
        for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) cube.triangles.push_back(first + corner);
    }
    return cube;
}

eng::Bitmap LetterF() {
    constexpr std::string_view kRows[] = {"........", ".#####..", ".#......", ".#......",
                                          ".####...", ".#......", ".#......", "........"};
    eng::Bitmap picture(64, 64, {250, 240, 220, 255});
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            // Rows of the bitmap count from the bottom and kRows from the top: y = 0 to 7 reads
            // kRows[7], the blank last line. Each character covers 8 by 8 pixels.
            if (kRows[7 - y / 8][static_cast<std::size_t>(x / 8)] == '#')
                picture.at(x, y) = {190, 20, 30, 255};
        }
    }
    return picture;
}

using ModelFactory = OwnModels;

TEST_F(ModelFactory, ShowsFrontFacesUnmirrored) {
    Bitmap("mesh/prop/letter.dds", LetterF());
    Mesh("mesh/prop/cube", {{MeshPiece{LetteredCube(), "mesh/prop/letter.dds", "w_cartoon"}}, {}});
    const auto cube = InstantiateModel("mesh/prop/cube");
    ASSERT_TRUE(cube);
    setSize(320, 320);
    const auto isInk = [](const eng::Pixel& pixel) { return pixel.r > 2 * pixel.g; };
    int view = 0;
    for (const glm::vec3& from :
         {glm::vec3(0, 0, -1), glm::vec3(0, 0, 1), glm::vec3(1, 0, 0), glm::vec3(-1, 0, 0)}) {
        // 1.5 metres from the face, whose letters then cover pixels 53 to 267.
        Look(from * 2.0f, {0, 0, 0}, 53.13f);
        const eng::Bitmap picture = frame(eng::format("lettered_cube_{0}", view++));
        const auto ink = [&](float right, float down) {
            // At 1.5 from the face the view is 2 * 1.5 * tan(26.57°) = 1.5 high, so a face of
            // width 1 takes 320 / 1.5 = 213 pixels. Here too y counts from the bottom, hence the
            // subtraction.
            return isInk(picture.at(static_cast<int>(53 + 214 * right), static_cast<int>(267 - 214 * down)));
        };
        EXPECT_TRUE(ink(0.19f, 0.5f)) << "the stem stands on the left";
        EXPECT_TRUE(ink(0.6f, 0.19f)) << "the long bar on top";
        // A mirrored F would have its stem here, and an upside-down one its long bar at the next
        // point.
        EXPECT_FALSE(ink(0.81f, 0.5f));
        EXPECT_FALSE(ink(0.6f, 0.81f));
    }
    Look({-1.4f, 1.3f, -1.6f}, {0, 0, 0}, 45);
    frame("lettered_cube_slanted");
}

TEST_F(ModelFactory, SharesMeshesAndMaterials) {
    Mesh("mesh/weapon/smg_01/rv1_lod0", Cube("w_cartoon"));
    const auto first = InstantiateModel("mesh/weapon/smg_01/rv1_lod0");
    // The same id with a leading slash, backslashes, capitals and the file's ending: it has to
    // find the same cached model.
    const auto second = InstantiateModel("/Mesh\\Weapon\\SMG_01\\rv1_lod0.mesh.cache");
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->name(), "rv1_lod0");
    const auto a = first->get<eng::MeshRenderer>(), b = second->get<eng::MeshRenderer>();
    EXPECT_EQ(a->mesh(), b->mesh());
    EXPECT_EQ(a->material(), b->material());

    LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
    // The first model still holds the old mesh, so the new one can't come to lie at the same
    // address and pass for it.
    EXPECT_NE(InstantiateModel("mesh/weapon/smg_01/rv1_lod0")->get<eng::MeshRenderer>()->mesh(), a->mesh());
}

TEST_F(ModelFactory, SurfacesOfAMapShareMaterials) {
    MeshFile map = Cube("s_scene");
    // Three alike pieces, of which the last gets another shader. Under mesh/scene equal surfaces
    // share one material; in the same file under mesh/prop even equal pieces have separate ones.
    map.pieces.push_back(map.pieces[0]);
    map.pieces.push_back(map.pieces[0]);
    map.pieces[2].shader = "s_crystal";
    Mesh("mesh/scene/level1/a", map);
    Mesh("mesh/prop/a", map);
    const auto scene = LoadModelAssets("mesh/scene/level1/a")->Materials;
    EXPECT_EQ(scene[0], scene[1]);
    EXPECT_NE(scene[0], scene[2]);
    const auto prop = LoadModelAssets("mesh/prop/a")->Materials;
    EXPECT_NE(prop[0], prop[1]);
}

TEST_F(ModelFactory, Colliders) {
    MeshFile map = Cube();
    map.pieces.push_back({sample::Box({1, 1, 1}).Move({5, 0, 0}), "mesh/scene/x/water_01.dds", "s_scene"});
    // The shader s_physic makes this an invisible wall: it is left out of the model's own collider
    // and goes to a child named OriginalPhysicsAirWalls.
    map.pieces.push_back({sample::Box({1, 4, 9}).Move({-5, 0, 0}), "", "s_physic"});
    Mesh("mesh/scene/x/map", map);
    MeshFile air = Cube("s_water");
    air.pieces.push_back(map.pieces.back());
    Mesh("mesh/scene/x/air", air);
    Mesh("mesh/scene/x/walls", {{map.pieces.back()}, {}});

    const auto scene = InstantiateModel("mesh/scene/x/map", true);
    ASSERT_TRUE(scene->get<eng::MeshCollider>());
    EXPECT_EQ(scene->get<eng::MeshCollider>()->mesh()->name(), "map_SolidCol");
    EXPECT_NEAR(scene->get<eng::MeshCollider>()->worldBounds().high().x, 0.5f, 1e-3f) << "water isn't solid";
    const auto walls = scene->find("OriginalPhysicsAirWalls");
    ASSERT_TRUE(walls);
    EXPECT_NEAR(walls->get<eng::MeshCollider>()->worldBounds().center.x, -5, 1e-3f);

    const auto onlyAir = InstantiateModel("mesh/scene/x/air", true);
    EXPECT_FALSE(onlyAir->get<eng::MeshCollider>());
    EXPECT_TRUE(onlyAir->find("OriginalPhysicsAirWalls"));
    EXPECT_FALSE(InstantiateModel("mesh/scene/x/walls", true)) << "nothing to draw";
    EXPECT_EQ(InstantiateModel("mesh/scene/x/map")->childCount(), 0);
}

TEST_F(ModelFactory, NothingFromBrokenModels) {
    // The first is stored as Entry stores any payload and fails when it is read as a mesh; the
    // second skips that wrapping.
    Entry("mesh/prop/short.mesh.cache", eng::bytesOf("no mesh at all"));
    Archive().MountVirtualRaw("", "mesh/prop/torn.mesh.cache", eng::Bytes(12, 7));
    for (const std::string_view id : {"", " ", "mesh/prop/missing", "mesh/prop/short", "mesh/prop/torn"})
        EXPECT_FALSE(InstantiateModel(id, true)) << id;
}

TEST_F(ModelFactory, WeaponsWithJointsComeOutAnimated) {
    MeshFile gun = Cube("w_cartoon");
    gun.bones = {"Gun_RV", "Gun_Fire"};
    // Binds each vertex wholly to bone 1, Gun_Fire, so the whole cube follows that joint.
    gun.pieces[0].shape.weights.assign(gun.pieces[0].shape.positions.size(), {{1, 0, 0, 0}, {1, 0, 0, 0}});
    Mesh("mesh/weapon/smg_01/rv1_lod0", gun);
    const std::vector<sample::Bone> bones{{"root", -1}, {"Gun_RV", 0}, {"Gun_Fire", 1, {0, 0, 1}}};
    Entry("skeleton/smg_01.skel.cache", sample::SkeletonFile(bones));
    const auto still = InstantiateModel("mesh/weapon/smg_01/rv1_lod0");
    EXPECT_TRUE(still->get<eng::MeshRenderer>()) << "no clips, no rig";

    // At rest the muzzle stands one metre ahead of where its clip puts it.
    const std::vector<sample::Pose> back(3, {{0, 0, 0.25f}});
    // Added without a flush: the earlier search that found no clip must not be remembered.
    Entry("animation/prop/thirdperson/male/smg_01/idle.anim.cache", sample::ClipFile({{"Gun_Fire", back}}));
    const auto rig = InstantiateModel("mesh/weapon/smg_01/rv1_lod0");
    EXPECT_EQ(rig->name(), "rv1_lod0_PropKey_smg_01");
    const auto skin = rig->find("PropSkinnedMesh")->get<eng::SkinnedRenderer>();
    ASSERT_TRUE(skin);
    // The joint rests at z = 1 and the clip puts it at 0.25, so the cube's centre moves from 0 to
    // 0.25 - 1 = -0.75.
    EXPECT_NEAR(skin->worldBounds().center.z, -0.75f, 0.02f);
    const auto again = InstantiateModel("mesh/weapon/smg_01/rv1_lod0");
    EXPECT_EQ(again->find("PropSkinnedMesh")->get<eng::SkinnedRenderer>()->mesh(), skin->mesh());

    EXPECT_TRUE(InstantiateModel("mesh/weapon/smg_01/rv1_lod0", true)->get<eng::MeshCollider>());

    Entry("skeleton/smg_01.skel.cache", eng::bytesOf("torn"));
    // The animator has caches of its own beside those of the archives. Both are emptied, or the
    // intact skeleton could still be used.
    LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
    PdeSkeletonAnimator::ClearAllCaches();
    EXPECT_TRUE(InstantiateModel("mesh/weapon/smg_01/rv1_lod0")->get<eng::MeshRenderer>());
}

TEST_F(ModelFactory, TheBeaconHoldsItsCapsule) {
    MeshFile beacon = Cube("w_cartoon");
    beacon.bones = {"root", "medical"};
    Mesh("mesh/prop/energy/energy", beacon);
    Mesh("mesh/prop/energy/capsule", Cube("w_cartoon"));
    Entry("skeleton/energy.skel.cache", sample::SkeletonFile({{"root", -1}, {"medical", 0, {0, 2, 0}}}));
    const std::vector<sample::Pose> up(4, {{0, 3, 0}});
    Entry("animation/prop/thirdperson/energy/energy_idle.anim.cache", sample::ClipFile({{"medical", up}}));
    const auto rig = InstantiateModel("mesh/prop/energy/energy");
    EXPECT_EQ(rig->name(), "energy_PropKey_energy_beacon");
    const auto capsule = rig->findInSubtree("EnergyMedicalCapsule");
    ASSERT_TRUE(capsule);
    // The joint rests at 2 and the clip lifts it to 3. No frame is stepped, so the clip must be
    // applied before InstantiateModel returns.
    EXPECT_NEAR(capsule->position().y, 3, 1e-3f) << "no opening clip: it idles at once";
}

TEST(PictureSampling, BetweenPixels) {
    eng::Bitmap picture(3, 2);
    picture.at(1, 0) = {255, 0, 0, 255};
    picture.at(2, 1) = {0, 255, 0, 255};
    // The outer pixels lie at 0 and 1, so u = 0.5 falls on the middle one of three. At 0.25 half
    // of red mixes with half of a blank pixel, alpha included. Beyond 0 to 1 the nearest edge is
    // taken: (5, 9) gives pixel (2, 1).
    const std::tuple<float, float, eng::Color> cases[] = {
        {0, 0, {0, 0, 0, 0}},           {0.5f, 0, {1, 0, 0, 1}},
        {0.25f, 0, {0.5f, 0, 0, 0.5f}}, {0.5f, 0.5f, {0.5f, 0, 0, 0.5f}},
        {5, 9, {0, 1, 0, 1}},           {-1, -1, {0, 0, 0, 0}},
    };
    for (const auto& [u, v, color] : cases)
        EXPECT_EQ(SampleBilinearColor(picture, u, v), color) << u << " " << v;
    EXPECT_EQ(SampleBilinearColor({}, 0.5f, 0.5f), eng::Color(0, 0, 0, 0));
}

TEST_F(ModelFactory, WhatWeaponsShoot) {
    for (const char* id :
         {"rpg_01/rpgbullet_01", "rpg_07/rpgbullet_07", "rpg_08/my_rpgbullet", "bow_01/arrow_01",
          "crossbow_01/crossbowbullet_01", "ba01armlt_001/ba01armlt_rpgbullet_001",
          "grenadelauncherbullet_02/rv1_lod0", "grenade_01/rv1_lod0"})
        Archive().RegisterCatalogEntry(std::string("mesh/weapon/") + id + ".mesh.cache", 1);
    // A weapon's own projectile comes first, whatever its exact name. One without borrows from its
    // family: rpg_09 takes that of rpg_01 though rpg_07 and rpg_08 have theirs, and crossbow_02
    // isn't taken for a bow.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"mesh/weapon/rpg_07/rv1_lod0", "rpg_07/rpgbullet_07"},
        {"/Mesh\\Weapon\\RPG_08\\rv1_lod0", "rpg_08/my_rpgbullet"}, // one of its own before a borrowed one
        {"rpg_09", "rpg_01/rpgbullet_01"},
        {"bow_05", "bow_01/arrow_01"},
        {"crossbow_02", "crossbow_01/crossbowbullet_01"},
        {"ba01armhlt_003", "ba01armlt_001/ba01armlt_rpgbullet_001"},
        {"grenadelauncher_88", "grenadelauncherbullet_02/rv1_lod0"},
        {"grenade_52", "grenade_01/rv1_lod0"},
        {"sprayer_01", ""},
        {"smg_01", ""},
        {"", ""},
    };
    for (const auto& [weapon, projectile] : cases) {
        const auto found = ResolveProjectileMeshPath(weapon);
        EXPECT_EQ(found.value_or(""), projectile.empty() ? "" : "mesh/weapon/" + std::string(projectile))
            << weapon;
    }
    // Results are cached until the content changes.
    Archive().RegisterCatalogEntry("mesh/weapon/sprayer_01/sprayerbullet_01.mesh.cache", 1);
    // The table has already cached an empty answer for sprayer_01, which would come back without
    // this.
    LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
    EXPECT_EQ(ResolveProjectileMeshPath("sprayer_01"), "mesh/weapon/sprayer_01/sprayerbullet_01");
}

} // namespace
} // namespace lumivex
