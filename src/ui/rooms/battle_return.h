#pragma once

#include "ui/rooms/room_context.h"
#include "ui/shell/screen_state.h"

namespace lumivex {

class LumivexCloudOnlineService;
class MobileUIManager;

/// Keeps or leaves the player's room at a change of screen, mainly after a battle.
class BattleReturn {
public:
    explicit BattleReturn(MobileUIManager& ui);

    /// Called by every screen switch.
    void SettleRooms(const ScreenChange& change);
    /// The one way out of a practice room, party or squad; also closes the connection.
    void LeaveAllLobbyWaitingRoomsAndDisconnect(bool silent);

    /// To the view of the room that the player waits in. A room that was only for the match is left.
    void ReturnToRoom();

private:
    void ReturnFromBattle(LumivexCloudOnlineService& cloud, bool abandoned);

    MobileUIManager& _ui;
    RoomContext _context;
    RoomState& _rooms;
};

} // namespace lumivex
