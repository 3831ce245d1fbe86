/*
 * Decides at each change of screen whether the player's room is kept, reopened or left.
 * `SettleRooms` is the entry: a finished battle leads through `ReturnFromBattle` to
 * `ReturnToRoom`, an abandoned one to the complete leave. All of them work on the `RoomState` that
 * the lobby's views draw from, so the view is set along with the connection.
 */
#include "ui/rooms/battle_return.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"

namespace lumivex {

namespace {

// The match number comes from the battle that was just played. The ready mark is taken back even
// when there is no battle controller.
void TellMatchEnded(LiveRoom& room) {
    if (const LumivexBattleController* battle = LumivexBattleController::Instance())
        room.SendRoomMatchEndedAsync(battle->State().Match->Room.matchNo);
    room.SendRoomSetReadyAsync(false);
}

} // namespace

BattleReturn::BattleReturn(MobileUIManager& ui) : _ui(ui), _context(ui), _rooms(ui.Rooms()) {}

void BattleReturn::SettleRooms(const ScreenChange& change) {
    // The flag refers to the battle that is left, whatever screen comes next.
    const bool abandoned =
        change.From == ScreenState::Battle && std::exchange(_rooms.AbandonedBattleMidMatch, false);
    // The others can't play on with a member, or even a host, who is choosing his character.
    if (change.To == ScreenState::CharSelect && change.From != ScreenState::Login)
        LeaveAllLobbyWaitingRoomsAndDisconnect(true);
    LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    if (change.To != ScreenState::Lobby || !cloud) return;
    // Three ways lead into the lobby: from a battle the room may be kept, from another screen it
    // is left, and a lobby that is merely opened again only sends the player's appearance to the
    // room.
    if (change.From == ScreenState::Battle) {
        ReturnFromBattle(*cloud, abandoned);
    } else if (change.From != ScreenState::Lobby) {
        LeaveAllLobbyWaitingRoomsAndDisconnect(true);
    } else if (cloud->IsRoomWsConnected()) {
        cloud->Room().SendRoomSyncAppearance();
    }
    if (cloud->IsOnlineAuthenticated()) cloud->Profile().SaveProfileToCloudAsync();
}

void BattleReturn::LeaveAllLobbyWaitingRoomsAndDisconnect(bool silent) {
    // Clears the active room and takes the same entry out of the local list in one step. With no
    // active room it looks for null and so removes no real room.
    std::erase(_rooms.Practice.LocalRooms, std::exchange(_rooms.Practice.ActiveRoom, nullptr));
    _rooms.Party.Joined = _rooms.LocalRoomReady = false;
    _rooms.Party.Members.clear();
    if (_rooms.Expedition.View == ExpeditionView::CoopRoom) _rooms.Expedition.View = ExpeditionView::Stages;
    if (LumivexNetworkManager* network = LumivexNetworkManager::Instance()) network->DisconnectChannelOnly();
    _context.Disconnect();
    RefreshActivePartyReturnOverlayPill();
    if (!silent && _ui.Screen() == ScreenState::Lobby) RebuildLobbyRightContent();
}

void BattleReturn::ReturnFromBattle(LumivexCloudOnlineService& cloud, bool abandoned) {
    if (abandoned) {
        // Must be read before the leave, which clears `ActiveRoom`; afterwards the answer would
        // always be the world hub.
        _rooms.View = _rooms.Practice.ActiveRoom ? ArenaView::PracticeBrowser : ArenaView::WorldHub;
        _ui.Lobby().Tab = LobbyTab::Arena;
        _rooms.Expedition.View = ExpeditionView::Stages;
        LeaveAllLobbyWaitingRoomsAndDisconnect(true);
        if (cloud.IsLobbyWsConnected()) cloud.Lobby().RequestLobbyRoomsRefreshAsync();
        return;
    }
    ReturnToRoom();
    // `ReturnToRoom` may have disconnected, so only a room that is still connected hears about the
    // end.
    if (RoomContext::ConnectedRoom()) TellMatchEnded(cloud.Room());
}

void BattleReturn::ReturnToRoom() {
    if (!HasActiveLobbyWaitingParty(_rooms)) return _context.Disconnect();
    _rooms.LocalRoomReady = false;
    _ui.Lobby().Tab = LobbyTab::Arena;
    _rooms.View = GetActiveWaitingPartyArenaSubView(_rooms);
    if (_rooms.Practice.ActiveRoom) _rooms.Practice.ActiveRoom->InProgress = false;
    const LiveRoom* room = RoomContext::Room();
    // An empty id means that the waiting room has no room at the service, and a signed-in player
    // gets one again. Otherwise a party keeps only a room of its own: "party-7" stays connected,
    // while "match-7" is left.
    const std::string roomId = room ? room->ActiveOnlineRoomId() : "";
    if (roomId.empty() && SignedInCloud())
        ReopenRoom();
    else if (_rooms.View == ArenaView::Party && !eng::startsWithCaseless(roomId, "party-"))
        _context.Disconnect(); // The match was fought in a room of its own, not in the party's.
}

} // namespace lumivex
