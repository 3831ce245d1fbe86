#pragma once

#include <array>

namespace lumivex {

/// The rules of a map, room or match. The numbers are sent to the service. A record that was received may
/// hold any other number, which `IsKnownGameMode` tells.
enum class GameMode : int {
    Any = -1,       ///< In place of a mode: no filter, or the choice is left to the room.
    TeamBattle = 0, ///< Also the tutorial.
    Domination = 1,
    CaptureTheFlag = 2,
    FreeForAll = 3,
    BossRaid = 4,
    Treasure = 5,
    Zombie = 6,
    Park = 7,
    Bla = 8, ///< Offered in rooms as "BLA"; it is played as free-for-all.
};

/// What a match can be played as, in the order of the numbers.
inline constexpr std::array kPlayedModes{GameMode::TeamBattle, GameMode::Domination, GameMode::CaptureTheFlag,
                                         GameMode::FreeForAll, GameMode::BossRaid,   GameMode::Treasure,
                                         GameMode::Zombie,     GameMode::Park};

constexpr bool IsKnownGameMode(GameMode mode) {
    return mode >= GameMode::TeamBattle && mode <= GameMode::Bla;
}

} // namespace lumivex
