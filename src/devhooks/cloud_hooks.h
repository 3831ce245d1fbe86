#pragma once

#include <cstdint>
#include <span>
#include <string_view>

/// Stages the cloud client without a service.
namespace lumivex {

class LumivexCloudOnlineService;

/// Signs in with a placeholder token and sends no request.
void DebugSimulateAuthenticatedSessionForVerification(LumivexCloudOnlineService& cloud,
                                                      std::string_view username,
                                                      std::string_view activeRoomId,
                                                      bool simulatedRoomWsOpen);
/// Both throw eng::JsonError for a malformed text.
void DebugSimulateLobbyWsJsonForVerification(LumivexCloudOnlineService& cloud, std::string_view rawJson);
void DebugSimulateRoomWsJsonForVerification(LumivexCloudOnlineService& cloud, std::string_view rawJson);
/// Anything but a snapshot is delivered as a player-state frame, unchecked.
void DebugSimulateRemoteBinaryPacketForVerification(LumivexCloudOnlineService& cloud,
                                                    std::span<const std::uint8_t> packet);
void DebugFeedPingSampleForVerification(LumivexCloudOnlineService& cloud, int rawRttMs,
                                        bool measuredOnSocketThread);

} // namespace lumivex
