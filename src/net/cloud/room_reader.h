#pragma once

#include <string_view>

namespace lumivex {

class LiveRoom;
class RoundTripMeter;
struct CloudEvents;
struct WsEnvelopeHeader;

/// Turns the room's text messages into changes of the room copy and into the room's events.
class RoomReader {
public:
    RoomReader(CloudEvents& events, RoundTripMeter& meter, LiveRoom& room)
        : _events(events), _meter(meter), _room(room) {}

    /// Ignores unknown types. Throws eng::JsonError for a malformed text, before anything is changed.
    void HandleRoomWsJsonOnMainThread(std::string_view rawJson);

private:
    /// False for any other type.
    bool HandleBattleMessage(const WsEnvelopeHeader& message);
    void HandleRoomMessage(const WsEnvelopeHeader& message);
    void TakeMetaAndRoster(const WsEnvelopeHeader& message);
    void TakeLocalTeam(const WsEnvelopeHeader& message);
    void MergeScores(const WsEnvelopeHeader& message);
    void OnRoomJoined(const WsEnvelopeHeader& message);
    void OnRoomClosed(const WsEnvelopeHeader& message);
    void OnObjectiveSync(const WsEnvelopeHeader& message);

    CloudEvents& _events;
    RoundTripMeter& _meter;
    LiveRoom& _room;
};

} // namespace lumivex
