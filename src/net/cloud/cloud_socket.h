#pragma once

#include "engine/network.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace lumivex {

class RoundTripMeter;

/// One connection of the lobby or of a room. Each has its own queue of writes, so a write that hangs on a
/// dead connection never delays the next connection. Main thread only; no failure reaches the caller.
class CloudSocket : public std::enable_shared_from_this<CloudSocket> {
public:
    /// Runs on the network thread and may only post to the main thread.
    using Receiver = std::function<void(eng::WebSocketMessage)>;

    explicit CloudSocket(std::shared_ptr<RoundTripMeter> meter) : _meter(std::move(meter)) {}

    /// The address carries the token, so the reason of a failure is not kept.
    eng::Task<bool> Open(std::string url, int timeoutMs);
    bool IsOpen() const { return _socket->isOpen(); }
    /// The HTTP status with which the service refused the handshake, else 0.
    int RefusalStatus() const { return _socket->refusalStatus(); }
    const std::string& RefusalBody() const { return _socket->refusalBody(); }
    /// Receives until the connection ends. Pongs are measured on the network thread; binary ones end there.
    void StartReceiving(Receiver receiver);
    /// Three pings in quick succession, so that the shown round trip settles at once.
    eng::Task<> RunFastWsPingWarmupBurstAsync();

    /// Ends when the text was written or the write failed.
    eng::Task<> SendText(std::string text);
    void SendBinaryPing();
    /// For state that the next frame replaces: dropped, not queued, behind a write that hangs. Tells whether
    /// it was sent.
    bool TrySendBinary(eng::ByteView bytes);

    /// Without a handshake.
    void Drop() { _socket->drop(); }
    /// Writes what is queued and closes within one second. The program waits for it when it ends.
    void CloseInBackground(std::string reason);

private:
    bool IsWriteHanging() const;
    void Watch(eng::Task<> write);

    std::shared_ptr<RoundTripMeter> _meter;
    const std::shared_ptr<eng::WebSocket> _socket = std::make_shared<eng::WebSocket>();
    /// One write at a time is watched; those behind it cannot overtake it.
    eng::Task<> _watchedWrite;
    int _watchedSinceFrame = 0;
    std::int64_t _watchedSinceTicks = 0;
};

} // namespace lumivex
