#pragma once

#include "ui/shell/screen_state.h"

namespace lumivex {

class MobileUIManager;
class OnlineLink;
struct RoomState;

/// What becomes of the rooms that the player waits in when he comes to the lobby, above all from a battle.
class BattleReturn {
public:
    explicit BattleReturn(MobileUIManager& ui);

    /// Called by every screen switch.
    void SettleRooms(const ScreenChange& change);
    /// Every practice room, party and expedition; the room's connection is closed.
    void LeaveAllLobbyWaitingRoomsAndDisconnect();

private:
    void ReturnFromBattle(OnlineLink& online, bool abandoned);
    void ForgetRooms();
    MobileUIManager& _ui;
    RoomState& _rooms;
};

} // namespace lumivex
