#pragma once

#include "engine/object.h"
#include "engine/ui.h"
#include "ui/lobby/cards/card_session.h"
#include "ui/shell/lobby_services.h"

namespace lumivex {

struct CardsViewState;

/// The workshop's last step: name, pose and payment. Like the editor, it is made for one build and its
/// buttons keep copies of it.
class CardCheckout {
public:
    /// `cards` must hold a draft.
    CardCheckout(const LobbyServices& game, CardsViewState& cards, CardWorkshopSession& session,
                 CardDeckView& deck);

    void BuildV531PcAvatarCreationEmotionCheckout(eng::Object& panel) const;

private:
    eng::Ref<eng::Text> BuildPreview(eng::Object& root) const;
    void BuildNameField(eng::Object& form, const eng::Ref<eng::Text>& caption) const;
    void BuildPoses(eng::Object& form) const;
    void BuildPayment(eng::Object& form) const;
    void SelectPose(int pose) const;
    void Commit() const;

    LobbyServices _game;
    CardsViewState& _cards;
    CardWorkshopSession& _session;
    CardDeckView& _deck;
    AvatarCardRef _draft;
};

} // namespace lumivex
