#pragma once

#include <string>

namespace lumivex {

struct MissionEntry {
    std::string Id;
    std::string Title;
    std::string Desc;
    int Target = 0;
    int Progress = 0; ///< up to `Target`
    int RewardGold = 0;
    int RewardStars = 0;
    int RewardStones = 0; ///< display only
    bool Claimed = false;
};

} // namespace lumivex
