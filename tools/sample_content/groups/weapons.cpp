#include "tools/sample_content/formats/skeleton_file.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

namespace sample {

namespace {

/// Every folder that the game references directly: starter weapons, special ones, and what chests and shop
/// sell.
constexpr struct {
    std::string_view family;
    std::initializer_list<int> numbers;
} kArmoury[] = {
    {"smg", {1, 2, 3, 5, 6, 9, 62, 88}},
    {"shotgun", {1, 3, 5, 6, 9, 62, 88}},
    {"bow", {1, 3, 5, 9, 62, 88}},
    {"machinegun", {1, 2, 3, 5, 6, 9, 62, 88}},
    {"rpg", {1, 2, 3, 5, 9, 62, 88}},
    {"shield", {1, 3, 5, 9, 43, 62, 88}},
    {"sniperrifle", {1, 2, 3, 5, 6, 9, 62, 88}},
    {"pistol", {1, 2, 3, 5, 9, 62, 88}},
    {"knives", {1, 3, 5, 9, 47, 62, 88}},
    {"grenadelauncher", {1, 2, 3, 5, 9, 62, 88}},
    {"sprayer", {1, 3, 5, 6, 9, 62, 88}},
    {"crossbow", {1, 3, 5, 9, 62, 88}},
    {"grenade", {1, 22, 29, 49, 50, 52, 62, 88, 91, 92, 93}},
};

/// The muzzle, and the magazine position or blade base. Flashes, shots and glows start there.
constexpr struct {
    std::string_view family;
    glm::vec3 fire, magazine;
} kJoints[] = {
    {"smg", {0, 0.14f, 0.52f}, {0, 0.08f, 0.15f}},
    {"shotgun", {0, 0.155f, 0.61f}, {0, 0.13f, 0.2f}},
    {"bow", {0, 0.03f, 0.35f}, {0, 0.03f, 0}},
    {"machinegun", {0, 0.155f, 0.72f}, {0, 0.08f, 0.16f}},
    {"rpg", {0, 0.16f, 0.47f}, {0, 0.16f, -0.3f}},
    {"shield", {0, 0.28f, 0.08f}, {0, -0.36f, 0.05f}},
    {"sniperrifle", {0, 0.145f, 0.7f}, {0, 0.13f, 0.15f}},
    {"pistol", {0, 0.12f, 0.23f}, {0, 0.1f, 0.03f}},
    {"knives", {0, 0.02f, 0.38f}, {0, 0, 0.2f}},
    {"grenadelauncher", {0, 0.165f, 0.44f}, {0, 0.13f, 0.15f}},
    {"sprayer", {0, 0.16f, 0.34f}, {0, 0.17f, -0.1f}},
    {"crossbow", {0, 0.165f, 0.38f}, {0, 0.165f, 0.1f}},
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
    for (const auto& [family, fire, magazine] : kJoints) {
        const eng::Bytes joints =
            SkeletonFile({{"Gun_RV", -1}, {"Gun_Fire", 0, fire}, {"Gun_MZ", 0, magazine}});
        for (const auto& armoury : kArmoury) {
            if (armoury.family != family) continue;
            for (const int number : armoury.numbers)
                package.Skeleton(fmt::format("skeleton/{}_{:02}", family, number), joints);
        }
    }
    package.Mesh("mesh/weapon/stick_sh01/rv1_lod0", PaletteMesh(Staff()));
    package.Mesh("mesh/weapon/ichigoz1_grenade/rv1_lod0", PaletteMesh(Weapon("grenade", 3)));

    // The projectile in flight, and as loaded in the weapon.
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
