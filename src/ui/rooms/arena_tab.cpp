/*
 * Draws the lobby's first tab and keeps it in step with the player's waiting room. The panel
 * builder picks a part of the tab by `RoomState::View`, and the other methods work on the same
 * shared `RoomState`. A closure notice ends in `HandleClosedRoom`, which makes a guest leave and
 * lets a host go on to `ReopenRoom`.
 */
#include "ui/rooms/arena_tab.h"

#include "engine/text.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"

namespace lumivex {

void ArenaTab::BuildV508Tab0WorldHubAndPractice(eng::Object& panel) {
    if (!RoomContext::IsReady()) return;
    RoomState& rooms = Context.Rooms;
    // The room can go while its view is still chosen, so a view without a room falls back to the
    // browser before the switch reads it.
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
    // Only the two practice views get here, since the other cases return. The modal is built last
    // so that it lies over them.
    if (rooms.Practice.CreateRoomModalOpen) Setup.BuildV508CreateOrEditRoomModalOverlay(panel);
}

void ArenaTab::InviteFriend(const std::string& account, const std::string& name) {
    if (!RoomContext::IsReady()) return;
    if (!HasActiveLobbyWaitingParty(Context.Rooms)) Hub.OpenBattlefield();
    Invitations.InviteToWaitingRoom(account, name);
}

void ArenaTab::ReopenRoom() {
    RoomState& rooms = Context.Rooms;
    // A party gets its next room with the next invitation.
    rooms.Party.RoomId.clear();
    if (const auto& room = rooms.Practice.ActiveRoom) {
        // With the old id gone, a second notice about the closed room no longer matches in
        // `HandleClosedRoom`.
        room->CloudRoomId.clear();
        ShowToast("Đã mở lại phòng Đấu Tập!");
        Context.Ui.run(Setup.Publish(room));
    } else if (rooms.Expedition.View == ExpeditionView::CoopRoom) {
        Context.Ui.run(Raid.CreateSquad(rooms.Expedition.RoomPassword, true));
    }
}

void ArenaTab::HandleClosedRoom(const std::string& roomId, bool wasHost) {
    RoomState& rooms = Context.Rooms;
    const auto practice = rooms.Practice.ActiveRoom;
    // A squad is known by the category prefix alone, while party and practice room compare the
    // whole id.
    const bool isSquad = rooms.Expedition.View == ExpeditionView::CoopRoom &&
                         eng::startsWithCaseless(roomId, std::string(kCategoryBoss) + "-");
    const bool isParty = rooms.Party.Joined && rooms.Party.RoomId == roomId;
    const bool isPractice = practice && practice->CloudRoomId == roomId;
    if (!isPractice && !isParty && !isSquad) return;
    if (!wasHost) {
        // The view changes before the leave, which is not silent and so may rebuild the panel from
        // it.
        if (isPractice && rooms.View == ArenaView::PracticeRoom) rooms.View = ArenaView::PracticeBrowser;
        if (isParty && rooms.View == ArenaView::Party) rooms.View = ArenaView::WorldHub;
        return LeaveAllLobbyWaitingRoomsAndDisconnect(false);
    }
    // During a match it waits for the way back.
    if (Context.Ui.Screen() == ScreenState::Lobby) ReopenRoom();
}

} // namespace lumivex
