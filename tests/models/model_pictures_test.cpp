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
        weapon->setPosition(
            {1.15f * static_cast<float>(place % 4), -0.85f * static_cast<float>(place / 4), 0});
        weapon->setRotation(eng::euler({8, 68, 0}));
        ++place;
    };
    for (const std::string_view family : kFamilies)
        show(std::string(family) + (family == "shield" ? "_01/rvr1_lod0" : "_01/rv1_lod0"));
    for (const std::string_view other : kOthers) show(std::string(other) + "/rv1_lod0");
    Look({1.7f, -1.1f, -6}, {1.7f, -1.25f, 0}, 34);
    frame("weapons");
}

} // namespace
} // namespace lumivex
