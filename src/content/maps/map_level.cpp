#include "content/maps/map_level.h"

#include "content/engine_mode.h"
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

bool MapSupportsGameMode(const MapLevelRecord* map, int engineMode) {
    if (!map || IsLockedNonAuthenticMapCode(map->Code) || map->GameType == kNoviceType ||
        CodeOf(map) == "LEVEL15")
        return false;
    if (engineMode == kModeBossRaid || IsBossMap(*map)) return engineMode == kModeBossRaid && IsBossMap(*map);
    switch (engineMode) {
    case kModeDomination:
        return map->GameType == 1;
    case kModeCaptureTheFlag:
        return map->GameType == 2;
    case kModeFreeForAll:
        return map->GameType == kAllType || IsFreeForAllMapCode(map->Code);
    case kModeTreasure:
        return map->GameType == 3;
    case kModeZombie:
        return IsZombieType(map->GameType) || IsBioInfectionMapCode(map->Code);
    default:
        return map->GameType == kTeamType;
    }
}

std::uint8_t EngineModeToPcProtocolGameType(int engineMode, const MapLevelRecord* map) {
    switch (engineMode) {
    case kModeDomination:
        return 1;
    case kModeCaptureTheFlag:
        return 2;
    case kModeFreeForAll:
        return kAllType;
    case kModeBossRaid:
        return kBossType;
    case kModeTreasure:
        return 3;
    case kModeZombie: {
        if (map && IsZombieType(map->GameType)) return map->GameType;
        const std::string code = CodeOf(map);
        if (code == "LEVEL43" || code == "LEVEL44") return 12;
        return code == "LEVEL40" || code == "LEVEL41" || code == "LEVEL42" ? 11 : 10;
    }
    default:
        return kTeamType;
    }
}

int GetOfficialEngineModeForMap(const MapLevelRecord* map) {
    if (!map) return 0;
    if (IsBossMap(*map)) return 4;
    if (IsZombieType(map->GameType)) return 6;
    switch (map->GameType) {
    case 1:
        return 1;
    case 2:
        return 2;
    case 3:
        return 5;
    case kAllType:
        return 3;
    default:
        return 0;
    }
}

float GetOfficialMatchDurationSeconds(int engineMode) {
    return engineMode == kModeZombie ? 180 : engineMode == kModeFreeForAll ? 480 : 600;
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
