/*
 * Builds the list of playable maps by joining a built-in table with what a map's packed Lua script
 * reveals. LoadMapLevels turns table rows into texture and model paths and hands them to AddMap,
 * which resolves the scene's models, lets the script parser fill in the record and then appends it
 * to MapLevels. Scripts are looked up under a folder key made by SceneKey. Without live archives
 * or a usable script, the model list comes from the kScenes table instead. Parsed level visuals
 * are looked up on demand and cached by lowercased map code.
 */
#include "content/maps/map_catalog.h"

#include "content/archive_store.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/name_parts.h"
#include "content/maps/map_table.h"
#include "engine/log.h"

namespace lumivex {

namespace {

/// The name of a map's folder below "mesh/scene/".
std::string SceneKey(std::string_view code, std::string_view folder) {
    std::string key = eng::lower(eng::trim(code));
    // A code such as "LEVEL13" already names its folder. Other codes take the last part of the
    // scene folder, so the result is empty when both code and folder are blank, and callers test
    // for that.
    if (key.starts_with("level") || folder.empty()) return key;
    while (folder.ends_with('/')) folder.remove_suffix(1);
    return eng::lower(FileName(folder));
}

std::string ScriptPath(const std::string& key) { return "mesh/scene/" + key + "/script.lua.cache"; }

/// Parts of a script's mesh list that aren't scenery.
bool IsMarker(std::string_view name) {
    return Contains(name, "pointmesh") || Contains(name, "flag_pole") || Contains(name, "flagpole") ||
           name.starts_with("allow_") || name.starts_with("flag_");
}

std::string ModelIdOf(std::string_view mesh) {
    // Full paths pass through unchanged. A mesh that starts with one of the three prop names goes
    // below "mesh/prop/", and the rest are relative to "mesh/scene/": "level13/scene" becomes
    // "mesh/scene/level13/scene".
    if (mesh.starts_with("mesh/")) return std::string(mesh);
    for (const std::string_view prop : {"ba02diaoche", "boss04_door", "boss41_stone"}) {
        if (mesh.starts_with(prop)) return "mesh/prop/" + std::string(mesh);
    }
    return "mesh/scene/" + std::string(mesh);
}

} // namespace

void MapCatalog::LoadMapLevels() {
    constexpr std::string_view kArt = "ui/mapsandbg/";
    // Clearing first keeps a second call from doubling the list. It also drops maps that were
    // added through AddMap directly.
    MapLevels.clear();
    for (const MapRow& row : kMaps) {
        const std::string name = _texts.Translate(row.nameKey, row.name);
        const std::string minimap = eng::format("{0}maptextures/level{1}_map_image.dds", kArt, row.minimap);
        const std::string preview =
            row.preview.empty()
                ? minimap
                : eng::format("{0}previewmaps/skinc_smallmap_level{1}.tga", kArt, row.preview);
        const std::string boss =
            row.boss.empty() ? "" : eng::format("mesh/character/thirdperson/boss/{0}/mesh", row.boss);
        // The optional boss path is a view into the local string above, which lives until the call
        // returns.
        AddMap(row.levelId, row.code, row.gameType, row.gameType == 9 ? "[BOSS] " + name : name,
               eng::format("mesh/scene/{0}", row.sceneFolder), minimap, preview,
               eng::format("{0}loading/skind_loadingmap_level{1}.dds", kArt, row.loading),
               boss.empty() ? std::nullopt : std::optional<std::string_view>(boss));
    }
}

void MapCatalog::AddMap(std::int64_t levelId, std::string_view code, std::uint8_t gameType,
                        std::string_view showName, std::string_view sceneFolder,
                        std::string_view minimapTexPath, std::string_view previewTexPath,
                        std::string_view loadingTexPath, std::optional<std::string_view> bossModelId) {
    auto map = std::make_shared<MapLevelRecord>();
    map->LevelId = levelId;
    map->Code = code;
    map->GameType = gameType;
    map->ShowName = showName;
    map->SceneFolder = sceneFolder;
    map->ExplicitSceneMeshes = ResolveExplicitSceneMeshes(code, sceneFolder);
    map->MinimapTexPath = minimapTexPath;
    map->PreviewTexPath = previewTexPath;
    map->LoadingTexPath = loadingTexPath;
    if (bossModelId) map->BossModelId = *bossModelId;
    // Needs Code and SceneFolder in the record, because the script's path is derived from them.
    PopulateMapLuaMetadata(*map);
    MapLevels.push_back(std::move(map));
}

std::vector<std::string> MapCatalog::ResolveExplicitSceneMeshes(std::string_view levelCode,
                                                                std::string_view fallbackFolder) const {
    const std::string key = SceneKey(levelCode, fallbackFolder);
    // This level borrows another level's scene, whatever the archives hold.
    if (key == "level15") return {"mesh/scene/level13/scene"};
    if (_archives.HasLivePde() && !key.empty()) {
        std::vector<std::string> models = ModelsInScript(ScriptPath(key));
        if (!models.empty()) return models;
    }
    std::vector<std::string> models;
    for (const SceneRow& row : kScenes) {
        // The search goes on after a match, so several rows with the same key add their models in
        // table order.
        if (row.key != key) continue;
        for (const std::string& model : eng::split(row.models, ' ')) models.push_back("mesh/scene/" + model);
    }
    return models;
}

// Scans the unpacked bytes as plain text instead of decoding the bytecode, since string constants
// are stored there verbatim.
std::vector<std::string> MapCatalog::ModelsInScript(const std::string& path) const {
    constexpr std::string_view kLetters =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_./-";
    std::vector<std::string> models;
    const std::optional<eng::Bytes> script = _archives.LoadRawUnpacked(path, false);
    if (!script) return models;
    const std::string text = eng::textOf(*script);
    // A name is the longest run of name characters that ends in ".mesh".
    for (std::size_t at = text.find_first_of(kLetters); at != std::string::npos;) {
        const std::size_t end = std::min(text.find_first_not_of(kLetters, at), text.size());
        const std::string_view run = std::string_view(text).substr(at, end - at);
        // Moves on before the checks below, so that a skipped run can't stall the loop. At the end
        // of the text this gives npos and ends it.
        at = text.find_first_of(kLetters, end);
        // Anything after the last ".mesh" is cut off: "level13/scene.mesh.cache" yields
        // "level13/scene".
        const std::size_t ending = run.rfind(".mesh");
        if (ending == std::string_view::npos || ending == 0) continue;
        const std::string mesh = eng::lower(run.substr(0, ending));
        if (IsMarker(FileName(mesh))) continue;
        std::string id = ModelIdOf(mesh);
        // The first mention fixes a model's position in the list. Names without a mesh file in the
        // archives are dropped, which filters out chance matches in the binary data.
        const bool usable =
            std::find(models.begin(), models.end(), id) == models.end() &&
            (_archives.HasPdeEntry(id + ".mesh.cache") || _archives.HasPdeEntry(id + ".mesh"));
        if (usable) models.push_back(std::move(id));
    }
    return models;
}

void MapCatalog::PopulateMapLuaMetadata(MapLevelRecord& record) const {
    const std::string key = SceneKey(record.Code, record.SceneFolder);
    if (!_archives.HasLivePde() || key.empty()) return;
    const PdeEntry* script = _archives.FindPdeEntry(ScriptPath(key));
    if (!script) script = _archives.FindPdeEntry("mesh/scene/" + key + "/script.lua");
    if (!script) return;
    // An exception here costs this map's remaining metadata but doesn't stop LoadMapLevels from
    // adding the other maps.
    try {
        const auto bytes = script->SourceArchive->ReadEntryUnpacked(script, true);
        if (bytes) TryParseLua51MapScript(*bytes, record);
    } catch (const std::exception& error) {
        eng::logWarning("[PDE] Lua metadata parse warning on {}: {}", record.Code, error.what());
    }
}

LevelVisualRef MapCatalog::TryParsePcLevelScriptVisualConfig(std::string_view levelCode) {
    const std::string key = eng::lower(eng::trim(levelCode));
    // Tested before the cache, so without live archives the result is null even for a level that
    // was parsed earlier.
    if (key.empty() || !_archives.HasLivePde()) return nullptr;
    if (const LevelVisualRef* known = _levelVisuals.find(key)) return *known;
    const auto bytes = _archives.LoadRawUnpacked(ScriptPath(key), false);
    if (!bytes) return nullptr;
    LevelVisualRef visuals = ParseLevelVisuals(
        *bytes, levelCode, [this](std::string_view path) { return _archives.HasPdeEntry(path); });
    // A failed parse isn't stored, so the next call for that level reads the script again.
    if (visuals) _levelVisuals.set(key, visuals);
    return visuals;
}

} // namespace lumivex
