/*
 * Turns the cloud's live rooms into a filtered table of expedition squads and takes the player
 * from the selected row into that squad, or straight into its raid when that is under way. Each
 * `Build` derives the rows anew, settles which one is selected and draws filter, table and buttons
 * from the result; click handlers change the filter or the selection and then ask for the lobby's
 * right content to be rebuilt. Joining copies a row into a coroutine, writes its stage and
 * difficulty into the shared expedition state and waits for the connection. The player may have
 * moved on during that wait, so the visit and the view are checked before anything more is done.
 */
#include "ui/rooms/squad_browser.h"

#include "battle/battle_controller.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud_service.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/rooms/stage_book.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

using enum SquadFilter::Difficulty;

// The table has this many plates whatever the list holds. With 3 squads, plates 3 to 7 stay empty;
// a ninth squad is kept in `_rows` but gets no plate.
constexpr int kShownRows = 8;
/// By `SquadFilter::Difficulty`.
constexpr std::string_view kDifficultyNames[] = {"Tất cả", "Thường", "Tinh Anh"};
// Each column starts where the one before it ends. `CellsOf` must return its cells in this same
// order, since a cell does not say which column it belongs to.
constexpr RoomColumn kColumns[] = {{"Số", 0.01f, 0.09f},
                                   {"Trạng", 0.09f, 0.19f},
                                   {"Tên đội", 0.19f, 0.39f, Align::MiddleLeft},
                                   {"Đội trưởng", 0.39f, 0.54f, Align::MiddleLeft},
                                   {"Thoát", 0.54f, 0.65f},
                                   {"Phó bản", 0.65f, 0.83f, Align::MiddleLeft},
                                   {"Độ khó", 0.83f, 0.91f},
                                   {"Người", 0.91f, 0.99f}};

std::string NameOf(SquadFilter::Difficulty difficulty) {
    return std::string(kDifficultyNames[static_cast<int>(difficulty)]);
}

// All three conditions must hold. With `Normal` wanted, `filter.Wanted == Elite` is false, so only
// rows whose `Elite` is false pass; `All` skips that comparison.
bool Passes(const ExpeditionRoomRow& row, const SquadFilter& filter) {
    const auto has = [](const std::string& text, const std::string& part) {
        // The part is trimmed, so a space typed after a name does not hide the match.
        return blank(part) || containsCaseless(text, trim(part));
    };
    return (filter.Wanted == All || row.Elite == (filter.Wanted == Elite)) && has(row.Host, filter.Host) &&
           has(row.MapTitle, filter.Map);
}

// Eight cells for the eight entries of `kColumns`; a column added there needs a cell here. The
// lock is put before the name only in this text, so that `row.Name` stays plain for the password
// dialog and the squad's state.
std::vector<RoomCell> CellsOf(const ExpeditionRoomRow& row) {
    return {{format("{0:000}", row.Number)},
            {row.Playing ? "Đang đấu" : "Chờ", ColRarityGreen},
            {row.Locked ? "🔒 " + row.Name : row.Name},
            {row.Host},
            {"0%"},
            {row.MapTitle},
            {NameOf(row.Elite ? Elite : Normal), ColGold},
            {row.Players}};
}

} // namespace

// Keeps the order of `liveRooms`. The filter runs on the finished row rather than on the room, so
// it searches the texts as they are shown: a room without a host name is found by `kLeaderName`.
std::vector<ExpeditionRoomRow> BuildExpeditionRoomRows(std::span<const CloudRoomDto> liveRooms,
                                                       const SquadFilter& filter, LumivexDataManager* dm) {
    // Fetched once for all rooms; a room's stage is the position of its map in this list.
    const std::vector<int> bossMaps = GetMapIndicesForCoreMode(dm, GameMode::BossRaid);
    std::vector<ExpeditionRoomRow> rows;
    for (int i = 0; i < std::ssize(liveRooms); ++i) {
        const CloudRoomDto& room = liveRooms[i];
        if (room.curPlayers <= 0 || !equalCaseless(room.category, kCategoryBoss)) continue;
        // A room without a number gets one from its place in the unfiltered list,
        // `kFirstRoomNumber + 4` at `i` = 4, so changing the filter does not renumber it. The
        // player count is cut off at `kSquadSize`, and the maximum is held between `kMinRoomSize`
        // and `kSquadSize`.
        ExpeditionRoomRow row{.Number = room.roomNo > 0 ? room.roomNo : kFirstRoomNumber + i,
                              .Name = room.roomName.empty() ? kDefaultSquadName : room.roomName,
                              .Host = room.hostName.empty() ? kLeaderName : room.hostName,
                              .MapTitle = room.mapTitle.empty()
                                              ? MapTitleOfIndex(dm, room.mapIndex, kUnknownBossMapTitle)
                                              : room.mapTitle,
                              .Players = format("{0}/{1}", std::min(room.curPlayers, kSquadSize),
                                                std::clamp(room.maxPlayers, kMinRoomSize, kSquadSize)),
                              .Elite = IsEliteRaid(room),
                              .StageIndex = StageOfBossMap(bossMaps, room.mapIndex),
                              .RoomId = room.roomId,
                              .Playing = room.status == RoomStatus::Playing,
                              .Locked = room.hasPassword};
        if (Passes(row, filter)) rows.push_back(std::move(row));
    }
    return rows;
}

void SquadBrowser::Build(Object* root) {
    LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    _rows.clear();
    if (cloud) _rows = BuildExpeditionRoomRows(cloud->RoomList().LiveRooms, _filter, RoomContext::Content());
    // The selection follows the room's id, not its place: if the chosen squad moves from row 2 to
    // row 0, `_selected` becomes 0. If the id is gone, the old position is kept and confined
    // below.
    if (const auto selected = std::ranges::find(_rows, _selectedRoom, &ExpeditionRoomRow::RoomId);
        selected != _rows.end())
        _selected = static_cast<int>(selected - _rows.begin());
    // With `_selected` at 5 and 3 rows left this gives 2. The size is cast before the subtraction,
    // so an empty list yields -1 instead of a huge unsigned number, and the outer `max` turns that
    // into 0.
    _selected = std::max(std::min(_selected, static_cast<int>(_rows.size()) - 1), 0);
    // Taken from the row again, so that after a fallback the next rebuild follows the squad that
    // is selected now.
    _selectedRoom = _rows.empty() ? "" : _rows[_selected].RoomId;

    Object* panel = AddRoomWell("VienChinhRoomBrowserPanel", root, {0.2f, 0.015f, 0.99f, 0.895f});
    BuildFilter(panel);
    BuildTable(panel);
    constexpr Anchors::Span kRow{0.02f, 0.128f};
    AddRoomButton("BtnVienChinhBrowserClose", panel, "Đóng",
                  {.At = Anchors::Spans({0.015f, 0.22f}, kRow), .Size = 14, .Icon = kBackIcon},
                  [this] { Close(); });
    // The caption depends on the same test as the action in `JoinOrCreate`; change both together.
    AddActionButton(
        "BtnVienChinhBrowserJoin", panel, _rows.empty() ? "Tạo & Vào Đội" : "Vào Đội",
        {.At = Anchors::Spans({0.7f, 0.985f}, kRow), .Icon = kEnterIcon, .Subject = _selectedRoom},
        [this] { JoinOrCreate(); });
}

// The inputs write into `_filter` with each edit but rebuild nothing. Typed text takes effect with
// the next rebuild, for instance the one from the search button.
void SquadBrowser::BuildFilter(Object* panel) {
    const auto at = [](float x0, float x1) { return Anchors(x0, 0.9f, x1, 0.98f); };
    const auto addLabel = [panel](std::string_view name, std::string_view text, const Anchors& area) {
        AddRoomLabel(name, panel, text,
                     {.At = area, .Size = 12, .Ink = ColGold, .Align = Align::MiddleRight});
    };
    addLabel("LHost", "Chủ phòng", at(0.01f, 0.125f));
    AddRoomInput("InpFilterHost", panel, at(0.135f, 0.33f), "", _filter.Host);
    addLabel("LMap", "Map", at(0.335f, 0.395f));
    AddRoomInput("InpFilterMap", panel, at(0.405f, 0.6f), "", _filter.Map);
    addLabel("LDiff", "Độ khó", at(0.605f, 0.69f));
    AddRoomButton("BtnFilterDiff", panel, NameOf(_filter.Wanted) + " ▼", {.At = at(0.7f, 0.86f)}, [this] {
        PlayUiClick();
        // Goes from All to Normal to Elite and back to All.
        _filter.Wanted = _filter.Wanted == All ? Normal : _filter.Wanted == Normal ? Elite : All;
        RebuildLobbyRightContent();
    });
    AddRoomButton("BtnFilterTim", panel, "Tìm",
                  {.At = at(0.87f, 0.985f), .Fill = ColGoldDark, .Border = ColGold}, [] {
                      PlayUiClick();
                      RebuildLobbyRightContent();
                  });
}

void SquadBrowser::BuildTable(Object* panel) {
    constexpr float kTop = 0.81f, kPitch = 0.083f, kHeight = 0.075f;
    constexpr Anchors::Span kWidth{0.015f, 0.985f};
    AddRoomTableHeader("ExpTableHdr", panel, Anchors::Spans(kWidth, {0.82f, 0.885f}), kColumns);
    for (int i = 0; i < kShownRows; ++i) {
        // Rows run downward: row 0 spans 0.735 to 0.81 and row 1 spans 0.652 to 0.727, which
        // leaves a gap of 0.008. Row 7 ends at 0.154, just above the buttons, whose top is at
        // 0.128.
        const float top = kTop - kPitch * static_cast<float>(i);
        RoomTableRow row{
            .At = Anchors::Spans(kWidth, {top - kHeight, top}), .Index = i, .Selected = i == _selected};
        if (i < std::ssize(_rows)) row.Cells = CellsOf(_rows[i]);
        AddRoomTableRow(format("ExpRoomRow_{0}", i), panel, kColumns, row, [this, i] {
            PlayUiClick();
            // Both fields are needed. `Build` looks for the id first, so with `_selected` alone
            // the squad chosen before would win again.
            _selected = i;
            _selectedRoom = i < std::ssize(_rows) ? _rows[i].RoomId : "";
            RebuildLobbyRightContent();
        });
    }
    // `_rows` holds what the filter let through, so the hint also appears when squads exist but
    // none matches.
    if (_rows.empty())
        AddRoomLabel(
            "EmptyHint", panel,
            "Chưa có tổ đội Viễn Chinh nào đang chờ.\nBấm [Tạo & Vào Đội] để mở đội mới và mời bạn bè cùng "
            "săn Boss!",
            {.At = {0.05f, 0.38f, 0.95f, 0.6f}, .Ink = ColTextDim});
}

void SquadBrowser::Close() {
    PlayUiClick();
    // A request to join a squad may still be pending.
    _context.Disconnect();
    // This also stops a `Join` that is still waiting, as it goes on only while the view is
    // `RoomBrowser`.
    _context.Rooms.Expedition.View = ExpeditionView::Stages;
    RebuildLobbyRightContent();
}

void SquadBrowser::JoinOrCreate() {
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    // Has to come first: with no rows `_selected` is 0, which is no valid index then. Otherwise
    // `Build` has confined it to the list.
    if (_rows.empty()) return _createSquad();
    const ExpeditionRoomRow& row = _rows[_selected];
    // Captures a copy of the row, not the reference. The password dialog may still be open when a
    // rebuild replaces `_rows`.
    const auto join = [this, row](std::string password) { _context.Ui.run(Join(row, std::move(password))); };
    if (row.Locked)
        OpenRoomPasswordModal(_context.Ui.Modals(), row.Name, join);
    else
        join("");
}

// Takes its parameters by value, so that the coroutine owns them across the wait.
Routine SquadBrowser::Join(ExpeditionRoomRow row, std::string password) {
    LeaveAllLobbyWaitingRoomsAndDisconnect(true);
    RoomState& rooms = _context.Rooms;
    ExpeditionState& expedition = rooms.Expedition;
    expedition.StageIndex = row.StageIndex;
    expedition.Elite = row.Elite;
    expedition.RoomName = row.Name;
    // Comes before `Connect`, which is given the selected map. Without boss maps the index is -1
    // and the selection stays as it was.
    if (const int map = BossMapOfStage(row.StageIndex); map >= 0) RoomContext::Battle().SelectMapByIndex(map);

    const int visit = rooms.Visit;
    const bool connected =
        co_await _context.Connect(row.RoomId, kCategoryBoss, GameMode::BossRaid,
                                  RoomContext::Setup().SelectedMapIndex, row.MapTitle, password);
    // An outdated visit ends here without touching the state or the connection, which may serve
    // something else by now.
    if (!_context.IsCurrent(visit)) co_return;
    // The visit can still be current while another page is shown, so the views are checked too. A
    // refusal then passes without a message.
    if (rooms.View != ArenaView::Expedition || expedition.View != ExpeditionView::RoomBrowser) {
        // The dock has led back to the hub meanwhile. Another room may be opening by now.
        if (connected) _context.Disconnect();
        co_return;
    }
    if (!connected) {
        RoomContext::ReportRefusedRoom();
        co_return;
    }
    rooms.LocalRoomReady = false;
    expedition.View = ExpeditionView::CoopRoom;
    // The list may be older than the end of the raid.
    const CloudRoomDto* meta = RoomContext::Room()->ActiveRoomMeta();
    // A countdown counts as a running raid here. Without room data the player goes to the waiting
    // room.
    if (meta && IsInMatch(meta->status))
        EnterRunningRaid(meta->status == RoomStatus::Countdown);
    else
        RebuildLobbyRightContent();
}

// Completes the setup before the battle is loaded at the end; `Join` has already chosen the map.
void SquadBrowser::EnterRunningRaid(bool countingDown) {
    MatchSetup& setup = RoomContext::Setup();
    setup.SelectedGameMode = GameMode::BossRaid;
    setup.CustomPracticeRoomMaxPlayers = kSquadSize;
    setup.CustomPracticeBotCount = -1;
    // One tier serves both fields: 1 for a normal raid, 2 for an elite one.
    setup.BotDifficultyTier = setup.SelectedZombieSubMode =
        ExpeditionDifficultyTier(_context.Rooms.Expedition.Elite);
    ShowToast(countingDown ? "⚡ Đội Viễn Chinh đang đếm ngược — Vào Phó Bản ngay!"
                           : "⚡ Đội Viễn Chinh đang chiến đấu — Vào thẳng Phó Bản!");
    CoLoadAndEnterBattle();
}

} // namespace lumivex
