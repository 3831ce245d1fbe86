#pragma once

#include "ui/shell/screen_state.h"

namespace lumivex {

class LumivexCloudOnlineService;
class MobileUIManager;
struct RoomState;

/// Updates the player's waiting rooms on entering the lobby, mainly after a battle.
class BattleReturn {
public:
    explicit BattleReturn(MobileUIManager& ui);

    /// Called by every screen switch.
    void SettleRooms(const ScreenChange& change);
    /// Every practice room, party and expedition; the room's connection is closed.
    void LeaveAllLobbyWaitingRoomsAndDisconnect(bool silent);

private:
    void ReturnFromBattle(LumivexCloudOnlineService& cloud, bool abandoned);
    void ForgetRooms();
    MobileUIManager& _ui;
    RoomState& _rooms;
};

} // namespace lumivex
