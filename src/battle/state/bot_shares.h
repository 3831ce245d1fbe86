#pragma once

#include <algorithm>

namespace lumivex {

struct BotShares {
    int Blue = 0, Red = 0;
};

/// How many bots join each side. A limited number is shared out evenly, or one side might have no opponents.
constexpr BotShares ShareOutBots(int bots, int freeBlue, int freeRed) {
    const int blue = std::min(freeBlue, bots - std::min(freeRed, bots / 2));
    return {.Blue = blue, .Red = std::min(freeRed, bots - blue)};
}

} // namespace lumivex
