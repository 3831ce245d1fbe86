/*
 * Paints an image of three equal columns and builds the mesh that samples it. WornMesh turns a
 * part's number into a column, so the order of the inks given to WriteWornImage decides the colour
 * of each part.
 */
#include "tools/sample_content/hero/worn_mesh.h"

#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/board.h"

#include "engine/space.h"

#include <algorithm>

namespace sample {

void WriteWornImage(Package& package, const std::string& path, const Ink& first, const Ink& second,
                    const Ink& third) {
    TintedArt art(96, 64);
    const Ink inks[] = {first, second, third};
    for (int i = 0; i < 3; ++i) {
        const Board column(art, {32 * i, 0, 32, 64}, {0, 0}, {1, 1});
        column.Fill(inks[i]);
        // The value rises with p.y, from 0.74 at 0 to 1.16 at 1.
        column.Shade([](glm::vec2 p) { return 0.74f + 0.42f * p.y; });
    }
    art.Write(package, path);
}

MeshFile WornMesh(const SdfModel& sdf, float cell, const std::string& image, const char* bone) {
    const SegmentedShape skin = sdf.TriangulateParts(cell, {0.0042f});
    float low = 1e9f, high = -1e9f;
    for (const glm::vec3& p : skin.shape.positions) {
        low = std::min(low, p.y);
        high = std::max(high, p.y);
    }
    // The u is the middle of the part's column: part 1 gives 1.5 / 3 = 0.5. The v runs from 0.97
    // at the lowest point to 0.03 at the highest, and the minimum span of 0.01 avoids a division
    // by zero for a flat mesh.
    Shape shape = Mapped(skin, [=](int part, const glm::vec3& p) {
        return glm::vec2((static_cast<float>(part) + 0.5f) / 3,
                         0.97f - 0.94f * eng::clamp01((p.y - low) / std::max(high - low, 0.01f)));
    });
    MeshFile mesh;
    mesh.pieces.emplace_back();
    mesh.pieces.back().shape = std::move(shape);
    mesh.pieces.back().texture = image + "_c.dds";
    return OnBone(std::move(mesh), bone);
}

} // namespace sample
