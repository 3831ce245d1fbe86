/*
 * Ends and restarts a local service under a running game and checks that the game gets back online
 * by itself without losing progress. The fixture owns the service and drives the game; stopService
 * waits until the game has noticed the loss, startService until its lobby socket is back. The
 * tests differ in where the game is when the service goes: lobby, queue, waiting room, running
 * match. Apart from the one with two friends, they go through expectNothingLost, which compares
 * the progress line across a fresh sign-in.
 */
#include "battle/battle_controller.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "net/cloud/live_room.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "tests/app/whole/progress.h"
#include "tests/support/game_driver.h"
#include "tests/support/scripted_client.h"
#include "tests/support/second_client.h"
#include "tools/local_service/service.h"
#include "ui/features.h"
#include "ui/rooms/room_state.h"

#include <gmock/gmock.h>

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

namespace lumivex {
namespace {

/// A service that can end and start again on its port and its database.
struct RestartableService {
    // Keeping the port of the first start in the options lets a later emplace(options) come back
    // at the URL the game already holds.
    RestartableService() { options.port = service.emplace(options).Port(); }

    // The order of these members matters: the options need the folder's path, and the service,
    // declared last, is destroyed before the folder with its database.
    TempFolder folder;
    local_service::Options options{.databaseFile = folder / "service.db"};
    std::optional<local_service::Service> service;
};

// RestartableService has to come before GameDriver in this list, because bases are built in that
// order and the driver's constructor needs the URL of a running service. On the way out the driver
// goes first.
class ServiceRestart : public testing::Test, protected RestartableService, protected GameDriver {
protected:
    ServiceRestart() : GameDriver(service->Url()) {
        // No queue runs out by itself, however slow the machine is.
        MatchmakingAutoBotFallbackSeconds = 1000;
        enterLobby();
    }
    ~ServiceRestart() override { MatchmakingAutoBotFallbackSeconds = _fallbackSeconds; }

    static LumivexCloudOnlineService& cloud() { return *LumivexCloudOnlineService::Instance(); }
    static BattleState& battle() { return LumivexBattleController::Instance()->Staging(); }

    void stopService() {
        service.reset();
        // Going on before both sockets are seen as closed would let a test act while the game
        // still believes it is online.
        ASSERT_TRUE(runUntil([] { return !cloud().IsLobbyWsConnected() && !cloud().IsRoomWsConnected(); }));
    }
    void startService() {
        service.emplace(options);
        run(3.5f);
        // Waits for the lobby socket alone; a test that needs its room back has to wait for or
        // check that itself.
        ASSERT_TRUE(runUntil([] { return cloud().IsLobbyWsConnected(); }));
    }
    static void letTheSaveFail() {
        // The run gives the game time to begin a save, since the wait below would pass at once if
        // none had started. The failure itself comes from the stopped service, so call this
        // between stopService and startService.
        run(1.2f);
        ASSERT_TRUE(runUntil([] { return !cloud().Profile().IsSaveInFlight(); }));
    }
    static void waitForMembers(std::size_t count) {
        ASSERT_TRUE(runUntil([count] {
            // The connect check keeps a member list from counting while the game is still joining
            // a room.
            return !cloud().Room().IsRoomConnectInFlight() &&
                   cloud().Room().ActiveRoomMembers().size() == count;
        }));
    }
    static void enterTheMatch() {
        // Hands the queue its whole fallback wait in one tick, so the 1000 seconds set by the
        // constructor don't have to pass.
        ui().Features().Arena.Queue.UpdateMatchmakingQueueTick(MatchmakingAutoBotFallbackSeconds);
        ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Battle; }, 60));
        battle().Match->PreMatchCountdownRemaining = 0;
    }
    static void finishTheMatch() {
        // Leaves a moment of match time instead of ending the match directly, so the game's own
        // end-of-match path leads to the result screen.
        battle().Match->MatchTimeRemaining = 0.05f;
        ASSERT_TRUE(runUntil([] { return shown("RBack"); }));
        tap("FlipCard_0");
        tap("RBack");
        ASSERT_EQ(screen(), ScreenState::Lobby);
    }
    /// The game has to save by itself, well before its usual retry; a sign-in then replaces all by that copy.
    static void expectNothingLost() {
        run(1.2f);
        ASSERT_TRUE(
            runUntil([] { return !cloud().Profile().IsDirty() && !cloud().Profile().IsSaveInFlight(); }, 15));
        // Has to be read before the restart, as the comparison is between what the game held and
        // what the sign-in brings back.
        const std::string progress = ProgressLine();
        restart();
        signIn("alice", false);
        EXPECT_EQ(ProgressLine(), progress);
    }

private:
    // Members are initialised before the constructor's body runs, so this holds the value from
    // before the body sets 1000, and the destructor can put it back.
    const float _fallbackSeconds = MatchmakingAutoBotFallbackSeconds;
};

// A purchase made offline has to survive the failed save and reach the service after the restart.
TEST_F(ServiceRestart, InTheLobby) {
    const std::string before = ProgressLine();
    stopService();
    tap("NavTab_3");
    // Takes the name from the grid's second child, so the test doesn't depend on which item the
    // shop shows there.
    tap(find("ShopBalanced2x3Grid")->child(1)->name() + "/Buy");
    const std::string bought = ProgressLine();
    ASSERT_NE(bought, before);
    tap("NavTab_7");
    tapText("Mua Đứt");
    ASSERT_TRUE(runUntil([] { return toast() == "Không thể mua đứt vũ khí này."; }));
    letTheSaveFail();
    // Neither the refused purchase nor the failed save may undo the one that went through.
    EXPECT_EQ(ProgressLine(), bought);

    startService();
    tap("BtnWorldChat");
    type("ExpInpWorldChat", "lại có mạng");
    pressReturn();
    EXPECT_TRUE(runUntil([] { return shown("ChatRow_1"); }));
    expectNothingLost();
}

TEST_F(ServiceRestart, InTheQueue) {
    tap("BtnQuickMatch");
    waitForMembers(1);
    stopService();
    startService();
    enterTheMatch();
    // startService saw only the lobby socket return, so this shows that the room connection came
    // back as well.
    EXPECT_TRUE(cloud().IsRoomWsConnected());
    EXPECT_EQ(battle().Actors->Count(), 9);
    finishTheMatch();
    expectNothingLost();
}

TEST_F(ServiceRestart, InAWaitingRoom) {
    tap("HubPlate_Practice");
    tap("BtnCreateRoom");
    tap("BtnCreateRoomOk");
    waitForMembers(1);
    stopService();
    startService();
    tap("BtnPracticeReady");
    tap("BtnStartPracticeMatch");
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Battle; }, 60));
    battle().Match->PreMatchCountdownRemaining = 0;
    finishTheMatch();
    expectNothingLost();
}

// The game hosts and bob joins, then the service goes away under both. The second round starts
// from the room that the game opened by itself after the first, this time with delayed room
// messages.
TEST_F(ServiceRestart, InAWaitingRoomOfTwoFriends) {
    SecondClient bob(service->Url());
    bob.enterLobby("bob");
    for (const char* button : {"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk"}) tap(button);
    waitForMembers(1);
    bob.tap("HubPlate_Practice");
    for (const int delay : {0, 200}) {
        ASSERT_TRUE(runUntil([&] { return bob.shown("RoomRow_0/V_0"); }));
        bob.tap("BtnEnterRoom");
        waitForMembers(2);
        // Waits for bob's own screen to show the host, so that he is fully in the room before the
        // service stops.
        ASSERT_TRUE(runUntil([&] { return bob.shown("BlueSlot_0/HostCrown"); }));
        const std::string id = cloud().Room().ActiveOnlineRoomId();
        stopService();
        startService();
        // Set after the restart because startService builds a new service object, which knows
        // nothing of settings made on the old one.
        service->DelayRoomMessages(delay);
        waitForMembers(1);
        // One member and a new id show that the game opened a fresh room rather than holding on to
        // the lost one.
        EXPECT_NE(cloud().Room().ActiveOnlineRoomId(), id);
        // Bob has to be back in the room browser, where the next round looks for the row of the
        // new room.
        ASSERT_TRUE(runUntil([&] { return bob.shown("V508PracticeBrowserRoot"); }));
    }
}

// Bob opens the room first and so is its host; the game joins second and plays a match that it
// doesn't control. When the service goes, it has to carry the match on alone.
TEST_F(ServiceRestart, InAMatchThatAnotherPlayerHosts) {
    ScriptedClient bob(service->Url(), "bob");
    bob.OpenRoom(bob.Post("/rooms/matchmake", R"({"category":"team","engineMode":0})").Text("roomId"))
        .Take("room_joined");
    for (const char* button :
         {"HubPlate_Battlefield", "ChienTruongModeOnlyCard_0", "BtnChienTruongReady", "BtnEnterNow"})
        tap(button);
    waitForMembers(2);
    bob.room->Send(R"({"type":"start_match"})");
    enterTheMatch();
    ASSERT_FALSE(cloud().Room().IsLocalPlayerAuthoritativeRoomHost());
    const auto remotePlayers = [] {
        int count = 0;
        for (const BotActor& actor : *battle().Actors) count += actor.IsRemoteOnlinePlayer ? 1 : 0;
        return count;
    };
    ASSERT_EQ(remotePlayers(), 1);
    stopService();
    // A short run is enough here: the remote player has to be replaced promptly, with the total
    // staying at 9.
    run(0.1f);
    EXPECT_EQ(remotePlayers(), 0);
    ASSERT_EQ(battle().Actors->Count(), 9) << "a bot takes his place";

    const auto positions = [] {
        std::vector<glm::vec3> all;
        for (const BotActor& actor : *battle().Actors) all.push_back(actor.Root->position());
        return all;
    };
    const std::vector<glm::vec3> before = positions();
    run(1);
    // The vectors differ as soon as one actor has moved at all, so this catches a frozen match but
    // not a single idle bot.
    EXPECT_NE(positions(), before) << "the bots go on without their host";

    startService();
    // Getting back online must not pull the player out of the match that went on locally.
    EXPECT_EQ(screen(), ScreenState::Battle);
    finishTheMatch();
    expectNothingLost();
}

TEST_F(ServiceRestart, AfterAMatchThatEndedWithoutIt) {
    tap("BtnQuickMatch");
    waitForMembers(1);
    enterTheMatch();
    stopService();
    finishTheMatch();
    letTheSaveFail();
    startService();
    expectNothingLost();
    // Checked after the new sign-in, so a result that was lost, or counted again by the repeated
    // save, would show here.
    EXPECT_EQ(LumivexGameSystems::Instance()->MatchesPlayedCount, 1);
}

} // namespace
} // namespace lumivex
