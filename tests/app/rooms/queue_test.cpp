/*
 * Plays the way from a search to a battle and back to the lobby, against a local service that can
 * be held, slowed, cut off or stopped. The tests tap the search, wait for the room's members, and
 * then run out the queue's waiting time by hand, since the fixture sets it too long to end by
 * itself. Whatever goes wrong on the way, the player must end up in a match of ten, or in no room
 * at all after cancelling. Other players are scripted clients that speak to the service directly,
 * or in one test a second real client.
 */
#include "battle/state/actor_list.h"
#include "battle/state/bot_actor.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "engine/asset.h"
#include "engine/mesh.h"
#include "engine/texture.h"
#include "tests/app/rooms/rooms_fixture.h"
#include "tests/support/second_client.h"
#include "ui/routes/rooms.h"
#include "ui/shell/modal_shell.h"

#include <memory>
#include <set>

namespace {

using namespace lumivex;
using testing::HasSubstr;

using Queue = RoomsTest;

/// Of the socket to the room that the next search for zombies finds.
std::string PathOfZombieRoom(const local_service::Service& service) {
    // eve only asks over HTTP and opens no room socket, so she doesn't count as a member. The id
    // gives the path whose connection a test can then hold or count.
    const ScriptedClient eve(service.Url(), "eve");
    return "/api/ws/room/" +
           eve.Post("/rooms/matchmake", R"({"category":"zombie","engineMode":6,"mapIndex":-1})")
               .Text("roomId");
}

TEST_F(Queue, ANewPlayerQueuesGetsBotsPlaysToTheEndAndIsBackInTheLobby) {
    tap("BtnQuickMatch");
    ASSERT_TRUE(waitForMembers(1));
    EXPECT_THAT(text("MmPlayerSlot_0"), HasSubstr("★ alice"));
    // One player of ten leaves nine places for bots. The actor count below is also nine, because
    // it leaves out the player himself.
    EXPECT_THAT(text("MmStatus"), HasSubstr("(1/10) • Tự bù 9 Bot"));

    // A wait of zero ends the queue on its next tick, through the normal frame loop instead of a
    // direct call as in skipQueueWait.
    MatchmakingAutoBotFallbackSeconds = 0;
    ASSERT_TRUE(toastSays("Tự động bù 9 Bot"));
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(battle().Actors->Count(), 9);
    EXPECT_TRUE(runUntil([&] { return received("enable_bot_fallback") == 1; }));
    run(1);

    finishMatch();
    EXPECT_TRUE(shown("BtnQuickMatch"));
    EXPECT_FALSE(room().IsRoomWsConnected());
}

TEST_F(Queue, TheNextMatchFindsTheBotsSkinsOfTheLastOne) {
    std::set<int> skins;
    for (const bool isFirst : {true, false}) {
        tap("HubPlate_Zombie");
        tap("BtnEnterZombieNow");
        ASSERT_TRUE(waitForBattle());
        for (const BotActor& bot : *battle().Actors) {
            const auto body = bot.Root->findInSubtree("body01")->get<eng::SkinnedRenderer>();
            const int skin = body->material()->mainTexture().id();
            // In the first match each texture id must be new, which also means that no two bots
            // share a skin. In the second each id must already be known: a texture loaded afresh
            // would get another id and fail here. The insert has to come after the check.
            EXPECT_EQ(skins.contains(skin), !isFirst);
            skins.insert(skin);
        }
        finishMatch();
        tap("BtnBackToSkyHub");
    }
}

TEST_F(Queue, TheBotsComeAlthoughTheServiceHasNotAnsweredTheStart) {
    tap("HubPlate_Battlefield");
    tap("BtnChienTruongReady");
    tap("BtnEnterNow");
    ASSERT_TRUE(waitForMembers(1));
    // As a service that fills with bots only when it is asked to.
    room().Copy.ActiveRoomMeta->botFallback = false;
    room().Copy.ActiveRoomMeta->botCount = 0;
    // Thirty seconds, so the answer to the start is still on its way when the queue ends. The
    // client has to count out the nine bots itself.
    service.DelayRoomMessages(30000);
    skipQueueWait();
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(battle().Actors->Count(), 9);

    finishMatch();
    EXPECT_TRUE(shown("V510ChienTruongRoot"));
    EXPECT_FALSE(room().IsRoomWsConnected());
}

TEST_F(Queue, TwoRealClientsMeetInOneMatch) {
    SecondClient bob(service.Url());
    bob.enterLobby("bob");
    // Both choose the same mode, so that the service puts them into the same room.
    for (const char* button : {"HubPlate_Battlefield", "ChienTruongModeOnlyCard_1", "BtnChienTruongReady"}) {
        tap(button);
        bob.tap(button);
    }
    tap("BtnEnterNow");
    // The player must be seated before bob searches. This fixes the order of seats: she gets slot
    // 0 and bob slot 5, the first of the second five.
    ASSERT_TRUE(waitForMembers(1));
    bob.tap("BtnEnterNow");
    ASSERT_TRUE(waitForMembers(2));
    // The star marks the owner of the screen, so bob's name carries it on his own screen but not
    // on the player's.
    ASSERT_TRUE(runUntil([&] { return bob.text("MmPlayerSlot_5").starts_with("★ bob"); }));
    EXPECT_THAT(text("MmPlayerSlot_5"), testing::StartsWith("bob"));
    EXPECT_THAT(text("MmStatus"), HasSubstr("Đã ghép 2/10"));
    EXPECT_THAT(text("MmModeLine"), HasSubstr("Chiếm Đóng"));
    EXPECT_EQ(bob.text("MmModeLine"), text("MmModeLine"));

    MatchmakingAutoBotFallbackSeconds = 0;
    ASSERT_TRUE(waitForBattle());
    // Ten places less two people.
    EXPECT_EQ(battle().Setup->CustomPracticeBotCount, 8);
    EXPECT_TRUE(runUntil([&] { return bob.screen() == ScreenState::Battle; }, 60));
}

TEST_F(Queue, JoinsAMatchThatIsUnderWayAtOnce) {
    ScriptedClient bob(service.Url(), "bob");
    const JsonText found =
        bob.Post("/rooms/matchmake", R"({"category":"zombie","engineMode":6,"mapIndex":-1})");
    bob.OpenRoom(found.Text("roomId")).Send(R"({"type":"start_match"})");
    // Waits until the service has really started the match; otherwise the search below could find
    // a room that is still waiting.
    bob.room->Take("match_started");
    tap("HubPlate_Zombie");
    tap("BtnZombieMatchmake");
    EXPECT_TRUE(toastSays("đang đếm ngược (2/10 Người + 8 Bot thông minh)"));
    EXPECT_TRUE(waitForBattle());
    // Both messages would start a match. The single one counted is bob's, so the player's client
    // has joined without sending either.
    EXPECT_EQ(received("start_match") + received("enable_bot_fallback"), 1) << "only the other player's";
}

TEST_F(Queue, CancellingAtAnyMomentLeavesThePlayerInNoRoom) {
    // Watches for half a second that no connection comes up, since a late reply could still open
    // one after the cancel.
    const auto settle = [] { EXPECT_FALSE(runUntil([] { return room().IsRoomWsConnected(); }, 0.5)); };
    const auto search = [] { tap("BtnZombieMatchmake"); };
    tap("HubPlate_Zombie");

    service.Hold(kMatchmakePath);
    search();
    tap("BtnCancelMatchmaking");
    // The reply arrives only now, after the cancel. It must be dropped without even beginning to
    // open a socket, hence the count of zero.
    service.Release(kMatchmakePath);
    settle();
    EXPECT_EQ(roomConnections(), 0) << "before the reply";

    // The service offers the same waiting room again.
    const std::string path = PathOfZombieRoom(service);
    service.Hold(path);
    search();
    // The held path gives the state in between: the connection has begun but isn't open yet.
    ASSERT_TRUE(runUntil([&] { return roomConnections() == 1; }));
    ASSERT_FALSE(room().IsRoomWsConnected());
    tap("BtnCancelMatchmaking");
    service.Release(path);
    settle();
    // bob only reads the service's list of rooms. When it is empty, the service has let go of the
    // player too, not just the client of the room.
    ScriptedClient bob(service.Url(), "bob");
    EXPECT_TRUE(runUntil([&] { return bob.Get("/bootstrap").Size("rooms") == 0; })) << "while connecting";

    search();
    ASSERT_TRUE(waitForMembers(1));
    tap("BtnCancelMatchmaking");
    EXPECT_FALSE(room().IsRoomWsConnected()) << "in the room";
    search();
    ASSERT_TRUE(waitForMembers(1));
    // Opening any other dialog replaces the queue's, which has to count as a cancel and leave the
    // room as well.
    ui().Modals().CreateModalShell("Another dialog", {0.2f, 0.2f, 0.8f, 0.8f});
    EXPECT_FALSE(arena().Queue.IsMatchmakingQueueOpen() || room().IsRoomWsConnected());
    EXPECT_TRUE(runUntil([&] { return bob.Get("/bootstrap").Size("rooms") == 0; }));
    EXPECT_GE(received("leave_room"), 1);
}

TEST_F(Queue, AServiceThatNeverAnswersEndsInAMatchWithBots) {
    service.Hold(kMatchmakePath);
    tap("HubPlate_Zombie");
    tap("BtnZombieMatchmake");
    skipQueueWait();
    // A second call while the first loading is under way. It must not start another one, which
    // would show as a third matchmaking request in the count at the end.
    CoLoadAndEnterBattle();
    run(2.4f);
    EXPECT_TRUE(shown("LoadingOverlay"));
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Battle; }));
    EXPECT_FALSE(shown("LoadingOverlay"));
    EXPECT_EQ(battle().Actors->Count(), 9);
    EXPECT_TRUE(runUntil([&] { return received(kMatchmakePath) == 2; })) << "the queue and one loading";
}

TEST_F(Queue, ALateJoinerOnASlowLineStartsInHisOwnSeat) {
    ScriptedClient bob(service.Url(), "bob");
    const JsonText found =
        bob.Post("/rooms/matchmake", R"({"category":"team","engineMode":0,"mapIndex":-1})");
    bob.OpenRoom(found.Text("roomId")).Send(R"({"type":"start_match"})");
    bob.room->Take("match_started");
    // Lets 110 seconds of the match pass before the player joins, so that the clock he gets can be
    // told from a fresh one.
    service.Advance(110);
    // Longer than the connect waits for the room's first message.
    service.DelayRoomMessages(900);
    for (const char* button : {"HubPlate_Battlefield", "BtnChienTruongReady", "BtnEnterNow"}) tap(button);
    ASSERT_TRUE(waitForBattle());
    // bob has the first seat, so the player's is on the red side. It becomes known only with the
    // delayed first message, and loading has to wait for that instead of taking a default side.
    EXPECT_EQ(battle().Setup->CustomPracticePlayerTeam, MapSide::Red);
    EXPECT_LT(battle().Match->MatchTimeRemaining, 501);
}

class StoppedService : public RoomsTest {
protected:
    /// Closes the port and every socket. The successor listens elsewhere and is never asked.
    void stopService() {
        // Ends the service and builds a new one in the same storage, so the fixture's member is a
        // living object again when it is destroyed at the end of the test.
        std::destroy_at(&service);
        std::construct_at(&service);
    }

    // A failed ASSERT in here leaves only this helper, not the test that calls it. The half second
    // before counting gives a late disconnect time to remove bots, if it wrongly did so.
    static void expectAMatchWithBotsAndTheWayBack() {
        ASSERT_TRUE(waitForBattle());
        EXPECT_FALSE(shown("LoadingOverlay"));
        ASSERT_TRUE(runUntil([] { return !room().IsRoomWsConnected(); }));
        run(0.5f);
        EXPECT_EQ(battle().Actors->Count(), 9);
        finishMatch();
    }
};

TEST_F(StoppedService, InTheQueueEndsInAMatchWithBots) {
    tap("BtnQuickMatch");
    ASSERT_TRUE(waitForMembers(1));
    stopService();
    ASSERT_TRUE(runUntil([] { return !room().IsRoomWsConnected(); }));
    skipQueueWait();
    expectAMatchWithBotsAndTheWayBack();

    // The second round begins with no service at all, so there is no member to wait for and the
    // queue is skipped at once.
    tap("BtnQuickMatch");
    skipQueueWait();
    expectAMatchWithBotsAndTheWayBack();
}

TEST_F(StoppedService, WhileLoadingEndsInAMatchWithBots) {
    const std::string path = PathOfZombieRoom(service);
    service.Hold(path);
    tap("HubPlate_Zombie");
    tap("BtnEnterZombieNow");
    // The loading has asked for the room's socket and hangs in that request when the service
    // stops.
    ASSERT_TRUE(runUntil([&] { return received(path) == 1; }));
    stopService();
    expectAMatchWithBotsAndTheWayBack();
}

TEST_F(Queue, ARoomThatIsLostWhileWaitingIsReplacedDuringLoading) {
    tap("BtnQuickMatch");
    ASSERT_TRUE(waitForMembers(1));
    // The line breaks while the queue is open. Loading must not settle for an offline match, since
    // the service is still there: the player has to be connected once the battle begins.
    breakLine();
    skipQueueWait();
    ASSERT_TRUE(waitForBattle());
    EXPECT_TRUE(room().IsRoomWsConnected());
    EXPECT_EQ(battle().Actors->Count(), 9);
}

} // namespace
