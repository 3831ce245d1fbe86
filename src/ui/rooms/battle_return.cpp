#include "ui/rooms/battle_return.h"

#include "engine/text.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/online_link.h"
#include "ui/shell/screen_switch.h"

namespace lumivex {

namespace {

enum ArenaView { kHub, kPracticeBrowser, kPracticeRoom, kParty, kExpedition };

void EndMatchInRoom(OnlineLink& online) {
    if (!online.IsRoomWsConnected()) return;
    online.SendRoomMatchEnded();
    online.SendRoomSetReady(false);
}

void Disconnect(OnlineLink& online) {
    if (online.IsRoomWsConnected()) online.DisconnectRoomWebSocket();
}

} // namespace

BattleReturn::BattleReturn(MobileUIManager& ui) : _ui(ui), _rooms(ui.Rooms()) {
    ui.Screens().On(SwitchStep::Prepare, [this](const ScreenChange& change) {
        // It speaks of the battle that is left, whatever screen comes next.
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
    });
}

void BattleReturn::ForgetRooms() {
    std::erase(_rooms.LocalPracticeRooms, std::exchange(_rooms.ActivePracticeRoom, nullptr));
    _rooms.InChienTruongParty = false;
    _rooms.ActivePartyRoomId.clear();
    _rooms.ChienTruongPartyMembers.clear();
    _rooms.VienChinhCoopMates.clear();
    _rooms.LocalRoomReady = false;
}

void BattleReturn::LeaveAllLobbyWaitingRoomsAndDisconnect() {
    ForgetRooms();
    if (_rooms.VienChinhViewState == 2) _rooms.VienChinhViewState = 0;
    if (OnlineLink* online = _ui.Online()) online->DisconnectRoomWebSocket();
}

void BattleReturn::ReturnFromBattle(OnlineLink& online, bool abandoned) {
    if (abandoned) {
        _rooms.ArenaSubView = _rooms.ActivePracticeRoom ? kPracticeBrowser : kHub;
        _rooms.LobbyTab = 0;
        ForgetRooms();
        _rooms.VienChinhViewState = 0;
        Disconnect(online);
        if (online.IsLobbyWsConnected()) online.RequestLobbyRoomsRefresh();
        return;
    }
    if (!_rooms.ActivePracticeRoom && !_rooms.InChienTruongParty && _rooms.VienChinhViewState != 2)
        return Disconnect(online);
    _rooms.LocalRoomReady = false;
    _rooms.LobbyTab = 0;
    if (_rooms.ActivePracticeRoom) {
        _rooms.ActivePracticeRoom->InProgress = false;
        _rooms.ArenaSubView = kPracticeRoom;
    } else if (_rooms.InChienTruongParty) {
        _rooms.ArenaSubView = kParty;
        // The match was fought in a room of its own, not in the party's.
        if (!eng::startsWithCaseless(online.ActiveOnlineRoomId(), "party-")) return Disconnect(online);
    } else {
        _rooms.ArenaSubView = kExpedition;
    }
    EndMatchInRoom(online);
}

} // namespace lumivex
