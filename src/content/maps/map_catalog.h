#pragma once

#include "content/maps/map_level.h"
#include "content/maps/map_nav_data.h"
#include "content/maps/map_script.h"
#include "engine/text.h"

#include <optional>

namespace lumivex {

class ArchiveStore;
class GameTexts;

/// All maps: the table of playable maps, their navigation data and their script metadata.
class MapCatalog {
public:
    MapCatalog(const ArchiveStore& archives, const GameTexts& texts) : _archives(archives), _texts(texts) {}

    std::vector<MapLevelRef> MapLevels; ///< in the table's order
    /// By map code. Live rules move bases and floors.
    eng::OrderedMap<MapNavRef> MapNavDatabase;
    eng::OrderedMap<std::shared_ptr<TovarekMapBoundInfo>> TovarekBoundsByScene, TovarekBoundsByCode;

    /// Re-registers the built-in maps, named by the game texts.
    void LoadMapLevels();
    /// Appends one map with its scene's models and its script's metadata.
    void AddMap(std::int64_t levelId, std::string_view code, std::uint8_t gameType, std::string_view showName,
                std::string_view sceneFolder, std::string_view minimapTexPath,
                std::string_view previewTexPath, std::string_view loadingTexPath,
                std::optional<std::string_view> bossModelId = std::nullopt);
    /// Loads "map_logic_spawns.json", then "tovarek_maps.json". A broken file is logged; data read before the
    /// error is kept.
    void LoadMapNavigation();

    /// The models that make up a level: those its script names, else the built-in ones; empty when unknown.
    std::vector<std::string> ResolveExplicitSceneMeshes(std::string_view levelCode,
                                                        std::string_view fallbackFolder) const;
    /// Fills in the metadata from the map's script.
    void PopulateMapLuaMetadata(MapLevelRecord& record) const;
    /// Cached until the caches are flushed. Null without a readable script.
    LevelVisualRef TryParsePcLevelScriptVisualConfig(std::string_view levelCode);
    /// Called when the content store flushes its other caches.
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
