/*
 * Checks what is read from the compiled Lua scripts of the levels. The scripts are assembled in
 * memory call by call, then either parsed directly into a map record or stored as a cached file
 * that the map catalog finds by level. Three results are drawn from them: facts such as size, dead
 * zones and flag positions, the visual settings, and the list of scene models. As elsewhere in the
 * maps, X is mirrored between script and world.
 */
#include "catalog_fixture.h"
#include "tools/sample_content/formats/lua_script_file.h"

namespace lumivex {
namespace {

using sample::LuaScript;
constexpr std::string_view kFlag = "s_flag_normal";

// The parser's verdict is dropped on purpose of simplicity here: what it has found is in the
// record, which stays at its defaults otherwise.
MapLevelRecord FactsOf(const LuaScript& script, std::string code = "LEVEL1") {
    MapLevelRecord record;
    record.Code = std::move(code);
    TryParseLua51MapScript(script.Chunk(), record);
    return record;
}

TEST(MapFacts, FromBothFormsOfCalls) {
    LuaScript script;
    // Call and Method stand for the two ways a script may invoke a function, and both have to be
    // understood. The narrow second SetMapInfo must not replace the first.
    script.Call("SetMapInfo", {10.0, -20.0, 60.0, 80.0})
        .Method("SetMapInfo", {1.0, 1.0, 5.0, 80.0}) // too narrow to be one
        .Method("AddDeadAABB", {glm::vec3(1, 0, 5), glm::vec3(-1, 0.3f, 2)})
        .Method("AddParticle", {std::string_view("S_FLAG_NORMAL"), glm::vec3(3, 1, 4)})
        .Method("AddParticle", {std::string_view("s_win_normal"), glm::vec3(5, 1, 4)})
        .Call("AddParticle", {std::string_view("s_bao_circleb"), glm::vec3(6, 1, 4)})
        .Call("AddParticle", {std::string_view("s_lv17_circle_r"), glm::vec3(-7, 1, 4)})
        .Method("AddParticle", {std::string_view("smoke"), glm::vec3(9, 9, 9)})
        .Method("AddFlagStickMesh", {std::string_view("pole"), 10.0})
        .Nested(LuaScript().Call("AddParticle", {kFlag, glm::vec3(8, 1, 4)}));
    const MapLevelRecord map = FactsOf(script);
    EXPECT_TRUE(map.HasLuaMapInfo);
    EXPECT_EQ(glm::vec2(map.WorldMapCenterX, map.WorldMapCenterZ), glm::vec2(-10, -20));
    EXPECT_EQ(glm::vec2(map.MapWorldWidth, map.MapWorldHeight), glm::vec2(60, 80));
    ASSERT_EQ(map.DeadZones.size(), 1u);
    // Corners are sorted and each wide side is drawn in by 0.12: X from -1 to 1 becomes -0.88 to
    // 0.88, and Z from 2 to 5 becomes 2.12 to 4.88.
    EXPECT_EQ(map.DeadZones[0].low(), glm::vec3(-0.88f, 0, 2.12f)); // the thin side keeps its thickness
    EXPECT_EQ(map.DeadZones[0].high(), glm::vec3(0.88f, 0.3f, 4.88f));
    // Names are matched without regard to case, and nested functions are searched too: the flag at
    // 8 comes from one.
    EXPECT_EQ(map.LuaFlagPositions, (std::vector<glm::vec3>{{-3, 1, 4}, {-8, 1, 4}}));
    EXPECT_TRUE(map.HasLuaDominationPos && map.HasLuaBlueVaultPos && map.HasLuaRedVaultPos);
    EXPECT_EQ(map.LuaDominationPos, glm::vec3(-5, 1, 4));
    EXPECT_EQ(map.LuaBlueVaultPos, glm::vec3(-6, 1, 4));
    EXPECT_EQ(map.LuaRedVaultPos, glm::vec3(7, 1, 4));
    // The script asks for 10, which is limited to 6.
    EXPECT_EQ(map.LuaFlagStickHeight, 6);
}

TEST(MapFacts, OddScripts) {
    const LuaScript wide = LuaScript().Call("SetMapInfo", {0.0, 0.0, 600.0, 600.0});
    EXPECT_EQ(FactsOf(wide).MapWorldWidth, 600);
    // For this level the script's size gives way to a fixed one, whatever the case of the code.
    EXPECT_EQ(FactsOf(wide, "level46").MapWorldWidth, 114);

    // LOADK with operand 0 names no constant, so the first argument is missing.
    LuaScript noConstant;
    // Being the first constant, 30 is operand 1, which registers 2 to 4 load. Only register 1
    // stays without a value, and that is enough to discard the call.
    noConstant.Constant(30.0);
    noConstant.Code(5, 0, 0, noConstant.Constant(std::string("SetMapInfo")) + 1);
    for (int reg = 1; reg <= 4; ++reg) noConstant.Code(1, reg, 0, reg == 1 ? 0 : 1);
    noConstant.Code(28, 0, 5, 1);
    EXPECT_FALSE(FactsOf(noConstant).HasLuaMapInfo);

    MapLevelRecord map;
    const eng::Bytes chunk = LuaScript()
                                 .Call("AddParticle", {kFlag, glm::vec3(1, 2, 3)})
                                 .Nested(LuaScript().Call("AddParticle", {kFlag, glm::vec3(4, 5, 6)}))
                                 .Chunk();
    // Cuts the chunk at every possible length, the empty one included; none may crash the parser.
    // The last round passes the whole chunk, whose two flags are checked below.
    for (std::size_t size = 0; size <= chunk.size(); ++size) {
        // Positions are appended to the record, so without the reset the flags of earlier rounds
        // would add up.
        map = {};
        TryParseLua51MapScript(eng::ByteView(chunk).subspan(0, size), map);
    }
    EXPECT_EQ(map.LuaFlagPositions.size(), 2u);

    // Functions inside functions without end.
    LuaScript deep;
    // Each round wraps the previous script in a new one, giving 400 levels. The parser refuses
    // such a chunk instead of recursing all the way.
    for (int i = 0; i < 400; ++i) deep = LuaScript().Nested(deep);
    EXPECT_FALSE(TryParseLua51MapScript(deep.Chunk(), map = {}));
}

class MapScriptTest : public Catalogs {
protected:
    void HaveScript(const std::string& level, eng::ByteView chunk) {
        eng::ByteWriter file;
        // In the cached file the chunk comes after eight leading bytes.
        file.zeros(8).add(chunk);
        Have("mesh/scene/" + level + "/script.lua.cache", file.bytes());
    }
};

TEST_F(MapScriptTest, Visuals) {
    Have("vfx/vfx_smoke.vfx.cache");
    LuaScript script;
    // Mirrored and divided by its length 5, this direction becomes (0.6, 0, 0.8).
    script.Method("SetSunDirection", {-3.0, 0.0, 4.0})
        .Method("SetFog", {10.0, 100.0, 0.5, 2.0, 0.25})
        .Method("SetLightmapIntensity", {4.0})
        .Method("SetCharacterLightIntensity", {0.1})
        .Method("AddParticle", {std::string_view("Missing"), glm::vec3(1, 2, 3)})
        .Method("AddParticle", {std::string_view("s_flag_normal"), glm::vec3(1, 2, 3)});
    // Seven are added but six are kept, in script order, so the last one has Z = 5. The name is
    // trimmed and put in lower case to find its file; the two names above have no such file.
    for (int i = 0; i < 7; ++i)
        script.Method("AddParticle", {std::string_view(" Smoke "), glm::vec3(1, 2, i)});
    script.Nested(LuaScript().Method("SetLightmapIntensity", {1.5})); // only the main function counts
    HaveScript("level9", script.Chunk());

    const LevelVisualRef visuals = maps.TryParsePcLevelScriptVisualConfig(" Level9");
    ASSERT_TRUE(visuals);
    EXPECT_TRUE(visuals->HasSunDirection);
    EXPECT_NEAR(visuals->SunDirection.x, 0.6f, 1e-5);
    EXPECT_NEAR(visuals->SunDirection.z, 0.8f, 1e-5);
    EXPECT_TRUE(visuals->HasFog);
    EXPECT_EQ(visuals->FogColor, eng::Color(0.5f, 1, 0.25f));
    EXPECT_EQ(visuals->FogStart, 42);
    EXPECT_EQ(visuals->FogEnd, 182);
    EXPECT_EQ(visuals->LightmapIntensity, 2.25f);
    EXPECT_EQ(visuals->CharacterLightIntensity, 0.9f);
    ASSERT_EQ(visuals->AmbientParticles.size(), 6u);
    EXPECT_EQ(visuals->AmbientParticles[5].VfxPath, "vfx/vfx_smoke.vfx.cache");
    EXPECT_EQ(visuals->AmbientParticles[5].WorldPosition, glm::vec3(-1, 2, 5));

    // The level name is normalised before the cache is asked, so both spellings share one result.
    EXPECT_EQ(maps.TryParsePcLevelScriptVisualConfig("LEVEL9"), visuals);
    maps.FlushCaches();
    // The old result is still held here, so a different address proves that the script was parsed
    // again.
    EXPECT_NE(maps.TryParsePcLevelScriptVisualConfig("LEVEL9"), visuals);
    EXPECT_FALSE(maps.TryParsePcLevelScriptVisualConfig("LEVEL10"));
}

TEST_F(MapScriptTest, FogWithItsSwitch) {
    const std::pair<double, bool> cases[] = {{1, true}, {0, false}};
    for (const auto& [on, fog] : cases) {
        // With six numbers the first is a switch and the distances move up by one place. When it
        // is 0 the rest is ignored and the start stays at 45.
        HaveScript("level9", LuaScript().Method("SetFog", {on, 60.0, 300.0, 1.0, 1.0, 1.0}).Chunk());
        // Without this the second round would get the cached result of the first, as the level is
        // the same.
        maps.FlushCaches();
        const LevelVisualRef visuals = maps.TryParsePcLevelScriptVisualConfig("LEVEL9");
        EXPECT_EQ(visuals->HasFog, fog);
        EXPECT_EQ(visuals->FogStart, fog ? 60 : 45);
    }
}

TEST_F(MapScriptTest, MapsKnowTheirScripts) {
    HaveScript("level11", LuaScript().Method("SetMapInfo", {1.0, 2.0, 60.0, 80.0}).Chunk());
    maps.LoadMapLevels();
    // The first record is LEVEL11. Scripts are read while the table loads, so the file has to
    // exist before that.
    EXPECT_TRUE(maps.MapLevels[0]->HasLuaMapInfo);
    EXPECT_FALSE(maps.MapLevels[1]->HasLuaMapInfo);
}

TEST_F(MapScriptTest, SceneModels) {
    for (const char* id : {"scene/level1/scene_a.mesh", "prop/boss04_door_a.mesh",
                           "scene/x/flag_pole_01.mesh", "prop/y.mesh", "scene/allow_walk.mesh"})
        Have("mesh/" + std::string(id) + ".cache");
    // Names are separated by zero bytes, with a stray byte in front. They differ in case, prefix
    // and ending, one occurs twice, one has no file and one is nothing but an ending.
    constexpr char kNames[] =
        "\x0flevel1/Scene_A.mesh\0boss04_door_a.mesh\0x/flag_pole_01.mesh\0allow_walk.mesh"
        "\0level1/scene_a.mesh\0mesh/prop/y.mesh.cache\0missing.mesh\0.mesh";
    // The size is passed along because the text contains zeros; the final one is left out.
    HaveScript("level5", eng::bytesOf({kNames, sizeof kNames - 1}));
    using Ids = std::vector<std::string>;
    // Flag poles and walk helpers are dropped although their files exist, and the others keep the
    // order of their first mention. "park" reaches the script through its folder. LEVEL10 and
    // LEVEL15 name models for which no file was made here, so those lists don't depend on the
    // store.
    const std::tuple<std::string_view, std::string_view, Ids> cases[] = {
        {"LEVEL5", "", {"mesh/scene/level1/scene_a", "mesh/prop/boss04_door_a", "mesh/prop/y"}},
        {"park",
         "mesh/scene/level5/",
         {"mesh/scene/level1/scene_a", "mesh/prop/boss04_door_a", "mesh/prop/y"}},
        {"LEVEL10", "", {"mesh/scene/level3/scene_ch03", "mesh/scene/level10/censer_mod"}},
        {"LEVEL15", "mesh/scene/level13", {"mesh/scene/level13/scene"}},
        {"LEVEL77", "", {}},
        {"", "", {}},
    };
    for (const auto& [code, folder, ids] : cases)
        EXPECT_EQ(maps.ResolveExplicitSceneMeshes(code, folder), ids) << code;
}

} // namespace
} // namespace lumivex
