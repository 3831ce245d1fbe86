#pragma once

#include "content/game_mode.h"
#include "engine/space.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// A playable map and the queries that game rules make on it.
namespace lumivex {

/// What the map files and the room protocol call a mode.
namespace map_type {
inline constexpr std::uint8_t kDomination = 1, kFlags = 2, kTreasure = 3, kTeam = 4, kNovice = 7,
                              kFreeForAll = 8, kBoss = 9, kInfection = 10, kSaviour = 11, kWerewolves = 12,
                              kLastZombie = 13;
} // namespace map_type

/// Positions are in world space. Plain data: a held record stays valid after a reload.
struct MapLevelRecord {
    std::int64_t LevelId = 0;
    std::string Code;          ///< "LEVEL11"
    std::uint8_t GameType = 0; ///< one of `map_type`
    std::string ShowName;
    std::string SceneFolder;                      ///< "mesh/scene/level11"
    std::vector<std::string> ExplicitSceneMeshes; ///< model ids of the scene; may be empty
    std::string MinimapTexPath, PreviewTexPath, LoadingTexPath;
    std::string BossModelId = "mesh/character/thirdperson/boss/boss_01_01/mesh";

    // From the map's script.
    bool HasLuaMapInfo = false; ///< centre and size are known
    float WorldMapCenterX = 0, WorldMapCenterZ = 0;
    float MapWorldWidth = 0, MapWorldHeight = 0;
    float LuaFlagStickHeight = 4.2f;
    std::vector<glm::vec3> LuaFlagPositions;
    bool HasLuaDominationPos = false;
    glm::vec3 LuaDominationPos{0};
    bool HasLuaBlueVaultPos = false;
    glm::vec3 LuaBlueVaultPos{0};
    bool HasLuaRedVaultPos = false;
    glm::vec3 LuaRedVaultPos{0};
    std::vector<eng::Bounds> DeadZones; ///< where players die
};
using MapLevelRef = std::shared_ptr<MapLevelRecord>;

// Codes are compared case-insensitively.
bool IsBioInfectionMapCode(std::string_view code);
bool IsLockedNonAuthenticMapCode(std::string_view code);
bool IsFreeForAllMapCode(std::string_view code);

// A null map supports every mode.
bool MapSupportsGameMode(const MapLevelRecord* map, GameMode engineMode);
std::uint8_t EngineModeToPcProtocolGameType(GameMode engineMode, const MapLevelRecord* map);
/// Team battle for a number of no mode.
GameMode PcGameTypeToCoreEngineMode(std::uint8_t gameType);
GameMode GetOfficialEngineModeForMap(const MapLevelRecord* map);
float GetOfficialMatchDurationSeconds(GameMode engineMode);
/// "10:00"; whole seconds, rounded up.
std::string FormatMatchDurationMmSs(float seconds);
std::string_view GetPrimaryModeBadgeVi(const MapLevelRecord* map);

} // namespace lumivex
