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

namespace detail {

/// Clocks of clients are a little apart. Before the match has begun nobody scores.
constexpr bool IsWithin(int count, float secondsPlayed, float perSecond, float atOnce) {
    constexpr float kTolerance = 2;
    return count <= 0 || (secondsPlayed > -kTolerance &&
                          static_cast<float>(count) <= atOnce + perSecond * std::max(secondsPlayed, 0.0f));
}

} // namespace detail

/// Whether a side can have that score after so many seconds of play; they are negative in the countdown.
constexpr bool IsPossibleScore(GameMode mode, int score, float secondsPlayed) {
    constexpr float kAtOnce = 20;
    const auto within = [&](float perSecond, float atOnce) {
        return detail::IsWithin(score, secondsPlayed, perSecond, atOnce);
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

/// Whether one player can have killed that many after so many seconds of play. Anything goes where kills
/// don't decide.
constexpr bool IsPossibleKillCount(GameMode mode, int kills, float secondsPlayed) {
    const bool decides = mode == GameMode::TeamBattle || mode == GameMode::FreeForAll;
    return !decides || detail::IsWithin(kills, secondsPlayed, 1, 8); // An explosion kills several at once.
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
