/*
 * Deals the reward cards of a match and books one of them to the player's state. The deal fills
 * the set in a fixed order, with the gem's colour depending on the result and the weapon picture
 * on the occupation, and then shuffles it. Booking reads only the numeric bonuses, the gem and the
 * key kind, so an amount that is changed here has to be changed in the card's title as well.
 */
#include "ui/hud/match_rewards.h"

#include "content/occupation.h"
#include "engine/random.h"
#include "models/item_icons.h"
#include "progression/cards/card_gems.h"
#include "progression/game_systems.h"
#include "ui/hud/hud_widgets.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace lumivex {

namespace {

// Occupations without a case of their own share the last path.
std::string_view BlankWeaponModel(Occupation occupation) {
    switch (occupation) {
    case Occupation::Gunner:
        return "mesh/weapon/machinegun_02/rv1_lod0";
    case Occupation::Assassin:
        return "mesh/weapon/sniperrifle_02/rv1_lod0";
    case Occupation::Chemist:
        return "mesh/weapon/grenadelauncher_02/rv1_lod0";
    default:
        return "mesh/weapon/smg_03/rv1_lod0";
    }
}

/// Stops at the largest integer.
void Add(int& holding, int amount) {
    // The holding is lowered before the addition, so the sum can't overflow: with room for just
    // 100 more, adding 2,500 ends exactly at the maximum. Zero and negative amounts change
    // nothing, so a card's unused bonuses can be passed along.
    if (amount > 0) holding = std::min(holding, std::numeric_limits<int>::max() - amount) + amount;
}

} // namespace

MatchCardRewards DealMatchCardRewards(Occupation occupation, bool win, eng::Random& random) {
    constexpr int kGemLevel = 3;
    const int gemColor = win ? 3 : 0;
    MatchCardRewards cards{{
        {.Stars = 3,
         .Title = "Chìa Khóa Vàng x2",
         .SubLabel = "Hiếm 3★",
         .Icon = ArchiveSprite("ui/skinf/lobby/yaoshi_jin.tga"),
         .GoldBonus = 1500,
         .KeyKind = RewardKeys::Gold},
        {.Stars = 3,
         .Title = "Ngọc Thẻ Avatar Lv.3",
         .SubLabel = "Cực Hiếm 3★",
         .Icon = ArchiveSprite(ResolveGemIconPath(gemColor, kGemLevel)),
         .GemColor = gemColor,
         .GemLevel = kGemLevel},
        {.Stars = 2,
         .Title = "Phôi Súng: +2,800 Vàng",
         .SubLabel = "Cường Hóa",
         .Icon = ResolveWeaponIconSprite(BlankWeaponModel(occupation)),
         .GoldBonus = 2800},
        {.Stars = 2,
         .Title = "+2,500 Vàng & +80 H.Chương",
         .SubLabel = "Chiến Lợi Phẩm",
         .Icon = ArchiveSprite("ui/skinf/lobby/wim_composite.tga"),
         .GoldBonus = 2500,
         .MedalBonus = 80},
        {.Stars = 1,
         .Title = "Thép Cường Hóa x8",
         .SubLabel = "Tiếp Tế",
         .Icon = ArchiveSprite(kSteelIconPath),
         .SteelBonus = 8},
    }};
    // A Fisher-Yates shuffle: each slot from the last down to 1 swaps with one at or before it,
    // itself included, so even draws make all orders equally likely.
    for (int i = kMatchCards - 1; i > 0; --i) std::swap(cards[i], cards[random.range(0, i + 1)]);
    return cards;
}

void GrantCardReward(LumivexGameSystems& player, const MatchCardRewardData& reward) {
    constexpr int kKeysPerCard = 2;
    // One card can feed several holdings: the gold key card also carries 1,500 gold.
    Add(player.LocalGold, reward.GoldBonus);
    Add(player.LocalMedals, reward.MedalBonus);
    Add(player.SteelCount, reward.SteelBonus);
    // Levels count from 1 and slots from 0, so a level 3 gem goes to slot 2 of its colour. The
    // limits keep the colour within 0 to 3 and the slot at 4 or below.
    if (reward.GemLevel > 0)
        Add(player.OwnedGems[std::clamp(reward.GemColor, 0, 3)][std::min(reward.GemLevel - 1, 4)], 1);
    if (reward.KeyKind == RewardKeys::Silver) Add(player.SilverKeys(), kKeysPerCard);
    if (reward.KeyKind == RewardKeys::Gold) Add(player.GoldKeys(), kKeysPerCard);
    // Comes after all the additions, so that listeners find the whole reward booked.
    player.NotifyChanged();
}

} // namespace lumivex
