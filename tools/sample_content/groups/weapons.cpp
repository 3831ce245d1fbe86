#include "tools/sample_content/formats/skeleton_file.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

namespace sample {

void MakeWeapons(Package& package) {
    for (const WeaponFamily& family : WeaponFamilies()) {
        const eng::Bytes joints =
            SkeletonFile({{"Gun_RV", -1}, {"Gun_Fire", 0, family.muzzle}, {"Gun_MZ", 0, family.magazine}});
        for (const int number : family.numbers) {
            package.Mesh(fmt::format("mesh/weapon/{}_{:02}/{}_lod0", family.name, number,
                                     family.name == "shield" ? "rvr1" : "rv1"),
                         PaletteMesh(Weapon(family.name, number)));
            if (family.muzzle != glm::vec3(0))
                package.Skeleton(fmt::format("skeleton/{}_{:02}", family.name, number), joints);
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
