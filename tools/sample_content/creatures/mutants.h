#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/paint/tinted_art.h"

#include <span>
#include <string_view>

/// The art of the zombie mode: skins and clothes in their final colours, what each kind wears, and its claws.
namespace sample {

struct MutantImage {
    std::string_view path; ///< below the avatar folder, without "_c.dds"
    void (*paint)(TintedArt&);
};
std::span<const MutantImage> MutantImages();

struct MutantMesh {
    std::string_view path; ///< below the avatar folder
    const char* bone;
    Shape (*make)();
};
std::span<const MutantMesh> MutantMeshes();

/// Blades over the knuckles, along +z, for the right or the left hand; kinds 1 to 6.
Shape Claws(int kind, float side);

} // namespace sample
