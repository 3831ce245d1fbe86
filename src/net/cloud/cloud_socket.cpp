/*
 * Wraps one web socket so that a network error in a write stays inside and a stalled write can be
 * noticed. Sends pass through `IgnoreFailure` into `Watch`, which remembers one pending write and
 * when it began; `TrySendBinary` reads that to decide whether to drop its frame. A background loop
 * receives, feeds pongs to the meter and hands the remaining messages to the receiver.
 */
#include "net/cloud/cloud_socket.h"

#include "engine/clock.h"
#include "net/cloud/round_trip_meter.h"

#include <optional>
#include <utility>

namespace lumivex {
namespace {

constexpr int kWarmupGapsMs[] = {110, 140};
/// The main thread learns a frame late that a write has ended, so a write hangs only after both of these.
constexpr int kHangingAfterFrames = 2;
constexpr std::int64_t kHangingAfterTicks = 20'000'000;

eng::Task<> IgnoreFailure(eng::Task<> write, std::optional<eng::Reply<>> written = std::nullopt) {
    try {
        co_await write;
    } catch (const eng::NetworkError&) {
        // The owner sees the closed socket.
    }
    // Set after a failed write too, or else `SendText` would wait forever on a broken connection.
    if (written) written->set();
}

eng::Task<> ReceiveLoop(std::shared_ptr<eng::WebSocket> socket, std::shared_ptr<RoundTripMeter> meter,
                        CloudSocket::Receiver receiver) {
    try {
        for (;;) {
            std::optional<eng::WebSocketMessage> message = co_await socket->receive();
            if (!message) break;
            if (message->binary && RoundTripMeter::IsBinaryPong(eng::bytesOf(message->data))) {
                meter->TryMeasureBinaryPongRttOnSocketThread(eng::bytesOf(message->data));
                continue;
            }
            // A text message still goes on to the receiver after the measurement, unlike a binary
            // pong.
            if (!message->binary) meter->TryMeasureSocketThreadPongRtt(message->data);
            receiver(std::move(*message));
        }
    } catch (const eng::NetworkError&) {
        // The owner sees the closed socket.
    }
}

} // namespace

eng::Task<bool> CloudSocket::Open(std::string url, int timeoutMs) {
    // Keeps the web socket alive through the connect, even if this object is destroyed meanwhile.
    const std::shared_ptr<eng::WebSocket> socket = _socket;
    try {
        co_await socket->connect(url, timeoutMs);
        co_return true;
    } catch (const eng::NetworkError&) {
        co_return false;
    } catch (const eng::Cancelled&) {
        co_return false;
    }
}

void CloudSocket::StartReceiving(Receiver receiver) {
    // Captures the socket and the meter but not this object, so the loop can outlive it.
    auto loop = [socket = _socket, meter = _meter, receiver = std::move(receiver)] {
        return ReceiveLoop(socket, meter, receiver);
    };
    eng::runBackground(loop);
}

eng::Task<> CloudSocket::RunFastWsPingWarmupBurstAsync() {
    // Keeps this object alive between the pings, which start at about 0, 110 and 250 ms. A socket
    // that closes in between turns the remaining ones into no-ops.
    const std::shared_ptr<CloudSocket> self = shared_from_this();
    SendBinaryPing();
    for (const int gap : kWarmupGapsMs) {
        co_await eng::delayMs(gap);
        SendBinaryPing();
    }
}

eng::Task<> CloudSocket::SendText(std::string text) {
    if (!IsOpen()) co_return;
    // The task itself moves into `Watch`, so the caller waits for this reply instead.
    const eng::Reply<> written;
    Watch(IgnoreFailure(_socket->sendText(std::move(text)), written));
    co_await written;
}

void CloudSocket::SendBinaryPing() {
    if (IsOpen()) Watch(IgnoreFailure(_socket->sendBinary(_meter->BuildBinaryPing())));
}

bool CloudSocket::TrySendBinary(eng::ByteView bytes) {
    if (!IsOpen() || IsWriteHanging()) return false;
    Watch(IgnoreFailure(_socket->sendBinary(bytes)));
    return true;
}

void CloudSocket::CloseInBackground(std::string reason) {
    auto close = [socket = _socket, reason = std::move(reason)] {
        return socket->close(eng::WebSocket::kNormalClosure, reason);
    };
    eng::runBackground(close);
}

// Takes both limits together: a write begun in frame 100 can't count as hanging before frame 102,
// however long one frame lasts, nor before 20,000,000 ticks have passed, however fast the frames
// are.
bool CloudSocket::IsWriteHanging() const {
    return _watchedWrite && !_watchedWrite.done() &&
           eng::frameNumber() - _watchedSinceFrame >= kHangingAfterFrames &&
           eng::nanoTicks() - _watchedSinceTicks >= kHangingAfterTicks;
}

void CloudSocket::Watch(eng::Task<> write) {
    // A later write must not restart the clock of the pending one, or steady sending would hide a
    // hang.
    if (_watchedWrite && !_watchedWrite.done()) return;
    _watchedWrite = std::move(write);
    _watchedSinceFrame = eng::frameNumber();
    _watchedSinceTicks = eng::nanoTicks();
}

} // namespace lumivex
