#pragma once

#include "content/game_mode.h"

#include <algorithm>

/// What can be true of a match, whatever a member of its room claims. The client and the local service both
/// ask; the limits lie above what honest players reach.
namespace lumivex {

/// Points, or in free-for-all kills. 0 where no score decides.
constexpr int ScoreToWin(GameMode mode) {
    switch (mode) {
    case GameMode::TeamBattle:
        return 100;
    case GameMode::Domination:
        return 150;
    case GameMode::CaptureTheFlag:
    case GameMode::Treasure:
        return 1000;
    case GameMode::FreeForAll:
        return 30;
    default:
        return 0;
    }
}

/// Whether a side can have that score after so many seconds of play.
constexpr bool IsPossibleScore(GameMode mode, int score, float secondsPlayed) {
    constexpr float kAtOnce = 20;
    const auto within = [&](float perSecond, float atOnce) {
        return static_cast<float>(score) <= atOnce + perSecond * std::max(secondsPlayed, 0.0f);
    };
    switch (mode) {
    case GameMode::Domination:
        return within(1, kAtOnce); // A held zone yields five points in six seconds.
    case GameMode::CaptureTheFlag:
        return within(30, kAtOnce); // All three flags at their tops yield 25 a second.
    case GameMode::Treasure:
        return within(100, 400); // Eight players, each with an ingot every four seconds.
    default:
        return within(2, kAtOnce); // Eight opponents, who return four seconds after a death.
    }
}

/// Where kills decide the match, a host could claim them until it is won.
constexpr bool DoKillsDecide(GameMode mode) {
    return mode == GameMode::TeamBattle || mode == GameMode::FreeForAll;
}

/// Whether one player can have killed that many after so many seconds of play.
constexpr bool IsPossibleKillCount(int kills, float secondsPlayed) {
    constexpr float kPerSecond = 1, kAtOnce = 8;
    return static_cast<float>(kills) <= kAtOnce + kPerSecond * std::max(secondsPlayed, 0.0f);
}

/// Two sides play for points, and whoever has more when the time is up has won.
constexpr bool IsWonByPoints(GameMode mode) { return ScoreToWin(mode) > 0 && mode != GameMode::FreeForAll; }

/// Whether a match with that best score and time left can end now. Clients count points and seconds a little
/// apart.
constexpr bool CanBeOver(GameMode mode, int bestScore, float secondsLeft) {
    constexpr float kTolerance = 30;
    const int goal = ScoreToWin(mode);
    return secondsLeft < kTolerance || (goal > 0 && bestScore >= goal * 9 / 10);
}

} // namespace lumivex
