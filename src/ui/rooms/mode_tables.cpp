/*
 * Answers which maps a mode offers and which labels, badges and categories belong to it. The map
 * lists come from one filter that runs a test over the store's maps, reading them through
 * `MapLevelCount` and `MapLevelAt`, which absorb a null store and bad indices. The texts come from
 * constant tables searched from the top, with a default for whatever is not listed. Nothing is
 * kept between calls.
 */
#include "ui/rooms/mode_tables.h"

#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "content/game_mode.h"
#include "content/maps/map_catalog.h"
#include "engine/random.h"
#include "engine/text.h"

#include <algorithm>
#include <array>

namespace lumivex {

namespace {

// Counting upwards gives the ascending order that callers rely on. A null store counts as zero
// maps and yields an empty list, and null records are skipped.
template <class Test> std::vector<int> MapIndicesWhere(LumivexDataManager* dm, Test test) {
    std::vector<int> indices;
    for (int i = 0; i < MapLevelCount(dm); ++i) {
        if (const MapLevelRecord* map = MapLevelAt(dm, i); map && test(*map)) indices.push_back(i);
    }
    return indices;
}

bool IsPvpMap(const MapLevelRecord& map) {
    // The prefix rules out codes such as "LEVEL10001" from the boss table below, while "LEVEL1"
    // and "LEVEL10" pass this part of the test.
    return !eng::startsWithCaseless(map.Code, "LEVEL100") && map.GameType != map_type::kNovice &&
           map.GameType != map_type::kBoss;
}

// Compares whole codes, ignoring case, so "LEVEL4" does not match "LEVEL43".
bool HasCode(const MapLevelRecord& map, std::initializer_list<std::string_view> codes) {
    return std::ranges::any_of(codes, [&](auto code) { return eng::equalCaseless(map.Code, code); });
}

constexpr int kAnySubMode = -1;
struct ModeLabels {
    GameMode Mode;
    int SubMode;
    std::string_view Short, Full;
};
// The first matching row wins, so the zombie rows with a sub-mode must stand before the general
// one, which would otherwise hide them.
constexpr ModeLabels kModeLabels[] = {
    {GameMode::TeamBattle, kAnySubMode, "Đội", "Tổ Đội • Đấu Đội"},
    {GameMode::Domination, kAnySubMode, "Chiếm", "Tổ Đội • Chiếm Đóng"},
    {GameMode::CaptureTheFlag, kAnySubMode, "Cờ", "Tổ Đội • Cướp Cờ"},
    {GameMode::FreeForAll, kAnySubMode, "Sinh Tử", "Tổ Đội • Sinh Tử"},
    {GameMode::BossRaid, kAnySubMode, "Viễn Chinh", "Viễn Chinh • Phó Bản Boss"},
    {GameMode::Treasure, kAnySubMode, "Bảo", "Tổ Đội • Đoạt Bảo"},
    {GameMode::Zombie, kZombieWerewolfNight, "Người Sói", "Lạc Viên • Người Sói"},
    {GameMode::Zombie, kZombieSaviour, "Chúa Cứu Thế", "Lạc Viên • Chúa Cứu Thế"},
    {GameMode::Zombie, kAnySubMode, "Zombie", "Lạc Viên • Zombie Sinh Hóa"},
    {GameMode::Bla, kAnySubMode, "BLA", "Tổ Đội • Đặt Bom (BLA)"},
};

// Werewolf night finds its own row, and infection falls through to the general zombie row. A mode
// without a row, such as the park, gets the team labels.
ModeLabels LabelsOf(GameMode engineMode, int zombieSubMode) {
    for (const ModeLabels& row : kModeLabels) {
        if (row.Mode == engineMode && (row.SubMode == kAnySubMode || row.SubMode == zombieSubMode))
            return row;
    }
    return {engineMode, zombieSubMode, "Đội", "Đấu Đội"};
}

struct BossTexts {
    std::string_view Code, Badge, Description;
};
constexpr std::string_view kWavesBadge = "Viễn Chinh • Phòng Thủ Quái";
constexpr std::string_view kWavesDescription =
    "Kho Năng Lượng Bỏ Hoang — Chiến Dịch Đợt Quái Tinh Anh • Rơi Sách Viễn Chinh Chung";
constexpr BossTexts kBossTexts[] = {
    {"LEVEL10001", "Viễn Chinh • Rơi Sách MĐDS",
     "Đồn Gác Lam Ma — Boss Kẻ Đồ Sát Siêu Bền (3 Bậc) • Rơi Sách Mình Đồng Da Sắt"},
    {"LEVEL10002", "Viễn Chinh • Rơi Sách Hỏa Thiêu",
     "Luyện Ngục Cốc — Boss Kẻ Đồ Sát Siêu Nhiệt & Tàu Treo • Rơi Sách Hỏa Thiêu Tứ Phương"},
    {"LEVEL10003", "Viễn Chinh • Rơi Sách Ánh Sáng",
     "Trung Tâm Năng Lượng — Boss Chiến Giáp Nô Lệ & Rối Bom • Rơi Sách Tốc Độ Ánh Sáng"},
    {"LEVEL10006", kWavesBadge, kWavesDescription},
    {"LEVEL10008", kWavesBadge, kWavesDescription},
    {"LEVEL10009", "Viễn Chinh • Rơi Lá Chắn NL",
     "Giếng Tử Thần — Đại Boss Chúa Tể Dung Nham • Rơi Sách Lá Chắn Năng Lượng"},
};

// The default row borrows the caller's text as its code. The badge and description are literals in
// every case, so the views handed out by the two callers stay valid.
BossTexts BossTextsOf(std::string_view mapCode) {
    for (const BossTexts& row : kBossTexts) {
        if (eng::equalCaseless(row.Code, mapCode)) return row;
    }
    return {mapCode, "Viễn Chinh • 3 Ải Boss", "Khiêu Chiến Đại Boss 3 Ải Chuẩn PC Gốc"};
}

} // namespace

std::vector<int> GetMapIndicesForCoreMode(LumivexDataManager* dm, GameMode engineMode) {
    return MapIndicesWhere(dm, [engineMode](const MapLevelRecord& map) {
        // Zombie maps are recognised by code alone. Modes other than free-for-all and BLA rely on
        // what the map itself supports.
        const bool zombieMap = IsBioInfectionMapCode(map.Code);
        if (engineMode == GameMode::Zombie) return zombieMap;
        if (engineMode != GameMode::FreeForAll && engineMode != GameMode::Bla)
            return MapSupportsGameMode(&map, engineMode);
        // Free-for-all and BLA leave out novice, boss and outbreak maps. BLA also takes maps for
        // team battle: a map that supports only that mode is offered for BLA but not for
        // free-for-all.
        return IsPvpMap(map) && !zombieMap &&
               (MapSupportsGameMode(&map, GameMode::FreeForAll) ||
                (engineMode == GameMode::Bla && MapSupportsGameMode(&map, GameMode::TeamBattle)));
    });
}

std::vector<int> GetZombieMapIndicesForSubMode(LumivexDataManager* dm, int zombieSubMode) {
    return MapIndicesWhere(dm, [zombieSubMode](const MapLevelRecord& map) {
        if (!IsBioInfectionMapCode(map.Code)) return false;
        if (zombieSubMode == kZombieSaviour) return HasCode(map, {"LEVEL38", "LEVEL39", "LEVEL40"});
        // Keeps a map when both sides agree. LEVEL43 is kept for werewolf night (true and true)
        // and dropped for infection (true and false), while an outbreak map outside the pair is
        // kept for infection (false and false).
        return HasCode(map, {"LEVEL43", "LEVEL44"}) == (zombieSubMode == kZombieWerewolfNight);
    });
}

// Goes by the record's game type, whereas the list above goes by map codes.
int ZombieSubModeOfMap(const MapLevelRecord& map) {
    return map.GameType == map_type::kWerewolves ? kZombieWerewolfNight
           : map.GameType == map_type::kSaviour  ? kZombieSaviour
                                                 : kZombieInfection;
}

std::vector<int> GetPvpMapIndices(LumivexDataManager* dm) { return MapIndicesWhere(dm, IsPvpMap); }

std::string_view GetCoreModeShortLabelVi(GameMode engineMode, int zombieSubMode) {
    return LabelsOf(engineMode, zombieSubMode).Short;
}

std::string_view GetCoreModeFullBadgeVi(GameMode engineMode, int zombieSubMode) {
    return LabelsOf(engineMode, zombieSubMode).Full;
}

// BLA has no case of its own and is searched as a team match, like every other mode not named
// here.
const char* RoomCategoryOfMode(GameMode engineMode) {
    switch (engineMode) {
    case GameMode::BossRaid:
        return kCategoryBoss;
    case GameMode::Park:
        return kCategoryPark;
    case GameMode::Zombie:
        return kCategoryZombie;
    default:
        return kCategoryTeam;
    }
}

// Zombie, raid, park and BLA give none, so a caller needs a name or queue of its own for them.
std::optional<QueueMode> QueueModeOfTeamMode(GameMode engineMode) {
    switch (engineMode) {
    case GameMode::TeamBattle:
        return QueueMode::TeamBattle;
    case GameMode::Domination:
        return QueueMode::Domination;
    case GameMode::CaptureTheFlag:
        return QueueMode::CaptureTheFlag;
    case GameMode::Treasure:
        return QueueMode::Treasure;
    case GameMode::FreeForAll:
        return QueueMode::FreeForAll;
    default:
        return std::nullopt;
    }
}

GameMode PlayedEngineMode(GameMode roomMode) {
    return roomMode == GameMode::Bla ? GameMode::FreeForAll : roomMode;
}

std::string_view ResolveBossCardSubBadgeVi(std::string_view mapCode) { return BossTextsOf(mapCode).Badge; }

std::string_view ResolveBossStageDropDescriptionVi(std::string_view mapCode) {
    return BossTextsOf(mapCode).Description;
}

int MapLevelCount(LumivexDataManager* dm) { return dm ? static_cast<int>(dm->Maps().MapLevels.size()) : 0; }

const MapLevelRecord* MapLevelAt(LumivexDataManager* dm, int mapIndex) {
    // The result can be null inside the list too, if the entry holds no record. The store keeps
    // ownership.
    return mapIndex >= 0 && mapIndex < MapLevelCount(dm) ? dm->Maps().MapLevels[mapIndex].get() : nullptr;
}

int FindMapIndexByCode(LumivexDataManager* dm, std::string_view code) {
    const std::vector<int> found = MapIndicesWhere(dm, [&](const auto& map) { return HasCode(map, {code}); });
    return found.empty() ? -1 : found.front();
}

int ClampMapIndex(LumivexDataManager* dm, int mapIndex) {
    // The upper bound is applied first, so an empty list gives -1 and then 0. With five maps, 9
    // becomes 4 and -3 becomes 0.
    return std::max(std::min(mapIndex, MapLevelCount(dm) - 1), 0);
}

// `kRandomMap` lies outside the list, so by default it yields the random title.
std::string MapTitleOfIndex(LumivexDataManager* dm, int mapIndex, std::string_view outside) {
    const MapLevelRecord* map = MapLevelAt(dm, mapIndex);
    return map ? map->ShowName : std::string(outside);
}

std::string MapCardName(const MapLevelRecord& map) {
    // A map without a display name goes by its code. The boss marker is removed wherever it
    // occurs, so "[BOSS] X" becomes "X".
    return eng::trim(eng::replaceAll(map.ShowName.empty() ? map.Code : map.ShowName, "[BOSS] ", ""));
}

// Draws a position and returns the map index stored there: from {4, 9} comes 4 or 9, not 0 or 1.
int DrawRandomMap(const std::vector<int>& mapIndices) {
    return mapIndices.empty() ? 0 : mapIndices[eng::random().range(0, static_cast<int>(mapIndices.size()))];
}

bool IsRandomMapRecord(int mapIndex, std::string_view mapTitle) {
    // A negative index marks a map that is not drawn yet; afterwards the title alone tells, so
    // index 7 with the random title still counts.
    return mapIndex < 0 || mapTitle == kRandomMapTitle;
}

} // namespace lumivex
