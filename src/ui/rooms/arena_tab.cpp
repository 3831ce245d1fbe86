#include "ui/rooms/arena_tab.h"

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

} // namespace lumivex
