/*
 * Plays one game client here against a second one in another process, whose connection runs
 * through a proxy that the tests silence, cut or move to another network. SetUp brings both into
 * one practice room, so most tests begin with two members and then start a match or leave for a
 * search. Each test disturbs the line, waits until a client has noticed where that matters, and
 * restores the line. After that it waits for both clients to agree again, asking the host for his
 * view through commands and reading the guest's state directly.
 */
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "devhooks/sync_hooks.h"
#include "engine/input.h"
#include "engine/object.h"
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud_service.h"
#include "tests/support/game_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/scripted_client.h"
#include "tests/support/second_client.h"
#include "tests/support/stalling_proxy.h"
#include "ui/rooms/queue_state.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace lumivex {
namespace {

/// A call comes: for some seconds the game is in the background, where it runs no frame.
std::string TakeCall(const std::vector<std::string>& arguments) {
    // The frame after each change of the pause lets the game react to it, before the sleep blocks
    // this thread and again on waking.
    eng::feed::pause(true);
    eng::runFrame();
    std::this_thread::sleep_for(std::chrono::seconds(std::stoi(arguments.at(0))));
    eng::feed::pause(false);
    eng::runFrame();
    return "";
}
/// Searches never end in a match with bots, unless a number of seconds is given.
std::string FindMatches(const std::vector<std::string>& arguments) {
    // With 10000 seconds the bots come far later than the longest wait here, while "0" lets them
    // in at once.
    MatchmakingAutoBotFallbackSeconds = arguments.empty() ? 10000 : std::stof(arguments[0]);
    return "";
}
// Nothing reads the constant. Its initialiser is what makes both commands known by name.
[[maybe_unused]] const bool kOffered =
    SecondClient::offer("takeCall", TakeCall) && SecondClient::offer("findMatches", FindMatches);

/// The host plays in the second process, behind a phone's line. The guest, here, has a good one.
class OnTheMove : public GameTest {
protected:
    static LumivexBattleController& Battle() { return *LumivexBattleController::Instance(); }
    static LiveRoom& Room() { return LumivexCloudOnlineService::Instance()->Room(); }
    std::string Host(const std::vector<std::string>& command) { return _host->call("play", command); }
    void HostTakesCall(int seconds) { _host->call("takeCall", {std::to_string(seconds)}); }
    JsonText HostView() { return {Host({"look"})}; }

    void SetUp() override {
        enterLobby("binh");
        _host->enterLobby("anna");
        roomId = Host({"create", "LEVEL13", "0", "2", "2"});
        Host({"join", roomId});
        ASSERT_TRUE(Await(Room().ConnectRoomWebSocketAsync(roomId, "practice", GameMode::TeamBattle, 0, "")));
        ASSERT_TRUE(Soon([&] { return HostView().Int("Members") == 2; }));
    }
    // A failed ASSERT leaves only this helper, so callers wrap it in ASSERT_NO_FATAL_FAILURE to
    // stop as well.
    void StartMatch() {
        Host({"start"});
        ASSERT_TRUE(Soon([&] { return TheyPlayTogether(); }));
        Host({"fight"});
        BattleState& state = Battle().Staging();
        // This changes only the guest's copy of the state. His large health lets him outlast the
        // long waits in a fight.
        state.Match->PreMatchCountdownRemaining = 0;
        state.Vitals->PlayerHp = state.Vitals->PlayerMaxHp = 60000;
    }

    // On failure the host is asked once more, so the message shows his view after the time ran
    // out.
    testing::AssertionResult Soon(const std::function<bool()>& holds, double seconds = 20) {
        if (runUntil(holds, seconds)) return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << "not within " << seconds << " s; the host sees " << HostView().text << ", the guest "
               << Room().ActiveRoomMembers().size() << " members";
    }
    static bool HostIsGone() { return DebugRemoteOnlinePlayersCount(Battle()) == 0; }
    // The local checks come first, since HostView costs a call to the other process on every poll.
    bool TheyPlayTogether() {
        if (screen() != ScreenState::Battle || HostIsGone()) return false;
        const JsonText host = HostView();
        return host.Flag("InBattle") && host.Int("RemotePlayers") == 1 && host.Int("Members") == 2;
    }

    std::string roomId;
    // Must stay declared before _host, which is built with its address and, by the reverse order
    // of destruction, goes before it.
    StallingProxy line{service.Port()};
    SecondClient& HostScreen() { return *_host; }

private:
    std::optional<SecondClient> _host{std::in_place, line.Url()};
};

TEST_F(OnTheMove, ASilentLineIsNoticedAndTheMatchGoesOnTogetherAfterIt) {
    ASSERT_NO_FATAL_FAILURE(StartMatch());
    line.SetSilent(true);
    // Both ends have to notice the silence, so the guest and the host are checked one after the
    // other.
    EXPECT_TRUE(Soon(HostIsGone, 25));
    EXPECT_TRUE(Soon([&] { return HostView().Int("RemotePlayers") == 0; }, 25));
    line.SetSilent(false);
    EXPECT_TRUE(Soon([&] { return TheyPlayTogether(); }));
}

TEST_F(OnTheMove, AShortBreakEndsNoMatchAndMissesNone) {
    line.SetDown(true);
    // Only when the guest is alone in the room is the start sent, so that the host is cut off
    // while it happens.
    ASSERT_TRUE(Soon([] { return Room().ActiveRoomMembers().size() == 1; }));
    Room().SendRoomStartMatchAsync(-1, "", GameMode::TeamBattle);
    ASSERT_TRUE(Soon([] { return screen() == ScreenState::Battle; }));
    line.SetDown(false);
    ASSERT_TRUE(Soon([&] { return TheyPlayTogether(); })) << "the match began without him";

    // The same break again, now in the middle of a running match.
    line.SetDown(true);
    ASSERT_TRUE(Soon(HostIsGone));
    line.SetDown(false);
    EXPECT_TRUE(Soon([&] { return TheyPlayTogether(); }));
}

TEST_F(OnTheMove, AHostInTheBackgroundIsReplacedUntilHeReturns) {
    ASSERT_NO_FATAL_FAILURE(StartMatch());
    bool wasGone = false;
    const eng::Subscription left = Room().OnRoomMemberLeft.subscribe(
        [&](int, const std::string&, const std::string&) { wasGone = true; });
    // The call returns only after the host's eight seconds are over, so his leaving must have been
    // reported by then, without further waiting.
    HostTakesCall(8);
    EXPECT_TRUE(wasGone);
    EXPECT_TRUE(Soon([&] { return TheyPlayTogether(); }));
}

TEST_F(OnTheMove, WhoReturnsPastTheEndSeesTheResult) {
    ASSERT_NO_FATAL_FAILURE(StartMatch());
    line.SetDown(true);
    ASSERT_TRUE(Soon(HostIsGone));
    // The guest ends the match while the host is cut off, so the host can learn of it only after
    // his return.
    Room().SendRoomMatchEndedAsync();
    ASSERT_TRUE(Soon([] { return Battle().State().Match->IsMatchEnded; }));
    line.SetDown(false);
    EXPECT_TRUE(Soon([&] { return HostView().Flag("Ended"); }));
}

TEST_F(OnTheMove, ASearchAfterAChangeOfNetworkFindsWhoeverWaits) {
    HostScreen().call("findMatches", {});
    FindMatches({});
    // The wait below has a condition that never holds, so it simply runs the game for seven
    // seconds.
    line.ChangeNetwork();
    // Connections that have been idle for as long as this are not used again.
    EXPECT_FALSE(runUntil([] { return false; }, 7));
    // A quick match draws team battles or zombies, so the two could miss each other.
    tap("HubPlate_Zombie");
    tap("BtnZombieMatchmake");
    // The guest must be waiting in his zombie room before the host searches, or there would be
    // nobody to find.
    ASSERT_TRUE(
        Soon([] { return Room().ActiveOnlineRoomId().starts_with("zombie-") && Room().ActiveRoomMeta(); }));
    HostScreen().tap("HubPlate_Zombie");
    HostScreen().tap("BtnZombieMatchmake");
    EXPECT_TRUE(Soon([] { return Room().ActiveRoomMembers().size() == 2; }));
}

TEST_F(OnTheMove, ASearchEndsInAWholeMatchAlthoughItsStartIsLost) {
    HostScreen().call("findMatches", {});
    HostScreen().tap("HubPlate_Zombie");
    HostScreen().tap("BtnZombieMatchmake");
    // One member means that the host has left the practice room of two and waits alone in a new
    // one.
    ASSERT_TRUE(Soon([&] { return HostView().Int("Members") == 1; }));
    line.ChangeNetwork();
    // The fallback drops to zero only after the network has changed, so the start falls into the
    // time when the old connection is gone.
    HostScreen().call("findMatches", {"0"});
    ASSERT_TRUE(Soon([&] { return HostView().Flag("InBattle"); }, 60));
    ASSERT_TRUE(Soon(
        [] {
            // The guest is not in that match and sees it only in the room list, which is read anew
            // on every poll.
            const auto& rooms = LumivexCloudOnlineService::Instance()->RoomList().LiveRooms;
            return std::ranges::any_of(rooms, &IsInMatch, &CloudRoomDto::status);
        },
        40));
    // Here running out of time is the success: for three seconds the match must not end.
    EXPECT_FALSE(runUntil([&] { return HostView().Flag("Ended"); }, 3));
}

TEST_F(OnTheMove, AGiftCodeSurvivesABreakOfTheLine) {
    HostScreen().tap("BtnCode");
    HostScreen().type("InpGiftcode", "TET2024");
    line.SetDown(true);
    HostScreen().tap("BtnRedeemGc");
    EXPECT_TRUE(Soon([&] { return HostScreen().toast() == "Chưa kết nối máy chủ Online."; }));
    line.SetDown(false);
    // Nobody taps again after the line is back, so the success has to come from the one request
    // made while it was down.
    EXPECT_TRUE(Soon([&] { return HostScreen().toast().find("[TET2024] thành công") != std::string::npos; }));
}

} // namespace
} // namespace lumivex
