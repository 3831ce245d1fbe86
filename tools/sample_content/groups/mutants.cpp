/*
 * Paints the mutants' textures, builds their body meshes and claws, and puts them into the
 * package. Painting and mesh building run in parallel into separate results, which are then stored
 * one after another.
 */
#include "tools/sample_content/creatures/mutants.h"

#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/shapes/decimation.h"

#include <fmt/format.h>

namespace sample {

void MakeMutants(Package& package) {
    const std::string folder = "mesh/character/thirdperson/avatar/";
    const auto images = MutantImages();
    const auto painted = InParallel(images.size(), [&](std::size_t i) {
        TintedArt art(512, 512);
        images[i].paint(art);
        return art;
    });
    // They are not tinted, so they need no mask.
    for (std::size_t i = 0; i < images.size(); ++i)
        package.Image(folder + std::string(images[i].path) + "_c.dds", painted[i]->Image());

    const auto meshes = MutantMeshes();
    // The costly steps run here: a mesh is built, decimated, and then stripped of hidden parts.
    // Fixing it to its bone is left to the loop below.
    const auto made = InParallel(
        meshes.size(), [&](std::size_t i) { return WithoutHidden(Decimated(meshes[i].make(), 0.0025f)); });
    for (std::size_t i = 0; i < meshes.size(); ++i)
        package.Mesh(folder + std::string(meshes[i].path), OnBone(PaletteMesh(*made[i]), meshes[i].bone));

    // The folders run from knives_sh01 to knives_sh06. The two meshes of a folder differ in the
    // side passed to Claws, 1 or -1.
    for (int kind = 1; kind <= 6; ++kind) {
        const std::string weapon = fmt::format("mesh/weapon/knives_sh{:02}/", kind);
        package.Mesh(weapon + "rv1_lod0", PaletteMesh(Claws(kind, 1)));
        package.Mesh(weapon + "rvl1_lod0", PaletteMesh(Claws(kind, -1)));
    }
}

} // namespace sample
