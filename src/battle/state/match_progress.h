#pragma once

#include "engine/object.h"
#include "net/room_records.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace lumivex {

inline constexpr float kCountdownSeconds = 10;
inline constexpr double kNever = -1e9;

/// The running match: its phase, clock and scores, and the rewards of the last one.
struct MatchProgress {
    eng::Ref<eng::Object> BattleRoot; ///< the parent of everything in a match
    bool InBattle = false;            ///< from the start until the showroom is entered again
    bool IsPaused = false;
    bool IsMatchEnded = false;
    bool HasWon = false; ///< the match that has ended
    /// This match in its room. It stays when the match has ended, so that nobody plays it twice.
    RoomMatch Room;
    /// When another member last took part; unscaled.
    double LastCompanyAt = kNever;
    bool IsNoviceTutorialBattle = false;
    float PreMatchCountdownRemaining = 0;
    int LastPreMatchTickSec = 0; ///< the last countdown digit that sounded a tick
    float MatchTimeRemaining = 600;
    std::string ActiveBattleBgmKey = "bgm_battle";

    /// Blue is always the local player's side, whichever half of the map it plays from.
    int ScoreBlue = 0, ScoreRed = 0;
    int Kills = 0, Deaths = 0, Assists = 0, KillStreak = 0;
    bool FirstBloodTriggered = false;
    std::string LastKillerBotName; ///< who last killed the local player

    int LastMatchGainedHonor = 0, LastMatchGainedGold = 0, LastMatchGainedMedals = 0;
    bool LastMatchRankPromoted = false;
    std::string LastMatchRankSummary;
    std::string LastMatchBossBookDropSummary;

    bool IsInPreMatchCountdown() const { return InBattle && PreMatchCountdownRemaining > 0.01f; }
    /// 1 to 10 during the countdown, else 0.
    int PreMatchCountdownSecondsDisplay() const {
        if (!IsInPreMatchCountdown()) return 0;
        return static_cast<int>(std::clamp(std::ceil(PreMatchCountdownRemaining), 1.0f, kCountdownSeconds));
    }
};

} // namespace lumivex
