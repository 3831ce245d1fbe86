#pragma once

namespace lumivex {

/// Seconds after which the search for a match fills the missing slots with bots.
inline float MatchmakingAutoBotFallbackSeconds = 12;
/// A fixed name for tools. The search itself waits for no minimum: a full line-up starts at once.
inline constexpr float MatchmakingRealPlayerMinReadySeconds = 4.5f;

/// The state of the transition from matchmaking to the battle.
struct QueueState {
    bool IsOpen = false;
    /// While either is set, closing the queue keeps the room's connection.
    bool LaunchingBattle = false, MatchStartedFromServer = false;
    bool IsLoadingIntoBattle = false;
};

} // namespace lumivex
