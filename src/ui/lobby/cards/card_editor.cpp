/*
 * Builds the workshop's editing panel, where the player picks parts, places face parts and colours
 * them on the draft card. The session holds the active part type, page, colour channel, zoom and
 * focused part, and each build draws the tabs, grid and dock from it. A tap changes the session or
 * the draft, sends the draft to the stage if its look or zoom changed, and then has the panel
 * rebuilt where something on it must change. Handlers keep a copy of the editor or a reference to
 * the session, so the session and the view state must outlive the buttons.
 */
#include "ui/lobby/cards/card_editor.h"

#include "avatar/cards/part_icons.h"
#include "content/catalogs/card_catalog.h"
#include "engine/random.h"
#include "engine/text.h"
#include "ui/lobby/cards/card_draft.h"
#include "ui/lobby/lobby_state.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace lumivex {

using namespace eng;
using enum AvatarPart;

namespace {

constexpr int kTilesPerPage = 10, kColorChannels = 3;
constexpr float kLeft = 0.02f, kRight = 0.98f;

struct SubTab {
    AvatarPart Type;
    std::string_view Label;
};
constexpr SubTab kSkinTabs[]{{Skin, "Làn Da & Họa Tiết Da"}};
constexpr SubTab kHeadTabs[]{{Eye, "Mắt"},   {Mouth, "Miệng"}, {Nose, "Mũi"}, {Ear, "Tai"},
                             {Beard, "Râu"}, {Hair, "Tóc"},    {Helmet, "Mũ"}};
constexpr SubTab kClothesTabs[]{
    {Outerwear, "Áo ngoài"}, {Underwear, "Áo lót"}, {Trousers, "Quần"}, {Glove, "Găng"}, {Shoes, "Giày"}};
constexpr SubTab kDecalTabs[]{{Decal, "Hình Xăm Cơ Thể & Mặt"}};
constexpr SubTab kTrinketTabs[]{{MovableTrinket, "Tùy chỉnh"},
                                {AboveNeckTrinket, "Đầu/Cổ"},
                                {UpperTrinket, "Thân trên"},
                                {LowerTrinket, "Thân dưới"}};

struct MainTab {
    std::string_view Label;
    // The type a tap on the main tab opens, which need not be the first sub-tab: the head opens on
    // hair, its sixth.
    AvatarPart DefaultType;
    std::span<const SubTab> SubTabs;
};
/// In the order of `EditorTab`.
constexpr std::array<MainTab, 5> kMainTabs{{{"Màu da", Skin, kSkinTabs},
                                            {"Đầu", Hair, kHeadTabs},
                                            {"Quần áo", Outerwear, kClothesTabs},
                                            {"Xăm", Decal, kDecalTabs},
                                            {"Phụ kiện", UpperTrinket, kTrinketTabs}}};

struct FaceButton {
    std::string_view Label;
    FaceNudge Nudge;
};
// The turn is in radians, about 4.6 degrees a press.
constexpr float kNudgeStep = 0.012f, kNudgeTurn = 0.08f;
// Each press applies one step to the current placement. Sizes multiply, so one press down and one
// up give 0.92 x 1.08 = 0.9936 of the size, not quite the old one.
const std::array<FaceButton, 9> kFaceButtons{{{"◀ Hẹp", {.Offset = {-kNudgeStep, 0}}},
                                              {"Rộng ▶", {.Offset = {kNudgeStep, 0}}},
                                              {"▲ Cao", {.Offset = {0, -kNudgeStep}}},
                                              {"▼ Thấp", {.Offset = {0, kNudgeStep}}},
                                              {"↺ Xoay", {.Rotation = -kNudgeTurn}},
                                              {"↻ Xoay", {.Rotation = kNudgeTurn}},
                                              {"Cỡ -", {.Scale = 0.92f}},
                                              {"Cỡ +", {.Scale = 1.08f}},
                                              {"Mặc định", {.Reset = true}}}};

bool IsSameTone(const Color& a, const Color& b) {
    // Sums the differences of red, green and blue and ignores alpha: 0.01, 0.01 and 0.005 add up
    // to 0.025 and match, while 0.02 on two channels gives 0.04 and does not.
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) <= 0.03f;
}

} // namespace

// The view state must hold a draft. Its handle is copied, so a handler's copy of the editor
// changes the same card that the next build reads.
CardEditor::CardEditor(const LobbyServices& game, CardsViewState& cards, CardWorkshopSession& session)
    : _game(game), _cards(cards), _session(session), _draft(cards.DraftCard) {}

std::vector<std::string> CardEditor::PoolOf(AvatarPart type) const {
    return GetFullPcWorkshopPartPool(_game.Content, _game.Occupation(), _game.Player.SelectedGender, type);
}

bool CardEditor::IsSingleChannelSkin() const {
    // No skin counts as a one-colour skin too, because the first colour chosen then creates the
    // plain skin and fills its first channel.
    return _session.ActivePartType == Skin && (!_draft->Skin || IsOneColorSkin(_draft->Skin.Name));
}

// Refreshes the stage only; handlers call RebuildLobbyRightContent after it when a tile, tab or
// label on the panel has to change.
void CardEditor::Preview(std::string_view reaction) const {
    _game.Showroom.Stagings.PreviewDraftAvatarCard(_draft, StageCenterX(), _session.HeadZoom, reaction);
}

void CardEditor::BuildV531PcAvatarCreationWorkshopEditor(Object& panel) const {
    Object& root = AddCard("V531PcAvatarWorkshopRoot", &panel,
                           {.Fill = kCardsRootFill, .Outline = ColGold, .Thickness = 2})
                       ->object();
    BuildHeader(root);
    BuildTabs(root);
    BuildPartGrid(root);
    // The bar takes the strip that BuildPartGrid leaves free for the same types, so both tests
    // must stay alike.
    if (IsMovableFacePart(_session.ActivePartType)) BuildFaceBar(root);
    BuildColorDock(root);
    BuildFooter(root);
}

void CardEditor::BuildHeader(Object& root) const {
    AddButton("BtnWorkshopZoom", &root, _session.HeadZoom ? "🔍 Cận Mặt" : "🧍 Toàn Thân",
              {.At = {0.022f, 0.918f, 0.255f, 0.986f}, .Border = ColCyan, .Size = 11}, [*this] {
                  PlayUiClick();
                  // Flipped before the two calls below, as Preview passes it on at once and the
                  // rebuilt button takes its label from it.
                  _session.HeadZoom = !_session.HeadZoom;
                  Preview();
                  RebuildLobbyRightContent();
              });
    Ref<Text> title;
    SetAnchors(CreateV508HeaderCrestBanner("AvatarWorkshopHdr", &root, "Tạo Avatar", 16, title),
               {0.30f, 0.915f, 0.70f, 0.994f});
    AddButton("BtnWorkshopRandom", &root, "🎲 Ngẫu Nhiên",
              {.At = {0.735f, 0.912f, 0.978f, 0.988f}, .Fill = ColGoldDark, .Border = ColGold},
              [*this] { Randomize(); });
}

void CardEditor::Randomize() const {
    PlayUiCharChange();
    // Cleared because a layered type would otherwise pile up, or lose a part that is picked while
    // worn. This list also holds the movable trinkets, which go too and are not picked anew.
    _draft->TrinketsAboveNeck.clear();
    _draft->TrinketsUpper.clear();
    // Skin, nose, ears, beard, helmet, underwear, gloves, decals and lower trinkets stay as they
    // are.
    for (const AvatarPart type :
         {Eye, Mouth, Hair, Outerwear, Trousers, Shoes, AboveNeckTrinket, UpperTrinket}) {
        const std::vector<std::string> pool = PoolOf(type);
        // An empty pool leaves the type without a new pick. The upper bound given to range is the
        // pool's size, so the draw has to exclude it.
        if (!pool.empty())
            ApplyPartToDraftAvatarCard(*_draft, type,
                                       pool[eng::random().range(0, static_cast<int>(pool.size()))]);
    }
    Preview("character_change");
    RebuildLobbyRightContent();
}

void CardEditor::BuildTabs(Object& root) const {
    for (int i = 0; i < std::ssize(kMainTabs); ++i) {
        const auto tab = static_cast<EditorTab>(i);
        const bool selected = tab == _session.MainTab;
        AddButton(format("PcAvatarMainTab_{0}", i), &root, kMainTabs[i].Label,
                  {.At = RailCell(i, kMainTabs.size(), {kLeft, 0.835f, kRight, 0.905f}, 0.01f),
                   .Fill = selected ? ColGoldDark : Color{0.13f, 0.15f, 0.19f, 0.95f},
                   .Border = selected ? kWhite : ColGold},
                  [*this, tab, type = kMainTabs[i].DefaultType] { SelectMainTab(tab, type); });
    }

    const std::span<const SubTab> subTabs = kMainTabs[static_cast<std::size_t>(_session.MainTab)].SubTabs;
    const int count = static_cast<int>(subTabs.size());
    for (int i = 0; i < count; ++i) {
        const AvatarPart type = subTabs[i].Type;
        const bool selected = type == _session.ActivePartType;
        AddButton(format("PcAvatarSubTab_{0}", static_cast<int>(type)), &root, subTabs[i].Label,
                  {.At = RailCell(i, count, {kLeft, 0.765f, kRight, 0.826f}, 0.008f),
                   .Fill = selected ? ColCyanDark : Color{0.11f, 0.12f, 0.15f, 0.94f},
                   .Border = selected ? kWhite : Color{0.78f, 0.88f, 0.98f, 1},
                   .Size = 11,
                   .Fit = {8, 11}},
                  [*this, type] {
                      PlayUiTab();
                      _session.ActivePartType = type;
                      // Channel and page belonged to the type just left; the new type starts at
                      // its own main channel and on its first page.
                      _session.ColorChannel = MainColorChannel(type);
                      _session.PartPage = 0;
                      RebuildLobbyRightContent();
                  });
    }
}

void CardEditor::SelectMainTab(EditorTab tab, AvatarPart defaultType) const {
    PlayUiTab();
    _session.MainTab = tab;
    _session.ActivePartType = defaultType;
    _session.ColorChannel = MainColorChannel(defaultType);
    _session.PartPage = 0;
    // The head tab alone asks for the close view, and the preview is sent again only if that
    // differs from the present zoom. A zoom set by the header button lasts through changes of
    // sub-tab.
    if (const bool zoom = tab == EditorTab::Head; zoom != _session.HeadZoom) {
        _session.HeadZoom = zoom;
        Preview();
    }
    RebuildLobbyRightContent();
}

void CardEditor::BuildPartGrid(Object& root) const {
    const AvatarPart type = _session.ActivePartType;
    // The lower edge rises from 0.295 to 0.365 to make room for the face bar, which ends at 0.356.
    Object& box = AddCard("WorkshopPartGridBox", &root,
                          {.At = {kLeft, IsMovableFacePart(type) ? 0.365f : 0.295f, kRight, 0.754f},
                           .Fill = {0.06f, 0.07f, 0.09f, 0.95f},
                           .Outline = {0.46f, 0.40f, 0.28f, 0.75f},
                           .Thickness = 1.1f})
                      ->object();
    std::vector<std::string> entries = PoolOf(type);
    // Taken before the empty entry goes in, so the pager's text counts real parts.
    const std::size_t poolSize = entries.size();
    if (IsOptionalPcAvatarPartType(type))
        entries.emplace(entries.begin()); // the tile that takes the type off
    // Pages are counted over the tiles, not the parts: 20 parts and the take-off tile make 21
    // entries and so three pages of ten.
    const PageRange range = ClampPage(_session.PartPage, static_cast<int>(entries.size()), kTilesPerPage);
    for (int i = range.First; i < range.End; ++i) BuildPartTile(box, i - range.First, entries[i]);

    constexpr Anchors::Span kPagerRow{0.01f, 0.132f};
    const auto turnPage = [&](int step) {
        // The target page is worked out at build time and wraps round: from the first of three, a
        // step back gives (0 + 3 - 1) % 3 = 2. Adding PageCount keeps the left side from going
        // negative, where % would give a negative page.
        return [&session = _session, page = (_session.PartPage + range.PageCount + step) % range.PageCount] {
            session.PartPage = page;
            RebuildLobbyRightContent();
        };
    };
    const int pageNumber = _session.PartPage + 1;
    AddButton("PartPgPrev", &box, "◀", {.At = Anchors::Spans({0.18f, 0.30f}, kPagerRow), .Border = ColGold},
              turnPage(-1));
    AddLabel("PartPgLbl", &box,
             IsMultiLayerPcAvatarPartType(type)
                 ? format("Trang {0}/{1} • Đang đeo {2}/6 PK ({3} mẫu PC)", pageNumber, range.PageCount,
                          CountEquippedMultiPartsOnDraft(*_draft, type), poolSize)
                 : format("Trang {0}/{1} ({2} mẫu gốc PC)", pageNumber, range.PageCount, poolSize),
             {.At = Anchors::Spans({0.31f, 0.69f}, kPagerRow), .Size = 11, .Ink = InkGold, .Fit = {8, 11}});
    AddButton("PartPgNext", &box, "▶", {.At = Anchors::Spans({0.70f, 0.82f}, kPagerRow), .Border = ColGold},
              turnPage(1));
}

void CardEditor::BuildPartTile(Object& box, int tile, const std::string& token) const {
    // Two rows of five hold kTilesPerPage tiles. The lower row ends at 0.965 - 0.42 - 0.4 = 0.145,
    // just above the pager, whose top is 0.132.
    constexpr CellGrid kTiles{.Columns = 5,
                              .Left = 0.018f,
                              .Top = 0.965f,
                              .PitchX = 0.1952f,
                              .PitchY = 0.42f,
                              .Width = 0.1832f,
                              .Height = 0.4f};
    const AvatarPart type = _session.ActivePartType;
    const bool on = IsPartEquippedOnDraft(*_draft, type, token);
    const Ref<Image> face =
        AddCard(format("PartTile_{0}", tile), &box,
                {.At = kTiles[tile],
                 .Fill = on ? Color{0.24f, 0.20f, 0.11f, 0.98f} : Color{0.13f, 0.15f, 0.18f, 0.92f},
                 .Outline = on ? ColGold : Color{0.32f, 0.36f, 0.44f, 0.75f},
                 .Thickness = on ? 2.2f : 1});
    MakeTappable(*face, [*this, token] { SelectPart(token); });
    // The take-off tile is lit when the type has nothing on, because IsPartEquippedOnDraft reads
    // an empty token that way.
    if (token.empty()) {
        AddLabel("Clr", &face->object(),
                 IsMultiLayerPcAvatarPartType(type)
                     ? format("✕\nTháo Hết ({0})", CountEquippedMultiPartsOnDraft(*_draft, type))
                     : "✕\nTháo Bỏ",
                 {.Size = 11, .Ink = on ? InkGold : InkWhite});
        return;
    }
    AddIcon("PartIc", &face->object(), ResolveAvatarPartIconSprite(token, static_cast<int>(type)),
            {0.09f, 0.10f, 0.91f, 0.90f});
    if (!on) return;
    // The badge takes no touches, so that a tap on it still counts for the tile beneath.
    const Ref<Image> badge =
        AddCard("EqBadge", &face->object(),
                {.At = {0.66f, 0.70f, 0.96f, 0.96f}, .Fill = ColEmerald, .TakesTouches = false});
    AddLabel("Tx", &badge->object(), "✓", {.Size = 11});
}

void CardEditor::SelectPart(const std::string& token) const {
    PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
    const AvatarPart type = _session.ActivePartType;
    // The returned token becomes the target of later colours. It is empty after a layered part was
    // taken off, and then a colour goes to all parts of the type.
    _session.FocusedAccessoryToken = ApplyPartToDraftAvatarCard(*_draft, type, token);
    if (type == Skin && token != kPlainSkinToken) _session.ColorChannel = 0;
    Preview(ResolvePcTryOnReactionKey(type));
    RebuildLobbyRightContent();
}

void CardEditor::BuildFaceBar(Object& root) const {
    Object& bar = AddCard("FaceUvTransformBar", &root,
                          {.At = {kLeft, 0.288f, kRight, 0.356f},
                           .Fill = {0.10f, 0.12f, 0.16f, 0.96f},
                           .Outline = {0.32f, 0.72f, 0.96f, 0.65f},
                           .Thickness = 1})
                      ->object();
    for (int i = 0; i < std::ssize(kFaceButtons); ++i) {
        AddButton(format("FaceUvBtn_{0}", i), &bar, kFaceButtons[i].Label,
                  {.At = RailCell(i, kFaceButtons.size(), {0.012f, 0.12f, 0.988f, 0.88f}, 0.006f),
                   .Border = ColCyan,
                   .Size = 9,
                   .Fit = {7, 10}},
                  [*this, i] {
                      PlayUiClick();
                      // The type is read when the button is pressed. A nudge changes nothing that
                      // the panel draws, so only the stage is refreshed.
                      NudgeDraftFacePart(*_draft, _session.ActivePartType, kFaceButtons[i].Nudge);
                      Preview();
                  });
    }
}

void CardEditor::BuildColorDock(Object& root) const {
    constexpr CellGrid kChannels{
        .Left = 0.015f, .Top = 0.93f, .PitchY = 0.3f, .Width = 0.17f, .Height = 0.26f};
    // Eight columns and two rows fit: the second row ends at 0.93 - 0.46 - 0.4 = 0.07, level with
    // the third channel button at 0.93 - 0.6 - 0.26. More than 16 colours would need another
    // layout.
    constexpr CellGrid kSwatches{.Columns = 8,
                                 .Left = 0.205f,
                                 .Top = 0.93f,
                                 .PitchX = 0.09875f,
                                 .PitchY = 0.46f,
                                 .Width = 0.08875f,
                                 .Height = 0.4f};
    Object& dock = AddCard("WorkshopColorDock", &root,
                           {.At = {kLeft, 0.116f, kRight, 0.28f},
                            .Fill = {0.07f, 0.08f, 0.10f, 0.96f},
                            .Outline = {0.52f, 0.44f, 0.28f, 0.70f},
                            .Thickness = 1.1f})
                       ->object();
    const bool singleChannel = IsSingleChannelSkin();
    // Written to the session and not just shown, since SelectColor reads the channel from there
    // and the other two buttons are locked.
    if (singleChannel) _session.ColorChannel = 0;
    for (int channel = 0; channel < kColorChannels; ++channel) {
        const bool selected = channel == _session.ColorChannel, locked = singleChannel && channel > 0;
        AddButton(format("ColorChan_{0}", channel), &dock, format("Màu {0}", channel + 1),
                  {.At = kChannels[channel],
                   .Fill = selected ? ColGoldDark : Color{0.14f, 0.16f, 0.20f, locked ? 0.45f : 0.95f},
                   .Border = selected ? kWhite
                             : locked ? ColTextDim
                                      : ColGold,
                   .Size = 10},
                  [&session = _session, channel] {
                      PlayUiClick();
                      session.ColorChannel = channel;
                      RebuildLobbyRightContent();
                  })
            .Button->setInteractable(!locked);
    }

    const bool skinTone = _session.ActivePartType == Skin && _session.ColorChannel == 0;
    // Both palettes must have the same array type, and so the same length, for std::ssize to work
    // on the result.
    const auto& palette = skinTone ? V539PcSkinTonePaletteColors : V531PcAvatarPaletteColors;
    for (int i = 0; i < std::ssize(palette); ++i) {
        const Color color = palette[i];
        const Ref<Image> swatch =
            CreateSprite(format("Swatch_{0}", i), &dock, GetNeutralWhiteRoundedSwatchSprite());
        swatch->setColor(color);
        SetAnchors(swatch, kSwatches[i]);
        // Only the skin's first colour is compared with the swatches; for other parts and channels
        // none is marked.
        const bool current = skinTone && _draft->Skin && IsSameTone(color, _draft->Skin.C1);
        AddOutline(&swatch->object(), current ? ColGold : kWhite.withAlpha(0.72f), current ? 2.4f : 1);
        MakeTappable(*swatch, [*this, color] { SelectColor(color); });
    }
}

void CardEditor::SelectColor(const Color& color) const {
    PlayUiClick();
    ApplyColorToDraftAvatarPart(*_draft, _session.ActivePartType, _session.ColorChannel, color,
                                _session.FocusedAccessoryToken);
    Preview();
    // Only the skin's swatches show the choice; a rebuild for the others would just flicker.
    if (_session.ActivePartType == Skin) RebuildLobbyRightContent();
}

void CardEditor::BuildFooter(Object& root) const {
    constexpr Anchors::Span kRow{0.016f, 0.102f};
    AddActionButton(
        "BtnWorkshopCancel", &root, "Hủy",
        {.At = Anchors::Spans({0.06f, 0.38f}, kRow), .WarmBronze = true, .Icon = kWorkshopBackIcon}, [*this] {
            PlayUiClick();
            _cards.Workshop = AvatarWorkshopState::Deck;
            // The draft may have had a pose of its own.
            _game.Showroom.Shown.ShowroomPoseKey = kPoseOutfit;
            // Called once the pose key is back, so the stage is cleared with the outfit pose
            // already set.
            _game.Showroom.Stagings.ClearDraftAvatarCardPreview(true, StageCenterX());
            RebuildLobbyRightContent();
        });
    AddActionButton("BtnWorkshopNextEmotion", &root, "Hoàn Tất & Chọn Biểu Cảm ▶",
                    {.At = Anchors::Spans({0.42f, 0.94f}, kRow), .Size = 13}, [*this] {
                        PlayUiClick();
                        _cards.Workshop = AvatarWorkshopState::Checkout;
                        // The pose is chosen next, so the stage goes back to the whole figure
                        // before the preview is sent. The draft is not saved here but in the
                        // checkout's Commit.
                        _session.HeadZoom = false;
                        Preview();
                        RebuildLobbyRightContent();
                    });
}

} // namespace lumivex
