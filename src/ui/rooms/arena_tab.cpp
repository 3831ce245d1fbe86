#include "ui/rooms/arena_tab.h"

#include "engine/text.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"

namespace lumivex {

void ArenaTab::BuildV508Tab0WorldHubAndPractice(eng::Object& panel) {
    if (!RoomContext::IsReady()) return;
    RoomState& rooms = Context.Rooms;
    if (rooms.View == ArenaView::PracticeRoom && !rooms.Practice.ActiveRoom)
        rooms.View = ArenaView::PracticeBrowser;
    switch (rooms.View) {
    case ArenaView::PracticeBrowser:
        Browser.BuildV508PracticeRoomBrowserView(panel);
        break;
    case ArenaView::PracticeRoom:
        WaitingRoom.BuildV508PracticeWaitingRoomView(panel);
        break;
    case ArenaView::Party:
        return Party.BuildV510ChienTruongToDoiView(panel);
    case ArenaView::Expedition:
        return Raid.BuildV510VienChinhBossOnlyView(panel);
    case ArenaView::ParkBrowser:
        return Park.BuildV512CongVienParkBrowserView(panel);
    case ArenaView::Zombie:
        return Zombies.BuildV510LacVienZombieOnlyView(panel);
    default:
        return Hub.Build(panel);
    }
    if (rooms.Practice.CreateRoomModalOpen) Setup.BuildV508CreateOrEditRoomModalOverlay(panel);
}

void ArenaTab::InviteFriend(const std::string& name) {
    if (!RoomContext::IsReady()) return;
    if (!HasActiveLobbyWaitingParty(Context.Rooms)) Hub.OpenBattlefield();
    Invitations.InviteToWaitingRoom(name);
}

void ArenaTab::ReopenPracticeRoom() {
    const auto& room = Context.Rooms.Practice.ActiveRoom;
    if (!room) return;
    room->CloudRoomId.clear();
    ShowToast("Đã mở lại phòng Đấu Tập!");
    Context.Ui.run(Setup.Publish(room));
}

void ArenaTab::HandleClosedRoom(const std::string& roomId, bool wasHost) {
    RoomState& rooms = Context.Rooms;
    const auto practice = rooms.Practice.ActiveRoom;
    const bool isSquad = rooms.Expedition.View == ExpeditionView::CoopRoom &&
                         eng::startsWithCaseless(roomId, std::string(kCategoryBoss) + "-");
    const bool isParty = rooms.Party.Joined && rooms.Party.RoomId == roomId;
    const bool isPractice = practice && practice->CloudRoomId == roomId;
    if (!isPractice && !isParty && !isSquad) return;
    const bool isInLobby = Context.Ui.Screen() == ScreenState::Lobby;
    if (isPractice && wasHost && !isInLobby) return practice->CloudRoomId.clear();
    if (!wasHost || !isInLobby) {
        if (isPractice && rooms.View == ArenaView::PracticeRoom) rooms.View = ArenaView::PracticeBrowser;
        if (isParty && rooms.View == ArenaView::Party) rooms.View = ArenaView::WorldHub;
        return LeaveAllLobbyWaitingRoomsAndDisconnect(false);
    }
    if (isPractice) ReopenPracticeRoom();
    if (isSquad) Context.Ui.run(Raid.CreateSquad(rooms.Expedition.RoomPassword, true));
    // A party gets its next room with the next invitation.
    if (isParty) rooms.Party.RoomId.clear();
}

} // namespace lumivex
