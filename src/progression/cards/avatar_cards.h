#pragma once

#include "content/catalogs/avatar_card.h"
#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

class LumivexDataManager;

/// Cards that players made have sids from 950000; that one is the blank draft.
constexpr bool IsCustomCreatedAvatarCard(int sid) { return sid > 949999; }
inline constexpr int kCustomCardPrice = 149;

/// A draft with nothing but skin; each has a revision of its own.
AvatarCardRef CreateBlankHumanSkinAvatarCard();
/// Deep; a blank draft for none.
AvatarCardRef CloneAvatarCardDefinition(const AvatarCardDefinition* source);
/// An empty part for one without a name.
AvatarPartSpec ClonePartSpec(const AvatarPartSpec& source);

struct SavedCardOutcome : Outcome {
    AvatarCardRef SavedCard;
};

/// The cards that the player designed, and who owns which card. The player's own stand in the content store's
/// card list like all others; whoever refills that list has them registered again.
class AvatarCards {
public:
    AvatarCards(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    void EnsureCustomAvatarCardsRegistered(LumivexDataManager* content);
    void PersistCustomAvatarCards() const;
    /// 0 for a card that isn't the player's own.
    int GetCustomCardEmotionIndex(int sid) const;

    /// Changes the own card `editingSid` for nothing, else buys a new one.
    SavedCardOutcome SaveOrBuyCustomAvatarCard(LumivexDataManager* content, const AvatarCardDefinition* draft,
                                               std::string_view cardName, int emotionIndex, bool payWithStars,
                                               int editingSid);
    /// Takes it from the active class; an own card is gone for good.
    Outcome TryDeleteAvatarCard(LumivexDataManager* content, int cardSid);
    /// Negative: for every class. Neither saves nor raises an event.
    void UnlockAvatarCardForOccupation(int cardSid, int targetOcc);

private:
    void ReadStored();
    void RemoveFromCatalog(LumivexDataManager& content, int cardSid);

    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
