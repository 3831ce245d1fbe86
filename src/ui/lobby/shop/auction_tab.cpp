/*
 * Builds the auction tab of the lobby: a top bar, then the weapon listings, the selling form or
 * the exchange desk, depending on the current page. Page, filter, search text, chosen weapon and
 * price drafts live in the tab object, so a tap changes those fields and asks for a rebuild that
 * reads them back. Building the panel also starts a fetch when the last one is old enough, and a
 * successful fetch rebuilds the tab in turn. Bids, buyouts, cancellations and new listings go
 * through RunTrade, which holds a busy flag and covers the lobby until the service answers.
 * Exchanging stamps and gold skips that path and is settled at once in the game systems.
 */
#include "ui/lobby/shop/auction_tab.h"

#include "content/catalogs/weapon_classes.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "net/cloud/cloud_session.h"
#include "net/cloud/online_auction.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "progression/player_limits.h"
#include "progression/social/auction_house.h"
#include "progression/social/auction_listing.h"
#include "progression/social/auction_rules.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_workshop.h"
#include "ui/lobby/idle_rebuild.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/busy_scope.h"
#include "ui/shell/screen_switch.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/weapon_slot_visuals.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <string_view>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// Limits only the fetches that a panel build starts. A rebuild 2 seconds after a fetch reuses the
// listings at hand, while the reset button and a failed trade fetch regardless of this interval.
constexpr double kFetchIntervalSeconds = 4.5;
constexpr std::array kDurationHours{6, 12, 24};
// Indexed by the numeric value of AuctionPage, so the order must follow the enum: Shelf is 0, Mine
// 1, Post 2 and Exchange 3. BuildTopBar casts the index straight to a page, and a swapped label
// would open the wrong one.
constexpr std::array<std::string_view, 4> kPageLabels{"Kệ Hàng", "Đang Đấu Giá", "Đăng Ký Đấu Giá",
                                                      "Đổi Tem ↔ Vàng"};
constexpr Color kBoxFill{0.11f, 0.125f, 0.15f, 0.96f};

// Subtype is compared with the subtype of a lot in AuctionTab::Matches. The first entry of the
// table carries kAllWeaponKinds, which turns that comparison off.
struct KindFilter {
    int Subtype;
    std::string_view Label;
};
constexpr KindFilter kKindFilters[] = {
    {kAllWeaponKinds, "Tất Cả"},
    {1, "Tiểu Liên"},
    {2, "Súng Ngắm"},
    {3, "Súng Máy"},
    {4, "Shotgun"},
    {5, "Súng Lục"},
    {6, "Cận Chiến"},
    {11, "Bazooka"},
    {12, "Cung"},
    {13, "Khiên"},
    {14, "Phóng Lựu"},
    {15, "Súng Phun"},
    {16, "Nỏ"},
};

// The amounts in the texts are plain literals, not computed from Units, so both must be changed
// together. For example, Units 10 belongs to the texts that speak of 1,000 stamps and 100,000
// gold.
struct ExchangeOffer {
    std::string_view Title, Subtitle, Button;
    // True gives gold for stamps, false gives stamps for gold. It also picks the color of the
    // row's outline and button.
    bool BuysTem;
    int Units; ///< of 100 stamps
};
constexpr ExchangeOffer kExchangeOffers[] = {
    {"Đổi 10,000 Vàng -> +100 Tem", "Gói cơ bản mua Tem đấu giá súng", "ĐỔI +100 TEM", true, 1},
    {"Đổi 100,000 Vàng -> +1,000 Tem", "Gói nhanh săn súng +16 / +20", "ĐỔI +1,000 TEM", true, 10},
    {"Bán 100 Tem -> +10,000 Vàng", "Bán Tem dư lấy Vàng cường hóa UP-01", "BÁN +10K VÀNG", false, 1},
    {"Bán 500 Tem -> +50,000 Vàng", "Bán Tem nhanh nâng Guild & Khảm Ngọc", "BÁN +50K VÀNG", false, 5},
};

// Replaces only the fill and the border, so anchors, font size and the other settings of the plain
// style survive. A fill given by the caller therefore shows only while `chosen` is false.
ButtonStyle GoldIf(bool chosen, ButtonStyle plain) {
    if (chosen) plain.Fill = ColGoldDark, plain.Border = ColGold;
    return plain;
}

/// The outline tints a row with its grade color, so a name in the same color needs more light.
Color Lightened(const Color& color) { return lerp(color, kWhite, 0.5f); }

// Grade 3 with refit level 5 gives 3 * 350 + 5 * 120 = 1650 stamps. The floor of 300 takes effect
// only for very low values, such as grade 0 with refit level 2, which would give 240. Without a
// weapon the form is still drawn, and 800 fills its price field.
int SuggestedStartPrice(const OwnedWeaponInstance* weapon) {
    return weapon ? std::max(300, weapon->Grade * 350 + weapon->RefitLevel * 120) : 800;
}

void PlayPurchase() { PlayCue(&MobileSoundSynthesizer::PlayUiBuy); }

// A negative type means that the weapon has no fusion attribute, and the empty result adds nothing
// to the line. Otherwise the text starts with its own separator, so the caller can append it
// directly.
std::string FusionText(const PcAuctionListing& lot) {
    if (lot.FusionAttrType < 0) return {};
    // The remainder keeps the table index below kFusionAttributes even for a larger type, whereas
    // FormatFusionValue receives the type unchanged.
    return format(" • {0} {1}", AllWeaponFusionAttrs[lot.FusionAttrType % kFusionAttributes].Name,
                  FormatFusionValue(lot.FusionAttrType, lot.FusionAttrValue));
}

void AddWeaponFrame(Object* row, const PcAuctionListing& lot) {
    // The clamp keeps the file name within the frames 1 to 5: grade 0 uses frame 1 and grade 7
    // uses frame 5. If the sprite is not found, a plain dark image takes its place, so the icon
    // and the badge always have a parent.
    const Ref<Sprite> art =
        ArchiveSprite({format("ui/skinf/skin_common_weapon_bg0{0}.tga", std::clamp(lot.Grade, 1, 5))});
    const Ref<Image> frame =
        art ? CreateSprite("WpnFrame", row, art) : CreateImage("WpnFrame", row, {0.14f, 0.16f, 0.22f});
    SetAnchors(frame, {0.008f, 0.08f, 0.092f, 0.92f});
    AddIcon("Ic", &frame->object(), ResolveWeaponIconSprite(lot.Resource), {0.06f, 0.06f, 0.94f, 0.94f});
    UpdateOrAttachWeaponLvBadge(&frame->object(), lot.RefitLevel, 20);
    // The tooltip wants an owned weapon, so one is put together from the fields of the lot. The
    // tap handler keeps its own copy, because the lot belongs to a listing collection that may
    // have changed by the time of the tap.
    const OwnedWeaponInstance weapon{.Sid = lot.Sid,
                                     .Resource = lot.Resource,
                                     .DisplayName = lot.DisplayName,
                                     .Subtype = lot.Subtype,
                                     .OccupationMask = lot.OccupationMask,
                                     .Grade = lot.Grade,
                                     .RefitLevel = lot.RefitLevel,
                                     .FusionAttrType = lot.FusionAttrType,
                                     .FusionAttrValue = lot.FusionAttrValue};
    MakeTappable(*frame, [weapon] { OpenWeaponDetailTooltipModal(&weapon, nullptr); });
}

// Fills the row up to 0.695 of its width and leaves the rest free. AddTradeButtons places its
// buttons there, starting at 0.705, so the two layouts must be changed together.
Object* AddListingRow(Object* list, const PcAuctionListing& lot) {
    const Color& gradeColor = ResolveGradeColor(lot.Grade);
    Object* row = &AddListCard(format("Lot_{0}", lot.LotId), list, 76,
                               {.Fill = kBoxFill,
                                .Outline = lot.LocalIsHighestBidder ? ColEmerald : gradeColor,
                                .Thickness = lot.LocalIsHighestBidder ? 1.8f : 1.3f})
                       ->object();
    AddWeaponFrame(row, lot);
    // Leading the bidding takes precedence over owning the lot, here as well as for the outline
    // above.
    const std::string_view tag = lot.LocalIsHighestBidder ? " <color=#44FF88>[Bạn dẫn giá!]</color>"
                                 : lot.IsOwnListing       ? " <color=#FFD744>[Của bạn]</color>"
                                                          : "";
    AddLabel("Nm", row, format("{0} (+{1}){2}", InlineLiteral(lot.DisplayName), lot.RefitLevel, tag),
             {.At = {0.105f, 0.52f, 0.455f, 0.92f},
              .Ink = Lightened(gradeColor),
              .Align = Align::MiddleLeft,
              .Fit = {9, 13}})
        ->setOverflowsDown(false);
    // Less than one minute left already counts as expired, so the row never shows a remaining time
    // of zero.
    AddLabel("Sub", row,
             format("{0} • Người bán: {1}\n{2}{3}", WeaponClassLabel(lot.Resource, "4 Phái"),
                    InlineLiteral(lot.SellerName),
                    lot.MinutesLeft < 1 ? "Đã hết hạn" : "Còn " + FormatAuctionTimeLeft(lot.MinutesLeft),
                    FusionText(lot)),
             {.At = {0.105f, 0.08f, 0.455f, 0.5f},
              .Size = 10,
              .Align = Align::MiddleLeft,
              .Fit = {8, 11},
              .Font = FontStyle::Normal})
        ->setOverflowsDown(false);
    AddLabel("BidP", row, format("Đấu: {0:N0} Tem", lot.CurrentBidTem),
             {.At = {0.465f, 0.52f, 0.695f, 0.92f}, .Size = 12, .Align = Align::MiddleLeft});
    AddLabel("BuyP", row, format("Niêm yết: {0:N0} Tem", lot.BuyoutTem),
             {.At = {0.465f, 0.08f, 0.695f, 0.5f}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleLeft});
    return row;
}

// Returns the image rather than its object because the caller makes the whole card tappable.
Ref<Image> AddCandidateRow(Object* list, const OwnedWeaponInstance& weapon, bool selected) {
    const Color& gradeColor = ResolveGradeColor(weapon.Grade);
    const Ref<Image> row = AddListCard("RegW_" + weapon.InstanceId, list, 56,
                                       {.Fill = selected ? ColCardActive : ColCardGlass,
                                        .Outline = selected ? ColGold : gradeColor,
                                        .Thickness = selected ? 2.2f : 1.1f});
    AddIcon("Ic", &row->object(), ResolveWeaponIconSprite(weapon.Resource), {0.02f, 0.1f, 0.16f, 0.9f});
    AddLabel("Tx", &row->object(),
             format("{0} (+{1})  •  Phẩm {2}★", InlineLiteral(weapon.DisplayName), weapon.RefitLevel,
                    weapon.Grade),
             {.At = {0.18f, 0.08f, 0.98f, 0.92f},
              .Size = 12,
              .Ink = Lightened(gradeColor),
              .Align = Align::MiddleLeft});
    return row;
}

struct PriceRow {
    std::string_view LabelName, Label, InputName, Placeholder;
    float Bottom, Top;
};

/// `draft` follows every edit, and must outlive the input.
Ref<InputField> AddPriceInput(Object* form, const PriceRow& row, std::optional<std::string>& draft,
                              int suggested) {
    AddLabel(row.LabelName, form, row.Label,
             {.At = {0.04f, row.Bottom, 0.45f, row.Top}, .Size = 12, .Align = Align::MiddleLeft});
    // An empty optional means that the player has not touched the field, so the suggestion fills
    // it. A field that was cleared by hand holds an empty string instead, and stays empty after a
    // rebuild.
    const Ref<InputField> input =
        CreateLuxuryInput(row.InputName, form, row.Placeholder, draft.value_or(std::to_string(suggested)));
    input->setIntegersOnly(true);
    SetAnchors(input, {0.46f, row.Bottom, 0.96f, row.Top});
    input->changed.add([&draft](const std::string& typed) { draft = typed; });
    return input;
}

/// Takes the lobby's touches while a trade waits for the service. Otherwise the player could salvage the
/// weapon on offer, or spend the money that the service is about to charge. Without a connection that may
/// take long; whoever leaves for the login finds the trade settled at the next sign-in.
class TradeCover {
public:
    // The touch area is a child of the lobby panel, and the explaining routine gets its own
    // reference to it. The routine is not stopped by the destructor; it ends by itself when it
    // sees that the area is gone.
    explicit TradeCover(MobileUIManager& ui)
        : _area(&AddTouchArea("TradeCover", ui.Screens().Panel(ScreenState::Lobby), {})->object()) {
        ui.run(ExplainLongWait(_area));
    }
    TradeCover(const TradeCover&) = delete;
    TradeCover& operator=(const TradeCover&) = delete;
    ~TradeCover() { Remove(_area); }
    // The leave button destroys the area while the cover itself still exists, and the reference
    // then tests false. This is only meaningful before the destructor runs, as that removes the
    // area too.
    bool WasLeft() const { return !_area; }

private:
    static void Remove(const Ref<Object>& area) {
        // The leave button may already have removed the area, in which case the destructor has
        // nothing left to do.
        if (!area) return;
        // Switched off first, so that the area stops taking touches without depending on when the
        // destruction takes effect.
        area->setActive(false);
        destroy(area);
    }
    // Takes the reference by value because the routine can outlive the TradeCover that started it.
    // A quick answer shows nothing; after 0.4 seconds a waiting card appears, and after 5 seconds
    // a card with a way out replaces it.
    static Routine ExplainLongWait(Ref<Object> area) {
        constexpr double kSilentSeconds = 0.4, kPatientSeconds = 5;
        // Both waits count from this moment, so the offer to leave comes 5 seconds after the start
        // of the trade and not 5.4.
        const double start = realSeconds();
        while (area && realSeconds() - start < kSilentSeconds) co_await nextFrame();
        // The loop also ends when the area disappears, so this must be checked before anything is
        // attached to it. The same holds after the second wait.
        if (!area) co_return;
        const Ref<Image> card = AddCard(
            "TradeWait", area,
            {.At = {0.36f, 0.45f, 0.64f, 0.55f}, .Fill = kBoxFill, .Outline = ColGold, .Thickness = 1.6f});
        AddLabel("Tx", &card->object(), "Đang chờ Nhà Đấu Giá xác nhận...", {.Size = 15, .Ink = InkGold});
        while (area && realSeconds() - start < kPatientSeconds) co_await nextFrame();
        if (!area) co_return;
        destroy(&card->object());
        OfferToLeave(area);
    }
    static void OfferToLeave(Object* area) {
        Object* card = &AddCard("TradeStuck", area,
                                {.At = {0.28f, 0.34f, 0.72f, 0.66f},
                                 .Fill = kBoxFill,
                                 .Outline = ColGold,
                                 .Thickness = 1.6f})
                            ->object();
        AddLabel("Tx", card,
                 "Nhà Đấu Giá chưa trả lời.\nGiao dịch sẽ hoàn tất khi có mạng trở lại.\n"
                 "Nếu rời đi, bạn sẽ thấy kết quả ở lần đăng nhập sau.",
                 {.At = {0.04f, 0.38f, 0.96f, 0.94f}, .Size = 15, .Ink = InkGold});
        // The handler holds a Ref instead of the raw pointer, so it can still tell whether the
        // area exists when it is tapped.
        AddButton("BtnLeaveTrade", card, "VỀ ĐĂNG NHẬP",
                  {.At = {0.3f, 0.08f, 0.7f, 0.32f}, .Fill = ColCardActive, .Border = ColGold, .Size = 14},
                  [area = Ref<Object>(area)] {
                      // Removing the area is also the signal to RunTrade: WasLeft turns true, and
                      // a failure that comes from the abandoned call is then not reported.
                      Remove(area);
                      LumivexCloudOnlineService::EnsureExists().Session().ForceReturnToLogin(
                          "Giao dịch đang chờ xác nhận. Hãy đăng nhập lại để xem kết quả.");
                  });
    }

    Ref<Object> _area;
};

} // namespace

int MinimumNextAuctionBid(const PcAuctionListing& lot) {
    // Before the first bid, CurrentBidTem holds the start price, and the first bidder may offer
    // exactly that. A lot that starts at 800 stamps thus asks for 800.
    if (lot.BidCount == 0) return lot.CurrentBidTem;
    // The raise is compared in 64 bits and capped, because a bid close to the largest int would
    // otherwise overflow when converted back.
    return static_cast<int>(
        std::min<std::int64_t>(LowestHigherBid(lot.CurrentBidTem), std::numeric_limits<int>::max()));
}

// Tab and page are set before the screen switch, so that a panel built by the switch already reads
// the new values. Unlike ChoosePage, this leaves the scroll position of the main list alone.
void AuctionTab::Show(AuctionPage page) {
    _ui.Lobby().Tab = LobbyTab::Auction;
    _pcAuctionSubTab = page;
    ShowScreen(ScreenState::Lobby);
}

bool AuctionTab::IsShown() const {
    return _ui.Screen() == ScreenState::Lobby && _ui.Lobby().Tab == LobbyTab::Auction;
}

// Also called with the current page when the filter or the search changes. The list then has other
// rows, so the old scroll position would mean nothing; the list of weapon kinds keeps its
// position.
void AuctionTab::ChoosePage(AuctionPage page) {
    _pcAuctionSubTab = page;
    _mainListScroll.Reset();
    RebuildLobbyRightContent();
}

void AuctionTab::ChooseWeaponToSell(const std::string& instanceId) {
    // Choosing the same weapon again must not discard prices that the player has already typed.
    if (instanceId == _pcAuctionRegSelectedInstId) return;
    _pcAuctionRegSelectedInstId = instanceId;
    // Without a draft the next build of the form fills in the suggestion for the new weapon. Old
    // drafts would offer it at the price of the previous one.
    _startPriceDraft.reset();
    _buyoutPriceDraft.reset();
}

void AuctionTab::BuildPcAuctionHousePanel(Object& parent) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    // The panel is built right away with the listings at hand, and the fetch rebuilds it later.
    // The initial time stamp of -99 makes the very first build fetch.
    if (realSeconds() - _lastAuctionOnlineFetchRealtime > kFetchIntervalSeconds)
        _ui.run(RefreshOnlineAuctionAndRebuildAsync());
    // Buttons take their enabled state when they are built. RunTrade reads this flag after a
    // failure to learn whether the panel on screen was built with disabled ones.
    _builtWhileBusy = _auctionActionBusy;
    BuildTopBar(&parent, *systems);
    switch (_pcAuctionSubTab) {
    // Both pages share one layout, and only Matches tells them apart.
    case AuctionPage::Shelf:
    case AuctionPage::Mine:
        BuildKindFilter(&parent);
        BuildSearchBar(&parent);
        return BuildListings(&parent, *systems);
    case AuctionPage::Post:
        return BuildPostPage(&parent, *systems);
    case AuctionPage::Exchange:
        return BuildExchangeDesk(&parent, *systems);
    }
}

Routine AuctionTab::RefreshOnlineAuctionAndRebuildAsync() {
    // Without a signed-in session the time stamp stays as it is, so the first build after a
    // sign-in can fetch at once.
    LumivexCloudOnlineService* cloud = SignedInCloud();
    if (!cloud) co_return;
    // Stamped before the request, or the rebuild below would start the next fetch.
    _lastAuctionOnlineFetchRealtime = realSeconds();
    // A failed fetch leaves the panel as it is. The time stamp remains set, so further rebuilds do
    // not repeat the request before the interval has passed.
    if (!co_await cloud->Auction().FetchOnlineAuctionListingsAsync()) co_return;
    co_await RebuildTabWhenIdle(_ui, LobbyTab::Auction);
}

// The call is taken by value because it must stay alive in the coroutine while the button that
// created it may be destroyed by a rebuild.
Routine AuctionTab::RunTrade(Trade trade, TradeCall call) {
    // No co_await lies between this test and the raising of the flag, so a second tap cannot slip
    // in between.
    if (_auctionActionBusy) co_return;
    Outcome result;
    bool wasLeft = false;
    {
        // The scope ends before the result is handled. The rebuilds below read the busy flag to
        // enable the trade buttons, and would leave them disabled if it were still set.
        const BusyScope busy(_auctionActionBusy);
        const TradeCover cover(_ui);
        result = co_await call(LumivexCloudOnlineService::EnsureExists().Auction());
        // Must be read inside the scope, while the cover still exists.
        wasLeft = cover.WasLeft();
    }
    if (result) {
        if (trade == Trade::Cancel)
            PlayUiClick();
        else
            PlayPurchase();
        // A new listing leads to the shelf, scrolled to the top, instead of back to the form. The
        // page is set even if the player is no longer in the lobby, and shows at the next build.
        if (trade == Trade::Post) {
            _pcAuctionSubTab = AuctionPage::Shelf;
            _mainListScroll.Reset();
        }
        // Asks for the lobby and not for this tab, since the header with the balances is visible
        // on its other tabs as well.
        if (_ui.Screen() == ScreenState::Lobby) {
            RefreshLobbyHeader();
            RebuildLobbyRightContent();
        }
    } else if (IsShown()) {
        // A panel built before the trade still has enabled buttons and needs no rebuild. One built
        // during it, for instance by a fetch that ended meanwhile, has disabled buttons that
        // nothing else would enable.
        if (_builtWhileBusy) RebuildLobbyRightContent();
        // Somebody else may have bought the lot.
        if (trade != Trade::Post) _ui.run(RefreshOnlineAuctionAndRebuildAsync());
    }
    // A call that was given up says nothing about the trade.
    if (result || !wasLeft) ShowToast(InlineLiteral(result.Message));
}

void AuctionTab::BuildTopBar(Object* panel, const LumivexGameSystems& systems) {
    Object* bar = &AddCard("AuctionTopBar", panel,
                           {.At = {0.01f, 0.875f, 0.99f, 0.988f}, .Outline = ColGold, .Thickness = 1.2f})
                       ->object();
    AddIcon("AhIcon", bar,
            ArchiveSprite({"ui/skinf/skin_menu_auction_01.tga", "ui/skinf/skin_menu_auction.tga"}),
            {0.008f, 0.1f, 0.055f, 0.9f});
    for (int i = 0; i < static_cast<int>(kPageLabels.size()); ++i) {
        const auto page = static_cast<AuctionPage>(i);
        // Four tabs of width 0.16 with a gap of 0.008: the last one runs from 0.566 to 0.726, just
        // short of the balance box at 0.742. A fifth tab would not fit without new widths.
        const float x = 0.062f + 0.168f * static_cast<float>(i);
        AddButton(format("AhTab_{0}", i), bar, kPageLabels[i],
                  GoldIf(page == _pcAuctionSubTab, {.At = {x, 0.14f, x + 0.16f, 0.86f}, .Fit = {9, 12}}),
                  [this, page] {
                      PlayUiTab();
                      ChoosePage(page);
                  });
    }
    Object* balance =
        &AddCard("AhBalBox", bar, {.At = {0.742f, 0.14f, 0.99f, 0.86f}, .Fill = kBoxFill})->object();
    AddIcon("TIc", balance,
            ArchiveSprite({"ui/skinf/skin_common_duihuanquan.tga", "ui/skinf/duihuanquan.tga"}),
            {0.03f, 0.14f, 0.17f, 0.86f});
    // No-break spaces hold both amounts together on one line, so that the text shrinks to fit
    // instead of wrapping.
    AddLabel("Tx", balance,
             format("{0}\u00A0Tem\u00A0\u00A0|\u00A0\u00A0{1}\u00A0G", ShortAmount(systems.LocalTem),
                    ShortAmount(systems.LocalGold)),
             {.At = {0.19f, 0.06f, 0.98f, 0.94f}, .Size = 11, .Ink = InkGold, .Fit = {8, 12}});
}

void AuctionTab::BuildKindFilter(Object* panel) {
    constexpr float kButtonHeight = 38;
    const Ref<Object> list = CreateScrollVertical(panel, {0.01f, 0.018f, 0.195f, 0.862f}, 4);
    _kindListScroll.Attach(*list);
    int position = 0;
    for (const KindFilter& filter : kKindFilters) {
        // Named by position because the subtypes are not consecutive: they jump from 6 to 11.
        const LabeledButton button =
            AddButton(format("AhCat_{0}", position++), list, filter.Label,
                      GoldIf(filter.Subtype == _pcAuctionSubtypeFilter, {.Size = 11}),
                      [this, subtype = filter.Subtype] {
                          _pcAuctionSubtypeFilter = subtype;
                          // Passing the current page keeps it and still gives the reset scroll
                          // position and the rebuild.
                          ChoosePage(_pcAuctionSubTab);
                      });
        button.Button->object().add<RowHeight>(kButtonHeight, kButtonHeight);
    }
}

void AuctionTab::BuildSearchBar(Object* panel) {
    constexpr float kBottom = 0.12f, kTop = 0.88f;
    Object* bar = &AddCard("AhSearchBar", panel, {.At = {0.205f, 0.788f, 0.99f, 0.862f}})->object();
    const Ref<InputField> input =
        CreateLuxuryInput("AhSearchInp", bar, "Tìm tên vũ khí người chơi đăng bán...", _searchDraft);
    SetAnchors(input, {0.01f, kBottom, 0.48f, kTop});
    // Typing changes only the draft. Matches reads _pcAuctionSearchText, which the find button
    // sets, so a rebuild in the middle of typing keeps the text without filtering by it yet.
    input->changed.add([this](const std::string& typed) { _searchDraft = typed; });
    const LabeledButton find =
        AddButton("AhFindBtn", bar, "Tìm",
                  {.At = {0.495f, kBottom, 0.625f, kTop}, .Fill = ColCardActive, .Border = ColCyan}, [this] {
                      _pcAuctionSearchText = _searchDraft;
                      ChoosePage(_pcAuctionSubTab);
                  });
    // The return key presses the same button, so both ways of searching share one handler.
    PressOnReturn(input, find.Button);
    AddButton("AhResetBtn", bar, "Làm Mới", {.At = {0.635f, kBottom, 0.79f, kTop}}, [this] {
        _pcAuctionSearchText.clear();
        _searchDraft.clear();
        _pcAuctionSubtypeFilter = kAllWeaponKinds;
        // Signed out, the fetch routine would end before its rebuild, so the cleared filters need
        // a direct one to show.
        if (SignedInCloud())
            _ui.run(RefreshOnlineAuctionAndRebuildAsync());
        else
            RebuildLobbyRightContent();
    });
    AddButton("AhFastExBtn", bar, "Đăng Bán ->", GoldIf(true, {.At = {0.8f, kBottom, 0.99f, kTop}}),
              [this] { ChoosePage(AuctionPage::Post); });
}

// The conditions are combined: a lot must pass the page, the kind and the name. On the Mine page a
// lot of another seller counts only while the player leads, so it disappears from there once
// somebody bids higher.
bool AuctionTab::Matches(const PcAuctionListing& lot) const {
    if (_pcAuctionSubTab == AuctionPage::Mine && !lot.LocalIsHighestBidder && !lot.IsOwnListing) return false;
    if (_pcAuctionSubtypeFilter != kAllWeaponKinds && lot.Subtype != _pcAuctionSubtypeFilter) return false;
    // Blank text matches everything. Otherwise the trimmed text may occur anywhere in the name,
    // regardless of case.
    return blank(_pcAuctionSearchText) || containsCaseless(lot.DisplayName, trim(_pcAuctionSearchText));
}

void AuctionTab::BuildListings(Object* panel, const LumivexGameSystems& systems) {
    const Ref<Object> list = CreateScrollVertical(panel, {0.205f, 0.018f, 0.99f, 0.778f}, 6);
    _mainListScroll.Attach(*list);
    for (const PcAuctionListing& lot : systems.AuctionListings) {
        if (Matches(lot)) AddTradeButtons(AddListingRow(list, lot), lot);
    }
    // The list was created empty above, so a child means that at least one lot matched.
    if (list->childCount() > 0) return;
    // An active filter is named as the reason first, because the page may well hold lots that it
    // hides. The other two texts are true only without one.
    const bool filtered = _pcAuctionSubtypeFilter != kAllWeaponKinds || !blank(_pcAuctionSearchText);
    const char* const reason =
        filtered ? "Không có vũ khí nào khớp với tên hoặc loại đã chọn."
        : _pcAuctionSubTab == AuctionPage::Mine
            ? "Bạn chưa tham gia đấu giá hoặc đăng bán vũ khí nào."
            : "Hiện chưa có người chơi nào treo bán vũ khí trên Kệ Hàng.\nNhà Đấu Giá chỉ giao dịch vũ khí "
              "giữa người chơi với nhau — hãy bấm [Đăng Ký Đấu Giá] để mở phiên bán đầu tiên!";
    AddLabel("Tx", &AddListCard("EmptyAhBox", list, 126, {.Fill = kBoxFill})->object(), reason,
             {.At = {0.04f, 0.08f, 0.96f, 0.92f}, .Ink = InkGold});
}

void AuctionTab::AddTradeButtons(Object* row, const PcAuctionListing& lot) {
    constexpr float kBottom = 0.18f, kTop = 0.82f;
    constexpr BestFit kFit{9, 12};
    // The handlers copy the id and the bid instead of referring to the lot, which may be replaced
    // by a fetch before the tap.
    const int id = lot.LotId;
    // Only wraps the trade in a click handler; nothing runs until the button is tapped.
    const auto runs = [this](Trade trade, const TradeCall& call) {
        return [this, trade, call] { _ui.run(RunTrade(trade, call)); };
    };
    // A seller can neither bid on nor buy the own lot, so the row gets a cancel button only. It
    // works while nobody has bid; with 3 bids it shows that count and is disabled.
    if (lot.IsOwnListing) {
        AddButton(format("Can_{0}", id), row,
                  lot.BidCount < 1 ? "Hủy Bán" : format("Đã có {0} lượt", lot.BidCount),
                  {.At = {0.72f, kBottom, 0.985f, kTop}, .Fill = ColCrimson, .Subject = "own"},
                  runs(Trade::Cancel,
                       [id](OnlineAuction& market) { return market.CancelOnlineAuctionListingAsync(id); }))
            .Button->setInteractable(lot.BidCount == 0 && !_auctionActionBusy);
        return;
    }
    // Fixed when the row is built, so the amount sent is the one printed on the button, even if
    // the stored listing has changed since.
    const int bid = MinimumNextAuctionBid(lot);
    AddButton(format("Bid_{0}", id), row, format("Ra giá ({0:N0})", bid),
              {.At = {0.705f, kBottom, 0.845f, kTop},
               .Fill = ColCardActive,
               .Border = ColCyan,
               .Fit = kFit,
               .Subject = std::to_string(bid)},
              runs(Trade::Bid,
                   [id, bid](OnlineAuction& market) {
                       return market.BidOnlineAuctionListingAsync(id, bid,
                                                                  ActiveCharacterName(kDefaultPlayerName));
                   }))
        .Button->setInteractable(!_auctionActionBusy);
    AddButton(
        format("Buy_{0}", id), row, "Mua Đứt",
        GoldIf(true,
               {.At = {0.855f, kBottom, 0.99f, kTop}, .Fit = kFit, .Subject = std::to_string(lot.BuyoutTem)}),
        runs(Trade::Buyout,
             [id](OnlineAuction& market) { return market.BuyoutOnlineAuctionListingAsync(id); }))
        .Button->setInteractable(!_auctionActionBusy);
}

void AuctionTab::BuildPostPage(Object* panel, LumivexGameSystems& systems) {
    // Works on a copy of the list, so dropping the equipped weapons leaves the inventory itself
    // untouched.
    WeaponList candidates = systems.WeaponInventory;
    std::erase_if(candidates, [&systems](const WeaponRef& weapon) {
        return systems.Weapons().IsWeaponEquippedAnywhere(weapon->InstanceId);
    });
    auto selected =
        std::ranges::find(candidates, _pcAuctionRegSelectedInstId, &OwnedWeaponInstance::InstanceId);
    // The remembered weapon may have been sold or equipped since the last build, or none was
    // chosen yet. The first candidate then takes its place, and its price drafts start afresh.
    if (selected == candidates.end()) {
        selected = candidates.begin();
        ChooseWeaponToSell(candidates.empty() ? "" : (*selected)->InstanceId);
    }
    AddLabel("RegLeftTit", panel, format("CHỌN VŨ KHÍ TRONG KHO ({0} món chưa trang bị)", candidates.size()),
             {.At = {0.01f, 0.805f, 0.5f, 0.865f}, .Size = 12, .Ink = InkGold});
    const Ref<Object> list = CreateScrollVertical(panel, {0.01f, 0.02f, 0.5f, 0.798f}, 5);
    _mainListScroll.Attach(*list);
    // `selected` may be the end iterator only when there are no candidates, and then this loop
    // does not run. That is what makes dereferencing it here valid.
    for (const WeaponRef& weapon : candidates) {
        MakeTappable(*AddCandidateRow(list, *weapon, weapon == *selected), [this, id = weapon->InstanceId] {
            ChooseWeaponToSell(id);
            RebuildLobbyRightContent();
        });
    }
    BuildPostForm(panel, candidates.empty() ? nullptr : selected->get());
}

void AuctionTab::BuildPostForm(Object* panel, const OwnedWeaponInstance* weapon) {
    Object* form =
        &AddCard(
             "RegFormBox", panel,
             {.At = {0.515f, 0.02f, 0.99f, 0.862f}, .Fill = kBoxFill, .Outline = ColGold, .Thickness = 1.4f})
             ->object();
    AddLabel(
        "FTit", form,
        weapon ? format("ĐĂNG BÁN: {0} (+{1})", InlineLiteral(upper(weapon->DisplayName)), weapon->RefitLevel)
               : "CHƯA CÓ VŨ KHÍ DƯ ĐỂ ĐĂNG BÁN",
        {.At = {0.03f, 0.86f, 0.97f, 0.97f}, .Size = 14, .Ink = InkGold});
    const int suggested = SuggestedStartPrice(weapon);
    const Ref<InputField> start =
        AddPriceInput(form, {"LblS", "Giá khởi điểm (Tem):", "InpStart", "Giá khởi điểm...", 0.72f, 0.83f},
                      _startPriceDraft, suggested);
    // Suggests one and a half times the start price: 1650 stamps give 2475. It follows the
    // suggested start price, not one that the player has typed.
    const Ref<InputField> buyout =
        AddPriceInput(form, {"LblB", "Giá niêm yết (Tem):", "InpBuy", "Giá niêm yết...", 0.57f, 0.68f},
                      _buyoutPriceDraft, roundEven(suggested * 1.5));
    BuildDurationButtons(form);
    AddLabel("FeeInf", form,
             format("Phí thủ tục: {0:N0} Vàng  |  Thuế khi bán xong: 5% Tem\n"
                    "Giao dịch trực tiếp giữa người chơi trên toàn máy chủ!",
                    AuctionListingFee(_pcAuctionRegDurationHours)),
             {.At = {0.04f, 0.22f, 0.96f, 0.38f}, .Size = 12});

    // Keeps references to both inputs, so the prices are read at the tap and not when the form is
    // built.
    const auto post = [this, start, buyout] {
        // Looked up again by its id, because the weapon may have left the inventory since the form
        // was built. In that case nothing is sent.
        const WeaponRef chosen =
            LumivexGameSystems::Instance()->Weapons().FindWeaponInstance(_pcAuctionRegSelectedInstId);
        if (!chosen) return;
        // An empty field, or one that does not parse as an integer, is passed on as 0.
        const int startTem = parseInt(start->text()).value_or(0),
                  buyoutTem = parseInt(buyout->text()).value_or(0);
        // Weapon, prices and hours are copied into the call, so changes to the form while the
        // trade is pending cannot alter what was offered.
        _ui.run(RunTrade(Trade::Post, [=, hours = _pcAuctionRegDurationHours](OnlineAuction& market) {
            return market.CreateOnlineAuctionListingAsync(chosen, startTem, buyoutTem, hours);
        }));
    };
    AddButton(
        "BtnPostLot", form, "BẮT ĐẦU ĐẤU GIÁ",
        GoldIf(true,
               {.At = {0.14f, 0.05f, 0.86f, 0.18f}, .Size = 14, .Subject = _pcAuctionRegSelectedInstId}),
        post)
        .Button->setInteractable(weapon && !_auctionActionBusy);
}

void AuctionTab::BuildDurationButtons(Object* form) {
    constexpr float kBottom = 0.42f, kTop = 0.53f;
    AddLabel("LblD", form,
             "Thời hạn đăng:", {.At = {0.04f, kBottom, 0.36f, kTop}, .Size = 12, .Align = Align::MiddleLeft});
    // The three buttons are 0.185 wide with a step of 0.195, and so run from 0.38 to 0.565, from
    // 0.575 to 0.76 and from 0.77 to 0.955.
    float x = 0.38f;
    for (const int hours : kDurationHours) {
        const bool chosen = hours == _pcAuctionRegDurationHours;
        AddButton(format("Dur_{0}", hours), form, format("{0} Giờ", hours),
                  {.At = {x, kBottom, x + 0.185f, kTop},
                   .Fill = chosen ? ColCardActive : ColCardGlass,
                   .Border = chosen ? ColGold : kWhite},
                  [this, hours] {
                      _pcAuctionRegDurationHours = hours;
                      // The listing fee shown below depends on the duration, so the whole form is
                      // rebuilt. Typed prices return from their drafts.
                      RebuildLobbyRightContent();
                  });
        x += 0.195f;
    }
}

void AuctionTab::BuildExchangeDesk(Object* panel, LumivexGameSystems& systems) {
    Object* desk =
        &AddCard(
             "AhExchangeBox", panel,
             {.At = {0.08f, 0.08f, 0.92f, 0.82f}, .Fill = kBoxFill, .Outline = ColGold, .Thickness = 1.6f})
             ->object();
    AddLabel("RateHdr", desk,
             format("SÀN QUY ĐỔI TIỀN TỆ NHÀ ĐẤU GIÁ (TỶ GIÁ CHUẨN PC: 100 TEM = 10,000 VÀNG)\n"
                    "Hiện có: {0:N0} Tem   |   {1:N0} Vàng (G)",
                    systems.LocalTem, systems.LocalGold),
             {.At = {0.04f, 0.72f, 0.96f, 0.95f}, .Size = 15, .Ink = InkGold});
    for (int i = 0; i < static_cast<int>(std::size(kExchangeOffers)); ++i) {
        const ExchangeOffer& offer = kExchangeOffers[i];
        // Rows are 0.135 high with a gap of 0.02. The first spans 0.535 to 0.67 and the fourth
        // 0.07 to 0.205, which leaves no room for a fifth.
        const float top = 0.67f - 0.155f * static_cast<float>(i);
        Object* row = &AddCard(format("ExRow_{0}", i), desk,
                               {.At = {0.04f, top - 0.135f, 0.96f, top},
                                .Fill = ColCardGlass.withAlpha(0.96f),
                                .Outline = offer.BuysTem ? Color(0.42f, 0.88f, 0.44f, 0.8f) : ColGold,
                                .Thickness = 1.2f})
                           ->object();
        AddLabel("T1", row, offer.Title,
                 {.At = {0.03f, 0.48f, 0.68f, 0.94f}, .Size = 14, .Align = Align::MiddleLeft});
        AddLabel("T2", row, offer.Subtitle,
                 {.At = {0.03f, 0.06f, 0.68f, 0.48f},
                  .Size = 11,
                  .Align = Align::MiddleLeft,
                  .Font = FontStyle::Normal});
        // The handler outlives this loop, yet `offer` may be captured by reference, because it
        // refers to an entry of the constant table and not to a copy made in the loop.
        const auto exchange = [&systems, &offer] {
            // The result is there immediately, with nothing to wait for, so neither the busy flag
            // nor the cover is needed. The last offer passes false and 5, which sells 500 stamps.
            const Outcome exchanged = systems.Auction().TryExchangeTemAndGold(offer.BuysTem, offer.Units);
            if (exchanged) {
                PlayPurchase();
                RefreshLobbyHeader();
                // Both balances are printed on this page, in the top bar and in the desk's
                // heading, and only a rebuild updates them. A refused exchange changes nothing and
                // just shows its message.
                RebuildLobbyRightContent();
            }
            ShowToast(exchanged.Message);
        };
        // The emerald fill remains only on the offers that buy stamps; for the others GoldIf
        // replaces it.
        AddButton(format("ExBtn_{0}", i), row, offer.Button,
                  GoldIf(!offer.BuysTem, {.At = {0.7f, 0.14f, 0.97f, 0.86f},
                                          .Fill = ColEmerald,
                                          .Size = 13,
                                          .Subject = std::string(offer.Button)}),
                  exchange);
    }
}

} // namespace lumivex
