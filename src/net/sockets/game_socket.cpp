#include "net/sockets/game_socket.h"

#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "net/network_context.h"
#include "net/sockets/ciphers.h"
#include "net/sockets/frame_transport.h"

#include <atomic>
#include <exception>
#include <map>
#include <mutex>
#include <utility>

namespace lumivex {

/// A reply that is given no value has timed out.
template <class T> using PendingReply = eng::Reply<std::optional<T>>;

struct GameSocket::Connection {
    explicit Connection(const DesCfb64::Block& key) : desIn(key), desOut(key) {}

    eng::TcpSocket socket;
    DesCfb64 desIn;  ///< the receive loop's
    DesCfb64 desOut; ///< the main thread's
    std::atomic<bool> closedHere{false};
};

/// Shared with the receive loop, which completes the requests on its own thread.
struct GameSocket::PendingRequests {
    std::mutex mutex;
    std::map<int, PendingReply<std::string>> rpcs;
    // The latest request of each kind. Completing it again, or before there is one, has no effect.
    PendingReply<int> createRoom;
    PendingReply<ChannelGrant> channel;
};

namespace {

constexpr int kConnectTimeoutMs = 5000;
constexpr int kRequestTimeoutMs = 5000;
constexpr const char* kNotConnectedReply = "ok = 0";
constexpr const char* kTimeoutReply = "ok = 0\nerror = \"timeout\"";

template <class T> eng::Task<> Expire(PendingReply<T> reply, int milliseconds) {
    co_await eng::delayMs(milliseconds);
    reply.set(std::nullopt);
}

/// Runs on the receive thread and touches no game state.
struct PacketHandler {
    GameSocket::PendingRequests& pending;
    const NetworkInbox& inbox;

    void operator()(std::monostate) const {}
    void operator()(StatusLine& line) const { inbox.PostLog(std::move(line.text)); }
    void operator()(RpcReply& reply) const {
        const std::lock_guard lock(pending.mutex);
        if (const auto waiting = pending.rpcs.find(reply.requestId); waiting != pending.rpcs.end())
            waiting->second.set(std::move(reply.text));
    }
    void operator()(ChannelGrant& grant) const {
        const std::lock_guard lock(pending.mutex);
        pending.channel.set(std::move(grant));
    }
    void operator()(const CreateRoomResult& result) const {
        const std::lock_guard lock(pending.mutex);
        pending.createRoom.set(result.roomUid);
    }
    void operator()(const WalletUpdate& wallet) const {
        inbox.Post([wallet](NetworkContext& context) {
            context.SyncWalletToGameSystems(wallet.gold, wallet.stars, wallet.stamps);
        });
    }
    void operator()(RoomListUpdate& update) const {
        inbox.Post([rooms = std::move(update)](NetworkContext& context) {
            context.State.Rooms = rooms;
            context.Events.OnRoomListUpdated.raise();
        });
    }
};

void HandleIncomingGamePacket(eng::ByteView payload, GameSocket::PendingRequests& pending,
                              const NetworkInbox& inbox) {
    GamePacket packet = ReadGamePacket(payload);
    std::visit(PacketHandler{pending, inbox}, packet);
}

eng::Task<> GameReceiveLoopAsync(std::shared_ptr<GameSocket::Connection> connection,
                                 std::shared_ptr<GameSocket::PendingRequests> pending, NetworkInbox inbox) {
    try {
        for (;;) {
            eng::Bytes payload = co_await ReadVleFrameRawAsync(connection->socket);
            if (payload.empty() || connection->closedHere) break;
            connection->desIn.ResetIv();
            connection->desIn.DecryptInPlace(payload);
            HandleIncomingGamePacket(payload, *pending, inbox);
        }
    } catch (const std::exception& failure) {
        if (!connection->closedHere)
            inbox.PostLog(std::string("Ngắt kết nối Game Server: ") + failure.what());
    }
}

} // namespace

GameSocket::GameSocket(NetworkContext& context)
    : _context(context), _pending(std::make_shared<PendingRequests>()) {}

GameSocket::~GameSocket() { Disconnect(); }

eng::Task<> GameSocket::ConnectAsync(std::string host, int port) {
    const auto alive = _context.shared_from_this();
    Disconnect();
    const auto connection = _connection = std::make_shared<Connection>(CurrentNetSettings().FixedDesKey);
    co_await connection->socket.connect(host, port, kConnectTimeoutMs);
    if (_connection != connection) throw eng::NetworkError("Socket closed");
    auto loop = [connection, pending = _pending, inbox = _context.Inbox] {
        return GameReceiveLoopAsync(connection, pending, inbox);
    };
    eng::runBackground(loop);
    _gameAuthed = true;
}

void GameSocket::Disconnect() {
    _gameAuthed = false;
    if (const std::shared_ptr<Connection> connection = std::exchange(_connection, nullptr)) {
        connection->closedHere = true;
        connection->socket.close();
    }
}

bool GameSocket::IsConnected() const { return _connection && _connection->socket.isOpen(); }

bool GameSocket::IsConnectedToGame() const { return SignedInCloud() || (IsConnected() && _gameAuthed); }

eng::Task<> GameSocket::SendGamePacketAsync(eng::Bytes plainPayload) {
    const std::shared_ptr<Connection> connection = _connection;
    if (!connection) co_return;
    connection->desOut.ResetIv();
    connection->desOut.EncryptInPlace(plainPayload);
    co_await WriteVleFrameRawAsync(connection->socket, plainPayload);
}

eng::Task<bool> GameSocket::TrySend(eng::Bytes plainPayload) {
    try {
        co_await SendGamePacketAsync(std::move(plainPayload));
        co_return true;
    } catch (const std::exception&) {
        co_return false;
    }
}

eng::Task<std::string> GameSocket::CallRpcAsync(std::string_view rpcName, const RpcArguments& arguments,
                                                int timeoutMs) {
    if (!IsConnectedToGame()) co_return kNotConnectedReply;
    const std::shared_ptr<PendingRequests> pending = _pending;
    const int requestId = ++_nextRpcId;
    const PendingReply<std::string> reply;
    {
        const std::lock_guard lock(pending->mutex);
        pending->rpcs.emplace(requestId, reply);
    }
    Expire<std::string>(reply, timeoutMs);
    const bool sent = co_await TrySend(BuildRpcPacket(requestId, rpcName, arguments));
    if (!sent) reply.set(kNotConnectedReply);
    const std::optional<std::string> text = co_await reply;
    {
        const std::lock_guard lock(pending->mutex);
        pending->rpcs.erase(requestId);
    }
    co_return text.value_or(kTimeoutReply);
}

eng::Task<int> GameSocket::RequestRoomAsync(eng::Bytes createRoomPacket) {
    const PendingReply<int> reply;
    {
        const std::lock_guard lock(_pending->mutex);
        _pending->createRoom = reply;
    }
    Expire<int>(reply, kRequestTimeoutMs);
    const bool sent = co_await TrySend(std::move(createRoomPacket));
    if (!sent) co_return 0;
    const std::optional<int> roomUid = co_await reply;
    co_return roomUid.value_or(0);
}

eng::Task<std::optional<ChannelGrant>> GameSocket::RequestChannelAsync(int channelToken) {
    const PendingReply<ChannelGrant> reply;
    {
        const std::lock_guard lock(_pending->mutex);
        _pending->channel = reply;
    }
    Expire<ChannelGrant>(reply, kRequestTimeoutMs);
    co_await SendGamePacketAsync(BuildChannelRequestPacket(channelToken));
    co_return co_await reply;
}

} // namespace lumivex
