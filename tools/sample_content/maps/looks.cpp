/*
 * Holds the settings of every look in one table and answers questions about them. RowOf picks a
 * row by the look's value, and the other functions go through it for names and colours. A look
 * lists just the tones that it changes, and ColorOf falls back to the general colour for the rest.
 * The row's name is also the stem of the texture paths here and of the model ids in atlas.cpp, so
 * renaming a look affects both.
 */
#include "tools/sample_content/maps/looks.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace sample {

namespace {

using Colors = std::pair<Tone, std::string_view>;

// Floors are darker than the white buttons that lie over them, and than the heroes.
constexpr eng::Color kSandstone{0.72f, 0.61f, 0.45f}, kSandJoints{0.46f, 0.37f, 0.28f};
constexpr Masonry kBricks{4, 8, 3, 12, {0.80f, 0.62f, 0.47f}, {0.48f, 0.36f, 0.30f}};

// This look changes nothing but its three plant tones. Walls, roofs and wood keep their general
// colours.
constexpr Colors kBlossom[] = {{Tone::Green, "F78FB8"}, {Tone::Violet, "FBC6DA"}, {Tone::Leaf, "8CC26A"}};
constexpr Colors kVillage[] = {{Tone::Green, "58C04E"}, {Tone::Violet, "F7C531"}, {Tone::Leaf, "7DBB4A"}};
constexpr Colors kAutumn[] = {{Tone::Green, "E8672E"}, {Tone::Violet, "F2B01E"}, {Tone::Leaf, "B59A48"},
                              {Tone::Cream, "E9D3AE"}, {Tone::Red, "A8342C"},    {Tone::Rock, "8F6A4E"}};
constexpr Colors kTown[] = {{Tone::Green, "2F7F6B"}, {Tone::Violet, "4F9E7A"}, {Tone::Leaf, "5C7F6A"},
                            {Tone::Cream, "D9C7B4"}, {Tone::Red, "4B5FA8"},    {Tone::Rock, "6B6F86"},
                            {Tone::Stone, "9AA0B4"}, {Tone::Wood, "5E4638"}};
constexpr Colors kJungle[] = {{Tone::Green, "2F8F3E"}, {Tone::Violet, "A3C93A"}, {Tone::Leaf, "4F8A3C"},
                              {Tone::Cream, "B8A878"}, {Tone::Stone, "9A9A7C"},  {Tone::Rock, "6F7660"},
                              {Tone::Red, "B98A3E"}};
// Red is the tone of most roofs in buildings.cpp, and here it is almost white, which covers them
// with snow. Violet and Leaf become nearly white too.
constexpr Colors kSnow[] = {{Tone::Green, "2E7D5B"}, {Tone::Violet, "E8F2FA"}, {Tone::Leaf, "E4EEF7"},
                            {Tone::Cream, "D4E2EE"}, {Tone::Stone, "B4C4D4"},  {Tone::Rock, "A9BDD2"},
                            {Tone::Wood, "7A4E34"},  {Tone::Red, "EDF4FA"}};
// A tone's name is no promise of its colour: Wood is a blue-grey here, and Red is a violet.
constexpr Colors kStation[] = {{Tone::Green, "35D6C4"}, {Tone::Violet, "A96BFF"}, {Tone::Leaf, "6B5B93"},
                               {Tone::Cream, "8FA3BC"}, {Tone::Stone, "8794AD"},  {Tone::Rock, "5B4E7E"},
                               {Tone::Wood, "4A5A74"},  {Tone::Red, "7C4DD6"}};
constexpr Colors kPlaza[] = {{Tone::Green, "3DBE66"}, {Tone::Violet, "FF7FB4"}, {Tone::Leaf, "86C96A"}};
// Violet is a bright orange here, which turns the streams of the volcano into lava.
constexpr Colors kLava[] = {{Tone::Green, "6A3A34"}, {Tone::Violet, "FF9A2E"}, {Tone::Leaf, "5A4044"},
                            {Tone::Cream, "8B7468"}, {Tone::Stone, "7A6764"},  {Tone::Rock, "4C3A40"},
                            {Tone::Wood, "4E3632"},  {Tone::Red, "8E2F26"}};

constexpr eng::Color kHaze{0.68f, 0.86f, 0.98f};

/// In the order of `Look`.
constexpr std::array<LookRow, kLooks> kRows{{
    {"harbour", {2, 2, 5, 34, kSandstone, kSandJoints}, kBricks, {}, kHaze, 300, {0.45f, 0.78f, 0.42f}},
    {"blossom",
     {3, 3, 4, 20, {0.66f, 0.60f, 0.56f}, {0.44f, 0.40f, 0.40f}},
     {4, 8, 3, 12, {0.78f, 0.70f, 0.66f}, {0.50f, 0.42f, 0.42f}},
     kBlossom,
     {0.94f, 0.84f, 0.90f},
     280,
     {0.30f, 0.80f, 0.50f}},
    {"village",
     {3, 3, 7, 44, {0.64f, 0.60f, 0.46f}, {0.38f, 0.50f, 0.24f}},
     {3, 6, 4, 30, {0.68f, 0.62f, 0.52f}, {0.40f, 0.38f, 0.30f}},
     kVillage,
     {0.72f, 0.90f, 0.92f},
     280,
     {-0.40f, 0.80f, 0.44f}},
    {"autumn",
     {2, 6, 3, 6, {0.66f, 0.48f, 0.35f}, {0.38f, 0.25f, 0.20f}},
     {2, 5, 4, 18, {0.62f, 0.55f, 0.50f}, {0.36f, 0.30f, 0.28f}},
     kAutumn,
     {0.95f, 0.82f, 0.64f},
     260,
     {0.62f, 0.60f, 0.50f}},
    {"town",
     {4, 6, 5, 24, {0.47f, 0.49f, 0.58f}, {0.29f, 0.30f, 0.39f}},
     {4, 10, 3, 8, {0.62f, 0.46f, 0.44f}, {0.36f, 0.29f, 0.33f}},
     kTown,
     {0.70f, 0.76f, 0.90f},
     240,
     {-0.55f, 0.66f, 0.50f}},
    {"jungle",
     {2, 3, 9, 26, {0.52f, 0.54f, 0.41f}, {0.27f, 0.36f, 0.17f}},
     {2, 4, 6, 22, {0.54f, 0.55f, 0.44f}, {0.28f, 0.35f, 0.20f}},
     kJungle,
     {0.66f, 0.82f, 0.70f},
     220,
     {0.25f, 0.88f, 0.40f}},
    {"snow",
     {2, 2, 8, 50, {0.56f, 0.66f, 0.77f}, {0.74f, 0.83f, 0.91f}},
     {3, 7, 4, 16, {0.60f, 0.68f, 0.78f}, {0.84f, 0.90f, 0.96f}},
     kSnow,
     {0.84f, 0.92f, 0.98f},
     230,
     {0.50f, 0.62f, -0.50f}},
    {"station",
     {2, 2, 4, 10, {0.42f, 0.46f, 0.57f}, {0.16f, 0.55f, 0.62f}},
     {2, 4, 3, 6, {0.50f, 0.54f, 0.68f}, {0.25f, 0.27f, 0.42f}},
     kStation,
     {0.66f, 0.62f, 0.90f},
     260,
     {-0.30f, 0.74f, -0.55f},
     false},
    {"plaza",
     {4, 4, 3, 8, {0.72f, 0.56f, 0.48f}, {0.50f, 0.38f, 0.34f}},
     {4, 8, 3, 12, {0.86f, 0.74f, 0.62f}, {0.58f, 0.42f, 0.36f}},
     kPlaza,
     kHaze,
     300,
     {0.48f, 0.76f, -0.40f}},
    {"lava",
     {2, 3, 5, 30, {0.40f, 0.33f, 0.34f}, {0.80f, 0.34f, 0.12f}},
     {2, 5, 4, 16, {0.46f, 0.37f, 0.37f}, {0.22f, 0.16f, 0.18f}},
     kLava,
     {0.62f, 0.34f, 0.30f},
     240,
     {0.45f, 0.74f, 0.45f},
     false},
}};

} // namespace

// The look's value is the index, so the rows must keep the order of the enum. A surplus row would
// not compile, but a missing one would leave an empty row at the end without an error.
const LookRow& RowOf(Look look) { return kRows[static_cast<std::size_t>(look)]; }

// Tries three sources in turn: the fixed colour of the marks, the look's own list, then the
// general colour. In snow, Red gives EDF4FA, while Gold isn't listed and stays general. Harbour
// has an empty list, so its tones all come from the general colours.
eng::Color ColorOf(Tone tone, Look look) {
    // The marks skip the look's list and keep one colour in all places.
    if (tone == kLeftMarks) return {0.60f, 0.42f, 0.86f};
    const auto colors = RowOf(look).colors;
    const auto own = std::ranges::find(colors, tone, &Colors::first);
    // The result of the parser is used without a check, so the strings in the tables above have to
    // be valid hex colours.
    return own == colors.end() ? ColorOf(tone) : *eng::parseHexColor(own->second);
}

// For the snow look this gives mesh/scene/places/snow_floor.dds. The three paths differ just in
// their last word.
std::string FloorPath(Look look) { return fmt::format("mesh/scene/places/{}_floor.dds", RowOf(look).name); }
std::string WallPath(Look look) { return fmt::format("mesh/scene/places/{}_wall.dds", RowOf(look).name); }
// The palette of the look, which TakeLights also gives to the lights it splits off, so lit and
// unlit parts share one texture.
std::string PalettePath(Look look) { return fmt::format("mesh/scene/places/{}_tones.dds", RowOf(look).name); }

} // namespace sample
