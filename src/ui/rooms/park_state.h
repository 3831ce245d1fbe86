#pragma once

#include <array>
#include <string>

namespace lumivex {

/// One of the social parks to choose from.
struct V512ParkChannelEntry {
    int ParkId;
    std::string Name;
    int CurrentPlayers, MaxPlayers;
    std::string PreferredMapCode;
};

struct ParkState {
    /// Park `ParkId` is at index `ParkId - 1`.
    std::array<V512ParkChannelEntry, 5> Channels{{{1, "Công Viên 1 • Quảng Trường Sao", 0, 16, "LEVEL33"},
                                                  {2, "Công Viên 2 • Đảo Đài Phun Nước", 0, 16, "LEVEL1"},
                                                  {3, "Công Viên 3 • Vườn Anh Đào", 0, 16, "LEVEL21"},
                                                  {4, "Công Viên 4 • Phố Hải Cảng", 0, 16, "LEVEL33"},
                                                  {5, "Công Viên 5 • Lễ Hội Hoàng Gia", 0, 16, "LEVEL1"}}};
    /// Whether the park's HUD shows who is there. Every entry opens it again.
    bool PlayerBoardOpen = true;
};

} // namespace lumivex
