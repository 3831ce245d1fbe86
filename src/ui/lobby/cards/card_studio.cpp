/*
 * Draws the card collection as a scrolling grid of rows, each with a thumbnail and one button that
 * buys with gold or wears, plus buttons for returning to the base look and for jumping to gem
 * inlay. A card is worn by its position in the catalog list, while ownership is kept by Sid, so
 * each row carries both. Apart from the grid, there is a minus/plus control and a function that
 * shifts, scales and turns features of the player's own face and then redraws the hero.
 */
#include "ui/lobby/cards/card_studio.h"

#include "engine/text.h"
#include "progression/cards/diy_appearance.h"
#include "progression/shop/purchases.h"
#include "progression/wallet.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/widgets/avatar_card_tile.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// An owned card skips the payment, and a failed payment returns before anything is granted or
// worn. `cardIdx` has to be the position of `card` in the catalog list, because the stage selects
// by index.
void BuyForGoldAndWear(const LobbyServices& game, const AvatarCardDefinition& card, int cardIdx) {
    if (!game.Player.OwnedCardSids.contains(card.Sid)) {
        const int price = AvatarCardGoldPrice(card);
        if (!TrySpend(game.Player.LocalGold, price)) {
            ShowToast(format("Không đủ {0:N0} Vàng!", price));
            return;
        }
        game.Player.OwnedCardSids.add(card.Sid);
    }
    game.Showroom.Stage.SelectAvatarCard(cardIdx);
    // Comes after both the ownership and the selection have changed, so that whoever is notified
    // reads the final state.
    game.Player.NotifyChanged();
    PlayUiCharChange();
}

void BuildCardRow(Object& grid, const LobbyServices& game, const AvatarCardRef& card, int cardIdx) {
    const bool worn = cardIdx == game.WornCardIndex(), owned = game.Player.OwnedCardSids.contains(card->Sid);
    Object* row = &AddCard(format("Card_{0}", card->Sid), &grid,
                           {.Fill = worn ? ColCardActive : ColCardGlass,
                            .Outline = worn ? ColGold : ResolveGradeColor(card->Grade),
                            .Thickness = worn ? 2.8f : 1.4f})
                       ->object();
    CreateAuthenticAvatarCardWidget(
        format("CardThumb_{0}", card->Sid), row, card.get(),
        {.At = {0.025f, 0.08f, 0.255f, 0.92f}, .IsOwned = owned, .IsEquipped = worn});
    AddLabel("Nm", row, literal(card->DisplayName),
             {.At = {0.28f, 0.62f, 0.97f, 0.92f}, .Size = 15, .Align = Align::MiddleLeft, .Fit = {10, 15}});
    AddLabel("Sub", row, format("Thẻ Gốc #{0} • Phẩm {1}★", card->Sid, card->Grade),
             {.At = {0.28f, 0.4f, 0.97f, 0.62f}, .Size = 12, .Align = Align::MiddleLeft});
    // Worn is tested before owned in both the caption and the fill. The handler is the same in all
    // three states, and for an owned card that is already worn it selects the same index again. It
    // copies `game` and `card`, since the references passed in belong to the build and the press
    // comes later.
    AddButton("BtnWear", row,
              worn    ? "ĐANG MẶC"
              : owned ? "MẶC THẺ"
                      : format("MUA ({0}V)", AvatarCardGoldPrice(*card)),
              {.At = {0.28f, 0.08f, 0.96f, 0.36f},
               .Fill = worn    ? ColEmerald
                       : owned ? ColCardActive
                               : ColGoldDark,
               .Subject = format("{0} {1}", card->Sid, owned)},
              [game, card, cardIdx] { BuyForGoldAndWear(game, *card, cardIdx); });
}

} // namespace

void BuildTab2AvatarStudio(Object& panel, LobbyState& lobby) {
    // Set before the services are looked up, so the mode changes even when the build stops at the
    // next step.
    lobby.Cards.Studio.AvatarSubMode = CardStudioState::Mode::Cards;
    const auto game = FindLobbyServices();
    if (!game) return;
    const std::vector<AvatarCardRef>& cards = game->Content.Cards().AvatarCards;
    constexpr Anchors::Span kHeaderRow{0.9f, 0.98f};
    AddLabel("AvatarLockHdr", &panel,
             format("KHO THẺ AVATAR ({0} THẺ GỐC) • Ngoại hình nhân vật gốc đã khóa cố định sau khi tạo",
                    cards.size()),
             {.At = Anchors::Spans({0.025f, 0.5f}, kHeaderRow),
              .Size = 14,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {10, 14}});
    // A negative index means that no card is worn, which is also why the button below selects -1.
    const bool baseLook = game->WornCardIndex() < 0;
    AddButton("BtnWearBaseChar", &panel, baseLook ? "Đang Mặc Ngoại Hình Gốc" : "Mặc Ngoại Hình Gốc",
              {.At = Anchors::Spans({0.51f, 0.75f}, kHeaderRow),
               .Fill = baseLook ? ColEmerald : ColCardActive,
               .Fit = {8, 12}},
              [game = *game] {
                  game.Showroom.Stage.SelectAvatarCard(-1);
                  PlayUiCharChange();
                  RefreshHeaderAndPanel();
              });
    // The handler keeps a reference to `lobby`, which must therefore outlive the button. Tab and
    // sub-page are both set before the highlights and the content are rebuilt from them.
    AddButton("BtnGoInlay", &panel, "Khảm Ngọc Thẻ (5 Lỗ)",
              {.At = Anchors::Spans({0.76f, 0.975f}, kHeaderRow),
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Fit = {8, 12}},
              [&lobby] {
                  PlayUiTab();
                  lobby.Tab = LobbyTab::Workshop;
                  lobby.Workshop.SubTab = WorkshopPage::GemInlay;
                  UpdateNavTabHighlights();
                  RebuildLobbyRightContent();
              });
    const Ref<Object> grid =
        CreateScrollGrid(&panel, {0.025f, 0.022f, 0.975f, 0.885f}, 2, {368, 128}, {12, 12});
    // The loop index doubles as the card's identity for wearing, so the rows must follow the
    // catalog order without filtering or sorting.
    for (int i = 0; i < std::ssize(cards); ++i) BuildCardRow(*grid, *game, cards[i], i);
}

void BuildUvStepper(Object& parent, float x, std::string_view title, std::function<void()> onMinus,
                    std::function<void()> onPlus) {
    constexpr Anchors::Span kButtonRow{0.15f, 0.85f};
    // The control is 0.18 of the parent wide: with `x` = 0.1, minus spans 0.1 to 0.145, the title
    // 0.145 to 0.235 and plus 0.235 to 0.28.
    const float labelLeft = x + 0.045f, labelRight = x + 0.135f;
    AddButton(format("{0}_M", title), &parent, "-", {.At = Anchors::Spans({x, labelLeft}, kButtonRow)},
              std::move(onMinus));
    AddLabel(format("{0}_L", title), &parent, title, {.At = {labelLeft, 0, labelRight, 1}, .Size = 11});
    AddButton(format("{0}_P", title), &parent, "+",
              {.At = Anchors::Spans({labelRight, x + 0.18f}, kButtonRow)}, std::move(onPlus));
}

// The arguments are steps added to the stored values, not new values; a zero leaves its value as
// it is, apart from the limits on scale.
void AdjustFaceUv(AvatarPart partType, float dx, float dy, float dScale, float dRot) {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    if (!player) return;
    CustomAvatarDiyProfile& face = player->Appearance().AvatarDiy();
    const auto nudge = [&](glm::vec2& offset, float& scale) {
        offset += glm::vec2(dx, dy);
        // Only the scale is bounded: 1.75 with a step of 0.1 stops at 1.8.
        scale = std::clamp(scale + dScale, 0.5f, 1.8f);
    };
    if (partType == AvatarPart::Eye) {
        nudge(face.EyeOffset, face.EyeScaleMul);
        face.EyeRotDeg += dRot;
    } else if (partType == AvatarPart::Mouth) {
        nudge(face.MouthOffset, face.MouthScaleMul);
    } else if (partType == AvatarPart::Nose) {
        nudge(face.NoseOffset, face.NoseScaleMul);
    }
    // Raised after the edit and before the redraw, so the refresh meets the new number together
    // with the new values. Without a showroom the profile is still changed.
    ++face.Revision;
    if (const auto showroom = FindShowroom()) showroom->Stage.RefreshShowroomHero();
    PlayUiClick();
}

} // namespace lumivex
