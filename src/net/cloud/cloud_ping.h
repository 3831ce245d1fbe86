#pragma once

#include "engine/task.h"
#include "net/lobby_records.h"

#include <cstdint>
#include <optional>

namespace lumivex {

class CloudContext;
class LiveRoom;
class LobbySocket;
class RoundTripMeter;

/// Decides when and how the round trip is measured, and reopens lost sockets.
class CloudPing {
public:
    CloudPing(CloudContext& context, RoundTripMeter& meter, LobbySocket& lobby, LiveRoom& room)
        : _context(context), _meter(meter), _lobby(lobby), _room(room) {}

    /// Needs no sign-in. Refreshes the online count and `LiveServerConfig`; none when the service did not
    /// answer. Never fails.
    eng::Task<std::optional<CloudPingResponseDto>> PingOnlineServerAsync();
    /// Measures over HTTP while no socket is open.
    eng::Task<> ProbeHttpPingLightweightAsync();

    /// The probe and the heartbeat of a signed-in session.
    void Step(float dt);

private:
    bool AnySocketOpen() const;
    void Probe();
    void RecordHttpSample(std::int64_t startTicks);
    void TakePingReply(const CloudPingResponseDto& reply);

    CloudContext& _context;
    RoundTripMeter& _meter;
    LobbySocket& _lobby;
    LiveRoom& _room;
    float _wsPingProbeTimer = 0;
    float _wsHeartbeatTimer = 0;
    bool _httpPingProbeInFlight = false;
};

} // namespace lumivex
