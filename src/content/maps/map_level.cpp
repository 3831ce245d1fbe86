/*
 * Decides which modes a map supports and which mode, protocol number, match length and badge
 * apply, from the map's type number and its code. One table ties type, mode and badge together,
 * and lookups in either direction fall back to its first row, team battle. A code can outweigh the
 * number, so where a map's own mode or badge is wanted, the boss test comes before the table
 * lookup. Nothing here keeps state.
 */
#include "content/maps/map_level.h"

#include "content/game_mode.h"
#include "engine/text.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace lumivex {

namespace {

bool IsZombieType(int gameType) {
    return gameType >= map_type::kInfection && gameType <= map_type::kLastZombie;
}

struct ModeRow {
    std::uint8_t MapType;
    GameMode Mode;
    std::string_view Badge;
};
/// Whatever isn't listed is a team battle.
constexpr ModeRow kModes[] = {
    {map_type::kTeam, GameMode::TeamBattle, "Đấu Đội"},
    {map_type::kDomination, GameMode::Domination, "Chiếm Đóng"},
    {map_type::kFlags, GameMode::CaptureTheFlag, "Cướp Cờ"},
    {map_type::kTreasure, GameMode::Treasure, "Đoạt Bảo"},
    {map_type::kFreeForAll, GameMode::FreeForAll, "Hỗn Chiến"},
    {map_type::kBoss, GameMode::BossRaid, "Viễn Chinh Boss"},
    {map_type::kInfection, GameMode::Zombie, "Sinh Hóa"},
};

const ModeRow& RowOfType(std::uint8_t gameType) {
    // The zombie types 10 to 13 share one row: 12 is looked up as 10 and gives Zombie. A type
    // without a row, such as 7, gets row 0, so the team row must stay first.
    const std::uint8_t listed = IsZombieType(gameType) ? map_type::kInfection : gameType;
    const auto* row = std::ranges::find(kModes, listed, &ModeRow::MapType);
    return row == std::end(kModes) ? kModes[0] : *row;
}

const ModeRow& RowOfMode(GameMode mode) {
    const auto* row = std::ranges::find(kModes, mode, &ModeRow::Mode);
    return row == std::end(kModes) ? kModes[0] : *row;
}

// Compares exactly, so callers pass the code in upper case.
template <std::size_t N> bool OneOf(std::string_view code, const std::string_view (&codes)[N]) {
    return std::find(std::begin(codes), std::end(codes), code) != std::end(codes);
}

std::string CodeOf(const MapLevelRecord* map) { return map ? eng::upper(map->Code) : std::string(); }

bool IsBossMap(const MapLevelRecord& map) {
    // The prefix makes LEVEL10001 and LEVEL10010 boss maps whatever their type number says.
    return map.GameType == map_type::kBoss || eng::upper(map.Code).starts_with("LEVEL100");
}

} // namespace

bool IsBioInfectionMapCode(std::string_view code) {
    constexpr std::string_view kCodes[] = {"LEVEL38", "LEVEL39", "LEVEL40", "LEVEL41",
                                           "LEVEL42", "LEVEL43", "LEVEL44"};
    return OneOf(eng::upper(code), kCodes);
}

bool IsLockedNonAuthenticMapCode(std::string_view code) {
    constexpr std::string_view kCodes[] = {"LEVEL46",    "LEVEL47",    "LEVEL48",    "LEVEL49",
                                           "LEVEL50",    "LEVEL51",    "LEVEL52",    "LEVEL60",
                                           "LEVEL10006", "LEVEL10007", "LEVEL10008", "LEVEL10010"};
    return OneOf(eng::upper(eng::trim(code)), kCodes);
}

bool IsFreeForAllMapCode(std::string_view code) {
    constexpr std::string_view kCodes[] = {"LEVEL45", "LEVEL11", "LEVEL13", "LEVEL29"};
    return OneOf(eng::upper(code), kCodes);
}

bool MapSupportsGameMode(const MapLevelRecord* map, GameMode engineMode) {
    if (!map || IsLockedNonAuthenticMapCode(map->Code) || map->GameType == map_type::kNovice ||
        CodeOf(map) == "LEVEL15")
        return false;
    // A boss on either side needs a boss on both: LEVEL10001 refuses TeamBattle, and LEVEL11 with
    // type 4 refuses BossRaid.
    if (engineMode == GameMode::BossRaid || IsBossMap(*map))
        return engineMode == GameMode::BossRaid && IsBossMap(*map);
    if (engineMode == GameMode::Zombie)
        return IsZombieType(map->GameType) || IsBioInfectionMapCode(map->Code);
    // LEVEL11 with type 4 passes for TeamBattle by its number and for FreeForAll by its code.
    return map->GameType == RowOfMode(engineMode).MapType ||
           (engineMode == GameMode::FreeForAll && IsFreeForAllMapCode(map->Code));
}

std::uint8_t EngineModeToPcProtocolGameType(GameMode engineMode, const MapLevelRecord* map) {
    if (engineMode != GameMode::Zombie) return RowOfMode(engineMode).MapType;
    // The map's own zombie type wins over its code. A null map has an empty code, matches none of
    // the codes below and ends as kInfection.
    if (map && IsZombieType(map->GameType)) return map->GameType;
    const std::string code = CodeOf(map);
    if (code == "LEVEL43" || code == "LEVEL44") return map_type::kWerewolves;
    const bool saviour = code == "LEVEL40" || code == "LEVEL41" || code == "LEVEL42";
    return saviour ? map_type::kSaviour : map_type::kInfection;
}

GameMode PcGameTypeToCoreEngineMode(std::uint8_t gameType) { return RowOfType(gameType).Mode; }

GameMode GetOfficialEngineModeForMap(const MapLevelRecord* map) {
    if (!map) return GameMode::TeamBattle;
    return IsBossMap(*map) ? GameMode::BossRaid : PcGameTypeToCoreEngineMode(map->GameType);
}

float GetOfficialMatchDurationSeconds(GameMode engineMode) {
    return engineMode == GameMode::Zombie ? 180 : engineMode == GameMode::FreeForAll ? 480 : 600;
}

std::string FormatMatchDurationMmSs(float seconds) {
    const float up = std::ceil(seconds);
    // Keeps the cast in range: NaN and negative values fail the first test and give 0, and 9e18
    // lies below the largest 64-bit integer. 59.2 is rounded up to 60, so it counts as one minute
    // and no seconds.
    const auto total = up > 0 && up < 9e18f ? static_cast<std::int64_t>(up) : 0;
    return eng::format("{0:00}:{1:00}", total / 60, total % 60);
}

std::string_view GetPrimaryModeBadgeVi(const MapLevelRecord* map) {
    if (!map) return kModes[0].Badge;
    if (IsBossMap(*map)) return RowOfMode(GameMode::BossRaid).Badge;
    if (map->GameType == map_type::kNovice || CodeOf(map) == "LEVEL15") return "Ải Tân Thủ";
    // Type 4 with LEVEL38 gets the double badge; type 10 with the same code goes on to the table.
    if (!IsZombieType(map->GameType) && IsBioInfectionMapCode(map->Code)) return "Đấu Đội / Sinh Hóa";
    return RowOfType(map->GameType).Badge;
}

} // namespace lumivex
