#pragma once

#include "content/maps/map_level.h"
#include "content/maps/map_nav_data.h"
#include "content/maps/map_script.h"
#include "engine/text.h"

#include <optional>

namespace lumivex {

class ArchiveStore;
class GameTexts;

/// Every map: the table of playable ones, the ground they are played on, and what their scripts say.
class MapCatalog {
public:
    MapCatalog(const ArchiveStore& archives, const GameTexts& texts) : _archives(archives), _texts(texts) {}

    std::vector<MapLevelRef> MapLevels; ///< in the table's order
    /// By map code. Live rules move bases and floors.
    eng::OrderedMap<MapNavRef> MapNavDatabase;
    eng::OrderedMap<std::shared_ptr<TovarekMapBoundInfo>> TovarekBoundsByScene, TovarekBoundsByCode;

    /// Registers the built-in maps anew, named by the game texts.
    void LoadMapLevels();
    /// Appends one map with its scene's models and its script's facts.
    void AddMap(std::int64_t levelId, std::string_view code, std::uint8_t gameType, std::string_view showName,
                std::string_view sceneFolder, std::string_view minimapTexPath,
                std::string_view previewTexPath, std::string_view loadingTexPath,
                std::optional<std::string_view> bossModelId = std::nullopt);
    /// From "map_logic_spawns.json", then "tovarek_maps.json". A broken file is logged; what was read before
    /// the fault stays.
    void LoadMapNavigation();

    /// The models that make up a level: those its script names, else the built-in ones; empty when unknown.
    std::vector<std::string> ResolveExplicitSceneMeshes(std::string_view levelCode,
                                                        std::string_view fallbackFolder) const;
    /// Fills what the map's script knows.
    void PopulateMapLuaMetadata(MapLevelRecord& record) const;
    /// Kept until the caches are flushed. None without a readable script.
    LevelVisualRef TryParsePcLevelScriptVisualConfig(std::string_view levelCode);
    /// With the content store's other caches.
    void FlushCaches() { _levelVisuals.clear(); }

private:
    std::vector<std::string> ModelsInScript(const std::string& path) const;
    void LoadMapSpawns();
    void LoadMapBounds();

    const ArchiveStore& _archives;
    const GameTexts& _texts;
    eng::OrderedMap<LevelVisualRef> _levelVisuals;
};

} // namespace lumivex
