/*
 * Feeds a RoundTripMeter with samples, failed probes and ping frames, and checks the ping it would
 * display. Socket and HTTP samples are smoothed differently, and samples taken on the main thread
 * count for less when a frame was slow or a socket is open. A new meter shows 24 until something
 * changes it.
 */
#include "net/cloud/round_trip_meter.h"

#include "engine/clock.h"

#include <gtest/gtest.h>

#include <vector>

using namespace lumivex;

namespace {

PingFrame PongOf(PingFrame ping) {
    ping[0] = 127;
    return ping;
}

TEST(RoundTripMeter, SmoothsSamples) {
    struct Case {
        const char* what;
        bool socket;
        std::vector<int> samples;
        int expected;
    };
    // Samples are applied in order to a fresh meter and only the last display is checked. In the
    // final case the 40 ends the run of suspicious samples, so the last 400 counts as the first of
    // a new run and the display stays at 40.
    const Case cases[]{
        {"the first socket sample is taken as it is", true, {80}, 80},
        {"samples are limited", true, {900}, 499},
        {"impossible samples are dropped", true, {1, 4001}, 24},
        {"one spike is filtered out", true, {60, 58, 200}, 59},
        {"it falls quickly", true, {100, 50}, 66},
        {"it rises slowly, once the window has filled", true, {20, 120, 120}, 28},
        {"a very high value is replaced", true, {480, 30}, 30},
        {"HTTP samples are blended", false, {120}, 66},
        {"two suspicious samples are dropped", false, {62, 400, 400}, 40},
        {"the third one counts", false, {62, 400, 400, 400}, 202},
        {"a good sample ends the run", false, {62, 400, 400, 40, 400}, 40},
    };
    for (const Case& test : cases) {
        RoundTripMeter meter;
        for (const int sample : test.samples)
            meter.RecordMeasuredPingSample(sample, test.socket, test.socket);
        EXPECT_EQ(meter.LastPingMs(), test.expected) << test.what;
    }
}

TEST(RoundTripMeter, DistrustsTheMainThread) {
    RoundTripMeter stalled;
    // After a frame of 0.2 seconds an HTTP sample of 120 shows as 22, whereas the table above
    // gives 66 for it on a fresh meter.
    stalled.BeginFrame(0.2f);
    stalled.RecordMeasuredPingSample(120, false, false);
    EXPECT_EQ(stalled.LastPingMs(), 22);

    RoundTripMeter meter;
    bool open = true;
    meter.AnySocketOpen = [&] { return open; };
    meter.RecordMeasuredPingSample(40, true, true);
    meter.RecordMeasuredPingSample(140, false, false);
    EXPECT_EQ(meter.LastPingMs(), 40);
    open = false;
    // The send time lies 140 ms in the past and the clock keeps running, so only a lower bound can
    // be checked.
    meter.TryMeasureMainThreadFallbackPongRtt(0, eng::unixMillis() - 140);
    EXPECT_GE(meter.LastPingMs(), 85);
}

TEST(RoundTripMeter, ThreeFailuresShowForOneFrame) {
    RoundTripMeter meter;
    meter.RecordFailedProbe();
    meter.RecordFailedProbe();
    EXPECT_EQ(meter.LastPingMs(), 24);
    meter.RecordFailedProbe();
    EXPECT_EQ(meter.LastPingMs(), 260);
    meter.BeginFrame(0.016f);
    EXPECT_EQ(meter.LastPingMs(), 22);
}

TEST(RoundTripMeter, MeasuresEachPingAtMostOnce) {
    RoundTripMeter meter;
    // The first byte marks a ping and the sequence number follows, low byte first. The 32 pings
    // built next push this one out, so its pong is refused.
    const PingFrame old = meter.BuildBinaryPing();
    EXPECT_EQ(old, (PingFrame{126, 1, 0, 0, 0}));
    PingFrame latest{};
    for (int i = 0; i < 32; ++i) latest = meter.BuildBinaryPing();
    // A failure display lasts until the next frame or the next accepted sample.
    const auto accepted = [&](const PingFrame& frame) {
        // Three failures bring up the failure display, so a changed value afterwards shows that
        // the frame was accepted.
        for (int i = 0; i < 3; ++i) meter.RecordFailedProbe();
        const int shown = meter.LastPingMs();
        meter.TryMeasureBinaryPongRttOnSocketThread(frame);
        return meter.LastPingMs() != shown;
    };
    EXPECT_FALSE(accepted(PongOf(old)));
    EXPECT_FALSE(accepted(latest));
    EXPECT_TRUE(accepted(PongOf(latest)));
    EXPECT_FALSE(accepted(PongOf(latest)));
}

TEST(RoundTripMeter, ScansSequenceNumbers) {
    // Zero stands for no usable number: a missing key, a quoted, negative or cut-off value and one
    // too large for an int all give it.
    const std::pair<const char*, int> cases[]{
        {R"({"seq" : 42})", 42},    {R"({"seq":-4})", 0}, {R"({"seq":"4"})", 0}, {R"({"seq":)", 0}, {"{}", 0},
        {R"("seq":99999999999)", 0}};
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(TryParseJsonIntFieldFast(text, "\"seq\""), expected) << text;
}

} // namespace
