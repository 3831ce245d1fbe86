/*
 * Drives the network client over real local TCP connections against a scripted peer that plays
 * both the game and the channel server. The fixture sets the cipher values, starts the peer with
 * them and connects the game socket; joining a room then opens the channel socket as a second
 * connection. Tests set the peer's answers before making a call, await its task, and run frames
 * until packets, status lines or state show the effect. Time-outs, cut connections and refused
 * requests are covered along with the normal paths.
 */
#include "net/account/character_operations.h"
#include "net/account/room_operations.h"
#include "net/sockets/channel_socket.h"
#include "net/sockets/game_socket.h"
#include "net/sockets/packet_codec.h"
#include "tests/net/net_client.h"
#include "tests/support/tcp_test_peer.h"

using namespace lumivex;
using eng::Bytes;
using testing::Contains;
using testing::ElementsAre;
using testing::FieldsAre;
using Port = TcpTestPeer::Port;

namespace {

constexpr const char* kTwoCharacters =
    R"({{id = 7, name = "An", level = 3, occupation = 2}, {id = 8, name = "Bình", level = 9, occupation = 1}})";
// An empty list of payloads makes the peer stay silent, which differs from leaving payloads unset:
// then the usual answer is still sent.
const TcpTestPeer::Answer kWithheld{.payloads = std::vector<Bytes>()};

class TcpProtocols : public NetClientTest {
protected:
    void SetUp() override {
        // These values must be set before the peer is built and the client connects, because both
        // ends have to start their ciphers from the same numbers.
        NetSettings& settings = CurrentNetSettings();
        settings.FixedDesKey = {9, 8, 7, 6, 5, 4, 3, 2};
        settings.ClientOutXorInit = 0x12345678;
        settings.ClientInXorInit = 0x9ABCDEF1;
        settings.ClientSeedByte = 0x37;
        peer.emplace(settings, 0x81);
        StartGame();
        Await(network->Game().ConnectAsync("127.0.0.1", peer->PortNumber(Port::Game)));
        // The client's connect can finish before the peer has done its part, so wait for the peer
        // before a test sends anything from it.
        ASSERT_TRUE(RunUntil([&] { return peer->IsReady(Port::Game); }));
    }
    std::vector<int> Opcodes(Port port) const {
        std::vector<int> opcodes;
        for (const TcpTestPeer::Packet& packet : peer->Received(port))
            opcodes.push_back(packet.payload.at(0));
        return opcodes;
    }
    bool SawStatus(const std::string& line) {
        return RunUntil([&] { return std::ranges::count(statusLines, line) > 0; });
    }
    /// Runs out the task's time-outs in frame time.
    template <class T> T AwaitTimeout(eng::Task<T> task) {
        // Each frame now counts as a quarter of a second, so a wait of five seconds would end
        // after 20 frames. The setting is global and has to be reset to 0 afterwards.
        eng::clocks::fixFrameTime(0.25f);
        T result = Await(std::move(task));
        eng::clocks::fixFrameTime(0);
        return result;
    }
    // A character is needed first, since joining without one fails. The assertion leaves only this
    // helper, so the calling test continues after a failure.
    void Join() {
        network->State().ActiveCharacter = RemoteCharacterInfo{.Id = 7};
        ASSERT_TRUE(
            Await(network->Rooms().JoinRoomChannelAndStartAsync(TcpTestPeer::kCreatedRoomUid, false, false)));
    }

    // Empty until SetUp has filled in the settings that its constructor takes.
    std::optional<TcpTestPeer> peer;
};

TEST_F(TcpProtocols, ListsCharactersAndEntersTheLobby) {
    int listUpdates = 0;
    Listen(network->Events().OnRoomListUpdated, [&] { ++listUpdates; });
    Listen(player->OnSystemsChanged, [] { ADD_FAILURE() << "the wallet raises no change event"; });
    peer->SetRpcReply("player_list", kTwoCharacters);
    peer->SetRpcReply("player_info", "{}");
    // The delay on request replies lets the wallet pushed after opcode 1 arrive before the
    // player_info reply, which then must not overwrite it.
    peer->SetAnswer(Port::Game, 0, {.delayMs = 20});
    EXPECT_TRUE(network->IsConnectedToGame());

    Await(network->Characters().RefreshCharactersAsync());
    ASSERT_TRUE(RunUntil([&] { return listUpdates == 1; }));
    EXPECT_EQ(network->State().Characters.size(), 2u);
    EXPECT_EQ(ActiveCharacterName(), "An");
    // The two zeros are the player_list and player_info requests. Opcode 1 for the chosen
    // character goes between them, and 36 comes last.
    EXPECT_THAT(Opcodes(Port::Game), ElementsAre(0, 1, 0, 36));
    EXPECT_EQ(peer->Received(Port::Game)[0].payload[1], 2) << "the first request id";
    EXPECT_THAT(statusLines, Contains("Đã vào Sảnh Chính với nhân vật ID=7"));
    // The wallet is the pushed one; the later reply names no amount.
    EXPECT_EQ(std::tuple(player->LocalGold, player->LocalStars, player->LocalTem), std::tuple(111, 22, 3));
    EXPECT_EQ(network->State().Diamond, 22);

    ASSERT_EQ(network->State().Rooms.size(), 2u);
    const LobbyRoomEntry& room = network->State().Rooms[0];
    EXPECT_THAT(room, FieldsAre(327687, "", -1, GameMode::TeamBattle, 1, "Phòng 7", "Bến Cảng", 4,
                                "Chủ Phòng", true, 8, 3, 1013));
    // The uid packs two numbers: 327687 is 5 * 65536 + 7, so the upper half gives the channel
    // token 5 and the lower half the room 7.
    EXPECT_EQ(std::pair(room.ChannelToken(), room.RoomId()), std::pair(5, 7));
    EXPECT_EQ(network->State().Rooms[1].RoomName, "Phòng 9");
}

TEST_F(TcpProtocols, CreatesCharactersAndBuys) {
    CharacterOperations& characters = network->Characters();
    peer->SetRpcReply("player_create", R"(ok = 0, error = "Trùng tên")");
    // Occupation 7 is above the accepted range and goes out as id 5. The server's own error text
    // becomes the message.
    EXPECT_THAT(Await(characters.CreateCharacterAsync("An", Occupation{7})), FieldsAre(false, "Trùng tên"));
    EXPECT_EQ(peer->Received(Port::Game)[0].payload,
              BuildRpcPacket(2, "player_create", {{"name", "An"}, {"id", "5"}}));

    peer->SetRpcReply("player_create", "player = {}");
    peer->SetRpcReply("player_list", kTwoCharacters);
    peer->SetRpcReply("player_info", "{ gold = 120, tk = 5 }");
    // With no answer to opcode 1 the wallet comes from the player_info reply. It names no stars,
    // so they read 18000.
    peer->SetAnswer(Port::Game, 1, kWithheld);
    EXPECT_THAT(Await(characters.CreateCharacterAsync("Bình", Occupation{-3})),
                FieldsAre(true, "Tạo nhân vật thành công!"));
    // The new character is picked by its name, although An stands first in the list.
    EXPECT_EQ(ActiveCharacterName(), "Bình");
    EXPECT_EQ(std::tuple(player->LocalGold, player->LocalStars, player->LocalTem), std::tuple(120, 18000, 5));

    peer->SetRpcReply("shop_buy", "ok = true");
    EXPECT_THAT(Await(characters.BuyShopItemAsync(12, 2, 5)),
                FieldsAre(true, "Mua thành công vật phẩm #12!"));
    EXPECT_THAT(eng::textOf(peer->Received(Port::Game).back().payload), testing::HasSubstr("12,2,5,1,1,1"));
    peer->SetRpcReply("shop_buy", "ok = 0");
    EXPECT_EQ(Await(characters.BuyShopItemAsync(12, 2, 5)).Message,
              "Mua thất bại: Không đủ tiền hoặc sai loại");

    // A deliberate disconnect keeps the loaded characters and writes no disconnect line to the
    // log. Later calls fail with a message instead of waiting.
    network->DisconnectAll();
    EXPECT_FALSE(network->IsConnectedToGame());
    EXPECT_EQ(Await(characters.BuyShopItemAsync(12, 2, 5)).Message, "Chưa kết nối máy chủ Online.");
    EXPECT_EQ(Await(characters.CreateCharacterAsync("C", Occupation::Guardian)).Message,
              "Không thể tạo nhân vật (trùng tên hoặc lỗi dữ liệu)");
    EXPECT_EQ(network->State().Characters.size(), 2u);
    EXPECT_FALSE(log.contains("Ngắt kết nối"));
}

TEST_F(TcpProtocols, ALateReplyAnswersNoOtherRequest) {
    // The peer has no reply for this name, so the call ends after 30 ms with an error in the same
    // text form as a server reply.
    EXPECT_EQ(Await(network->Game().CallRpcAsync("slow", {}, 30)), "ok = 0\nerror = \"timeout\"");
    eng::Task<std::string> next = network->Game().CallRpcAsync("next", {});
    const auto reply = [](int id, const char* text) {
        return LxPacketWriter().WriteByte(0).WriteInt(id).WriteString(text).ToArray();
    };
    // Request ids start at 2, so the abandoned call has 2 and the waiting one 3. The late reply
    // arrives first and must be ignored.
    peer->Send(Port::Game, {reply(2, "late"), reply(3, "mine")}, {});
    EXPECT_EQ(Await(std::move(next)), "mine");
}

TEST_F(TcpProtocols, CreatesARoomOrGivesZero) {
    RoomOperations& rooms = network->Rooms();
    EXPECT_EQ(Await(rooms.CreateServerRoomAsync("A", 13, 4, 8)), TcpTestPeer::kCreatedRoomUid);
    EXPECT_EQ(network->State().ActiveRoomUid, TcpTestPeer::kCreatedRoomUid);
    ASSERT_TRUE(RunUntil([&] { return !network->State().Rooms.empty(); }));

    // The first number, 2, marks a refusal, so the result is 0 even though 99 follows it.
    peer->SetAnswer(Port::Game, 38,
                    {.payloads = {{LxPacketWriter().WriteByte(54).WriteInt(2).WriteInt(99).ToArray()}}});
    EXPECT_EQ(Await(rooms.CreateServerRoomAsync("A", 13, 4, 8)), 0);
    peer->SetAnswer(Port::Game, 38, kWithheld);
    EXPECT_EQ(AwaitTimeout(rooms.CreateServerRoomAsync("A", 13, 4, 8)), 0);
}

TEST_F(TcpProtocols, ReadsFramesHoweverTheyArrive) {
    const Bytes maps = LxPacketWriter().WriteByte(30).WriteInt(14).ToArray();
    // Pieces of 97 bytes split frames at arbitrary places. The unknown opcode 99 is skipped, and
    // because the map packet comes last, its status line shows that the packets before it were
    // read.
    peer->Send(Port::Game, {TcpTestPeer::RoomListPayload({1, 2, 3}), Bytes{99, 1}, maps}, {.pieceSize = 97});
    ASSERT_TRUE(SawStatus("Đã đồng bộ 14 bản đồ từ Server 9532."));
    EXPECT_EQ(network->State().Rooms.size(), 3u);

    // The list breaks off after 100 bytes. A partial frame must not be applied, so the three rooms
    // from before remain.
    peer->Send(Port::Game, {TcpTestPeer::RoomListPayload({1})}, {.cutAfter = 100});
    EXPECT_TRUE(SawStatus("Ngắt kết nối Game Server: Unexpected EOF"));
    EXPECT_EQ(network->State().Rooms.size(), 3u);
    EXPECT_FALSE(network->IsConnectedToGame());
}

TEST_F(TcpProtocols, JoinsFillsAndStartsAChannel) {
    std::vector<int> starts;
    Listen(network->Events().OnChannelBattleStarted, [&](int opcode) { starts.push_back(opcode); });
    peer->SetRpcReply("room_ai_fill", "ok = 1");
    EXPECT_FALSE(Await(network->Rooms().JoinRoomChannelAndStartAsync(327687, true, true)))
        << "no character yet";
    network->State().ActiveCharacter = RemoteCharacterInfo{.Id = 7};

    EXPECT_TRUE(Await(network->Rooms().JoinRoomChannelAndStartAsync(327687, true, true)));
    EXPECT_TRUE(network->IsInChannelRoom());
    network->Channel().SendChannelPingAsync();
    network->Channel().SendChannelSkillActivateAsync(3);
    // The ping and the skill account for the last two opcodes, 104 and 136. Waiting for a start
    // event as well makes sure the one caused by joining is recorded before the peer sends more.
    ASSERT_TRUE(RunUntil([&] { return Opcodes(Port::Channel).size() == 6 && !starts.empty(); }));
    EXPECT_THAT(Opcodes(Port::Channel), ElementsAre(0, 2, 10, 100, 104, 136));
    EXPECT_EQ(peer->Received(Port::Channel)[5].payload, (Bytes{136, 0, 3}));
    // Opcode 3 is followed by the channel token 5, the upper half of 327687, low byte first.
    EXPECT_EQ(peer->Received(Port::Game)[0].payload, (Bytes{3, 5, 0, 0, 0}));
    EXPECT_THAT(statusLines, Contains("Đã vào phòng #7 trên kênh 127.0.0.1:" +
                                      std::to_string(peer->PortNumber(Port::Channel)) + "!"));
    EXPECT_THAT(statusLines, Contains("Channel 9533: Vào phòng thành công (Packet 16)."));
    EXPECT_THAT(statusLines, Contains("Nạp AI Bot Server cho phòng 7: Thành công"));

    // The one-byte payload is ignored but advances the cipher.
    peer->Send(Port::Channel, {Bytes{102}, Bytes{106, 0, 1}, Bytes{105, 0}, Bytes{103, 0}}, {.pieceSize = 1});
    ASSERT_TRUE(RunUntil([&] { return starts.size() == 3; }));
    // The 102 comes from the join itself, not from the one-byte packet above. Opcode 105 raises no
    // start event.
    EXPECT_THAT(starts, ElementsAre(102, 106, 103));

    network->DisconnectChannelOnly();
    EXPECT_FALSE(network->IsInChannelRoom());
    EXPECT_TRUE(RunUntil([&] { return !peer->IsReady(Port::Channel); }));
    EXPECT_TRUE(network->IsConnectedToGame());
}

TEST_F(TcpProtocols, AJoinReportsWhyItFailed) {
    network->State().ActiveCharacter = RemoteCharacterInfo{.Id = 7};
    RoomOperations& rooms = network->Rooms();
    // The peer was built with the earlier seed, so the channel's ciphers no longer match and the
    // connection is closed. The game connection is already running and still answers.
    CurrentNetSettings().ClientSeedByte = 0x38;
    EXPECT_FALSE(Await(rooms.JoinRoomChannelAndStartAsync(327687, false, false)));
    EXPECT_TRUE(SawStatus("Lỗi kênh 9533: Socket closed"));

    peer->SetAnswer(Port::Game, 3, {.payloads = {{LxPacketWriter().WriteByte(3).WriteInt(3).ToArray()}}});
    EXPECT_FALSE(Await(rooms.JoinRoomChannelAndStartAsync(327687, false, false)));
    EXPECT_TRUE(SawStatus("Không lấy được kênh phòng 9533 (mã 3)"));

    peer->SetAnswer(Port::Game, 3, kWithheld);
    EXPECT_FALSE(AwaitTimeout(rooms.JoinRoomChannelAndStartAsync(327687, false, false)));
    // A time-out fails the join without a status line of its own, so only the two earlier lines
    // are there.
    EXPECT_EQ(statusLines.size(), 2u);
}

TEST_F(TcpProtocols, AChannelThatBreaksEndsQuietly) {
    Join();
    // Only two bytes of the frame arrive before the connection ends. The client must leave the
    // room, accept a ping without throwing, and be able to join again.
    peer->Send(Port::Channel, {Bytes{102, 0}}, {.cutAfter = 2});
    EXPECT_TRUE(RunUntil([&] { return !network->IsInChannelRoom(); }));
    EXPECT_NO_THROW(Await(network->Channel().SendChannelPingAsync()));
    Join();
    EXPECT_TRUE(network->IsInChannelRoom());
}

} // namespace
