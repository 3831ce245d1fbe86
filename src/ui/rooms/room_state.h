#pragma once

#include "engine/object.h"
#include "ui/rooms/practice_room.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace lumivex {

/// Seconds after which the search for a match fills the missing places with bots.
inline float MatchmakingAutoBotFallbackSeconds = 12;
/// Seconds that a search among real players takes at least.
inline constexpr float MatchmakingRealPlayerMinReadySeconds = 4.5f;

/// One of the social parks to choose from.
struct V512ParkChannelEntry {
    int ParkId;
    std::string Name;
    int CurrentPlayers, MaxPlayers;
    std::string PreferredMapCode;
};

/// Where the player waits or searches for a match; the lobby's first tab shows it.
struct RoomState {
    int LobbyTab = 0; ///< 0 to 7
    int ArenaSubView =
        0; ///< 0 hub, 1 practice browser, 2 practice room, 3 party, 4 expedition, 5 zombie, 6 park

    std::shared_ptr<V508PracticeRoomModel> ActivePracticeRoom;
    std::vector<std::shared_ptr<V508PracticeRoomModel>> LocalPracticeRooms;
    int NextLocalRoomNo = 101;
    int PracticeModeFilter = -1; ///< -1 shows all
    std::vector<std::string> PracticeRoomChatLog{
        "Vào phòng: Phòng", "Chạm vào cột RED hoặc BLUE để đổi phe trước khi xuất trận!"};
    std::string PracticeRoomChatDraft;

    // The practice room that the player is about to open.
    std::string DraftRoomName = "Phòng", DraftRoomPassword;
    int DraftMapIndex = -1, DraftMaxPlayers = 16;
    bool DraftAutoBalance = true;

    bool InChienTruongParty = false;
    std::string ActivePartyRoomId;
    std::vector<std::string> ChienTruongPartyMembers;
    std::vector<std::string> ChienTruongPartyChatLog{
        "[Hệ thống] Đã vào sảnh Tổ Đội Chiến Trường — chọn Chế độ (Bản đồ Ngẫu Nhiên) & bấm Bắt đầu!",
        "[Mẹo] Bấm [Mời] để triệu tập đồng đội vào 8 ô Danh sách đội trước khi tìm trận."};
    std::string ChienTruongChatDraft;
    std::string FriendAddDraft;

    int VienChinhViewState = 0; ///< 2 inside an expedition room
    std::vector<std::string> VienChinhCoopMates;
    std::string VienChinhFilterHost, VienChinhFilterMap;
    std::string VienChinhRoomName = "Phòng Viễn Chinh", VienChinhRoomPass;
    std::vector<std::string> VienChinhChatLog{
        "Vào phòng: Phòng Viễn Chinh",
        "[Hệ thống] Tổ đội tối đa 1-4 người — bấm [GO Bắt đầu] để khiêu chiến Phó Bản Boss!"};
    std::string VienChinhChatDraft;

    std::array<V512ParkChannelEntry, 5> ParkChannels{
        {{1, "Công Viên 1 • Quảng Trường Sao", 0, 16, "LEVEL33"},
         {2, "Công Viên 2 • Đảo Đài Phun Nước", 0, 16, "LEVEL1"},
         {3, "Công Viên 3 • Vườn Anh Đào", 0, 16, "LEVEL21"},
         {4, "Công Viên 4 • Phố Hải Cảng", 0, 16, "LEVEL33"},
         {5, "Công Viên 5 • Lễ Hội Hoàng Gia", 0, 16, "LEVEL1"}}};

    bool LocalRoomReady = false;
    /// The player left a running battle.
    bool AbandonedBattleMidMatch = false;

    int RealOnlinePlayers = 1;
    struct Queue {
        bool Open = false;
        eng::Ref<eng::Object> Overlay;
        int SessionSeq = 0; ///< work of an older search sees another number and stops
        bool LaunchingBattle = false, MatchStartedFromServer = false;
        std::vector<eng::Subscription> ServerEvents;
    } MatchQueue;
};

} // namespace lumivex
