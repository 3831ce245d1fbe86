#pragma once

#include <algorithm>

namespace lumivex {

struct BotShares {
    int Blue = 0, Red = 0;
};

/// How many bots join each side of a room for `places` players. The sides come out as even as their free
/// places allow, with the players counted.
constexpr BotShares ShareOutBots(int bots, int places, int bluePlayers, int redPlayers) {
    const int freeRed = std::max(places / 2 - redPlayers, 0);
    const int freeBlue = std::max(places - places / 2 - bluePlayers, 0);
    bots = std::clamp(bots, 0, std::max(places - bluePlayers - redPlayers, 0));
    const int red = std::clamp((bots + bluePlayers - redPlayers) / 2, std::max(bots - freeBlue, 0),
                               std::min(freeRed, bots));
    return {.Blue = bots - red, .Red = red};
}

} // namespace lumivex
