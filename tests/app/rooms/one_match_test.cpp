#include "battle/state/match_setup.h"
#include "engine/text.h"
#include "tests/app/rooms/rooms_fixture.h"
#include "tests/support/second_client.h"
#include "ui/rooms/queue_state.h"
#include "ui/routes/lobby.h"
#include "ui/routes/settings.h"
#include "ui/settings/settings_modal.h"

namespace {

using namespace lumivex;
using testing::HasSubstr;

float SecondsToMatchEnd() {
    const MatchProgress& match = *LumivexBattleController::Instance()->State().Match;
    return match.PreMatchCountdownRemaining + match.MatchTimeRemaining;
}

/// What the tests ask the second client.
std::string Ask(const std::vector<std::string>& question) {
    if (question.at(0) == "clock") return eng::format("{0}", SecondsToMatchEnd());
    if (question.at(0) == "map")
        return std::to_string(LumivexBattleController::Instance()->State().Setup->SelectedMapIndex);
    // "queue": searches without an end, and tells how many are in the room.
    MatchmakingAutoBotFallbackSeconds = 1000;
    const LiveRoom& room = LumivexCloudOnlineService::Instance()->Room();
    return std::to_string(room.ActiveRoomMembers().size());
}
[[maybe_unused]] const bool kOffered = SecondClient::offer("match", Ask);

class OneMatch : public RoomsTest, public testing::WithParamInterface<int> {
protected:
    OneMatch() { service.DelayRoomMessages(GetParam()); }
    void SetUp() override {
        RoomsTest::SetUp();
        bob.enterLobby("bob");
    }

    void ExpectBobIsInTheSameMatch() {
        ASSERT_TRUE(runUntil([this] { return bob.screen() == ScreenState::Battle; }, 60));
        EXPECT_EQ(bob.call("match", {"map"}), std::to_string(battle().Setup->SelectedMapIndex));
        EXPECT_TRUE(waitForMembers(2));
        // His answer lies between two looks at the own clock.
        const float before = SecondsToMatchEnd();
        const float his = std::stof(bob.call("match", {"clock"}));
        EXPECT_LT(his, before + 2);
        EXPECT_GT(his, SecondsToMatchEnd() - 2);
    }

    SecondClient bob{service.Url()};
};

TEST_P(OneMatch, StartsForTheWholeQueueWhenAPlayerEntersDirectly) {
    bob.call("match", {"queue"});
    bob.tap("HubPlate_Zombie");
    bob.tap("BtnZombieMatchmake");
    ASSERT_TRUE(runUntil([this] { return bob.call("match", {"queue"}) == "1"; }));
    tap("HubPlate_Zombie");
    tap("BtnEnterZombieNow");
    ASSERT_TRUE(waitForBattle());
    ExpectBobIsInTheSameMatch();
}

TEST_P(OneMatch, IsEnteredByWhoeverJoinsASquadWhoseLeaderHasStartedAlone) {
    tap("HubPlate_Expedition");
    tap("BtnVienChinhTaoDoi");
    ASSERT_TRUE(waitForMembers(1));
    getReady("BtnVcLobbyReady");
    tap("ExpStageCard_1");
    tap("BtnEnterVienChinh");
    ASSERT_TRUE(waitForBattle());
    bob.tap("HubPlate_Expedition");
    bob.tap("BtnVienChinhVaoDoi");
    ASSERT_TRUE(runUntil([this] { return bob.shown("ExpRoomRow_0/V_0"); }));
    bob.tap("BtnVienChinhBrowserJoin");
    ExpectBobIsInTheSameMatch();
}

INSTANTIATE_TEST_SUITE_P(Milliseconds, OneMatch, testing::Values(0, 200));

using LeavingARoom = RoomsTest;

TEST_F(LeavingARoom, IsPartOfGoingToTheCharacters) {
    ScriptedClient bob(service.Url(), "bob");
    hostRoom(bob, R"("category":"practice","maxPlayers":4)");
    for (const bool fighting : {false, true}) {
        if (fighting) {
            bob.room->Send(R"({"type":"start_match"})");
            bob.room->Take("match_started");
        }
        tap("HubPlate_Practice");
        ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0"); }));
        tap("BtnEnterRoom");
        ASSERT_TRUE(waitForMembers(2));
        if (fighting) {
            ASSERT_TRUE(waitForBattle());
        }
        OpenSettingsModal(static_cast<int>(SettingsPage::Account));
        tap("BtnSwitchCharFromCfg");
        EXPECT_EQ(screen(), ScreenState::CharSelect);
        EXPECT_TRUE(runUntil([&] { return bob.room->Has("member_left"); })) << fighting;
        bob.room->Clear();
        EXPECT_FALSE(room().IsRoomWsConnected() || HasActiveLobbyWaitingParty(rooms()));
        ShowScreen(ScreenState::Lobby);
        tap("NavTab_0");
    }
}

using RefusedRooms = RoomsTest;

TEST_F(RefusedRooms, AreNotShownAsJoined) {
    ScriptedClient bob(service.Url(), "bob"), carl(service.Url(), "carl");
    const std::string id = hostRoom(bob, R"("category":"boss","engineMode":4,"maxPlayers":2)");
    carl.OpenRoom(id).Take("room_joined");
    tap("HubPlate_Expedition");
    tap("BtnVienChinhVaoDoi");
    ASSERT_TRUE(runUntil([] { return shown("ExpRoomRow_0/V_0"); }));
    tap("BtnVienChinhBrowserJoin");
    EXPECT_TRUE(toastSays("Không thể kết nối vào phòng"));
    EXPECT_TRUE(shown("VienChinhRoomBrowserPanel"));
    EXPECT_FALSE(HasActiveLobbyWaitingParty(rooms()));

    run(5); // the toast is gone
    ASSERT_EQ(toast(), "");
    bob.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    tap("BtnAcceptLiveInvite");
    EXPECT_TRUE(toastSays("Không thể kết nối vào phòng"));
    EXPECT_FALSE(HasActiveLobbyWaitingParty(rooms()));
    EXPECT_TRUE(shown("BtnQuickMatch"));
}

using Invitation = RoomsTest;

TEST_F(Invitation, IsTheOneThatTheBannerNamesAndGoneWithTheAccount) {
    const auto invite = [](const std::string& roomName) {
        cloud().Events().OnRoomInviteReceived.raise({.fromName = "An", .roomName = roomName});
    };
    invite("Phòng Một");
    EXPECT_THAT(text("LiveRoomInviteBanner"), HasSubstr("Phòng Một"));
    ShowScreen(ScreenState::Battle);
    invite("Phòng Hai");
    ShowScreen(ScreenState::Lobby);
    EXPECT_THAT(text("LiveRoomInviteBanner"), HasSubstr("Phòng Hai"));
    ShowScreen(ScreenState::Login);
    ShowScreen(ScreenState::Lobby);
    EXPECT_FALSE(shown("LiveRoomInviteBanner"));
    EXPECT_FALSE(TakePendingInvite());
}

using WaitingRoom = RoomsTest;

TEST_F(WaitingRoom, ShowsWhoIsThereAfterAnInvitationDuringACreationAndAfterALostSocket) {
    ScriptedClient bob(service.Url(), "bob");
    const std::string id = hostRoom(bob, R"("category":"party","maxPlayers":4)");
    service.Hold(kCreatePath);
    for (const char* button : {"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk"}) tap(button);
    bob.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    tap("BtnAcceptLiveInvite");
    ASSERT_TRUE(waitForMembers(2));
    service.Release(kCreatePath);
    EXPECT_TRUE(runUntil([] { return shown("PartySlot_1/ReadyBadge"); }));

    service.Drop("alice", local_service::Channel::Room);
    EXPECT_TRUE(runUntil([] { return !shown("PartySlot_1/ReadyBadge"); }));
}

} // namespace
