#include "content/maps/map_level.h"

#include "content/game_mode.h"
#include "engine/text.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace lumivex {

namespace {

constexpr int kTeamType = 4, kNoviceType = 7, kAllType = 8, kBossType = 9;

template <std::size_t N> bool OneOf(std::string_view code, const std::string_view (&codes)[N]) {
    return std::find(std::begin(codes), std::end(codes), code) != std::end(codes);
}

std::string CodeOf(const MapLevelRecord* map) { return map ? eng::upper(map->Code) : std::string(); }

bool IsBossMap(const MapLevelRecord& map) {
    return map.GameType == kBossType || eng::upper(map.Code).starts_with("LEVEL100");
}

bool IsZombieType(int gameType) { return gameType >= 10 && gameType <= 13; }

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
    if (!map || IsLockedNonAuthenticMapCode(map->Code) || map->GameType == kNoviceType ||
        CodeOf(map) == "LEVEL15")
        return false;
    if (engineMode == GameMode::BossRaid || IsBossMap(*map))
        return engineMode == GameMode::BossRaid && IsBossMap(*map);
    switch (engineMode) {
    case GameMode::Domination:
        return map->GameType == 1;
    case GameMode::CaptureTheFlag:
        return map->GameType == 2;
    case GameMode::FreeForAll:
        return map->GameType == kAllType || IsFreeForAllMapCode(map->Code);
    case GameMode::Treasure:
        return map->GameType == 3;
    case GameMode::Zombie:
        return IsZombieType(map->GameType) || IsBioInfectionMapCode(map->Code);
    default:
        return map->GameType == kTeamType;
    }
}

std::uint8_t EngineModeToPcProtocolGameType(GameMode engineMode, const MapLevelRecord* map) {
    switch (engineMode) {
    case GameMode::Domination:
        return 1;
    case GameMode::CaptureTheFlag:
        return 2;
    case GameMode::FreeForAll:
        return kAllType;
    case GameMode::BossRaid:
        return kBossType;
    case GameMode::Treasure:
        return 3;
    case GameMode::Zombie: {
        if (map && IsZombieType(map->GameType)) return map->GameType;
        const std::string code = CodeOf(map);
        if (code == "LEVEL43" || code == "LEVEL44") return 12;
        return code == "LEVEL40" || code == "LEVEL41" || code == "LEVEL42" ? 11 : 10;
    }
    default:
        return kTeamType;
    }
}

GameMode GetOfficialEngineModeForMap(const MapLevelRecord* map) {
    if (!map) return GameMode::TeamBattle;
    if (IsBossMap(*map)) return GameMode::BossRaid;
    if (IsZombieType(map->GameType)) return GameMode::Zombie;
    switch (map->GameType) {
    case 1:
        return GameMode::Domination;
    case 2:
        return GameMode::CaptureTheFlag;
    case 3:
        return GameMode::Treasure;
    case kAllType:
        return GameMode::FreeForAll;
    default:
        return GameMode::TeamBattle;
    }
}

float GetOfficialMatchDurationSeconds(GameMode engineMode) {
    return engineMode == GameMode::Zombie ? 180 : engineMode == GameMode::FreeForAll ? 480 : 600;
}

std::string FormatMatchDurationMmSs(float seconds) {
    const float up = std::ceil(seconds);
    const auto total = up > 0 && up < 9e18f ? static_cast<std::int64_t>(up) : 0;
    return eng::format("{0:00}:{1:00}", total / 60, total % 60);
}

std::string_view GetPrimaryModeBadgeVi(const MapLevelRecord* map) {
    if (!map) return "Đấu Đội";
    if (IsBossMap(*map)) return "Viễn Chinh Boss";
    if (map->GameType == kNoviceType || CodeOf(map) == "LEVEL15") return "Ải Tân Thủ";
    if (IsZombieType(map->GameType)) return "Sinh Hóa";
    if (IsBioInfectionMapCode(map->Code)) return "Đấu Đội / Sinh Hóa";
    switch (map->GameType) {
    case 1:
        return "Chiếm Đóng";
    case 2:
        return "Cướp Cờ";
    case 3:
        return "Đoạt Bảo";
    case kAllType:
        return "Hỗn Chiến";
    default:
        return "Đấu Đội";
    }
}

} // namespace lumivex
