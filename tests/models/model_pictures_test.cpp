#include "models/model_factory.h"
#include "tests/models/model_stage.h"

namespace lumivex {
namespace {

using ModelPictures = ModelStage;

TEST_F(ModelPictures, Arena) {
    setSize(1280, 720);
    const auto map = InstantiateModel("mesh/scene/level13/scene_as01", true);
    ASSERT_TRUE(map);
    EnableShadowsRecursive(map);
    Look({-27, 6, -12}, {0, 1.5f, 6}, 62);
    frame("arena_blue_base");
    Look({9, 3.4f, -6}, {-4, 3.2f, 18}, 62);
    frame("arena_deck");
    Look({0, 58, -62}, {0, 0, 0}, 55);
    frame("arena_above");
}

TEST_F(ModelPictures, Weapon) {
    const auto gun = InstantiateModel("mesh/weapon/smg_01/rv1_lod0");
    ASSERT_TRUE(gun);
    Look({0.75f, 0.35f, 0.35f}, {0, 0.08f, 0.12f}, 45);
    frame("weapon_smg_01");
}

} // namespace
} // namespace lumivex
