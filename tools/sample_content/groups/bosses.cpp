#include "tools/sample_content/creatures/bosses.h"

#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

namespace sample {

void MakeBosses(Package& package) {
    for (const BossLook& look : BossLooks())
        package.Mesh(fmt::format("mesh/character/thirdperson/boss/{}/mesh", look.key), BossMesh(look));
    package.Picture(kPlatesPath, PlatesPicture());
    for (const BossArm& arm : BossArms())
        package.Mesh(fmt::format("mesh/weapon/{}/{}", arm.folder, arm.file),
                     PaletteMesh(arm.make(arm.body, arm.accent, arm.grown)));
    package.Mesh("mesh/weapon/ba01armlt_001/ba01armlt_rpgbullet_001",
                 PaletteMesh(Rocket().Scale(glm::vec3(2.4f))));

    const auto effect = [&](const char* name, const Effect& what) {
        package.Effect(std::string("vfx/vfx_") + name, EffectFile(what));
    };
    effect("boss_attack_rocket", Blast({1, 0.5f, 0.14f}, 1.6f));
    effect("boss_shockwave", Ring({1, 0.62f, 0.2f}, 2.6f));
    effect("boss_changed_2", Ring({0.9f, 0.3f, 1}, 1.9f));
    effect("b2_shield", Halo({0.3f, 0.9f, 0.45f}, 2.4f));
}

} // namespace sample
