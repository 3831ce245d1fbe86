/*
 * Plays the game's side of an online room against a scripted service, with the game signed in as
 * "an" and a scripted second player, "binh", beside it. Whoever joins first is the host in slot 1.
 * The outgoing tests call the room's send methods and compare what reaches the service or the
 * guest; the incoming ones let the guest or the service send and read the event that follows.
 * Messages are taken in while frames run, so the tests wait with Await, RunUntil or Next before
 * they look at a result.
 */
#include "net/cloud/live_room.h"

#include "content/catalogs/avatar_card.h"
#include "net/account/room_operations.h"
#include "net/cloud/room_finder.h"
#include "net/player_state_frame.h"
#include "net/room_actions.h"
#include "progression/profiles/class_slots.h"
#include "tests/net/cloud_client.h"

using namespace lumivex;
using testing::ElementsAre;
using testing::FieldsAre;

namespace {

class LiveRoomTest : public CloudClientTest {
protected:
    void SetUp() override {
        StartGame(true);
        SignIn("an");
        other.emplace(service->Url(), "binh");
    }
    LiveRoom& Room() { return cloud->Room(); }
    // Only makes the room: the creator has no socket in it yet, so that the test decides who joins
    // first. The password goes into the JSON as it stands and must hold no quotes or backslashes.
    std::string CreateRoom(const std::string& password = "") {
        return other
            ->Post("/rooms/create",
                   R"({"category":"practice","maxPlayers":4,"password":")" + password + "\"}")
            .Text("roomId");
    }
    eng::Task<bool> Connect(const std::string& roomId, const std::string& password = "") {
        return Room().ConnectRoomWebSocketAsync(roomId, "practice", GameMode::TeamBattle, 2, "Bến Cảng",
                                                password);
    }
    bool WaitForMembers(std::size_t count) {
        return RunUntil([&] { return Room().ActiveRoomMembers().size() == count; });
    }
    /// The game is the host in slot 1; the other player has slot 2.
    ScriptedSocket& Host() {
        const std::string roomId = CreateRoom();
        // Slots go by arrival, so the connect has to be finished before the guest opens its
        // socket; otherwise the game could end up in slot 2.
        EXPECT_TRUE(Await(Connect(roomId)));
        ScriptedSocket& guest = other->OpenRoom(roomId);
        EXPECT_TRUE(WaitForMembers(2));
        return guest;
    }
    // Waits for one event and copies the first value that comes. It subscribes only when called,
    // so the caller sends first and runs no frame in between, or the event is missed. If none
    // comes, value() throws, which fails the test.
    template <class T> T Next(eng::Event<const T&>& event) {
        std::optional<T> received;
        const eng::Subscription listening =
            event.subscribe([&](const T& value) { received = received.value_or(value); });
        RunUntil([&] { return received.has_value(); });
        return received.value();
    }

    std::optional<ScriptedClient> other;
};

TEST_F(LiveRoomTest, TheOthersSeeThePlayersLoadout) {
    // The ampersand would end the parameter early if the name were not escaped, and charName would
    // come back cut short.
    player->Slots().SaveCharacterToClassSlot(Occupation::Gunner, "Pháo & Hoa", 1, 2, 1);
    // Has to be in place before the connect, whose query carries these values. The health of
    // 2500.5 goes out as the whole number 2500.
    OutsideOfNet().Battle = [] {
        return BattleSelection{
            .SelectedOccupation = Occupation::Gunner, .PlayerMaxHp = 2500.5f, .WeaponModelIds = {"rpg_01"}};
    };
    Host();
    const auto query = Requests("/api/ws/room/" + Room().ActiveOnlineRoomId()).at(0).query;
    EXPECT_THAT(query, testing::IsSupersetOf(std::map<std::string, std::string>{{"charName", "Pháo & Hoa"},
                                                                                {"occ", "1"},
                                                                                {"gender", "1"},
                                                                                {"form", "2"},
                                                                                {"maxHp", "2500"},
                                                                                {"w0", "rpg_01"},
                                                                                {"category", "practice"},
                                                                                {"map", "2"},
                                                                                {"mapTitle", "Bến Cảng"}}));
    EXPECT_FALSE(query.contains("password"));
    ASSERT_TRUE(RunUntil([&] { return !Room().ActiveRoomMembers()[0].avatarJson.empty(); }));
    EXPECT_TRUE(eng::fromJson<AvatarCardDefinition>(Room().ActiveRoomMembers()[0].avatarJson));

    player->EquippedPetId = "pet02";
    player->NotifyChanged();
    EXPECT_TRUE(RunUntil([&] { return Room().ActiveRoomMembers()[0].petId == "pet02"; }));
}

TEST_F(LiveRoomTest, AMatchRunsFromTheWaitingRoomToItsResult) {
    ScriptedSocket& guest = Host();
    // Values outside the range are pulled in: 40 players become 16, and the 99 bots of the next
    // call become 15, one fewer than the places.
    const RoomConfigUpdate config{.roomName = "Tập",
                                  .engineMode = GameMode::Domination,
                                  .mapIndex = 3,
                                  .mapTitle = "M",
                                  .maxPlayers = 40,
                                  .botCount = -3};
    Await(Room().SendRoomConfigUpdateAsync(config));
    Room().SendRoomUpdateBotCountAsync(99);
    Room().SendRoomSwapTeamAsync();
    Room().SendRoomSetReadyAsync(true);
    // A blank line isn't sent. If it were, its echo would be the first chat event, and Next would
    // return it in place of the trimmed "vào thôi".
    Room().SendRoomChatAsync(" ");
    Room().SendRoomChatAsync(" vào thôi ");
    EXPECT_THAT(Next(Room().OnRoomChatReceived), FieldsAre(1, "an", 1, "vào thôi"));
    const CloudRoomDto meta = *Room().ActiveRoomMeta();
    EXPECT_EQ(std::tuple(meta.roomName, meta.maxPlayers, meta.botCount, Room().LocalRoomTeam()),
              std::tuple("Tập", 16, 15, RoomTeam::Red));
    EXPECT_TRUE(Room().ActiveRoomMembers()[0].ready);

    std::vector<std::pair<int, GameMode>> starts;
    Listen(Room().OnRoomMatchStarted,
           [&](const CloudRoomDto* room) { starts.emplace_back(room->mapIndex, room->engineMode); });
    // Map -1 keeps the configured map 3, while the given mode counts for this match alone: the
    // fallback start below passes GameMode::Any and gets the configured Domination again, not
    // CaptureTheFlag.
    Room().SendRoomStartMatchAsync(-1, "ignored", GameMode::CaptureTheFlag);
    EXPECT_TRUE(RunUntil([&] { return starts.size() == 1; }));
    service->Advance(590);
    Room().SendRoomMatchEndedAsync();
    EXPECT_EQ(Next(Room().OnRoomMatchResult).winnerTeam, 1);
    Room().SendRoomEnableBotFallbackAsync(5, "", GameMode::Any);
    EXPECT_TRUE(RunUntil([&] { return starts.size() == 2; }));
    EXPECT_THAT(starts,
                ElementsAre(FieldsAre(3, GameMode::CaptureTheFlag), FieldsAre(5, GameMode::Domination)));

    std::string left;
    Listen(Room().OnRoomMemberLeft,
           [&](int, const std::string& username, const std::string&) { left = username; });
    guest.Send(R"({"type":"leave_room"})");
    EXPECT_TRUE(WaitForMembers(1));
    EXPECT_EQ(left, "binh");
}

// The records carry no match number, so the client counts by itself. A return to Waiting raises
// the number only after Playing: from Countdown it is taken for an older record and the number
// stays 1, from Playing it becomes 2. A new stay counts on, so the second round begins at 3 and
// ends at 4, though the room has the same id.
TEST_F(LiveRoomTest, MatchesHaveNumbersEvenIfTheServiceGivesThemNone) {
    using enum RoomStatus;
    std::vector<int> numbers;
    for (int stay = 0; stay < 2; ++stay) {
        // The client shows its own start at once, and an older record may still follow.
        for (const RoomStatus status : {Waiting, Countdown, Waiting, Countdown, Playing, Waiting}) {
            Room().TakeRecord({.roomId = "room-1", .status = status});
            numbers.push_back(Room().ActiveRoomMeta()->matchNo);
        }
        Room().DisconnectRoomWebSocket(true);
    }
    EXPECT_THAT(numbers, ElementsAre(1, 1, 1, 1, 1, 2, 3, 3, 3, 3, 3, 4));
}

// Thirteen calls leave eleven messages, because the knockback and the buff for slot 0 are dropped.
// The others have their numbers brought into range, and the texts are compared whole, so a changed
// field order or rounding fails the test.
TEST_F(LiveRoomTest, BattleMessagesLeaveInOrderAndInTheAgreedForm) {
    Host();
    const RoomCombatHit hit{.targetSlot = 2, .damage = 40, .isCrit = true, .weaponRes = "smg_01"};
    // Positions have two decimals: 1.005f lies just below 1.005 and gives 1.00. The angle has one,
    // and 90.25, an exact half, gives 90.2.
    Room().SendRoomPlayerRespawn({1.005f, -2, 3.456f}, 90.25f);
    Room().SendRoomCombatHit(hit);
    Room().SendRoomBotCombatHit(hit, "Bot", RoomTeam::None);
    Room().SendRoomNpcHit({.npcIndex = 3, .damage = 9, .partIdx = 1, .isHeadshot = true});
    // Slot -1 goes out as 0 and team 7 as 2; the victim's team, which isn't set here, goes out as
    // 1.
    Room().SendRoomNpcKilled(
        {.npcIndex = 3, .killerSlot = -1, .killerName = "K", .killerTeam = RoomTeam{7}, .victimName = "V"});
    Room().SendRoomSkillKnockback({.targetSlot = 0});
    Room().SendRoomSkillKnockback(
        {.targetSlot = 2, .skillId = 3, .dir = {0.5f, 0, -1}, .force = 15, .lift = 2.5f});
    Room().SendRoomSkillStateSync(0, 800, -1, -2);
    Room().SendRoomAllySkillBuff(0, 1, 1, 1);
    Room().SendRoomAllySkillBuff(2, 14, -5, 1.5f);
    Room().Send<RoomActionVfx>(ReloadAction{1});
    Room().SendRoomWorldActionVfx(
        {.kind = "skill", .skillId = 12, .extra = "x", .pos = glm::vec3{1, 2, 3}, .dir = glm::vec3{0, 1, 0}});
    Room().SendRoomObjectiveSync({.scoreBlue = -1,
                                  .scoreRed = 4,
                                  .bossHpRatio = 1.5f,
                                  .objectiveJson = R"({"a":1})",
                                  .eventTag = "t"});

    const std::vector<std::string> expected{
        R"({"type":"player_respawn","posX":1.00,"posY":-2.00,"posZ":3.46,"yaw":90.2})",
        R"({"type":"combat_hit","targetSlot":2,"damage":40,"isCrit":true,"isHeadshot":false,"weaponRes":"smg_01"})",
        R"({"type":"combat_hit","fromBot":true,"botName":"Bot","botTeam":1,"targetSlot":2,"damage":40,"isCrit":true,"isHeadshot":false,"weaponRes":"smg_01"})",
        R"({"type":"npc_hit","npcIndex":3,"damage":9,"partIdx":1,"isCrit":false,"isHeadshot":true,"weaponRes":""})",
        R"({"type":"npc_killed","npcIndex":3,"killerSlot":0,"killerName":"K","killerTeam":2,"victimName":"V","victimTeam":1,"isCrit":false,"isHeadshot":false,"weaponRes":""})",
        R"({"type":"skill_knockback","targetSlot":2,"skillId":3,"dirX":0.500,"dirY":0.000,"dirZ":-1.000,"force":15.00,"lift":2.50})",
        R"({"type":"skill_state_sync","hp":1,"maxHp":1500,"shieldHp":0,"shieldDurSec":0.0})",
        R"({"type":"skill_team_buff","targetSlot":2,"skillId":14,"value":0,"duration":1.50})",
        R"({"type":"action_vfx","kind":"reload","skillId":0,"wpnSlot":1})",
        R"({"type":"action_vfx","kind":"skill","skillId":12,"wpnSlot":0,"extra":"x","posX":1.00,"posY":2.00,"posZ":3.00,"dirX":0.000,"dirY":1.000,"dirZ":0.000})",
        R"({"type":"objective_sync","scoreBlue":0,"scoreRed":4,"bossStage":1,"bossHpRatio":1.000,"objectiveJson":"{\"a\":1}","eventTag":"t"})"};
    // The messages arrive in the order sent, so once the last is there the earlier ones are too,
    // and a missing or surplus one shows in the comparison.
    ASSERT_TRUE(WaitForSent("an", Channel::Room, expected.back()));
    std::vector<std::string> sent = Sent("an", Channel::Room);
    std::erase_if(sent,
                  [](const std::string& text) { return text.starts_with(R"({"type":"sync_appearance")"); });
    EXPECT_EQ(sent, expected);
}

// The guest writes raw JSON with fields left out, and the events show what takes their place, such
// as false or zero. The guest's slot 2 isn't in its texts either; it is added on the way.
TEST_F(LiveRoomTest, AGuestsMessagesBecomeEvents) {
    ScriptedSocket& guest = Host();
    Room().SendRoomStartMatchAsync(-1, "", GameMode::Treasure);
    ASSERT_TRUE(RunUntil([&] { return IsInMatch(Room().ActiveRoomMeta()->status); }));
    service->Advance(60);
    guest.Send(
        R"({"type":"combat_hit","targetSlot":1,"damage":300,"isHeadshot":true,"weaponRes":"w","toxin":1})");
    EXPECT_THAT(Next(Room().OnRemoteCombatDamage),
                FieldsAre(2, "binh", 1, "an", 300, 2000, false, true, false, "w", HitToxin::Poison, 0, 0));
    guest.Send(R"({"type":"npc_hit","npcIndex":3,"damage":9,"partIdx":1,"isCrit":true,"weaponRes":"w"})");
    EXPECT_THAT(Next(Room().OnRemoteNpcDamaged), FieldsAre(2, "binh", 3, 9, 1, true, false, "w"));
    Room().SendRoomNpcKilled({.npcIndex = 3,
                              .killerSlot = 2,
                              .killerName = "binh",
                              .killerTeam = RoomTeam::Red,
                              .victimName = "V"});
    EXPECT_THAT(Next(Room().OnRemoteNpcKilled),
                FieldsAre(3, 2, "binh", RoomTeam::Red, "V", RoomTeam::Blue, false, false, "", 0, 0));
    guest.Send(R"({"type":"player_respawn","posX":1,"posY":2,"posZ":3,"yaw":45})");
    EXPECT_THAT(Next(Room().OnRemotePlayerRespawned),
                FieldsAre(2, RoomTeam::Red, testing::Gt(0), testing::Gt(0), glm::vec3(1, 2, 3), 45.0f));
    guest.Send(R"({"type":"skill_knockback","targetSlot":1,"skillId":4,"dirX":1,"force":9,"lift":1})");
    EXPECT_THAT(Next(Room().OnRemotePlayerKnockback), FieldsAre(2, 1, 4, glm::vec3(1, 0, 0), 9.0f, 1.0f));
    guest.Send(R"({"type":"skill_team_buff","targetSlot":1,"skillId":14,"value":90,"duration":2})");
    EXPECT_THAT(Next(Room().OnRemoteAllySkillBuff), FieldsAre(2, 14, 90, 2.0f, 1));
    // One coordinate is enough for a place or a direction: posY alone gives (0, 1, 0), and dirZ
    // alone gives (0, 0, 8), whose length is kept. The last two fields of the event, absent here,
    // stay without a value instead of becoming zero.
    guest.Send(
        R"({"type":"action_vfx","kind":"grenade","wpnSlot":2,"extra":"g","posY":1,"dirZ":8,"explosion":1,)"
        R"("gravity":-2})");
    EXPECT_THAT(Next(Room().OnRemotePlayerWorldActionVfx),
                FieldsAre(2, "grenade", 0, 2, "g", glm::vec3(0, 1, 0), glm::vec3(0, 0, 8), 1, -2.0f,
                          std::nullopt, std::nullopt));

    const std::string chest = R"({"treasureCarrierSlot":2})";
    guest.Send(R"({"type":"objective_sync","scoreRed":5,"bossStage":2,"bossHpRatio":0.5,"objectiveJson":")" +
               EscapeJson(chest) + R"(","eventTag":"t"})");
    EXPECT_THAT(Next(Room().OnRemoteObjectiveFullSync), FieldsAre(0, 5, 2, 0.5f, chest, "t"));
}

TEST_F(LiveRoomTest, BinaryFramesCrossInBothDirections) {
    ScriptedSocket& guest = Host();
    // What one frame of the game sends never crowds itself out.
    RunUntil([] { return false; }, 0.4);
    const PlayerStateFrame state{.actionFlags = kActionAlive, .pos = {1, 2, 3}, .hp = 5, .maxHp = 9};
    // Begins with 3, the mark of a snapshot. Its first two bytes alone are too short to be sent,
    // so the guest's second binary message is the full one.
    eng::Bytes snapshot{3, 1, 2, 3};
    Room().Send<RoomActionVfx>(RollAction{});
    Room().SendBinaryBattleState(state);
    Room().SendBinaryNpcSnapshot(std::span(snapshot).first(2));
    Room().SendBinaryNpcSnapshot(snapshot);
    // The send has already copied the bytes, so this change comes too late and the guest still
    // reads 1 here.
    snapshot[1] = 99;
    PlayerStateBytes packed;
    PackPlayerStateFrame(state, 1, RoomTeam::Blue, packed);
    EXPECT_EQ(guest.TakeBinary(), eng::textOf(packed));
    EXPECT_EQ(guest.TakeBinary(), "\3\1\2\3");

    std::vector<std::pair<int, std::size_t>> frames;
    Listen(Room().OnRemotePlayerBinaryState,
           [&](eng::ByteView frame) { frames.emplace_back(1, frame.size()); });
    Listen(Room().OnRemoteNpcBinarySnapshot,
           [&](eng::ByteView frame) { frames.emplace_back(3, frame.size()); });
    // Each payload is its kind repeated to the given length. Kind 1 needs 28 bytes, so 27 and 0
    // fall out while 28 and 32 pass; for kind 3, 2 bytes are too few and 5 are enough. Kinds 127
    // and 2 raise neither event. The last frame is a good one, so a third event means that those
    // before it have been handled.
    const std::pair<char, std::size_t> pushed[]{{1, 27},  {1, 28}, {3, 2}, {3, 5},
                                                {127, 5}, {2, 32}, {1, 0}, {1, 32}};
    for (const auto& [kind, size] : pushed) service->Push("an", Channel::Room, std::string(size, kind), true);
    RunUntil([&] { return frames.size() >= 3; });
    EXPECT_THAT(frames, ElementsAre(FieldsAre(1, 28u), FieldsAre(3, 5u), FieldsAre(1, 32u)));
}

TEST_F(LiveRoomTest, AGuestSendsNothingThatOnlyTheHostMay) {
    const std::string roomId = CreateRoom();
    other->OpenRoom(roomId).Take("room_joined");
    ASSERT_TRUE(Await(Connect(roomId)));
    ASSERT_TRUE(WaitForMembers(2));
    Room().SendRoomBotCombatHit({.targetSlot = 1}, "Bot", RoomTeam::Blue);
    Room().SendRoomNpcKilled({});
    network->DisconnectChannelOnly();
    // By the time the service tells the others of the leave, it has read the game's earlier
    // messages, so the list below is complete.
    EXPECT_EQ(Take(*other->room, "member_left").Text("username"), "an");
    EXPECT_THAT(Sent("an", Channel::Room),
                ElementsAre(testing::HasSubstr("sync_appearance"), R"({"type":"leave_room"})"));
    EXPECT_EQ(Room().LocalRoomSlotId(), 2);
    EXPECT_EQ(Room().ActiveRoomMeta(), nullptr);
}

TEST_F(LiveRoomTest, ALockedRoomNeedsItsPassword) {
    const std::string roomId = CreateRoom("mở & vào");
    EXPECT_FALSE(Await(Connect(roomId, "sai")));
    EXPECT_FALSE(Room().IsRoomConnectInFlight());
    EXPECT_EQ(Room().ActiveOnlineRoomId(), roomId);
    EXPECT_TRUE(Await(Connect(roomId, "mở & vào")));
}

// The held first connect is overtaken and ends with false. Its end must leave the newer connect's
// in-flight mark and room alone, and the lobby has to hear of the newer room.
TEST_F(LiveRoomTest, ANewerConnectIsNotDisturbedByAnOlderOne) {
    const std::string slow = CreateRoom(), quick = CreateRoom();
    service->Hold("/api/ws/room/" + slow);
    eng::Task<bool> first = Connect(slow);
    eng::Task<bool> second = Connect(quick);
    EXPECT_FALSE(Await(std::move(first)));
    // The second connect may be through already while the first is awaited; if it isn't, its mark
    // must still be set.
    EXPECT_TRUE(second.done() || Room().IsRoomConnectInFlight());
    EXPECT_TRUE(Await(std::move(second)));
    ASSERT_TRUE(WaitForMembers(1));
    EXPECT_EQ(Room().ActiveRoomMeta()->roomId, quick);
    EXPECT_TRUE(WaitForSent("an", Channel::Lobby,
                            R"({"type":"presence_update","roomId":")" + quick + R"(","screen":"Lobby"})"));
}

TEST_F(LiveRoomTest, AJoinWithoutASnapshotHoldsOnlyWhileTheSocketDoes) {
    service->DelayRoomMessages(60000);
    EXPECT_TRUE(Await(Connect(CreateRoom())));
    EXPECT_EQ(Room().ActiveRoomMeta(), nullptr);

    // Time stands almost still, so that the socket closes within the wait for the snapshot.
    eng::clocks::fixFrameTime(1e-5f);
    eng::Task<bool> refused = Connect(CreateRoom());
    ASSERT_TRUE(RunUntil([&] { return Room().IsRoomWsConnected(); }));
    service->Drop("an", Channel::Room);
    ASSERT_TRUE(RunUntil([&] { return !Room().IsRoomWsConnected(); }));
    // Time runs normally again only after the close has been seen. Earlier, the wait for the
    // snapshot might run out with the socket still open, and the join would count as the first one
    // did.
    eng::clocks::fixFrameTime(0);
    EXPECT_FALSE(Await(std::move(refused)));
}

TEST_F(LiveRoomTest, WhatThePlayerChoosesHoldsAgainstAnswersToEarlierChoices) {
    ScriptedSocket& guest = Host();
    service->DelayRoomMessages(100);
    int chosen = 0, answers = 0;
    {
        // Checks each roster update against the newest choice, though its answer may belong to an
        // older one: the bot count has to equal chosen, and ready goes with odd numbers. The block
        // ends the subscription, because the room's own count of 0 afterwards would fail against
        // 9.
        const eng::Subscription watching = Room().OnRoomRosterUpdated.subscribe([&] {
            ++answers;
            EXPECT_EQ(Room().ActiveRoomMeta()->botCount, chosen);
            EXPECT_EQ(Room().ActiveRoomMembers()[0].ready, chosen % 2 == 1);
        });
        while (chosen < 9) {
            Room().SendRoomUpdateBotCountAsync(++chosen);
            Room().SendRoomSetReadyAsync(chosen % 2 == 1);
            RunUntil([] { return false; }, 0.03);
        }
        ASSERT_TRUE(RunUntil([&] { return answers >= 18; }));
    }
    // Then the room has the last word.
    guest.Send(R"({"type":"room_config","botCount":0,"maxPlayers":2})");
    EXPECT_TRUE(RunUntil([&] { return Room().ActiveRoomMeta()->botCount == 0; }));
    // With two places each side holds one player. The swap shows Red at once and falls back to
    // Blue when the room doesn't grant it.
    Room().SendRoomSwapTeamAsync();
    EXPECT_EQ(Room().LocalRoomTeam(), RoomTeam::Red);
    EXPECT_TRUE(RunUntil([&] { return Room().LocalRoomTeam() == RoomTeam::Blue; })) << "the side is full";
}

// The room_state that follows room_closed must not bring the room back. The close itself sends a
// leave, shows the client's own text, as the message has none, and asks for the lobby once, even
// with InBattle set.
TEST_F(LiveRoomTest, AClosedRoomStaysClosed) {
    Host();
    int lobbyRequests = 0;
    Listen(cloud->Events().LobbyScreenRequested, [&] { ++lobbyRequests; });
    OutsideOfNet().Battle = [] { return BattleSelection{.InBattle = true}; };
    for (const char* message : {R"({"type":"system_toast","text":"Sắp đóng"})", R"({"type":"room_closed"})",
                                R"({"type":"room_state","meta":{},"members":[{"slotId":1}]})"})
        service->Push("an", Channel::Room, message);
    ASSERT_TRUE(WaitForSent("an", Channel::Room, R"({"type":"leave_room"})"));
    eng::runFrame();
    EXPECT_THAT(toasts, ElementsAre("Sắp đóng", "Phòng đấu đã đóng."));
    EXPECT_EQ(lobbyRequests, 1);
    EXPECT_EQ(Room().ActiveRoomMeta(), nullptr);
    EXPECT_TRUE(Room().ActiveRoomMembers().empty());
}

TEST_F(LiveRoomTest, RoomsAreCreatedAndFound) {
    const int roomNo = Await(network->Rooms().CreateServerRoomAsync("Phòng \"A\"", -77, 4, 8));
    EXPECT_EQ(
        Requests("/api/online/rooms/create").at(0).body,
        R"({"roomName":"Phòng \"A\"","hostName":"an","category":"practice","engineMode":3,"zombieSubMode":0,)"
        R"("mapIndex":-1,"mapTitle":"Ngẫu Nhiên","maxPlayers":8,"botCount":6,"autoBalance":true,"password":""})");
    ASSERT_TRUE(WaitForMembers(1));
    EXPECT_EQ(Room().ActiveRoomMeta()->roomNo, roomNo);
    EXPECT_TRUE(network->IsInChannelRoom());

    const MatchmakeRequest park{
        .category = "park", .engineMode = GameMode::Park, .preferredParkId = "park-3"};
    const auto matchmake = [&] { return Await(cloud->Finder().MatchmakeOnlineRoomAsync(park)); };
    EXPECT_EQ(matchmake().roomId, "park-3");
    Answer("/api/online/rooms/matchmake", 400, R"({"ok":false,"error":"Đầy"})");
    EXPECT_EQ(matchmake().error, "Đầy");
    Answer("/api/online/rooms/matchmake", 200, "7");
    EXPECT_NE(matchmake().error, "");
    // Clears the flag alone and leaves the sockets open. New requests are then refused for want of
    // a sign-in, but the room already joined stays connected.
    cloud->State().IsOnlineAuthenticated = false;
    EXPECT_EQ(matchmake().error, "Chưa đăng nhập Online.");
    EXPECT_FALSE(Await(Connect("park-3")));
    EXPECT_TRUE(Room().IsRoomWsConnected());
}

} // namespace
