/*
 * Runs two game clients against one local service and checks that players who share a room end up
 * in the same match, through queues, squads, invitations, lost connections and returns from a
 * result. The own client is driven with plain taps, while the second one, Bob, is driven by remote
 * calls whose state questions Ask answers inside his process. The two share only the service, so a
 * step on one side is usually awaited on the other with runUntil before the test goes on. Holding,
 * dropping or disturbing a service path fixes the order of events that would otherwise race. The
 * later fixtures work without Bob's client: they write the room record directly or use scripted
 * clients to play the other members.
 */
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/state/actor_list.h"
#include "battle/state/match_setup.h"
#include "engine/text.h"
#include "tests/app/rooms/rooms_fixture.h"
#include "tests/support/second_client.h"
#include "ui/rooms/queue_state.h"
#include "ui/rooms/stage_book.h"
#include "ui/routes/lobby.h"
#include "ui/routes/settings.h"
#include "ui/settings/settings_modal.h"

namespace {

using namespace lumivex;
using testing::HasSubstr;

// Includes the countdown still ahead, so the sums of two clients can be compared even if one is
// still counting down and the other already fights. With 3 left to count and 120 to play it gives
// 123. A match must exist, as the pointer is dereferenced unchecked.
float SecondsToMatchEnd() {
    const MatchProgress& match = *LumivexBattleController::Instance()->State().Match;
    return match.PreMatchCountdownRemaining + match.MatchTimeRemaining;
}

/// What the tests ask the second client.
std::string Ask(const std::vector<std::string>& question) {
    // The first at() throws on an empty question, which is why the later comparisons can index
    // directly. Answers travel as text; the clock is turned back into a number by
    // ExpectBobIsInTheSameMatch.
    if (question.at(0) == "clock") return eng::format("{0}", SecondsToMatchEnd());
    if (question.at(0) == "map")
        return std::to_string(LumivexBattleController::Instance()->State().Setup->SelectedMapIndex);
    const RoomState& rooms = MobileUIManager::Instance()->Rooms();
    const LiveRoom& room = LumivexCloudOnlineService::Instance()->Room();
    // Stage index 2 gives "2 elite" with the elite difficulty and plain "2" without it, so one
    // comparison covers both choices.
    if (question[0] == "stage")
        return eng::format("{0}{1}", rooms.Expedition.StageIndex, rooms.Expedition.Elite ? " elite" : "");
    if (question[0] == "waits") return HasActiveLobbyWaitingParty(rooms) ? "1" : "0";
    if (question[0] == "room") return room.ActiveOnlineRoomId();
    // Expects the number of a ScreenState as second word, as BobShows sends it; a missing or
    // non-numeric word throws.
    if (question[0] == "show") {
        ShowScreen(ScreenState{std::stoi(question.at(1))});
        return "";
    }
    // "queue": searches without an end, and tells how many are in the room.
    MatchmakingAutoBotFallbackSeconds = 1000;
    // Any word not matched above ends here too and also raises the fallback time. A count of 0 is
    // what the tests read as Bob having lost his room.
    return std::to_string(room.ActiveRoomMembers().size());
}
// Only the initializer matters: it offers Ask under the name "match", the first argument of the
// bob.call questions below. The constant itself is never read, hence the attribute.
[[maybe_unused]] const bool kOffered = SecondClient::offer("match", Ask);

class OneMatch : public RoomsTest, public testing::WithParamInterface<int> {
protected:
    // The parameter is the delay of room messages. Bob is a member, so he already exists when this
    // body runs, but he enters the lobby only in SetUp, with the delay in force.
    OneMatch() { service.DelayRoomMessages(GetParam()); }
    void SetUp() override {
        RoomsTest::SetUp();
        bob.enterLobby("bob");
    }

    // Takes three signs together: the same map, two members in the room and clocks that agree. Bob
    // gets a longer limit to reach the battle, since he may still be loading when this client has
    // arrived.
    void ExpectBobIsInTheSameMatch() {
        ASSERT_TRUE(runUntil([this] { return bob.screen() == ScreenState::Battle; }, 60));
        EXPECT_EQ(bob.call("match", {"map"}), std::to_string(battle().Setup->SelectedMapIndex));
        EXPECT_TRUE(waitForMembers(2));
        // His answer lies between two looks at the own clock.
        const float before = SecondsToMatchEnd();
        const float his = std::stof(bob.call("match", {"clock"}));
        // The clock runs down, so his value should lie between the later and the earlier own
        // reading, give or take 2. With own readings of 100 and 99.5, anything between 97.5 and
        // 102 passes.
        EXPECT_LT(his, before + 2);
        EXPECT_GT(his, SecondsToMatchEnd() - 2);
    }

    // Serves questions of one word; "show" needs a second one and goes through BobShows.
    std::string AskBob(const std::string& question) { return bob.call("match", {question}); }
    // Switches Bob's screen directly, without the taps a player would need, so a test can place
    // him anywhere in one step.
    void BobShows(ScreenState screen) {
        bob.call("match", {"show", std::to_string(static_cast<int>(screen))});
    }

    // The expedition screen has to be open already. Waiting for one member makes sure the room
    // exists before the caller changes its settings or reads its id.
    static void CreateSquad() {
        tap("BtnVienChinhTaoDoi");
        ASSERT_TRUE(waitForMembers(1));
    }
    // Leaves Bob in front of the list with a first row showing, but not yet joined, so each test
    // decides when he taps to join and what he should meet.
    void BobFindsTheSquad() {
        bob.tap("HubPlate_Expedition");
        bob.tap("BtnVienChinhVaoDoi");
        ASSERT_TRUE(runUntil([this] { return bob.shown("ExpRoomRow_0/V_0"); }));
    }
    /// Opens a party or a room of another kind for it.
    void InviteBob(const char* button) {
        // Counts the invitations received so far and waits for one more, so a second invitation in
        // the same test isn't mistaken for the first: with 1 already there, it waits for 2.
        const int sent = received("room_invite");
        tap(button);
        ASSERT_TRUE(runUntil([] { return shown("InviteFriendRow_0"); }));
        tap("BtnSendFriendInvite");
        ASSERT_TRUE(runUntil([&] { return received("room_invite") > sent; }));
        tap("BtnInviteClose");
    }

    /// Bob opens a practice room with two bots.
    void BobHosts() {
        for (const char* button : {"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk"}) bob.tap(button);
        // Awaits the room before adding bots to it. The bots don't enter this count: with both
        // players and the bots present, the tests still expect "2".
        ASSERT_TRUE(runUntil([this] { return AskBob("queue") == "1"; }));
        bob.tap("BtnAddBot");
        bob.tap("BtnAddBot");
        tap("HubPlate_Practice");
        // The own list has to show the room before a caller can tap to enter it.
        ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0"); }));
    }
    /// The room of both, with everybody ready.
    void BobHostsBoth() {
        // A failed ASSERT in a helper returns only from that helper. This wrapper passes the stop
        // on, so the steps below don't run against a room that was never opened.
        ASSERT_NO_FATAL_FAILURE(BobHosts());
        tap("BtnEnterRoom");
        ASSERT_TRUE(waitForMembers(2));
        ASSERT_TRUE(runUntil([] { return shown("BtnStartPracticeMatch"); }));
        GetBothReady();
    }
    void GetBothReady() {
        getReady("BtnStartPracticeMatch");
        bob.tap("BtnPracticeReady");
        // Waits until this client has heard of both, because the next step is usually Bob's start.
        // The check also holds for an empty list, so BobHostsBoth awaits two members first.
        ASSERT_TRUE(runUntil(
            [] { return std::ranges::all_of(room().ActiveRoomMembers(), &CloudRoomMemberDto::ready); }));
    }
    /// Bob's game is in the background meanwhile. This one runs on.
    void ExpectTheBotsWalkWithoutBob() {
        const auto positions = [] {
            std::vector<glm::vec3> all;
            for (const BotActor& actor : *battle().Actors) {
                // Remote players are left out, since their movement would prove nothing about who
                // drives the bots.
                if (!actor.IsRemoteOnlinePlayer) all.push_back(actor.Root->position());
            }
            return all;
        };
        // Taken before Bob goes away, so a difference afterwards must have arisen during his
        // absence. One moved bot is enough to make the two lists unequal.
        const std::vector<glm::vec3> before = positions();
        bob.call("takeCall", {"12"});
        EXPECT_EQ(screen(), ScreenState::Battle);
        // The bots need a host who computes them; with Bob away that role has to be held here.
        EXPECT_TRUE(room().IsLocalPlayerAuthoritativeRoomHost());
        EXPECT_NE(positions(), before);
        // Bob must find his way back into the room afterwards, rather than stay cut off.
        EXPECT_TRUE(runUntil([this] { return AskBob("queue") == "2"; }));
    }

    // The service belongs to the base class, which is constructed first, so its address is
    // available here.
    SecondClient bob{service.Url()};
};

TEST_P(OneMatch, StartsForTheWholeQueueWhenAPlayerEntersDirectly) {
    // Asked for its side effect: Bob's fallback to bots is put off before he starts searching, so
    // his search can't end in a bot match before this client enters. The same question below is
    // asked for its count.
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
    // The leader is the only member and starts without waiting for anybody, so Bob later joins a
    // raid that is already running.
    getReady("BtnVcLobbyReady");
    tap("ExpStageCard_1");
    tap("BtnEnterVienChinh");
    ASSERT_TRUE(waitForBattle());
    bob.tap("HubPlate_Expedition");
    bob.tap("BtnVienChinhVaoDoi");
    ASSERT_TRUE(runUntil([this] { return bob.shown("ExpRoomRow_0/V_0"); }));
    bob.tap("BtnVienChinhBrowserJoin");
    ExpectBobIsInTheSameMatch();
    EXPECT_EQ(AskBob("waits"), "1") << "he belongs to the squad";

    // The leader looks at the result, and the next one to come doesn't land in a raid that is over.
    LumivexBattleController::Instance()->Combat().End().FinishMatch(true);
    ASSERT_TRUE(runUntil([this] { return bob.shown("RBack"); }));
    bob.tap("RBack");
    EXPECT_TRUE(runUntil([this] { return bob.shown("ExpCoopSlot_1/HostCrown"); }));
    // The wait is expected to run out: Bob has to remain in the lobby for its whole length, as the
    // finished raid must not draw him in again.
    EXPECT_FALSE(runUntil([this] { return bob.screen() != ScreenState::Lobby; }, 1));
}

TEST_P(OneMatch, IsTheStageThatTheSquadsLeaderHasChosenLast) {
    tap("HubPlate_Expedition");
    CreateSquad();
    BobFindsTheSquad();
    bob.tap("BtnVienChinhBrowserJoin");
    // Each client puts itself in slot 0 and the other in slot 1. Bob therefore sees the leader's
    // crown in slot 1, and this client reads Bob's ready badge from its own slot 1.
    ASSERT_TRUE(runUntil([this] { return bob.shown("ExpCoopSlot_1/HostCrown"); }));
    EXPECT_FALSE(bob.shown("ExpCoopSlot_0/HostCrown"));
    tap("DiffTab_1");
    tap("ExpStageCard_2");
    ASSERT_TRUE(runUntil([this] { return AskBob("stage") == "2 elite"; }));
    // A member's tap is answered with a toast and must leave the shared choice as it was, which
    // the question after it confirms.
    bob.tap("ExpStageCard_0");
    EXPECT_EQ(bob.toast(), "Chỉ Đội Trưởng được chọn Phó Bản và độ khó!");
    EXPECT_EQ(AskBob("stage"), "2 elite");

    getReady("BtnVcLobbyReady");
    bob.tap("BtnVcLobbyReady");
    ASSERT_TRUE(runUntil([] { return text("ExpCoopSlot_1/ReadyBadge") == "✓ SẴN SÀNG"; }));
    // The stage changes once more after both are ready. The match has to use 3, the stage chosen
    // last, and not 2, which was set when Bob got ready.
    tap("ExpStageCard_3");
    tap("BtnEnterVienChinh");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(battle().Setup->SelectedMapIndex, BossMapOfStage(3));
    ExpectBobIsInTheSameMatch();
}

TEST_P(OneMatch, ASquadsLockHoldsFromTheMomentItIsSet) {
    tap("HubPlate_Expedition");
    CreateSquad();
    BobFindsTheSquad();
    bob.tap("BtnVienChinhBrowserJoin");
    ASSERT_TRUE(runUntil([this] { return bob.shown("PhongMatMaHdr/Lock"); }));
    tap("BtnVcLobbySetup");
    // The leader reads the code itself, whereas Bob is told only that there is one. The own label
    // is checked at once, Bob's only after the change has reached him.
    EXPECT_EQ(text("PhongMatMaHdr/Lock"), "Mật mã: 7316");
    ASSERT_TRUE(runUntil([this] { return bob.text("PhongMatMaHdr/Lock") == "Có mật mã"; }));
    bob.tap("BtnVcLobbySetup");
    EXPECT_EQ(bob.toast(), "Chỉ Đội Trưởng được đặt mật mã phòng!");
    // A third player tries to enter without a code and is turned away with status 403, so the lock
    // is enforced by the service and not just displayed.
    ScriptedClient carl(service.Url(), "carl");
    EXPECT_EQ(carl.OpenRoom(room().ActiveOnlineRoomId()).RefusalStatus(), 403);
    // The same button lifts the lock again, and Bob's label has to follow.
    tap("BtnVcLobbySetup");
    EXPECT_TRUE(runUntil([this] { return bob.text("PhongMatMaHdr/Lock") == "Công khai"; }));
}

TEST_P(OneMatch, ARefusedSquadIsNotShownAsJoined) {
    tap("HubPlate_Expedition");
    CreateSquad();
    tap("BtnVcLobbySetup");
    // The lock is set in the first squad, which is then left. The second squad gets no tap of its
    // own, yet its row is expected to carry the lock.
    tap("BtnVcLobbyBack");
    CreateSquad();
    BobFindsTheSquad();
    // The list may still hold the squad that alice has left.
    const std::string number = eng::format("{0:000}", room().ActiveRoomMeta()->roomNo);
    ASSERT_TRUE(runUntil([&] {
        const std::string row = bob.text("ExpRoomRow_0");
        return row.starts_with(number) && row.find("🔒") != std::string::npos;
    }));
    bob.tap("BtnVienChinhBrowserJoin");
    bob.type("InpJoinRoomPass", "wrong");
    bob.tap("BtnJoinRoomPassOk");
    EXPECT_TRUE(runUntil([this] { return bob.toast().starts_with("Mật mã phòng không đúng"); }));
    // After the refusal Bob must still stand at the list and belong to no waiting party.
    EXPECT_TRUE(bob.shown("VienChinhRoomBrowserPanel"));
    EXPECT_EQ(AskBob("waits"), "0");
}

TEST_P(OneMatch, AnInvitationLeadsWhereItsBannerSaysAndOnlyOnceItIsAccepted) {
    tap("HubPlate_Battlefield");
    InviteBob("BtnInvitePartyMate");
    ASSERT_TRUE(runUntil([this] { return bob.shown("LiveRoomInviteBanner"); }));
    EXPECT_THAT(bob.text("LiveRoomInviteBanner"), HasSubstr("Đội Chiến Trường"));
    // Bob is on the battle screen while the party is left and a second invitation goes out. He
    // returns to the lobby only after it has been sent.
    BobShows(ScreenState::Battle);
    tap("BtnBackToSkyHub");
    createPracticeRoom();
    InviteBob("BtnPracticeInvite");
    const std::string roomId = room().ActiveOnlineRoomId();
    BobShows(ScreenState::Lobby);
    ASSERT_TRUE(runUntil([this] {
        // The first one may have ended before the second comes.
        return bob.shown("LiveRoomInviteBanner") &&
               bob.text("LiveRoomInviteBanner").find(rooms().Practice.ActiveRoom->RoomName) !=
                   std::string::npos;
    }));

    // Held before he accepts, so the join hangs halfway. That makes the moment visible in which he
    // has accepted but the room hasn't let him in, and he must not count as waiting yet.
    service.Hold("/api/ws/room/" + roomId);
    bob.tap("BtnAcceptLiveInvite");
    run(0.5f);
    EXPECT_EQ(AskBob("waits"), "0") << "the room may still refuse";
    service.Release("/api/ws/room/" + roomId);
    ASSERT_TRUE(runUntil([this] { return bob.shown("BlueSlot_0/HostCrown"); }));
    EXPECT_EQ(AskBob("room"), roomId);
    EXPECT_TRUE(waitForMembers(2));
}

TEST_P(OneMatch, AnInvitationIsRefusedByAClosedRoomAndGoneWithTheAccount) {
    tap("HubPlate_Battlefield");
    InviteBob("BtnInvitePartyMate");
    ASSERT_TRUE(runUntil([this] { return bob.shown("LiveRoomInviteBanner"); }));
    tap("BtnBackToSkyHub");
    // The inviter was the only member, so the room is empty once her leaving has arrived. Only
    // then is the clock moved on, and Bob's late acceptance has to fail.
    ASSERT_TRUE(runUntil([this] { return received("leave_room") > 0; }));
    service.Advance(60);
    bob.tap("BtnAcceptLiveInvite");
    EXPECT_TRUE(runUntil([this] { return bob.toast().starts_with("Không thể kết nối vào phòng"); }));
    EXPECT_EQ(AskBob("waits"), "0");

    tap("HubPlate_Battlefield");
    InviteBob("BtnInvitePartyMate");
    ASSERT_TRUE(runUntil([this] { return bob.shown("LiveRoomInviteBanner"); }));
    // The banner is still up when Bob goes to the login screen. It was meant for his account and
    // must not greet the next one.
    BobShows(ScreenState::Login);
    bob.enterLobby("carl");
    EXPECT_FALSE(bob.shown("LiveRoomInviteBanner"));
}

TEST_P(OneMatch, AWaitingRoomShowsWhoIsThereThroughACreationAndALostSocket) {
    bob.tap("HubPlate_Battlefield");
    bob.tap("BtnInvitePartyMate");
    ASSERT_TRUE(runUntil([this] { return bob.shown("InviteFriendRow_0"); }));
    bob.tap("BtnSendFriendInvite");
    bob.tap("BtnInviteClose");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    // Keeps the own room creation unanswered while an invitation to Bob's party is accepted. The
    // late answer, released only after both are in the party, must not replace the party on
    // screen.
    service.Hold(kCreatePath);
    for (const char* button : {"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk"}) tap(button);
    tap("BtnAcceptLiveInvite");
    ASSERT_TRUE(waitForMembers(2));
    service.Release(kCreatePath);
    EXPECT_TRUE(runUntil([] { return shown("PartySlot_1/ReadyBadge"); }));

    const std::string roomPath = "/api/ws/room/" + room().ActiveOnlineRoomId();
    // Held before the drop, so the client can't reconnect before the test has seen Bob's badge
    // disappear. With the order reversed, that gap might pass unnoticed.
    service.Hold(roomPath);
    service.Drop("alice", local_service::Channel::Room);
    EXPECT_TRUE(runUntil([] { return !shown("PartySlot_1/ReadyBadge"); }));
    service.Release(roomPath);
    EXPECT_TRUE(
        runUntil([this] { return shown("PartySlot_1/ReadyBadge") && bob.shown("PartySlot_1/ReadyBadge"); }));
}

TEST_P(OneMatch, FriendsPlayFiveAgainstFiveFromTheFriendList) {
    tap("BtnFriend");
    tap("FTab_2");
    type("AddFriendInp", "bob");
    tap("ConfirmAddBtn");
    // The search result has to arrive before the invitation button next to it can be tapped.
    ASSERT_TRUE(runUntil([] { return showsText("Đang Online"); }));
    tap("BtnSquadInv");
    ASSERT_TRUE(runUntil([this] { return bob.shown("BtnAcceptLiveInvite"); }));
    tap("Close");
    bob.tap("BtnAcceptLiveInvite");
    ASSERT_TRUE(runUntil([] { return shown("PartySlot_1/ReadyBadge"); }));
    getReady("BtnChienTruongReady");
    ASSERT_TRUE(runUntil([this] { return bob.shown("BtnChienTruongReady"); }));
    bob.tap("BtnChienTruongReady");
    ASSERT_TRUE(runUntil([] { return text("PartySlot_1/ReadyBadge") == "✓ SẴN SÀNG"; }));
    tap("BtnEnterNow");
    ASSERT_TRUE(waitForBattle());
    // Five against five are ten fighters; nine fits a list that leaves out the own player and
    // holds Bob and eight bots.
    EXPECT_EQ(battle().Actors->Count(), 9);
    ExpectBobIsInTheSameMatch();
}

TEST_P(OneMatch, BeginsWithoutAHostWhoLooksAtAnotherApp) {
    ASSERT_NO_FATAL_FAILURE(BobHostsBoth());
    bob.tap("BtnStartPracticeMatch");
    ASSERT_TRUE(waitForBattle());
    // Ends the countdown at once, so the bots have reason to walk during the time Bob is away.
    battle().Match->PreMatchCountdownRemaining = 0;
    ExpectTheBotsWalkWithoutBob();
}

TEST_P(OneMatch, AwaitsWhoeverLosesHisLineWhileItLoads) {
    ASSERT_NO_FATAL_FAILURE(BobHostsBoth());
    const std::string path = "/api/ws/room/" + room().ActiveOnlineRoomId();
    bob.tap("BtnStartPracticeMatch");
    // The drop must fall into the loading phase, so the test catches it here instead of waiting
    // for the battle.
    ASSERT_TRUE(runUntil([] { return rooms().Queue.IsLoadingIntoBattle; }));
    service.Hold(path);
    service.Drop("alice", local_service::Channel::Room);
    ASSERT_TRUE(waitForBattle());
    // Confirms that the battle began with the line still down; otherwise the missing actor checked
    // next would prove nothing.
    ASSERT_FALSE(room().IsRoomWsConnected());
    EXPECT_EQ(battle().Actors->FindRemotePlayer(1), nullptr);
    service.Release(path);
    EXPECT_TRUE(runUntil([] { return battle().Actors->FindRemotePlayer(1) != nullptr; }));
    EXPECT_TRUE(runUntil([this] { return AskBob("queue") == "2"; }));
}

TEST_P(OneMatch, IsTakenOverByWhoeverJoinsAHostInTheBackground) {
    ASSERT_NO_FATAL_FAILURE(BobHosts());
    bob.tap("BtnPracticeReady");
    bob.tap("BtnStartPracticeMatch");
    ASSERT_TRUE(runUntil([this] { return bob.screen() == ScreenState::Battle; }, 60));
    // Bob's match runs on for a while before this client joins, whereas the other user of the
    // helper below ends the countdown by hand.
    service.Advance(20);
    // The battle isn't awaited here. The helper looks at the screen only after Bob's absence, so
    // the join and the takeover have to work while he is away.
    tap("BtnEnterRoom");
    ExpectTheBotsWalkWithoutBob();
}

TEST_P(OneMatch, AwaitsFriendsWhoLoseTheirLinesTogether) {
    ASSERT_NO_FATAL_FAILURE(BobHostsBoth());
    const std::string id = room().ActiveOnlineRoomId(), path = "/api/ws/room/" + id;
    int told = 0;
    // Counts the toasts about reconnecting. The subscription is kept in a variable so that it
    // lasts until the count is checked.
    const eng::Subscription toasts = cloud().Events().ToastRequested.subscribe(
        [&](const std::string& text) { told += text.find("đang kết nối lại") != std::string::npos ? 1 : 0; });
    // Refusals are in place before the lines drop, so neither client slips back in at its first
    // attempt.
    service.Disturb(path, local_service::Disturbance{.status = 503});
    const int attempts = roomConnections();
    for (const char* name : {"alice", "bob"}) service.Drop(name, local_service::Channel::Room);
    // Several attempts have to fail first. The player must nevertheless be told just once, and
    // both must return to the same room rather than to a new one.
    ASSERT_TRUE(runUntil([&] { return AskBob("queue") == "0" && roomConnections() >= attempts + 3; }, 30));
    service.Disturb(path, std::nullopt);
    ASSERT_TRUE(waitForMembers(2));
    EXPECT_TRUE(runUntil([this] { return AskBob("queue") == "2"; }));
    EXPECT_EQ(room().ActiveOnlineRoomId(), id);
    EXPECT_EQ(told, 1);
}

TEST_P(OneMatch, LeadsBackToTheOthersThroughABreakAtTheRewardCards) {
    ASSERT_NO_FATAL_FAILURE(BobHostsBoth());
    bob.tap("BtnStartPracticeMatch");
    ASSERT_TRUE(waitForBattle());
    ASSERT_TRUE(runUntil([this] { return bob.screen() == ScreenState::Battle; }, 60));
    // Jumps to 3 before the end and lets both clients play out the rest: with 123 left, the clock
    // moves by 120.
    service.Advance(SecondsToMatchEnd() - 3);
    ASSERT_TRUE(runUntil([this] { return shown("RBack") && bob.shown("RBack"); }, 30));
    const std::string path = "/api/ws/room/" + room().ActiveOnlineRoomId();
    service.Hold(path);
    service.Drop("alice", local_service::Channel::Room);
    ASSERT_TRUE(runUntil([] { return !room().IsRoomWsConnected(); }));
    // Both leave the result while the own line is still held, so this client returns to the
    // waiting room without a connection.
    tap("RBack");
    bob.tap("RBack");
    service.Release(path);
    EXPECT_TRUE(shown("V508PracticeWaitingRoom"));
    EXPECT_TRUE(waitForMembers(2));
    EXPECT_TRUE(
        runUntil([this] { return bob.text("V508PracticeWaitingRoom").find("alice") != std::string::npos; }));
}

TEST_P(OneMatch, OfAPartyTakesInWhoeverMissedItsStartBehindHisResult) {
    ASSERT_NO_FATAL_FAILURE(BobHostsBoth());
    for (const int match : {1, 2}) {
        SCOPED_TRACE(match);
        // Readiness doesn't carry over from the first match, so both have to give it again.
        if (match == 2) GetBothReady();
        bob.tap("BtnStartPracticeMatch");
        ASSERT_TRUE(waitForBattle());
        ASSERT_TRUE(runUntil([this] { return bob.screen() == ScreenState::Battle; }, 60));
        service.Advance(SecondsToMatchEnd() - 3);
        ASSERT_TRUE(runUntil([this] { return shown("RBack") && bob.shown("RBack"); }, 30));
        // Only the first match is left by both. After the second they stay at the result, where
        // the break below meets this client.
        if (match == 1) {
            tap("RBack");
            bob.tap("RBack");
            ASSERT_TRUE(runUntil([] { return shown("BtnStartPracticeMatch"); }));
        }
    }
    const std::string path = "/api/ws/room/" + room().ActiveOnlineRoomId();
    service.Disturb(path, local_service::Disturbance{.status = 503});
    service.Drop("alice", local_service::Channel::Room);
    bob.tap("RBack");
    // Bob has to be alone in the room before he starts again, so that this client truly misses the
    // start.
    ASSERT_TRUE(runUntil([this] { return AskBob("queue") == "1"; }));
    bob.tap("BtnPracticeReady");
    bob.tap("BtnStartPracticeMatch");
    ASSERT_TRUE(runUntil([this] { return bob.screen() == ScreenState::Battle; }, 60));
    service.Disturb(path, std::nullopt);
    ASSERT_TRUE(waitForMembers(2));
    EXPECT_TRUE(shown("RBack")) << "nothing disturbs him";
    // Leaving the old result leads into the running match without another tap, although the
    // connection came back earlier.
    tap("RBack");
    ASSERT_TRUE(waitForBattle());
    ExpectBobIsInTheSameMatch();
}

// Runs each OneMatch case twice, once without delay and once with 200 milliseconds, so no case may
// depend on immediate delivery.
INSTANTIATE_TEST_SUITE_P(Milliseconds, OneMatch, testing::Values(0, 200));

/// The room is a record without a socket, so that nothing but the case changes it.
class DueMatch : public RoomsTest {
protected:
    // The record, the waiting room, the connection and the match all carry this id; the cases
    // differ by status and match number alone.
    static constexpr const char* kRoomId = "practice-7";

    static void setRecord(RoomStatus status, int matchNo) {
        room().Copy.ActiveRoomMeta = CloudRoomDto{
            .roomId = kRoomId, .category = "practice", .maxPlayers = 4, .status = status, .matchNo = matchNo};
    }
    static void sit() {
        // Replaces the whole state, which also clears a loading left by the case before. The
        // practice room is therefore filled in afterwards, and setRecord has to follow sit,
        // because the new Copy carries no record.
        rooms() = {.View = ArenaView::PracticeRoom};
        rooms().Practice.ActiveRoom = std::make_shared<V508PracticeRoomModel>();
        rooms().Practice.ActiveRoom->CloudRoomId = kRoomId;
        room().Copy = {.ActiveOnlineRoomId = kRoomId, .SimulatedOpen = true};
    }
    /// The match that he is in half a second later, or that he is led into by then; 0 for none.
    static int enteredMatch() {
        run(0.5f);
        // A loading that never reaches the battle gives -1, which no case expects, so it can't
        // pass for staying out.
        if (rooms().Queue.IsLoadingIntoBattle && !waitForBattle()) return -1;
        return screen() == ScreenState::Battle ? battle().Match->Room.matchNo : 0;
    }
};

TEST_F(DueMatch, IsEnteredFromWhereverThePlayerStands) {
    enum Place { InTheLobby, BackFromTheMatch, Loading };
    struct Case {
        Place Stands;
        RoomStatus Status;
        int MatchNo, Enters;
    };
    constexpr RoomStatus kWaits = RoomStatus::Waiting, kPlays = RoomStatus::Playing;
    // Match 1 is the one the client already knows. Back from it, "playing 1" must not lead in
    // again, but "playing 2" must; a waiting room never does. Standing in the lobby with match 1
    // not ended, "playing 1" enters it.
    for (const Case& c :
         {Case{InTheLobby, kWaits, 1, 0}, Case{InTheLobby, kPlays, 1, 1}, Case{InTheLobby, kWaits, 2, 0},
          Case{InTheLobby, kPlays, 2, 2}, Case{BackFromTheMatch, kPlays, 1, 0},
          Case{BackFromTheMatch, kWaits, 2, 0}, Case{BackFromTheMatch, kPlays, 2, 2},
          Case{Loading, kPlays, 1, 1}, Case{Loading, kWaits, 2, 0}, Case{Loading, kPlays, 2, 2}}) {
        SCOPED_TRACE(
            eng::format("{0} {1} {2}", static_cast<int>(c.Stands), static_cast<int>(c.Status), c.MatchNo));
        // The previous case may have ended in a battle, so each one starts again from the lobby.
        LumivexBattleController::Instance()->EnterShowroomMode();
        ShowScreen(ScreenState::Lobby);
        sit();
        battle().Match->Room = {kRoomId, 1};
        battle().Match->IsMatchEnded = c.Stands == BackFromTheMatch;
        if (c.Stands == Loading) {
            tap("NavTab_2");
            // Starts the loading for match 1; the case's own record then replaces this one midway.
            // With "playing 2" the client has to arrive in match 2 although it set out for 1.
            setRecord(kPlays, 1);
            ASSERT_TRUE(runUntil([] { return rooms().Queue.IsLoadingIntoBattle; }));
        }
        setRecord(c.Status, c.MatchNo);
        EXPECT_EQ(enteredMatch(), c.Enters);
        if (c.Enters > 0) continue;
        EXPECT_TRUE(shown("V508PracticeWaitingRoom"));
        if (c.Stands == Loading) EXPECT_THAT(toast(), HasSubstr("đã kết thúc trong lúc tải"));
    }
}

using LeavingARoom = RoomsTest;

TEST_F(LeavingARoom, IsPartOfGoingToTheCharacters) {
    ScriptedClient bob(service.Url(), "bob");
    hostRoom(bob, R"("category":"practice","maxPlayers":4)");
    for (const bool fighting : {false, true}) {
        if (fighting) {
            // The match starts before the own client joins, and its confirmation is taken first,
            // so the second round enters a room that is already playing.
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
        // Discards the first round's "member_left", which would otherwise satisfy the second
        // round's check at once.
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
    // Bob and Carl fill the two places. The confirmation is awaited so that the room is full
    // before the own client tries it.
    carl.OpenRoom(id).Take("room_joined");
    tap("HubPlate_Expedition");
    tap("BtnVienChinhVaoDoi");
    ASSERT_TRUE(runUntil([] { return shown("ExpRoomRow_0/V_0"); }));
    tap("BtnVienChinhBrowserJoin");
    EXPECT_TRUE(toastSays("Không thể kết nối vào phòng"));
    EXPECT_TRUE(shown("VienChinhRoomBrowserPanel"));
    EXPECT_FALSE(HasActiveLobbyWaitingParty(rooms()));

    run(5); // the toast is gone
    // The same words are expected again below, and an old toast would satisfy that check without a
    // second refusal.
    ASSERT_EQ(toast(), "");
    // Invites to the same full room, so the way through the banner meets the same refusal as the
    // way through the list.
    bob.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    tap("BtnAcceptLiveInvite");
    EXPECT_TRUE(toastSays("Không thể kết nối vào phòng"));
    EXPECT_FALSE(HasActiveLobbyWaitingParty(rooms()));
    EXPECT_TRUE(shown("BtnQuickMatch"));
}

} // namespace
