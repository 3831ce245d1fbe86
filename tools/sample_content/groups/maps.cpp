/*
 * Builds the game's maps as files in the package: textures, meshes, a script for each map, and
 * records for the server. MakeMaps writes textures and models first, then the loose crates and
 * barrels, and then goes through kMaps for the scripts and navigation records. Maps share what
 * they can: models are built once for each name, and navigation records once for each pair of
 * layout and spawns. The stocked map is the exception, since its plan is extended with extra
 * blocks, and this has to happen before the loop reads that plan.
 */
#include "content/maps/map_table.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/lua_script_file.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/maps/arena_mesh.h"
#include "tools/sample_content/maps/atlas.h"
#include "tools/sample_content/maps/navigation.h"
#include "tools/sample_content/maps/scenery.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/palette.h"

#include "engine/space.h"

#include "engine/text.h"

#include <fmt/format.h>

#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace sample {

namespace {

constexpr int kSide = 512;

// Finds the stone under each pixel and the pixel's place relative to the stone's centre, then
// turns the distance to the outline into a blend of stone and joint. Odd rows are shifted, so
// look.rows has to be even for the picture to tile vertically.
eng::Bitmap Draw(const Masonry& look) {
    const glm::vec2 size(kSide / static_cast<float>(look.columns), kSide / static_cast<float>(look.rows));
    eng::Bitmap image(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        const int row = static_cast<int>(static_cast<float>(y) / size.y);
        for (int x = 0; x < kSide; ++x) {
            // Odd rows move by half a stone. With 4 columns a stone is 128 wide, so x = 0 gives
            // 64.5 in row 1, which is the middle of a stone.
            const float along = static_cast<float>(x) + 0.5f + (row % 2 ? size.x / 2 : 0);
            // The modulo gives the half stone cut off at the right edge the same number as its
            // other half at the left, so both get the same tone.
            const int column = static_cast<int>(along / size.x) % look.columns;
            const glm::vec2 position(std::fmod(along, size.x) - size.x / 2,
                                     std::fmod(static_cast<float>(y) + 0.5f, size.y) - size.y / 2);
            // The distance inside the stone's rounded outline.
            const glm::vec2 out = glm::abs(position) - (size / 2.0f - look.joint - look.corner);
            // Positive inside the stone, zero on its outline and negative in the joint. In the
            // middle `out` is negative on both axes, so the value stops at look.corner.
            const float inside = look.corner - glm::length(glm::max(out, glm::vec2(0)));
            // A pixel centred on the outline is covered by half, which smooths the edge over one
            // pixel.
            const float cover = eng::clamp01(inside + 0.5f);

            // No two neighbours alike; light from above on the upper edge, shadow on the lower one.
            const int kind = (row * 5 + column * 3) % 4;
            // `kind` is 0 to 3, so the stones' light is 0.97, 1, 1.03 or 1.06.
            float light = 1 + 0.03f * static_cast<float>(kind - 1);
            // `inside` never exceeds look.corner, so with a corner below 7 this edge light would
            // spread over the whole stone.
            if (inside < 7) light += position.y > 0 ? 0.09f : -0.08f;
            // The light acts on the stone and not on the joint. It can reach 1.15, so the clamp is
            // needed to keep a pale stone from overflowing the byte.
            const auto part = [&](float stone, float joint) {
                return static_cast<std::uint8_t>(
                    std::lround(255 * eng::clamp01(joint + (stone * light - joint) * cover)));
            };
            image.at(x, y) = {part(look.stone.r, look.joints.r), part(look.stone.g, look.joints.g),
                              part(look.stone.b, look.joints.b), 255};
        }
    }
    return image;
}

/// A tiling normal map of ripples: red tilts to the right, green upward.
eng::Bitmap Waves() {
    constexpr int kWaves = 256;
    eng::Bitmap image(kWaves, kWaves);
    for (int y = 0; y < kWaves; ++y) {
        for (int x = 0; x < kWaves; ++x) {
            // One full turn across the texture. The directions below are whole numbers, so each
            // wave completes whole cycles, (2, 1) for example two across and one down. A fraction
            // would leave a seam where the texture repeats.
            const glm::vec2 turn = glm::vec2(x, y) * (eng::kTwoPi / kWaves);
            glm::vec2 slope(0);
            for (const auto& [direction, height] :
                 {std::pair(glm::vec2(2, 1), 0.30f), std::pair(glm::vec2(-1, 3), 0.24f),
                  std::pair(glm::vec2(4, -3), 0.16f), std::pair(glm::vec2(-5, -4), 0.12f),
                  std::pair(glm::vec2(3, 7), 0.09f)})
                slope += glm::normalize(direction) * height * std::cos(glm::dot(direction, turn));
            // Maps -1..1 to 0..255, with level water at 128. The heights add up to 0.91, so the
            // clamp takes effect only if waves are added or raised.
            const auto part = [](float lean) {
                return static_cast<std::uint8_t>(
                    std::lround(127.5f + 127.5f * eng::clampLow(lean, -1.0f, 1.0f)));
            };
            image.at(x, y) = {part(slope.x), part(slope.y), 255, 255};
        }
    }
    return image;
}

// Model names carry no extension. MakeScript appends ".mesh" when it loads them, so the models
// have to be written under these same constants.
constexpr std::string_view kSea = "level13/sea_water";

/// One map has its cover as separate models, whose names make shots splinter wood and strike sparks.
constexpr std::string_view kStockedMap = "LEVEL11", kCrates = "level13/crates_wood",
                           kBarrels = "level13/barrels_metal";
// Each position has its counterpart through the arena's centre, (24, 21) and (-24, -21) for
// example, so both halves hold the same cover.
constexpr std::array<glm::vec2, 4> kCratePositions{{{24, 21}, {25.4f, 21.3f}, {-24, -21}, {-25.4f, -21.3f}}};
constexpr std::array<glm::vec2, 4> kBarrelPositions{{{-25, 14}, {-26.1f, 14.6f}, {25, -14}, {26.1f, -14.6f}}};
// Sizes the models as well as the blocks in the bots' plan, which keeps the two in step.
constexpr float kStockSize = 1.2f;

// The core is 0.08 smaller than the bands, so these stand out instead of sharing its surface.
Shape WoodenCrate() {
    Shape crate = Box(glm::vec3(kStockSize - 0.08f), 0.04f).Paint(Tone::Wood);
    for (const float level : {-0.5f, 0.0f, 0.5f})
        crate.Add(Box({kStockSize, 0.14f, kStockSize}, 0.03f).Move({0, level, 0}).Paint(Tone::Cream));
    return crate;
}

Shape MetalBarrel() {
    Shape barrel = Cylinder(0.46f, kStockSize, 14, 0.04f).Paint(Tone::Blue);
    for (const float level : {-0.3f, 0.3f})
        barrel.Add(Cylinder(0.5f, 0.09f, 14, 0.02f).Move({0, level, 0}).Paint(Tone::Steel));
    return barrel;
}

/// Writes one model with the shape at each position, and adds them to the plan for the bots.
void MakeStock(Package& package, std::string_view model, const Shape& shape,
               std::span<const glm::vec2> positions, ArenaPlan& plan) {
    // All copies go into one shape, so a script loads a single model however many positions there
    // are.
    Shape all;
    for (const glm::vec2& position : positions) {
        // Moves a copy, since the same shape serves every position. The shapes are centred on
        // their origin and are raised by half their height.
        all.Add(Shape(shape).Move({position.x, kStockSize / 2, position.y}));
        // Barrels are entered as square crate blocks too. The blocks add up in the caller's plan
        // over several calls.
        plan.blocks.push_back({ArenaBlock::Kind::Crate, position, glm::vec2(kStockSize), kStockSize});
    }
    package.Mesh(fmt::format("mesh/scene/{}", model), {{{std::move(all), kPalettePath, "s_scene"}}, {}});
}

/// The start map's playing area, and a deadly strip of ground beyond one of its walls.
std::string BoundsRecord(const ArenaPlan& plan) {
    // Doubled braces come out as single ones. The minus signs are part of the text, so the half
    // sizes must be positive. With a halfZ of 30 the deadly strip would run from z = 34 to 50.
    return fmt::format(
        R"({{"code": "LEVEL13", "sourceScene": "level13", "playableBounds": [-{0}, -{1}, {0}, {1}], )"
        R"("deadVolumes": [[-{0}, -4, {2}, {0}, 0.3, {3}]]}})",
        plan.halfX, plan.halfZ, plan.halfZ + 4, plan.halfZ + 20);
}

/// Scripts tell the game which models make up a map, and how it is lit.
void MakeScript(Package& package, const lumivex::MapRow& map, const ArenaPlan& plan) {
    const MapDesign& design = DesignOf(map);
    const LookRow& look = RowOf(design.scenery);
    std::vector<std::string> models{ArenaModel(design), SceneryModel(design)};
    if (look.hasSea) models.emplace_back(kSea);
    if (map.code == kStockedMap) models.insert(models.end(), {std::string(kCrates), std::string(kBarrels)});

    LuaScript script;
    // The formatted name lives until the end of this statement, so the view of it is valid only
    // during the call.
    for (const std::string& model : models)
        script.Method("LoadScene", {std::string_view(fmt::format("{}.mesh", model))});
    // The plan holds half sizes, while the script gets full ones.
    script.Method("SetMapInfo", {0.0, 0.0, 2.0 * plan.halfX, 2.0 * plan.halfZ});
    // At other hours the game's own light looks better.
    if (design.hour == Hour::Day) {
        // The x axis of scripts is mirrored.
        script.Method("SetSunDirection", {-double{look.toSun.x}, double{look.toSun.y}, double{look.toSun.z}})
            .Method("SetFog",
                    {60.0, double{look.fogEnd}, double{look.fog.r}, double{look.fog.g}, double{look.fog.b}});
    }
    constexpr int kFlagMap = 2;
    if (map.gameType == kFlagMap) {
        // Each circle gets a flag effect, with x negated like that of the sun.
        for (const glm::vec2& circle : plan.circles)
            script.Method("AddParticle",
                          {std::string_view("s_flag_normal"), glm::vec3(-circle.x, 0, circle.y)});
    }
    eng::ByteWriter file;
    file.zeros(8).add(script.Chunk());
    package.Entry(fmt::format("mesh/scene/{}/script.lua.cache", eng::lower(map.code)),
                  StoredCache(file.take()));
}

/// In a free-for-all everyone starts at another place. Team battles take place on the same maps; in other
/// modes the players are drawn to their objectives anyway.
Spawns SpawnsOf(const lumivex::MapRow& map) {
    constexpr int kTeamBattleMap = 4, kFreeForAllMap = 8;
    return map.gameType == kTeamBattleMap || map.gameType == kFreeForAllMap ? Spawns::Spread
                                                                            : Spawns::Gathered;
}

void MakeTextures(Package& package) {
    // Casts each index to a Look, so the enumerators have to run from 0 to kLooks - 1 without
    // gaps.
    for (int i = 0; i < kLooks; ++i) {
        const Look look = static_cast<Look>(i);
        package.Image(FloorPath(look), Draw(RowOf(look).floor));
        package.Image(WallPath(look), Draw(RowOf(look).wall));
        package.Image(PalettePath(look), PaletteTexture([&](Tone tone) { return ColorOf(tone, look); }));
    }
    package.Image("mesh/scene/level13/wave_bump.dds", Waves());
}

/// With coordinates in steps of 8 mm, which pack better.
MeshFile Rounded(MeshFile mesh) {
    // Equal positions stay equal, so pieces that touch at a vertex still do. A coordinate of 1.2
    // becomes 154/128 = 1.203125.
    for (MeshPiece& piece : mesh.pieces) {
        for (glm::vec3& position : piece.shape.positions) position = glm::round(position * 128.0f) / 128.0f;
    }
    return mesh;
}

/// Each arena and each scenery that some map shows.
void MakeModels(Package& package) {
    // Keyed by model name: a map that shares an arena or scenery replaces the earlier entry, so
    // each model is built once. The entries are functions, which puts off the costly work until it
    // can run in parallel.
    std::map<std::string, std::function<MeshFile()>> models;
    for (const lumivex::MapRow& map : lumivex::kMaps) {
        const MapDesign& design = DesignOf(map);
        const ArenaPlan plan = PlanOf(design.layout);
        const glm::vec2 half(plan.halfX, plan.halfZ);
        // Captures copies, because the functions run after the loop, when `plan` and `half` no
        // longer exist.
        models[ArenaModel(design)] = [=] {
            MeshFile arena = ArenaMesh(plan, design.arena);
            if (design.layout != Layout::Tutorial) return arena;
            // The tutorial map is always one model.
            for (MeshPiece& piece : Scenery(design.scenery, half).pieces)
                arena.pieces.push_back(std::move(piece));
            arena.pieces.push_back(Sea());
            return arena;
        };
        if (design.layout != Layout::Tutorial)
            models[SceneryModel(design)] = [=] { return Scenery(design.scenery, half); };
    }
    // InParallel hands out indices, which a std::map can't look up directly. The list also keeps
    // each name beside its builder.
    const std::vector<std::pair<std::string, std::function<MeshFile()>>> list(models.begin(), models.end());
    const auto made = InParallel(list.size(), [&](std::size_t i) { return list[i].second(); });
    // The package is written to here, one model after the other in the order of names, and not
    // from the parallel builders.
    for (std::size_t i = 0; i < list.size(); ++i)
        package.Mesh(fmt::format("mesh/scene/{}", list[i].first), Rounded(*made[i]));
    package.Mesh(fmt::format("mesh/scene/{}", kSea), {{Sea()}, {}});
}

} // namespace

void MakeMaps(Package& package) {
    MakeTextures(package);
    MakeModels(package);

    // Stands in for the stocked map's own plan below, so this layout must be the one in that map's
    // design.
    ArenaPlan stocked = PlanOf(Layout::Park);
    MakeStock(package, kCrates, WoodenCrate(), kCratePositions, stocked);
    MakeStock(package, kBarrels, MetalBarrel(), kBarrelPositions, stocked);
    package.ResourceText("ServerConfig/tovarek_maps.json",
                         fmt::format("{{\"maps\": [{}]}}\n", BoundsRecord(PlanOf(Layout::Yard))));

    // Records already made. An empty string means that there is none yet for the pair.
    std::map<std::pair<Layout, Spawns>, std::string> known;
    std::string records;
    for (const lumivex::MapRow& map : lumivex::kMaps) {
        const Layout layout = DesignOf(map).layout;
        const ArenaPlan plan = map.code == kStockedMap ? stocked : PlanOf(layout);
        const Spawns spawns = SpawnsOf(map);
        MakeScript(package, map, plan);
        std::string record;
        // The stocked map stays out of `known`. Its plan has additional blocks, so its record must
        // not pass to another map of the same layout, nor theirs to it.
        if (map.code == kStockedMap)
            record = NavigationRecord(plan, spawns);
        else if (std::string& same = known[{layout, spawns}]; !same.empty())
            record = same;
        else
            record = same = NavigationRecord(plan, spawns);
        // The comma goes before each record but the first, as JSON allows none after the last.
        records += fmt::format("{}\n    \"{}\": {}", records.empty() ? "" : ",", map.code, record);
    }
    package.ResourceText("ServerConfig/map_logic_spawns.json",
                         fmt::format("{{\n  \"version\": 1,\n  \"maps\": {{{}\n  }}\n}}\n", records));
}

} // namespace sample
