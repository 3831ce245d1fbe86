/*
 * Hands JSON messages straight to the room and lobby handlers, without a socket, and checks what
 * the client keeps and which events it raises. Room messages update a local copy of the room, its
 * members and its scores, while lobby messages fill the room list, which is mirrored into the
 * network manager's state. Missing or unusable fields are replaced by defaults or cause the entry
 * to be dropped. The order of messages matters within a test, since later ones build on the copy
 * left by earlier ones.
 */
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud/lobby_reader.h"
#include "net/cloud/room_reader.h"
#include "tests/net/net_client.h"

using namespace lumivex;
using testing::ElementsAre;
using testing::FieldsAre;

namespace {

class SocketMessages : public NetClientTest {
protected:
    SocketMessages() { StartGame(); }
    LiveRoom& Room() { return cloud->Room(); }
    void FromRoom(std::string_view json) { cloud->RoomMessages().HandleRoomWsJsonOnMainThread(json); }
    void FromLobby(std::string_view json) { cloud->LobbyMessages().HandleLobbyWsJsonOnMainThread(json); }
    // The listener shares ownership of the list, so the returned reference stays valid only while
    // the listener is registered. Call it before sending the messages, because earlier events are
    // not collected.
    template <class T> std::vector<T>& Collect(eng::Event<const T&>& event) {
        const auto list = std::make_shared<std::vector<T>>();
        Listen(event, [list](const T& value) { list->push_back(value); });
        return *list;
    }
};

TEST_F(SocketMessages, KeepTheRoomCopy) {
    int rosterEvents = 0;
    Listen(Room().OnRoomRosterUpdated, [&] { ++rosterEvents; });
    // The slot sent as 0 becomes 1 in the copy, and the missing bossStage also reads 1.
    FromRoom(
        R"({"type":"room_joined","yourSlotId":0,"meta":{"scoreBlue":5},"members":[{"slotId":1,"team":2}]})");
    EXPECT_EQ(std::pair(Room().LocalRoomSlotId(), Room().LocalRoomTeam()), std::pair(1, RoomTeam::Blue));
    EXPECT_EQ(Room().ActiveRoomMeta()->bossStage, 1);

    // The same member entry with team 2 leaves the local team Blue in member_left but turns it Red
    // in room_state, so only the latter moves the local player.
    FromRoom(R"({"type":"member_left","members":[{"slotId":1,"team":2}]})");
    EXPECT_EQ(Room().LocalRoomTeam(), RoomTeam::Blue);
    FromRoom(R"({"type":"room_state","members":[{"slotId":1,"team":2},{"slotId":2}]})");
    EXPECT_EQ(Room().LocalRoomTeam(), RoomTeam::Red);

    bool startedWithoutMeta = false;
    Listen(Room().OnRoomMatchStarted, [&](const CloudRoomDto* meta) { startedWithoutMeta = !meta; });
    // Without meta the listener receives null, yet the stored copy still changes to an in-match
    // status and keeps both members. The roster count stays at 3, one for each message before this
    // one.
    FromRoom(R"({"type":"match_started"})");
    EXPECT_TRUE(startedWithoutMeta && IsInMatch(Room().ActiveRoomMeta()->status));
    EXPECT_EQ(Room().ActiveRoomMembers().size(), 2u);
    EXPECT_EQ(rosterEvents, 3);

    const auto& kills = Collect(Room().OnRemoteNpcKilled);
    const auto& objectives = Collect(Room().OnRemoteObjectiveFullSync);
    // The copy does not let a score fall: Blue keeps 5 although 3 arrives, while Red rises to 2.
    // The event passes on the 3 as sent.
    FromRoom(R"({"type":"npc_killed","scoreBlue":3,"scoreRed":2})");
    // The copy corrects stage 0 to 1 and ratio -1 to 1.0, but the event listeners get the raw
    // values.
    FromRoom(R"({"type":"objective_sync","bossStage":0,"bossHpRatio":-1,"objectiveJson":"{}"})");
    const CloudRoomDto& meta = *Room().ActiveRoomMeta();
    EXPECT_EQ(std::tuple(meta.scoreBlue, meta.scoreRed, meta.bossStage, meta.bossHpRatio, meta.objectiveJson),
              std::tuple(5, 2, 1, 1.0f, "{}"));
    EXPECT_EQ(std::pair(kills.at(0).scoreBlue, kills.at(0).victimName), std::pair(3, std::string("Bot")));
    EXPECT_THAT(objectives, ElementsAre(FieldsAre(0, 0, 0, -1.0f, "{}", "")));
}

TEST_F(SocketMessages, SubstituteWhatTheRoomLeavesOut) {
    const auto& knockbacks = Collect(Room().OnRemotePlayerKnockback);
    const auto& buffs = Collect(Room().OnRemoteAllySkillBuff);
    const auto& lines = Collect(Room().OnRoomChatReceived);
    // 1e999 does not fit a float and must not reach the direction, which becomes zero. Skill 3 and
    // force 15 stand in for the missing fields.
    FromRoom(R"({"type":"player_knockback","dirX":1e999})");
    FromRoom(R"({"type":"player_knockback","skillId":9,"force":2,"lift":-1})");
    // This buff names no attacker, value or duration and raises no event, so only the next message
    // shows up in the list.
    FromRoom(R"({"type":"ally_skill_buff","targetSlot":2,"skillId":1})");
    FromRoom(R"({"type":"ally_skill_buff","attackerSlot":4,"skillId":14,"value":90,"duration":1.5})");
    FromRoom(R"({"type":"room_chat","slotId":2,"text":"chào"})");
    EXPECT_THAT(knockbacks, ElementsAre(FieldsAre(0, 0, 3, glm::vec3(0), 15.0f, 0.0f),
                                        FieldsAre(0, 0, 9, glm::vec3(0), 2.0f, 2.5f)));
    EXPECT_THAT(buffs, ElementsAre(FieldsAre(4, 14, 90, 1.5f, 0)));
    EXPECT_THAT(lines, ElementsAre(FieldsAre(2, "Đồng Đội", 1, "chào")));
}

TEST_F(SocketMessages, TheHostIsTheNamedAccountOrTheLowestSlot) {
    cloud->State().Username = "an";
    const auto isHost = [&](int slot, const std::string& named, const std::string& members) {
        FromRoom(R"({"type":"room_joined","yourSlotId":)" + std::to_string(slot) +
                 R"(,"meta":{"hostUsername":")" + named + R"("},"members":)" + members + "}");
        return Room().IsLocalPlayerAuthoritativeRoomHost();
    };
    // Slot 0 does not count as a seat, so the lowest slot here is 2. The order of the members is
    // mixed on purpose of the comparison: the first entry, 5, must not win.
    const std::string three = R"([{"slotId":5},{"slotId":0},{"slotId":2},{"slotId":3}])";
    EXPECT_TRUE(isHost(3, "other", three)) << "outside a room";
    // From here on the room counts as open and the host rule applies. A named account wins over
    // the slot order, and AN matches the user name an regardless of case.
    Room().Copy.SimulatedOpen = true;
    EXPECT_TRUE(isHost(2, "other", three));
    EXPECT_FALSE(isHost(3, "other", three));
    EXPECT_TRUE(isHost(3, "AN", three));
    EXPECT_FALSE(isHost(1, "", "[]"));
}

TEST_F(SocketMessages, ListAndMirrorOnlyJoinableRooms) {
    int updates = 0;
    Listen(cloud->Events().OnRoomsOrParksUpdated, [&] { ++updates; });
    // The entry with no players, the null and the party are left out. The rest are numbered by
    // their place among the kept rooms when roomNo is missing, giving 101 and 103 around the
    // explicit 57. Sizes are limited too: 3 players with a maximum of 1 become 2 of 2, and 300 of
    // 400 become 255 with a maximum of 16.
    FromLobby(R"({"type":"rooms_snapshot","parks":[{"parkId":1}],"rooms":[
        {"curPlayers":0}, null, {"curPlayers":2,"category":"Party"},
        {"roomId":"a","curPlayers":18,"maxPlayers":20,"engineMode":7,"status":"Playing","hasPassword":true},
        {"roomNo":57,"curPlayers":3,"maxPlayers":1,"engineMode":3,"status":"countdown","mapIndex":4},
        {"curPlayers":300,"maxPlayers":400,"engineMode":8,"status":"playing","roomName":"R","mapTitle":"M","hostName":"H"}]})");
    EXPECT_THAT(network->State().Rooms,
                ElementsAre(FieldsAre(101, "a", 0, GameMode::Park, 1, "", "", 15, "", true, 16, 18, 0),
                            FieldsAre(57, "", 4, GameMode::FreeForAll, 2, "", "", 4, "", false, 2, 2, 0),
                            FieldsAre(103, "", 0, GameMode::Bla, 1, "R", "M", 0, "H", false, 16, 255, 0)));
    // A snapshot without a rooms array leaves the list alone, whereas the empty array sent further
    // down clears it. An empty parks array does not clear the parks.
    FromLobby(R"({"type":"rooms_snapshot"})");
    FromLobby(R"({"type":"presence","onlineCount":9,"parks":[]})");
    EXPECT_EQ(cloud->RoomList().LiveRooms.size(), 3u);
    EXPECT_EQ(cloud->State().OnlineUsersCount, 9);
    FromLobby(R"({"type":"rooms_snapshot","rooms":[],"parks":[]})");
    EXPECT_TRUE(network->State().Rooms.empty());
    EXPECT_EQ(cloud->RoomList().LiveParks.size(), 1u);
    EXPECT_EQ(updates, 3);
}

TEST_F(SocketMessages, InvitesGetTheirSubstitutes) {
    const auto& invites = Collect(cloud->Events().OnRoomInviteReceived);
    // A name of only blanks is treated like a missing one and gets the default.
    FromLobby(R"({"type":"room_invite","fromName":" ","roomId":"party-1"})");
    EXPECT_THAT(invites, ElementsAre(FieldsAre("", "Đồng Đội", "party-1", 0, "Phòng Đấu", "team",
                                               GameMode::TeamBattle, 0, "Ngẫu Nhiên")));
    FromLobby(R"({"type":"room_invite","fromName":"An","category":"party","mapTitle":"Cảng"})");
    EXPECT_EQ(invites.back().mapTitle, "Ngẫu Nhiên") << "a party's next map is drawn";
}

TEST_F(SocketMessages, AHotfixWaitsForTheEndOfTheBattle) {
    BattleSelection battle{.InBattle = true};
    bool pending = false;
    // The hook captures battle by reference, so changing InBattle below is seen by the next
    // message. During the battle the update is announced and marked as pending, but no check
    // starts: "checking" appears only after the second message.
    OutsideOfNet().Battle = [&] { return battle; };
    OutsideOfNet().MarkPendingPostBattleHotfix = [&] { pending = true; };
    OutsideOfNet().StartBackgroundIncrementalCheck = [](const auto& onStatus) { onStatus("checking"); };
    FromLobby(R"({"type":"hotfix_update","patchTitle":"P7"})");
    EXPECT_TRUE(pending);
    battle.InBattle = false;
    FromLobby(R"({"type":"hotfix_update","message":"now"})");
    EXPECT_THAT(toasts, ElementsAre("⚡ Phát hiện bản vá tự cập nhật mới: P7!", "now", "checking"));
}

TEST_F(SocketMessages, ThereIsOneOfEachManager) {
    eng::Object::create()->add<LumivexNetworkManager>();
    eng::Object::create()->add<LumivexCloudOnlineService>();
    Room().Copy.SimulatedOpen = true;
    // The extra managers are gone once this frame has run. The first ones must survive, because
    // the fixture and the room state set above belong to them.
    eng::runFrame();
    EXPECT_EQ(eng::findComponents<LumivexNetworkManager>().size(), 1u);
    EXPECT_EQ(LumivexNetworkManager::Instance(), network.get());
    EXPECT_EQ(&LumivexCloudOnlineService::EnsureExists(), cloud.get());
    EXPECT_TRUE(network->IsInChannelRoom());
}

} // namespace
