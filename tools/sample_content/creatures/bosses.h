#pragma once

#include "tools/sample_content/formats/mesh_file.h"

#include <span>
#include <string_view>

/// Round four-legged machines with animal faces, and their equipment.
namespace sample {

struct BossDesign {
    std::string_view key; ///< "boss_01_01"
    enum Face { Visor, Goggles, Bull, Cyclops } face;
    Tone hull, plate, trim, eye;
    int stage; ///< from 1; each has more armour than the one before
    float scale = 1;
    int claws = 0; ///< 1 for a left hand without a weapon, 2 for a right one, 3 for both
};
std::span<const BossDesign> BossDesigns();
MeshFile BossMesh(const BossDesign& design);
/// A variant of the palette with seams and rivets, for large plates.
eng::Bitmap PlatesImage();
inline constexpr const char* kPlatesPath = "mesh/character/thirdperson/boss/tex_plates.dds";

struct BossArm {
    std::string_view folder, file; ///< below "mesh/weapon/"
    Shape (*make)(Tone body, Tone accent, int grown);
    Tone body, accent;
    int grown; ///< from 1
};
std::span<const BossArm> BossArms();

} // namespace sample
