/*
 * Serialises shapes and their materials into one byte stream, field by field. MeshFile::Bytes
 * writes the header and the bones, then AddPiece writes the counts, vertices, indices and material
 * of each piece. Whether there are bones decides both the second number of the header and the
 * vertex layout of every piece. Nothing is patched afterwards, so counts and byte sizes written up
 * front must agree with the data that follows.
 */
#include "tools/sample_content/formats/mesh_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <stdexcept>

namespace sample {

namespace {

void AddText(eng::ByteWriter& out, std::string_view text) {
    out.add(static_cast<std::uint32_t>(text.size())).add(text);
}

// Writes 52 bytes, or 64 when skinned; AddPiece announces the same sizes, so change both together.
// The layouts share 36 bytes: 12 of position, 6 of normal and 18 zeros. A static vertex adds 16
// and a skinned one 28.
void AddVertex(eng::ByteWriter& out, const Shape& shape, std::size_t i, bool skinned) {
    const glm::vec3 &p = shape.positions[i], &n = shape.normals[i];
    out.add(-p.x).add(p.y).add(p.z);
    out.add(HalfOf(-n.x)).add(HalfOf(n.y)).add(HalfOf(n.z)).zeros(18);
    const std::uint16_t u = HalfOf(shape.uv[i].x), v = HalfOf(shape.uv[i].y);
    if (!skinned) {
        out.add(u).add(v).add(u).add(v).zeros(8);
        return;
    }
    // A vertex without a weight follows bone 0 entirely. Bone indices are cut to one byte below,
    // so they must stay under 256.
    const eng::BoneWeight weight =
        i < shape.weights.size() ? shape.weights[i] : eng::BoneWeight{{}, {1, 0, 0, 0}};
    for (const std::uint16_t bone : weight.bone) out.add(static_cast<std::uint8_t>(bone));
    for (const float fraction : weight.weight) out.add(fraction);
    out.add(u).add(v).zeros(4);
}

void AddMaterial(eng::ByteWriter& out, const MeshPiece& piece) {
    out.add(std::uint32_t{0});
    out.add(std::uint32_t{1});
    AddText(out, piece.shader);
    out.add(std::uint32_t{0}).add(piece.blendMode);

    out.add(std::uint32_t{piece.parameters.empty() ? 0u : 1u});
    if (!piece.parameters.empty()) {
        out.add(static_cast<std::uint32_t>(piece.parameters.size()));
        for (const auto& [name, values] : piece.parameters) {
            AddText(out, name);
            out.add(static_cast<std::uint32_t>(values.size()));
            for (const float value : values) out.add(value);
        }
    }

    // A copy, so that "ColorMap" can go before the other slots without changing the piece. With no
    // textures, the section is a single zero without a count.
    auto textures = piece.moreTextures;
    if (!piece.texture.empty()) textures.insert(textures.begin(), {"ColorMap", piece.texture});
    out.add(std::uint32_t{textures.empty() ? 0u : 1u});
    if (!textures.empty()) {
        out.add(static_cast<std::uint32_t>(textures.size()));
        for (const auto& [slot, path] : textures) {
            AddText(out, slot);
            AddText(out, path);
        }
    }
    out.add(std::uint32_t{0});
}

void AddPiece(eng::ByteWriter& out, const MeshPiece& piece, bool skinned) {
    const Shape& shape = piece.shape;
    const std::size_t vertices = shape.positions.size(), corners = shape.triangles.size();
    if (shape.normals.size() != vertices || shape.uv.size() != vertices) {
        throw std::invalid_argument("a shape needs a normal and a texture place for each point");
    }
    // 65535 vertices still get 2-byte indices; one more switches the whole piece to 4 bytes.
    const bool wide = vertices > std::numeric_limits<std::uint16_t>::max();
    out.add(static_cast<std::uint32_t>(corners / 3)).add(static_cast<std::uint32_t>(vertices)).zeros(17);
    out.add(static_cast<std::uint32_t>(vertices * (skinned ? 64 : 52)));
    for (std::size_t i = 0; i < vertices; ++i) AddVertex(out, shape, i, skinned);
    out.add(static_cast<std::uint32_t>(corners * (wide ? 4 : 2)));
    // The reader mirrors x, which reverses the winding, and swaps two vertices to restore it.
    for (std::size_t i = 0; i + 2 < corners; i += 3) {
        for (const std::size_t corner : {i, i + 2, i + 1}) {
            if (wide)
                out.add(shape.triangles[corner]);
            else
                out.add(static_cast<std::uint16_t>(shape.triangles[corner]));
        }
    }
    out.add(std::uint8_t{1});
    AddMaterial(out, piece);
}

} // namespace

eng::Bytes MeshFile::Bytes() const {
    eng::ByteWriter out;
    out.add(std::uint32_t{0x4853454D}).add(std::uint32_t{bones.empty() ? 1u : 2u});
    if (bones.empty()) {
        out.zeros(24);
    } else {
        out.add(static_cast<std::uint32_t>(bones.size()));
        for (const std::string& bone : bones) AddText(out, bone);
        out.add(std::uint32_t{0});
    }
    out.add(static_cast<std::uint32_t>(pieces.size()));
    for (const MeshPiece& piece : pieces) AddPiece(out, piece, !bones.empty());
    return out.take();
}

MeshFile PaletteMesh(Shape shape) {
    MeshFile mesh;
    mesh.pieces.emplace_back();
    mesh.pieces.back().shape = std::move(shape);
    mesh.pieces.back().texture = kPalettePath;
    return mesh;
}

std::uint16_t HalfOf(float value) {
    const std::uint16_t sign = std::signbit(value) ? 0x8000 : 0;
    const float size = std::abs(value);
    // NaN fails this comparison too and becomes a signed zero.
    if (!(size > 0)) return sign;
    // Larger numbers and infinity are held at the largest finite half.
    if (size >= 65'504) return sign | 0x7BFF;
    int exponent = 0;
    std::frexp(size, &exponent);
    // Numbers below 2^-14 share the lowest exponent.
    const int shift = std::max(exponent - 1, -14);
    // For 1.0, shift is 0 and steps is 1024, which gives 14 * 1024 + 1024 = 0x3C00. The leading
    // one is part of steps, hence the bias of 14 instead of 15. Rounding up to 2048 carries into
    // the next exponent correctly.
    const auto steps = static_cast<std::uint32_t>(std::lrint(std::ldexp(size, 10 - shift)));
    return static_cast<std::uint16_t>(sign | (static_cast<std::uint32_t>(shift + 14) * 1024 + steps));
}

} // namespace sample
