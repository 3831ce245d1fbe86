/*
 * Brings the online client into a signed-in state and hands it texts, binary frames and ping
 * samples as if they had arrived from a server. The session step comes first and fixes the room id
 * and whether the room socket passes as open. After that, texts go to the lobby and room readers,
 * while frames are raised as events on the live room.
 */
#include "devhooks/cloud_hooks.h"

#include "net/cloud/cloud_context.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_reader.h"
#include "net/cloud/room_reader.h"
#include "net/cloud/round_trip_meter.h"
#include "net/cloud_service.h"

#include <string>

namespace lumivex {

void DebugSimulateAuthenticatedSessionForVerification(LumivexCloudOnlineService& cloud,
                                                      std::string_view username,
                                                      std::string_view activeRoomId,
                                                      bool simulatedRoomWsOpen) {
    // An empty name signs in as "staging".
    cloud.Context().BeginSession("probe_badge_q2871", std::string(username.empty() ? "staging" : username));
    cloud.Context().ProfileApplied();
    cloud.State().IsOnlineAuthenticated = true;

    RoomCopy& room = cloud.Room().Copy;
    room.ActiveOnlineRoomId = activeRoomId;
    room.SimulatedOpen = simulatedRoomWsOpen;
    // An open room keeps the meta and members it already holds. A closed one drops them, so
    // nothing of an earlier room stays beside the new id.
    if (simulatedRoomWsOpen) return;
    room.ActiveRoomMeta.reset();
    room.ActiveRoomMembers.clear();
}

void DebugSimulateLobbyWsJsonForVerification(LumivexCloudOnlineService& cloud, std::string_view rawJson) {
    cloud.LobbyMessages().HandleLobbyWsJsonOnMainThread(rawJson);
}

void DebugSimulateRoomWsJsonForVerification(LumivexCloudOnlineService& cloud, std::string_view rawJson) {
    cloud.RoomMessages().HandleRoomWsJsonOnMainThread(rawJson);
}

void DebugSimulateRemoteBinaryPacketForVerification(LumivexCloudOnlineService& cloud,
                                                    std::span<const std::uint8_t> packet) {
    // The size is tested first, so the kind byte isn't read from a frame that is too short for a
    // snapshot. Such a frame goes out as player state even if its kind says snapshot.
    if (packet.size() >= kMinNpcSnapshotSize && packet[0] == kFrameKindNpcSnapshot)
        cloud.Room().OnRemoteNpcBinarySnapshot.raise(packet);
    else
        cloud.Room().OnRemotePlayerBinaryState.raise(packet);
}

void DebugFeedPingSampleForVerification(LumivexCloudOnlineService& cloud, int rawRttMs,
                                        bool measuredOnSocketThread) {
    cloud.RoundTrip().RecordMeasuredPingSample(rawRttMs, measuredOnSocketThread, measuredOnSocketThread);
}

} // namespace lumivex
