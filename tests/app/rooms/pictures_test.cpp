/*
 * Draws the lobby's room views in their empty, lonely and crowded states and compares nothing but
 * their layout. Each test walks through the lobby with real taps or jumps straight to a view with
 * a debug hook, then calls shoot at each state worth a picture. Crowded states don't come from the
 * service: listRooms and seat write into the client's own copies of the room list and the joined
 * room. Such writes don't redraw anything, so a rebuild or refresh has to follow before the next
 * picture.
 */
#include "battle/state/match_setup.h"
#include "devhooks/room_hooks.h"
#include "engine/text.h"
#include "net/cloud/live_room_list.h"
#include "progression/game_systems.h"
#include "progression/social/friend_records.h"
#include "tests/app/rooms/rooms_fixture.h"
#include "ui/rooms/classic_arena.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/widgets/widget_factory.h"

namespace {

using namespace lumivex;

/// Every view at 16:9 and 4:3; `picture` fails on white boxes and on cut or overlapping texts.
class RoomPictures : public RoomsTest {
protected:
    static constexpr const char* kLongName = "Chiến Thần Bất Bại 2000";
    static constexpr const char* kLongRoomName =
        "Giao lưu cuối tuần của hội những chiến thần bất bại miền Nam";

    // Replaces the whole live list with nine rooms. They use four consecutive map indices from
    // mapIndex on, so the caller's index needs three more behind it. Players run from 6 to 14 of
    // 16.
    static void listRooms(const char* category, int mapIndex) {
        std::vector<CloudRoomDto> listed(9);
        for (int i = 0; i < std::ssize(listed); ++i) {
            CloudRoomDto& entry = listed[i];
            entry.roomId = eng::format("room-{0}", i);
            entry.roomName = i % 2 ? "Giao lưu cuối tuần" : "Phòng Đấu Tập";
            entry.hostName = "Chiến Thần " + std::to_string(i);
            entry.category = category;
            entry.engineMode = kPlayedModes[i % 4];
            entry.zombieSubMode = i % 3;
            entry.mapIndex = mapIndex + i % 4;
            entry.curPlayers = i + 6;
            entry.maxPlayers = 16;
            // Rooms 0, 3 and 6 are locked. PracticeRooms needs a locked one, as it taps
            // BtnEnterRoom on this list to picture the password dialog.
            entry.hasPassword = i % 3 == 0;
            entry.status = i == 2   ? RoomStatus::Playing
                           : i == 3 ? RoomStatus::Countdown
                                    : RoomStatus::Waiting;
        }
        // Written after the loop so that one row carries both longest texts at once, the worst
        // case for cutting and overlap.
        listed[1].roomName = kLongRoomName;
        listed[1].hostName = kLongName;
        cloud().RoomList().LiveRooms = listed;
        RebuildLobbyRightContent();
    }

    /// Stages a connected room; the player has slot 1.
    static void seat(int members) {
        room().Copy.SimulatedOpen = true;
        room().Copy.ActiveRoomMembers.resize(members);
        for (int i = 0; i < members; ++i) {
            CloudRoomMemberDto& member = room().Copy.ActiveRoomMembers[i];
            member.slotId = i + 1;
            member.charName = i == 0 ? "alice" : i == 1 ? kLongName : "Chiến Thần " + std::to_string(i);
            member.occ = OccupationInTurn(i);
            // Even indices are blue, so seat(7) gives four blue and three red members. Indices 0,
            // 3 and 6 are left unready, which puts both ready states on each side.
            member.team = i % 2 == 0 ? RoomTeam::Blue : RoomTeam::Red;
            member.ready = i % 3 != 0;
        }
        RebuildLobbyRightContent();
    }
};

TEST_F(RoomPictures, HubParkZombiesAndQueue) {
    shoot("hub");
    tap("HubPlate_Park");
    for (V512ParkChannelEntry& channel : rooms().Parks.Channels)
        channel.CurrentPlayers = 4 * (channel.ParkId - 1);
    tap("ParkRow_1");
    shoot("park");
    tap("BtnBackToSkyHub");
    tap("HubPlate_Zombie");
    shoot("zombies");

    // With the reply held back, the search stays open and no real room can replace the staged
    // members.
    service.Hold(kMatchmakePath);
    tap("BtnZombieMatchmake");
    shoot("queue_alone");
    seat(9);
    shoot("queue_busy");
    // Drops the staged room before the queue runs out, so that loading doesn't start from nine
    // invented members. The zero wait below then ends the queue; TearDown restores the old value.
    room().Copy = {};
    MatchmakingAutoBotFallbackSeconds = 0;
    ASSERT_TRUE(runUntil([] { return shown("LoadingOverlay"); }));
    shoot("loading");
}

TEST_F(RoomPictures, PracticeRooms) {
    DebugSetV508ArenaSubView(ui(), ArenaView::PracticeBrowser, false);
    shoot("practice_list_empty");
    listRooms(kCategoryPractice, 0);
    shoot("practice_list_full");
    tap("BtnEnterRoom");
    shoot("password");
    CloseActiveModal();
    DebugSetV508ArenaSubView(ui(), ArenaView::PracticeBrowser, true);
    shoot("practice_setup");
    DebugSetV508ArenaSubView(ui(), ArenaView::PracticeRoom, false);
    shoot("practice_room_alone");
    // Nine bots and the seven members seated below make 16, a full room.
    rooms().Practice.ActiveRoom->SimulatedBotCount = 9;
    rooms().Practice.ActiveRoom->RoomName = kLongRoomName;
    rooms().Practice.ActiveRoom->IsRandomMap = rooms().LocalRoomReady = true;
    rooms().Practice.ChatLog.assign(16, "[Chiến Thần 3]: Mọi người sẵn sàng chưa, vào trận thôi!");
    seat(7);
    shoot("practice_room_full");
}

TEST_F(RoomPictures, PartyAndInvitations) {
    tap("HubPlate_Battlefield");
    shoot("party_alone");
    tap("BtnInvitePartyMate");
    shoot("invite_empty");
    for (int i = 0; i < 9; ++i) {
        PcFriendEntry& entry = LumivexGameSystems::Instance()->Friends.emplace_back();
        entry.Name = "Chiến Thần " + std::to_string(i);
        entry.Account = i == 0 ? "tài khoản có tên dài nhất" : entry.Name;
        entry.Occupation = OccupationInTurn(i);
        entry.Online = i % 2 == 0;
    }
    // The dialog is already open and was built with an empty friend list, so it has to be filled
    // again.
    RefreshArenaFriendInviteModal();
    shoot("invite_full");
    tap("BtnInviteClose");
    rooms().Party.Members = {"Bạn Đồng Hành"};
    seat(7);
    shoot("party_full");
    tap("PartySlot_7/BtnRemoveMate");
    EXPECT_FALSE(shown("PartySlot_7/Name"));
}

TEST_F(RoomPictures, ExpeditionAndClassicLayout) {
    tap("HubPlate_Expedition");
    shoot("expedition");
    tap("BtnVienChinhVaoDoi");
    shoot("squads_empty");
    listRooms(kCategoryBoss, FindMapIndexByCode(RoomContext::Content(), "LEVEL10001"));
    shoot("squads_full");
    DebugSetV532VienChinhState(ui(), ExpeditionView::CoopRoom, true);
    shoot("squad_alone");
    seat(4);
    shoot("squad_full");

    // The classic layout is built by hand into the panel. The old children must go first, or both
    // layouts would lie on top of each other.
    ClearChildren(find("LobbyRightPanel"));
    BuildTab0ArenaAndRooms(*find("LobbyRightPanel"), arena().Queue);
    shoot("classic_arena");
    tap("QueueMode_3");
    EXPECT_EQ(battle().Setup->SelectedMatchmakingQueueMode, QueueMode::CaptureTheFlag);
}

} // namespace
