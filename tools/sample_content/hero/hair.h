#pragma once

#include "tools/sample_content/formats/mesh_file.h"

#include <span>
#include <string_view>

/// Hair, masks and ears. All take their colours from one small texture: hair with its gloss, then two bands
/// for whatever is worn in it.
namespace sample {

class Package;

struct HairStyle {
    std::string_view token; ///< "guardman_hair_lod0"
    int locks;              ///< over the forehead
    float fringe;           ///< how far they hang, 0 to 1
    float parting;          ///< -1 to 1, where they part
    float spikes;           ///< how far tips stick out
    float back;             ///< height to which the back hangs; the nape lies at 0.92
    enum Extra { None, Band, Goggles, Ponytail, Twintails, Bun, Scarf, Cap, Clip } extra;
};
std::span<const HairStyle> HairStyles();
MeshFile HairMesh(const HairStyle& style);

/// Full masks of the male chemists, 0 to 3.
MeshFile GasMaskMesh(int style);

enum class EarStyle { Plain, Small, LongLobe, Pointed, Round };
EarStyle EarStyleOf(std::string_view token);
/// Centred on the origin. `turn` is the rotation that the card applies on the head; side -1 is the left ear.
MeshFile EarMesh(EarStyle style, float side, const glm::quat& turn);

void WriteHairImage(Package& package);
void WriteEarImage(Package& package);

} // namespace sample
