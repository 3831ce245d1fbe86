#pragma once

#include "engine/object.h"
#include "ui/lobby/cards/card_session.h"

namespace lumivex {

struct LobbyServices;
class MobileUIManager;

/// The deck of avatar cards. While a draft is open it shows the workshop instead.
class CardsTab {
public:
    explicit CardsTab(MobileUIManager& ui) : _ui(ui) {}

    void BuildV508Tab2CoreAvatarCards(eng::Object& panel);
    /// Takes the card off if it is worn. An index outside the content store's card list does nothing.
    void BuyOrWearAvatarCardAtIndex(int cardIdx, const LobbyServices& game);
    /// On a copy of the card to edit, or on a blank draft when there is none.
    void OpenPcAvatarWorkshop(const AvatarCardDefinition* baseCard, int editingSid);
    /// The worn and the tried card are identified by their index, so they follow the shift.
    void HandleCardRemoved(int removedIdx);

    /// Takes effect with the next build.
    CardDeckView Deck;

private:
    void BuildPriceStrip(eng::Object& root, const LobbyServices& game) const;
    void BuildCardSlot(eng::Object& well, const LobbyServices& game, const AvatarCardRef& card);
    void BuildEmptySlot(eng::Object& well);
    void CreateCard();
    void TouchCard(int sid, const LobbyServices& game);
    void DeleteCard(const LobbyServices& game);

    MobileUIManager& _ui;
    CardWorkshopSession _session;
};

} // namespace lumivex
