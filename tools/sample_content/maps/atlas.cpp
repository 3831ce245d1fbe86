/*
 * Chooses the scene models for a map from a fixed table of designs. DesignOf looks up the row by
 * the map's code, then ArenaModel and SceneryModel turn that row into model ids, built from the
 * layout's name and from the look's name that RowOf in looks.cpp supplies. The hour plays no part
 * in the ids, so maps that differ just in their light share their models. The table is constant
 * and no call changes anything, so the functions can be called in any order.
 */
#include "tools/sample_content/maps/atlas.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace sample {

namespace {

// In the order of the game's pickers, where neighbours should differ.
constexpr MapDesign kDesigns[] = {
    // Team battles
    {"LEVEL11", Layout::Park, Look::Village, Look::Village},
    {"LEVEL8", Layout::Streets, Look::Autumn, Look::Autumn},
    {"LEVEL12", Layout::Streets, Look::Town, Look::Town},
    {"LEVEL13", Layout::Yard, Look::Harbour, Look::Harbour},
    {"LEVEL17", Layout::Streets, Look::Station, Look::Station, Hour::Sunset},
    {"LEVEL3", Layout::Yard, Look::Autumn, Look::Autumn},
    {"LEVEL24", Layout::Ruins, Look::Jungle, Look::Jungle},
    {"LEVEL27", Layout::Streets, Look::Plaza, Look::Plaza},
    {"LEVEL29", Layout::Park, Look::Snow, Look::Snow},
    {"LEVEL30", Layout::Streets, Look::Village, Look::Village},
    {"LEVEL31", Layout::Ruins, Look::Station, Look::Station, Hour::Sunset},
    {"LEVEL37", Layout::Park, Look::Plaza, Look::Plaza},
    // Domination
    {"LEVEL1", Layout::Park, Look::Village, Look::Village},
    {"LEVEL2", Layout::Ruins, Look::Jungle, Look::Jungle},
    {"LEVEL10", Layout::Streets, Look::Town, Look::Town, Hour::Night},
    {"LEVEL21", Layout::Yard, Look::Harbour, Look::Blossom},
    {"LEVEL22", Layout::Streets, Look::Station, Look::Station},
    {"LEVEL25", Layout::Ruins, Look::Jungle, Look::Jungle, Hour::Sunset},
    {"LEVEL28", Layout::Park, Look::Snow, Look::Snow},
    {"LEVEL36", Layout::Park, Look::Plaza, Look::Plaza},
    // Flags
    {"LEVEL5", Layout::Yard, Look::Autumn, Look::Autumn},
    {"LEVEL7", Layout::Yard, Look::Harbour, Look::Harbour},
    {"LEVEL16", Layout::Streets, Look::Plaza, Look::Plaza},
    {"LEVEL18", Layout::Ruins, Look::Station, Look::Station},
    {"LEVEL26", Layout::Streets, Look::Town, Look::Town},
    {"LEVEL32", Layout::Ruins, Look::Autumn, Look::Autumn},
    {"LEVEL33", Layout::Park, Look::Plaza, Look::Plaza},
    {"LEVEL34", Layout::Ruins, Look::Jungle, Look::Jungle},
    // Treasure
    {"LEVEL14", Layout::Quays, Look::Harbour, Look::Harbour},
    {"LEVEL19", Layout::Treasure, Look::Station, Look::Station, Hour::Night},
    {"LEVEL20", Layout::Treasure, Look::Lava, Look::Lava},
    {"LEVEL23", Layout::Treasure, Look::Village, Look::Village},
    {"LEVEL35", Layout::Treasure, Look::Jungle, Look::Jungle},
    // Zombies
    {"LEVEL38", Layout::Streets, Look::Town, Look::Harbour, Hour::Night},
    {"LEVEL39", Layout::Streets, Look::Village, Look::Village},
    {"LEVEL40", Layout::Ruins, Look::Autumn, Look::Autumn, Hour::Sunset},
    {"LEVEL41", Layout::Park, Look::Village, Look::Village},
    {"LEVEL42", Layout::Park, Look::Plaza, Look::Plaza},
    {"LEVEL43", Layout::Streets, Look::Town, Look::Town, Hour::Night},
    {"LEVEL44", Layout::Ruins, Look::Jungle, Look::Jungle},
    // Free-for-all, bosses and the tutorial
    {"LEVEL45", Layout::Streets, Look::Autumn, Look::Autumn},
    {"LEVEL10001", Layout::Pillars, Look::Town, Look::Town, Hour::Dusk},
    {"LEVEL10002", Layout::Pillars, Look::Lava, Look::Lava, Hour::Dusk},
    {"LEVEL10003", Layout::Pillars, Look::Station, Look::Station, Hour::Dusk},
    {"LEVEL10009", Layout::Pillars, Look::Jungle, Look::Jungle, Hour::Dusk},
    {"LEVEL15", Layout::Tutorial, Look::Harbour, Look::Harbour},
};

// These words become part of model ids, so a changed word points the maps of that layout at
// another model.
std::string_view NameOf(Layout layout) {
    switch (layout) {
    case Layout::Tutorial:
        return "tutorial";
    case Layout::Yard:
        return "yard";
    case Layout::Streets:
        return "streets";
    case Layout::Ruins:
        return "ruins";
    case Layout::Park:
        return "park";
    case Layout::Treasure:
        return "treasure";
    case Layout::Quays:
        return "quays";
    // The last case leaves the switch so that the function still returns on every path. Without a
    // default label, compilers can warn about a layout that was added but has no case here.
    case Layout::Pillars:
        break;
    }
    return "pillars";
}

} // namespace

// Searches the table from the top, so with a repeated code the first row would win. The reference
// points into the constant table and stays valid as long as the program runs.
const MapDesign& DesignOf(const lumivex::MapRow& map) {
    const auto* design = std::ranges::find(kDesigns, map.code, &MapDesign::code);
    // A map without a row stops the caller with its code in the message, as there is no design to
    // fall back on.
    if (design == std::end(kDesigns)) throw std::logic_error(fmt::format("{} has no design", map.code));
    return *design;
}

std::string ArenaModel(const MapDesign& design) {
    // The game finds these two without a script.
    if (design.layout == Layout::Tutorial) return "level13/scene";
    // Just the harbour yard has this fixed id. LEVEL3, a yard in autumn, goes on to the line below
    // and gets places/yard_autumn.
    if (design.layout == Layout::Yard && design.arena == Look::Harbour) return "level13/scene_as01";
    // LEVEL8 gives places/streets_autumn. LEVEL10, LEVEL12 and LEVEL26 all give
    // places/streets_town, although the first of them is played at night.
    return fmt::format("places/{}_{}", NameOf(design.layout), RowOf(design.arena).name);
}

// Uses the look beyond the wall, which may differ from the arena's: LEVEL21 has a harbour arena
// but gets places/far_blossom.
std::string SceneryModel(const MapDesign& design) {
    // All other arenas have the same size.
    const bool isLarge = design.layout == Layout::Treasure || design.layout == Layout::Quays;
    // The suffix keeps the two sizes of one look apart: LEVEL20 gets places/far_lava_treasure,
    // while LEVEL10002 gets places/far_lava.
    return fmt::format("places/far_{}{}", RowOf(design.scenery).name, isLarge ? "_treasure" : "");
}

} // namespace sample
