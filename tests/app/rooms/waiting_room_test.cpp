/*
 * Tests what becomes of a waiting room when its line is slow, breaks or is refused, before, during
 * and after a match. The usual course is to make the room's path answer with an error, cut the
 * player's socket with breakLine, act during the break, then lift the error and see what has
 * survived. An error of 503 keeps the client trying for the same room, while 404 makes it give the
 * room up. Scripted clients play hosts and guests, and the service's clock is moved forward where
 * a kept place has to expire.
 */
#include "battle/state/actor_list.h"
#include "battle/state/match_setup.h"
#include "net/cloud/live_room_list.h"
#include "tests/app/rooms/rooms_fixture.h"
#include "ui/routes/screens.h"

namespace {

using namespace lumivex;
using local_service::Channel;
using local_service::Disturbance;

/// On a line of 200 ms, where the answers to earlier taps are still on the way.
class WaitingRoom : public RoomsTest {
protected:
    // Runs before SetUp enters the lobby, so the delay holds from the first room message on.
    WaitingRoom() { service.DelayRoomMessages(200); }

    // Needs a practice room that is open, as the pointer isn't checked.
    static V508PracticeRoomModel& practice() { return *rooms().Practice.ActiveRoom; }
    /// Of the room as the service has it.
    int botsInService() {
        // Joins the room as a guest to read the bot count from the greeting. That adds a member,
        // so ask only when nothing after it depends on who is in the room.
        ScriptedClient guest(service.Url(), "guest");
        return guest.OpenRoom(room().ActiveOnlineRoomId()).Take("room_joined").Int("meta.botCount");
    }
    // Made from the current id. A test has to keep the result before it breaks the line, because
    // the id may be emptied or replaced afterwards.
    std::string roomPath() const { return "/api/ws/room/" + room().ActiveOnlineRoomId(); }
    void startMatch(ScriptedClient& host) {
        host.room->Send(R"({"type":"start_match"})");
        ASSERT_TRUE(waitForBattle());
    }
    void joinPracticeRoomOf(ScriptedClient& host) {
        hostRoom(host, R"("category":"practice","maxPlayers":4)");
        tap("HubPlate_Practice");
        ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0"); }));
        tap("BtnEnterRoom");
        ASSERT_TRUE(waitForMembers(2));
        ASSERT_TRUE(runUntil([] { return shown("BtnPracticeSetup"); }));
    }
};

TEST_F(WaitingRoom, KeepsWhatIsTappedQuickly) {
    createPracticeRoom();
    // With 50 ms between taps and 200 ms of delay, the answers to the first taps come in with
    // smaller counts while the later ones are made. None of them may turn the count back.
    for (int tapped = 1; tapped <= 10; ++tapped) {
        tap("BtnAddBot");
        run(0.05f);
        EXPECT_EQ(practice().SimulatedBotCount, tapped);
    }
    ASSERT_EQ(practice().PlayerTeam, MapSide::Blue);
    // Moves the player from blue to red. People fill a side from its first seat, so the crown
    // appears at slot 0 and not at the tapped slot 6. The same tap again must not send him back.
    tap("RedSlot_6");
    EXPECT_TRUE(shown("RedSlot_0/HostCrown"));
    tap("RedSlot_6");
    // Gives all delayed answers time to arrive, since one of them could undo the count or the
    // side.
    run(1);
    EXPECT_TRUE(shown("RedSlot_0/HostCrown"));
    EXPECT_EQ(practice().SimulatedBotCount, 10);
    EXPECT_EQ(botsInService(), 10);
}

TEST_F(WaitingRoom, LosesABotWithEachTapAlsoOnceItIsSmallerAndFuller) {
    createPracticeRoom();
    for (int bots = 0; bots < 5; ++bots) tap("BtnAddBot");
    // Two taps on the size button take the room to 4 places while 5 bots are still asked for.
    for (const char* button : {"BtnPracticeSetup", "BtnMaxPlayers", "BtnMaxPlayers", "BtnCreateRoomOk"})
        tap(button);
    ASSERT_EQ(practice().MaxPlayers, 4);
    ScriptedClient guest(service.Url(), "guest");
    guest.OpenRoom(room().ActiveOnlineRoomId());
    ASSERT_TRUE(waitForMembers(2));
    // The two counts are joined as text: "22" is two on each side. Host and guest leave room for
    // only 2 of the 5 bots.
    EXPECT_EQ(text("RedWing/Count") + text("BlueWing/Count"), "22");
    tap("BtnRemoveBot");
    // The first tap must already remove a visible bot. If it merely lowered the wish from 5 to 4,
    // the room would look just as full.
    EXPECT_EQ(text("RedWing/Count") + text("BlueWing/Count"), "12");
    tap("BtnRemoveBot");
    EXPECT_EQ(text("RedWing/Count") + text("BlueWing/Count"), "11");
}

TEST_F(WaitingRoom, KeepsWhatWasChosenBeforeItWasOnline) {
    // Holds back the creation, so the two bots and the ready mark are chosen in a room the service
    // doesn't know yet.
    service.Hold(kCreatePath);
    for (const char* button : {"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk", "BtnAddBot",
                               "BtnAddBot", "BtnPracticeReady"})
        tap(button);
    service.Release(kCreatePath);
    ASSERT_TRUE(waitForMembers(1));
    // One more bot once the room is online: 2 + 1 = 3, both here and in the service. The room's
    // first state must not overwrite the earlier choices.
    tap("BtnAddBot");
    run(1);
    EXPECT_EQ(practice().SimulatedBotCount, 3);
    EXPECT_TRUE(rooms().LocalRoomReady);
    EXPECT_EQ(botsInService(), 3);
}

TEST_F(WaitingRoom, OutlastsABreakOfItsOnlyMembersLine) {
    createPracticeRoom();
    getReady("BtnPracticeReady");
    run(0.5f);
    const std::string id = room().ActiveOnlineRoomId(), path = roomPath();
    // Refuses the attempts to return, so that the break lasts until it is lifted below.
    service.Disturb(path, Disturbance{.status = 503});
    breakLine();
    ASSERT_TRUE(toastSays("đang kết nối lại"));
    ASSERT_TRUE(runUntil([] { return toast().empty(); }));
    // Four seconds without a new message, although the client goes on trying in the meantime.
    EXPECT_FALSE(runUntil([] { return !toast().empty(); }, 4)) << "told once for each loss";
    service.Disturb(path, std::nullopt);
    ASSERT_TRUE(waitForMembers(1));
    EXPECT_EQ(room().ActiveOnlineRoomId(), id);
    // Waited for and not just checked, as the ready mark may come after the list of members.
    EXPECT_TRUE(runUntil([] { return room().ActiveRoomMembers()[0].ready; }));
}

TEST_F(WaitingRoom, StartsNoMatchWithoutTheFriendsWhoWaitInIt) {
    struct Kind {
        std::vector<const char*> open;
        const char *ready, *start, *leave;
    };
    // The taps that open each kind of room. A party is only put online by an invitation, so its
    // way leads through the friend dialog.
    const Kind kinds[] = {
        {{"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk"},
         "BtnPracticeReady",
         "BtnStartPracticeMatch",
         "BtnLeavePracticeRoom"},
        {{"HubPlate_Battlefield", "BtnInvitePartyMate", "BtnSendFriendInvite", "ModalBox/Close"},
         "BtnChienTruongReady",
         "BtnEnterNow",
         "BtnBackToSkyHub"},
        {{"HubPlate_Expedition", "BtnVienChinhTaoDoi"},
         "BtnVcLobbyReady",
         "BtnEnterVienChinh",
         "BtnVcLobbyBack"}};
    ScriptedClient bob(service.Url(), "bob");
    // bob has to be in the lobby before the party is opened, for there must be somebody to invite.
    bob.OpenLobby();
    for (const Kind& kind : kinds) {
        for (const char* button : kind.open) {
            ASSERT_TRUE(runUntil([&] { return shown(button); }));
            tap(button);
        }
        ASSERT_TRUE(waitForMembers(1));
        // With both members ready, the broken line is the only thing that can stop the start.
        bob.OpenRoom(room().ActiveOnlineRoomId()).Send(R"({"type":"set_ready","ready":true})");
        ASSERT_TRUE(waitForMembers(2));
        getReady(kind.ready);

        const std::string path = roomPath();
        service.Disturb(path, Disturbance{.status = 503});
        breakLine();
        // Tries the start twice: between two attempts to connect, and while one is under way. In
        // both the client has to refuse with a message and open neither the queue nor the loading.
        for (const bool isTrying : {false, true}) {
            if (isTrying) ASSERT_TRUE(runUntil([] { return room().IsRoomConnectInFlight(); }));
            tap(kind.start);
            EXPECT_THAT(toast(), testing::HasSubstr("kết nối")) << kind.start;
            EXPECT_FALSE(rooms().Queue.IsOpen || rooms().Queue.IsLoadingIntoBattle) << kind.start;
        }
        service.Disturb(path, std::nullopt);
        ASSERT_TRUE(waitForMembers(2)) << kind.start;
        tap(kind.leave);
        // Back to the hub, where the first button of the next kind is.
        tap("NavTab_0");
    }
}

TEST_F(WaitingRoom, IsOpenedAgainByItsHostWhenTheServiceHasForgottenIt) {
    createPracticeRoom("7316");
    tap("BtnAddBot");
    run(0.5f);
    const std::string id = room().ActiveOnlineRoomId(), path = roomPath();
    service.Disturb(path, Disturbance{.status = 503});
    // The room must have been listed once, or the empty list awaited below would prove nothing.
    ASSERT_TRUE(runUntil([] { return cloud().RoomList().LiveRooms.size() == 1; }));
    breakLine();
    ASSERT_TRUE(runUntil([] { return cloud().RoomList().LiveRooms.empty(); })) << "the service has noticed";
    // Longer than the service keeps a place for a player who has dropped out, so the room is gone
    // by the time its path answers again.
    service.Advance(40);
    service.Disturb(path, std::nullopt);
    // A new id shows that the client has created another room. The password and the bot come from
    // what the host's client remembered.
    ASSERT_TRUE(runUntil([&] { return room().ActiveRoomMeta() && room().ActiveOnlineRoomId() != id; }));
    EXPECT_TRUE(room().ActiveRoomMeta()->hasPassword);
    EXPECT_EQ(room().ActiveRoomMeta()->botCount, 1);
    EXPECT_TRUE(shown("V508PracticeWaitingRoom"));
}

TEST_F(WaitingRoom, IsOpenedAgainAfterTheMatchInWhichTheServiceForgotIt) {
    createPracticeRoom();
    ASSERT_TRUE(practice().IsRandomMap);
    getReady("BtnPracticeReady");
    tap("BtnStartPracticeMatch");
    ASSERT_TRUE(waitForBattle());
    const std::string id = room().ActiveOnlineRoomId(), path = roomPath();
    // Unlike 503, this says that the room doesn't exist. The client clears the id and plays on
    // without a room until the match is over.
    service.Disturb(path, Disturbance{.status = 404});
    breakLine();
    ASSERT_TRUE(runUntil([] { return room().ActiveOnlineRoomId().empty(); }));
    EXPECT_EQ(screen(), ScreenState::Battle);
    finishMatch();
    EXPECT_TRUE(shown("V508PracticeWaitingRoom"));
    ASSERT_TRUE(waitForMembers(1));
    EXPECT_NE(room().ActiveOnlineRoomId(), id);
    // The choice of a random map has to survive as such. The new room must not be named after the
    // one map that the match happened to use.
    EXPECT_TRUE(practice().IsRandomMap);
    EXPECT_EQ(room().ActiveRoomMeta()->mapTitle, kRandomMapTitle);
}

TEST_F(WaitingRoom, OfASquadIsOpenedAgainAfterSuchAMatch) {
    tap("HubPlate_Expedition");
    tap("BtnVienChinhTaoDoi");
    ASSERT_TRUE(waitForMembers(1));
    getReady("BtnVcLobbyReady");
    tap("BtnEnterVienChinh");
    ASSERT_TRUE(waitForBattle());
    const std::string id = room().ActiveOnlineRoomId(), path = roomPath();
    // The same loss as in a practice match, but here the way back leads to the squad's room, which
    // is created anew with its one member.
    service.Disturb(path, Disturbance{.status = 404});
    breakLine();
    ASSERT_TRUE(runUntil([] { return room().ActiveOnlineRoomId().empty(); }));
    finishMatch();
    EXPECT_TRUE(shown("ExpCoopSlot_0"));
    ASSERT_TRUE(waitForMembers(1));
    EXPECT_NE(room().ActiveOnlineRoomId(), id);
}

TEST_F(WaitingRoom, LeavesWhoeverPlaysAloneWhatHeHasDoneDuringABreak) {
    createPracticeRoom();
    getReady("BtnPracticeReady");
    tap("BtnStartPracticeMatch");
    ASSERT_TRUE(waitForBattle());
    const std::string path = roomPath();
    service.Disturb(path, Disturbance{.status = 503});
    breakLine();
    run(0.5f);
    // Scored while the line is down, so the service can't know of it. The half second after the
    // return is longer than the message delay and lets an older state from the service arrive,
    // which must not replace the 12.
    battle().Match->Kills = 12;
    service.Disturb(path, std::nullopt);
    ASSERT_TRUE(waitForMembers(1));
    run(0.5f);
    EXPECT_EQ(battle().Match->Kills, 12);
}

TEST_F(WaitingRoom, IsLeftByAGuestWhomItRefuses) {
    ScriptedClient bob(service.Url(), "bob"), carl(service.Url(), "carl");
    joinPracticeRoomOf(bob);
    // Shrinks the room from 4 places to 2, which bob and the player fill exactly.
    bob.room->Send(R"({"type":"room_config","maxPlayers":2})");
    const std::string id = room().ActiveOnlineRoomId(), path = roomPath();
    service.Disturb(path, Disturbance{.status = 503});
    breakLine();
    bob.room->Take("member_left");
    // Moves the clock past that time, which frees the second place.
    service.Advance(31); // His place is kept for a while.
    // The error lies on the path and not on one player, so it has to be lifted before carl can
    // join. He takes the last place, and the player's next attempt meets a full room.
    service.Disturb(path, std::nullopt);
    carl.OpenRoom(id).Take("room_joined");
    EXPECT_TRUE(runUntil([] { return shown("V508PracticeBrowserRoot"); }));
    // Being shown the list isn't enough: the client must also have forgotten the room, or it would
    // go on treating him as waiting there.
    EXPECT_FALSE(HasActiveLobbyWaitingParty(rooms()));
}

TEST_F(WaitingRoom, TakesThePlayerBackFromHisRewardCardsAfterABreak) {
    ScriptedClient bob(service.Url(), "bob");
    joinPracticeRoomOf(bob);
    tap("BtnPracticeSetup"); // Still open when the match starts.
    startMatch(bob);
    // Does by hand what finishMatch does, because the line has to break between the result screen
    // and the tap that leaves it.
    battle().Match->PreMatchCountdownRemaining = 0;
    battle().Match->MatchTimeRemaining = 0.05f;
    ASSERT_TRUE(runUntil([] { return shown("RBack"); }));
    breakLine();
    tap("RBack");
    EXPECT_TRUE(shown("V508PracticeWaitingRoom"));
    EXPECT_FALSE(shown("CreateRoomCard"));
    EXPECT_TRUE(waitForMembers(2));
    // The player is back among two members whose match has just been played. Returning to the room
    // must not pull him into that match again.
    EXPECT_FALSE(runUntil([] { return screen() == ScreenState::Battle; }, 1)) << "he has finished that match";
}

TEST_F(WaitingRoom, LeavesItsMatchToWhoeverIsThereWhileTheHostLooksAtAnotherApp) {
    ScriptedClient bob(service.Url(), "bob");
    const std::string id = hostRoom(bob, R"("category":"party","maxPlayers":8)");
    bob.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    tap("BtnAcceptLiveInvite");
    bob.room->Send(R"({"type":"set_ready","ready":true})");
    // The host's ready mark has to reach this client before he falls silent, since the start
    // depends on it.
    ASSERT_TRUE(runUntil(
        [] { return shown("PartySlot_1/ReadyBadge") && text("PartySlot_1/ReadyBadge") == "✓ SẴN SÀNG"; }));
    // The host goes quiet without leaving, so he still counts as a member but no longer runs the
    // match.
    bob.room->FallSilent();
    getReady("BtnChienTruongReady");
    tap("BtnEnterNow");
    ASSERT_TRUE(waitForBattle());
    battle().Match->PreMatchCountdownRemaining = 0;
    // The role has to pass to the player. Until then nobody moves the bots, so the positions are
    // noted only afterwards.
    ASSERT_TRUE(runUntil([] { return room().IsLocalPlayerAuthoritativeRoomHost(); }));
    const auto positions = [] {
        std::vector<glm::vec3> all;
        for (const BotActor& actor : *battle().Actors) all.push_back(actor.Root->position());
        return all;
    };
    const std::vector<glm::vec3> before = positions();
    EXPECT_EQ(before.size(), 9u);
    // One changed position is enough. The wait of 5 seconds gives the bots time to set off.
    EXPECT_TRUE(runUntil([&] { return positions() != before; }, 5));
}

TEST_F(WaitingRoom, IsOfferedAfterTheMatchInWhichTheInvitationCame) {
    ScriptedClient bob(service.Url(), "bob");
    const std::string id = hostRoom(bob, R"("category":"practice","maxPlayers":4,"roomName":"Hẹn")");
    bob.OpenLobby();
    for (const bool stillHolds : {true, false}) {
        // The message of the round before must be gone, or toastSays could be satisfied by the old
        // one.
        ASSERT_TRUE(runUntil([] { return toast().empty(); }));
        // Only switches the screen; no match is running, and none is needed for holding back the
        // invitation.
        ShowScreen(ScreenState::Battle);
        bob.lobby->Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
        ASSERT_TRUE(toastSays("Hẹn"));
        if (!stillHolds) {
            bob.room->Send(R"({"type":"leave_room"})");
            // The service must have finished with bob's leaving before the player returns. He was
            // the only one in the room, so the invitation has lost its goal.
            bob.room->WaitUntilClosed();
        }
        ShowScreen(ScreenState::Lobby);
        // Covers both rounds: the offer has to appear within 2 seconds while the room exists, and
        // has to stay away for all of them when it doesn't.
        EXPECT_EQ(runUntil([] { return shown("BtnAcceptLiveInvite"); }, 2), stillHolds);
    }
}

TEST_F(WaitingRoom, OfAPartyLeadsToFullSidesEvenWithoutASearch) {
    ScriptedClient bob(service.Url(), "bob");
    bob.OpenLobby();
    tap("HubPlate_Battlefield");
    tap("BtnInvitePartyMate");
    ASSERT_TRUE(runUntil([] { return shown("InviteFriendRow_0"); }));
    tap("BtnSendFriendInvite");
    ASSERT_TRUE(waitForMembers(1));
    tap("ModalBox/Close");
    // The search for opponents fails, so the battle has to start from the party's own room. bob
    // was invited but hasn't joined, which leaves one person and nine bots.
    service.Disturb(kMatchmakePath, Disturbance{.status = 500});
    getReady("BtnChienTruongReady");
    tap("BtnEnterNow");
    // Lets the failed search come back before the queue is run out.
    run(0.3f);
    skipQueueWait();
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(battle().Actors->Count(), 9);
}

TEST_F(WaitingRoom, LeavesNoBotCountToAZombieMatch) {
    service.Disturb(kMatchmakePath, Disturbance{.status = 500});
    battle().Setup->CustomPracticeBotCount = 1;
    tap("HubPlate_Zombie");
    // Set again after the tap, because opening the zombie page might already have cleared it. The
    // leftover of 1 is then certain to be there when the match is entered, and more than one bot
    // shows that it was ignored.
    battle().Setup->CustomPracticeBotCount = 1;
    tap("BtnEnterZombieNow");
    ASSERT_TRUE(waitForBattle());
    EXPECT_GT(battle().Actors->Count(), 1);
}

} // namespace
