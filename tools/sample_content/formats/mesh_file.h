#pragma once

#include "engine/mesh.h"
#include "engine/store.h"
#include "tools/sample_content/shapes/shape.h"

#include <string>
#include <utility>
#include <vector>

namespace sample {

/// One submesh with its own material.
struct MeshPiece {
    Shape shape;
    std::string texture;              ///< its "ColorMap"; omitted for an empty path
    std::string shader = "w_cartoon"; ///< "s_scene" for maps, "s_physic" for collision-only geometry
    std::uint32_t blendMode = 0;
    std::vector<std::pair<std::string, std::string>> moreTextures; ///< slot and path
    std::vector<std::pair<std::string, std::vector<float>>> parameters;
};

/// An unpacked mesh file. With bones, the pieces need the weights of their vertices.
struct MeshFile {
    std::vector<MeshPiece> pieces;
    std::vector<std::string> bones;

    eng::Bytes Bytes() const;
};

/// One piece in the palette's colours.
MeshFile PaletteMesh(Shape shape);

/// The nearest half float.
std::uint16_t HalfOf(float value);

} // namespace sample
