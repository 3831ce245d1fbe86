#pragma once

#include "tools/sample_content/formats/mesh_file.h"

#include "engine/texture.h"

#include <span>
#include <string>
#include <string_view>
#include <utility>

/// The kinds of places that maps show: their stones, colours, plants and light. Each goes with every arena.
namespace sample {

enum class Look { Harbour, Blossom, Village, Autumn, Town, Jungle, Snow, Station, Plaza, Lava };
inline constexpr int kLooks = 10;

/// Stones with rounded corners and joints, `columns` in a row, every other row offset by half a stone.
struct Masonry {
    int columns, rows;
    float joint, corner; ///< pixels
    eng::Color stone, joints;
};

struct LookRow {
    std::string_view name;
    Masonry floor, wall;
    /// Palette columns that differ from those of the other models.
    std::span<const std::pair<Tone, std::string_view>> colors;
    eng::Color fog;
    float fogEnd;
    glm::vec3 toSun;
    bool hasSea = true;
};
const LookRow& RowOf(Look look);

/// The colour of a tone in such a place.
eng::Color ColorOf(Tone tone, Look look);

/// Maps have nothing teal, so this column of their palettes is the violet of the left half's marks.
inline constexpr Tone kLeftMarks = Tone::Teal;
/// The colour of everything that marks one half of an arena, so that players know where they are. Neither is
/// a team's: the local team is always blue, whichever half it starts on.
constexpr Tone SideTone(float x) { return x < 0 ? kLeftMarks : Tone::Gold; }

// Archive paths of the textures that its models use.
std::string FloorPath(Look look);
std::string WallPath(Look look);
std::string PalettePath(Look look);

} // namespace sample
