/*
 * Builds the weapon meshes from the armoury and stores them, the numbered ones with a skeleton
 * each. The families supply the numbered weapons, plus a second mesh for what a loaded one holds;
 * the staff, one more grenade and the loose projectiles follow under fixed names.
 */
#include "tools/sample_content/formats/skeleton_file.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

#include <string>

namespace sample {

void MakeWeapons(Package& package) {
    for (const WeaponFamily& family : WeaponFamilies()) {
        // All numbers of a family share these joints. Gun_RV is the root with parent -1 and the
        // other two hang from index 0, so the root has to come first.
        const eng::Bytes joints =
            SkeletonFile({{"Gun_RV", -1}, {"Gun_Fire", 0, family.muzzle}, {"Gun_MZ", 0, family.magazine}});
        for (const int number : family.numbers) {
            // Number 3 gives a name that ends in _03.
            const std::string name = fmt::format("{}_{:02}", family.name, number),
                              folder = "mesh/weapon/" + name;
            package.Mesh(folder + (family.name == "shield" ? "/rvr1_lod0" : "/rv1_lod0"),
                         PaletteMesh(Weapon(family.name, number)));
            if (family.loaded)
                package.Mesh(folder + "/mz1_lod0", PaletteMesh(LoadedProjectile(family, number)));
            package.Skeleton("skeleton/" + name, joints);
        }
    }
    package.Mesh("mesh/weapon/stick_sh01/rv1_lod0", PaletteMesh(Staff()));
    package.Mesh("mesh/weapon/ichigoz1_grenade/rv1_lod0", PaletteMesh(Weapon("grenade", 3)));
    package.Skeleton("skeleton/ichigoz1_grenade",
                     SkeletonFile({{"Gun_RV", -1}, {"Gun_Fire", 0, glm::vec3(0, 0.05f, 0)}}));

    package.Mesh("mesh/weapon/bow_01/arrow_01", PaletteMesh(Arrow(kArrowLength)));
    package.Mesh("mesh/weapon/crossbow_01/crossbowbullet_01", PaletteMesh(Arrow(kBoltLength)));
    package.Mesh("mesh/weapon/rpg_01/rpgbullet_01", PaletteMesh(Rocket()));
    package.Mesh("mesh/weapon/grenadelauncherbullet_01/rv1_lod0", PaletteMesh(LauncherShell()));
}

} // namespace sample
