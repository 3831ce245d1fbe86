/*
 * Carries out what the chest machine's buttons ask for: opening one or ten chests, buying keys,
 * claiming milestone gifts and going to the shop for chests. Open tests chests, then keys, then
 * runs the batch; the drops popup may lead on to OpenAgain, and refusals end in a toast, a prompt
 * or both. Names and prices shown come from the catalog snapshot taken at construction, while
 * purchases and openings look the chest's current index up by code. Most popup callbacks hold
 * shared_from_this(), so the object has to be owned by a shared_ptr.
 */
#include "ui/lobby/shop/chest_actions.h"

#include "engine/text.h"
#include "progression/chests/chest_machine.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/shop/chest_art.h"
#include "ui/lobby/shop/chest_machine_panel.h"
#include "ui/lobby/shop/chest_popups.h"
#include "ui/lobby/shop/shop_tab.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/shop.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/modal_shell.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <cstdint>
#include <functional>

namespace lumivex {

using namespace eng;

namespace {

/// An image with a text beside it; the buttons go below.
Object* BuildPrompt(Object& body, Sprite* art, std::string_view text) {
    Object* panel = &AddCard("PromptInset", &body,
                             {.Fill = {0.11f, 0.125f, 0.15f, 0.98f},
                              .Outline = {0.62f, 0.48f, 0.26f, 0.8f},
                              .Thickness = 1.4f})
                         ->object();
    AddIcon("PromptArt", panel, art, {0.04f, 0.38f, 0.27f, 0.92f});
    AddLabel("PromptText", panel, text,
             {.At = {0.3f, 0.34f, 0.96f, 0.94f},
              .Size = 15,
              .Ink = kWhite,
              .Align = Align::MiddleLeft,
              .Fit = {11, 15}});
    return panel;
}

// Height span of the prompts' buttons within the panel. Its top at 0.28 stays under the text,
// which starts at 0.34, and the art, which starts at 0.38.
constexpr Anchors::Span kPromptButtonRow{0.08f, 0.28f};

} // namespace

// The view must already select a chest of the current catalog, which SelectListedChest sees to
// before each build. The index belongs to the snapshot in _catalog; pair it with no other catalog.
ChestActions::ChestActions(MobileUIManager& ui, LumivexGameSystems& player, ChestMachineView& view,
                           bool isModalContext)
    : _ui(ui), _player(player), _view(view), _catalog(OfficialChestCatalog()),
      _chestIndex(FindPcChestCatalogIndexByCode(view.SelectedChest)), _isModalContext(isModalContext) {
    // Without a battle controller the occupation stays at the header's default, Guardian.
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        _occupation = battle->Setup().SelectedOccupation;
}

// For a withdrawn chest Index() is -1 and CountAt gives 0, so Open(1) finds 0 < 1 and goes to
// AskForChests instead of the batch.
int ChestActions::OwnedChests() const { return CountAt(_player.OwnedChestCounts, Index()); }
int ChestActions::OwnedKeys() const { return _player.Chests().UsableKeys(Index()); }

// The -1 keeps the current selection: ChestMachinePanel::OpenPcChestMachineModal selects a chest
// just for an index of 0 or more.
void ChestActions::RefreshMachine() const {
    if (_isModalContext)
        OpenPcChestMachineModal(-1);
    else
        RebuildLobbyRightContent();
}

void ChestActions::Open(int count) const {
    const std::string& name = Chest().DisplayName;
    if (OwnedChests() < count) {
        PlayUiClick();
        AskForChests(count, count == 1 ? "Cần mua " + name + " tại Cửa Hàng trước khi mở!"
                                       : "Cần đủ 10 " + name + " tại Cửa Hàng trước khi mở 10 lần!");
        return;
    }
    // Keys come second, so a player short of both is first sent for chests.
    if (OwnedKeys() < count) {
        PlayUiClick();
        ShowToast(count == 1 ? "Cần mua Chìa " + name + " trước khi mở rương!"
                             : "Cần đủ 10 Chìa " + name + " để mở 10 lần — hãy mua thêm chìa khóa!");
        OpenBuyKeyPromptModal();
        return;
    }
    // The batch can still refuse after both checks; then its own message is shown and the view
    // stays as it was.
    const ChestOutcome outcome = _player.Chests().OpenPcChestBatchRich(Index(), count, _occupation);
    if (!outcome) {
        ShowToast(outcome.Message);
        return;
    }
    // Set before the popup, whose OnDone rebuilds the machine: that build then shows the open
    // chest and the stronger halo. Select clears the flag.
    _view.OpeningGlow = true;
    ShowDrops(count, outcome, true);
}

// Chests are counted here, but keys are left to the batch: when it refuses, its message is
// followed by the key prompt. The drops shown from here offer no further repeat.
void ChestActions::OpenAgain(int count) const {
    const std::string& name = Chest().DisplayName;
    if (OwnedChests() < count) {
        AskForChests(count, count == 1 ? "Đã hết " + name + " — hãy mua thêm rương tại Cửa Hàng!"
                                       : "Cần mua thêm " + name + " tại Cửa Hàng để mở tiếp 10 lần!");
        return;
    }
    const ChestOutcome outcome = _player.Chests().OpenPcChestBatchRich(Index(), count, _occupation);
    if (!outcome) {
        ShowToast(outcome.Message);
        OpenBuyKeyPromptModal();
        return;
    }
    ShowDrops(count, outcome, false);
}

void ChestActions::AskForChests(int requiredCount, std::string_view request) const {
    const int index = Index();
    // The index comes from the current catalog and has to be used with that one, not with
    // _catalog. The test for -1 must come first because ChestAt takes the index.
    if (index >= 0 && ChestAt(*OfficialChestCatalog(), index).Active) {
        ShowToast(request);
        OpenBuyChestInShopPromptModal(requiredCount);
        return;
    }
    // The rebuild moves the selection on if the chest is neither sold nor owned. With 3 left and
    // 10 wanted it stays selected, and the toast says x3.
    RefreshMachine();
    ShowToast(format("Cửa Hàng không còn bán {0} (hiện có x{1})!", Chest().DisplayName, OwnedChests()));
}

void ChestActions::ShowDrops(int count, const ChestOutcome& outcome, bool offerOpenAgain) const {
    PlayCue(&MobileSoundSynthesizer::PlayUiChestOpen);
    RefreshLobbyHeader();
    // The Chest pointer reaches into the snapshot; the callback's shared pointer to this object
    // keeps that snapshot alive for as long as the callback is held.
    ChestResult result{.Title = Chest().DisplayName + (count == 1 ? "" : " (x10)"),
                       .Chest = &Chest(),
                       .Summary = outcome.Message,
                       .OnDone = [self = shared_from_this()] { self->RefreshMachine(); }};
    if (offerOpenAgain) result.OnOpenAgain = [self = shared_from_this(), count] { self->OpenAgain(count); };
    OpenChestRichResultPopup(_ui.Modals(), result, outcome.Drops);
}

// Milestones count from 0, so milestone 0 is titled #1. Nothing is tested here: the gift bar
// passes on locked and claimed ones too, and TryClaimPcChestMilestone decides.
void ChestActions::ClaimMilestone(int milestone) const {
    const WeaponOutcome outcome = _player.Chests().TryClaimPcChestMilestone(milestone, _occupation);
    if (!outcome) {
        ShowToast(outcome.Message);
        return;
    }
    PlayCue(&MobileSoundSynthesizer::PlayUiChestOpen);
    RefreshLobbyHeader();
    OpenChestResultPopup(_ui.Modals(),
                         {.Title = format("Quà Tích Điểm Rương #{0}", milestone + 1),
                          .Chest = &Chest(),
                          .Summary = outcome.Message,
                          .OnDone = [self = shared_from_this()] { self->RefreshMachine(); }},
                         {outcome.Weapon});
}

// The currency is chosen per count, so 1 key and 10 keys may be priced differently. Widening count
// first makes the product 64-bit: 10 x 300,000,000 would not fit a 32-bit int. BuyKeys compares
// this text, so it must depend on nothing but price and currency.
std::string ChestActions::KeyPrice(const PcChestCatalogEntry& chest, int count) const {
    return _player.Chests().PaysKeysInStars(chest, count)
               ? format("{0:N0} Sao", std::int64_t{count} * chest.KeyStarPrice)
               : format("{0:N0} V", std::int64_t{count} * chest.KeyGoldPrice);
}

void ChestActions::OpenBuyKeyPromptModal() const {
    const PcChestCatalogEntry& chest = Chest();
    const Ref<Object> body = _ui.Modals().CreateModalShell("MUA CHÌA KHÓA • " + upper(chest.DisplayName),
                                                           Anchors::Spans({0.25f, 0.75f}, {0.24f, 0.76f}));
    if (!body) return;
    Object* panel =
        BuildPrompt(*body, ArchiveSprite({chest.KeyIconPath, "ui/skinf/skin_baoxiang_yaoshi_jin_02.tga"}),
                    format("Chìa {0} hiện có: <color=#FFE078>x{1}</color>\nGiá 1 Chìa: <color=#8CF6FF>{2:N0} "
                           "Sao</color> hoặc <color=#FFD668>{3:N0} Vàng</color>",
                           chest.DisplayName, OwnedKeys(), chest.KeyStarPrice, chest.KeyGoldPrice));
    // The outer lambda may capture by reference since it runs within this method. The one it
    // returns outlives the method, so it owns the price text as shown and a share of this object.
    const auto buy = [&](int count) {
        return [self = shared_from_this(), count, price = KeyPrice(chest, count)] {
            self->BuyKeys(count, price);
        };
    };
    AddActionButton("BuyKey1", panel, format("Mua 1 Khóa ({0})", KeyPrice(chest, 1)),
                    {.At = Anchors::Spans({0.05f, 0.485f}, kPromptButtonRow), .Subject = chest.Code}, buy(1));
    AddActionButton(
        "BuyKey10", panel, format("Mua 10 Khóa ({0})", KeyPrice(chest, 10)),
        {.At = Anchors::Spans({0.515f, 0.95f}, kPromptButtonRow), .WarmBronze = true, .Subject = chest.Code},
        buy(10));
}

void ChestActions::BuyKeys(int count, std::string_view shownPrice) const {
    const int index = Index();
    // Comparing the texts catches a changed amount as well as a changed currency. In either case,
    // or if the chest is withdrawn, nothing is bought and the player sees the new state first.
    if (index < 0 || KeyPrice(ChestAt(*OfficialChestCatalog(), index), count) != shownPrice) {
        CloseActiveModal();
        RefreshMachine();
        ShowToast(Chest().DisplayName + " vừa được cập nhật, hãy xem lại giá!");
        return;
    }
    const Outcome outcome = _player.Chests().TryBuyPcChestKeys(index, count);
    if (outcome) {
        PlayCue(&MobileSoundSynthesizer::PlayUiBuy);
        RefreshLobbyHeader();
        // Close before refreshing: in the modal case the refresh opens the machine's dialog, and a
        // later close would hit that one. On failure the prompt is left open for another try.
        CloseActiveModal();
        RefreshMachine();
    }
    ShowToast(outcome.Message);
}

void ChestActions::OpenBuyChestInShopPromptModal(int requiredCount) const {
    // Shown when the catalog's gold price is below 1.
    constexpr int kDefaultGoldPrice = 15000;
    const PcChestCatalogEntry& chest = Chest();
    const Ref<Object> body = _ui.Modals().CreateModalShell("CHƯA ĐỦ RƯƠNG • " + upper(chest.DisplayName),
                                                           Anchors::Spans({0.24f, 0.76f}, {0.25f, 0.75f}));
    if (!body) return;
    Ref<Sprite> art = TrimmedArchiveSprite(chest.ClosedSpritePath);
    if (!art) art = ArchiveSprite({chest.DrawerIconPath});
    // The count is read again here: with 4 owned and 10 required the text asks for 6 more. The
    // floor of 1 keeps the number positive.
    Object* panel = BuildPrompt(
        *body, art,
        format("Bạn đang có <color=#FFE078>x{0}</color> {1} (cần thêm <color=#FF8878>x{2}</color> rương để "
               "mở).\n",
               OwnedChests(), chest.DisplayName, std::max(1, requiredCount - OwnedChests())) +
            format("Theo quy định mới, hãy mua rương tại <color=#8CF6FF>Cửa Hàng → Rương & Đạo Cụ</color> "
                   "({0:N0} Vàng/rương)!",
                   chest.ChestGoldPrice >= 1 ? chest.ChestGoldPrice : kDefaultGoldPrice));
    // Captures the UI manager alone, as the jump to the shop needs nothing of this chest.
    AddActionButton("GoToShop", panel, "Đến Cửa Hàng Mua Rương →",
                    {.At = Anchors::Spans({0.18f, 0.82f}, kPromptButtonRow)}, [&ui = _ui] {
                        PlayUiTab();
                        // Closing one dialog may open another that was waiting for it.
                        while (ui.Modals().Active()) CloseActiveModal();
                        // Tab, filter and page are set before the highlights and the panel are
                        // rebuilt, so that both show the chests' first page.
                        LobbyState& lobby = ui.Lobby();
                        lobby.Tab = LobbyTab::Shop;
                        lobby.Shop.Filter = kShopChests;
                        lobby.Shop.Page = 0;
                        UpdateNavTabHighlights();
                        RebuildLobbyRightContent();
                    });
}

} // namespace lumivex
