#pragma once

#include "content/catalogs/avatar_card.h"
#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

class LumivexDataManager;

/// Player-created cards have sids from 950000; 950000 itself is the blank draft.
constexpr bool IsCustomCreatedAvatarCard(int sid) { return sid > 949999; }
inline constexpr int kCustomCardPrice = 149;

/// A skin-only draft; each one has a unique revision.
AvatarCardRef CreateBlankHumanSkinAvatarCard();
/// Returns a deep copy, or a blank draft for null.
AvatarCardRef CloneAvatarCardDefinition(const AvatarCardDefinition* source);
/// Returns an empty part if the source has no name.
AvatarPartSpec ClonePartSpec(const AvatarPartSpec& source);
/// One above the highest.
int NextCustomCardSid(const std::vector<CustomCreatedAvatarCardRecord>& cards);

struct SavedCardOutcome : Outcome {
    AvatarCardRef SavedCard;
};

/// Player-designed cards and card ownership. Custom cards are in the content store's card list like all
/// others; code that rebuilds that list must register them again.
class AvatarCards {
public:
    AvatarCards(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// Also finds the worn cards again, whose places in the card list may have changed.
    void EnsureCustomAvatarCardsRegistered(LumivexDataManager* content);
    /// Takes the player's cards out of the content store's list, before another account's take their place.
    void UnregisterCustomAvatarCards();
    /// 0 for a card that isn't the player's own.
    int GetCustomCardEmotionIndex(int sid) const;

    /// Updates the custom card `editingSid` for free, or else buys a new one.
    SavedCardOutcome SaveOrBuyCustomAvatarCard(LumivexDataManager* content, const AvatarCardDefinition* draft,
                                               std::string_view cardName, int emotionIndex, bool payWithStars,
                                               int editingSid);
    /// Removes the card from the active class; a custom card is deleted permanently, and its gems return to
    /// the bag.
    Outcome TryDeleteAvatarCard(LumivexDataManager* content, int cardSid);
    /// A negative class means all classes. Does not save or raise an event.
    void UnlockAvatarCardForOccupation(int cardSid, Occupation targetOcc);

private:
    void RemoveFromCatalog(LumivexDataManager& content, int cardSid);
    void TakeOutGems(int cardSid);

    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
