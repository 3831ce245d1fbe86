/*
 * Sends invitations to friends and online players, and takes the player into a room that he was
 * invited to. Outgoing ones run from Invite or InviteToWaitingRoom through Send, which fills in
 * the room's details, to Dispatch, which first creates an online room if there is none. Incoming
 * ones run from AcceptPendingLiveRoomInvite through JoinOrReturn and Join, with the earlier room
 * as a fallback. Both ways wait for the network, so they remember the visit number and stop once
 * it is no longer current. _target is shared by the dialog and Send and must be set before Send is
 * called.
 */
#include "ui/rooms/invites.h"

#include "content/occupation.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "models/item_icons.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/social/friend_book.h"
#include "progression/social/friend_records.h"
#include "progression/social/online_world.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/modal_shell.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// The title ends the dialog's heading, and the category tells the service what kind of room it is.
struct TargetInfo {
    std::string_view Title;
    const char* Category;
};
/// By `InviteTarget`.
constexpr TargetInfo kTargets[] = {{"PHÒNG ĐẤU TẬP", kCategoryPractice},
                                   {"ĐỘI CHIẾN TRƯỜNG", kCategoryParty},
                                   {"ĐỘI VIỄN CHINH", kCategoryBoss}};

// Indexes the table without a check, so the enumerators must keep the table's order and the target
// must be one of them. OpenArenaFriendInviteModal clamps it for that reason.
const TargetInfo& InfoOf(InviteTarget target) { return kTargets[static_cast<int>(target)]; }

// Being in a battle outranks the text that the caller offers for the lobby.
std::string StatusOf(const CloudOnlinePlayerBriefDto& player, const char* inLobby) {
    return equalCaseless(player.screen, "battle") ? "Đang trong trận" : inLobby;
}

// Starts from the saved friend record and lets the live list correct it. The saved label is used
// first, and a general text only if it is empty.
InviteRow RowOf(const PcFriendEntry& entry, std::span<const CloudOnlinePlayerBriefDto> online) {
    InviteRow row{entry.Key(), entry.Name, entry.Occupation, entry.Online, true, entry.StatusLabel};
    if (row.Status.empty()) row.Status = entry.Online ? "Đang Online" : "Ngoại tuyến";
    const auto live = std::ranges::find_if(
        online, [&](const auto& player) { return equalCaseless(player.username, entry.Key()); });
    // The live list can only raise a friend to online. A friend marked offline but found in the
    // list becomes online, while one marked online and missing from the list keeps his mark.
    if (live != online.end()) {
        row.Online = true;
        row.Status = StatusOf(*live, "Đang Online ở Sảnh");
    }
    return row;
}

// Only asks for the list and returns at once. The rows are drawn from whatever list the game
// systems hold at that moment.
void RequestOnlinePlayers() {
    if (LumivexCloudOnlineService* cloud = SignedInCloud()) cloud->Lobby().RequestOnlinePlayersListAsync();
}

// Puts a room's record into the form of an invitation, so that the way back into an earlier room
// can use the same Join as any other invitation.
CloudRoomInviteDto InvitationTo(const CloudRoomDto& room) {
    return {.fromName = room.hostName,
            .roomId = room.roomId,
            .roomNo = room.roomNo,
            .roomName = room.roomName,
            .category = room.category,
            .engineMode = room.engineMode,
            .mapIndex = room.mapIndex,
            .mapTitle = room.mapTitle};
}

// Builds the local model of a practice room from the invitation alone, with defaults for what it
// lacks: a room number of 0 or less becomes kFirstRoomNumber, and empty names become the default
// ones.
std::shared_ptr<V508PracticeRoomModel> PracticeRoomOf(const CloudRoomInviteDto& invite) {
    const auto room = std::make_shared<V508PracticeRoomModel>();
    room->CloudRoomId = invite.roomId;
    room->RoomNumber = invite.roomNo > 0 ? invite.roomNo : kFirstRoomNumber;
    room->RoomName = invite.roomName.empty() ? kDefaultPracticeRoomName : invite.roomName;
    room->HostName = invite.fromName.empty() ? kDefaultHostName : invite.fromName;
    room->EngineMode = invite.engineMode;
    // Judged by the index as it was sent. The next line clamps it, after which a random map could
    // no longer be told from a real one.
    room->IsRandomMap = IsRandomMapRecord(invite.mapIndex, invite.mapTitle);
    room->MapIndex = ClampMapIndex(RoomContext::Content(), invite.mapIndex);
    return room;
}

} // namespace

// Friends come first, then the other online players, each in the order of its list. The local
// player is left out of both.
std::vector<InviteRow> BuildInviteRows(std::span<const PcFriendEntry> friends,
                                       std::span<const CloudOnlinePlayerBriefDto> online,
                                       std::string_view myUsername) {
    std::vector<InviteRow> rows;
    // Shared by both loops: a friend who is also online is added here by the first loop, so the
    // second one skips him and he gets a single row.
    OrderedSet listed;
    for (const PcFriendEntry& entry : friends) {
        // The key is added last, only if the other tests pass. A friend with a blank name is
        // therefore not listed here but can still appear below as an online player.
        if (!blank(entry.Name) && !equalCaseless(entry.Key(), myUsername) && listed.add(entry.Key()))
            rows.push_back(RowOf(entry, online));
    }
    for (const CloudOnlinePlayerBriefDto& player : online) {
        if (blank(player.username) || equalCaseless(player.username, myUsername) ||
            !listed.add(player.username))
            continue;
        // A player without a character name is shown by his account name.
        rows.push_back({player.username, blank(player.charName) ? player.username : player.charName,
                        player.occ, true, false, StatusOf(player, "Người chơi Online tại Sảnh")});
    }
    return rows;
}

// Asks for a fresh list, but draws the dialog at once from the rows known now. A later refresh
// brings in the answer.
void Invites::OpenArenaFriendInviteModal(InviteTarget target) {
    if (!RoomContext::IsReady()) return;
    _target = std::clamp(target, InviteTarget::PracticeRoom, InviteTarget::Expedition);
    RequestOnlinePlayers();
    // Dropping the pointer when the dialog closes turns a late refresh into a no-op instead of a
    // write into removed objects.
    const Ref<Object> body = _context.Ui.Modals().CreateModalShell(
        "MỜI BẠN BÈ VÀO " + std::string(InfoOf(_target).Title), Anchors::Spans({0.2f, 0.8f}, {0.1f, 0.9f}),
        [this] { _list = nullptr; });
    if (!body) return;
    constexpr Anchors::Span kTopRow{0.885f, 0.975f};
    _friendInput = AddRoomInput("InpAddRealFriendInvite", body, Anchors::Spans({0.005f, 0.58f}, kTopRow),
                                "Nhập tên tài khoản người chơi thật để kết bạn...", _friendDraft);
    const LabeledButton add =
        AddRoomButton("BtnInviteAddFriend", body, "+ Kết bạn",
                      {.At = Anchors::Spans({0.59f, 0.755f}, kTopRow), .Fill = ColEmerald, .Size = 13},
                      [this] { AddFriend(); });
    PressOnReturn(_friendInput, add.Button);
    AddRoomButton("BtnInviteRefresh", body, "🔄 Làm mới Online",
                  {.At = Anchors::Spans({0.765f, 0.995f}, kTopRow), .Size = 13}, [this] {
                      PlayUiClick();
                      RequestOnlinePlayers();
                      RefreshArenaFriendInviteModal();
                  });
    _list = CreateScrollVertical(body, {0.005f, 0.125f, 0.995f, 0.865f}, 6);
    AddRoomButton("BtnInviteClose", body, "Đóng", {.At = {0.39f, 0.005f, 0.61f, 0.105f}, .Size = 14}, [] {
        PlayUiClick();
        CloseActiveModal();
    });
    RefreshArenaFriendInviteModal();
}

// Can be called at any time and does nothing without an open dialog. Equal rows are left alone,
// but only if something is already drawn: a dialog opened a second time has an empty list while
// _rows still holds the old rows, and must be filled.
void Invites::RefreshArenaFriendInviteModal() {
    if (!_list) return;
    std::vector<InviteRow> rows;
    if (const LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        rows = BuildInviteRows(systems->Friends, systems->Online->OnlineLobbyPlayers,
                               LumivexCloudOnlineService::EnsureExists().Username());
        // Set before the comparison below, so that a new invitation counts as a change and redraws
        // its button.
        for (InviteRow& row : rows) row.Invited = systems->SquadInvitedFriends.contains(row.AccountKey);
    }
    // Redrawing would swallow a tap in progress.
    if (rows == _rows && _list->childCount() > 0) return;
    _rows = std::move(rows);
    ClearChildren(_list);
    for (int i = 0; i < std::ssize(_rows); ++i) AddRow(i, _rows[i]);
    // The hint is a child of the list as well, so an unchanged empty result isn't drawn again.
    if (_rows.empty()) {
        Object* hint = AddRoomWell("InviteEmptyHint", _list, {});
        hint->add<RowHeight>(110.0f);
        AddRoomLabel(
            "Txt", hint,
            "Chưa có bạn bè hoặc người chơi khác đang Online tại sảnh.\nNhập tên tài khoản người chơi thật ở "
            "ô phía trên rồi bấm [+ Kết bạn] để thêm và mời vào đội!",
            {.At = {0.03f, 0.05f, 0.97f, 0.95f}, .Size = 14, .Ink = ColTextDim});
    }
}

void Invites::AddRow(int index, const InviteRow& row) {
    constexpr Color kOffline{0.55f, 0.57f, 0.62f, 1};
    const Color presence = row.Online ? ColRarityGreen : kOffline;
    Object* card = &AddCard(format("InviteFriendRow_{0}", index), _list,
                            {.Fill = kRowEven, .Outline = presence.withAlpha(0.7f), .Thickness = 1.2f})
                        ->object();
    card->add<RowHeight>(62.0f);
    // A value outside the known occupations gets the badge of the nearest end of the range.
    AddIcon(
        "ClassBadge", card,
        LoadOfficialClassBadgeSprite(std::clamp(row.Occupation, Occupation::Guardian, Occupation::Chemist)),
        {0.012f, 0.12f, 0.085f, 0.88f});
    AddRoomLabel(
        "Name", card,
        format("{0} {1}", row.Friend ? "[Bạn bè]" : "[Online]", NameWithAccount(row.Name, row.AccountKey)),
        {.At = {0.1f, 0.48f, 0.76f, 0.95f},
         .Size = 15,
         .Ink = row.Online ? Color(0.98f, 0.98f, 0.95f, 1) : ColTextDim,
         .Align = Align::MiddleLeft});
    AddRoomLabel(
        "Status", card, (row.Online ? "● " : "○ ") + row.Status,
        {.At = {0.1f, 0.06f, 0.76f, 0.48f}, .Size = 12, .Ink = presence, .Align = Align::MiddleLeft});
    // The row is copied into the handler, since _rows is replaced on a refresh. The button is
    // there for offline players too, and Invite refuses them.
    AddRoomButton("BtnSendFriendInvite", card, row.Invited ? "✓ Đã mời" : "Mời vào đội",
                  {.At = {0.78f, 0.14f, 0.985f, 0.86f},
                   .Fill = row.Invited ? ColCardGlass : ColEmerald,
                   .Size = 13,
                   .Subject = row.AccountKey},
                  [this, row] { Invite(row); });
}

// A failed attempt keeps the typed name so that it can be corrected. After a success both the
// draft and the visible field must be cleared, as they are separate copies of the text.
void Invites::AddFriend() {
    PlayUiClick();
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const Outcome added = systems->FriendList().TryAddFriendByName(_friendDraft);
    if (added) {
        _friendDraft.clear();
        _friendInput->setText("");
    }
    ShowToast(literal(added.Message));
    RequestOnlinePlayers();
    RefreshArenaFriendInviteModal();
}

// An offline player is refused before anything is recorded or sent. Send comes before the rebuild
// because it adds a chat line that the rebuilt room should show.
void Invites::Invite(const InviteRow& row) {
    PlayUiClick();
    if (!row.Online) return ShowToast(literal(row.Name) + " đang offline, không thể mời vào đội!");
    // The same key is looked up by the refresh below, which then shows the row as invited.
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
        systems->SquadInvitedFriends.add(row.AccountKey);
    Send(row.AccountKey, row.Name);
    ShowToast("Đã gửi lời mời vào đội tới " + literal(row.Name) + "!");
    RebuildLobbyRightContent();
    RefreshArenaFriendInviteModal();
}

// Invites without the dialog, so the target comes from the room the player is waiting in. Anything
// but a practice or expedition room counts as the party.
void Invites::InviteToWaitingRoom(const std::string& account, const std::string& name) {
    const ArenaView room = GetActiveWaitingPartyArenaSubView(_context.Rooms);
    _target = room == ArenaView::PracticeRoom ? InviteTarget::PracticeRoom
              : room == ArenaView::Expedition ? InviteTarget::Expedition
                                              : InviteTarget::Party;
    Send(account, name);
    RebuildLobbyRightContent();
}

// Begins with values from the match setup, which the party uses as they are, and replaces them for
// the other targets. The invitation still has no room id here, as that may depend on a creation in
// progress.
void Invites::Send(const std::string& accountKey, const std::string& name) {
    RoomState& rooms = _context.Rooms;
    CloudRoomInviteDto invite;
    invite.category = InfoOf(_target).Category;
    invite.engineMode = RoomContext::Setup().SelectedGameMode;
    invite.mapIndex = RoomContext::Setup().SelectedMapIndex;
    invite.roomNo = kFirstRoomNumber;
    const auto& practice = rooms.Practice.ActiveRoom;
    if (_target == InviteTarget::Party) {
        invite.roomName = kPartyRoomName;
        AppendRoomChatLine(rooms.Party.ChatLog, "[Đội] Đã gửi lời mời tổ đội tới " + name + "!");
    } else if (_target == InviteTarget::PracticeRoom && practice) {
        // The practice room has its own mode, map and number, which may differ from the current
        // match setup.
        invite.engineMode = practice->EngineMode;
        invite.mapIndex = practice->MapIndex;
        invite.roomNo = practice->RoomNumber;
        invite.roomName = practice->RoomName;
        AppendRoomChatLine(rooms.Practice.ChatLog, "[Hệ thống] Đã gửi lời mời vào phòng tới " + name + "!");
    } else {
        invite.engineMode = GameMode::BossRaid;
        invite.roomName = rooms.Expedition.RoomName;
        AppendRoomChatLine(rooms.Expedition.ChatLog, "[Đội] Đã gửi lời mời Viễn Chinh tới " + name + "!");
    }
    // Looked up only now because the practice branch may have replaced the map index.
    invite.mapTitle = MapTitleOfIndex(RoomContext::Content(), invite.mapIndex);
    // The target is passed along as a copy: _target may change for another invitation while this
    // one is waiting.
    _context.Ui.run(Dispatch(accountKey, std::move(invite), _target));
}

// An empty result tells Dispatch to create a room. A connection still being made counts as a room,
// which keeps Dispatch from creating a second one next to it.
std::string Invites::OnlineRoomId() const {
    // The id of a lost or refused connection names a room that the player is not in.
    const LiveRoom* room = RoomContext::Room();
    return room && (room->IsRoomWsConnected() || room->IsRoomConnectInFlight()) ? room->ActiveOnlineRoomId()
                                                                                : "";
}

// Takes its arguments by value, as it runs on over many frames after Send has returned.
Routine Invites::Dispatch(std::string username, CloudRoomInviteDto invite, InviteTarget target) {
    RoomState& rooms = _context.Rooms;
    // Taken before the first wait, so that leaving the room during any of the waits below ends the
    // routine.
    const int visit = rooms.Visit;
    // The room that is being created is the one to invite to.
    while (rooms.Practice.IsCreatingRoom) co_await nextFrame();
    LumivexCloudOnlineService* cloud = SignedInCloud();
    if (!cloud || !_context.IsCurrent(visit)) co_return;

    // Read after the wait above, when a room that was being created can have its id.
    invite.roomId = OnlineRoomId();
    if (invite.roomId.empty()) {
        // Covers both the creation and the connection. Other invitations sent meanwhile wait for
        // it and then use the same room.
        const RoomCreation creating(rooms);
        const RoomCreateRequest request{.roomName = invite.roomName,
                                        .category = invite.category,
                                        .engineMode = invite.engineMode,
                                        .mapIndex = invite.mapIndex,
                                        .mapTitle = invite.mapTitle,
                                        .maxPlayers =
                                            target == InviteTarget::Expedition ? kMaxRaidPlayers : kPartySize,
                                        .autoBalance = true,
                                        .password = ""};
        const CloudRoomCreateResponseDto reply = co_await cloud->Finder().CreateOnlineRoomAsync(request);
        if (!_context.IsCurrent(visit)) co_return;
        if (reply.ok && !reply.roomId.empty()) {
            invite.roomId = reply.roomId;
            invite.roomNo = reply.roomNo;
            // The new id is also kept in the state of the local room, so that the room on screen
            // and the online one belong together.
            if (target == InviteTarget::Party) rooms.Party.RoomId = reply.roomId;
            // The practice room may be gone after the wait, so the pointer is tested again.
            if (target == InviteTarget::PracticeRoom && rooms.Practice.ActiveRoom)
                rooms.Practice.ActiveRoom->CloudRoomId = reply.roomId;
            // The invitation is sent only after this attempt to enter the room has ended.
            co_await _context.Connect(invite.roomId, invite.category, invite.engineMode, invite.mapIndex,
                                      invite.mapTitle);
            if (!_context.IsCurrent(visit)) co_return;
        }
    }
    co_await cloud->Lobby().SendLobbyRoomInviteAsync(username, invite);
}

// The order matters: the invitation is taken first, then the current room is remembered, then
// left, and only then is the new one joined.
void Invites::AcceptPendingLiveRoomInvite() {
    const std::optional<CloudRoomInviteDto> invite = TakePendingInvite();
    if (!invite) return;
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    CloseActiveModal();
    // Copied out before leaving, because the record belongs to the room that is about to be left.
    // It stays empty if the player isn't waiting in a room with a record.
    std::optional<CloudRoomInviteDto> earlierRoom;
    if (const CloudRoomDto* room = RoomContext::RoomRecord();
        room && HasActiveLobbyWaitingParty(_context.Rooms))
        earlierRoom = InvitationTo(*room);
    _context.Rooms.View = ArenaView::WorldHub;
    LeaveAllLobbyWaitingRoomsAndDisconnect(false);
    _context.Rooms.Practice.CreateRoomModalOpen = false;
    if (RoomContext::IsReady()) _context.Ui.run(JoinOrReturn(*invite, std::move(earlierRoom)));
}

// Whether the first Join worked is read from the connection, as Join itself returns nothing. After
// a refusal the player is told why before the way back is tried, and the second Join has no
// further fallback.
Routine Invites::JoinOrReturn(CloudRoomInviteDto invite, std::optional<CloudRoomInviteDto> earlierRoom) {
    const int visit = _context.Rooms.Visit;
    co_await Join(std::move(invite));
    if (RoomContext::ConnectedRoom() || !_context.IsCurrent(visit)) co_return;
    RoomContext::ReportRefusedRoom();
    // It is closed by now if nobody else was in it.
    if (earlierRoom) co_await Join(std::move(*earlierRoom));
}

// Brings the category to one of three constants, ignoring case: an empty one means practice, and
// an unknown one is treated as a party.
Routine Invites::Join(CloudRoomInviteDto invite) {
    const bool practice = invite.category.empty() || equalCaseless(invite.category, kCategoryPractice);
    const bool squad = equalCaseless(invite.category, kCategoryBoss);
    const char* const category = practice ? kCategoryPractice : squad ? kCategoryBoss : kCategoryParty;
    const GameMode engineMode = squad ? GameMode::BossRaid : invite.engineMode;
    // A map index of -1 shows the difference: a squad gets 0, since a raid needs a real stage,
    // while a party keeps -1. A practice index is clamped to the maps in the content.
    const int mapIndex = practice ? ClampMapIndex(RoomContext::Content(), invite.mapIndex)
                         : squad  ? std::max(invite.mapIndex, 0)
                                  : invite.mapIndex;
    // An invitation without a title gets one that suits its kind.
    const std::string mapTitle = !invite.mapTitle.empty() ? invite.mapTitle
                                 : squad                  ? kUnknownBossMapTitle
                                                          : kRandomMapTitle;

    const int visit = _context.Rooms.Visit;
    co_await _context.Connect(invite.roomId, category, engineMode, mapIndex, mapTitle);
    // Asked anew each time instead of keeping a pointer across frames. It gives null once the
    // visit is over or the connection is lost, which also ends the wait for the room's record.
    const auto room = [&] { return _context.IsCurrent(visit) ? RoomContext::ConnectedRoom() : nullptr; };
    while (room() && !room()->ActiveRoomMeta()) co_await nextFrame();
    if (room()) ShowJoinedRoom(invite, category, *room());
}

// Expects the category as Join has settled it, so the comparisons can be exact. Each branch fills
// in only the state of its own kind of room, and the shared part then brings the arena tab to the
// front.
void Invites::ShowJoinedRoom(const CloudRoomInviteDto& invite, std::string_view category, LiveRoom& room) {
    RoomState& rooms = _context.Rooms;
    if (category == kCategoryPractice) {
        rooms.Practice.ActiveRoom = PracticeRoomOf(invite);
    } else if (category == kCategoryBoss) {
        rooms.Expedition.View = ExpeditionView::CoopRoom;
        rooms.Expedition.RoomName = invite.roomName.empty() ? kDefaultSquadName : invite.roomName;
    } else {
        rooms.Party.Joined = true;
        rooms.Party.RoomId = invite.roomId;
        // A party takes over the inviter's mode, so that the local setup matches the room.
        RoomContext::Setup().SelectedGameMode = invite.engineMode;
    }
    _context.Ui.Lobby().Tab = LobbyTab::Arena;
    UpdateNavTabHighlights();
    // The room's first message came before there was a waiting room to take it.
    room.OnRoomRosterUpdated.raise();
    // Finds the page from the state set in the branches above, so it has to come after them.
    _context.Show(GetActiveWaitingPartyArenaSubView(rooms));
    RefreshLobbyHeader();
}

} // namespace lumivex
