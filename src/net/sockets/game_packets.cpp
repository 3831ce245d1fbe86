#include "net/sockets/game_packets.h"

#include "engine/text.h"
#include "net/sockets/lua_light_parser.h"
#include "net/sockets/packet_codec.h"

namespace lumivex {
namespace {

constexpr std::size_t kNameFieldSize = 64;
constexpr std::size_t kMapNameFieldSize = 256;
constexpr std::size_t kUnusedRoomFlagBytes = 5;
constexpr std::size_t kUnusedRoomTextSize = 128;

LxPacketWriter Begin(GameOpcode opcode) {
    return LxPacketWriter().WriteByte(static_cast<std::uint8_t>(opcode));
}
LxPacketWriter Begin(ChannelOpcode opcode) {
    return LxPacketWriter().WriteShort(static_cast<std::int16_t>(opcode));
}

RpcReply ReadRpcReply(LxPacketReader& reader) {
    const int requestId = reader.ReadInt();
    return {requestId, reader.ReadString()};
}

ChannelGrant ReadChannelGrant(LxPacketReader& reader) {
    ChannelGrant grant{.code = reader.ReadInt()};
    if (grant.code != 0) return grant;
    reader.ReadInt();
    grant.port = static_cast<std::uint16_t>(reader.ReadShort());
    std::string host = reader.ReadString();
    if (!eng::blank(host) && host != "0.0.0.0") grant.host = std::move(host);
    return grant;
}

WalletUpdate ReadWallet(LxPacketReader& reader) {
    const std::string text = reader.ReadString();
    return {.gold = LuaLightParser::ExtractInt(text, "gp", kAbsentAmount),
            .stars = LuaLightParser::ExtractInt(text, "mb", kAbsentAmount),
            .stamps = LuaLightParser::ExtractInt(text, "tb",
                                                 LuaLightParser::ExtractInt(text, "tk", kAbsentAmount))};
}

RoomListUpdate ReadRoomList(LxPacketReader& reader) {
    RoomListUpdate rooms;
    while (const int roomUid = reader.ReadInt()) {
        LobbyRoomEntry& room = rooms.emplace_back();
        room.RoomUid = roomUid;
        room.RoomState = reader.ReadByte();
        room.RoomName = reader.ReadSizedCString(kNameFieldSize);
        room.MapName = reader.ReadSizedCString(kMapNameFieldSize);
        room.GameType = reader.ReadByte();
        room.HostName = reader.ReadSizedCString(kNameFieldSize);
        room.UsePassword = reader.ReadBool();
        room.MaxPlayers = reader.ReadByte();
        room.CurrentPlayers = reader.ReadByte();
        room.LevelId = reader.ReadLong();
        reader.ReadSizedCString(kUnusedRoomFlagBytes + kUnusedRoomTextSize + 1);
    }
    return rooms;
}

CreateRoomResult ReadCreateRoomResult(LxPacketReader& reader) {
    const int code = reader.ReadInt();
    return {code == 0 ? reader.ReadInt() : 0};
}

} // namespace

eng::Bytes BuildRpcPacket(int requestId, std::string_view rpcName, const RpcArguments& arguments) {
    LxPacketWriter writer = Begin(GameOpcode::Rpc);
    writer.WriteInt(requestId).WriteString(rpcName);
    for (const auto& argument : arguments) writer.WriteString(argument.first).WriteString(argument.second);
    return writer.WriteString("").ToArray();
}

eng::Bytes BuildEnterLobbyPacket(std::int64_t characterId) {
    return Begin(GameOpcode::EnterLobby).WriteLong(characterId).WriteString("").ToArray();
}

eng::Bytes BuildChannelRequestPacket(int channelToken) {
    return Begin(GameOpcode::Channel).WriteInt(channelToken).ToArray();
}

eng::Bytes BuildRoomListRequestPacket() { return Begin(GameOpcode::RoomListRequest).ToArray(); }

eng::Bytes BuildCreateRoomPacket(std::string_view roomName, std::int64_t levelId, int gameType,
                                 int maxPlayers) {
    // The constant fields are room options that this client never changes.
    LxPacketWriter writer = Begin(GameOpcode::CreateRoom);
    writer.WriteString(roomName).WriteByte(0).WriteString("").WriteLong(levelId);
    writer.WriteByte(static_cast<std::uint8_t>(gameType)).WriteByte(static_cast<std::uint8_t>(maxPlayers));
    writer.WriteShort(5).WriteByte(1).WriteByte(0).WriteByte(1).WriteByte(0).WriteString("").WriteByte(0);
    return writer.ToArray();
}

GamePacket ReadGamePacket(eng::ByteView payload) {
    LxPacketReader reader(payload);
    switch (static_cast<GameOpcode>(reader.ReadPacketOpcode())) {
    case GameOpcode::Rpc:
        return ReadRpcReply(reader);
    case GameOpcode::EnterLobby:
        return StatusLine{eng::format("Đã vào Sảnh Chính với nhân vật ID={0}", reader.ReadLong())};
    case GameOpcode::Channel:
        return ReadChannelGrant(reader);
    case GameOpcode::MapsSynchronized:
        return StatusLine{eng::format("Đã đồng bộ {0} bản đồ từ Server 9532.", reader.ReadInt())};
    case GameOpcode::Wallet:
        return ReadWallet(reader);
    case GameOpcode::RoomList:
        return ReadRoomList(reader);
    case GameOpcode::CreateRoomResult:
        return ReadCreateRoomResult(reader);
    default:
        return std::monostate();
    }
}

eng::Bytes BuildChannelPacket(ChannelOpcode opcode) { return Begin(opcode).ToArray(); }

eng::Bytes BuildChannelLoginPacket(int characterId) {
    return Begin(ChannelOpcode::Login).WriteInt(characterId).WriteLong(characterId).ToArray();
}

eng::Bytes BuildJoinRoomPacket(int roomUid) {
    LxPacketWriter writer = Begin(ChannelOpcode::JoinRoom);
    return writer.WriteInt(RoomIdOf(roomUid))
        .WriteString("")
        .WriteInt(ChannelTokenOf(roomUid))
        .WriteByte(1)
        .ToArray();
}

eng::Bytes BuildChannelPingPacket(std::int32_t milliTicks) {
    return Begin(ChannelOpcode::Ping).WriteInt(milliTicks).ToArray();
}

eng::Bytes BuildSkillActivatePacket(std::uint8_t quickSlot) {
    return Begin(ChannelOpcode::SkillActivate).WriteByte(quickSlot).ToArray();
}

} // namespace lumivex
