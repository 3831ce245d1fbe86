/*
 * Swaps the combat controls for a social overlay while the player is in a running park session,
 * and swaps them back afterwards. The sync method drives everything once per call: it hides the
 * controls, builds the overlay on first need, updates the timer and refills the player list when
 * its visitors have changed. Buttons don't touch the board directly; they change shared room
 * state, which the next sync reads. Leaving works the same way, as the button only changes screens
 * and the overlay is hidden by a later sync that finds the park session over.
 */
#include "ui/hud/park_overlay.h"

#include "battle/battle_controller.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/feeds/scoreboard_feed.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "models/item_icons.h"
#include "ui/hud/control_registry.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/hud.h"
#include "ui/routes/rooms.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>
#include <vector>

namespace lumivex::hud {

using eng::Align;

namespace {

// These are shown again without condition on leaving the park, so a control that is visible only
// at certain moments doesn't belong here.
constexpr std::string_view kCombatKeys[] = {"fire", "leftfire", "ads",   "reload",
                                            "swap", "boss",     "vital", "tabkd"};
/// Hidden in the park too; outside it each frame decides whether they show.
constexpr std::string_view kSituationalKeys[] = {"detonate", "skill0", "skill1", "skill2", "skill3"};

// A key that the registry doesn't know is skipped.
void ShowControls(const HudControlRegistry& controls, std::span<const std::string_view> keys, bool shown) {
    for (const std::string_view key : keys) {
        if (const HudControl* control = controls.Find(key)) Show(control->Rect, shown);
    }
}

/// Changes when anybody comes or goes.
unsigned VisitorsKey(const BattleState& state) {
    // Starting at 1 lets even slot 0 count: no actors give 1, one in slot 0 gives 31, and slots 2
    // and 5 give 1028. The order matters too, and unsigned overflow just wraps.
    unsigned key = 1;
    for (const BotActor& actor : *state.Actors)
        key = key * 31 + static_cast<unsigned>(actor.RemoteOnlineSlotId);
    return key;
}

// The name's prefix is the only mark of an NPC here, and its case matters.
bool IsNpc(const ScoreboardRowData& player) { return player.Name.starts_with("[NPC]"); }

} // namespace

bool ParkOverlay::SyncV512InParkSocialHudOverlay(eng::Object& panel, const Frame& frame) {
    if (!frame.InPark || !frame.State.Match->InBattle) {
        // Covers both a park never visited and an overlay already hidden, so true is returned once
        // per departure and not on each frame outside.
        if (!_root || !_root->active()) return false;
        _root->setActive(false);
        ShowControls(_controls, kCombatKeys, true);
        ForgetPlayers();
        return true;
    }
    // Repeated on each sync and not just on entry, so that a control shown again in the meantime
    // is hidden once more.
    ShowControls(_controls, kCombatKeys, false);
    ShowControls(_controls, kSituationalKeys, false);
    if (!_root) Build(panel);
    _root->setActive(true);
    UpdateStayTimer(frame.State);
    const bool boardOpen = _ui.Rooms().Parks.PlayerBoardOpen;
    _board->setActive(boardOpen);
    const unsigned visitors = VisitorsKey(frame.State);
    // An empty list needs its own test: after ForgetPlayers the visitors may be the same as
    // before, and the key alone would leave the board blank. A closed board costs no refill.
    if (boardOpen && (_rows->childCount() == 0 || visitors != _listedVisitors)) {
        _listedVisitors = visitors;
        ForgetPlayers();
        FillPlayerList(frame.Battle);
    }
    return false;
}

void ParkOverlay::ForgetPlayers() { ClearChildren(_rows); }

/// Everything lies below the top row of the HUD, whose voice, pause and settings buttons stay in use.
void ParkOverlay::Build(eng::Object& panel) {
    // Everything else hangs below this root, so switching it off hides the whole overlay at once.
    _root = AddGroup("V512InParkSocialHudOverlay", &panel);
    const ImageRef stay =
        AddHudCard("ParkStayTopHud", _root, {0.305f, 0.81f, 0.565f, 0.9f}, {0.05f, 0.12f, 0.25f, 0.92f});
    Outlined(Blocking(stay), {0.96f, 0.8f, 0.34f, 0.85f}, 1.3f);
    // This text and the bar's width below are only starting values; the sync that calls Build
    // replaces both through UpdateStayTimer.
    _stayText = AddText("StayTxt", ObjectOf(stay), {0.03f, 0.44f, 0.97f, 0.95f},
                        "Công Viên 1 • Ở trong Công Viên: 00:00 / 30:00 (+500 Vàng +1,000 EXP)",
                        {.Size = 12, .Tint = InkGold, .FitMin = 9, .FitMax = 12});
    const ImageRef track =
        AddHudCard("StayBarTrack", ObjectOf(stay), {0.04f, 0.1f, 0.96f, 0.38f}, {0.02f, 0.06f, 0.13f, 0.95f});
    _stayFill = AddImage("StayBarFill", ObjectOf(track), {0, 0, 0.15f, 1}, {0.24f, 0.88f, 0.46f, 0.98f});
    BuildButtons();

    _board = ObjectOf(Blocking(
        AddHudCard("ParkPlayerBoard", _root, {0.015f, 0.43f, 0.245f, 0.806f}, {0.04f, 0.1f, 0.22f, 0.86f})));
    // Clips the rows that scroll past the edge of the board.
    _board->add<eng::RectangleMask>();
    _boardTitle = AddText("BoardTitle", _board, {0.05f, 0.87f, 0.95f, 0.98f}, "Người chơi trong Công Viên",
                          {.Size = 12, .Tint = InkGold, .Align = Align::MiddleLeft});
    _rows = CreateScrollVertical(_board, {0.03f, 0.03f, 0.97f, 0.85f}, 3);
}

void ParkOverlay::BuildButtons() {
    const auto add = [&](std::string_view name, float left, float right, const GlossyStyle& style,
                         std::function<void()> action) {
        // The action is moved into the click handler because it must outlive this method. The
        // click sound comes first for every button.
        AddGlossyButton(name, _root, {left, 0.819f, right, 0.891f}, style, [action = std::move(action)] {
            PlayUiClick();
            action();
        });
    };
    add("BtnParkTalkNpc", 0.015f, 0.155f, {ColGoldDark, ColGold, "★ Trò Chuyện NPC", 12},
        OpenV512ParkNpcDialogModal);
    // Holds a reference to the flag itself, so the room state must live as long as the button. The
    // board follows at the next sync.
    add("BtnParkToggleBoard", 0.162f, 0.295f, {ColCardActive, ColCyan, "Danh Sách Người", 12},
        [&open = _ui.Rooms().Parks.PlayerBoardOpen] { open = !open; });
    add("BtnParkOpenEmotes", 0.572f, 0.672f, {ColCardActive, ColGold, "★ Động Tác (21)", 12},
        ToggleOriginalGesturePopup);
    add("BtnLeaveParkNow", 0.678f, 0.778f, {{0.54f, 0.16f, 0.18f, 0.95f}, kWhite, "Rời Công Viên", 12},
        [this] { LeavePark(); });
}

void ParkOverlay::UpdateStayTimer(const BattleState& state) {
    // The time starts again at zero after each full period; 95 seconds into one, the text reads
    // 01:35.
    const int seconds = static_cast<int>(std::fmod(state.Setup->ParkStayElapsedSeconds, kParkPeriodSeconds));
    _stayText.Format("{0} • Ở trong Công Viên: {1:00}:{2:00} / 30:00 (+500 Vàng +1,000 EXP)",
                     Untrusted{state.Setup->ActiveParkChannelName}, seconds / 60, seconds % 60);
    // At least 4% stays filled, so the bar remains visible at the start of a period.
    _stayFill->rectangle().setAnchorMax({std::max(Number(seconds) / kParkPeriodSeconds, 0.04f), 1});
}

// The title counts everyone in the blue list except NPCs, while the rows stop at 12 and include
// NPCs: 15 entries with 2 NPCs give a title of 13 above 12 rows.
void ParkOverlay::FillPlayerList(LumivexBattleController& battle) {
    constexpr int kMaxRows = 12;
    std::vector<ScoreboardRowData> blue, red;
    battle.Feeds().Scores().FillScoreboardRows(blue, red);
    _boardTitle.Format("Trong Công Viên ({0} người)", std::ssize(blue) - std::ranges::count_if(blue, IsNpc));
    for (int i = 0; i < std::min(static_cast<int>(blue.size()), kMaxRows); ++i) AddPlayerRow(i, blue[i]);
}

void ParkOverlay::AddPlayerRow(int index, const ScoreboardRowData& player) {
    constexpr float kHeight = 26;
    eng::Object* row = ObjectOf(
        AddHudCard(eng::format("PRow_{0}", index), _rows, CenteredBox(0, 0, 0, kHeight),
                   player.IsLocal ? Color(0.18f, 0.36f, 0.66f, 0.9f) : Color(0.07f, 0.15f, 0.28f, 0.78f)));
    // Gives the scrolling list the same fixed height as the card, so that rows stack evenly.
    row->add<eng::RowHeight>(kHeight);
    AddHudIcon("Cls", row, {0.03f, 0.12f, 0.14f, 0.88f}, LoadOfficialClassBadgeSprite(player.Occupation));
    AddText("Lv", row, {0.16f, 0.05f, 0.34f, 0.95f}, IsNpc(player) ? "NPC" : "Lv.30",
            {.Size = 10, .Tint = IsNpc(player) ? InkGold : InkWhite, .Align = Align::MiddleLeft});
    AddText("Nm", row, {0.35f, 0.05f, 0.97f, 0.95f}, eng::literal(player.Name),
            {.Size = 11,
             .Tint = player.IsLocal ? InkGold : InkWhite,
             .Align = Align::MiddleLeft,
             .FitMin = 8,
             .FitMax = 11});
}

// The tab and view are set before the screen changes, so that the lobby finds the park browser
// already chosen when it appears.
void ParkOverlay::LeavePark() {
    _ui.Lobby().Tab = LobbyTab::Arena;
    _ui.Rooms().View = ArenaView::ParkBrowser;
    ShowScreen(ScreenState::Lobby);
    ShowToast("Đã rời Công Viên về sảnh an toàn (không bị phạt)!");
}

} // namespace lumivex::hud
