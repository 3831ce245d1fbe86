#pragma once

#include "content/game_mode.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Which maps a mode offers and what modes and maps are called. Maps are named by their index in
/// `MapCatalog::MapLevels`. The content store may be null everywhere.
namespace lumivex {

class LumivexDataManager;
struct MapLevelRecord;
enum class QueueMode;

/// The title of a map that is drawn when the match starts.
inline constexpr const char* kRandomMapTitle = "Ngẫu Nhiên";
inline constexpr int kRandomMap = -1;

// The categories of the service's rooms.
inline constexpr const char* kCategoryTeam = "team";
inline constexpr const char* kCategoryZombie = "zombie";
inline constexpr const char* kCategoryBoss = "boss";
inline constexpr const char* kCategoryPark = "park";
inline constexpr const char* kCategoryPractice = "practice";
inline constexpr const char* kCategoryParty = "party";

/// In ascending order.
std::vector<int> GetMapIndicesForCoreMode(LumivexDataManager* dm, GameMode engineMode);
std::vector<int> GetZombieMapIndicesForSubMode(LumivexDataManager* dm, int zombieSubMode);
/// The kind of outbreak that the map was made for; infection for one without an outbreak.
int ZombieSubModeOfMap(const MapLevelRecord& map);
/// The maps that a quick match draws from.
std::vector<int> GetPvpMapIndices(LumivexDataManager* dm);

std::string_view GetCoreModeShortLabelVi(GameMode engineMode, int zombieSubMode = 0);
std::string_view GetCoreModeFullBadgeVi(GameMode engineMode, int zombieSubMode = 0);
/// The category in which a match of this mode is searched.
const char* RoomCategoryOfMode(GameMode engineMode);
/// None for a mode that a battlefield party cannot play.
std::optional<QueueMode> QueueModeOfTeamMode(GameMode engineMode);
/// Rooms keep and show "BLA", but it is played as free-for-all.
GameMode PlayedEngineMode(GameMode roomMode);

std::string_view ResolveBossCardSubBadgeVi(std::string_view mapCode);
std::string_view ResolveBossStageDropDescriptionVi(std::string_view mapCode);

int MapLevelCount(LumivexDataManager* dm);
/// Null outside the list.
const MapLevelRecord* MapLevelAt(LumivexDataManager* dm, int mapIndex);
/// The first map with this code, ignoring case, or -1.
int FindMapIndexByCode(LumivexDataManager* dm, std::string_view code);
/// The nearest index inside the list; 0 for an empty list.
int ClampMapIndex(LumivexDataManager* dm, int mapIndex);
std::string MapTitleOfIndex(LumivexDataManager* dm, int mapIndex, std::string_view outside = kRandomMapTitle);
/// The name on a map's card.
std::string MapCardName(const MapLevelRecord& map);
/// One of these at random; 0 when there are none.
int DrawRandomMap(const std::vector<int>& mapIndices);
/// The service keeps the index that was drawn for a new room, so only the title tells that it was drawn.
bool IsRandomMapRecord(int mapIndex, std::string_view mapTitle);

} // namespace lumivex
