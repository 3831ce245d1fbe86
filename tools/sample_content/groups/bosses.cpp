/*
 * Builds the bosses' meshes and the plates image and stores them in the package. Bodies and arm
 * weapons come from two lists of designs, whose keys, folders and file names also decide the
 * paths; the gondola and the projectiles are made one by one. Shapes are modelled and scaled
 * first, and PaletteMesh turns them into mesh files as the last step.
 */
#include "tools/sample_content/creatures/bosses.h"

#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/shapes/decimation.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

#include <array>

namespace sample {

namespace {

/// An airship that carries a crucible of lava to and fro along x, above the second boss's arena.
Shape Gondola() {
    Shape ship = Ellipsoid({3.4f, 1.4f, 1.4f}, 24).Paint(Tone::Red);
    for (const float x : {-1.3f, 1.3f})
        ship.Add(Cylinder(1.34f, 0.25f, 24).Paint(Tone::Gold).Turn({0, 0, 90}).Move({x, 0, 0}));
    // The plate is moved along x and then turned about x, so it stays at -2.9; the second pass
    // lays it across the first to form a cross.
    for (const float turn : {0.0f, 90.0f})
        ship.Add(Box({1.1f, 2.6f, 0.14f}, 0.06f).Paint(Tone::Slate).Move({-2.9f, 0, 0}).Turn({turn, 0, 0}));
    // Lifts only what has been added so far. The bowl, the lava and the struts follow later, so
    // their coordinates count from the unlifted origin.
    ship.Move({0, 3.6f, 0});

    // Pairs of radius and height, from the bottom upwards. Starting at radius 0 closes the bowl
    // below; it ends at height 0.55, where the lava is centred.
    const std::array<glm::vec2, 6> bowl{
        {{0, -0.9f}, {0.7f, -0.8f}, {1.15f, -0.3f}, {1.25f, 0.3f}, {1.4f, 0.4f}, {1.4f, 0.55f}}};
    ship.Add(Lathe(bowl, 20).Paint(Tone::Slate));
    ship.Add(Ellipsoid({1.2f, 0.3f, 1.2f}, 20).Paint(Tone::Orange).Move({0, 0.55f, 0}));
    for (const float x : {-1.3f, 1.3f}) ship.Add(Box({0.1f, 2, 0.1f}).Paint(Tone::Steel).Move({x, 1.45f, 0}));
    return ship;
}

} // namespace

void MakeBosses(Package& package) {
    for (const BossDesign& design : BossDesigns())
        package.Mesh(fmt::format("mesh/character/thirdperson/boss/{}/mesh", design.key), BossMesh(design));
    package.Mesh("mesh/character/thirdperson/boss/boss_02_gondola/mesh", PaletteMesh(Gondola()));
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
