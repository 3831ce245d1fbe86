/*
 * Puts the arena part of the lobby into a chosen state and reads back what matchmaking and rooms
 * are doing. The staging functions write the shared room state first and then rebuild the lobby
 * content, mostly through one common helper that also selects the arena tab. Practice rooms come
 * from a single builder and end up either in the local list or as the active room.
 */
#include "devhooks/room_hooks.h"

#include "engine/text.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "progression/player_limits.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"

#include <algorithm>

namespace lumivex {

namespace {

ArenaTab& Arena(MobileUIManager& ui) { return ui.Features().Arena; }

std::shared_ptr<V508PracticeRoomModel> MakeRoom(int number, std::string_view name, std::string_view host,
                                                GameMode engineMode, int mapIndex) {
    const auto room = std::make_shared<V508PracticeRoomModel>();
    room->RoomNumber = number;
    room->RoomName = name;
    room->HostName = host;
    room->EngineMode = engineMode;
    // A negative index asks for a random map; the stored index is then 0, so it stays usable as an
    // index while the flag carries the meaning. For example, -1 gives random with index 0, and 4
    // gives map 4.
    room->IsRandomMap = mapIndex < 0;
    room->MapIndex = std::max(mapIndex, 0);
    return room;
}

// Rebuilds last, after tab, view and modal flags are set, so the new content is built from the
// finished state. Edit mode is switched off, which makes an opened modal create a room instead of
// changing an existing one.
void ShowArena(MobileUIManager& ui, ArenaView view, bool openCreateModal) {
    ui.Lobby().Tab = LobbyTab::Arena;
    RoomState& rooms = ui.Rooms();
    rooms.View = view;
    rooms.Practice.CreateRoomModalOpen = openCreateModal;
    rooms.Practice.EditExistingRoomMode = false;
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
}

} // namespace

bool DebugLastMatchmakingAutoBotFallback(MobileUIManager& ui) {
    return Arena(ui).Queue.LastLaunchFilledWithBots();
}
bool DebugLastMatchmakingAttemptedOnline(MobileUIManager& ui) {
    return Arena(ui).Queue.LastRunAttemptedOnline();
}
void DebugStepMatchmakingQueue(MobileUIManager& ui, float dt) {
    Arena(ui).Queue.UpdateMatchmakingQueueTick(dt);
}

// Returns a reference to the live counter, so a caller can reset it as well as read it.
int& DebugCreateRoomRebuildCount(MobileUIManager& ui) { return Arena(ui).Setup.CreatedRoomCount; }
bool DebugV533LocalRoomReady(MobileUIManager& ui) { return ui.Rooms().LocalRoomReady; }
bool DebugV533FriendInviteModalOpen(MobileUIManager& ui) { return Arena(ui).Invitations.IsOpen(); }
ArenaView DebugV508ArenaSubView(MobileUIManager& ui) { return ui.Rooms().View; }
bool DebugV508CreateRoomModalOpen(MobileUIManager& ui) { return ui.Rooms().Practice.CreateRoomModalOpen; }

// Without an active room the count is 0.
int DebugActivePracticeBotCount(MobileUIManager& ui) {
    const auto& room = ui.Rooms().Practice.ActiveRoom;
    return room ? room->SimulatedBotCount : 0;
}

void DebugAddLocalPracticeRoom(MobileUIManager& ui, std::string_view roomName, GameMode engineMode,
                               int mapIndex, bool inProgress, int botCount) {
    PracticeState& practice = ui.Rooms().Practice;
    const LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    // Each call uses up one local room number. A blank name falls back to the default, and so does
    // the host when there is no cloud service or its user name is empty.
    const auto room = MakeRoom(
        practice.NextLocalRoomNo++, eng::blank(roomName) ? kDefaultPracticeRoomName : roomName,
        cloud && !cloud->Username().empty() ? cloud->Username() : kDefaultPlayerName, engineMode, mapIndex);
    // One seat always stays free of bots, for the host.
    room->SimulatedBotCount = std::clamp(botCount, 0, kMaxRoomSize - 1);
    room->InProgress = inProgress;
    // The new room goes to the front, which is why row 0 is selected next; appending it would
    // leave the selection on another room.
    practice.LocalRooms.insert(practice.LocalRooms.begin(), room);
    Arena(ui).Browser.SelectRow(0);
    // On other screens the list changes without a rebuild.
    if (ui.Screen() == ScreenState::Lobby) RebuildLobbyRightContent();
}

// Makes the staged room active without listing it among the local rooms; an active room already
// there is replaced.
void DebugOpenCloudPracticeWaitingRoomForVerification(MobileUIManager& ui, const StagedCloudRoom& staged) {
    const auto room =
        MakeRoom(staged.RoomNo, staged.RoomName, staged.HostName, staged.EngineMode, staged.MapIndex);
    room->CloudRoomId = staged.CloudRoomId;
    room->MaxPlayers = std::clamp(staged.MaxPlayers, kMinRoomSize, kMaxRoomSize);
    ui.Rooms().Practice.ActiveRoom = room;
    ShowArena(ui, ArenaView::PracticeRoom, false);
}

void DebugSetV508ArenaSubView(MobileUIManager& ui, ArenaView view, bool openCreateModal) {
    // Limits the view to the enum's range from WorldHub to ParkBrowser, so an out-of-range number
    // cast to the type lands on the nearest end.
    view = std::clamp(view, ArenaView::WorldHub, ArenaView::ParkBrowser);
    ui.Rooms().LocalRoomReady = false;
    // Without a ready room context the view is still shown, but mode, map, practice room and draft
    // are left alone.
    if (!RoomContext::IsReady()) return ShowArena(ui, view, openCreateModal);

    // Held by reference, so the assignments below change the battle setup itself.
    GameMode& mode = RoomContext::Setup().SelectedGameMode;
    if (view == ArenaView::Zombie) Arena(ui).Zombies.Enter();
    if (view == ArenaView::Expedition) mode = GameMode::BossRaid;
    // The party view keeps the selected mode if it has a matching queue and falls back to team
    // battle otherwise.
    if (view == ArenaView::Party && !QueueModeOfTeamMode(mode)) mode = GameMode::TeamBattle;
    // Runs after the mode is settled, because the list of allowed maps depends on it.
    if (view == ArenaView::Expedition || view == ArenaView::Party)
        RoomContext::KeepSelectedMapWithin(GetMapIndicesForCoreMode(RoomContext::Content(), mode));

    PracticeState& practice = ui.Rooms().Practice;
    const int stagingMap = FindMapIndexByCode(RoomContext::Content(), "LEVEL13");
    // An active room is kept, so repeated calls do not replace it. A negative lookup result is
    // raised to 0 here, since MakeRoom would take it as a request for a random map.
    if (view == ArenaView::PracticeRoom && !practice.ActiveRoom)
        practice.ActiveRoom =
            MakeRoom(kFirstRoomNumber, "Phòng Đấu Tập Chiến Thuật", ActiveCharacterName("Hero_0"),
                     GameMode::TeamBattle, std::max(stagingMap, 0));
    if (openCreateModal) {
        practice.Draft.EngineMode = GameMode::TeamBattle;
        practice.Draft.MapPage = 0;
        practice.Draft.MapIndex = stagingMap;
    }
    ShowArena(ui, view, openCreateModal);
}

// Sets difficulty and page before the rebuild and drops the local ready state. Unlike opening the
// expedition through DebugSetV508ArenaSubView, it leaves the selected game mode and map as they
// are.
void DebugSetV532VienChinhState(MobileUIManager& ui, ExpeditionView view, bool elite) {
    RoomState& rooms = ui.Rooms();
    rooms.Expedition.Elite = elite;
    rooms.Expedition.View = std::clamp(view, ExpeditionView::Stages, ExpeditionView::CoopRoom);
    rooms.LocalRoomReady = false;
    ShowArena(ui, ArenaView::Expedition, false);
}

} // namespace lumivex
