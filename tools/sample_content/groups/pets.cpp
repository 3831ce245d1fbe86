/*
 * Puts the bird and the cat into the package below the avatar folder, together with a rig for each
 * and the claw texture for effects.
 */
#include "tools/sample_content/creatures/pets.h"

#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

namespace sample {

void MakePets(Package& package) {
    const std::string folder = "mesh/character/thirdperson/avatar/indie/pet/";
    package.Mesh(folder + "bird/mesh_bird", BirdMesh());
    package.Mesh(folder + "cat/mesh_cat", CatMesh());
    WriteBirdRig(package);
    WriteCatRig(package);
    package.Image("vfx/textures/vfx_pet_claw01.dds", ClawImage());
}

} // namespace sample
