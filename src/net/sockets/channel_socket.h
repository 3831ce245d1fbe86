#pragma once

#include "engine/store.h"
#include "engine/task.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace eng {
class TcpSocket;
}

namespace lumivex {

class NetworkContext;

/// The TCP connection to the server that hosts a socket room. Sends do nothing while it is closed; a failed
/// write fails the task.
class ChannelSocket {
public:
    explicit ChannelSocket(NetworkContext& context) : _context(context) {}
    ~ChannelSocket();

    bool IsConnected() const;
    /// Also true while the cloud room's socket is open.
    bool IsInChannelRoom() const;

    /// The battle does not wait for these two: a lost connection ends them quietly.
    eng::Task<> SendChannelPingAsync();
    /// `quickSlot` counts from 1.
    eng::Task<> SendChannelSkillActivateAsync(std::uint8_t quickSlot);

    /// Replaces the connection, exchanges seeds, logs the character in and starts receiving.
    eng::Task<> ConnectAsync(std::string host, int port, int characterId);
    eng::Task<> SendChannelPacketAsync(eng::Bytes plain);
    /// Leaves the cloud room too.
    void DisconnectChannelOnly();

private:
    eng::Task<> SendQuietly(eng::Bytes plain);

    NetworkContext& _context;
    std::shared_ptr<eng::TcpSocket> _socket;
    /// None until the handshake is done. It runs on over all frames of the connection.
    std::optional<std::uint32_t> _chanXorOut;
};

} // namespace lumivex
