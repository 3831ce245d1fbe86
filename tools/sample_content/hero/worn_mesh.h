#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/shapes/sdf_model.h"

#include <span>
#include <string>
#include <vector>

/// Items that heroes wear over their clothes. Each model has up to three parts, one for each colour of the
/// card.
namespace sample {

class Package;

/// The image's three columns, lit from above. Inks with a colour of their own are for cards that ask for
/// plain grey.
struct Ink;
void WriteWornImage(Package& package, const std::string& path, const Ink& first, const Ink& second,
                    const Ink& third);

/// `image` is the path that was written, `bone` carries the whole mesh.
MeshFile WornMesh(const SdfModel& sdf, float cell, const std::string& image, const char* bone);

/// Belts, bags, blades and tanks: one mesh per token of the official cards.
std::vector<MeshFile> TrinketMeshes(std::span<const std::string> tokens);
void WriteTrinketImages(Package& package);

} // namespace sample
