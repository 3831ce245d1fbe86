/*
 * Lists, creates, fills and starts rooms, on the cloud service while it is signed in and on the
 * game server otherwise. Creating a room records its number as the active room in the shared
 * state. Joining on the game server takes two connections: the game socket grants a channel, and
 * the channel socket then carries the join and start packets. The bot fill goes back over the game
 * socket, even in the middle of that sequence.
 */
#include "net/account/room_operations.h"

#include "content/data_manager.h"
#include "content/game_mode.h"
#include "content/maps/map_catalog.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "net/network_context.h"
#include "net/sockets/channel_socket.h"
#include "net/sockets/game_packets.h"
#include "net/sockets/game_socket.h"
#include "net/sockets/lua_light_parser.h"

#include <exception>

namespace lumivex {
namespace {

constexpr const char* kLoopbackHost = "127.0.0.1";
// The channel server acknowledges none of these steps, so each is given time.
constexpr int kBeforeJoinMs = 120;
// Together with the wait before joining, a join with bots and start spends 120 + 150 + 180 + 150 =
// 600 ms on pauses alone.
constexpr int kBeforeBotFillMs = 150;
constexpr int kBeforeFirstStartMs = 180;
constexpr int kBeforeSecondStartMs = 150;

/// Not the inverse of the room list's table, on purpose.
GameMode EngineModeOfGameType(int gameType) {
    // Types not listed here, 0 included, become a team battle.
    switch (gameType) {
    case 1:
        return GameMode::Domination;
    case 2:
        return GameMode::CaptureTheFlag;
    case 3:
        return GameMode::Treasure;
    case 4:
        return GameMode::FreeForAll;
    default:
        return GameMode::TeamBattle;
    }
}

void ChooseMap(std::int64_t levelId, RoomCreateRequest& request) {
    // These values stand for a random map, and remain if the content is not loaded or no map has
    // the level id.
    request.mapIndex = -1;
    request.mapTitle = "Ngẫu Nhiên";
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return;
    const auto& maps = content->Maps().MapLevels;
    // The request carries the position in the list, not the level id: a match in the third entry
    // gives 2. Null entries are skipped but still count towards the position, and the first match
    // wins.
    for (std::size_t i = 0; i < maps.size(); ++i) {
        if (!maps[i] || maps[i]->LevelId != levelId) continue;
        request.mapIndex = static_cast<int>(i);
        request.mapTitle = maps[i]->ShowName;
        return;
    }
}

} // namespace

eng::Task<> RoomOperations::RefreshLobbyRoomsAsync() {
    if (LumivexCloudOnlineService* const cloud = SignedInCloud()) {
        // With the lobby socket already open, nothing is sent.
        if (!cloud->IsLobbyWsConnected()) co_await cloud->Lobby().ConnectLobbyWebSocketAsync();
    } else if (_game.IsConnected()) {
        co_await _game.SendGamePacketAsync(BuildRoomListRequestPacket());
    }
}

eng::Task<int> RoomOperations::CreateServerRoomAsync(std::string roomName, std::int64_t levelId, int gameType,
                                                     int maxPlayers) {
    if (SignedInCloud()) co_return co_await CreateCloudRoom(roomName, levelId, gameType, maxPlayers);
    if (!_game.IsConnected()) co_return 0;
    const auto alive = _context.shared_from_this();
    const int roomUid =
        co_await _game.RequestRoomAsync(BuildCreateRoomPacket(roomName, levelId, gameType, maxPlayers));
    // A failure leaves the previously active room in the state.
    if (roomUid == 0) co_return 0;
    _context.State.ActiveRoomUid = roomUid;
    co_await RefreshLobbyRoomsAsync();
    co_return roomUid;
}

eng::Task<int> RoomOperations::CreateCloudRoom(std::string roomName, std::int64_t levelId, int gameType,
                                               int maxPlayers) {
    const auto alive = _context.shared_from_this();
    // CreateServerRoomAsync has just tested the sign-in, so this is used without a test at first.
    // It is tested again after the request, since the service may be gone by then.
    const eng::Ref<LumivexCloudOnlineService> cloud = SignedInCloud();
    RoomCreateRequest request{.roomName = roomName,
                              .category = "practice",
                              .engineMode = EngineModeOfGameType(gameType),
                              .maxPlayers = maxPlayers,
                              .botCount = cloud->State().LiveServerConfig.defaultRoomBotCount,
                              .autoBalance = true};
    ChooseMap(levelId, request);
    const CloudRoomCreateResponseDto created = co_await cloud->Finder().CreateOnlineRoomAsync(request);
    if (!created.ok || !cloud) co_return 0;
    _context.State.ActiveRoomUid = created.roomNo;
    // The connection uses the room's id, while the state and the caller get its number. The
    // outcome of the connection is not examined: the number is returned once the room exists.
    co_await cloud->Room().ConnectRoomWebSocketAsync(created.roomId, request.category, request.engineMode,
                                                     request.mapIndex, request.mapTitle);
    co_return created.roomNo;
}

eng::Task<> RoomOperations::FillRoomWithServerBotsAsync(int roomUid) {
    // Gives up silently, with neither a request nor a log line.
    if (!_game.IsConnectedToGame() || roomUid == 0) co_return;
    const auto alive = _context.shared_from_this();
    const RpcArguments arguments{{"roomUid", std::to_string(roomUid)}};
    const std::string reply = co_await _game.CallRpcAsync("room_ai_fill", arguments);
    // Anything but an OK is logged as the server's raw reply.
    const std::string result = LuaLightParser::IsOk(reply) ? "Thành công" : reply;
    _context.Inbox.PostLog(eng::format("Nạp AI Bot Server cho phòng {0}: {1}", RoomIdOf(roomUid), result));
    co_await RefreshLobbyRoomsAsync();
}

// Runs in a fixed order: channel grant, connection, join, optional bot fill, then the two start
// requests. As the channel confirms nothing, true means that the packets were sent, not that the
// match has begun.
eng::Task<bool> RoomOperations::JoinRoomChannelAndStartAsync(int roomUid, bool autoFillBots,
                                                             bool autoStartMatch) {
    NetworkState& state = _context.State;
    if (!_game.IsConnectedToGame() || !state.ActiveCharacter || roomUid == 0) co_return false;
    const auto alive = _context.shared_from_this();
    // Copied before the first await, because the active character may change or be cleared while
    // this waits.
    const int characterId = state.ActiveCharacter->Id;
    state.ActiveRoomUid = roomUid;

    const std::optional<ChannelGrant> grant = co_await _game.RequestChannelAsync(ChannelTokenOf(roomUid));
    // No grant at all ends quietly here; a grant with a non-zero code is a refusal and is logged.
    if (!grant) co_return false;
    if (grant->code != 0) {
        _context.Inbox.PostLog(eng::format("Không lấy được kênh phòng 9533 (mã {0})", grant->code));
        co_return false;
    }

    // A server that names its own loopback address means the machine that it runs on.
    const std::string host =
        grant->host.empty() || grant->host == kLoopbackHost ? state.ServerHost : grant->host;
    // An exception from the connection or from a later step ends up as a log line and false, not
    // in the caller.
    try {
        co_await _channel.ConnectAsync(host, grant->port, characterId);
        co_await eng::delayMs(kBeforeJoinMs);
        co_await _channel.SendChannelPacketAsync(BuildJoinRoomPacket(roomUid));
        _context.Inbox.PostLog(
            eng::format("Đã vào phòng #{0} trên kênh {1}:{2}!", RoomIdOf(roomUid), host, grant->port));
        if (autoFillBots) {
            co_await eng::delayMs(kBeforeBotFillMs);
            // Awaited to its end, so the server has answered the fill before the first start
            // request goes out.
            co_await FillRoomWithServerBotsAsync(roomUid);
        }
        // The room is joined at this point, so leaving the match unstarted is a success too.
        if (!autoStartMatch) co_return true;
        co_await eng::delayMs(kBeforeFirstStartMs);
        co_await _channel.SendChannelPacketAsync(BuildChannelPacket(ChannelOpcode::FirstStartRequest));
        co_await eng::delayMs(kBeforeSecondStartMs);
        co_await _channel.SendChannelPacketAsync(BuildChannelPacket(ChannelOpcode::SecondStartRequest));
        co_return true;
    } catch (const std::exception& failure) {
        _context.Inbox.PostLog(std::string("Lỗi kênh 9533: ") + failure.what());
        co_return false;
    }
}

} // namespace lumivex
