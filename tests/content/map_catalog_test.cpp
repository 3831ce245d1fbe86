/*
 * Checks the map catalog: the built-in table of levels, the rules that tie a level to game modes,
 * the navigation data read from two configuration files, and the walk mask. Tests fill texts and
 * configurations first and then call the loader, because names and positions are settled during
 * loading. World positions are mirrored on the X axis compared with the files, so minimum and
 * maximum X trade places and change sign. Missing or unusable values fall back to defaults, while
 * some faults end the reading of a file.
 */
#include "catalog_fixture.h"
#include "engine/log.h"

namespace lumivex {
namespace {

class MapCatalogTest : public Catalogs {
protected:
    // Codes are compared exactly, case included. An unknown code gives null, and the tests
    // dereference the result without looking.
    MapLevelRef Map(std::string_view code) const {
        for (const MapLevelRef& map : maps.MapLevels) {
            if (map->Code == code) return map;
        }
        return nullptr;
    }
};

TEST_F(MapCatalogTest, TheTable) {
    // Set before loading because a record copies its shown name then; a later text wouldn't reach
    // a record that is already built.
    texts.VietnameseTexts.set("id_datalist_Belfry_Square_level11", "Làng Mới");
    maps.LoadMapLevels();
    // Holding this reference keeps the first record alive, so the new one can't get the same
    // address and the comparison below means something.
    const MapLevelRef old = maps.MapLevels[0];
    maps.LoadMapLevels();
    ASSERT_EQ(maps.MapLevels.size(), 46u);
    EXPECT_NE(maps.MapLevels[0], old); // whoever holds an old record keeps it
    const MapLevelRecord& first = *maps.MapLevels[0];
    EXPECT_EQ(first.Code, "LEVEL11");
    EXPECT_EQ(first.ShowName, "Làng Mới");
    EXPECT_EQ(first.SceneFolder, "mesh/scene/level11");
    // The picture numbers don't follow from the code: LEVEL11 uses minimap 1 and loading picture
    // 17. They have to be taken from the table, not worked out.
    EXPECT_EQ(first.MinimapTexPath, "ui/mapsandbg/maptextures/level1_map_image.dds");
    EXPECT_EQ(first.PreviewTexPath, "ui/mapsandbg/previewmaps/skinc_smallmap_level11.tga");
    EXPECT_EQ(first.LoadingTexPath, "ui/mapsandbg/loading/skind_loadingmap_level17.dds");
    EXPECT_EQ(first.BossModelId, "mesh/character/thirdperson/boss/boss_01_01/mesh");
    const MapLevelRecord& last = *maps.MapLevels[45];
    EXPECT_EQ(last.Code, "LEVEL10009");
    EXPECT_EQ(last.ShowName, "[BOSS] Giếng Tử Thần");
    EXPECT_EQ(last.BossModelId, "mesh/character/thirdperson/boss/boss_04_01/mesh");
    EXPECT_EQ(last.ExplicitSceneMeshes, std::vector<std::string>{"mesh/scene/level10009/sence_boss09"});
    // LEVEL45 shows its minimap as preview, and LEVEL15 borrows the scene folder of level13.
    EXPECT_EQ(Map("LEVEL45")->PreviewTexPath, Map("LEVEL45")->MinimapTexPath);
    EXPECT_EQ(Map("LEVEL15")->SceneFolder, "mesh/scene/level13");
}

TEST_F(MapCatalogTest, WhichModeIsPlayedWhere) {
    maps.LoadMapLevels();
    const std::string_view kTeam =
        "LEVEL11 LEVEL8 LEVEL12 LEVEL13 LEVEL17 LEVEL3 LEVEL24 LEVEL27 LEVEL29 LEVEL30 LEVEL31 LEVEL37";
    // The rows follow the order of kPlayedModes and the codes the order of the table, so a change
    // to either order has to be made here too. The first and the last mode share the same maps.
    const std::string_view expected[] = {
        kTeam,
        "LEVEL1 LEVEL2 LEVEL10 LEVEL21 LEVEL22 LEVEL25 LEVEL28 LEVEL36",
        "LEVEL5 LEVEL7 LEVEL16 LEVEL18 LEVEL26 LEVEL32 LEVEL33 LEVEL34",
        "LEVEL11 LEVEL13 LEVEL29 LEVEL45",
        "LEVEL10001 LEVEL10002 LEVEL10003 LEVEL10009",
        "LEVEL14 LEVEL19 LEVEL20 LEVEL23 LEVEL35",
        "LEVEL38 LEVEL39 LEVEL40 LEVEL41 LEVEL42 LEVEL43 LEVEL44",
        kTeam,
    };
    for (std::size_t mode = 0; mode < kPlayedModes.size(); ++mode) {
        std::vector<std::string> codes;
        for (const MapLevelRef& map : maps.MapLevels) {
            if (MapSupportsGameMode(map.get(), kPlayedModes[mode])) codes.push_back(map->Code);
        }
        EXPECT_EQ(eng::join(codes, " "), expected[mode]) << mode;
    }
}

TEST_F(MapCatalogTest, RuleQueries) {
    struct Case {
        std::string code;
        int gameType;
        GameMode officialMode;
        int zombieType;
        std::string_view badge;
    };
    // The code can outweigh the type: type 4 means team battle for LEVEL41 but a boss raid for
    // level10002. The zombie protocol type is 11 or 12 for certain codes, 13 is kept from the
    // record, and other maps get 10.
    const Case cases[] = {
        {"LEVEL15", 7, GameMode::TeamBattle, 10, "Ải Tân Thủ"},
        {"level10002", 4, GameMode::BossRaid, 10, "Viễn Chinh Boss"},
        {"LEVEL41", 11, GameMode::Zombie, 11, "Sinh Hóa"},
        {"LEVEL41", 4, GameMode::TeamBattle, 11, "Đấu Đội / Sinh Hóa"},
        {"LEVEL43", 4, GameMode::TeamBattle, 12, "Đấu Đội / Sinh Hóa"},
        {"LEVEL1", 1, GameMode::Domination, 10, "Chiếm Đóng"},
        {"LEVEL5", 2, GameMode::CaptureTheFlag, 10, "Cướp Cờ"},
        {"LEVEL14", 3, GameMode::Treasure, 10, "Đoạt Bảo"},
        {"LEVEL9", 5, GameMode::TeamBattle, 10, "Đấu Đội"},
        {"LEVEL45", 8, GameMode::FreeForAll, 10, "Hỗn Chiến"},
        {"", 13, GameMode::Zombie, 13, "Sinh Hóa"},
    };
    for (const Case& c : cases) {
        MapLevelRecord map;
        map.Code = c.code;
        map.GameType = static_cast<std::uint8_t>(c.gameType);
        EXPECT_EQ(GetOfficialEngineModeForMap(&map), c.officialMode) << c.code;
        EXPECT_EQ(EngineModeToPcProtocolGameType(GameMode::Zombie, &map), c.zombieType) << c.code;
        EXPECT_EQ(GetPrimaryModeBadgeVi(&map), c.badge) << c.code;
    }
    MapLevelRecord locked;
    locked.Code = " level47 ";
    locked.GameType = 4;
    EXPECT_FALSE(MapSupportsGameMode(&locked, GameMode::TeamBattle));
    // No map supports nothing, yet the other queries answer null with team battle and its
    // defaults, so callers needn't check first.
    EXPECT_FALSE(MapSupportsGameMode(nullptr, GameMode::TeamBattle));
    EXPECT_EQ(GetOfficialEngineModeForMap(nullptr), GameMode::TeamBattle);
    EXPECT_EQ(EngineModeToPcProtocolGameType(GameMode::Zombie, nullptr), 10);
    EXPECT_EQ(EngineModeToPcProtocolGameType(GameMode::Park, nullptr), 4);
    EXPECT_EQ(GetPrimaryModeBadgeVi(nullptr), "Đấu Đội");

    // Seconds are rounded up, so 59.2 shows as 01:00, and minutes run on past 59 instead of
    // turning into hours. Negative and non-finite times show as zero.
    const std::pair<float, std::string_view> times[] = {{600, "10:00"}, {59.2f, "01:00"},    {6000, "100:00"},
                                                        {-5, "00:00"},  {INFINITY, "00:00"}, {NAN, "00:00"}};
    for (const auto& [seconds, text] : times) EXPECT_EQ(FormatMatchDurationMmSs(seconds), text);
}

TEST_F(MapCatalogTest, Spawns) {
    // LEVEL1 is empty to show the defaults, LEVEL2 mixes good and unusable values, and LEVEL3
    // isn't an object and gets no entry, which leaves two.
    Configure("map_logic_spawns", R"({"maps": {
        "LEVEL1": {},
        "LEVEL2": {"code": "X", "floorY": "1.5", "minX": -10, "maxX": 30, "blueBase": [1, 2, 3], "redBase": [1, 2],
                   "blueSpawns": [[1, 0, 2], 5, [3, 0, 4]], "walkGridW": 12.5, "walkGridH": 13.5, "walkMask": "%%",
                   "waypoints": [{"x": 1, "y": 2, "z": 3, "n": [1, 2, -1, 1.5]}, "no waypoint"]},
        "LEVEL3": 7}})");
    // The four bounds are X, Z, X, Z of two opposite corners in either order. With X mirrored, 5
    // and -7 become -5 to 7, and 6 and -8 become -8 to 6.
    Configure("tovarek_maps", R"({"maps": [
        {"code": "level41", "sourceScene": "LEVEL41", "playableBounds": [5, 6, -7, -8],
         "deadVolumes": [[1, 5, 3, -1, 2, 9], [1, 2]]},
        {"code": "level41", "sourceScene": "level40", "playableBounds": [0, 0, 1, 1]},
        {"code": "level15", "sourceScene": "level13"}, {}, 3]})");
    maps.LoadMapNavigation();
    ASSERT_EQ(maps.MapNavDatabase.size(), 2u);
    const MapNavData& bare = *maps.MapNavDatabase.get("level1");
    EXPECT_EQ(bare.Code, "LEVEL1");
    EXPECT_EQ(glm::vec4(bare.MinX, bare.MaxX, bare.MinZ, bare.MaxZ), glm::vec4(-40, 40, -40, 40));
    EXPECT_EQ(bare.BlueBase, glm::vec3(-18, 0, -18));
    // The border belongs to the map, and without a mask everything inside the rectangle is
    // walkable.
    EXPECT_TRUE(bare.IsWalkableWorldXZ(40, -40));
    EXPECT_FALSE(bare.IsWalkableWorldXZ(40.1f, 0));

    const MapNavData& full = *maps.MapNavDatabase.get("LEVEL2");
    EXPECT_EQ(full.FloorY, 1.5f);
    // -10 to 30 in the file becomes -30 to 10.
    EXPECT_EQ(glm::vec2(full.MinX, full.MaxX), glm::vec2(-30, 10));
    EXPECT_EQ(full.BlueBase, glm::vec3(-1, 2, 3));
    // Two numbers don't make a position, so the default base stays.
    EXPECT_EQ(full.RedBase, glm::vec3(18, 0, 18));
    // The 5 isn't a position but keeps its place as a zero vector, so the later spawns keep their
    // index.
    EXPECT_EQ(full.BlueSpawns, (std::vector<glm::vec3>{{-1, 0, 2}, {0, 0, 0}, {-3, 0, 4}}));
    // Halves go to the even neighbour: 12.5 becomes 12 and 13.5 becomes 14.
    EXPECT_EQ(full.WalkGridW, 12);
    EXPECT_EQ(full.WalkGridH, 14);
    EXPECT_FALSE(full.HasWalkMask());
    ASSERT_EQ(full.Waypoints.size(), 2u);
    EXPECT_EQ(full.Waypoints[0].Position, glm::vec3(-1, 2, 3));
    EXPECT_EQ(full.Waypoints[0].Neighbors, std::vector<int>{1}); // others don't exist; 1.5 rounds to 2

    const auto bounds = maps.TovarekBoundsByCode.get("LEVEL41");
    // The second entry for level41 is ignored, so its scene level40 isn't listed either. Level15
    // has no bounds and is known by code alone.
    EXPECT_EQ(bounds, maps.TovarekBoundsByScene.get("level41"));
    EXPECT_EQ(glm::vec4(bounds->MinX, bounds->MaxX, bounds->MinZ, bounds->MaxZ), glm::vec4(-5, 7, -8, 6));
    ASSERT_EQ(bounds->DeadVolumes.size(), 1u);
    EXPECT_EQ(bounds->DeadVolumes[0].low(), glm::vec3(-1, 2, 3));
    EXPECT_EQ(bounds->DeadVolumes[0].high(), glm::vec3(1, 5, 9));
    EXPECT_TRUE(maps.TovarekBoundsByCode.contains("LEVEL15"));
    EXPECT_EQ(maps.TovarekBoundsByScene.size(), 1u);
}

TEST_F(MapCatalogTest, ABrokenFileKeepsWhatCameBefore) {
    const std::pair<std::string_view, std::string_view> faults[] = {
        {R"("blueBase": [1, "x", 2])", "map_logic_spawns.json"},
        {R"("walkGridW": 1e12)", "map_logic_spawns.json"},
        {R"("waypoints": [{"n": [99999999999]}])", "map_logic_spawns.json"},
    };
    for (const auto& [fault, file] : faults) {
        // B carries the fault between two good maps. Reading stops there, so A remains and C is
        // never reached.
        Configure("map_logic_spawns",
                  R"({"maps": {"A": {}, "B": {)" + std::string(fault) + R"(}, "C": {}}})");
        const eng::LogCapture log;
        maps.LoadMapNavigation();
        EXPECT_EQ(maps.MapNavDatabase.size(), 1u) << fault;
        EXPECT_TRUE(log.contains("[Data] Failed to parse " + std::string(file) + ": ")) << log.text();
    }
}

TEST(MapNavDataTest, WalkMask) {
    MapNavData nav;
    // One cell is one unit wide and a row takes one byte. Columns count from MaxX downwards, so x
    // = 7.5 lies in column 0 and x = 6.5 in column 1, while x = 0 would be column 8.
    nav.MinX = nav.MinZ = 0;
    nav.MaxX = nav.MaxZ = 8;
    nav.WalkGridW = nav.WalkGridH = 8;
    nav.WalkMaskBytes.assign(8, 0xFF);
    nav.WalkMaskBytes[2] = 0xFE; // row 2 lacks its first column, at MaxX
    ASSERT_TRUE(nav.HasWalkMask());
    EXPECT_TRUE(nav.IsWalkableWorldXZ(8, 0.5f));
    EXPECT_FALSE(nav.IsWalkableWorldXZ(0, 0.5f)); // just beyond the last column
    EXPECT_FALSE(nav.IsWalkableWorldXZ(7.5f, 2.5f));
    EXPECT_TRUE(nav.IsWalkableWorldXZ(6.5f, 2.5f));
    EXPECT_FALSE(nav.IsWalkableWorldXZ(NAN, 2.5f));
    // Into the blocked cell: it slides along the wall; out of the rectangle: it stops at the border.
    EXPECT_EQ(nav.ClampToWalkableWorldXZ({7, 0, 1.5f}, {7.5f, 3, 2.5f}), glm::vec3(7.5f, 3, 1.5f));
    // Here X is the blocked direction, so it stays at 6.5 and Z moves on. Height is taken from the
    // target in each case.
    EXPECT_EQ(nav.ClampToWalkableWorldXZ({6.5f, 0, 2.5f}, {7.5f, 3, 2.6f}), glm::vec3(6.5f, 3, 2.6f));
    // Targets outside are pulled in to 0.35 from the border, not onto it.
    EXPECT_EQ(nav.ClampToWalkableWorldXZ({1, 0, 1}, {-9, 3, 99}), glm::vec3(0.35f, 3, 7.65f));

    // 64 cells need 8 bytes; with 7 the mask counts as absent.
    nav.WalkMaskBytes.pop_back();
    EXPECT_FALSE(nav.HasWalkMask());
    nav.WalkGridW = nav.WalkGridH = 65536; // their product is 0 in 32 bits
    EXPECT_FALSE(nav.HasWalkMask());
}

} // namespace
} // namespace lumivex
