/*
 * Builds the cards tab and carries out what its buttons ask for. Each build picks one of three
 * screens from the shared lobby state: checkout or editor while a draft exists, otherwise the
 * paged deck. Presses change the focused Sid, the page, the worn index or the draft, and the
 * screen is then built again from that state. The deck remembers its focus by Sid, which survives
 * a shift in the list, whereas the worn and previewed cards are list positions that must be
 * corrected when a card is removed.
 */
#include "ui/lobby/cards/cards_tab.h"

#include "engine/text.h"
#include "progression/cards/avatar_cards.h"
#include "progression/cards/custom_card_record.h"
#include "progression/profiles/class_slots.h"
#include "progression/shop/purchases.h"
#include "ui/lobby/cards/card_checkout.h"
#include "ui/lobby/cards/card_editor.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/avatar_card_tile.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/pagination.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <string>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// Five pages of six give at least 30 slots. With 10 cards the minimum decides; with 29 cards the
// two empty slots raise the total to 31, one more than five pages hold.
constexpr int kMinPages = 5;
/// The deck always ends with empty slots, which invite the player to design a card.
constexpr int kMinEmptySlots = 2;
constexpr Color kBoxFill{0.07f, 0.08f, 0.10f, 0.94f};
// The pitch exceeds the cell size, which leaves gaps of 0.018 between columns and 0.022 between
// rows. Three columns end at 0.032 + 2 * 0.318 + 0.30 = 0.968, so the side margins are equal.
constexpr CellGrid kSlots{.Columns = 3,
                          .Left = 0.032f,
                          .Top = 0.975f,
                          .PitchX = 0.318f,
                          .PitchY = 0.487f,
                          .Width = 0.30f,
                          .Height = 0.465f};

int CardCount(const LobbyServices& game) { return static_cast<int>(game.Content.Cards().AvatarCards.size()); }

/// None outside the list.
AvatarCardRef CardAt(const LobbyServices& game, int index) {
    // The range check lets callers pass -1, whether it stands for the base look or for a failed
    // `IndexOf`, and test only the result.
    return index >= 0 && index < CardCount(game) ? game.Content.Cards().AvatarCards[index] : nullptr;
}

/// -1 for a card that isn't in the list.
int IndexOf(const LobbyServices& game, int sid) {
    const std::vector<AvatarCardRef>& cards = game.Content.Cards().AvatarCards;
    // Empty entries are skipped rather than dereferenced, and the first match wins if a Sid occurs
    // twice.
    const auto found =
        std::ranges::find_if(cards, [sid](const AvatarCardRef& card) { return card && card->Sid == sid; });
    return found == cards.end() ? -1 : static_cast<int>(found - cards.begin());
}

/// A card that is only tried on would go on hiding the one that is worn.
void Wear(const LobbyServices& game, int cardIdx) {
    game.Showroom.Previews.ClearFrontPreviewState(false);
    // -1 is a valid argument here and brings back the base look.
    game.Showroom.Stage.SelectAvatarCard(cardIdx);
}

// Keeps a stored position on the same card after the list has closed up. With 3 removed, 5 becomes
// 4, 2 stays, and 3 itself becomes -1; an index that was already -1 is left alone.
void FollowRemoval(int& index, int removedIdx) {
    if (index == removedIdx)
        index = -1;
    else if (index > removedIdx)
        --index;
}

} // namespace

// The order matters: custom cards are registered before anything is counted or looked up, and the
// workshop screens return before any part of the deck is built.
void CardsTab::BuildV508Tab2CoreAvatarCards(Object& panel) {
    const auto found = FindLobbyServices();
    if (!found) return;
    const LobbyServices& game = *found;
    game.Player.Cards().EnsureCustomAvatarCardsRegistered(&game.Content);

    CardsViewState& cards = _ui.Lobby().Cards;
    // The step alone isn't enough, because both workshop screens need a draft to work on. The
    // checkout also gets `Deck`, which the editor does without.
    if (cards.DraftCard && cards.Workshop == AvatarWorkshopState::Checkout)
        return CardCheckout(game, cards, _session, Deck).BuildV531PcAvatarCreationEmotionCheckout(panel);
    if (cards.DraftCard && cards.Workshop == AvatarWorkshopState::Editor)
        return CardEditor(game, cards, _session).BuildV531PcAvatarCreationWorkshopEditor(panel);
    // Reached with a workshop step still set if the draft is gone; resetting it keeps the state in
    // line with the deck that is now shown.
    cards.Workshop = AvatarWorkshopState::Deck;
    game.Showroom.Stagings.ClearDraftAvatarCardPreview(false, StageCenterX());

    Object& root = AddCard("V508AvatarCardStudioRoot", &panel,
                           {.Fill = kCardsRootFill, .Outline = {0.88f, 0.72f, 0.34f, 0.95f}, .Thickness = 2})
                       ->object();
    Ref<Text> title;
    SetAnchors(CreateV508HeaderCrestBanner("AvatarDeckHdr", &root, "Danh sách Thẻ", 16, title),
               {0.30f, 0.905f, 0.70f, 0.992f});
    BuildPriceStrip(root, game);

    const int count = CardCount(game);
    // The page is limited against the padded slot total, not the card count, so pages holding
    // nothing but empty slots can be reached.
    const PageRange range = ClampPage(
        Deck.Page, std::max(count + kMinEmptySlots, kMinPages * kCardsPerDeckPage), kCardsPerDeckPage);
    // Covers both no focus yet and a focused card that has left the list. The worn card takes
    // over, or the first one when the base look is worn, since -1 is raised to 0; an empty list
    // leaves 0.
    if (IndexOf(game, Deck.FocusedSid) < 0) {
        const AvatarCardRef card = CardAt(game, std::max(game.WornCardIndex(), 0));
        Deck.FocusedSid = card ? card->Sid : 0;
    }

    Object& box = AddCard("CardDeckGridBox", &root,
                          {.At = {0.025f, 0.195f, 0.975f, 0.822f},
                           .Fill = kBoxFill,
                           .Outline = {0.52f, 0.44f, 0.28f, 0.65f},
                           .Thickness = 1.2f})
                      ->object();
    for (int slot = 0; slot < kCardsPerDeckPage; ++slot) {
        Object& well = AddCard(format("AvatarSlotWell_{0}", slot), &box,
                               {.At = kSlots[slot], .Fill = {0.12f, 0.14f, 0.17f, 0.88f}})
                           ->object();
        // With `range.First` at 6, slot 2 stands for index 8: the ninth card if there are at least
        // nine, otherwise an empty slot.
        if (range.First + slot < count)
            BuildCardSlot(well, game, CardAt(game, range.First + slot));
        else
            BuildEmptySlot(well);
    }
    // The handler only stores the page and asks for a rebuild; the next build limits it again and
    // fills the slots.
    BuildV508NumberedPagination(&root, Deck.Page, range.PageCount, 0.122f, 0.184f, [this](int page) {
        Deck.Page = page;
        RebuildLobbyRightContent();
    });

    constexpr Anchors::Span kFooterRow{0.018f, 0.11f};
    AddActionButton("BtnAvatarTao", &root, "Tạo",
                    {.At = Anchors::Spans({0.165f, 0.465f}, kFooterRow), .Size = 15, .Icon = kCreateCardIcon},
                    [this] { CreateCard(); });
    AddActionButton("BtnAvatarXoa", &root, "Xóa",
                    {.At = Anchors::Spans({0.535f, 0.835f}, kFooterRow),
                     .Size = 15,
                     .WarmBronze = true,
                     .Icon = "ui/skinf/skin_button_icon_deletecard.tga",
                     .Subject = format("{0} {1}", Deck.FocusedSid, game.WornCardIndex())},
                    [this, game] { DeleteCard(game); });
}

void CardsTab::BuildPriceStrip(Object& root, const LobbyServices& game) const {
    constexpr Anchors::Span kTextRow{0.08f, 0.92f}, kIconRow{0.14f, 0.86f};
    Object* strip = &AddCard("AvatarCardPriceStrip", &root,
                             {.At = {0.025f, 0.835f, 0.975f, 0.898f},
                              .Fill = kBoxFill,
                              .Outline = {0.56f, 0.46f, 0.28f, 0.60f},
                              .Thickness = 1})
                         ->object();
    // One price serves both currencies, so the two amounts on the strip can't differ.
    const std::string price = std::to_string(kCustomCardPrice);
    AddLabel("PriceLbl", strip, "Giá Thẻ Avatar:",
             {.At = Anchors::Spans({0.03f, 0.26f}, kTextRow), .Size = 12, .Align = Align::MiddleLeft});
    AddIcon("TemIc", strip,
            ArchiveSprite({"ui/skinf/skin_common_duihuanquan.tga", "ui/skinf/duihuanquan.tga"}),
            Anchors::Spans({0.27f, 0.32f}, kIconRow));
    AddLabel("TemVal", strip, price,
             {.At = Anchors::Spans({0.325f, 0.41f}, kTextRow), .Ink = InkGreen, .Align = Align::MiddleLeft});
    AddIcon("SaoIc", strip, ArchiveSprite({"ui/skinf/skin_common_xingbi.tga"}),
            Anchors::Spans({0.42f, 0.47f}, kIconRow));
    AddLabel("SaoVal", strip, price,
             {.At = Anchors::Spans({0.475f, 0.56f}, kTextRow), .Ink = InkViolet, .Align = Align::MiddleLeft});
    // Null while the base look is worn, which selects the fallback text below.
    const AvatarCardRef worn = CardAt(game, game.WornCardIndex());
    AddLabel("ActiveCardTxt", strip,
             worn ? "Đang mặc: " + literal(worn->DisplayName) : "Đang mặc: Ngoại Hình Gốc",
             {.At = Anchors::Spans({0.56f, 0.97f}, kTextRow),
              .Size = 12,
              .Ink = InkGold,
              .Align = Align::MiddleRight,
              .Fit = {9, 12}});
}

// `card` must not be null, as it is dereferenced at once. The caller ensures this by checking the
// index against the count first.
void CardsTab::BuildCardSlot(Object& well, const LobbyServices& game, const AvatarCardRef& card) {
    const int sid = card->Sid;
    // Compares the references rather than the positions, so no index has to be passed in.
    const bool worn = card == CardAt(game, game.WornCardIndex()),
               owned = game.Player.OwnedCardSids.contains(card->Sid);
    const bool custom = IsCustomCreatedAvatarCard(card->Sid);
    // Worn outranks focused: a card that is both gets the green outline. The others get a thinner
    // one in their rarity colour, with grades below 2 drawn as grade 3.
    if (worn || sid == Deck.FocusedSid)
        AddOutline(&well, worn ? ColRarityGreen : ColGold, 2.2f);
    else
        AddOutline(&well, ResolveAuthenticRarityColor(card->Grade < 2 ? 3 : card->Grade), 1.1f);

    const Ref<Object> art = CreateFullscreenPanel(format("CardArt_{0}", card->Sid), &well);
    SetAnchors(art, {0.14f, 0.21f, 0.86f, 0.97f});
    // The card leaves a margin only for an ornate frame that is drawn round it.
    const SpriteRef frame = LoadV508UiSprite(kOrnateFrameArt);
    // The badge shows the level of the current occupation's slot, so it is the same on each card
    // of the deck.
    CreateAuthenticAvatarCardWidget(
        format("Inner_{0}", card->Sid), art, card.get(),
        {.At = frame ? Anchors{0.13f, 0.11f, 0.87f, 0.88f} : Anchors{},
         .LevelBadge = game.Player.Slots().GetSavedClassSlot(game.Occupation()).Level,
         .IsOwned = owned,
         .IsEquipped = worn});
    // The frame has to fill the art panel exactly, because the inner margins are fractions of that
    // panel; keeping its own proportions would misalign the two.
    if (frame) AddIcon("AiOrnateFrame", art, frame, {})->setKeepsAspect(false);
    MakeTappable(*well.get<Image>(), [this, game, sid] { TouchCard(sid, game); });

    constexpr Anchors::Span kButtonRow{0.03f, 0.19f};
    // On a custom card the button moves left and ends at 0.62, which leaves room for the edit
    // button from 0.65. Otherwise it is centred, 0.22 from either side.
    AddButton(
        "BtnCardAct", &well,
        worn    ? "Đang mặc"
        : owned ? "Mặc"
                : "Mua",
        {.At = Anchors::Spans(custom ? Anchors::Span{0.08f, 0.62f} : Anchors::Span{0.22f, 0.78f}, kButtonRow),
         .Fill = worn    ? ColEmerald
                 : owned ? ColCyanDark
                         : Color{0.64f, 0.18f, 0.22f, 0.98f},
         .Size = 11,
         .Fit = {9, 12},
         .Subject = format("{0} {1} {2}", sid, owned, worn)},
        [this, game, sid] {
            Deck.FocusedSid = sid;
            // The position is looked up at the press, not at the build, since a removal in between
            // may have shifted it. A Sid that has gone gives -1, which the callee ignores.
            BuyOrWearAvatarCardAtIndex(IndexOf(game, sid), game);
        });
    if (!custom) return;
    AddButton("BtnEditCustomCard", &well, "Sửa",
              {.At = Anchors::Spans({0.65f, 0.93f}, kButtonRow),
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 10,
               .Fit = {8, 11}},
              [this, card, sid] {
                  PlayUiClick();
                  Deck.FocusedSid = sid;
                  OpenPcAvatarWorkshop(card.get(), sid);
              });
}

void CardsTab::BuildEmptySlot(Object& well) {
    AddOutline(&well, {0.26f, 0.36f, 0.50f, 0.45f}, 0.9f);
    AddIcon("EmptyCardSilhouette", &well, LoadV508UiSprite("ui_v508_avatar_card_empty"),
            {0.14f, 0.18f, 0.86f, 0.95f})
        ->setColor({1, 1, 1, 0.88f});
    MakeTappable(*well.get<Image>(), [this] { CreateCard(); });
}

// The null card and the zero Sid together choose the new-card path of the workshop.
void CardsTab::CreateCard() {
    PlayUiClick();
    OpenPcAvatarWorkshop(nullptr, 0);
}

// Touching never buys: an owned card is put on, any other is only tried on. A Sid that is no
// longer listed does nothing, not even a click sound.
void CardsTab::TouchCard(int sid, const LobbyServices& game) {
    const int cardIdx = IndexOf(game, sid);
    const AvatarCardRef card = CardAt(game, cardIdx);
    if (!card) return;
    PlayUiClick();
    Deck.FocusedSid = sid;
    if (game.Player.OwnedCardSids.contains(card->Sid))
        Wear(game, cardIdx);
    else
        game.Showroom.Previews.PreviewTryOnItem(card->DisplayName, {}, {}, cardIdx, StageCenterX());
    RefreshHeaderAndPanel();
}

// One button does three jobs: it buys and then wears, wears, or takes off an owned card that is
// already worn.
void CardsTab::BuyOrWearAvatarCardAtIndex(int cardIdx, const LobbyServices& game) {
    const AvatarCardRef card = CardAt(game, cardIdx);
    if (!card) return;
    // Read before `Wear` changes the selection, because it decides at the end between the card and
    // -1.
    const bool worn = cardIdx == game.WornCardIndex();
    if (game.Player.OwnedCardSids.contains(card->Sid)) {
        PlayUiCharChange();
        if (worn) ShowToast("Đã tháo Thẻ Avatar — về ngoại hình gốc!");
    } else {
        const Outcome outcome = TryBuyAvatarCard(game.Player, *card);
        ShowToast(literal(outcome.Message));
        // A refused purchase ends here, after its message has been shown, so the current look
        // stays.
        if (!outcome) return;
        PlayCue(&MobileSoundSynthesizer::PlayUiBuy);
    }
    Wear(game, worn ? -1 : cardIdx);
    game.Player.NotifyChanged();
}

// Deletes the focused card, or the worn one if the focus isn't listed. When the deletion is
// refused while some card is worn, the press takes that worn card off instead.
void CardsTab::DeleteCard(const LobbyServices& game) {
    PlayUiCharChange();
    // Has to be read before the preview is cleared on the next line, as it later decides whether
    // the hero needs a redraw.
    const bool wasTriedOn = game.Showroom.Shown.TryOn.HasTemporaryTryOnPreview();
    game.Showroom.Previews.ClearFrontPreviewState(false);
    // Taken before the deletion, which can shift positions; `target` is from the same moment, so
    // the two can still be compared afterwards.
    const int worn = game.WornCardIndex();
    const int focused = IndexOf(game, Deck.FocusedSid), target = focused >= 0 ? focused : worn;
    const AvatarCardRef card = CardAt(game, target);

    std::string message = "Đang mặc ngoại hình nhân vật gốc cố định!";
    bool takeOff = false;
    if (card) {
        const Outcome outcome = game.Player.Cards().TryDeleteAvatarCard(&game.Content, card->Sid);
        // After a success the look is dropped if the deleted card was the worn one, or if the
        // current index now lies past the end. Deleting position 2 while 4 is worn keeps the look
        // as long as the index still fits the shorter list.
        takeOff = outcome ? target == worn || game.WornCardIndex() >= CardCount(game) : worn >= 0;
        message =
            !outcome && takeOff ? "Đã tháo Thẻ Avatar — trở về ngoại hình nhân vật gốc!" : outcome.Message;
    }
    if (takeOff) {
        game.Showroom.Stage.SelectAvatarCard(-1);
        game.Player.NotifyChanged();
    } else {
        // Nothing is selected anew on this path, so a hero that was showing a tried-on card must
        // be redrawn explicitly.
        if (wasTriedOn) game.Showroom.Stage.RefreshShowroomHero();
        RefreshHeaderAndPanel();
    }
    ShowToast(message);
}

// Expects the list to have lost the card already: both the Sid lookup and the count below describe
// the shortened list.
void CardsTab::HandleCardRemoved(int removedIdx) {
    const auto game = FindLobbyServices();
    if (!game) return;
    // The worn and the previewed index are separate and may point at different cards, so each one
    // is corrected by itself.
    FollowRemoval(game->Showroom.Battle.Setup().SelectedAvatarCardIndex, removedIdx);
    FollowRemoval(game->Showroom.Shown.TryOn.PreviewOverrideCardIdx, removedIdx);
    if (IndexOf(*game, Deck.FocusedSid) >= 0) return;
    // Focus passes to the card that slid into the gap, or to the new last one. Removing position 7
    // of eight cards gives min(7, 6) = 6; an emptied list gives -1, hence no card and a focus of
    // 0.
    const AvatarCardRef next = CardAt(*game, std::min(removedIdx, CardCount(*game) - 1));
    Deck.FocusedSid = next ? next->Sid : 0;
}

// Starts the workshop on a draft, resets the session to match it and then has the tab rebuilt.
// Editing needs both a base card and a Sid of at least 1; anything else starts a new card.
void CardsTab::OpenPcAvatarWorkshop(const AvatarCardDefinition* baseCard, int editingSid) {
    const auto game = FindLobbyServices();
    if (!game) return;
    const bool editing = baseCard && editingSid >= 1;
    // Editing works on a clone, so the listed card isn't the object being changed while the draft
    // is worked on.
    AvatarCardRef draft = editing ? CloneAvatarCardDefinition(baseCard) : CreateBlankHumanSkinAvatarCard();
    if (editing) draft->IsCustomDiyCard = true;

    _session.EditingExistingSid = editing ? editingSid : 0;
    // A card without a name gets the same default as a new one: with two custom cards stored, that
    // is "Avatar DIY #3".
    _session.DraftName = editing && !baseCard->DisplayName.empty()
                             ? baseCard->DisplayName
                             : format("Avatar DIY #{0}", game->Player.CustomAvatarCards.size() + 1);
    // Part type and main tab are chosen as a pair, hair with the head tab and skin with the skin
    // tab; changing one alone would open the editor on a part from another tab.
    _session.ActivePartType = editing ? AvatarPart::Hair : AvatarPart::Skin;
    _session.MainTab = editing ? EditorTab::Head : EditorTab::Skin;
    _session.PartPage = _session.ColorChannel = 0;
    _session.HeadZoom = false;

    // Assigns the whole state, so nothing of an earlier draft remains. It must precede the next
    // call, which moves `draft` away.
    _ui.Lobby().Cards = {.Workshop = AvatarWorkshopState::Editor, .DraftCard = draft};
    game->Showroom.Stagings.PreviewDraftAvatarCard(std::move(draft), StageCenterX(), false,
                                                   "character_change");
    // Last, because the rebuild picks its screen from the step and the draft stored above.
    RebuildLobbyRightContent();
}

} // namespace lumivex
