#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/formats/skeleton_file.h"

#include <span>
#include <string_view>

/// What heroes wear on their backs. Wings have their root at the origin, between the shoulder blades, and
/// extend backward; they are about 1.2 m wide.
namespace sample {

class Package;

struct WingStyle {
    std::string_view token; ///< "wing01"
    enum Kind { Feathers, Fairy, Dragon, Cape } kind;
    float size;                               ///< 1 is a span of about 1.2 m
    std::string_view light, main, tips, bone; ///< colours, "RRGGBB"
};
std::span<const WingStyle> WingStyles();

MeshFile WingMesh(const WingStyle& style);
eng::Bitmap WingImage(const WingStyle& style);
std::string WingImagePath(const WingStyle& style);

/// The skeleton and clips of everything that flaps, and of everything that hangs.
void WriteWingRig(Package& package, std::string_view token, float size);
void WriteCapeRig(Package& package, std::string_view token);

} // namespace sample
