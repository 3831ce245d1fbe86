#include "net/sockets/channel_socket.h"

#include "engine/clock.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "net/network_context.h"
#include "net/sockets/ciphers.h"
#include "net/sockets/frame_transport.h"
#include "net/sockets/game_packets.h"
#include "net/sockets/packet_codec.h"

#include <utility>

namespace lumivex {
namespace {

constexpr int kConnectTimeoutMs = 10000;

eng::Task<> ChannelReceiveLoopAsync(std::shared_ptr<eng::TcpSocket> socket, std::uint32_t chanXorIn,
                                    NetworkInbox inbox) {
    try {
        for (;;) {
            eng::Bytes payload = co_await ReadVleFrameRawAsync(*socket);
            if (payload.empty()) break;
            XorCodec::DecodeInPlace(payload, chanXorIn);
            if (payload.size() < sizeof(ChannelOpcode)) continue;
            const auto opcode = static_cast<std::uint16_t>(LxPacketReader(payload).ReadShort());
            if (IsBattleStartOpcode(opcode))
                inbox.Post([opcode](NetworkContext& context) {
                    context.Events.OnChannelBattleStarted.raise(opcode);
                });
            else if (ChannelOpcode{opcode} == ChannelOpcode::RoomEntered)
                inbox.PostLog("Channel 9533: Vào phòng thành công (Packet 16).");
        }
    } catch (const eng::NetworkError&) {
        // The manager sees the closed socket.
    }
}

} // namespace

ChannelSocket::~ChannelSocket() {
    if (_socket) _socket->close();
}

bool ChannelSocket::IsConnected() const { return _socket && _socket->isOpen(); }

bool ChannelSocket::IsInChannelRoom() const {
    const LumivexCloudOnlineService* const cloud = LumivexCloudOnlineService::Instance();
    return (cloud && cloud->IsRoomWsConnected()) || IsConnected();
}

eng::Task<> ChannelSocket::ConnectAsync(std::string host, int port, int characterId) {
    const auto alive = _context.shared_from_this();
    const NetSettings settings = CurrentNetSettings();
    DisconnectChannelOnly();
    const auto socket = _socket = std::make_shared<eng::TcpSocket>();
    co_await socket->connect(host, port, kConnectTimeoutMs);

    // Each side sends its seed under a fixed state of its own, which is then thrown away.
    eng::Bytes clientSeed(1, settings.ClientSeedByte);
    std::uint32_t handshakeState = settings.ClientOutXorInit;
    XorCodec::EncodeInPlace(clientSeed, handshakeState);
    co_await WriteVleFrameRawAsync(*socket, clientSeed);
    eng::Bytes serverSeed = co_await ReadVleFrameRawAsync(*socket);
    if (_socket != socket) throw eng::NetworkError("Socket closed");
    if (serverSeed.empty()) throw eng::NetworkError("Empty handshake");
    handshakeState = settings.ClientInXorInit;
    XorCodec::DecodeInPlace(serverSeed, handshakeState);

    _chanXorOut = XorCodec::SeedState(settings.ClientSeedByte);
    co_await SendChannelPacketAsync(BuildChannelLoginPacket(characterId));
    auto loop = [socket, chanXorIn = XorCodec::SeedState(serverSeed[0]), inbox = _context.Inbox] {
        return ChannelReceiveLoopAsync(socket, chanXorIn, inbox);
    };
    eng::runBackground(loop);
}

eng::Task<> ChannelSocket::SendChannelPacketAsync(eng::Bytes plain) {
    const std::shared_ptr<eng::TcpSocket> socket = _socket;
    if (!socket || !_chanXorOut) co_return;
    // A payload that the frame writer refuses must not advance the cipher.
    if (plain.size() <= kMaxFramePayload) XorCodec::EncodeInPlace(plain, *_chanXorOut);
    co_await WriteVleFrameRawAsync(*socket, plain);
}

eng::Task<> ChannelSocket::SendQuietly(eng::Bytes plain) {
    try {
        if (IsConnected()) co_await SendChannelPacketAsync(std::move(plain));
    } catch (const eng::NetworkError&) {
        // `IsInChannelRoom` follows the socket.
    }
}

eng::Task<> ChannelSocket::SendChannelPingAsync() {
    return SendQuietly(BuildChannelPingPacket(eng::milliTicks()));
}

eng::Task<> ChannelSocket::SendChannelSkillActivateAsync(std::uint8_t quickSlot) {
    return SendQuietly(BuildSkillActivatePacket(quickSlot));
}

void ChannelSocket::DisconnectChannelOnly() {
    if (LumivexCloudOnlineService* const cloud = LumivexCloudOnlineService::Instance())
        cloud->Room().DisconnectRoomWebSocket(true);
    _chanXorOut.reset();
    if (const std::shared_ptr<eng::TcpSocket> socket = std::exchange(_socket, nullptr)) socket->close();
}

} // namespace lumivex
