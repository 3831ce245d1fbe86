#pragma once

#include "net/socket_message.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace lumivex {

using PingFrame = std::array<std::uint8_t, kPingFrameSize>;

/// The digits after the first occurrence of the token and any spaces and colons; 0 without any, or when they
/// do not fit.
int TryParseJsonIntFieldFast(std::string_view json, std::string_view keyToken);

/// Matches pongs to pings, and filters and smooths the samples into the round trip that the player sees.
/// Socket threads and the main thread use it at once.
class RoundTripMeter {
public:
    /// Asked on the main thread only.
    std::function<bool()> AnySocketOpen;

    int LastPingMs() const { return _lastPingMs; }

    // From any thread.
    int AllocatePingSequenceAndStampNow();
    PingFrame BuildBinaryPing();
    std::string BuildTrackedPingJson();
    static bool IsBinaryPong(std::span<const std::uint8_t> message);
    void TryMeasureBinaryPongRttOnSocketThread(std::span<const std::uint8_t> message);
    void TryMeasureSocketThreadPongRtt(std::string_view rawJson);
    /// With either flag false it must be called on the main thread.
    void RecordMeasuredPingSample(int rawRttMs, bool measuredOnSocketThread, bool isWebSocketBinarySample);

    // Main thread.
    void BeginFrame(float unscaledDt);
    void TryMeasureMainThreadFallbackPongRtt(int seq, std::int64_t clientTs);
    void RecordFailedProbe();

private:
    static constexpr int kRingSize = 32;
    static constexpr int kWindowSize = 4;

    /// The send time of that ping, at most once.
    std::optional<std::int64_t> ConsumePing(int seq);
    void MeasureOnSocketThread(int seq, std::int64_t nowTicks);
    int SmoothSocketSample(int sample);
    std::optional<int> SmoothOtherSample(int sample);

    std::atomic<int> _nextPingSeq{0};
    std::array<std::atomic<int>, kRingSize> _pingSentSeqs{};
    std::array<std::atomic<std::int64_t>, kRingSize> _pingSentTicks{};

    std::mutex _windowMutex;
    std::array<int, kWindowSize> _wsWireRttWindow{};
    int _wsWireRttWindowCount = 0;
    int _wsWireRttWindowCursor = 0;

    std::atomic<bool> _hasLiveWsPingSample{false};
    std::atomic<int> _consecutiveHighPingSamples{0};
    std::atomic<int> _consecutivePingFailures{0};
    std::atomic<int> _smoothedPingAtomicMs{22};
    std::atomic<int> _lastPingMs{24};
    double _lastHeavyFrameSpikeRealtime = -10;
};

} // namespace lumivex
