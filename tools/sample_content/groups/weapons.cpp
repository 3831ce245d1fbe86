#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

namespace sample {

namespace {

/// Every folder that the game names by itself: starter weapons, special ones, and what chests and shop sell.
constexpr struct {
    std::string_view family;
    std::initializer_list<int> numbers;
} kArmoury[] = {
    {"smg", {1, 2, 3, 5, 6, 9, 62, 88}},  {"shotgun", {1, 3, 5, 6, 9}}, {"bow", {1, 3, 5, 9}},
    {"machinegun", {1, 3, 5, 6, 9}},      {"rpg", {1, 2, 3, 5, 9}},     {"shield", {1, 3, 5, 9, 43}},
    {"sniperrifle", {1, 3, 5, 6, 9}},     {"pistol", {1, 2, 3, 5, 9}},  {"knives", {1, 3, 5, 9, 47}},
    {"grenadelauncher", {1, 2, 3, 5, 9}}, {"sprayer", {1, 3, 5, 6, 9}}, {"crossbow", {1, 3, 5, 9}},
    {"grenade", {1, 52, 91, 92, 93}},
};

} // namespace

void MakeWeapons(Package& package) {
    for (const auto& [family, numbers] : kArmoury) {
        for (const int number : numbers) {
            package.Mesh(fmt::format("mesh/weapon/{}_{:02}/{}_lod0", family, number,
                                     family == "shield" ? "rvr1" : "rv1"),
                         PaletteMesh(Weapon(family, number)));
        }
    }
    package.Mesh("mesh/weapon/stick_sh01/rv1_lod0", PaletteMesh(Staff()));

    // What flies, and the same as it lies in the weapon before the shot.
    const Shape arrow = Arrow(1.06f), bolt = Arrow(0.27f), rocket = Rocket();
    package.Mesh("mesh/weapon/bow_01/arrow_01", PaletteMesh(arrow));
    package.Mesh("mesh/weapon/crossbow_01/crossbowbullet_01", PaletteMesh(bolt));
    package.Mesh("mesh/weapon/rpg_01/rpgbullet_01", PaletteMesh(rocket));
    package.Mesh("mesh/weapon/grenadelauncherbullet_01/rv1_lod0", PaletteMesh(LauncherShell()));
    package.Mesh("mesh/weapon/bow_01/mz1_lod0", PaletteMesh(Shape(arrow).Move({0, 0.04f, -0.28f})));
    package.Mesh("mesh/weapon/crossbow_01/mz1_lod0", PaletteMesh(Shape(bolt).Move({0, 0.165f, 0.12f})));
    package.Mesh("mesh/weapon/rpg_01/mz1_lod0", PaletteMesh(Shape(rocket).Move({0, 0.16f, 0.46f})));
}

} // namespace sample
