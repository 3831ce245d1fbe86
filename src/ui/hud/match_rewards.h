#pragma once

#include "content/occupation.h"
#include "engine/texture.h"

#include <array>
#include <string>
#include <string_view>

namespace eng {
class Random;
}

namespace lumivex {

class LumivexGameSystems;

enum class RewardKeys { None = 0, Silver = 2, Gold = 3 };

/// What lies behind one card of the settlement.
struct MatchCardRewardData {
    int Stars = 1;
    std::string Title;
    std::string_view SubLabel;
    eng::Ref<eng::Sprite> Icon;
    int GoldBonus = 0, MedalBonus = 0, SteelBonus = 0;
    int GemColor = 0;
    int GemLevel = 0;                      ///< 0 is no gem
    RewardKeys KeyKind = RewardKeys::None; ///< two keys of that kind
};

inline constexpr int kMatchCards = 5;
using MatchCardRewards = std::array<MatchCardRewardData, kMatchCards>;

/// The five rewards of a match in a random order.
MatchCardRewards DealMatchCardRewards(Occupation occupation, bool win, eng::Random& random);
/// Adds the reward to the player's state and raises its change event.
void GrantCardReward(LumivexGameSystems& player, const MatchCardRewardData& reward);

} // namespace lumivex
