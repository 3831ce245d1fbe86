/*
 * Checks what the lobby socket of a signed-in client does with messages in both directions, and
 * how the connection ends, comes back and is timed. The service or a second player sends JSON, and
 * the tests read the events, toasts and state that come of it; what the client sends is read at
 * the other end. Frames have to run before either shows.
 */
#include "net/cloud/lobby_socket.h"

#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud/round_trip_meter.h"
#include "progression/social/online_world.h"
#include "tests/net/cloud_client.h"

using namespace lumivex;
using testing::ElementsAre;

namespace {

class LobbySocketTest : public CloudClientTest {
protected:
    void SetUp() override {
        StartGame();
        SignIn("an");
    }
    // Fails if the service can't push to the player. The assertion leaves only this helper, not
    // the test that called it.
    void Push(std::string_view json) { ASSERT_TRUE(service->Push("an", Channel::Lobby, json)); }
};

TEST_F(LobbySocketTest, PlayersSeeAndHearEachOther) {
    std::vector<CloudChatDto> lines;
    Listen(cloud->Events().OnWorldChatReceived, [&](const CloudChatDto& line) { lines.push_back(line); });
    ScriptedClient other(service->Url(), "binh");
    ScriptedSocket& lobby = other.OpenLobby();
    EXPECT_TRUE(RunUntil([&] { return cloud->State().OnlineUsersCount == 2; }));
    EXPECT_EQ(cloud->RoomList().LiveParks.size(), 5u);
    cloud->Lobby().RequestOnlinePlayersListAsync();
    EXPECT_TRUE(RunUntil([&] { return player->Online->OnlineLobbyPlayers.size() == 2; }));

    // Nothing but blanks, so it isn't sent, and the first chat_msg that the other player gets is
    // the next line. That one loses its outer blanks but keeps the inner tab and quotes.
    Await(cloud->Lobby().SendOnlineWorldChatAsync(0, false, "an", 1, " \t "));
    Await(cloud->Lobby().SendOnlineWorldChatAsync(0, true, "an", 1, " xin\t\"chào\" "));
    EXPECT_EQ(Take(lobby, "chat_msg").Text("item.text"), "xin\t\"chào\"");
    ASSERT_TRUE(RunUntil([&] { return lines.size() == 1; }));
    EXPECT_TRUE(lines[0].isMegaphone);

    const std::string roomId =
        other.Post("/rooms/create", R"({"category":"practice","roomName":"Tập","maxPlayers":4})")
            .Text("roomId");
    other.OpenRoom(roomId).Take("room_joined");
    cloud->Lobby().RequestLobbyRoomsRefreshAsync();
    ASSERT_TRUE(RunUntil([&] { return network->State().Rooms.size() == 1; }));
    EXPECT_EQ(network->State().Rooms[0].CloudRoomId, roomId);

    std::vector<CloudRoomInviteDto> invites;
    Listen(cloud->Events().OnRoomInviteReceived,
           [&](const CloudRoomInviteDto& invite) { invites.push_back(invite); });
    lobby.Send(R"({"type":"room_invite","targetUsername":"an","roomId":")" + roomId + "\"}");
    ASSERT_TRUE(RunUntil([&] { return invites.size() == 1; }));
    ASSERT_TRUE(Await(
        cloud->Room().ConnectRoomWebSocketAsync(invites[0].roomId, "practice", GameMode::TeamBattle, 0, "")));
    // The spaces around the name are removed, or the invite would not reach "binh". The room's
    // name was not in the text that "binh" sent; it came with the invite that the game received.
    Await(cloud->Lobby().SendLobbyRoomInviteAsync(" binh ", invites[0]));
    EXPECT_EQ(Take(lobby, "room_invite").Text("roomName"), "Tập");
}

// Messages that are cut off, lack their item, differ in case or have an unknown binary form raise
// no event, and the ones after them are still handled. An announcement hands on its chat line
// before its own event, and a chat_replace without a list counts as an empty one.
TEST_F(LobbySocketTest, TheServiceAnnouncesAndReconfigures) {
    std::vector<std::string> heard;
    CloudEvents& events = cloud->Events();
    Listen(events.OnGmAnnouncement,
           [&](const std::string& title, const std::string& text) { heard.push_back(title + ":" + text); });
    Listen(events.OnWorldChatReplaced,
           [&](const auto& chats) { heard.push_back("chats:" + std::to_string(chats.size())); });
    Listen(events.OnWorldChatReceived, [&](const CloudChatDto& line) { heard.push_back(line.text); });
    Listen(events.LobbyRightContentRebuildRequested, [&] { heard.emplace_back("rebuild"); });
    std::string longText;
    while (longText.size() < 40000) longText += "ước";

    Push(R"({"type":"gm_announce","text":"Bảo trì","item":{"text":"line"}})");
    Push(R"({"type":"chat_replace"})");
    Push(R"({"type":"chat_msg"})");
    Push(R"({"type":"chat_msg","item":)");
    Push(R"({"type":"Chat_Replace"})");
    // The length is given because the bytes contain zeros; without it the string would end after
    // two bytes.
    service->Push("an", Channel::Lobby, std::string("\x7e\1\0\0\0", 5), true);
    Push(R"({"type":"config_updated","serverConfig":{"defaultRoomBotCount":2}})");
    Push(R"({"type":"hotfix_update","message":"Vá"})");
    Push(R"({"type":"system_toast","text":")" + longText + "\"}");
    ASSERT_TRUE(WaitForToast(longText));
    EXPECT_THAT(heard, ElementsAre("line", "GM HỆ THỐNG:Bảo trì", "chats:0", "rebuild"));
    EXPECT_THAT(toasts, ElementsAre("📢 [] Bảo trì", "Vá", longText));
    EXPECT_EQ(cloud->State().LiveServerConfig.defaultRoomBotCount, 2);
    EXPECT_TRUE(log.contains("[CloudOnline] "));

    Push(R"({"type":"gm_mail","message":"Có thư"})");
    EXPECT_TRUE(WaitForToast("Có thư"));
}

TEST_F(LobbySocketTest, AGameMasterEndsTheSession) {
    std::vector<std::string> reasons;
    Listen(cloud->Events().OnForcedDisconnect, [&](const std::string& reason) { reasons.push_back(reason); });
    for (const char* message : {R"({"type":"gm_kick"})", R"({"type":"gm_ban","reason":"Cấm"})",
                                R"({"type":"gm_maintenance","reason":"Bảo trì"})"}) {
        Push(message);
        // Comes after the message that ends the session and must show no toast. The result isn't
        // checked, since the socket may be gone by then.
        service->Push("an", Channel::Lobby, R"({"type":"system_toast","text":"too late"})");
        ASSERT_TRUE(RunUntil([&] { return !cloud->IsOnlineAuthenticated(); }));
        EXPECT_EQ(cloud->State().AuthToken, "");
        EXPECT_FALSE(cloud->IsLobbyWsConnected());
        SignIn("an", false);
    }
    EXPECT_THAT(reasons, ElementsAre("Phiên kết nối đã bị ngắt bởi Máy chủ GM.", "Cấm", "Bảo trì"));
    EXPECT_TRUE(toasts.empty());
}

TEST_F(LobbySocketTest, ALostSocketIsReopenedOnce) {
    service->Drop("an", Channel::Lobby);
    ASSERT_TRUE(RunUntil([&] { return !cloud->IsLobbyWsConnected(); }));
    // Keeps the reopening unfinished while the single frame of 30 seconds passes, so that a second
    // attempt would show as a third request to this path.
    service->Hold("/api/ws/lobby");
    // After a long pause both the probe and the heartbeat are due.
    PassSeconds(30, 30);
    EXPECT_TRUE(cloud->Lobby().IsConnectInFlight());
    cloud->Lobby().SendOnlineWorldChatAsync(0, false, "an", 1, "lost");
    EXPECT_THAT(toasts, ElementsAre("Đang kết nối lại kênh Chat Thế Giới Online..."));
    service->Release("/api/ws/lobby");
    ASSERT_TRUE(RunUntil([&] { return cloud->IsLobbyWsConnected(); }));
    EXPECT_EQ(Requests("/api/ws/lobby").size(), 2u);

    // Closes the sockets but not the sign-in. A chat line sent now opens the lobby again and
    // arrives, unlike "lost", which was sent while a connect was already under way.
    cloud->DisconnectAllOnlineSockets();
    EXPECT_TRUE(cloud->IsOnlineAuthenticated());
    cloud->Lobby().SendOnlineWorldChatAsync(0, false, "an", 1, "back");
    EXPECT_TRUE(WaitForSent(
        "an", Channel::Lobby,
        R"({"type":"chat_send","channel":0,"isMegaphone":false,"sender":"an","rankTier":1,"text":"back"})"));
}

TEST_F(LobbySocketTest, ALostSocketIsReopenedInARoomToo) {
    ScriptedClient other(service->Url(), "binh");
    const std::string roomId =
        other.Post("/rooms/create", R"({"category":"practice","maxPlayers":4})").Text("roomId");
    ASSERT_TRUE(
        Await(cloud->Room().ConnectRoomWebSocketAsync(roomId, "practice", GameMode::TeamBattle, 0, "")));
    // Only the lobby socket is dropped; it has to come back by itself, and the room's socket must
    // stay open meanwhile.
    service->Drop("an", Channel::Lobby);
    ASSERT_TRUE(RunUntil([&] { return !cloud->IsLobbyWsConnected(); }));
    PassSeconds(3);
    EXPECT_TRUE(RunUntil([&] { return cloud->IsLobbyWsConnected(); }));
    EXPECT_TRUE(cloud->Room().IsRoomWsConnected());
}

TEST_F(LobbySocketTest, BothKindsOfPongAreMeasured) {
    // Old stamps make slow samples, which no real pong of this test can be.
    std::vector<std::string> pings;
    // The time is stamped when a ping is built, so after the wait of half a second each counts as
    // about 500 ms, well above the limit of 300. The eight binary pings that follow have to bring
    // the value down again.
    for (int i = 0; i < 8; ++i) pings.push_back(cloud->RoundTrip().BuildTrackedPingJson());
    RunUntil([] { return false; }, 0.5);
    for (const std::string& ping : pings) cloud->Lobby().SendLobbyJsonAsync(ping);
    EXPECT_TRUE(RunUntil([&] { return cloud->LastPingMs() > 300; }));

    for (int i = 0; i < 8; ++i) cloud->Lobby().SendBinaryWsPing();
    EXPECT_TRUE(RunUntil([&] { return cloud->LastPingMs() < 300; }));
}

} // namespace
