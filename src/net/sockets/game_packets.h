#pragma once

#include "engine/store.h"
#include "net/network_state.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

/// The plain payloads of the game socket and the channel socket.
namespace lumivex {

// The game socket

enum class GameOpcode : std::uint32_t {
    Rpc = 0,
    EnterLobby = 1,
    Channel = 3,
    MapsSynchronized = 30,
    Wallet = 32,
    RoomListRequest = 36,
    CreateRoom = 38,
    RoomList = 51,
    CreateRoomResult = 54,
};

using RpcArguments = std::vector<std::pair<std::string, std::string>>;

eng::Bytes BuildRpcPacket(int requestId, std::string_view rpcName, const RpcArguments& arguments);
eng::Bytes BuildEnterLobbyPacket(std::int64_t characterId);
eng::Bytes BuildChannelRequestPacket(int channelToken);
eng::Bytes BuildRoomListRequestPacket();
eng::Bytes BuildCreateRoomPacket(std::string_view roomName, std::int64_t levelId, int gameType,
                                 int maxPlayers);

/// A wallet value that a text does not carry.
inline constexpr int kAbsentAmount = -1;

struct RpcReply {
    int requestId = 0;
    std::string text;
};
struct StatusLine {
    std::string text;
};
struct ChannelGrant {
    int code = 0;     ///< 0 is granted
    std::string host; ///< empty stands for `ServerHost`
    int port = 9533;
};
struct WalletUpdate {
    int gold = kAbsentAmount, stars = kAbsentAmount, stamps = kAbsentAmount;
};
struct CreateRoomResult {
    int roomUid = 0; ///< 0 when refused
};
using RoomListUpdate = std::vector<LobbyRoomEntry>;
/// `std::monostate` is a packet with an unknown opcode.
using GamePacket = std::variant<std::monostate, RpcReply, StatusLine, ChannelGrant, WalletUpdate,
                                RoomListUpdate, CreateRoomResult>;

/// Never fails: what a short packet lacks reads as 0 or as empty.
GamePacket ReadGamePacket(eng::ByteView payload);

// The channel socket

enum class ChannelOpcode : std::uint16_t {
    Login = 0,
    JoinRoom = 2,
    FirstStartRequest = 10,
    RoomEntered = 16,
    SecondStartRequest = 100,
    Ping = 104,
    SkillActivate = 136,
};

/// The server announces the start with one of three opcodes.
constexpr bool IsBattleStartOpcode(int opcode) { return opcode == 102 || opcode == 103 || opcode == 106; }

/// A packet without fields.
eng::Bytes BuildChannelPacket(ChannelOpcode opcode);
eng::Bytes BuildChannelLoginPacket(int characterId);
eng::Bytes BuildJoinRoomPacket(int roomUid);
eng::Bytes BuildChannelPingPacket(std::int32_t milliTicks);
eng::Bytes BuildSkillActivatePacket(std::uint8_t quickSlot);

} // namespace lumivex
