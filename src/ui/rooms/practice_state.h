#pragma once

#include "content/game_mode.h"
#include "content/teams.h"
#include "progression/player_limits.h"

#include <memory>
#include <string>
#include <vector>

namespace lumivex {

/// Rooms without a number from the service count from here.
inline constexpr int kFirstRoomNumber = 101;

/// One practice room as this client holds it.
struct V508PracticeRoomModel {
    int RoomNumber = 0;
    int ServerRoomUid = 0;   ///< on the socket server; 0 is none
    std::string CloudRoomId; ///< on the cloud service; empty is none
    std::string RoomName = "Phòng";
    std::string Password;
    std::string HostName = kDefaultPlayerName;
    GameMode EngineMode = GameMode::TeamBattle;
    int MaxPlayers = 16;
    bool AutoBalance = true;
    bool CanWatch = true;
    bool IsRandomMap = false;
    int MapIndex = 0;
    MapSide PlayerTeam = MapSide::Red;
    int SimulatedBotCount = 0;
    bool InProgress = false;
};

/// The settings of the practice room that the player is about to open or change.
struct PracticeRoomDraft {
    std::string RoomName = "Phòng", Password;
    GameMode EngineMode = GameMode::TeamBattle;
    int MapIndex = -1; ///< -1 is a random map
    int MapPage = 0;
    int MaxPlayers = 16;
    bool AutoBalance = true;
};

/// The practice rooms that this client knows, and the one the player waits in.
struct PracticeState {
    std::shared_ptr<V508PracticeRoomModel> ActiveRoom;
    std::vector<std::shared_ptr<V508PracticeRoomModel>> LocalRooms;
    int NextLocalRoomNo = kFirstRoomNumber;
    std::vector<std::string> ChatLog{"Vào phòng: Phòng",
                                     "Chạm vào cột RED hoặc BLUE để đổi phe trước khi xuất trận!"};

    PracticeRoomDraft Draft;
    bool CreateRoomModalOpen = false;
    bool EditExistingRoomMode = false; ///< the setup form changes the active room
    bool IsCreatingRoom = false;       ///< the request for a new room is under way
};

} // namespace lumivex
