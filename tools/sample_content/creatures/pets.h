#pragma once

#include "tools/sample_content/formats/mesh_file.h"

/// Small companions that look along +z. The bird is built round its own middle, since it flies; the cat
/// stands on the ground.
namespace sample {

class Package;

MeshFile BirdMesh();
void WriteBirdRig(Package& package);
MeshFile CatMesh();
void WriteCatRig(Package& package);

/// Three strokes of a paw, in light.
eng::Picture ClawPicture();

} // namespace sample
