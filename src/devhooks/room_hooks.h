#pragma once
#include "ui/rooms/room_state.h"

#include <string>
#include <string_view>

/// Stages and inspects the queue and the room screens.
namespace lumivex {

class MobileUIManager;

bool DebugLastMatchmakingAutoBotFallback(MobileUIManager& ui);
bool DebugLastMatchmakingAttemptedOnline(MobileUIManager& ui);
void DebugStepMatchmakingQueue(MobileUIManager& ui, float dt);

/// How many practice rooms were created.
int& DebugCreateRoomRebuildCount(MobileUIManager& ui);
bool DebugV533LocalRoomReady(MobileUIManager& ui);
bool DebugV533FriendInviteModalOpen(MobileUIManager& ui);
int DebugActivePracticeBotCount(MobileUIManager& ui);
ArenaView DebugV508ArenaSubView(MobileUIManager& ui);
bool DebugV508CreateRoomModalOpen(MobileUIManager& ui);

/// A negative map index is a random map.
void DebugAddLocalPracticeRoom(MobileUIManager& ui, std::string_view roomName, GameMode engineMode,
                               int mapIndex, bool inProgress, int botCount);

struct StagedCloudRoom {
    std::string CloudRoomId;
    int RoomNo = 0;
    std::string RoomName = "Phòng Đấu Tập Online", HostName = "Chủ Phòng";
    GameMode EngineMode = GameMode::TeamBattle;
    int MapIndex = 0, MaxPlayers = 16;
};
void DebugOpenCloudPracticeWaitingRoomForVerification(MobileUIManager& ui, const StagedCloudRoom& staged);

/// The waiting room gets a room to show when there is none.
void DebugSetV508ArenaSubView(MobileUIManager& ui, ArenaView view, bool openCreateModal);
void DebugSetV532VienChinhState(MobileUIManager& ui, ExpeditionView view, bool elite);

} // namespace lumivex
