/*
 * Builds the widgets that the room screens share, from labels, buttons and inputs to mode
 * medallions, posters, seats, chat and tables. The larger builders are put together from the small
 * ones at the top, so a change to `AddRoomLabel` or `AddRoomButton` reaches nearly all of them.
 * Positions are fractions of the parent. Nothing is remembered here between calls: a builder draws
 * the values it is given, and the caller supplies the callbacks and the text drafts, which must
 * outlive the widgets bound to them.
 */
#include "ui/rooms/room_widgets.h"

#include "content/data_manager.h"
#include "content/maps/map_level.h"
#include "content/occupation.h"
#include "content/sprites/sprite_library.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "models/item_icons.h"
#include "ui/mode_icons.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// The smallest size to which labels, button captions and placeholders may shrink unless a label
// brings its own range.
constexpr int kMinFontSize = 8;

struct MedallionColors {
    Color Body, Disc, Rim, Ribbon;
};
constexpr MedallionColors kActiveMedallion{.Body = {0.44f, 0.3f, 0.88f, 0.96f},
                                           .Disc = {0.28f, 0.22f, 0.56f, 0.98f},
                                           .Rim = {1, 0.88f, 0.34f, 1},
                                           .Ribbon = {0.95f, 0.68f, 0.12f, 1}};
constexpr MedallionColors kIdleMedallion{.Body = {0.32f, 0.25f, 0.18f, 0.86f},
                                         .Disc = {0.44f, 0.37f, 0.3f, 0.96f},
                                         .Rim = {0.86f, 0.78f, 0.64f, 0.92f},
                                         .Ribbon = {0.84f, 0.58f, 0.14f, 0.96f}};

// Gives null for an empty path or before the data manager exists, so callers can try one path
// after another without checks of their own.
Ref<Sprite> PreviewArtwork(std::string_view path) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content && !path.empty() ? content->Sprites().LoadMapPreviewArtworkSprite(path) : nullptr;
}

} // namespace

// Returns a path, not a sprite. The preferred icon is looked up first and the friend icon is named
// when it is absent. Both are string literals, so the view stays valid.
std::string_view room_style::InviteIcon() {
    constexpr std::string_view kInvite = "ui/skinf/skin_button_icon_invite.tga";
    return ArchiveSprite({kInvite}) ? kInvite : "ui/skinf/skin_button_icon_friend.tga";
}

// A plain container without a fill, used to group or clip children within part of the parent.
Object* AddRoomArea(std::string_view name, Object* parent, const Anchors& at) {
    Object* area = CreateFullscreenPanel(name, parent).get();
    SetAnchors(area, at);
    return area;
}

Object* AddRoomWell(std::string_view name, Object* parent, const Anchors& at) {
    return &AddCard(name, parent, {.At = at, .Fill = kWell, .Outline = kBronze, .Thickness = 1})->object();
}

Ref<Text> AddRoomLabel(std::string_view name, Object* parent, std::string_view text,
                       const LabelStyle& style) {
    const Ref<Text> label = AddLabel(name, parent, text, style);
    // A maximum of zero means that the caller set no range. The text then shrinks from its own
    // size down to 8 if needed, while an explicit range such as the {6, 10} of the ready badge is
    // kept.
    if (style.Fit.Max == 0) label->setBestFit(kMinFontSize, style.Size);
    if (style.Font == FontStyle::Bold) label->setFont(ResolveFont(true));
    // Room names and chat lines contain typed text, so anything in them that looks like a tag is
    // shown as it is.
    label->setReadsTags(false);
    // `AddRoomChat` turns this on again for its log.
    label->setOverflowsDown(false);
    SetTextColor(label, style.Ink.Tone);
    return label;
}

// The banner helper hands its text back through the last argument. It is returned so that the
// caller can recolour the title.
Ref<Text> AddRoomBanner(Object* parent, std::string_view title, const Anchors& at) {
    Ref<Text> text;
    SetAnchors(CreateV508HeaderCrestBanner("HeaderBanner", parent, title, 17, text), at);
    return text;
}

Object* AddRoomViewRoot(std::string_view name, Object& panel, std::string_view title, const Color& outline,
                        const Color& titleInk) {
    Object* root =
        &AddCard(name, &panel, {.Fill = {0.1f, 0.11f, 0.135f, 0.96f}, .Outline = outline, .Thickness = 1.6f})
             ->object();
    SetTextColor(AddRoomBanner(root, title, {0.29f, 0.912f, 0.71f, 0.996f}), titleInk);
    return root;
}

LabeledButton AddRoomButton(std::string_view name, Object* parent, std::string_view text, ButtonStyle style,
                            std::function<void()> onClick) {
    // Overwrites any range the caller put in the style: a caption of size 13 may shrink to 8. The
    // style is taken by value, so the caller's copy doesn't change.
    style.Fit = {kMinFontSize, style.Size};
    const LabeledButton button = AddButton(name, parent, text, style, std::move(onClick));
    // Small labels in the body face are hard to read on a bright button.
    button.Label->setFont(ResolveFont(true));
    return button;
}

// Binds the field to `draft` in both directions: it starts with the stored text, and each change
// is written back. A rebuilt panel therefore shows what was typed before.
Ref<InputField> AddRoomInput(std::string_view name, Object* parent, const Anchors& at,
                             std::string_view placeholder, std::string& draft, bool masked) {
    const Ref<InputField> input = CreateLuxuryInput(name, parent, placeholder, draft, masked);
    SetAnchors(input, at);
    // Relies on the child names "PH" and "Text" from `CreateLuxuryInput`. The placeholder may
    // shrink to fit, but typed text keeps one size.
    input->object().find("PH")->get<Text>()->setBestFit(kMinFontSize, 13);
    input->object().find("Text")->get<Text>()->setFontSize(13);
    // The string is captured by reference and must live as long as the field, so pass stored state
    // and not a local.
    input->changed.add([&draft](const std::string& text) { draft = text; });
    return input;
}

// Splits the area's width into `count` cells and returns the one at `index`. Only the left and
// right edges change; the height stays that of the area.
Anchors RoomRailCell(const Anchors& area, int index, int count, float gap) {
    Anchors cell = area;
    GetSymmetricalRailAnchors(index, count, area.X0, area.X1, gap, cell.X0, cell.X1);
    return cell;
}

void BuildRoundPlaygameModeMedallion(std::string_view name, Object* parent, const ModeMedallion& medallion,
                                     std::function<void()> onClick) {
    const MedallionColors& colors = medallion.Active ? kActiveMedallion : kIdleMedallion;
    const SpriteRef circle = GetV48MinimapCircleMaskSprite();
    // The holder takes the whole cell, and the round face sits inside it. The face can then be
    // fitted to its aspect without disturbing the layout of the rail.
    Object* holder = AddRoomArea(std::string(name) + "_Holder", parent, medallion.At);
    const Ref<Image> face = AddIcon(name, holder, circle, {});
    face->setColor(colors.Body);
    Object* body = &face->object();
    // Keeps the circle round when the cell is wider than it is high.
    body->add<AspectFitter>();

    const Ref<Image> disc = AddIcon("Disc", body, circle, {0.08f, 0.1f, 0.92f, 0.94f});
    disc->setColor(colors.Disc);
    AddIcon("GoldRim", body, GetV48GoldenOrbRimBezelSprite(), {0.06f, 0.08f, 0.94f, 0.96f})
        ->setColor(colors.Rim);
    // The question mark appears only for `Any` and only if that has no icon. Another mode without
    // an icon shows an empty disc, and its ribbon still names it.
    if (const Ref<Sprite> icon =
            ResolveCoreModeIconSprite(LumivexDataManager::Instance(), medallion.EngineMode))
        AddIcon("Ic", &disc->object(), icon, {0.16f, 0.2f, 0.84f, 0.88f});
    else if (medallion.EngineMode == GameMode::Any)
        AddRoomLabel("AllQ", &disc->object(), "?",
                     {.At = {0.1f, 0.18f, 0.9f, 0.92f}, .Size = 24, .Ink = ColRarityGreen});

    // Added after the disc and the rim so that it lies over their lower edge.
    const Ref<Image> ribbon = AddCard("Ribbon", body,
                                      {.At = {0.02f, 0, 0.98f, 0.31f},
                                       .Fill = colors.Ribbon,
                                       .Outline = {0.32f, 0.16f, 0.04f, 0.95f},
                                       .Thickness = 1});
    const Ref<Text> label =
        AddLabel("Lbl", &ribbon->object(), medallion.Ribbon, {.Size = 10, .Fit = {7, 11}});
    AddOutline(&label->object(), {0.18f, 0.08f, 0.02f, 0.95f}, 1);

    // The flag is copied and the callback is moved in, because `medallion` may be a temporary of
    // the caller that is gone by the time of the tap. An empty callback is allowed.
    MakeTappable(*face, [playsCue = medallion.PlaysCue, onClick = std::move(onClick)] {
        if (playsCue) PlayUiTab();
        if (onClick) onClick();
    });
}

// Tries the map's own small picture where the record has only a minimap, then the recorded
// preview, then the loading picture. The result is null if none of them loads or there is no map.
Ref<Sprite> MapPreviewSprite(const MapLevelRecord* map) {
    if (!map) return {};
    // The record of a map without a preview names its minimap, which is no picture to choose by.
    if (map->PreviewTexPath == map->MinimapTexPath) {
        // The file name is made from the lower-case code, so a code "AB1" looks for
        // "skinc_smallmap_ab1.tga".
        if (const Ref<Sprite> own =
                PreviewArtwork(format("ui/mapsandbg/previewmaps/skinc_smallmap_{0}.tga", lower(map->Code))))
            return own;
    }
    // If no own picture was found above, this path is still the minimap, which is better than no
    // picture.
    const Ref<Sprite> preview = PreviewArtwork(map->PreviewTexPath);
    return preview ? preview : PreviewArtwork(map->LoadingTexPath);
}

// May be null. The map form then writes the title on the card instead.
Ref<Sprite> RandomMapSprite() {
    return PreviewArtwork("ui/mapsandbg/previewmaps/skinc_smallmap_level_random.tga");
}

Ref<Sprite> ParkIconSprite() {
    // The archive is searched only if this sprite is absent.
    if (const SpriteRef icon = LoadV508UiSprite("ui_v512_pc_park_icon")) return icon;
    return ArchiveSprite({"ui/skinf/skin_gam_parkicon.tga", "ui/skinf/skin_sign_icon03.tga"});
}

Object* AddRoomPoster(std::string_view name, Object* parent, const RoomPoster& poster) {
    Object* frame =
        &AddCard(name, parent, {.At = poster.At, .Fill = kWell, .Outline = poster.Outline, .Thickness = 1.8f})
             ->object();
    Object* clip = AddRoomArea("PosterClip", frame, {0.03f, 0.012f, 0.97f, 0.988f});
    // The art is scaled to cover the area, so it can be larger than the frame. The mask cuts off
    // the rest.
    clip->add<RectangleMask>();
    CreateAspectCoverRawImage("PosterArt", clip, poster.Art, kWhite, poster.Aspect);
    // Lies in the clipped area and is added after the art, so it darkens the picture behind the
    // caption.
    const Ref<Image> shade = CreateImage("CaptionShade", clip, kShade);
    SetAnchors(shade, {0, 0, 1, poster.ShadeHeight});
    AddRoomLabel("Caption", &shade->object(), poster.Caption,
                 {.At = {0.06f, 0.05f, 0.94f, 0.95f}, .Size = 11, .Align = Align::MiddleLeft});
    return frame;
}

void FillRoomSeat(Object* plate, const RoomSeat& seat) {
    // `Right` ends the seat's content early, which leaves the remaining width of the plate free
    // for the caller's own controls.
    Object* content = AddRoomArea("Seat", plate, {0, 0, seat.Right, 1});
    // An occupation outside the known range gets the badge of the nearest end instead of a failed
    // lookup.
    AddIcon(
        "ClassBadge", content,
        LoadOfficialClassBadgeSprite(std::clamp(seat.Occupation, Occupation::Guardian, Occupation::Chemist)),
        {0.015f, 0.12f, 0.135f, 0.88f});
    constexpr Anchors kCrown{0.59f, 0.2f, 0.675f, 0.8f};
    // A host's name ends at 0.59, where the crown begins. Without a crown it may run on to 0.675,
    // just short of the ready badge at 0.685.
    AddRoomLabel("Name", content, seat.Name,
                 {.At = {0.15f, 0.04f, seat.IsHost ? kCrown.X0 : kCrown.X1, 0.96f},
                  .Size = 12,
                  .Ink = seat.IsLocal ? ColGold : kWhite,
                  .Align = Align::MiddleLeft});
    if (seat.IsHost) {
        if (const Ref<Sprite> crown = ArchiveSprite({kHostIcon}))
            AddIcon("HostCrown", content, crown, kCrown);
        else
            AddRoomLabel("HostCrown", content, "★", {.At = kCrown, .Ink = ColGold});
    }
    // The badge takes no touches, so it doesn't block taps meant for the plate beneath it.
    const Ref<Image> badge =
        AddCard("ReadyBadge", content,
                {.At = {0.685f, 0.2f, 0.98f, 0.8f},
                 .Fill = seat.Ready ? Color(0.12f, 0.58f, 0.26f, 1) : Color(0.3f, 0.32f, 0.36f, 1),
                 .TakesTouches = false});
    AddRoomLabel("Txt", &badge->object(), seat.Ready ? "✓ SẴN SÀNG" : "CHỜ",
                 {.At = {0.03f, 0, 0.97f, 1}, .Size = 10, .Fit = {6, 10}});
}

// Stacks slots downwards: index 3 spans 0.58 to 0.659, with a gap of 0.008 to its neighbours.
// Index 9 ends at 0.058, and a further slot would reach below the list, so ten fit.
Object* AddSquadSlot(std::string_view name, Object* list, int index, const Color& fill) {
    constexpr float kTop = 0.92f, kPitch = 0.087f, kHeight = 0.079f;
    const float top = kTop - kPitch * static_cast<float>(index);
    // The first slot gets the highlight and the outline, so the caller has to put the player's own
    // entry there.
    const bool own = index == 0;
    return &AddCard(name, list,
                    {.At = {0.025f, top - kHeight, 0.975f, top},
                     .Fill = own ? ColCardActive : fill,
                     .Outline = ColGold,
                     .Thickness = own ? 1.6f : 0})
                ->object();
}

// Draws the given state and doesn't flip it. The callback has to change the flag and have the
// button built again.
void AddReadyToggle(std::string_view name, Object* parent, const Anchors& at, bool ready,
                    std::function<void()> onClick) {
    const Color fill = ready ? Color(0.12f, 0.62f, 0.28f, 1) : Color(0.84f, 0.52f, 0.12f, 1);
    AddRoomButton(name, parent, ready ? "✓ Sẵn sàng" : "Sẵn sàng", {.At = at, .Fill = fill, .Size = 13},
                  std::move(onClick));
}

// Puts the log above a row with the input and the send button. `onSend` gets no text; it has to
// read `draft`, which the input keeps up to date.
void AddRoomChat(Object* parent, const RoomChatBox& box, const std::vector<std::string>& log,
                 std::string& draft, std::function<void()> onSend) {
    Object* area = AddRoomArea("RoomChat", parent, box.At);
    Object* well = AddRoomWell(box.Name, area, {0, box.InputHeight + 0.03f, 1, 1});
    // Long lines push the oldest ones out at the top.
    Object* clip = AddRoomArea("Clip", well, {0.03f, 0.04f, 0.97f, 0.96f});
    clip->add<RectangleMask>();
    // Takes the newest lines only. With 16 in the log and 8 to show it copies the last 8, and with
    // 5 it copies all 5. The minimum keeps the start from falling before the beginning of a short
    // log.
    const std::vector<std::string> lines(
        log.end() - std::min(std::ssize(log), static_cast<std::ptrdiff_t>(box.ShownLines)), log.end());
    // The text is aligned to the bottom and may overflow, so the newest line stays in sight while
    // the mask hides what doesn't fit.
    AddRoomLabel("ChatLog", clip, join(lines, "\n"),
                 {.Size = 11, .Ink = ColTextDim, .Align = Align::LowerLeft, .Font = FontStyle::Normal})
        ->setOverflowsDown(true);
    const Ref<InputField> input =
        AddRoomInput(box.InputName, area, {0, 0, 0.76f, box.InputHeight}, box.Placeholder, draft);
    const LabeledButton send =
        AddRoomButton(box.SendName, area, "Gửi", {.At = {0.775f, 0, 1, box.InputHeight}, .Fill = ColEmerald},
                      std::move(onSend));
    // The return key acts like a tap on the send button, so both take the same path.
    PressOnReturn(input, send.Button);
}

// The column edges are fractions of the bar. Pass the same columns to `AddRoomTableRow` and give
// the rows the same width, or titles and cells won't line up.
void AddRoomTableHeader(std::string_view name, Object* table, const Anchors& at,
                        std::span<const RoomColumn> columns) {
    constexpr float kMargin = 0.004f;
    Object* bar = &AddCard(name, table, {.At = at, .Fill = {0.22f, 0.16f, 0.1f, 0.96f}})->object();
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const RoomColumn& column = columns[i];
        AddRoomLabel(format("Col_{0}", i), bar, column.Title,
                     {.At = {column.From + kMargin, 0, column.To - kMargin, 1},
                      .Size = 12,
                      .Ink = ColGold,
                      .Align = column.Align});
    }
}

void AddRoomTableRow(std::string_view name, Object* table, std::span<const RoomColumn> columns,
                     const RoomTableRow& row, std::function<void()> onClick) {
    constexpr float kMargin = 0.005f;
    // A row without cells is an empty plate that fills up the table. It has no tap handler, and
    // its callback is dropped.
    if (row.Cells.empty()) {
        AddCard(name, table, {.At = row.At, .Fill = kRowEmpty});
        return;
    }
    // Stripes follow the parity of the row's index, so index 0 is an even row. A selected row uses
    // the highlight instead.
    const Color idle = row.Index % 2 == 0 ? kRowEven : kRowOdd;
    const Ref<Image> plate = AddCard(name, table,
                                     {.At = row.At,
                                      .Fill = row.Selected ? ColCardActive : idle,
                                      .Outline = row.Selected ? ColGold : kBronze,
                                      .Thickness = row.Selected ? 1.8f : 0.8f});
    // The loop runs over the columns, so a row that isn't empty needs at least as many cells as
    // there are columns.
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const RoomColumn& column = columns[i];
        AddRoomLabel(format("V_{0}", i), &plate->object(), row.Cells[i].Text,
                     {.At = {column.From + kMargin, 0.04f, column.To - kMargin, 0.96f},
                      .Size = 12,
                      .Ink = row.Cells[i].Ink,
                      .Align = column.Align,
                      .Fit = {9, 12}});
    }
    MakeTappable(*plate, std::move(onClick));
}

// Asks for a password and hands it to `enter`, which runs only on confirmation. `modals` is
// captured by reference and must outlive the dialog.
void OpenRoomPasswordModal(ModalShell& modals, std::string_view roomName,
                           std::function<void(std::string)> enter) {
    const Ref<Object> body =
        modals.CreateModalShell("NHẬP MẬT MÃ PHÒNG", Anchors::Spans({0.3f, 0.7f}, {0.28f, 0.76f}));
    // Without a dialog there is nothing to fill, and `enter` isn't called.
    if (!body) return;
    AddRoomLabel("LockedRoomName", body, "🔒 " + std::string(roomName),
                 {.At = {0.05f, 0.68f, 0.95f, 0.92f}, .Size = 16, .Ink = ColGold});
    // Made without `AddRoomInput`, because the password isn't tied to a stored draft. It exists
    // only in the field until it is confirmed.
    const Ref<InputField> input = CreateLuxuryInput("InpJoinRoomPass", body, "Mật mã", "", true);
    SetAnchors(input, {0.1f, 0.42f, 0.9f, 0.62f});
    const auto confirm = [&modals, input, enter = std::move(enter)] {
        // The text is copied out before the dialog and its field are closed.
        std::string password = input->text();
        PlayUiClick();
        // Closing comes before `enter`, so a dialog that `enter` opens isn't the one that gets
        // closed.
        modals.CloseActiveModal();
        enter(std::move(password));
    };
    const LabeledButton enterRoom = AddActionButton("BtnJoinRoomPassOk", body, "✓ XÁC NHẬN",
                                                    {.At = {0.28f, 0.08f, 0.72f, 0.28f}}, confirm);
    PressOnReturn(input, enterRoom.Button);
}

} // namespace lumivex
