#pragma once

#include "engine/object.h"
#include "engine/task.h"
#include "progression/outcome.h"
#include "ui/lobby/lobby_state.h"
#include "ui/widgets/kept_scroll.h"

#include <functional>
#include <optional>
#include <string>

namespace lumivex {

class LumivexGameSystems;
class MobileUIManager;
class OnlineAuction;
struct OwnedWeaponInstance;
struct PcAuctionListing;

enum class AuctionPage { Shelf, Mine, Post, Exchange };

/// The market where players trade weapons for stamps, and the desk that exchanges stamps and gold.
class AuctionTab {
public:
    explicit AuctionTab(MobileUIManager& ui) : _ui(ui) {}

    /// Also fetches the listings when the last fetch is some seconds old.
    void BuildPcAuctionHousePanel(eng::Object& parent);
    /// Shows the lobby with this tab.
    void Show(AuctionPage page);
    void OpenRechargeExchangeModal() { Show(AuctionPage::Exchange); }

private:
    enum class Trade { Cancel, Bid, Buyout, Post };
    using TradeCall = std::function<eng::Task<Outcome>(OnlineAuction&)>;

    void BuildTopBar(eng::Object* panel, const LumivexGameSystems& systems);
    void BuildKindFilter(eng::Object* panel);
    void BuildSearchBar(eng::Object* panel);
    void BuildListings(eng::Object* panel, const LumivexGameSystems& systems);
    void AddTradeButtons(eng::Object* row, const PcAuctionListing& lot);
    void BuildPostPage(eng::Object* panel, LumivexGameSystems& systems);
    void BuildPostForm(eng::Object* panel, const OwnedWeaponInstance* weapon);
    void BuildDurationButtons(eng::Object* form);
    void BuildExchangeDesk(eng::Object* panel, LumivexGameSystems& systems);

    bool Matches(const PcAuctionListing& lot) const;
    bool IsShown() const;
    void ChoosePage(AuctionPage page);
    /// Another weapon than before gets suggested prices.
    void ChooseWeaponToSell(const std::string& instanceId);
    eng::Routine RefreshOnlineAuctionAndRebuildAsync();
    /// One trade runs at a time; another one asked for meanwhile does nothing.
    eng::Routine RunTrade(Trade trade, TradeCall call);

    MobileUIManager& _ui;
    AuctionPage _pcAuctionSubTab = AuctionPage::Shelf;
    int _pcAuctionSubtypeFilter = kAllWeaponKinds;
    std::string _pcAuctionSearchText;
    std::string _pcAuctionRegSelectedInstId;
    int _pcAuctionRegDurationHours = 12;
    double _lastAuctionOnlineFetchRealtime = -99;
    bool _auctionActionBusy = false;
    bool _builtWhileBusy = false; ///< the panel's trade buttons are disabled

    // What the player has typed or scrolled to survives the rebuild that a fetch causes.
    std::string _searchDraft;
    std::optional<std::string> _startPriceDraft, _buyoutPriceDraft;
    KeptScroll _kindListScroll, _mainListScroll;
};

/// The start price while nobody has bid, else 5 % more than the current bid and at least one stamp more.
int MinimumNextAuctionBid(const PcAuctionListing& lot);

} // namespace lumivex
