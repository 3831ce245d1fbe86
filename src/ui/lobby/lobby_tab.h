#pragma once

namespace lumivex {

/// The tabs of the lobby's dock, from left to right.
enum class LobbyTab { Arena, Depot, Cards, Shop, Workshop, Pets, Ranking, Auction };
inline constexpr int kLobbyTabCount = 8;

} // namespace lumivex
