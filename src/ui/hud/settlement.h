#pragma once

#include "content/occupation.h"
#include "engine/task.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"
#include "ui/hud/match_rewards.h"

#include <array>
#include <functional>

namespace lumivex {
class ToastStack;
}

namespace lumivex::hud {

/// The result of a match, with five reward cards to flip. A reward exists only through a flip.
class Settlement {
public:
    struct Actions {
        std::function<void()> ToggleScoreboard, ReturnToLobby;
    };

    /// The flips run as routines of `owner`.
    Settlement(eng::Component& owner, ToastStack& toasts) : _owner(owner), _toasts(toasts) {}

    void BuildMatchSettlementCardFlipOverlay(eng::Object& panel, const Actions& actions);
    void HandleMatchFinished(const BattleState& state, bool win);
    void OnClickRewardCard(int index);
    /// Turns the other cards face up without granting them; flips that are left are lost.
    void RevealRemainingMatchCards();
    /// Grants a card and shows it as chosen, outside the budget of flips.
    void TakeCard(int index);

    void Hide() { _root->setActive(false); }
    bool IsShown() const { return _root->active(); }

private:
    struct CardFlipSlotUi {
        ImageRef CardBg, StarImg, ItemIcon;
        Label TitleTxt, SubTxt;
        ButtonRef Btn;
        bool Flipped = false, Animating = false;
    };

    void BuildCard(int index);
    void SetupMatchCardFlipPool(Occupation occupation, bool win);
    void UpdateCardFlipsHeaderLabel();
    bool TrySpendFlip();
    void ApplyCardFrontVisual(int index, bool chosenByPlayer);
    eng::Routine CoFlipSingleRewardCard(int index, bool chosenByPlayer);
    eng::Routine CoRevealRemainingAfterDelay();

    eng::Component& _owner;
    ToastStack& _toasts;
    ObjectRef _root;
    ImageRef _banner, _mvpBadge;
    Label _title, _statistics, _flipsHeader;
    std::array<CardFlipSlotUi, kMatchCards> _cards;
    MatchCardRewards _rewards;
    int _cardFlipsRemaining = 0;
    bool _cardBonusFlipUsed = false;
    bool _allCardsRevealed = false;
};

} // namespace lumivex::hud
