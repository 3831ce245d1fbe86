#include "ui/rooms/battle_return.h"

#include "engine/text.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/online_link.h"

namespace lumivex {

namespace {

void EndMatchInRoom(OnlineLink& online) {
    if (!online.IsRoomWsConnected()) return;
    online.SendRoomMatchEnded();
    online.SendRoomSetReady(false);
}

void Disconnect(OnlineLink& online) {
    if (online.IsRoomWsConnected()) online.DisconnectRoomWebSocket();
}

} // namespace

BattleReturn::BattleReturn(MobileUIManager& ui) : _ui(ui), _rooms(ui.Rooms()) {}

void BattleReturn::SettleRooms(const ScreenChange& change) {
    // The flag speaks of the battle that is left, whatever screen comes next.
    const bool abandoned =
        change.From == ScreenState::Battle && std::exchange(_rooms.AbandonedBattleMidMatch, false);
    OnlineLink* online = _ui.Online();
    if (change.To != ScreenState::Lobby || !online) return;
    if (change.From == ScreenState::Battle)
        ReturnFromBattle(*online, abandoned);
    else if (change.From != ScreenState::Lobby)
        LeaveAllLobbyWaitingRoomsAndDisconnect();
    else if (online->IsRoomWsConnected())
        online->SendRoomSyncAppearance();
    if (online->IsOnlineAuthenticated()) online->SaveProfileToCloud();
}

void BattleReturn::ForgetRooms() {
    std::erase(_rooms.Practice.LocalRooms, std::exchange(_rooms.Practice.ActiveRoom, nullptr));
    _rooms.Party.Joined = false;
    _rooms.Party.RoomId.clear();
    _rooms.Party.Members.clear();
    _rooms.Expedition.CoopMates.clear();
    _rooms.LocalRoomReady = false;
}

void BattleReturn::LeaveAllLobbyWaitingRoomsAndDisconnect() {
    ForgetRooms();
    if (_rooms.Expedition.View == ExpeditionView::CoopRoom) _rooms.Expedition.View = ExpeditionView::Stages;
    if (OnlineLink* online = _ui.Online()) online->DisconnectRoomWebSocket();
}

void BattleReturn::ReturnFromBattle(OnlineLink& online, bool abandoned) {
    if (abandoned) {
        _rooms.View = _rooms.Practice.ActiveRoom ? ArenaView::PracticeBrowser : ArenaView::WorldHub;
        _ui.Lobby().Tab = LobbyTab::Arena;
        ForgetRooms();
        _rooms.Expedition.View = ExpeditionView::Stages;
        Disconnect(online);
        if (online.IsLobbyWsConnected()) online.RequestLobbyRoomsRefresh();
        return;
    }
    if (!_rooms.Practice.ActiveRoom && !_rooms.Party.Joined &&
        _rooms.Expedition.View != ExpeditionView::CoopRoom)
        return Disconnect(online);
    _rooms.LocalRoomReady = false;
    _ui.Lobby().Tab = LobbyTab::Arena;
    if (_rooms.Practice.ActiveRoom) {
        _rooms.Practice.ActiveRoom->InProgress = false;
        _rooms.View = ArenaView::PracticeRoom;
    } else if (_rooms.Party.Joined) {
        _rooms.View = ArenaView::Party;
        // The match was fought in a room of its own, not in the party's.
        if (!eng::startsWithCaseless(online.ActiveOnlineRoomId(), "party-")) return Disconnect(online);
    } else {
        _rooms.View = ArenaView::Expedition;
    }
    EndMatchInRoom(online);
}

} // namespace lumivex
