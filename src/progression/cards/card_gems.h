#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

class BossMastery;

inline constexpr int kCardSockets = 5, kGemColors = 4, kGemLevels = 5;
inline constexpr int DefaultUnlockedCardSocketMask = 1;
inline constexpr int kGemInheritGold = 5000, kDrillStars = 50;
constexpr int GetGemEmbedFee(int gemLevel) { return gemLevel * 1000; }

struct Gem {
    int Color, Level;
};
/// The gem that a filled socket holds.
Gem GemIn(int socketValue);

// 0 red, 1 yellow, 2 green, 3 blue; any other colour counts as blue.
std::string_view GetGemColorName(int colorIdx);
std::string ResolveGemIconPath(int colorIdx, int level);

struct GemBonuses {
    float Hp = 0, Defence = 0, RegenPer2s = 0, CritChance = 0;
};
struct GemAttributes {
    int Sta = 0, Vit = 0, Def = 0, Regen = 0;
};

/// The card whose gems a hero fights with: the one that he wears. Without one, a sid below 1, it is the first
/// of the card list, on which the workshop begins.
int GemCardOf(int wornCardSid);

/// Gems and the five sockets of every card.
class CardGems {
public:
    CardGems(PlayerState& player, PlayerChanges& changes, const BossMastery& bosses)
        : _player(player), _changes(changes), _bosses(bosses) {}

    std::array<int, kCardSockets>& GetOrCreateCardGems(int cardSid) {
        return _player.CardEmbeddedGems[cardSid];
    }
    int GetCardUnlockedSocketMask(int cardSid);
    bool IsCardSocketUnlocked(int cardSid, int socketIdx);

    Outcome TryEmbedGemOnCard(int cardSid, int slotIdx, int colorIdx, int gemLevel);
    Outcome TryRemoveGemFromCard(int cardSid, int slotIdx);
    /// Three gems make one of the next level.
    Outcome TryCompoundGem(int colorIdx, int sourceLevel);
    /// Costs a drill, or gold if there is none.
    Outcome TryDrillCardSocket(int cardSid, int socketIdx);
    Outcome TryBuySocketDrill();
    /// Moves gems and opened sockets.
    Outcome TryInheritAvatarCardGems(int sourceCardSid, int targetCardSid);

    /// For a hero who wears this card, or none. Both include what the boss in use adds to card attributes.
    GemBonuses GetCardGemStatBonuses(int wornCardSid) const;
    GemAttributes GetCardPcDisplayAttributes(int cardSid) const;

private:
    void ReturnToBag(int socketValue);

    PlayerState& _player;
    PlayerChanges& _changes;
    const BossMastery& _bosses;
};

} // namespace lumivex
