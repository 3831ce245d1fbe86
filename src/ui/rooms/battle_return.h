#pragma once

namespace lumivex {

class MobileUIManager;
class OnlineLink;
struct RoomState;

/// What becomes of the room when its battle is over and the player comes back to the lobby.
class BattleReturn {
public:
    explicit BattleReturn(MobileUIManager& ui);

private:
    void ReturnFromBattle(OnlineLink& online, bool abandoned);
    void LeaveAllRooms(OnlineLink& online);
    MobileUIManager& _ui;
    RoomState& _rooms;
};

} // namespace lumivex
