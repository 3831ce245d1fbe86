#pragma once

/// Limits and defaults that hold for every player, local or remote.
namespace lumivex {

/// Shown for a player who has no name.
inline constexpr const char* kDefaultPlayerName = "Chiến Binh VN";

inline constexpr int kMaxRankTier = 14; ///< tiers count from 1
inline constexpr int kMaxVipLevel = 5;  ///< 0 is no VIP

} // namespace lumivex
