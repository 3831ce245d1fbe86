#include "tools/sample_content/formats/lua_script_file.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/maps/arena.h"
#include "tools/sample_content/package.h"

#include "engine/space.h"

#include <cmath>
#include <functional>

namespace sample {

namespace {

constexpr int kSide = 512;

/// Stones with rounded corners and dark joints, `columns` in a row, every other row moved by half a stone.
struct Masonry {
    int columns, rows;
    float joint, corner; ///< pixels
    eng::Color stone, joints;
};

eng::Picture Draw(const Masonry& look) {
    const glm::vec2 size(kSide / static_cast<float>(look.columns), kSide / static_cast<float>(look.rows));
    eng::Picture picture(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        const int row = static_cast<int>(static_cast<float>(y) / size.y);
        for (int x = 0; x < kSide; ++x) {
            const float along = static_cast<float>(x) + 0.5f + (row % 2 ? size.x / 2 : 0);
            const int column = static_cast<int>(along / size.x) % look.columns;
            const glm::vec2 place(std::fmod(along, size.x) - size.x / 2,
                                  std::fmod(static_cast<float>(y) + 0.5f, size.y) - size.y / 2);
            // How far inside the stone's rounded outline.
            const glm::vec2 out = glm::abs(place) - (size / 2.0f - look.joint - look.corner);
            const float inside = look.corner - glm::length(glm::max(out, glm::vec2(0)));
            const float cover = eng::clamp01(inside + 0.5f);

            // No two neighbours alike; light from above on the upper edge, shadow on the lower one.
            const int kind = (row * 5 + column * 3) % 4;
            float light = 1 + 0.03f * static_cast<float>(kind - 1);
            if (inside < 7) light += place.y > 0 ? 0.09f : -0.08f;
            const auto part = [&](float stone, float joint) {
                return static_cast<std::uint8_t>(
                    std::lround(255 * eng::clamp01(joint + (stone * light - joint) * cover)));
            };
            picture.at(x, y) = {part(look.stone.r, look.joints.r), part(look.stone.g, look.joints.g),
                                part(look.stone.b, look.joints.b), 255};
        }
    }
    return picture;
}

} // namespace

void MakeMaps(Package& package) {
    package.Picture("mesh/scene/level13/floor_stone.dds",
                    Draw({2, 2, 5, 34, {0.86f, 0.77f, 0.62f}, {0.55f, 0.45f, 0.35f}}));
    package.Picture("mesh/scene/level13/wall_brick.dds",
                    Draw({4, 8, 3, 12, {0.80f, 0.62f, 0.47f}, {0.48f, 0.36f, 0.30f}}));
    const MeshFile arena = ArenaMesh(StartArena());
    package.Mesh("mesh/scene/level13/scene_as01", arena);
    package.Mesh("mesh/scene/level13/scene", arena);
}

} // namespace sample
