/*
 * Plays through the life of rooms on the local service with scripted clients: joining, hosting,
 * matches, scores, matchmaking and the lobby. Seat() creates a practice room and fills it, Slot()
 * gives a member's socket, and Reaches() tells whether one member's message has an effect on
 * another. Service time is moved by Advance(), while messages travel over real sockets. That is
 * why a Sync() or Take() often stands between steps that two clients must do in a fixed order.
 */
#include "engine/store.h"
#include "engine/text.h"
#include "tests/support/scripted_client.h"
#include "tools/local_service/service.h"

#include <gtest/gtest.h>

#include <deque>
#include <thread>

using namespace local_service;

namespace {

// A frame of 32 zero bytes with a few fields set: the slot in byte 1, alive in byte 4, a 32-bit
// serial from byte 5 and two 16-bit numbers at 21 and 23, of which the first drops from 2000 to 0
// with alive. The order test at the end reads slot and serial back from the same offsets.
eng::Bytes StateFrame(int slot, bool alive, std::uint32_t serial = 0) {
    eng::ByteWriter frame;
    frame.zeros(32).put<std::uint8_t>(0, 1);
    frame.put(1, static_cast<std::uint8_t>(slot));
    frame.put<std::uint8_t>(4, alive);
    frame.put(5, serial);
    frame.put<std::uint16_t>(21, alive ? 2000 : 0);
    frame.put<std::uint16_t>(23, 2000);
    return frame.take();
}

class ServiceRooms : public testing::Test {
protected:
    // Names count from 0 and slots from 1, so after Seat() the member in slot 1 is Player0.
    ScriptedClient& Player() {
        return players.emplace_back(service.Url(), "Player" + std::to_string(players.size()));
    }

    /// A practice room with this many members, whose inboxes are empty.
    void Seat(int count, const std::string& settings = R"("maxPlayers":16)") {
        // The first client creates the room and joins like the rest. They join one after another,
        // which gives them slots 1, 2, 3 and so on. The inboxes are cleared only when everybody is
        // in, since each arrival may be announced to those before.
        for (int i = 0; i < count; ++i) {
            ScriptedClient& player = Player();
            if (i == 0)
                roomId = player.Post("/rooms/create", R"({"category":"practice",)" + settings + "}")
                             .Text("roomId");
            player.OpenRoom(roomId);
        }
        for (ScriptedClient& player : players) player.room->Clear();
    }
    // Goes by the order in `players`, not by the slot the service gave. The two differ once
    // somebody has left and a newcomer has taken his slot.
    ScriptedSocket& Slot(int slot) { return *players.at(static_cast<std::size_t>(slot - 1)).room; }
    /// Whether `to` gets a message of this type because of what `from` sent.
    bool Reaches(int from, const std::string& message, int to, std::string_view type) {
        // Old messages go first, so that only new ones count. The sender's Sync() ensures that the
        // service has handled the message, the receiver's that its effects have arrived; only then
        // is a missing message proof of a refusal. Has() leaves the message in the inbox for a
        // later Take().
        Slot(to).Clear();
        Slot(from).Send(message);
        Slot(from).Sync();
        Slot(to).Sync();
        return Slot(to).Has(type);
    }

    Service service;
    // A deque, because Player() hands out references that must stay valid while more players are
    // added.
    std::deque<ScriptedClient> players;
    std::string roomId;
};

// The refusals are told apart by status: 404 for an unknown room, 403 for a wrong or missing
// password, 409 for a full room. The invitation names "player2" in lower case and still finds
// Player2.
TEST_F(ServiceRooms, HandshakesRefuseStrangersButNotInvitedAccounts) {
    Seat(1, R"("maxPlayers":3,"password":"bí mật")");
    ScriptedClient &guest = Player(), &invited = Player(), &late = Player();
    const std::string password = "&password=" + eng::percentEncoded("bí mật");
    EXPECT_EQ(guest.OpenRoom("practice-99").RefusalStatus(), 404);
    EXPECT_EQ(guest.OpenRoom(roomId, "&password=x").RefusalStatus(), 403);

    const std::string invitation =
        R"({"type":"room_invite","targetUsername":"player2","roomId":")" + roomId + "\"}";
    invited.OpenLobby();
    guest.OpenLobby().Send(invitation);
    // Ensures that the invitation from outside the room has been handled before its effect is
    // tried.
    guest.lobby->Sync();
    EXPECT_EQ(invited.OpenRoom(roomId).RefusalStatus(), 403) << "only members invite";

    EXPECT_EQ(guest.OpenRoom(roomId, password).Take("room_joined").Int("yourTeam"), 2);
    guest.lobby->Send(invitation);
    // Waits for the invitation to arrive, so that the service knows of it before the invited
    // account tries to enter without the password.
    EXPECT_EQ(invited.lobby->Take("room_invite").Text("fromUsername"), guest.name);
    EXPECT_TRUE(invited.OpenRoom(roomId).IsOpen());
    // Host, guest and invited account fill the three places, so even the right password does not
    // help.
    EXPECT_EQ(late.OpenRoom(roomId, password).RefusalStatus(), 409);
}

TEST_F(ServiceRooms, TheHostIsWhoeverHasBeenThereLongest) {
    Seat(3);
    Slot(1).Send(R"({"type":"leave_room"})");
    EXPECT_EQ(Slot(3).Take("member_left").Text("meta.hostUsername"), "Player1");
    // The newcomer gets the free slot 1 but not the host's role, which has gone to Player1 in slot
    // 2. The lowest slot therefore says nothing about who is host.
    EXPECT_EQ(Player().OpenRoom(roomId).Take("room_joined").Int("yourSlotId"), 1);
    EXPECT_FALSE(Reaches(3, R"({"type":"start_match"})", 2, "match_started"));
    EXPECT_TRUE(Reaches(2, R"({"type":"start_match"})", 3, "match_started"));
}

TEST_F(ServiceRooms, APlaceIsKeptForWhoeverLosesHisLine) {
    Seat(2, R"("maxPlayers":2)");
    ScriptedClient& stranger = Player();
    // Drops the socket without a leave message, as a broken line would, and waits until the
    // service has told the other member.
    const auto lose = [&] {
        players[1].room.reset();
        Slot(1).Take("member_left");
    };
    lose();
    // The room has two places, and the absent member still holds one of them. After 31 seconds
    // without him it is free.
    EXPECT_EQ(stranger.OpenRoom(roomId).RefusalStatus(), 409);
    EXPECT_TRUE(players[1].OpenRoom(roomId).IsOpen());
    lose();
    service.Advance(31);
    EXPECT_TRUE(stranger.OpenRoom(roomId).IsOpen());
}

TEST_F(ServiceRooms, TheHostOfAMatchIsSomebodyWhoPlaysIt) {
    Seat(3);
    Slot(1).Send(R"({"type":"start_match"})");
    Slot(3).Take("match_started");
    // By now the countdown has passed and only slots 2 and 3 have sent frames, so the role moves
    // to the first of those who play.
    service.Advance(16);
    for (const int slot : {2, 3}) {
        Slot(slot).SendBinary(StateFrame(slot, true));
        Slot(slot).Sync();
    }
    // States from before the change may still be queued, so they are taken one by one until the
    // name fits. The limit is in real time, as Advance() does not move this clock.
    const auto hostIs = [&](const char* name) {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        while (std::chrono::steady_clock::now() < deadline) {
            if (Slot(3).Take("room_state").Text("meta.hostUsername") == name) return true;
        }
        return false;
    };
    EXPECT_TRUE(hostIs("Player1")) << "the first still looks at another result";
    // Once the time of the match is over, a single player's word is enough to end it, and the role
    // goes back to Player0.
    service.Advance(600);
    Slot(2).Send(R"({"type":"match_ended","matchNo":1})");
    EXPECT_TRUE(hostIs("Player0")) << "the room is still his";
}

TEST_F(ServiceRooms, OnlyTheHostSpeaksForBotsAndNobodyForAnotherSlot) {
    Seat(3);
    Slot(1).Send(R"({"type":"start_match"})");
    const std::string botHit = R"({"type":"combat_hit","fromBot":true,"targetSlot":3,"damage":5})",
                      kill = R"({"type":"npc_killed"})";
    EXPECT_FALSE(Reaches(2, botHit, 3, "player_damaged"));
    EXPECT_TRUE(Reaches(1, botHit, 3, "player_damaged"));
    EXPECT_FALSE(Reaches(2, kill, 3, "npc_killed"));
    EXPECT_TRUE(Reaches(1, kill, 3, "npc_killed"));
    // The message claims slot 1 but arrives with slot 2: the service puts in the sender's own
    // number.
    EXPECT_TRUE(Reaches(2, R"({"type":"action_vfx","slotId":1})", 3, "action_vfx"));
    EXPECT_EQ(Slot(3).Take("action_vfx").Int("slotId"), 2);

    const eng::Bytes snapshot{3, 1, 0, 0};
    // Of the three frames only the last may pass, as the first kind is for the host and the second
    // speaks for slot 1. The text that is not JSON must not cost slot 2 its connection.
    for (const eng::Bytes& frame : {snapshot, StateFrame(1, true), StateFrame(2, true)})
        Slot(2).SendBinary(frame);
    Slot(2).Send("not JSON");
    Slot(2).Sync();
    Slot(1).SendBinary(snapshot);
    // The first binary message in the inbox is slot 2's own frame, which shows that the two before
    // it were dropped. Slot 2 was synced before the host sent, so the order is certain.
    EXPECT_EQ(Slot(3).TakeBinary(), eng::textOf(StateFrame(2, true)));
    EXPECT_EQ(Slot(3).TakeBinary(), eng::textOf(snapshot));
}

TEST_F(ServiceRooms, TheHostAloneLocksTheRoomAndWhoWasInItMayReturn) {
    Seat(2);
    // A state follows the request whether or not the change was accepted, so the caller has to
    // look at the flag.
    const auto lock = [&](int slot, const std::string& password) {
        EXPECT_TRUE(
            Reaches(slot, R"({"type":"room_config","password":")" + password + "\"}", 2, "room_state"));
        return Slot(2).Take("room_state");
    };
    EXPECT_FALSE(lock(2, "x").Flag("meta.hasPassword"));
    const JsonText locked = lock(1, "7316");
    EXPECT_TRUE(locked.Flag("meta.hasPassword"));
    // The members learn that there is a password, but the message must not contain the word
    // itself.
    EXPECT_EQ(locked.text.find("7316"), std::string::npos);
    ScriptedClient& stranger = Player();
    EXPECT_EQ(stranger.OpenRoom(roomId).RefusalStatus(), 403);
    // He was in the room before, so he gets back in without giving the password that stops the
    // stranger.
    players[1].room.reset();
    EXPECT_TRUE(players[1].OpenRoom(roomId).IsOpen());
    lock(1, "");
    EXPECT_TRUE(stranger.OpenRoom(roomId).IsOpen());
}

TEST_F(ServiceRooms, ARestartGivesNoRoomTheIdOfAnEarlierOne) {
    Seat(1);
    // A second service beside the first stands for the restart. It already has a room of its own,
    // so if ids were counted from the start of each service, the old id could lead the guest into
    // the stranger's room.
    Service restarted;
    ScriptedClient stranger(restarted.Url(), "stranger"), guest(restarted.Url(), "guest");
    stranger.OpenRoom(
        stranger.Post("/rooms/create", R"({"category":"practice","maxPlayers":4})").Text("roomId"));
    EXPECT_EQ(guest.OpenRoom(roomId).RefusalStatus(), 404);
}

TEST_F(ServiceRooms, ARoomWaitsForWhoeverHasLostHisConnection) {
    Seat(1);
    // Here the service cuts the line. Time is advanced only when the client has seen the close, so
    // the wait for his return has begun.
    const auto loseConnection = [&](double seconds) {
        service.Drop("Player0", Channel::Room);
        players[0].room->WaitUntilClosed();
        service.Advance(seconds);
    };
    loseConnection(25);
    EXPECT_TRUE(players[0].OpenRoom(roomId).IsOpen());
    loseConnection(31);
    // The only member has been gone for 31 seconds, so the room itself has ended: 404, not a
    // refusal to let him in.
    EXPECT_EQ(players[0].OpenRoom(roomId).RefusalStatus(), 404);
}

TEST_F(ServiceRooms, AHostInTheBackgroundHandsTheMatchOver) {
    Seat(1);
    Slot(1).Send(R"({"type":"start_match"})");
    Slot(1).Take("match_started");
    // The socket stays open without a leave message, so the service has to notice the silence by
    // itself.
    Slot(1).FallSilent();
    ScriptedClient& guest = Player();
    EXPECT_EQ(guest.OpenRoom(roomId).Take("room_joined").Text("meta.hostUsername"), "Player0");
    EXPECT_EQ(guest.room->Take("member_left").Text("meta.hostUsername"), "Player1");
    // Coming back does not return the role: the host is now the guest who kept the match going.
    EXPECT_EQ(players[0].OpenRoom(roomId).Take("room_joined").Text("meta.hostUsername"), "Player1");
}

TEST_F(ServiceRooms, APartyOfEightPlaysFiveAgainstFive) {
    Player();
    // Seat() only makes practice rooms, so the party is put together by hand.
    roomId = players[0].Post("/rooms/create", R"({"category":"party","maxPlayers":8})").Text("roomId");
    for (int i = 1; i < 8; ++i) Player();
    for (ScriptedClient& player : players) player.OpenRoom(roomId);
    ScriptedClient ninth(service.Url(), "ninth");
    // The ninth client is not in `players`, so the loops over slots leave him out.
    const auto takesNinth = [&] { return ninth.OpenRoom(roomId).RefusalStatus() != 409; };
    EXPECT_FALSE(takesNinth());
    Slot(1).Send(R"({"type":"start_match"})");
    const JsonText match = Slot(1).Take("match_started");
    // For the match the room grows to two teams of five: ten places, eight members, two bots.
    EXPECT_EQ(std::pair(match.Int("meta.maxPlayers"), match.Int("meta.botCount")), std::pair(10, 2));
    EXPECT_FALSE(takesNinth()) << "the party's list has no place for him after the match";
    Slot(1).Clear();
    // All eight have to report the end, as one player alone can't finish a match that others still
    // play.
    for (int slot = 1; slot <= 8; ++slot) Slot(slot).Send(R"({"type":"match_ended"})");
    Slot(1).Take("match_result");
    EXPECT_EQ(Slot(1).Take("room_state").Int("meta.maxPlayers"), 8);
    EXPECT_FALSE(takesNinth());
}

TEST_F(ServiceRooms, AMemberCanNotFloodTheOthers) {
    Seat(2);
    // The service may merge states that follow each other quickly, but the last value must get
    // through. Of 200 changes, fewer than 100 messages may arrive, the one with 200 among them.
    constexpr int kChanges = 200;
    for (int i = 1; i <= kChanges; ++i)
        Slot(1).Send(R"({"type":"sync_appearance","maxHp":)" + std::to_string(i) + "}");
    int states = 1;
    while (Slot(2).Take("room_state").Int("members.0.maxHp") != kChanges) ++states;
    EXPECT_LT(states, kChanges / 2) << "the last change still arrives";

    constexpr int kActions = 500;
    const std::string action = R"({"type":"action_vfx","extra":")" + std::string(4000, 'x') + "\"}";
    // 500 messages of about 4 kB at once: more than 100 must pass, so that a client can catch up
    // after a gap, but fewer than 375.
    for (int i = 0; i < kActions; ++i) Slot(1).Send(action);
    Slot(1).Sync();
    Slot(2).Sync();
    int actions = 0;
    for (; Slot(2).Has("action_vfx"); ++actions) Slot(2).Take("action_vfx");
    EXPECT_GT(actions, 100) << "a burst after a lost connection";
    EXPECT_LT(actions, kActions * 3 / 4);

    // Separates the burst from the messages that follow, as these must not fall under its limit.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    Slot(1).Send(R"({"type":"start_match"})");
    const std::string longText(5000, 'x');
    // An objective text of 5000 characters is dropped together with its score, so the first one
    // that arrives is the short one with 2.
    Slot(1).Send(R"({"type":"objective_sync","scoreBlue":1,"objectiveJson":")" + longText + "\"}");
    Slot(1).Send(R"({"type":"objective_sync","scoreBlue":2,"objectiveJson":"short"})");
    EXPECT_EQ(Slot(2).Take("objective_sync").Int("scoreBlue"), 2);
}

TEST_F(ServiceRooms, AMemberDiesByHisOwnFrameAndTheLastRecentHitScores) {
    // A mapIndex of -1 is settled when the match starts, here as 0, and stands in the room's
    // settings again after the result.
    Seat(2, R"("maxPlayers":4,"mapIndex":-1)");
    Slot(1).Send(R"({"type":"start_match"})");
    EXPECT_EQ(Slot(2).Take("match_started").Int("meta.mapIndex"), 0);
    service.Advance(10);
    EXPECT_EQ(Slot(2).Take("room_state").Text("meta.status"), "playing");

    // With a death right after the hit, the kill goes to slot 1. Three seconds later the hit is
    // too old and the killer is 0, nobody.
    for (const auto& [secondsAfterHit, killer] : {std::pair(0, 1), std::pair(3, 0)}) {
        Slot(2).SendBinary(StateFrame(2, true));
        Slot(2).Sync();
        Slot(1).Send(R"({"type":"combat_hit","targetSlot":2,"damage":99999})");
        const JsonText hit = Slot(2).Take("player_damaged");
        // Even a hit of 99999 leaves 1 point: the others can't kill a member, only his own frame
        // with alive = false does. The living frame at the start of the round makes the next death
        // a new one.
        EXPECT_EQ(hit.Int("newHp"), 1);
        EXPECT_FALSE(hit.Flag("killed"));
        service.Advance(secondsAfterHit);
        Slot(2).SendBinary(StateFrame(2, false));
        const JsonText death = Slot(2).Take("player_damaged");
        EXPECT_TRUE(death.Flag("killed"));
        EXPECT_EQ(death.Int("attackerSlot"), killer);
    }

    Slot(1).SendBinary(StateFrame(1, true)); // The host plays, too.
    Slot(1).Sync();
    service.Advance(60);
    // The host's 100 for red ends the match, but his 0 for blue does not undo the two points for
    // the deaths that the service saw. Only one of them is a kill of slot 1, as the other came too
    // late after the hit.
    Slot(1).Send(R"({"type":"objective_sync","scoreBlue":0,"scoreRed":100})");
    const JsonText result = Slot(1).Take("match_result");
    EXPECT_EQ(result.Int("winnerTeam"), 2);
    EXPECT_EQ(result.Int("scoreBlue"), 2);
    EXPECT_EQ(result.Int("members.0.kills"), 1);
    EXPECT_EQ(result.Int("members.1.deaths"), 2);
    EXPECT_EQ(Slot(2).Take("room_state").Int("meta.mapIndex"), -1);
}

// The victim reports such a hit on himself. Nobody hears of it at that moment; its names show up
// when his next frame says that he is dead.
TEST_F(ServiceRooms, TheOthersReadOfABotOrAFallWhatTheVictimSays) {
    struct Case {
        const char *Hit, *Killer, *Victim;
    };
    Seat(2);
    Slot(1).Send(R"({"type":"start_match"})");
    // For "fall" the player's name stands first and the text in the victim's place; for
    // "fall_landing" it is the other way round. Slot 0 says that no member did it.
    for (const Case& c : {Case{R"("fromBot":true,"botName":"Sói")", "Sói", "Player0"},
                          Case{R"("weaponRes":"fall")", "Player0", "Rơi Khỏi Bản Đồ"},
                          Case{R"("weaponRes":"fall_landing")", "Rơi Từ Trên Cao", "Player0"}}) {
        Slot(1).SendBinary(StateFrame(1, true));
        const std::string hit = R"({"type":"combat_hit","targetSlot":1,"damage":1,)" + std::string(c.Hit);
        EXPECT_FALSE(Reaches(1, hit + "}", 2, "player_damaged"));
        Slot(1).SendBinary(StateFrame(1, false));
        const JsonText death = Slot(2).Take("player_damaged");
        EXPECT_EQ(death.Text("attackerName"), c.Killer);
        EXPECT_EQ(death.Text("targetName"), c.Victim);
        EXPECT_EQ(death.Int("attackerSlot"), 0);
    }
}

TEST_F(ServiceRooms, ALostConnectionCostsNoKillsButLeavingDoes) {
    Seat(2, R"("maxPlayers":4,"engineMode":3)");
    Slot(1).Send(R"({"type":"start_match"})");
    Slot(1).Take("match_started");
    service.Advance(10);
    Slot(1).SendBinary(StateFrame(1, true));
    Slot(1).Sync();
    Slot(2).Send(R"({"type":"combat_hit","targetSlot":1,"damage":99999})");
    Slot(2).Take("player_damaged");
    Slot(1).SendBinary(StateFrame(1, false));
    EXPECT_TRUE(Slot(2).Take("player_damaged").Flag("killed"));

    // The kept kill has to be tried first, since leaving sets the count to 0. A dropped line keeps
    // the member's record for his return.
    for (const int kept : {1, 0}) {
        // A socket that closes at once may take the message with it.
        if (kept)
            players[1].room.reset();
        else
            Slot(2).Send(R"({"type":"leave_room"})");
        Slot(1).Take("member_left");
        // In the second round the socket is given up only now, after the service has announced the
        // departure.
        players[1].room.reset();
        EXPECT_EQ(players[1].OpenRoom(roomId).Take("room_joined").Int("members.1.kills"), kept);
    }
}

TEST_F(ServiceRooms, TheResultStaysAsItIsForWhoeverReturnsAfterTheEnd) {
    Seat(2);
    Slot(1).Send(R"({"type":"start_match"})");
    Slot(1).Take("match_started");
    service.Advance(10);
    for (const int slot : {1, 2}) {
        Slot(slot).SendBinary(StateFrame(slot, true));
        Slot(slot).Sync();
    }
    Slot(2).Send(R"({"type":"combat_hit","targetSlot":1,"damage":99999})");
    Slot(2).Take("player_damaged");
    Slot(1).SendBinary(StateFrame(1, false));
    EXPECT_TRUE(Slot(2).Take("player_damaged").Flag("killed"));
    for (const int slot : {1, 2}) Slot(slot).Send(R"({"type":"match_ended"})");
    Slot(2).Take("match_result");

    // Three late messages, each of which would change the table if it counted: a death for slot 2,
    // another kill for him, and nine points for blue.
    Slot(2).SendBinary(StateFrame(2, false));
    Slot(1).Send(R"({"type":"npc_killed","killerSlot":2,"killerTeam":2,"victimTeam":1})");
    Slot(1).Send(R"({"type":"objective_sync","scoreBlue":9,"objectiveJson":"late"})");
    // Ensures that the host's late messages have been handled before slot 2 comes back to read the
    // result.
    Slot(1).Sync();
    players[1].room.reset();
    Slot(1).Take("member_left");
    const JsonText found = players[1].OpenRoom(roomId).Take("room_joined");
    EXPECT_EQ(found.Int("members.1.kills"), 1);
    EXPECT_EQ(found.Int("members.1.deaths"), 0);
    EXPECT_EQ(found.Int("yourTeam"), 2);
    EXPECT_EQ(found.Int("meta.scoreBlue"), 0);
    EXPECT_EQ(found.Int("meta.scoreRed"), 1);
    EXPECT_EQ(found.Text("meta.objectiveJson"), "");
}

TEST_F(ServiceRooms, NobodyEndsTheMatchOfTheOthers) {
    Seat(3);
    const std::string ended = R"({"type":"match_ended"})";
    // A frame from each slot shows the service who is taking part, which decides whose word is
    // needed for the end.
    const auto play = [&](std::initializer_list<int> slots) {
        for (const int slot : slots) {
            Slot(slot).SendBinary(StateFrame(slot, true));
            Slot(slot).Sync();
        }
    };
    const auto start = [&](int mode) {
        EXPECT_TRUE(Reaches(1, R"({"type":"start_match","engineMode":)" + std::to_string(mode) + "}", 2,
                            "match_started"));
        play({1, 2, 3});
    };
    // The result comes only with the third report. A further report afterwards does not bring a
    // second one.
    start(0);
    EXPECT_FALSE(Reaches(1, ended, 3, "match_result"));
    EXPECT_FALSE(Reaches(2, ended, 3, "match_result"));
    EXPECT_TRUE(Reaches(3, ended, 1, "match_result")) << "all have finished";
    EXPECT_FALSE(Reaches(2, ended, 3, "match_result"));

    start(0);
    EXPECT_FALSE(Reaches(1, ended, 3, "match_result"));
    // Slot 3 sends a frame after 2 seconds and still counts as playing at 4. At 6 its last frame
    // is 4 seconds old, and the result comes without a word from slots 2 and 3.
    service.Advance(2);
    play({3});
    service.Advance(2);
    EXPECT_FALSE(Reaches(1, ended, 3, "match_result"));
    service.Advance(2);
    Slot(3).Take("match_result"); // Nobody plays on.

    start(0);
    service.Advance(590);
    // Fresh frames show that all three still play, so it is the time that lets a single report end
    // the match.
    play({1, 2, 3});
    EXPECT_TRUE(Reaches(2, ended, 3, "match_result")) << "time is up";

    // In this mode the host's report is enough and a guest's is not. This is the fourth match, so
    // a report with number 3 is out of date and is ignored.
    start(4);
    EXPECT_FALSE(Reaches(1, R"({"type":"match_ended","matchNo":3})", 3, "match_result"))
        << "of an earlier match";
    EXPECT_FALSE(Reaches(2, ended, 3, "match_result"));
    EXPECT_TRUE(Reaches(1, ended, 3, "match_result")) << "the host plays the boss";
}

TEST_F(ServiceRooms, AHostCanNotNameHimselfToVictory) {
    const std::string kill = R"({"type":"npc_killed","killerSlot":1,"killerTeam":1,"victimTeam":2})";
    // Thirty kills in one go would decide a match if the service believed them. Both inboxes are
    // synced, so the checks see all the effects.
    const auto claimThirty = [&] {
        for (int i = 0; i < 30; ++i) Slot(1).Send(kill);
        Slot(1).Sync();
        Slot(2).Sync();
    };
    for (const int mode : {0, 3}) {
        SCOPED_TRACE(mode);
        // Seat() creates a room only for the first client it adds and Slot() counts from the
        // front, so the old players have to go before the next round.
        players.clear();
        Seat(2, R"("maxPlayers":4,"engineMode":)" + std::to_string(mode));
        Slot(1).Send(R"({"type":"start_match"})");
        Slot(1).Sync();
        claimThirty();
        EXPECT_FALSE(Slot(2).Has("npc_killed")) << "in the countdown";
        service.Advance(11);
        claimThirty();
        EXPECT_FALSE(Slot(2).Has("match_result"));
        Slot(1).Clear();
        // Used only to make the service send a fresh state, from which the counted kills can be
        // read.
        Slot(1).Send(R"({"type":"set_ready"})");
        const JsonText state = Slot(1).Take("room_state");
        EXPECT_LT(state.Int("members.0.kills"), 12);
        EXPECT_LT(state.Int("meta.scoreBlue"), 12);
    }
}

TEST_F(ServiceRooms, AHitHurtsOpponentsAndAnEmptyOneTakesNoCredit) {
    Seat(3);
    const auto hit = [](int target, int damage) {
        return R"({"type":"combat_hit","targetSlot":)" + std::to_string(target) + R"(,"damage":)" +
               std::to_string(damage) + "}";
    };
    Slot(1).Send(R"({"type":"start_match"})");
    Slot(1).Take("match_started");
    service.Advance(11);
    // Slots alternate between the teams: 1 and 3 are blue, 2 is red.
    EXPECT_FALSE(Reaches(1, hit(3, 50), 2, "player_damaged")) << "they are both blue";
    EXPECT_TRUE(Reaches(1, hit(2, 50), 3, "player_damaged"));
    // A hit without damage is not passed on and doesn't take the place of the earlier one, so the
    // kill below still goes to slot 1 and not to slot 3.
    EXPECT_FALSE(Reaches(3, hit(2, 0), 1, "player_damaged"));
    Slot(2).SendBinary(StateFrame(2, true));
    Slot(2).SendBinary(StateFrame(2, false));
    EXPECT_EQ(Slot(1).Take("player_damaged").Int("attackerSlot"), 1);
    EXPECT_TRUE(Reaches(1, R"({"type":"set_ready"})", 2, "room_state"));
    EXPECT_EQ(Slot(2).Take("room_state").Int("meta.scoreBlue"), 1);
}

TEST_F(ServiceRooms, AGuestScoresOnlyWhatHisOwnHandsCanDo) {
    Seat(3);
    const auto start = [&](int mode) {
        // Lets the match of the previous call run out so that a new one can start. The 60 seconds
        // afterwards matter as well, because the service measures claimed scores against the time
        // played.
        service.Advance(600);
        Slot(1).Send(R"({"type":"match_ended"})");
        EXPECT_TRUE(Reaches(1, R"({"type":"start_match","engineMode":)" + std::to_string(mode) + "}", 2,
                            "match_started"));
        service.Advance(60);
    };
    // The objective text is JSON inside a JSON string, hence the escaped quotes. Without a chest
    // it stays empty.
    const auto claim = [](int blue, int red, const std::string& chest = "") {
        return R"({"type":"objective_sync","scoreBlue":)" + std::to_string(blue) + R"(,"scoreRed":)" +
               std::to_string(red) + R"(,"objectiveJson":")" +
               (chest.empty() ? "" : R"({\"treasureCarrierSlot\":)" + chest + "}") + "\"}";
    };
    start(1);
    EXPECT_FALSE(Reaches(2, claim(20, 20), 3, "objective_sync"));
    // Only the host may report here. The message with 140 does reach the others, but carries the
    // last accepted 20 for red.
    EXPECT_TRUE(Reaches(1, claim(20, 20), 3, "objective_sync"));
    EXPECT_TRUE(Reaches(1, claim(0, 140), 3, "objective_sync"));
    EXPECT_EQ(Slot(3).Take("objective_sync").Int("scoreRed"), 20) << "too much for one minute";

    start(2);
    // The guest's message goes to the host alone and with the score unchanged.
    EXPECT_FALSE(Reaches(2, claim(0, 300), 3, "objective_sync"));
    EXPECT_EQ(Slot(1).Take("objective_sync").Int("scoreRed"), 0) << "the host takes note of the flag";

    start(5);
    // Slot 2 is red: his points for blue are ignored, his 250 for red count, and he may name
    // himself as the carrier.
    EXPECT_TRUE(Reaches(2, claim(300, 250, "2"), 3, "objective_sync"));
    JsonText seen = Slot(3).Take("objective_sync");
    EXPECT_EQ(std::pair(seen.Int("scoreBlue"), seen.Int("scoreRed")), std::pair(0, 250));
    EXPECT_FALSE(seen.Text("objectiveJson").empty());
    // A jump to 999 is cut back. The text with carrier 0 is accepted this once, because until now
    // he was the carrier.
    EXPECT_TRUE(Reaches(2, claim(0, 999, "0"), 3, "objective_sync"));
    seen = Slot(3).Take("objective_sync");
    EXPECT_LT(seen.Int("scoreRed"), 700);
    EXPECT_FALSE(seen.Text("objectiveJson").empty()) << "he lays it down";
    // He no longer carries the chest, so he can neither lay it down again nor give it to somebody
    // else, and his text is emptied.
    for (const char* chest : {"0", "1", "3", "-1"}) {
        EXPECT_TRUE(Reaches(2, claim(0, 0, chest), 3, "objective_sync"));
        EXPECT_TRUE(Slot(3).Take("objective_sync").Text("objectiveJson").empty()) << chest;
    }
}

TEST_F(ServiceRooms, MatchmakingJoinsRoomsThatAgreeAndHaveTimeLeft) {
    ScriptedClient &first = Player(), &second = Player();
    const std::string domination = R"({"category":"team","engineMode":1})";
    const JsonText opened = first.Post("/rooms/matchmake", domination);
    EXPECT_EQ(opened.Int("botCount"), 9);
    roomId = opened.Text("roomId");
    // Starts the match without waiting for others, so the searches below deal with a room that is
    // already playing.
    first.OpenRoom(roomId).Send(R"({"type":"enable_bot_fallback"})");
    first.room->Take("match_started");

    const auto finds = [&](const std::string& request) {
        return second.Post("/rooms/matchmake", request).Text("roomId") == roomId;
    };
    // The same category and mode find the running room, and anyMode lifts the need for the same
    // mode. Another mode without it, or another category, leads elsewhere.
    EXPECT_TRUE(finds(domination));
    EXPECT_TRUE(finds(R"({"category":"team","engineMode":2,"anyMode":true})"));
    const std::string other =
        second.Post("/rooms/matchmake", R"({"category":"team","engineMode":2})").Text("roomId");
    EXPECT_NE(other, roomId);
    EXPECT_FALSE(finds(R"({"category":"zombie","engineMode":1})"));
    // Ten seconds of countdown and 600 of play, less 59: with under a minute left, the room is no
    // longer offered.
    service.Advance(10 + 600 - 59);
    EXPECT_FALSE(finds(domination));
    EXPECT_EQ(second.OpenRoom(other).RefusalStatus(), 404) << "nobody came";
    EXPECT_EQ(second.Post("/rooms/matchmake", R"({"category":"park","roomId":"park-3"})").Text("roomId"),
              "park-3");
}

TEST_F(ServiceRooms, AParkHasSixteenPlacesFromTheStart) {
    // The park needs no creation beforehand; the seventeenth visitor is the first to be refused.
    for (int visitor = 1; visitor <= 17; ++visitor)
        EXPECT_EQ(Player().OpenRoom("park-1").IsOpen(), visitor <= 16) << visitor;
}

TEST_F(ServiceRooms, AnOfferedRoomOutlastsItsLastMemberUntilTheSeekerHasCome) {
    ScriptedClient& player = Player();
    const auto search = [&] {
        return player.Post("/rooms/matchmake", R"({"category":"team"})").Text("roomId");
    };
    const auto leave = [&] {
        player.room->Send(R"({"type":"leave_room"})");
        // The service closes the socket once it has handled the message, so the next step can't
        // run ahead of it.
        player.room->WaitUntilClosed();
    };
    roomId = search();
    player.OpenRoom(roomId);
    // The room is promised to the player again while he is still in it, so his leaving must not
    // end it although it is then empty. Leaving a second time, with no search before it, does end
    // it.
    ASSERT_EQ(search(), roomId) << "the next search overtakes the leave message";
    leave();
    ASSERT_TRUE(player.OpenRoom(roomId).IsOpen());
    leave();
    EXPECT_EQ(player.OpenRoom(roomId).RefusalStatus(), 404);
}

TEST_F(ServiceRooms, TheLobbyHearsOfTheLastChangeAndChatReachesItsChannel) {
    Seat(2);
    ScriptedClient& outsider = Player();
    for (ScriptedClient& player : players) player.OpenLobby();
    // Slot 2 is not the host but may change the number of places. The loop takes snapshots until
    // one shows 9, since those between may be merged while the last must arrive.
    for (int places = 3; places <= 9; ++places)
        Slot(2).Send(R"({"type":"room_config","maxPlayers":)" + std::to_string(places) + "}");
    while (outsider.lobby->Take("rooms_snapshot").Int("rooms.0.maxPlayers") != 9) {
    }

    // Channel 1 stays in the room, channel 0 goes to everybody. The outsider's first chat message
    // is the second line sent, which shows that he did not get the first.
    players[0].lobby->Send(R"({"type":"chat_send","channel":1,"sender":"GM","text":"room"})");
    players[0].lobby->Send(R"({"type":"chat_send","channel":0,"text":")" + std::string(200, 'w') + "\"}");
    const JsonText roomLine = players[1].lobby->Take("chat_msg");
    EXPECT_EQ(roomLine.Text("item.text"), "room");
    // The sender's name comes from the account, not from the message, which claims another.
    EXPECT_EQ(roomLine.Text("item.sender"), "Player0");
    // Longer lines are cut: 200 characters arrive as 120.
    EXPECT_EQ(outsider.lobby->Take("chat_msg").Text("item.text"), std::string(120, 'w'));
    EXPECT_EQ(outsider.Get("/bootstrap").Size("chats"), 1);
}

TEST_F(ServiceRooms, SixteenMembersGetEveryFrameOfEverybodyInOrder) {
    constexpr int kMembers = 16;
    constexpr std::uint32_t kFrames = 50;
    Seat(kMembers);
    for (std::uint32_t serial = 0; serial < kFrames; ++serial) {
        // Halfway through, the room's messages begin to be delayed, so the second half shows that
        // the order holds under lag too.
        if (serial == kFrames / 2) service.DelayRoomMessages(30);
        for (int slot = 1; slot <= kMembers; ++slot) Slot(slot).SendBinary(StateFrame(slot, true, serial));
        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // The game's rate of sending.
    }
    for (int slot = 1; slot <= kMembers; ++slot) {
        std::array<std::uint32_t, kMembers + 1> next{};
        // Each member should get 50 frames from each of 15 others, 750 in all. `next` holds the
        // serial expected from each sender, so a lost, doubled or overtaken frame fails at once;
        // frames of different senders may mix freely.
        for (std::uint32_t i = 0; i < kFrames * (kMembers - 1); ++i) {
            const std::string frame = Slot(slot).TakeBinary();
            const eng::ByteReader bytes(eng::bytesOf(frame));
            ASSERT_EQ(bytes.at<std::uint32_t>(5), next.at(bytes.at<std::uint8_t>(1))++);
        }
        // His own entry is still 0: nobody gets his own frames back.
        EXPECT_EQ(next[static_cast<std::size_t>(slot)], 0u);
    }
}

} // namespace
