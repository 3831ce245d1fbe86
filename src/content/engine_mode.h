#pragma once

namespace lumivex {

// The rules of a map, room or match. The numbers are sent to the service.
inline constexpr int kModeTeamBattle = 0; ///< Also the tutorial.
inline constexpr int kModeDomination = 1;
inline constexpr int kModeCaptureTheFlag = 2;
inline constexpr int kModeFreeForAll = 3;
inline constexpr int kModeBossRaid = 4;
inline constexpr int kModeTreasure = 5;
inline constexpr int kModeZombie = 6;
inline constexpr int kModePark = 7;
/// Offered in rooms as "BLA"; it is played as free-for-all.
inline constexpr int kModeBla = 8;

constexpr bool IsKnownEngineMode(int mode) { return mode >= kModeTeamBattle && mode <= kModeBla; }

} // namespace lumivex
