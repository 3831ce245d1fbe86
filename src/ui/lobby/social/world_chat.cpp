/*
 * Takes in chat lines, keeps them in one log and draws them in two views: a compact dock and a
 * full modal. A stored line reaches the views through a refresh on the next frame, which reads the
 * log again under the current filter. Both views share the filter, the send channel, the megaphone
 * switch and the draft, so a control changes that state and then rebuilds its view instead of
 * patching widgets. A submitted draft goes to the cloud service when one is signed in, and
 * straight into the log otherwise. Each builder must create its feed and input field before the
 * steps that fill or wire them.
 */
#include "ui/lobby/social/world_chat.h"

#include "battle/battle_controller.h"
#include "battle/player/avatar_gestures.h"
#include "battle/player/player_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_setup.h"
#include "engine/task.h"
#include "engine/text.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "progression/player_limits.h"
#include "progression/profiles/class_slot.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/busy_scope.h"
#include "ui/shell/modal_shell.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// One filter tab, shared by both views; the dock has less room and takes the shorter label.
struct FilterTab {
    // Empty means no filter, so lines of every channel are shown.
    std::optional<ChatChannel> Channel;
    std::string_view DockLabel, ModalLabel;
};
// The dock and the modal both build their tabs in this order. System can be read through a tab
// although it has no entry among the send labels.
constexpr std::array<FilterTab, 5> kFilterTabs{{
    {std::nullopt, "Tất Cả", "Tất Cả Kênh"},
    {ChatChannel::World, "Thế Giới", "Kênh Thế Giới"},
    {ChatChannel::Room, "Phòng", "Kênh Phòng"},
    {ChatChannel::Guild, "Guild", "Kênh Quân Đoàn"},
    {ChatChannel::System, "Hệ Thống", "Hệ Thống"},
}};
constexpr int kFilterTabCount = static_cast<int>(kFilterTabs.size());

/// By channel; players cannot send on the system channel.
constexpr std::array<std::string_view, 3> kSendChannelLabels{"Kênh: Thế Giới ▾", "Kênh: Phòng ▾",
                                                             "Kênh: Guild ▾"};

// Each phrase becomes a button of the modal that sends it at once, without a stop in the input
// field for editing.
constexpr std::array<std::string_view, 4> kQuickPhrases{
    "Tuyển đội đi Viễn Chinh săn Boss!", "Ra Công Viên nhảy múa trò chuyện đi!",
    "Lập team chiến Lạc Viên Zombie!", "Mua bán Vũ Khí Cam trên Đấu Giá!"};

// Hex digits without the leading #, which RichLine adds.
struct NameColors {
    std::string_view System, Megaphone, Player;
};
constexpr NameColors kModalNameColors{"FFB870", "FFE878", "7FD8FF"},
    kDockNameColors{"FFC278", "FFEC82", "8BE0FF"};

// Gives the channel tag and the sender separate colors and leaves the message in the label's own
// ink. The system channel is tested before the megaphone: with the dock's colors, a megaphone line
// on World gets a FFEC82 name, while one on System gets FFC278.
std::string RichLine(const V511WorldChatEntry& line, const NameColors& colors) {
    const ChatChannelTag tag = GetV511ChatChannelTag(line.Channel, line.IsMegaphone);
    const std::string_view nameColor = line.Channel == ChatChannel::System ? colors.System
                                       : line.IsMegaphone                  ? colors.Megaphone
                                                                           : colors.Player;
    return format("<color=#{0}>{1}</color> <color=#{2}>{3}:</color> {4}", hexColor(tag.Color), tag.Text,
                  nameColor, InlineLiteral(line.Sender), InlineLiteral(line.Text));
}

// The prefix must bring its own trailing space, since none is added between it and the sender.
std::string BannerText(std::string_view prefix, const MegaphoneState& latest) {
    return format("{0}{1}: {2}", prefix, InlineLiteral(latest.Sender), InlineLiteral(latest.Text));
}

// The tier is padded to two digits, so tier 7 asks for skin_junxian_icon_07.tga.
Ref<Sprite> RankIcon(int tier) {
    return ArchiveSprite({format("ui/skinf/skin_junxian_icon_{0:00}.tga", tier)});
}

Ref<Sprite> MegaphoneIcon() {
    return ArchiveSprite({"ui/skinf/lobby/loudspeaker_gold.tga", "ui/skinf/lobby/loudspeaker.tga"});
}

// Returns the card's own object, not a new child, so content parented to the result is cut off at
// the card's edges.
Object* Clipped(const Ref<Image>& card) {
    card->object().add<RectangleMask>();
    return &card->object();
}

/// Gold while it is on.
ButtonStyle ToggleStyle(bool on, ButtonStyle off) {
    // The style is taken by value and only its fill and border change; the caller's position and
    // text sizes stay as given.
    if (on) off.Fill = ColGoldDark, off.Border = ColGold;
    return off;
}

// Both pointers may be null. The name saved for the class in play comes first; a blank name, or no
// game systems, falls back to the active character's name.
std::string SenderName(const LumivexGameSystems* systems, const LumivexBattleController* battle) {
    if (systems) {
        // Outside a battle no class is selected, so the Guardian slot supplies the name.
        const Occupation occupation =
            battle ? battle->State().Setup->SelectedOccupation : Occupation::Guardian;
        const std::string& name = systems->SavedClassSlots[occupation].Name;
        if (!blank(name)) return name;
    }
    return ActiveCharacterName(kDefaultPlayerName);
}

} // namespace

// The single entry for new lines, whether they were sent locally or arrived from elsewhere. It
// stores the line first and only then touches widgets, because the feeds are drawn from the log
// and not from these arguments.
void WorldChat::PushWorldChatMessage(int channel, std::string_view sender, int rankTier,
                                     std::string_view message, bool isMegaphone) {
    // Null means the log kept nothing, so neither the banner nor the feeds have anything new to
    // show.
    const V511WorldChatEntry* line = _log.Add(channel, sender, rankTier, message, isMegaphone);
    if (!line) return;
    // The banner takes the text from the stored entry, so it matches what the feeds show even
    // where the log's text differs from the argument.
    if (isMegaphone) _ui.Lobby().LatestMegaphone = {.Sender = std::string(sender), .Text = line->Text};
    RefreshV511StageTopWorldChatTicker();
    // With no feed built there is nothing to redraw, as a view fills itself from the log when it
    // opens. The pending flag limits a burst of lines to one routine.
    if ((_dockFeed || _modalFeed) && !_feedRefreshPending) _ui.run(RefreshFeedsNextFrame());
}

// A whole history arrives line by line within one frame, and is drawn once.
Routine WorldChat::RefreshFeedsNextFrame() {
    // Holds the flag until the routine ends, including at the early return below, so that a later
    // line can schedule the next refresh.
    const BusyScope pending(_feedRefreshPending);
    co_await nextFrame();
    if (_dockFeed) FillDockFeed();
    if (!_modalFeed) co_return;
    // A player who has scrolled up to read stays there.
    constexpr float kNearBottom = 0.02f;
    // The scroll view sits on the parent of the feed's content object. Its state must be read
    // before FillModalFeed, which replaces the rows and with them the content height.
    const Ref<ScrollView> scroll = _modalFeed->parent()->get<ScrollView>();
    const bool overflows = _modalFeed->rectangle()->height() > scroll->object().rectangle()->height();
    // Position 0 is the bottom, where the newest line is. At 0.015 the view follows new lines; at
    // 0.3 it is left alone. A feed shorter than its frame cannot have been scrolled, so it counts
    // as following.
    const bool following = !overflows || scroll->position() <= kNearBottom;
    FillModalFeed();
    if (following) scroll->setPosition(0);
}

// Sends the trimmed draft on the current send channel. A draft of spaces alone counts as empty and
// only raises the toast. The channel and the megaphone switch keep their values for the next
// message.
void WorldChat::SubmitV511LocalChatDraft(View from) {
    const std::string text = trim(_v511ChatDraftInput);
    if (text.empty()) return ShowToast("Hãy nhập nội dung tin nhắn trước khi gửi!");
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    LumivexBattleController* battle = LumivexBattleController::Instance();
    const std::string sender = SenderName(systems, battle);
    // Without game systems the sender is shown with rank 1.
    const int rankTier = systems ? systems->MilitaryRankTier : 1;
    const int channel = static_cast<int>(_v511ChatSendChannel);
    PlayUiClick();
    // A text that names a gesture also plays it on the avatar, but only during a battle. The
    // message is still sent either way.
    if (const std::string_view gesture = ResolveGestureClipFromChatText(text); battle && !gesture.empty())
        battle->Player().Gestures().TriggerOriginalAvatarGesture(gesture);

    // Cleared before sending, because KeepUnsent takes a non-empty draft as a sign of new typing.
    // It must also precede the rebuild, which fills the new input field from the draft.
    _v511ChatDraftInput.clear();
    LumivexCloudOnlineService* cloud = SignedInCloud();
    // The service sends each line back to its sender, so that only a line that arrived is shown.
    if (!cloud)
        PushWorldChatMessage(channel, sender, rankTier, text, _v511ChatUseMegaphone);
    else
        _ui.run(KeepUnsent(
            cloud->Lobby().SendOnlineWorldChatAsync(channel, _v511ChatUseMegaphone, sender, rankTier, text),
            text));
    // The modal is rebuilt after every submission. From the dock this happens only while the Arena
    // tab shows the world hub, since RebuildView then replaces the lobby's whole right side.
    if (from == View::Modal ||
        (_ui.Lobby().Tab == LobbyTab::Arena && _ui.Rooms().View == ArenaView::WorldHub))
        RebuildView(from);
}

// Puts a message back when sending it failed. The text is taken by value because the caller has
// returned by the time the reply arrives.
Routine WorldChat::KeepUnsent(Task<bool> sending, std::string text) {
    const bool sent = co_await sending;
    // What the player has typed meanwhile goes first.
    if (sent || !_v511ChatDraftInput.empty()) co_return;
    // The draft is set apart from the widget, so the text survives even if no input field exists
    // now; the next one built starts with it.
    _v511ChatDraftInput = text;
    if (_draftInput) _draftInput->setText(text);
}

// Builds the view anew, so that labels, highlights and feed all reflect the shared state. Anything
// that must outlive this has to be kept in a member, as the draft is.
void WorldChat::RebuildView(View view) {
    if (view == View::Modal)
        OpenV511ExpandedWorldChatModal();
    else
        RebuildLobbyRightContent();
}

void WorldChat::ChooseFilter(std::optional<ChatChannel> filter, View view) {
    PlayUiClick();
    _v511ChatChannelFilter = filter;
    // Choosing a channel to read also selects it for sending. All and System leave the send
    // channel alone: after Guild, then System, the player reads system lines while messages still
    // go to Guild.
    if (filter && filter != ChatChannel::System) _v511ChatSendChannel = *filter;
    RebuildView(view);
}

void WorldChat::CycleSendChannel(View view) {
    PlayUiClick();
    const std::size_t next = static_cast<std::size_t>(_v511ChatSendChannel) + 1;
    // The modulus is the number of labels, which keeps System out of the cycle: World 0, Room 1,
    // Guild 2, then 3 % 3 gives World again. The filter does not change with it.
    _v511ChatSendChannel = static_cast<ChatChannel>(next % kSendChannelLabels.size());
    RebuildView(view);
}

void WorldChat::ToggleMegaphone(View view) {
    PlayUiClick();
    _v511ChatUseMegaphone = !_v511ChatUseMegaphone;
    RebuildView(view);
}

// Creates the field with the current draft in it, which is how half-typed text survives a rebuild
// or a move from the dock to the modal.
void WorldChat::AddDraftInput(std::string_view name, Object* parent, std::string_view placeholder,
                              const Anchors& at) {
    const Ref<InputField> input = CreateLuxuryInput(name, parent, placeholder, _v511ChatDraftInput);
    SetAnchors(input, at);
    // Holds the field built last, so opening the modal over the dock redirects it. Restored text
    // and the Return key wiring go to this field.
    _draftInput = input;
    // Copies every edit into the draft, which is what gets submitted. The handler captures this
    // object, so it must outlive the field.
    input->changed.add([this](const std::string& typed) { _v511ChatDraftInput = typed; });
}

// The megaphone bar and the feed well are built before FillDockFeed, which writes into both. The
// controls come last and read the shared state for their labels.
void WorldChat::BuildV511AuthenticWorldChatDock(Object& parent) {
    _log.EnsureV511WorldChatSeeded();
    Object* dock = Clipped(AddCard("V511WorldChatDock", &parent,
                                   {.At = {0.008f, 0.008f, 0.736f, 0.37f},
                                    .Fill = {0.08f, 0.09f, 0.11f, 0.93f},
                                    .Outline = {0.86f, 0.7f, 0.32f, 0.88f},
                                    .Thickness = 1.5f}));
    BuildDockMegaphoneBar(dock);
    for (int i = 0; i < kFilterTabCount; ++i) {
        const std::optional<ChatChannel> channel = kFilterTabs[i].Channel;
        const Anchors at = RailCell(i, kFilterTabCount, {0.012f, 0.664f, 0.988f, 0.806f}, 0.008f);
        AddButton(format("ChatTab_{0}", i), dock, kFilterTabs[i].DockLabel,
                  ToggleStyle(channel == _v511ChatChannelFilter, {.At = at, .Fit = {10, 12}}),
                  [this, channel] { ChooseFilter(channel, View::Dock); });
    }
    const Ref<Image> well = AddCard(
        "ChatFeedWell", dock, {.At = {0.012f, 0.228f, 0.988f, 0.648f}, .Fill = {0.05f, 0.06f, 0.08f, 0.9f}});
    const auto expand = [this] {
        PlayUiClick();
        OpenV511ExpandedWorldChatModal();
    };
    // The whole well opens the modal. The row bands inside it are created with touches off so that
    // they do not take the tap.
    MakeTappable(*well, expand, Button::Transition::None);
    _dockFeed = Clipped(well);
    FillDockFeed();
    BuildDockControls(dock);
}

void WorldChat::BuildDockMegaphoneBar(Object* dock) {
    Object* bar = Clipped(AddCard("LoaTheGioiBar", dock,
                                  {.At = {0.012f, 0.824f, 0.988f, 0.98f},
                                   .Fill = {0.22f, 0.15f, 0.06f, 0.96f},
                                   .Outline = {0.95f, 0.76f, 0.25f, 0.55f},
                                   .Thickness = 1}));
    AddIcon("HornIc", bar, MegaphoneIcon(), {0.012f, 0.12f, 0.056f, 0.88f});
    // The label sits in its own masked viewport. With wrapping off, a long announcement stays on
    // one line and is cut before it reaches the expand button.
    const Ref<Object> viewport = CreateFullscreenPanel("HornViewport", bar);
    SetAnchors(viewport, {0.062f, 0.08f, 0.808f, 0.92f});
    viewport->add<RectangleMask>();
    // Left empty here; FillDockFeed sets the text through RefreshMegaphoneBanners.
    _dockBanner = AddLabel("HornMsg", viewport, "", {.Align = Align::MiddleLeft});
    _dockBanner->setWraps(false);
    AddButton("BtnExpandWorldChat", bar, "Mở Rộng",
              {.At = {0.818f, 0.1f, 0.99f, 0.9f},
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 11,
               .Fit = {9, 12},
               .Icon = "ui/skinf/skin_menu_2_message.tga"},
              [this] {
                  PlayUiClick();
                  OpenV511ExpandedWorldChatModal();
              });
}

// Either banner may be absent, as the dock and the modal are built independently. Both show the
// same latest announcement, each with its own prefix.
void WorldChat::RefreshMegaphoneBanners() const {
    const MegaphoneState& latest = _ui.Lobby().LatestMegaphone;
    if (_dockBanner) _dockBanner->setText(BannerText("[Loa Thế Giới] ", latest));
    if (_modalBanner) _modalBanner->setText(BannerText("[LOA THẾ GIỚI] ", latest));
}

// Shows the newest four lines that pass the filter, oldest at the top. The dock has no scrolling;
// earlier lines are read in the modal.
void WorldChat::FillDockFeed() {
    constexpr int kRows = 4;
    RefreshMegaphoneBanners();
    ClearChildren(_dockFeed);
    const std::vector<V511WorldChatEntry> lines = _log.Filtered(_v511ChatChannelFilter);
    const int count = static_cast<int>(lines.size()), shown = std::min(count, kRows);
    for (int row = 0; row < shown; ++row) {
        const V511WorldChatEntry& line = lines[count - shown + row];
        // Row tops fall at 0.98, 0.735, 0.49 and 0.245. Each band is 0.232 high, which leaves a
        // gap of 0.013 and puts the last bottom at 0.013. Changing kRows means changing this step
        // as well.
        const float top = 0.98f - 0.245f * static_cast<float>(row);
        // The megaphone tint wins over the stripes. Stripes follow the row and not the message, so
        // a line can change shade as it moves up.
        const Color fill = line.IsMegaphone ? Color(0.24f, 0.16f, 0.04f, 0.55f)
                           : row % 2 == 0   ? Color(0.14f, 0.16f, 0.19f, 0.42f)
                                            : Color(0.09f, 0.1f, 0.12f, 0.28f);
        Object* band =
            &AddCard(format("RowBand_{0}", row), _dockFeed,
                     {.At = {0.008f, top - 0.232f, 0.992f, top}, .Fill = fill, .TakesTouches = false})
                 ->object();
        AddIcon("Rk", band, RankIcon(line.RankTier), {0.008f, 0.1f, 0.042f, 0.9f});
        AddLabel(format("Msg_{0}", row), band, RichLine(line, kDockNameColors),
                 {.At = {0.048f, 0.04f, 0.99f, 0.96f},
                  .Ink = {0.96f, 0.99f, 1},
                  .Align = Align::MiddleLeft,
                  .Fit = {11, 13}})
            ->setOverflowsDown(false);
    }
}

void WorldChat::BuildDockControls(Object* dock) {
    constexpr float kBottom = 0.024f, kTop = 0.21f;
    AddButton(
        "BtnCycleSendCh", dock, kSendChannelLabels[static_cast<std::size_t>(_v511ChatSendChannel)],
        {.At = {0.012f, kBottom, 0.2f, kTop}, .Fill = ColCardActive, .Border = ColCyan, .Fit = {10, 12}},
        [this] { CycleSendChannel(View::Dock); });
    AddDraftInput("InpWorldChat", dock, "Nhập tin nhắn Chat Thế Giới...", {0.21f, kBottom, 0.706f, kTop});
    const LabeledButton megaphone =
        AddButton("BtnToggleLoa", dock, _v511ChatUseMegaphone ? "Loa: BẬT" : "Loa Vàng",
                  ToggleStyle(_v511ChatUseMegaphone,
                              {.At = {0.716f, kBottom, 0.848f, kTop}, .Size = 11, .Fit = {9, 12}}),
                  [this] { ToggleMegaphone(View::Dock); });
    AttachAuthenticButtonIcon(megaphone.Button, megaphone.Label, MegaphoneIcon(), false);
    const LabeledButton send = AddActionButton("BtnSendWorldChat", dock, "GỬI ➤",
                                               {.At = {0.858f, kBottom, 0.988f, kTop}, .Size = 13},
                                               [this] { SubmitV511LocalChatDraft(View::Dock); });
    // Needs the field that AddDraftInput has just stored in _draftInput, so it must stay after
    // that call.
    PressOnReturn(_draftInput, send.Button);
}

// Opens the modal and also serves as its rebuild, so a change of filter, channel or megaphone runs
// all of it again.
void WorldChat::OpenV511ExpandedWorldChatModal() {
    _log.EnsureV511WorldChatSeeded();
    const Ref<Object> body = _ui.Modals().CreateModalShell("CHAT THẾ GIỚI & LOA VÀNG — CỘNG ĐỒNG LUMIVEX VN",
                                                           Anchors::Spans({0.06f, 0.94f}, {0.07f, 0.93f}));
    // Without a shell there is no parent to build on, and the members of an earlier modal are left
    // as they were.
    if (!body) return;
    Object* banner = &AddCard("ExpandedLoaBanner", body,
                              {.At = {0.022f, 0.79f, 0.978f, 0.878f},
                               .Fill = {0.24f, 0.15f, 0.04f, 0.97f},
                               .Outline = ColGold,
                               .Thickness = 1.4f})
                          ->object();
    AddIcon("Ic", banner, MegaphoneIcon(), {0.014f, 0.12f, 0.064f, 0.88f});
    _modalBanner = AddLabel(
        "Tx", banner, "",
        {.At = {0.074f, 0.08f, 0.985f, 0.92f}, .Size = 14, .Align = Align::MiddleLeft, .Fit = {11, 14}});
    _modalBanner->setOverflowsDown(false);
    for (int i = 0; i < kFilterTabCount; ++i) {
        const std::optional<ChatChannel> channel = kFilterTabs[i].Channel;
        const Anchors at = RailCell(i, kFilterTabCount, {0.022f, 0.692f, 0.978f, 0.782f}, 0.01f);
        AddButton(
            format("ExpChatTab_{0}", i), body, kFilterTabs[i].ModalLabel,
            ToggleStyle(channel == _v511ChatChannelFilter, {.At = at, .Fill = ColCardActive, .Size = 13}),
            [this, channel] { ChooseFilter(channel, View::Modal); });
    }
    Object* frame =
        Clipped(AddCard("ExpChatFeedFrame", body,
                        {.At = {0.022f, 0.242f, 0.978f, 0.678f}, .Fill = {0.03f, 0.06f, 0.14f, 0.96f}}));
    _modalFeed = CreateScrollVertical(frame, {0.012f, 0.02f, 0.988f, 0.98f}, 5);
    FillModalFeed();
    // Done after filling, so that the modal opens at the newest line. A rebuild therefore also
    // returns to the bottom, unlike the refresh for incoming lines.
    _modalFeed->parent()->get<ScrollView>()->setPosition(0);
    BuildModalControls(body);
}

// Draws every line that passes the filter, in the log's order, and adds the time that the dock
// leaves out. It does not move the scroll view; callers decide that.
void WorldChat::FillModalFeed() {
    RefreshMegaphoneBanners();
    ClearChildren(_modalFeed);
    int position = 0;
    for (const V511WorldChatEntry& line : _log.Filtered(_v511ChatChannelFilter)) {
        const Color fill =
            line.IsMegaphone ? Color(0.22f, 0.15f, 0.05f, 0.92f) : Color(0.06f, 0.13f, 0.25f, 0.9f);
        Object* row = &AddListCard(format("ChatRow_{0}", position++), _modalFeed, 46,
                                   {.Fill = fill, .TakesTouches = false})
                           ->object();
        AddIcon("Rk", row, RankIcon(line.RankTier), {0.01f, 0.12f, 0.048f, 0.88f});
        AddLabel("Tx", row,
                 format("<color=#8EA8C8>[{0}]</color> {1}", line.TimeLabel, RichLine(line, kModalNameColors)),
                 {.At = {0.056f, 0.08f, 0.988f, 0.92f},
                  .Size = 14,
                  .Ink = kWhite,
                  .Align = Align::MiddleLeft,
                  .Fit = {11, 14},
                  .Font = FontStyle::Normal})
            ->setOverflowsDown(false);
    }
}

void WorldChat::BuildModalControls(Object* body) {
    constexpr int kPhraseCount = static_cast<int>(kQuickPhrases.size());
    for (int i = 0; i < kPhraseCount; ++i) {
        AddButton(format("QuickChat_{0}", i), body, kQuickPhrases[i],
                  {.At = RailCell(i, kPhraseCount, {0.022f, 0.148f, 0.978f, 0.226f}, 0.008f),
                   .Border = ColCyan,
                   .Fit = {10, 12},
                   .Subject = std::string(kQuickPhrases[i])},
                  [this, i] {
                      // The phrase replaces the current draft and then takes the normal path, so
                      // it obeys the chosen channel and megaphone switch like typed text.
                      _v511ChatDraftInput = kQuickPhrases[i];
                      SubmitV511LocalChatDraft(View::Modal);
                  });
    }
    constexpr float kBottom = 0.03f, kTop = 0.132f;
    AddButton("ExpSendChBtn", body, kSendChannelLabels[static_cast<std::size_t>(_v511ChatSendChannel)],
              {.At = {0.022f, kBottom, 0.205f, kTop}, .Fill = ColCardActive, .Border = ColCyan, .Size = 13},
              [this] { CycleSendChannel(View::Modal); });
    AddDraftInput("ExpInpWorldChat", body, "Nhập tin nhắn chat Thế Giới...", {0.215f, kBottom, 0.688f, kTop});
    AddButton("ExpLoaToggle", body, _v511ChatUseMegaphone ? "★ Loa Vàng: BẬT" : "📣 Loa Vàng: TẮT",
              ToggleStyle(_v511ChatUseMegaphone, {.At = {0.698f, kBottom, 0.835f, kTop}}),
              [this] { ToggleMegaphone(View::Modal); });
    const LabeledButton send =
        AddActionButton("ExpSendChatBtn", body, "GỬI CHAT ➤", {.At = {0.845f, kBottom, 0.978f, kTop}},
                        [this] { SubmitV511LocalChatDraft(View::Modal); });
    SendOnReturn(_draftInput, send.Button);
}

void WorldChat::BuildV511StageTopWorldChatTicker(Object& stageParent) {
    _log.EnsureV511WorldChatSeeded();
    const Ref<Image> bar = AddCard("V511StageWorldChatTicker", &stageParent,
                                   {.At = {0.148f, 0.912f, 0.992f, 0.99f},
                                    .Fill = {0.09f, 0.1f, 0.13f, 0.92f},
                                    .Outline = {0.96f, 0.78f, 0.3f, 0.85f},
                                    .Thickness = 1.2f});
    // Kept in a member so that the refresh method can reach the bar later. That method tests it
    // first, since lines can arrive before a bar is built.
    _v511StageTopTickerGo = Clipped(bar);
    AddIcon("HornIc", _v511StageTopTickerGo, MegaphoneIcon(), {0.02f, 0.12f, 0.115f, 0.88f});
    AddLabel("TickerTxt", _v511StageTopTickerGo, "", {.At = {0.128f, 0.08f, 0.822f, 0.92f}, .Fit = {10, 13}});
    const Ref<Image> pill = AddCard("ChatBtnPill", _v511StageTopTickerGo,
                                    {.At = {0.832f, 0.14f, 0.984f, 0.86f}, .Fill = ColGoldDark});
    AddLabel("Txt", &pill->object(), "Chat", {.Size = 11, .Ink = InkGold});
    // The handler is attached to the whole bar; the pill gets none of its own.
    MakeTappable(*bar, [this] {
        PlayUiClick();
        OpenV511ExpandedWorldChatModal();
    });
    RefreshV511StageTopWorldChatTicker();
}

void WorldChat::RefreshV511StageTopWorldChatTicker() const {
    if (_v511StageTopTickerGo) _v511StageTopTickerGo->setActive(false);
}

} // namespace lumivex
