/*
 * Times the round trip to the service and brings lost sockets back. `Step` gathers frame time and,
 * at a cadence set by the connection state, calls `Probe`, which pings over the room socket, else
 * the lobby socket, else HTTP. HTTP timings reach the meter through `RecordHttpSample`.
 * `PingOnlineServerAsync` stands apart from the timers and also copies the reply's live settings
 * into the shared state.
 */
#include "net/cloud/cloud_ping.h"

#include "engine/clock.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/cloud_records.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/round_trip_meter.h"

#include <algorithm>
#include <cmath>
#include <exception>

namespace lumivex {
namespace {

constexpr float kRejoinSeconds = 1.5f;
constexpr float kRoomProbeSeconds = 2.5f;
constexpr float kLobbyProbeSeconds = 4.5f;
constexpr float kHttpProbeSeconds = 3.5f;
constexpr float kHeartbeatSeconds = 22;

constexpr float kMaxFrameCompensationMs = 28;
constexpr float kMinHttpSampleMs = 8;

} // namespace

bool CloudPing::AnySocketOpen() const { return _room.IsRoomWsConnected() || _lobby.IsLobbyWsConnected(); }

void CloudPing::Step(float dt) {
    // The first match wins, so a lost room is retried every 1.5 s even while the lobby is open.
    const float cadence = _room.IsLost()                ? kRejoinSeconds
                          : _room.IsRoomWsConnected()   ? kRoomProbeSeconds
                          : _lobby.IsLobbyWsConnected() ? kLobbyProbeSeconds
                                                        : kHttpProbeSeconds;
    _wsPingProbeTimer += dt;
    if (_wsPingProbeTimer >= cadence) {
        // Set to zero, not reduced by the cadence, so a 10 s frame causes one probe and no burst
        // of catch-up probes.
        _wsPingProbeTimer = 0;
        _wsHeartbeatTimer = 0;
        Probe();
    }

    // Every probe restarts this timer, so it fires only after a very long frame, such as a return from a
    // pause.
    _wsHeartbeatTimer += dt;
    // A 25 s frame probes above, then counts 25 s here and passes the limit of 22 in the same
    // step.
    if (_wsHeartbeatTimer < kHeartbeatSeconds) return;
    _wsHeartbeatTimer = 0;
    if (_lobby.IsLobbyWsConnected())
        _lobby.SendBinaryWsPing();
    else
        _lobby.ConnectLobbyWebSocketAsync();
}

void CloudPing::Probe() {
    if (_room.IsLost()) _room.RejoinAsync();
    if (_room.IsRoomWsConnected())
        _room.SendBinaryWsPing();
    else if (_lobby.IsLobbyWsConnected())
        _lobby.SendBinaryWsPing();
    else
        ProbeHttpPingLightweightAsync();
    // In a room, too: without it the player is offline to his friends.
    if (!_lobby.IsLobbyWsConnected()) _lobby.ConnectLobbyWebSocketAsync();
}

void CloudPing::RecordHttpSample(std::int64_t startTicks) {
    // The reply waited up to one frame for the main thread.
    const float elapsedMs = std::nearbyint(static_cast<float>(eng::nanoTicks() - startTicks) / 1e6f);
    const float frameMs =
        std::clamp(std::nearbyint(eng::unscaledDeltaTime() * 1000), 0.0f, kMaxFrameCompensationMs);
    // 60 ms elapsed with a 17 ms frame records 43. With 20 ms elapsed and a 50 ms frame, the
    // capped 28 would leave -8, so the floor of 8 is recorded.
    _meter.RecordMeasuredPingSample(static_cast<int>(std::max(elapsedMs - frameMs, kMinHttpSampleMs)), false,
                                    false);
}

eng::Task<std::optional<CloudPingResponseDto>> CloudPing::PingOnlineServerAsync() {
    const SessionTicket ticket = _context.Ticket();
    try {
        const WebReply reply = co_await SendCloudHttpAsync(_context.State, endpoints::kPing);
        if (reply.ok) {
            if (!AnySocketOpen()) {
                // The clock starts after the first reply, so only the small HEAD request is timed.
                // If that one is refused, no sample is recorded, but the ping still succeeds.
                const std::int64_t start = eng::nanoTicks();
                const WebReply edge = co_await SendCloudHttpAsync(_context.State, endpoints::kEdgeRtt);
                if (edge.ok) RecordHttpSample(start);
            }
            std::optional<CloudPingResponseDto> record = ReadCloudRecord<CloudPingResponseDto>(reply.text);
            // A sign-in that began meanwhile brings newer values.
            if (record && record->ok && ticket.IsCurrent()) TakePingReply(*record);
            co_return record;
        }
    } catch (const std::exception&) {
        // An unreadable reply counts as a failed probe.
    }
    _meter.RecordFailedProbe();
    co_return std::nullopt;
}

void CloudPing::TakePingReply(const CloudPingResponseDto& reply) {
    _context.State.OnlineUsersCount = std::max(reply.onlineUsers, 0);
    CloudServerConfigDto& config = _context.State.LiveServerConfig;
    config.maintenanceMode = reply.maintenanceMode;
    config.maintenanceMessage = reply.maintenanceMessage;
    config.announcementBanner = reply.announcementBanner;
    // A multiplier of zero or less keeps the previous one. The texts, flags and discount are
    // overwritten as they come, so an empty banner clears the old one.
    if (reply.goldMultiplier > 0) config.goldMultiplier = reply.goldMultiplier;
    if (reply.expMultiplier > 0) config.expMultiplier = reply.expMultiplier;
    config.shopDiscountPercent = reply.shopDiscountPercent;
    config.christmasTheme = reply.christmasTheme;
    _context.ApplyServerChristmasThemeFlag(reply.christmasTheme);
}

eng::Task<> CloudPing::ProbeHttpPingLightweightAsync() {
    // The two tries below may take up to 3 + 4 seconds, longer than the 3.5 s cadence, so the flag
    // keeps a second probe from overlapping the first.
    if (_httpPingProbeInFlight || AnySocketOpen()) co_return;
    const SessionTicket ticket = _context.Ticket();
    _httpPingProbeInFlight = true;
    std::int64_t start = eng::nanoTicks();
    WebReply reply = co_await SendCloudHttpAsync(_context.State, endpoints::kEdgeRtt);
    if (!reply.ok) {
        // Restarted so that the time lost on the failed first try stays out of the sample.
        start = eng::nanoTicks();
        reply = co_await SendCloudHttpAsync(_context.State, endpoints::kPingProbe);
    }
    _httpPingProbeInFlight = false;
    if (reply.ok)
        RecordHttpSample(start);
    else
        _meter.RecordFailedProbe();
}

} // namespace lumivex
