/*
 * Lists practice rooms from local, cloud and server sources in one table and takes the player into
 * the chosen one. Building the view first runs CollectRows, which merges and filters the sources
 * and finds the selection again by room ID; the table and buttons then draw from that result.
 * Entering goes through EnterSelectedPracticeRoom, which turns away full cloud rooms and asks for
 * a password where needed, and then through the coroutine Enter. That one connects if it must, and
 * ends either in a running match or in the waiting room. The shared PracticeState holds the active
 * room and the state of the creation form.
 */
#include "ui/rooms/practice_browser.h"

#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/practice_room.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// The table draws this many rows even when fewer rooms exist, and rooms beyond it aren't drawn.
// The row pitch in BuildTable is fitted to it.
constexpr int kShownRows = 7;
// The order here is the order of the filter medallions. Their number and widths follow from the
// array's size, so a new mode needs just an entry.
constexpr GameMode kFilters[] = {
    GameMode::Any,      GameMode::TeamBattle, GameMode::Domination, GameMode::CaptureTheFlag,
    GameMode::Treasure, GameMode::FreeForAll, GameMode::Bla};
// CellsOf returns its cells in this order, and the two must be changed together.
constexpr RoomColumn kColumns[] = {{"Số", 0.01f, 0.08f},
                                   {"Trạng", 0.08f, 0.19f},
                                   {"Tên phòng", 0.19f, 0.42f, Align::MiddleLeft},
                                   {"Chủ phòng", 0.42f, 0.6f, Align::MiddleLeft},
                                   {"Bản đồ", 0.6f, 0.77f, Align::MiddleLeft},
                                   {"Xem", 0.77f, 0.85f},
                                   {"Mode", 0.85f, 0.92f},
                                   {"Người", 0.92f, 0.99f}};

// Makes one cell per entry of kColumns. The number is padded to three digits, so 7 reads 007, and
// a room with a password gets a lock before its name.
std::vector<RoomCell> CellsOf(const CombinedRoomDisplayRow& row, bool selected) {
    const Color ink = selected ? Color(1, 0.96f, 0.82f, 1) : kWhite;
    return {{format("{0:000}", row.DisplayNo), ink},
            {std::string(row.StatusText), row.IsInProgress ? Color(1, 0.68f, 0.28f, 1) : ColRarityGreen},
            {row.HasPassword ? "🔒 " + row.RoomName : row.RoomName, ink},
            {row.HostName, ink},
            {row.MapTitle, ink},
            {std::string(row.WatchText), ink},
            {std::string(GetCoreModeShortLabelVi(row.EngineMode)), ColGold},
            {row.PlayersText, ink}};
}

void RefreshList() {
    PlayUiClick();
    // The requests are asynchronous, so the rebuild below shows what the lists hold now, not the
    // answer. When nobody is signed in, the tap just redraws.
    if (LumivexCloudOnlineService* cloud = SignedInCloud()) {
        cloud->Lobby().RequestLobbyRoomsRefreshAsync();
        cloud->Profile().PullGmSyncNowAsync("");
    }
    RebuildLobbyRightContent();
}

/// The list changes by itself, and a button must go on meaning the room that the player saw.
std::string IdOf(const CombinedRoomDisplayRow& row) {
    // A cloud room already has a text ID. Server and local rooms have plain numbers, so a prefix
    // keeps server 5 apart from local 5.
    if (const auto* cloud = std::get_if<CloudRoomDto>(&row.Source)) return cloud->roomId;
    const auto* server = std::get_if<LobbyRoomEntry>(&row.Source);
    return server ? format("server {0}", server->RoomUid) : format("local {0}", row.DisplayNo);
}

PracticeRoomRef ModelOf(const CombinedRoomDisplayRow& row) {
    // A local room hands out its own shared model, so later changes reach the list. Cloud and
    // server rows get a new model with each call, so entering the same room twice gives two
    // different pointers, which Enter relies on when it compares them.
    if (const auto* local = std::get_if<PracticeRoomRef>(&row.Source)) return *local;
    const auto room = std::make_shared<V508PracticeRoomModel>();
    room->RoomNumber = row.DisplayNo;
    room->RoomName = row.RoomName;
    room->HostName = row.HostName;
    room->EngineMode = row.EngineMode;
    room->InProgress = row.IsInProgress;
    int mapIndex = kRandomMap;
    if (const auto* cloud = std::get_if<CloudRoomDto>(&row.Source)) {
        room->CloudRoomId = cloud->roomId;
        room->MaxPlayers = cloud->maxPlayers;
        room->AutoBalance = cloud->autoBalance;
        // The upper bound leaves at least one seat for a person, even if the record claims more
        // bots.
        room->SimulatedBotCount = std::clamp(cloud->botCount, 0, kMaxRoomSize - 1);
        room->IsRandomMap = IsRandomMapRecord(cloud->mapIndex, cloud->mapTitle);
        mapIndex = cloud->mapIndex;
    } else {
        // The one alternative left, as the other two were handled above; std::get would throw if
        // the variant held something else.
        const auto& server = std::get<LobbyRoomEntry>(row.Source);
        room->ServerRoomUid = server.RoomUid;
        room->MaxPlayers = server.MaxPlayers;
        mapIndex = FindMapIndexByLevelId(RoomContext::Content(), server.LevelId);
        // A level that isn't in the local content gives a negative index, and the room is then
        // treated as having a random map. This has to be decided before the index is clamped
        // below.
        room->IsRandomMap = mapIndex < 0;
    }
    // Sizes come from the records of others, so they are brought within the limits that the rest
    // of the code works with.
    room->MaxPlayers = std::clamp(room->MaxPlayers, kMinRoomSize, kMaxRoomSize);
    room->MapIndex = ClampMapIndex(RoomContext::Content(), mapIndex);
    return room;
}

// A local room has neither kind of record and so is never counting down.
bool IsCountingDown(const CombinedRoomDisplayRow& row) {
    if (const auto* cloud = std::get_if<CloudRoomDto>(&row.Source))
        return cloud->status == RoomStatus::Countdown;
    const auto* server = std::get_if<LobbyRoomEntry>(&row.Source);
    return server && server->RoomState == kRoomStateCountdown;
}

} // namespace

// Rebuilds _rows and repairs the selection. A missing service simply leaves its source empty.
void PracticeBrowser::CollectRows() {
    PracticeRoomSources sources{.Local = _context.Rooms.Practice.LocalRooms,
                                .SignedIn = SignedInCloud() != nullptr};
    if (auto* cloud = LumivexCloudOnlineService::Instance()) sources.Cloud = cloud->RoomList().LiveRooms;
    if (auto* network = LumivexNetworkManager::Instance()) sources.Server = network->State().Rooms;
    _rows = BuildCombinedPracticeRoomRows(sources, _modeFilter, RoomContext::Content());
    // Looks for the selected room by ID, so the highlight follows it when rooms are added or
    // removed above. If the room at index 2 moves to 4, _selected becomes 4.
    if (const auto selected = std::ranges::find(_rows, _selectedRoom, IdOf); selected != _rows.end())
        _selected = static_cast<int>(selected - _rows.begin());
    // If the room is gone, the old index is kept but held within the list: with index 4 and four
    // rows left, it becomes 3. For an empty list min gives -1, and max lifts it to 0.
    _selected = std::max(std::min(_selected, static_cast<int>(_rows.size()) - 1), 0);
    // Stored again because the clamp may have landed on another room.
    _selectedRoom = _rows.empty() ? "" : IdOf(_rows[_selected]);
}

// The index may belong to a blank row, since the table draws those too. The ID is then empty, and
// the next CollectRows moves the selection back to the last room.
void PracticeBrowser::SelectRow(int index) {
    _selected = index;
    _selectedRoom = index < std::ssize(_rows) ? IdOf(_rows[index]) : "";
}

void PracticeBrowser::BuildV508PracticeRoomBrowserView(Object& panel) {
    // Must come first, as the table and the buttons read _rows, _selected and _selectedRoom.
    CollectRows();
    Object* root = AddRoomViewRoot("V508PracticeBrowserRoot", panel, "Đấu Tập");
    AddRoomPoster("PracticePoster", root,
                  {.At = {0.012f, 0.022f, 0.228f, 0.896f},
                   .Art = FirstUiArt({"ui_v532_dau_tap_poster", "ui_v508_practice_side_banner"}),
                   .Aspect = 0.5625f,
                   .Caption =
                       "Khi đấu tập, có thể mời bạn bè vào cùng chơi cũng như thay đổi bản đồ và chế độ "
                       "chơi tùy thích.",
                   .ShadeHeight = 0.25f});
    Object* right = AddRoomArea("PracticeRightPanel", root, {0.238f, 0.008f, 0.99f, 0.896f});
    BuildFilter(right);
    BuildTable(right);
    BuildButtons(right);
}

void PracticeBrowser::BuildFilter(Object* parent) {
    constexpr int kCount = std::size(kFilters);
    Object* box = AddRoomWell("ModeFilterBox", parent, {0, 0.79f, 1, 1});
    AddRoomLabel(
        "FilterHeading", box, "Lọc Chế Độ Thi Đấu",
        {.At = {0.02f, 0.77f, 0.98f, 0.98f}, .Size = 12, .Ink = ColGold, .Align = Align::MiddleLeft});
    for (int i = 0; i < kCount; ++i) {
        const GameMode mode = kFilters[i];
        BuildRoundPlaygameModeMedallion(
            format("ModeFilter_{0}", i), box,
            {.At = RoomRailCell({0.02f, 0.06f, 0.98f, 0.77f}, i, kCount, 0.01f),
             .EngineMode = mode,
             .Ribbon = mode == GameMode::Any ? "ALL" : GetCoreModeShortLabelVi(mode),
             .Active = mode == _modeFilter},
            [this, mode] {
                // The index and the ID are both reset so that the new list starts at its top. With
                // the ID left in place, CollectRows would follow the old room into the new list.
                _selected = 0;
                _selectedRoom.clear();
                _modeFilter = mode;
                RebuildLobbyRightContent();
            });
    }
}

void PracticeBrowser::BuildTable(Object* parent) {
    // Row 0 spans 0.759 to 0.868, and row 6 ends at 0.033. An eighth row at this pitch would fall
    // below the table.
    constexpr float kTop = 0.868f, kPitch = 0.121f, kHeight = 0.109f;
    constexpr Anchors::Span kWidth{0.008f, 0.992f};
    Object* table = AddRoomWell("PracticeRoomTable", parent, {0, 0.148f, 1, 0.776f});
    AddRoomTableHeader("PracticeTableHdr", table, Anchors::Spans(kWidth, {0.882f, 0.984f}), kColumns);
    for (int i = 0; i < kShownRows; ++i) {
        const float top = kTop - kPitch * static_cast<float>(i);
        RoomTableRow row{
            .At = Anchors::Spans(kWidth, {top - kHeight, top}), .Index = i, .Selected = i == _selected};
        if (i < std::ssize(_rows)) row.Cells = CellsOf(_rows[i], row.Selected);
        AddRoomTableRow(format("RoomRow_{0}", i), table, kColumns, row, [this, i] {
            PlayUiClick();
            // Tapping a listed room that is already selected enters it; tapping another one just
            // selects it.
            if (i == _selected) return EnterSelectedPracticeRoom(_rows.at(i), false);
            SelectRow(i);
            RebuildLobbyRightContent();
        });
    }
    if (_rows.empty())
        AddRoomLabel(
            "EmptyHint", table,
            "Hiện chưa có phòng Đấu Tập nào đang mở.\nBấm nút [Tạo Phòng] bên dưới để lập phòng và mời "
            "bạn bè vào chiến ngay!",
            {.At = {0.05f, 0.3f, 0.95f, 0.62f}, .Ink = ColTextDim});
}

void PracticeBrowser::BuildButtons(Object* parent) {
    constexpr Anchors::Span kRow{0.016f, 0.132f};
    AddRoomButton("BtnBackToSkyHub", parent, "Lùi",
                  {.At = Anchors::Spans({0, 0.15f}, kRow), .Size = 13, .Icon = kBackIcon, .IconRight = 0.38f},
                  [this] { GoBack(); });
    AddRoomButton("BtnRefreshRooms", parent, "🔄 Làm mới",
                  {.At = Anchors::Spans({0.16f, 0.34f}, kRow), .Size = 13}, RefreshList);
    AddRoomButton("BtnWatchRoom", parent, "Theo dõi",
                  {.At = Anchors::Spans({0.35f, 0.54f}, kRow), .Size = 13, .Icon = kWatchIcon},
                  [this] { Watch(); });
    AddRoomButton("BtnCreateRoom", parent, "Tạo Phòng",
                  {.At = Anchors::Spans({0.55f, 0.765f}, kRow),
                   .Fill = ColGoldDark,
                   .Border = ColGold,
                   .Size = 13,
                   .Icon = kNewRoomIcon},
                  [this] { OpenNewRoomSetup(); });
    // The button carries the ID of the selected room, so it is tied to that room and not merely to
    // a row number.
    AddActionButton("BtnEnterRoom", parent, "Vào Phòng",
                    {.At = Anchors::Spans({0.775f, 1}, kRow), .Icon = kEnterIcon, .Subject = _selectedRoom},
                    [this] { EnterOrCreate(); });
}

void PracticeBrowser::GoBack() {
    PlayUiClick();
    PracticeState& practice = _context.Rooms.Practice;
    // Here an active room is one that is still being entered.
    if (practice.ActiveRoom) LeaveAllLobbyWaitingRoomsAndDisconnect(true);
    // Otherwise the form would still be marked open when the browser is next shown.
    practice.CreateRoomModalOpen = false;
    _context.Show(ArenaView::WorldHub);
}

// Watching takes the same path as entering. The flag adds a toast in the waiting room, and a match
// already running is entered as usual.
void PracticeBrowser::Watch() {
    PlayUiClick();
    if (_rows.empty()) return ShowToast("Chưa có phòng nào đang mở để theo dõi!");
    EnterSelectedPracticeRoom(_rows.at(_selected), true);
}

void PracticeBrowser::OpenNewRoomSetup() {
    PlayUiClick();
    PracticeState& practice = _context.Rooms.Practice;
    // The form serves both editing and creating, and this flag makes it create.
    practice.EditExistingRoomMode = false;
    // Assigning a new draft also resets the fields not named here. A room needs a real mode, so
    // the Any filter becomes TeamBattle, while another filter carries over to the new room.
    practice.Draft = {.RoomName = kDefaultPracticeRoomName,
                      .Password = "",
                      .EngineMode = _modeFilter == GameMode::Any ? GameMode::TeamBattle : _modeFilter};
    practice.CreateRoomModalOpen = true;
    RebuildLobbyRightContent();
}

void PracticeBrowser::EnterOrCreate() {
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    // With no rooms listed, the same button opens the creation form instead.
    if (!_rows.empty()) return EnterSelectedPracticeRoom(_rows.at(_selected), false);
    _context.Rooms.Practice.CreateRoomModalOpen = true;
    RebuildLobbyRightContent();
}

// Checks what the list already knows before any connection is tried. Just cloud rooms are tested
// for free places here, using counts that may be a little old.
void PracticeBrowser::EnterSelectedPracticeRoom(const CombinedRoomDisplayRow& row, bool spectateToast) {
    const auto* cloudRoom = std::get_if<CloudRoomDto>(&row.Source);
    if (cloudRoom && cloudRoom->curPlayers >= cloudRoom->maxPlayers)
        return ShowToast(format("Phòng #{0} đã đủ người ({1}/{2})!", row.DisplayNo, cloudRoom->curPlayers,
                                cloudRoom->maxPlayers));
    // The row is captured by value because the password dialog can stay open while the list is
    // rebuilt, which would leave a reference into _rows dangling.
    const auto enter = [this, row, spectateToast](std::string password) {
        _context.Ui.run(Enter(row, std::move(password), spectateToast));
    };
    // Other kinds of room skip the question and pass an empty password.
    if (cloudRoom && row.HasPassword)
        OpenRoomPasswordModal(_context.Ui.Modals(), row.RoomName, enter);
    else
        enter("");
}

// Takes its row and password by value, since a coroutine goes on after its caller has returned.
// The local room reference keeps the model alive even if ActiveRoom is replaced during the wait.
Routine PracticeBrowser::Enter(CombinedRoomDisplayRow row, std::string password, bool spectateToast) {
    PracticeState& practice = _context.Rooms.Practice;
    // Set before connecting, so that GoBack can tell an entry is under way and call it off.
    const PracticeRoomRef room = practice.ActiveRoom = ModelOf(row);
    bool countingDown = IsCountingDown(row);
    // Local and server rooms, and cloud rooms when nobody is signed in, skip the connection and go
    // by the listed state.
    if (SignedInCloud() && !room->CloudRoomId.empty()) {
        // Each attempt takes a new number, which lets this one notice after the wait that another
        // has begun.
        const int visit = ++_context.Rooms.Visit;
        const std::string mapTitle = MapTitleOfIndex(RoomContext::Content(), room->MapIndex);
        const bool connected = co_await _context.Connect(
            room->CloudRoomId, kCategoryPractice, room->EngineMode, room->MapIndex, mapTitle, password);
        // During the wait the player may have left or picked another room. This attempt then ends
        // without touching the state, which now belongs to someone else.
        if (practice.ActiveRoom != room || !_context.IsCurrent(visit)) co_return;
        if (!connected) {
            // Undoes the mark set above, so the refused room no longer counts as being entered,
            // and asks for a redraw.
            practice.ActiveRoom = nullptr;
            _context.Rooms.PanelDirty = true;
            RoomContext::ReportRefusedRoom();
            co_return;
        }
        // The list may be older than the end of the match.
        room->InProgress = false;
        // The room's own record replaces the listed one. Without it the room counts as not in
        // progress, so the player waits; the old countdown value then has no effect, as it is used
        // just for a running match.
        if (const CloudRoomDto* meta = RoomContext::Room()->ActiveRoomMeta()) {
            TakePracticeRoomRecord(*room, *meta, RoomContext::Room()->LocalRoomTeam());
            countingDown = meta->status == RoomStatus::Countdown;
            room->InProgress = IsInMatch(meta->status);
        }
    }
    practice.CreateRoomModalOpen = false;
    if (room->InProgress)
        EnterRunningMatch(*room, countingDown);
    else
        WaitInRoom(*room, spectateToast);
}

void PracticeBrowser::EnterRunningMatch(const V508PracticeRoomModel& room, bool countingDown) {
    // The map and mode must be selected before the battle is loaded.
    SelectMatchOfPracticeRoom(room, ResolvePracticeMap(room));
    ShowToast(countingDown ? format("⚡ Phòng #{0} đang đếm ngược — Vào trận ngay!", room.RoomNumber)
                           : format("⚡ Phòng #{0} đang giao tranh — Vào thẳng giữa trận!", room.RoomNumber));
    CoLoadAndEnterBattle();
}

void PracticeBrowser::WaitInRoom(const V508PracticeRoomModel& room, bool spectateToast) {
    RoomState& rooms = _context.Rooms;
    // Readiness from an earlier room must not carry over, so it is cleared here and, when
    // connected, in the room too.
    rooms.LocalRoomReady = false;
    if (LiveRoom* live = RoomContext::ConnectedRoom()) live->SendRoomSetReadyAsync(false);
    AppendRoomChatLine(rooms.Practice.ChatLog,
                       "Vào phòng:" + room.RoomName + " (Hãy ấn [Sẵn sàng] để chuẩn bị)");
    if (spectateToast) ShowToast(format("Đã vào phòng #{0} ({1})!", room.RoomNumber, literal(room.RoomName)));
    _context.Show(ArenaView::PracticeRoom);
}

} // namespace lumivex
