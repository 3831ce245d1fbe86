#pragma once

#include "tools/sample_content/formats/mesh_file.h"

/// Small companions that face +z. The bird is built around its own centre, since it flies; the cat stands on
/// the ground.
namespace sample {

class Package;

MeshFile BirdMesh();
void WriteBirdRig(Package& package);
MeshFile CatMesh();
void WriteCatRig(Package& package);

/// Three glowing claw marks.
eng::Bitmap ClawImage();

} // namespace sample
