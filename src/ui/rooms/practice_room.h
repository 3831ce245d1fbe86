#pragma once

#include <string>

namespace lumivex {

/// One practice room as this client holds it.
struct V508PracticeRoomModel {
    int RoomNumber = 0;
    int ServerRoomUid = 0;   ///< on the socket server; 0 is none
    std::string CloudRoomId; ///< on the cloud service; empty is none
    std::string RoomName = "Phòng";
    std::string Password;
    std::string HostName = "Chiến Binh VN";
    int EngineMode = 0;
    int MaxPlayers = 16;
    bool AutoBalance = true;
    bool CanWatch = true;
    bool IsRandomMap = false;
    int MapIndex = 0;
    int PlayerTeam = 0; ///< 0 red, 1 blue
    int SimulatedBotCount = 0;
    bool InProgress = false;
};

} // namespace lumivex
