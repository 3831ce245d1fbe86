#pragma once

#include "engine/task.h"
#include "net/sockets/game_packets.h"

#include <memory>
#include <optional>
#include <string>

namespace lumivex {

class NetworkContext;

/// The older TCP connection to the game server. The game itself never opens it. Sends do nothing while it is
/// closed; a failed write fails the task.
class GameSocket {
public:
    static constexpr int kRpcTimeoutMs = 6000;

    explicit GameSocket(NetworkContext& context);
    ~GameSocket();

    /// Connects, starts receiving and counts as logged in; the protocol has no login exchange. Throws
    /// `eng::NetworkError`.
    eng::Task<> ConnectAsync(std::string host, int port);
    void Disconnect();
    void MarkAuthed() { _gameAuthed = true; }
    bool IsConnected() const;
    /// Signed in to the cloud service, or connected and logged in here.
    bool IsConnectedToGame() const;

    eng::Task<> SendGamePacketAsync(eng::Bytes plainPayload);
    /// The server's reply, or one that reads as not ok when it is unreachable or late.
    eng::Task<std::string> CallRpcAsync(std::string_view rpcName, const RpcArguments& arguments,
                                        int timeoutMs = kRpcTimeoutMs);
    /// Sends a create-room packet. The new room's uid; 0 when refused or not answered within five seconds.
    eng::Task<int> RequestRoomAsync(eng::Bytes createRoomPacket);
    /// None when not answered within five seconds.
    eng::Task<std::optional<ChannelGrant>> RequestChannelAsync(int channelToken);

    struct Connection;
    struct PendingRequests;

private:
    /// False when the write failed.
    eng::Task<bool> TrySend(eng::Bytes plainPayload);

    NetworkContext& _context;
    std::shared_ptr<Connection> _connection;
    std::shared_ptr<PendingRequests> _pending;
    bool _gameAuthed = false;
    int _nextRpcId = 1;
};

} // namespace lumivex
