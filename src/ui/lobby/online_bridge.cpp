/*
 * Subscribes to the cloud client's events and copies what they carry into the lobby and room
 * state, or passes it on to the notices, toasts and screens. Room events do not rebuild the panel
 * themselves: they mark it dirty, and Step rebuilds it once no dialog is open and no finger is
 * down. Step also polls for what must not depend on an event, namely a lost connection and a match
 * that is due. EnsureOnlineServiceEventsBound has to run before any event can arrive here.
 */
#include "ui/lobby/online_bridge.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "content/game_mode.h"
#include "engine/text.h"
#include "engine/ui.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud_service.h"
#include "net/room_records.h"
#include "ui/lobby/idle_rebuild.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/party_notices.h"
#include "ui/lobby/social/world_chat_log.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/mode_tables.h"
#include "ui/rooms/practice_room.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_state.h"
#include "ui/rooms/stage_book.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/routes/screens.h"
#include "ui/routes/social.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/player_activity.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

void PushChat(const CloudChatDto& chat) {
    // A character can be named like the sender of announcements, so such a name is shown with its account.
    const bool posesAsSystem = chat.channel != static_cast<int>(ChatChannel::System) &&
                               !chat.username.empty() && containsCaseless(chat.sender, "Hệ Thống");
    const std::string sender = posesAsSystem ? format("@{0} ({1})", chat.username, chat.sender) : chat.sender;
    PushWorldChatMessage(chat.channel, sender, chat.rankTier, chat.text, chat.isMegaphone);
}

} // namespace

void OnlineBridge::EnsureOnlineServiceEventsBound() {
    LumivexCloudOnlineService& cloud = LumivexCloudOnlineService::EnsureExists();
    // A filled list is the only sign that the handlers are bound. Without this check a second call
    // would subscribe them again and every message would appear twice.
    if (!_subscriptions.empty()) return;
    BindLobbyEvents(cloud);
    BindRoomEvents(cloud.Room());
    BindRequests(cloud);
}

void OnlineBridge::BindLobbyEvents(LumivexCloudOnlineService& cloud) {
    CloudEvents& events = cloud.Events();
    Bind(events.OnWorldChatReceived, PushChat);
    // The list replaces the whole log, so the old lines go first. Each new line passes through
    // PushChat and gets the same treatment of names as a live one.
    Bind(events.OnWorldChatReplaced, [](const std::vector<CloudChatDto>& chats) {
        ClearWorldChatLog();
        std::ranges::for_each(chats, PushChat);
    });
    Bind(events.OnGmAnnouncement,
         [this](const std::string& sender, const std::string& text) { HandleAnnouncement(sender, text); });
    // The handler keeps references to the bridge and to the client, so both must outlive the
    // subscription.
    Bind(events.OnRoomsOrParksUpdated, [this, &cloud] { HandleRoomsOrParks(cloud); });
    // The list also answers the question PartyNotices asks about a pending invite. Outside the
    // lobby it is ignored, and the question stays open until a later list arrives there.
    Bind(events.OnOnlinePlayersListUpdated, [this] {
        if (_ui.Screen() != ScreenState::Lobby) return;
        _notices.HandleOnlinePlayers();
        RefreshArenaFriendInviteModal();
        RefreshPcFriendsModal();
    });
    Bind(events.OnRoomInviteReceived,
         [this](const CloudRoomInviteDto& invite) { _notices.ReceiveInvite(invite); });
}

void OnlineBridge::BindRoomEvents(LiveRoom& room) {
    Bind(room.OnRoomRosterUpdated, [this, &room] { HandleRoster(room); });
    Bind(room.OnRoomChatReceived, [this](const RoomChatLine& line) { HandleRoomChat(line); });
    Bind(room.OnRoomClosed, HandleClosedRoom);
}

void OnlineBridge::BindRequests(LumivexCloudOnlineService& cloud) {
    CloudEvents& events = cloud.Events();
    Bind(events.ToastRequested, [](const std::string& text) { ShowToast(literal(text)); });
    Bind(events.LobbyScreenRequested, [] { ShowScreen(ScreenState::Lobby); });
    Bind(events.LobbyHeaderRefreshRequested, RefreshLobbyHeader);
    Bind(events.LobbyRightContentRebuildRequested, [this] {
        // A newer request replaces the waiting one, so a burst of them ends in a single rebuild.
        // The tab is the one open at the time of the request.
        _rebuild.stop();
        _rebuild = _ui.run(RebuildTabWhenIdle(_ui, _ui.Lobby().Tab));
    });
    Bind(events.ChristmasThemeReceived, [this](bool enabled) {
        // Applied only when the value differs, so a repeated message does not set the theme again.
        if (enabled != _ui.Season().IsChristmasThemeEnabled) _ui.Season().ApplyChristmasThemeState(enabled);
    });
    Bind(events.OnForcedDisconnect, [](const std::string& reason) {
        ShowScreen(ScreenState::Login);
        SetLoginStatusMessage(reason);
        ShowToast(literal(reason));
    });
}

void OnlineBridge::HandleAnnouncement(const std::string& sender, const std::string& text) {
    // A blank announcement leaves the last one standing. A blank sender gets a default name in the
    // banner, while the toast names no sender at all.
    if (blank(text)) return;
    _ui.Lobby().LatestMegaphone = {.Sender = blank(sender) ? "GM HỆ THỐNG" : sender, .Text = text};
    RefreshMegaphoneBanners();
    ShowToast("[GM] " + literal(text));
}

void OnlineBridge::HandleRoomsOrParks(LumivexCloudOnlineService& cloud) {
    for (const CloudParkChannelDto& park : cloud.RoomList().LiveParks) {
        for (V512ParkChannelEntry& channel : _ui.Rooms().Parks.Channels) {
            // Only channels already in the list are updated; an unknown park id is skipped. A
            // count of 120 in a channel for 100 is stored as 100 and a negative one as 0.
            // std::clamp requires MaxPlayers to be at least 0.
            if (channel.ParkId == park.parkId)
                channel.CurrentPlayers = std::clamp(park.currentPlayers, 0, channel.MaxPlayers);
        }
    }
    if (!IsSettingUpRoom())
        RequestRebuildIn({ArenaView::PracticeBrowser, ArenaView::Expedition, ArenaView::ParkBrowser});
}

void OnlineBridge::HandleRoster(const LiveRoom& room) {
    RoomState& rooms = _ui.Rooms();
    const auto& members = room.ActiveRoomMembers();
    const auto own = std::ranges::find(members, room.LocalRoomSlotId(), &CloudRoomMemberDto::slotId);
    // Without a connection, or when the player's slot is missing from the roster, the last known
    // ready state is kept.
    if (room.IsRoomWsConnected() && own != members.end()) rooms.LocalRoomReady = own->ready;

    const CloudRoomDto* meta = room.ActiveRoomMeta();
    const auto& practice = rooms.Practice.ActiveRoom;
    // The record is taken only if it belongs to the practice room the player is in.
    if (meta && practice && equalCaseless(practice->CloudRoomId, meta->roomId))
        TakePracticeRoomRecord(*practice, *meta, room.LocalRoomTeam());
    // Any member may pick the party's mode; all must see the one that will be played.
    if (meta && meta->roomId == rooms.Party.RoomId && QueueModeOfTeamMode(meta->engineMode)) {
        // The mode is left alone during a battle and while the queue is open, so a late roster
        // cannot change it under them.
        if (LumivexBattleController* battle = LumivexBattleController::Instance();
            battle && !battle->State().Match->InBattle && !rooms.Queue.IsOpen)
            battle->Setup().SelectedGameMode = meta->engineMode;
    }
    // Only guests follow the room's stage. The host's own choice is not overwritten by the record.
    if (meta && rooms.Expedition.View == ExpeditionView::CoopRoom &&
        equalCaseless(meta->category, kCategoryBoss) && !RoomContext::IsLocalPlayerHost())
        TakeSquadStage(rooms.Expedition, *meta);
    // Runs even while the player is setting up a room; only the rebuild below is withheld then.
    _notices.HandleRoster();
    if (!IsSettingUpRoom())
        RequestRebuildIn({ArenaView::PracticeRoom, ArenaView::Party, ArenaView::Expedition});
}

// The line goes to the log of each kind of room the player is in, as "[sender]: text". The logs
// are filled whichever view is open, and the rebuild is requested only for views of waiting rooms.
void OnlineBridge::HandleRoomChat(const RoomChatLine& line) {
    if (blank(line.text)) return;
    RoomState& rooms = _ui.Rooms();
    const std::string entry = "[" + line.sender + "]: " + line.text;
    if (rooms.Practice.ActiveRoom) AppendRoomChatLine(rooms.Practice.ChatLog, entry);
    if (rooms.Party.Joined) AppendRoomChatLine(rooms.Party.ChatLog, entry);
    if (rooms.Expedition.View == ExpeditionView::CoopRoom)
        AppendRoomChatLine(rooms.Expedition.ChatLog, entry);
    RequestRebuildIn({ArenaView::PracticeRoom, ArenaView::Party, ArenaView::Expedition});
}

void OnlineBridge::EnterDueMatch() {
    const LiveRoom* room = RoomContext::ConnectedRoom();
    RoomState& rooms = _ui.Rooms();
    // Step tries this again and again, so a battle in progress or a load under way has to block
    // it. IsReady is tested before the battle is accessed, and that order must stay.
    if (!room || room->IsRoomConnectInFlight() || _ui.Screen() != ScreenState::Lobby ||
        !RoomContext::IsReady() || RoomContext::Battle().State().Match->InBattle ||
        rooms.Queue.IsLoadingIntoBattle || !RoomContext::IsMatchDue(room->ActiveRoomMeta()))
        return;
    rooms.Queue.LaunchingBattle = rooms.Queue.MatchStartedFromServer = true;
    // Cleared together with closing the dialog, so that IsSettingUpRoom no longer reports an open
    // one.
    rooms.Practice.CreateRoomModalOpen = false;
    CloseActiveModal();
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    // The battle controller must take over the room's settings before loading starts below.
    RoomContext::SyncBattleControllerFromMatchedRoomMeta(room->ActiveRoomMeta());
    if (rooms.Practice.ActiveRoom) rooms.Practice.ActiveRoom->InProgress = true;
    CoLoadAndEnterBattle();
}

bool OnlineBridge::IsArenaShown() const {
    return _ui.Screen() == ScreenState::Lobby && _ui.Lobby().Tab == LobbyTab::Arena;
}

bool OnlineBridge::IsSettingUpRoom() const {
    const PracticeState& practice = _ui.Rooms().Practice;
    return practice.CreateRoomModalOpen || practice.IsCreatingRoom;
}

void OnlineBridge::RequestRebuildIn(std::initializer_list<ArenaView> views) {
    // Only sets a mark, so several events between two steps cost one rebuild. Requests for a view
    // that is not open are dropped.
    if (IsArenaShown() && std::ranges::find(views, _ui.Rooms().View) != views.end())
        _ui.Rooms().PanelDirty = true;
}

void OnlineBridge::WatchRoomConnection() {
    // A lost socket raises no event, but the others are gone from the waiting room.
    const bool connected = RoomContext::ConnectedRoom() != nullptr;
    // The exchange must stay on the left of the condition: it stores the new state even while a
    // room is being set up, so that change is not reported again afterwards.
    if (std::exchange(_roomConnected, connected) != connected && !IsSettingUpRoom())
        RequestRebuildIn({ArenaView::PracticeRoom, ArenaView::Party, ArenaView::Expedition});
}

void OnlineBridge::Step() {
    WatchRoomConnection();
    EnterDueMatch();
    // Away from the arena the mark is dropped rather than kept for the player's return.
    if (!IsArenaShown()) _ui.Rooms().PanelDirty = false;
    // Behind a dialog the rebuild waits, so that the room is up to date when the dialog closes.
    if (!_ui.Rooms().PanelDirty || _ui.Modals().Active() || IsPointerDown()) return;
    // Cleared before the rebuild, so a request raised during it survives until the next step.
    _ui.Rooms().PanelDirty = false;
    RebuildLobbyRightContent();
}

void OnlineBridge::HandleRoomListUpdated() {
    if (IsArenaShown()) RebuildLobbyRightContent();
}

} // namespace lumivex
