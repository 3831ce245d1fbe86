/*
 * Draws the gem workshop for avatar cards and carries out what its buttons ask for. Each build
 * settles the target card first, then fills the left side with the inlay or the inheritance view,
 * and the right side with the card picker and the gem bag. Taps that merely choose something store
 * it and rebuild the panel; taps that spend or move something call a rule on the player and hand
 * the outcome to Conclude. The chosen cards are kept in the shared lobby state, while the view,
 * the socket and the gem belong to the panel.
 */
#include "ui/lobby/workshop/gem_inlay_panel.h"

#include "content/catalogs/avatar_card.h"
#include "engine/text.h"
#include "progression/cards/card_gems.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slots.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/workshop/workshop_widgets.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/avatar_card_tile.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <utility>

namespace lumivex {

using namespace eng;
using Sound = MobileSoundSynthesizer;

namespace {

/// The target while the catalog has no cards.
constexpr int kPlaceholderCardSid = 1001;
constexpr Color kNeutralOutline{0.28f, 0.3f, 0.36f, 1};
// Ends at 0.895, just below the two tabs, which start at 0.908.
constexpr Anchors kViewArea{0.02f, 0.015f, 0.98f, 0.895f};
/// In fractions of the altar.
constexpr std::array<glm::vec2, kCardSockets> kSocketCenters{
    {{0.184f, 0.585f}, {0.816f, 0.585f}, {0.184f, 0.305f}, {0.816f, 0.305f}, {0.5f, 0.17f}}};

// How far a success reaches: Stock redraws the panel, Hero refreshes the showroom hero as well.
enum class Changes { Stock, Hero };

/// Shows the rule's message; only a success plays the cue and redraws.
void Conclude(const LobbyServices& game, const Outcome& outcome, void (Sound::*cue)(), Changes changes) {
    ShowToast(outcome.Message);
    if (!outcome) return;
    PlayCue(cue);
    if (changes == Changes::Hero) game.Showroom.Stage.RefreshShowroomHero();
    RefreshHeaderAndPanel();
}

// Makes a tap handler that stores a value and redraws. The field is captured by reference and
// written long after the build, so it has to be a member or lobby state, never a local. The value
// is fixed when the button is made. T is deduced from both arguments, so their types must match
// exactly.
template <class T> std::function<void()> Choose(T& field, T value) {
    return [&field, value] {
        field = value;
        RebuildLobbyRightContent();
    };
}

Object* AddBackdrop(std::string_view name, Object* frame, Sprite* art, const Color& plain) {
    const Ref<Image> image = CreateSprite(name, frame, art);
    if (!art) image->setColor(plain);
    SetAnchors(image, kViewArea);
    return &image->object();
}

/// False when the art is missing and the button keeps its plain look.
bool ApplyFaceArt(const LabeledButton& button, std::string_view path) {
    const Ref<Sprite> art = ArchiveSprite({path});
    if (!art) return false;
    button.Face->setSprite(art);
    button.Face->setKind(Image::Kind::Simple);
    return true;
}

void BuildAttributes(Object* altar, const GemAttributes& sums) {
    const std::array<std::pair<std::string_view, int>, 4> rows{
        {{"STA", sums.Sta}, {"VIT", sums.Vit}, {"DEF", sums.Def}, {"Regen", sums.Regen}}};
    Object* box = AddDarkBox("GemAttributes", altar, {0.06f, 0.765f, 0.94f, 0.98f});
    AddLabel("Title", box, "Thuộc tính", {.At = {0, 0.7f, 1, 0.98f}, .Size = 12, .Ink = InkGold});
    for (int i = 0; i < std::ssize(rows); ++i) {
        Object* row = AddWell(format("Attr_{0}", rows[i].first), box,
                              GridSlot(i, {2, 2}, {0.03f, 0.07f, 0.97f, 0.68f}, {0.03f, 0.05f}));
        AddLabel("K", row, rows[i].first,
                 {.At = {0.07f, 0, 0.5f, 1}, .Size = 11, .Align = Align::MiddleLeft});
        AddLabel("V", row, format("+{0}", rows[i].second),
                 {.At = {0.5f, 0, 0.93f, 1}, .Size = 11, .Ink = InkGreen, .Align = Align::MiddleRight});
    }
}

void AddSocketGlow(Object* socket) {
    // The glow reaches 14% beyond the socket on each side. Without the art an outline takes its
    // place, so the selection shows either way.
    if (const Ref<Sprite> glow = ArchiveSprite({"ui/skinf/skin_hecheng_icon01_light_01.tga"}))
        AddIcon("Glow", socket, glow, {-0.14f, -0.14f, 1.14f, 1.14f});
    else
        AddOutline(socket, ColCyan, 2);
}

} // namespace

void GemInlayPanel::BuildPcAvatarCardGemInlayPanel(const LobbyServices& game, Object& parent) {
    const CardList cards = ListWorkshopCards(game);
    // This may be null. The card widget receives the null, while sockets and rules work with the
    // placeholder number in _target.
    const AvatarCardDefinition* target = FindTargetCard(game, cards, _ui.Lobby().Workshop.Cards.TargetSid);
    // Has to be set before the views and the strip are built, because they read _target and not
    // the stored choice.
    _target = target ? target->Sid : kPlaceholderCardSid;

    Object* frame = AddDarkBox("GemInlayLeft", &parent, {0.005f, 0.01f, 0.56f, 0.99f});
    AddChoiceButton("TabKham", frame, "Khảm", _view == View::Inlay, {.At = {0.02f, 0.908f, 0.492f, 0.985f}},
                    Choose(_view, View::Inlay));
    AddChoiceButton("TabKeThua", frame, "Kế thừa", _view == View::Inherit,
                    {.At = {0.508f, 0.908f, 0.98f, 0.985f}}, Choose(_view, View::Inherit));
    if (_view == View::Inlay)
        BuildInlayView(game, frame, target);
    else
        BuildInheritView(game, frame, cards);
    BuildMaterialStrip(game, parent, cards);
    BuildGemBag(game, parent);
}

void GemInlayPanel::BuildInlayView(const LobbyServices& game, Object* frame,
                                   const AvatarCardDefinition* target) {
    const int sid = _target;
    Object* altar = AddBackdrop("RuneAltar", frame, ArchiveSprite({"ui/skinf/skin_hecheng_bg01.tga"}),
                                {0.08f, 0.09f, 0.11f, 0.96f});
    BuildAttributes(altar, game.Player.Gems().GetCardPcDisplayAttributes(sid));
    // Custom overrides are applied just when the card on show is the one in use. The level badge
    // comes from the saved slot of the current class, so it stays the same whichever card is
    // shown.
    CreateAuthenticAvatarCardWidget(
        "CenterCard", altar, target,
        {.At = {0.32f, 0.27f, 0.68f, 0.74f},
         .ApplyCustomOverrides = sid == ResolveActiveAvatarCardSid(game),
         .LevelBadge = game.Player.Slots().GetSavedClassSlot(game.Occupation()).Level});
    for (int socket = 0; socket < kCardSockets; ++socket) BuildSocket(game, altar, socket);

    constexpr Anchors::Span kFootRow{0.02f, 0.105f};
    AddLabel("FeeLbl", altar, "Phí", {.At = Anchors::Spans({0.02f, 0.11f}, kFootRow), .Size = 12});
    // The fee depends on the level of the gem chosen in the bag, not on the card or the socket, so
    // it changes with a tap in BuildGemBag.
    AddLabel("Fee", AddDarkBox("FeeBox", altar, Anchors::Spans({0.12f, 0.35f}, kFootRow)),
             format("{0:N0} G", GetGemEmbedFee(_bagLevel)), {.Size = 12, .Ink = InkGold});
    // The handler fixes the card at the build but reads the socket and the gem at the tap. They
    // still match the screen, because each change to them is followed by a redraw.
    const LabeledButton embed =
        AddButton("BtnKham", altar, "Khảm",
                  {.At = Anchors::Spans({0.68f, 0.97f}, kFootRow),
                   .Fill = ColGoldDark,
                   .Size = 13,
                   .Subject = format("{0} {1} {2} {3}", sid, _socket, _bagColor, _bagLevel)},
                  [this, game, sid] {
                      Conclude(game, game.Player.Gems().TryEmbedGemOnCard(sid, _socket, _bagColor, _bagLevel),
                               &Sound::PlayUiGemEmbed, Changes::Hero);
                  });
    // This art carries its own caption.
    if (ApplyFaceArt(embed, "ui/skinf/skin_hecheng_button1_normal.tga")) embed.Label->setText("");
}

// Draws a socket in one of three states: locked with a drill button, empty and tappable, or filled
// with a remove button. A filled tile takes no tap, but it can still carry the glow, as _socket
// stays where it was after a gem is embedded.
void GemInlayPanel::BuildSocket(const LobbyServices& game, Object* altar, int socket) {
    constexpr glm::vec2 kHalfSize{0.085f, 0.075f};
    const int sid = _target;
    CardGems& gems = game.Player.Gems();
    const bool open = gems.IsCardSocketUnlocked(sid, socket), selected = socket == _socket;
    // Worked out for the lowest socket, centred at (0.5, 0.17): the tile spans 0.415 to 0.585
    // across and 0.095 to 0.245 up. Its button then spans 0.39 to 0.61 across and 0.015 to 0.089
    // up, which fits between the fee box and the embed button in the foot row.
    const glm::vec2 min = kSocketCenters[socket] - kHalfSize, max = kSocketCenters[socket] + kHalfSize;
    const Anchors below{min.x - 0.025f, min.y - 0.08f, max.x + 0.025f, min.y - 0.006f};
    const Ref<Sprite> art = open ? ArchiveSprite({"ui/skinf/skin_hecheng_icon02_01.tga"})
                                 : ArchiveSprite({"ui/skinf/skin_hecheng_icon04.tga",
                                                  "ui/skinf/skin_common_background06_lock04.tga"});
    const Ref<Image> tile = AddSquare(format("Socket_{0}", socket), altar, art, {min.x, min.y, max.x, max.y});
    Object* well = &tile->object();

    if (!open) {
        // With neither lock picture at hand, the outline still marks the place of the socket.
        if (!art) AddOutline(well, kNeutralOutline, 1.1f);
        // The new socket becomes the chosen one before Conclude redraws, so it appears selected at
        // once. After a failure the earlier choice stands.
        const auto drill = [this, game, sid, socket] {
            const Outcome outcome = game.Player.Gems().TryDrillCardSocket(sid, socket);
            if (outcome) _socket = socket;
            Conclude(game, outcome, &Sound::PlayUiGemEmbed, Changes::Stock);
        };
        // The result is not needed here: the caption stays on top of the art, unlike that of the
        // embed button.
        ApplyFaceArt(AddButton(format("Drill_{0}", socket), altar, "Đục",
                               {.At = below, .Size = 11, .Subject = std::to_string(sid)}, drill),
                     "ui/skinf/skin_hecheng_buy_normal.tga");
        return;
    }
    if (selected) AddSocketGlow(well);
    // Holds colour and level packed into one number. Less than 1 means an empty socket; a higher
    // value is taken apart by GemIn further down.
    const int value = gems.GetOrCreateCardGems(sid)[socket];
    if (value < 1) {
        AddLabel("Txt", well, "Ngọc", {.Size = 10});
        AddLabel(format("SocketState_{0}", socket), altar, selected ? "Đang chọn" : "Trống",
                 {.At = below, .Size = 11, .Ink = selected ? ColCyan : kWhite});
        MakeTappable(*tile, Choose(_socket, socket));
        return;
    }
    const Gem gem = GemIn(value);
    AddIcon("Gem", well, ArchiveSprite({ResolveGemIconPath(gem.Color, gem.Level)}),
            {0.14f, 0.14f, 0.86f, 0.86f});
    // Removal goes by the socket this button stands under, not by _socket, so a gem can be taken
    // out without choosing its socket first.
    AddButton(format("Remove_{0}", socket), altar, format("Gỡ Lv.{0}", gem.Level),
              {.At = below, .Fill = ColCrimson, .Size = 11, .Subject = format("{0} {1}", sid, value)},
              [game, sid, socket] {
                  Conclude(game, game.Player.Gems().TryRemoveGemFromCard(sid, socket), &Sound::PlayUiClick,
                           Changes::Hero);
              });
}

void GemInlayPanel::BuildInheritView(const LobbyServices& game, Object* frame, const CardList& cards) {
    // A reference into the lobby state, so the default picked below is stored and CycleSource goes
    // on from there.
    int& sourceSid = _ui.Lobby().Workshop.Cards.SourceSid;
    // Replaces a source that is unset or has become the target. With cards 11 and 12, a source of
    // 12 turns into 11 once 12 is the target. If there is no other card, the value stays as it is.
    if (sourceSid < 1 || sourceSid == _target) {
        if (const AvatarCardDefinition* other = FirstOtherCard(cards, _target)) sourceSid = other->Sid;
    }
    const AvatarCardDefinition* source = FindListed(cards, sourceSid);
    const AvatarCardDefinition* target = FindListed(cards, _target);

    // Two pictures are tried in turn; if both are missing, AddBackdrop falls back to the plain
    // colour.
    Ref<Sprite> art = LoadV508UiSprite("ui_v532_forge_pedestal_bg");
    if (!art) art = ArchiveSprite({"ui/skinf/skin_chuancheng_bg02.tga"});
    Object* forge = AddBackdrop("InheritMachineBg", frame, art, {0.08f, 0.1f, 0.14f, 0.94f});
    AddLabel("Hint", forge, "Kế thừa 100% ngọc & khe đã đục: Thẻ Nguồn ══▶ Thẻ Đích",
             {.At = {0.03f, 0.88f, 0.97f, 0.98f}, .Size = 12, .Ink = InkGold, .Fit = {9, 12}});

    constexpr Anchors::Span kLeft{0.05f, 0.43f}, kRight{0.57f, 0.95f}, kTiles{0.35f, 0.86f},
        kNames{0.22f, 0.33f};
    // When the source is not in the list, the target card fills its tile, and the button below
    // shows a general caption instead of a name.
    CreateAuthenticAvatarCardWidget("SrcCard", forge, source ? source : target,
                                    {.At = Anchors::Spans(kLeft, kTiles)});
    // Placed in the gap between the two tiles, from 0.43 to 0.57. Wrapping is off because the
    // arrow would otherwise break in so narrow a space.
    AddLabel("Arrow", forge, "══▶",
             {.At = Anchors::Spans({kLeft.To, kRight.From}, kTiles), .Size = 16, .Ink = InkGold})
        ->setWraps(false);
    CreateAuthenticAvatarCardWidget("DstCard", forge, target, {.At = Anchors::Spans(kRight, kTiles)});
    // The list is copied into the handler, so a tap steps through the cards this view was built
    // from.
    AddButton("BtnCycleSource", forge, source ? "Nguồn: " + literal(source->DisplayName) : "Đổi Thẻ Nguồn",
              {.At = Anchors::Spans(kLeft, kNames), .Fit = {8, 11}}, [this, cards] { CycleSource(cards); });
    AddLabel("TargetName", forge, target ? "Đích: " + literal(target->DisplayName) : "Thẻ Đích",
             {.At = Anchors::Spans(kRight, kNames), .Ink = InkGold, .Fit = {8, 11}});
    // Both ids are captured by value. The handler moves gems between the cards this button was
    // drawn for, even if the shared choice has changed since.
    AddActionButton(
        "BtnInheritGems", forge, format("KẾ THỪA NGỌC ({0:N0} G)", kGemInheritGold),
        {.At = {0.18f, 0.04f, 0.82f, 0.17f}, .Size = 13, .Subject = format("{0} {1}", sourceSid, _target)},
        [game, from = sourceSid, to = _target] {
            Conclude(game, game.Player.Gems().TryInheritAvatarCardGems(from, to), &Sound::PlayUiGemCompound,
                     Changes::Hero);
        });
}

void GemInlayPanel::CycleSource(const CardList& cards) {
    // The steps below need two cards: an empty list would mean a division by zero, and with a
    // single card the skip would come back to the target.
    if (cards.size() < 2) {
        ShowToast("Cần ít nhất 2 Thẻ Avatar để kế thừa!");
        return;
    }
    int& sourceSid = _ui.Lobby().Workshop.Cards.SourceSid;
    const auto current = std::ranges::find(cards, sourceSid, &AvatarCardDefinition::Sid);
    // Takes the card after the current source, or the first one if the source is not listed, and
    // steps over the target. With cards 11, 12 and 13 and target 12, a source of 11 first gives
    // index 1, which is the target, so index 2 is taken: 13. From 13 the index is 3, which wraps
    // to 0: 11.
    std::size_t next = current == cards.end() ? 0 : static_cast<std::size_t>(current - cards.begin()) + 1;
    if (cards[next % cards.size()]->Sid == _target) ++next;
    sourceSid = cards[next % cards.size()]->Sid;
    RebuildLobbyRightContent();
}

void GemInlayPanel::BuildMaterialStrip(const LobbyServices& game, Object& parent, const CardList& cards) {
    constexpr int kPerPage = 3;
    constexpr Anchors::Span kPicker{0.09f, 0.62f};
    const PlayerState& player = game.Player;
    Object* strip = AddDarkBox("GemBagTop", &parent, {0.57f, 0.74f, 0.995f, 0.99f});
    AddLabel("Stock", strip,
             format("Mũi khoan: {0}  |  Thuốc Gỡ: {1}  |  Vàng: {2:N0}", player.SocketDrillCount,
                    player.UnbindCardCount, player.LocalGold),
             {.At = {0.03f, 0.66f, 0.97f, 0.95f}, .Size = 11, .Ink = InkGold, .Fit = {8, 11}});

    // PickerSid remembers the card the page was last set for. The page follows the target only
    // when the two differ; otherwise each rebuild would undo a tap on the arrows.
    CardChoice& choice = _ui.Lobby().Workshop.Cards;
    int& page = choice.TargetPage;
    // Also for a card that was chosen elsewhere.
    if (std::exchange(choice.PickerSid, _target) != _target) {
        // The seventh card has index 6 and lands on page 6 / 3 = 2. A card that is not listed
        // counts as one past the end, which can give a page too many; the clamp below deals with
        // that.
        const auto picked = std::ranges::find(cards, _target, &AvatarCardDefinition::Sid);
        page = static_cast<int>(picked - cards.begin()) / kPerPage;
    }
    // Has to run before page is used, since the list may have become shorter since the page was
    // stored.
    const int pages = ClampPage(page, static_cast<int>(cards.size()), kPerPage).PageCount;
    // The arrows wrap around: with three pages, back from page 0 gives (0 + 2) % 3 = 2, and
    // forward from page 2 gives 0.
    if (pages > 1) {
        AddButton("PickPrev", strip, "◀", {.At = Anchors::Spans({0.015f, 0.115f}, kPicker)},
                  Choose(page, (page + pages - 1) % pages));
        AddButton("PickNext", strip, "▶", {.At = Anchors::Spans({0.885f, 0.985f}, kPicker)},
                  Choose(page, (page + 1) % pages));
    }
    // The wide margin keeps the cards clear of the arrows, which end at 0.115 and start again at
    // 0.885.
    const float margin = pages > 1 ? 0.125f : 0.025f;
    for (int i = 0; i < kPerPage && page * kPerPage + i < std::ssize(cards); ++i) {
        const AvatarCardDefinition& card = *cards[page * kPerPage + i];
        // Stores the choice and leaves _target alone; the rebuild resolves it through
        // FindTargetCard.
        AddChoiceButton(format("PickCard_{0}", i), strip, literal(card.DisplayName), card.Sid == _target,
                        {.At = RailCell(i, kPerPage, Anchors::Spans({margin, 1 - margin}, kPicker), 0.01f),
                         .Size = 10,
                         .Fit = {7, 10}},
                        Choose(choice.TargetSid, card.Sid));
    }
}

void GemInlayPanel::BuildGemBag(const LobbyServices& game, Object& parent) {
    Object* bag = AddDarkBox("GemBagGrid", &parent, {0.57f, 0.01f, 0.995f, 0.725f});
    AddLabel("Title", bag, "Túi Ngọc (Chạm chọn để Khảm / Ghép 3 -> Lv+1)",
             {.At = {0.03f, 0.905f, 0.97f, 0.985f}, .Size = 11, .Ink = InkGold, .Fit = {8, 11}});
    for (int i = 0; i < kGemColors * kGemLevels; ++i) {
        // Each colour fills one run of levels. Levels count from 1 but the stock array from 0,
        // hence the level - 1 below. The first index past the first run gives colour 1, level 1.
        const int color = i / kGemLevels, level = i % kGemLevels + 1;
        const int count = game.Player.OwnedGems[color][level - 1];
        const bool selected = color == _bagColor && level == _bagLevel;
        // Selection outranks stock in the outline, and a gem the player has none of can be chosen
        // too.
        Object* cell =
            AddDarkBox(format("Gem_{0}_{1}", color, level), bag,
                       GridSlot(i, {kGemLevels, kGemColors}, {0.03f, 0.17f, 0.97f, 0.895f}, {0.018f, 0.018f}),
                       selected    ? ColCyan
                       : count > 0 ? ColGold
                                   : kNeutralOutline,
                       selected ? 2.2f : 1.1f);
        AddIcon("Icon", cell, ArchiveSprite({ResolveGemIconPath(color, level)}), {0.14f, 0.3f, 0.86f, 0.94f});
        AddLabel("Txt", cell, format("Lv{0} x{1}", level, count),
                 {.At = {0.02f, 0.02f, 0.98f, 0.3f},
                  .Size = 10,
                  .Ink = count > 0 ? kWhite : ColTextDim.withAlpha(0.6f),
                  .Fit = {7, 10}});
        // Two fields change together, so Choose does not fit here; both are set before the one
        // rebuild. The cell must carry an Image, as the result of get is dereferenced unchecked.
        MakeTappable(*cell->get<Image>(), [this, color, level] {
            _bagColor = color;
            _bagLevel = level;
            RebuildLobbyRightContent();
        });
    }
    // Acts on loose gems and names no card, so Stock is enough and the showroom hero is left
    // alone.
    AddButton("BtnCompoundGem", bag, format("Ghép 3 {0} Lv.{1}", GetGemColorName(_bagColor), _bagLevel),
              {.At = {0.03f, 0.022f, 0.56f, 0.148f},
               .Fill = ColEmerald,
               .Fit = {8, 11},
               .Subject = format("{0} {1}", _bagColor, _bagLevel)},
              [this, game] {
                  Conclude(game, game.Player.Gems().TryCompoundGem(_bagColor, _bagLevel), &Sound::PlayUiClick,
                           Changes::Stock);
              });
    AddButton("BtnBuyDrill", bag, format("Mua Mũi Khoan ({0} LX)", kDrillStars),
              {.At = {0.58f, 0.022f, 0.97f, 0.148f}, .Fill = ColGoldDark, .Fit = {8, 11}, .Subject = "drill"},
              [game] {
                  Conclude(game, game.Player.Gems().TryBuySocketDrill(), &Sound::PlayUiClick, Changes::Stock);
              });
}

} // namespace lumivex
