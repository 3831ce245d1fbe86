/*
 * Measures the network delay by stamping numbered pings with their send time, matching pongs to
 * them and smoothing the results into one ping value. The socket thread measures a pong where it
 * can, and the main thread is the fallback; whichever claims the ring entry first gets the sample.
 * Both routes meet in RecordMeasuredPingSample, which rejects doubtful samples and picks one of
 * two smoothers. The result goes into an atomic, from which BeginFrame refreshes the last ping.
 */
#include "net/cloud/round_trip_meter.h"

#include "engine/clock.h"
#include "engine/store.h"
#include "net/cloud/json_message.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace lumivex {
namespace {

// Can never equal a real sequence number, since those that ConsumePing accepts start at 1.
constexpr int kConsumed = -1;

// Raw values outside 2 to 4000 ms are discarded, and the rest are clamped to the sample range: 900
// ms counts as 499.
constexpr int kMinRawMs = 2;
constexpr int kMaxRawMs = 4000;
constexpr int kMinSampleMs = 4;
constexpr int kMaxSampleMs = 499;
/// A larger smoothed value is replaced by the next sample, not blended with it.
constexpr int kMaxBlendedMs = 449;

constexpr float kHeavyFrameSeconds = 0.11f;
constexpr double kDistrustAfterHeavyFrameSeconds = 0.9;
constexpr int kMaxProtectedPingMs = 249;

// The two weights add up to 1, so the filtered value lies between the two smallest samples.
constexpr float kSmallestWeight = 0.72f;
constexpr float kSecondSmallestWeight = 0.28f;
constexpr float kRiseRate = 0.28f;
constexpr float kFallRate = 0.68f;
constexpr float kOtherSampleRate = 0.45f;

constexpr int kSuspiciousSampleMs = 340;
constexpr int kMaxGoodPingMs = 150;
constexpr int kSuspiciousSamplesBelieved = 3;
constexpr int kFailuresShown = 3;
constexpr int kFailurePingMs = 260;

// In the default rounding mode halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4.
int RoundHalfEven(float value) { return static_cast<int>(std::nearbyint(value)); }

int Blend(int current, int target, float rate) {
    const float blended = static_cast<float>(current) + static_cast<float>(target - current) * rate;
    return std::clamp(RoundHalfEven(blended), kMinSampleMs, kMaxSampleMs);
}

bool CanBlendFrom(int current) { return current >= 1 && current <= kMaxBlendedMs; }

int ElapsedMs(std::int64_t sentTicks, std::int64_t nowTicks) {
    // Ticks are nanoseconds. The cap of 8000 ms keeps the conversion to int in range, yet lies
    // above kMaxRawMs, so an overdue pong is still discarded later.
    const float elapsed = std::min(static_cast<float>(nowTicks - sentTicks) / 1e6f, 2.0f * kMaxRawMs);
    return std::max(RoundHalfEven(elapsed), kMinSampleMs);
}

} // namespace

// Reads the number after the first `keyToken` without parsing the JSON: `"seq": 42` gives 42. A
// missing key, a negative number or a value that is no int gives 0, which ConsumePing rejects.
int TryParseJsonIntFieldFast(std::string_view json, std::string_view keyToken) {
    const std::size_t key = json.find(keyToken);
    if (key == std::string_view::npos) return 0;
    const std::size_t digits = json.find_first_not_of(" :", key + keyToken.size());
    if (digits == std::string_view::npos || json[digits] == '-') return 0;
    int value = 0;
    std::from_chars(json.data() + digits, json.data() + json.size(), value);
    return value;
}

int RoundTripMeter::AllocatePingSequenceAndStampNow() {
    int seq = ++_nextPingSeq;
    if (seq < 1) seq = ++_nextPingSeq;
    // The mask works as a remainder only while kRingSize is a power of two. A ping that is
    // kRingSize numbers newer reuses the slot, and the older pong then no longer matches.
    const int slot = seq & (kRingSize - 1);
    // The time goes in before the number, because the number is what ConsumePing matches.
    _pingSentTicks[slot] = eng::nanoTicks();
    _pingSentSeqs[slot] = seq;
    return seq;
}

PingFrame RoundTripMeter::BuildBinaryPing() {
    const auto seq = static_cast<std::uint32_t>(AllocatePingSequenceAndStampNow());
    PingFrame frame{kFrameKindPing};
    // Lowest byte first, after the kind byte: 258 is sent as 2, 1, 0, 0.
    for (int i = 0; i < 4; ++i) frame[1 + i] = static_cast<std::uint8_t>(seq >> (8 * i));
    return frame;
}

std::string RoundTripMeter::BuildTrackedPingJson() {
    return ClientMessageJson(
        SocketPing{.seq = AllocatePingSequenceAndStampNow(), .clientTs = eng::unixMillis()});
}

std::optional<std::int64_t> RoundTripMeter::ConsumePing(int seq) {
    if (seq < 1) return std::nullopt;
    const int slot = seq & (kRingSize - 1);
    const std::int64_t sentTicks = _pingSentTicks[slot];
    // The exchange succeeds only once per number, so a pong that reaches both threads, or arrives
    // twice, gives a single sample.
    if (!_pingSentSeqs[slot].compare_exchange_strong(seq, kConsumed)) return std::nullopt;
    return sentTicks;
}

void RoundTripMeter::MeasureOnSocketThread(int seq, std::int64_t nowTicks) {
    const std::optional<std::int64_t> sent = ConsumePing(seq);
    if (sent && *sent > 0 && *sent < nowTicks)
        RecordMeasuredPingSample(ElapsedMs(*sent, nowTicks), true, true);
}

bool RoundTripMeter::IsBinaryPong(std::span<const std::uint8_t> message) {
    return message.size() == PingFrame().size() && message[0] == kFrameKindPong;
}

void RoundTripMeter::TryMeasureBinaryPongRttOnSocketThread(std::span<const std::uint8_t> message) {
    if (IsBinaryPong(message))
        MeasureOnSocketThread(eng::ByteReader(message).at<std::int32_t>(1), eng::nanoTicks());
}

void RoundTripMeter::TryMeasureSocketThreadPongRtt(std::string_view rawJson) {
    if (rawJson.find("\"pong\"") == std::string_view::npos) return;
    MeasureOnSocketThread(TryParseJsonIntFieldFast(rawJson, "\"seq\""), eng::nanoTicks());
}

void RoundTripMeter::TryMeasureMainThreadFallbackPongRtt(int seq, std::int64_t clientTs) {
    if (seq > 0) {
        const std::optional<std::int64_t> sent = ConsumePing(seq);
        // Already measured or overwritten, so the client timestamp must not produce a second
        // sample.
        if (!sent) return;
        if (*sent > 0) return RecordMeasuredPingSample(ElapsedMs(*sent, eng::nanoTicks()), false, false);
    }
    if (clientTs < 1) return;
    const std::int64_t elapsed = eng::unixMillis() - clientTs;
    // The wall clock can be set while the ping is under way, so implausible differences are
    // dropped, which also keeps the cast in range.
    if (elapsed >= 1 && elapsed < kMaxRawMs)
        RecordMeasuredPingSample(static_cast<int>(elapsed), false, false);
}

void RoundTripMeter::RecordMeasuredPingSample(int rawRttMs, bool measuredOnSocketThread,
                                              bool isWebSocketBinarySample) {
    if (rawRttMs < kMinRawMs || rawRttMs > kMaxRawMs) return;
    // Once the socket has delivered a sample, other sources count only while no socket is open.
    if (!isWebSocketBinarySample && _hasLiveWsPingSample && AnySocketOpen && AnySocketOpen()) return;
    if (!measuredOnSocketThread) {
        // A stall of the main thread would be measured as network delay.
        const bool afterStall =
            eng::realSeconds() - _lastHeavyFrameSpikeRealtime < kDistrustAfterHeavyFrameSeconds;
        if (afterStall && _lastPingMs >= 1 && _lastPingMs <= kMaxProtectedPingMs) return;
    }
    // Reset before smoothing, because even a sample that is held back as suspicious proves that an
    // answer came.
    _consecutivePingFailures = 0;

    const int sample = std::clamp(rawRttMs, kMinSampleMs, kMaxSampleMs);
    const std::optional<int> smoothed =
        isWebSocketBinarySample ? SmoothSocketSample(sample) : SmoothOtherSample(sample);
    if (!smoothed) return;
    _smoothedPingAtomicMs = *smoothed;
    _lastPingMs = *smoothed;
}

// Puts the sample into a ring of recent ones and filters that. Under three samples the smallest is
// used; sorted values of 40, 50 and 90 give 0.72 * 40 + 0.28 * 50, rounded to 43. The sort works
// on a copy, outside the lock.
int RoundTripMeter::SmoothSocketSample(int sample) {
    std::array<int, kWindowSize> sorted;
    int count = 0;
    bool hadSample = false;
    {
        const std::lock_guard lock(_windowMutex);
        hadSample = _hasLiveWsPingSample.exchange(true);
        _wsWireRttWindow[_wsWireRttWindowCursor] = sample;
        _wsWireRttWindowCursor = (_wsWireRttWindowCursor + 1) % kWindowSize;
        count = _wsWireRttWindowCount = std::min(_wsWireRttWindowCount + 1, kWindowSize);
        sorted = _wsWireRttWindow;
    }
    // Queues only ever add delay, so the smallest samples are closest to the wire.
    std::sort(sorted.begin(), sorted.begin() + count);
    const int filtered = count < 3 ? sorted[0]
                                   : RoundHalfEven(kSmallestWeight * static_cast<float>(sorted[0]) +
                                                   kSecondSmallestWeight * static_cast<float>(sorted[1]));
    const int current = _smoothedPingAtomicMs;
    // The first socket sample replaces a value from another source instead of being blended with
    // it.
    if (!hadSample || !CanBlendFrom(current)) return filtered;
    // Falls faster than it rises: from 100 towards 200 gives 128, but from 200 towards 100 gives
    // 132.
    return Blend(current, filtered, filtered > current ? kRiseRate : kFallRate);
}

std::optional<int> RoundTripMeter::SmoothOtherSample(int sample) {
    int current = _smoothedPingAtomicMs;
    if (current < 1) current = _lastPingMs;
    if (sample >= kSuspiciousSampleMs && current >= 1 && current <= kMaxGoodPingMs) {
        // With a ping of 80, two samples of 400 in a row are ignored and the third is blended,
        // giving 224. That is above kMaxGoodPingMs, so the next high sample is believed at once.
        if (++_consecutiveHighPingSamples < kSuspiciousSamplesBelieved) return std::nullopt;
    } else {
        _consecutiveHighPingSamples = 0;
        if (!CanBlendFrom(current)) return sample;
    }
    return Blend(current, sample, kOtherSampleRate);
}

void RoundTripMeter::BeginFrame(float unscaledDt) {
    if (unscaledDt > kHeavyFrameSeconds) _lastHeavyFrameSpikeRealtime = eng::realSeconds();
    // Zero means that there is no smoothed value yet, so the last ping is kept.
    if (const int smoothed = _smoothedPingAtomicMs; smoothed > 0) _lastPingMs = smoothed;
}

void RoundTripMeter::RecordFailedProbe() {
    // From the third failure in a row the ping is raised to 260; a value that is already higher
    // stays.
    if (++_consecutivePingFailures >= kFailuresShown && _lastPingMs < kFailurePingMs)
        _lastPingMs = kFailurePingMs;
}

} // namespace lumivex
