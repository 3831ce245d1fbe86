#include "tools/sample_content/creatures/bosses.h"

#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/shapes/decimation.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

namespace sample {

void MakeBosses(Package& package) {
    for (const BossLook& look : BossLooks())
        package.Mesh(fmt::format("mesh/character/thirdperson/boss/{}/mesh", look.key), BossMesh(look));
    package.Image(kPlatesPath, PlatesImage());
    for (const BossArm& arm : BossArms())
        package.Mesh(
            fmt::format("mesh/weapon/{}/{}", arm.folder, arm.file),
            PaletteMesh(WithoutHidden(Decimated(arm.make(arm.body, arm.accent, arm.grown), 0.016f))));
    // Their projectiles.
    const MeshFile rocket = PaletteMesh(Rocket().Scale(glm::vec3(2.4f)));
    package.Mesh("mesh/weapon/ba01armlt_001/ba01armlt_rpgbullet_001", rocket);
    package.Mesh("mesh/weapon/ba03armlt_001/ba03armlt_rpgbullet_001", rocket);
    package.Mesh("mesh/weapon/ba04armlt_001/ba04armlt_rpgbullet_001", rocket);
    package.Mesh("mesh/weapon/ba02armrt_001/ba02armrt_bullet_001", rocket);
    package.Mesh("mesh/weapon/ba02arm_grenade_001/ba02arm_grenade_001",
                 PaletteMesh(Weapon("grenade", 91).Scale(glm::vec3(3))));
}

} // namespace sample
