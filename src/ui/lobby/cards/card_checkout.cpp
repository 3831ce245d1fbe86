/*
 * Builds the workshop's closing panel from the draft card and the session, and saves or buys the
 * card on commit. A tap on a pose or a currency writes to the draft or the session and then has
 * the lobby content rebuilt, while typing a name changes only the session and one caption. The
 * preview is built before the name field, which needs its caption. Handlers that copy the object
 * share the draft but refer to the view state, session and deck by reference, so those three must
 * outlive the buttons.
 */
#include "ui/lobby/cards/card_checkout.h"

#include "avatar/card_portraits.h"
#include "engine/text.h"
#include "progression/cards/avatar_cards.h"
#include "progression/profiles/class_slots.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/avatar_card_tile.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <string>

namespace lumivex {

using namespace eng;

namespace {

constexpr int kMaxNameLength = 22, kPoses = 9;
constexpr Color kWellFill{0.07f, 0.08f, 0.10f, 0.95f};
constexpr Anchors::Span kWellRow{0.135f, 0.892f};

// For display only: the session keeps what was typed, so a blank name shows as Avatar DIY while
// Commit still passes on the blank text.
std::string ShownName(const std::string& typed) { return blank(typed) ? "Avatar DIY" : typed; }

} // namespace

// Takes its own handle on the draft, so the card lives on in a handler's copy when Commit resets
// the view state.
CardCheckout::CardCheckout(const LobbyServices& game, CardsViewState& cards, CardWorkshopSession& session,
                           CardDeckView& deck)
    : _game(game), _cards(cards), _session(session), _deck(deck), _draft(cards.DraftCard) {}

void CardCheckout::BuildV531PcAvatarCreationEmotionCheckout(Object& panel) const {
    Object& root = AddCard("V531PcAvatarCheckoutRoot", &panel,
                           {.Fill = kCardsRootFill, .Outline = ColGold, .Thickness = 2})
                       ->object();
    Ref<Text> title;
    SetAnchors(CreateV508HeaderCrestBanner("AvatarCheckoutHdr", &root, "Hoàn Tất Thẻ Avatar", 16, title),
               {0.28f, 0.91f, 0.72f, 0.994f});
    // Must come before BuildPreview, whose portrait and caption both read the draft's DisplayName.
    _draft->DisplayName = ShownName(_session.DraftName);
    const Ref<Text> caption = BuildPreview(root);

    Object& form = AddCard("EmotionCheckoutPanel", &root,
                           {.At = Anchors::Spans({0.445f, 0.975f}, kWellRow),
                            .Fill = kWellFill,
                            .Outline = {0.52f, 0.44f, 0.28f, 0.72f},
                            .Thickness = 1.2f})
                       ->object();
    BuildNameField(form, caption);
    BuildPoses(form);
    BuildPayment(form);

    constexpr Anchors::Span kFooterRow{0.016f, 0.106f};
    AddActionButton(
        "BtnBackToWorkshop", &root, "Sửa Tiếp",
        {.At = Anchors::Spans({0.06f, 0.38f}, kFooterRow), .WarmBronze = true, .Icon = kWorkshopBackIcon},
        [&cards = _cards] {
            PlayUiClick();
            cards.Workshop = AvatarWorkshopState::Editor;
            RebuildLobbyRightContent();
        });
    AddActionButton("BtnCommitCustomAvatarCard", &root,
                    _session.EditingExistingSid > 0 ? "LƯU CẬP NHẬT THẺ" : "MUA & TRANG BỊ THẺ",
                    {.At = Anchors::Spans({0.42f, 0.94f}, kFooterRow),
                     .Icon = kCreateCardIcon,
                     .Subject = format("{0} {1}", _session.EditingExistingSid, _session.PayWithStars)},
                    [*this] { Commit(); });
}

Ref<Text> CardCheckout::BuildPreview(Object& root) const {
    Object* well = &AddCard("DraftCardPreviewWell", &root,
                            {.At = Anchors::Spans({0.025f, 0.425f}, kWellRow),
                             .Fill = kWellFill,
                             .Outline = ColGold,
                             .Thickness = 1.5f})
                        ->object();
    CreateAuthenticAvatarCardWidget(
        "LiveDraftPortrait", well, _draft.get(),
        {.At = {0.12f, 0.14f, 0.88f, 0.92f},
         .LevelBadge = _game.Player.Slots().GetSavedClassSlot(_game.Occupation()).Level,
         .IsOwned = true});
    if (const SpriteRef frame = LoadV508UiSprite(kOrnateFrameArt))
        AddIcon("AiOrnateFrame", well, frame, {0.08f, 0.10f, 0.92f, 0.96f})->setKeepsAspect(false);
    return AddLabel("DraftNameCap", well, literal(_draft->DisplayName),
                    {.At = {0.05f, 0.015f, 0.95f, 0.10f}, .Size = 12, .Ink = InkGold});
}

// Typed text goes to the session and, through ShownName, to the caption. The draft's DisplayName
// follows at the next build.
void CardCheckout::BuildNameField(Object& form, const Ref<Text>& caption) const {
    AddLabel("NmLbl", &form, "Tên Thẻ Avatar:",
             {.At = {0.04f, 0.88f, 0.96f, 0.97f}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleLeft});
    const Ref<Image> box = AddCard("CardNameInputBg", &form,
                                   {.At = {0.04f, 0.76f, 0.96f, 0.875f},
                                    .Fill = {0.14f, 0.16f, 0.20f, 0.98f},
                                    .Outline = ColCyan,
                                    .Thickness = 1.1f});
    Object& area = AddTouchArea("CardNameInputField", &box->object(), {0.04f, 0.08f, 0.96f, 0.92f})->object();
    const Ref<Text> typed = AddLabel("Text", &area, "", {.Align = Align::MiddleLeft});
    const Ref<Text> hint = AddLabel("Placeholder", &area, "Nhập tên Thẻ Avatar...",
                                    {.Size = 12, .Align = Align::MiddleLeft, .Font = FontStyle::Italic});
    const Ref<InputField> input = area.add<InputField>();
    input->setParts(typed, hint);
    input->setCharacterLimit(kMaxNameLength);
    // Set before the listener is added below, so filling in the stored name does not run it.
    input->setText(_session.DraftName);
    // No rebuild: it would render a new portrait for every keystroke.
    input->changed.add([&session = _session, caption](const std::string& name) {
        // The capture refers to the session itself and holds the caption by handle, because this
        // can run after the builder object is gone.
        session.DraftName = name;
        if (caption) caption->setText(literal(ShownName(name)));
    });
}

void CardCheckout::BuildPoses(Object& form) const {
    // Three columns end at 0.04 + 2 x 0.3147 + 0.2907 = 0.96, which mirrors the left margin. Three
    // rows reach down to 0.655 - 2 x 0.16 - 0.144 = 0.191, above the payment row, whose top is
    // 0.15.
    constexpr CellGrid kButtons{.Columns = 3,
                                .Left = 0.04f,
                                .Top = 0.655f,
                                .PitchX = 0.31466666f,
                                .PitchY = 0.16f,
                                .Width = 0.29066667f,
                                .Height = 0.144f};
    AddLabel("EmLbl", &form, "Chọn Tư Thế & Biểu Cảm Thẻ (9 Biểu Cảm Gốc PC):",
             {.At = {0.04f, 0.665f, 0.96f, 0.745f}, .Size = 11, .Align = Align::MiddleLeft});
    for (int pose = 0; pose < kPoses; ++pose) {
        const bool chosen = pose == _draft->EmotionIndex;
        const Ref<Image> face =
            AddCard(format("PcEmotionBtn_{0}", pose), &form,
                    {.At = kButtons[pose],
                     .Fill = chosen ? Color{0.26f, 0.20f, 0.10f, 0.98f} : Color{0.13f, 0.15f, 0.19f, 0.95f},
                     .Outline = chosen ? ColGold : Color{0.35f, 0.40f, 0.48f, 0.80f},
                     .Thickness = chosen ? 2.2f : 1});
        // The name has a fixed 0 before the pose: pose 8 asks for skin_avatarroom_custom_08.tga,
        // while a pose 10 would give 010.
        const Ref<Sprite> icon = ArchiveSprite({format("ui/skinf/skin_avatarroom_custom_0{0}.tga", pose)});
        if (icon) AddIcon("EmIc", &face->object(), icon, {0.08f, 0.08f, 0.50f, 0.92f});
        AddLabel("EmTx", &face->object(), format("Kiểu {0}", pose + 1),
                 {.At = {icon ? 0.48f : 0.08f, 0.08f, 0.94f, 0.92f},
                  .Size = 10,
                  .Ink = chosen ? InkGold : InkWhite});
        MakeTappable(*face, [*this, pose] { SelectPose(pose); });
    }
}

void CardCheckout::SelectPose(int pose) const {
    PlayUiClick();
    _draft->EmotionIndex = pose;
    ++_draft->EditRevision;
    // Pose 0 plays the general change reaction instead of an emotion key. The false stands where
    // the editor passes its HeadZoom.
    _game.Showroom.Stagings.PreviewDraftAvatarCard(
        _draft, StageCenterX(), false, pose == 0 ? "character_change" : ResolveEmotionPoseKey(pose));
    RebuildLobbyRightContent();
}

// An owned card gets a note in place of the two currency buttons; PayWithStars then keeps its
// earlier value, which Commit still passes along.
void CardCheckout::BuildPayment(Object& form) const {
    constexpr Anchors::Span kRow{0.03f, 0.15f};
    if (_session.EditingExistingSid > 0) {
        AddLabel("FreeEditInfo", &form, "★ Chỉnh sửa Thẻ Avatar đã sở hữu: MIỄN PHÍ",
                 {.At = Anchors::Spans({0.04f, 0.96f}, kRow), .Size = 11, .Ink = InkGreen});
        return;
    }
    // Runs only while the form is built, so it may capture by reference; the button's handler is
    // kept longer and takes the session itself and a copy of stars.
    const auto addChoice = [&](std::string_view name, std::string_view label, Anchors::Span x, bool stars) {
        const Color& chosenFill = stars ? ColRarityPurple : ColEmerald;
        AddButton(name, &form, label,
                  {.At = Anchors::Spans(x, kRow),
                   .Fill = stars == _session.PayWithStars ? chosenFill : Color{0.14f, 0.16f, 0.20f, 0.95f},
                   .Size = 10},
                  [&session = _session, stars] {
                      session.PayWithStars = stars;
                      RebuildLobbyRightContent();
                  });
    };
    addChoice("PayWithTemBtn", format("✓ 149 Tem (Có: {0:N0})", _game.Player.LocalTem), {0.04f, 0.485f},
              false);
    addChoice("PayWithSaoBtn", format("✓ 149 Sao (Có: {0:N0})", _game.Player.LocalStars), {0.515f, 0.96f},
              true);
}

// Success and refusal both show their message, but a refusal returns before the view state is
// reset, so the player stays at the checkout. On success the draft leaves the stage before the
// saved card is selected.
void CardCheckout::Commit() const {
    const SavedCardOutcome outcome = _game.Player.Cards().SaveOrBuyCustomAvatarCard(
        &_game.Content, _draft.get(), _session.DraftName, _draft->EmotionIndex, _session.PayWithStars,
        _session.EditingExistingSid);
    ShowToast(literal(outcome.Message));
    if (!outcome) return;

    PlayCue(&MobileSoundSynthesizer::PlayUiBuy);
    // Drops the view state's draft and returns its other fields to their defaults.
    _cards = {};
    _game.Showroom.Stagings.ClearDraftAvatarCardPreview(false, StageCenterX());
    const std::vector<AvatarCardRef>& cards = _game.Content.Cards().AvatarCards;
    // Searched by Sid because the deck and the stage need a position in the catalogue's list. A
    // card that is not found leaves deck and selection alone, but the change is still announced
    // below.
    const auto saved = std::ranges::find_if(
        cards, [&](const AvatarCardRef& card) { return card->Sid == outcome.SavedCard->Sid; });
    if (saved != cards.end()) {
        const auto index = static_cast<int>(saved - cards.begin());
        // Integer division gives the page: positions 0 to kCardsPerDeckPage - 1 lie on page 0, the
        // next one on page 1.
        _deck = {.Page = index / kCardsPerDeckPage, .FocusedSid = outcome.SavedCard->Sid};
        _game.Showroom.Previews.ClearFrontPreviewState(false);
        _game.Showroom.Stage.SelectAvatarCard(index);
    }
    // The event also carries the worn card to the cloud, and refreshes the header and the panel.
    _game.Player.NotifyChanged();
}

} // namespace lumivex
