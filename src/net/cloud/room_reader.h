#pragma once

#include "net/room_protocol.h"

#include <string_view>

namespace lumivex {

class LiveRoom;
class RoundTripMeter;
struct CloudEvents;

/// Turns the room's text messages into changes of the room copy and into the room's events.
class RoomReader {
public:
    RoomReader(CloudEvents& events, RoundTripMeter& meter, LiveRoom& room)
        : _events(events), _meter(meter), _room(room) {}

    /// Ignores unknown types. Throws eng::JsonError for a malformed text, before anything is changed.
    void HandleRoomWsJsonOnMainThread(std::string_view rawJson);

private:
    /// Most messages only raise their event.
    template <class Message> void Take(const Message& message);
    void Take(const RoomJoined& message);
    void Take(const RoomStateUpdate& message);
    void Take(const RoomMemberLeft& message);
    void Take(const RoomClosed& message);
    void Take(const RoomChatLine& message);
    void Take(const RoomMatchStarted& message);
    void Take(const RoomMatchResult& message);
    void Take(const RoomCombatDamage& message);
    void Take(const RoomNpcKill& message);
    void Take(const RoomKnockback& message);
    void Take(const RoomAllyBuff& message);
    void Take(const RoomObjectiveSync& message);
    void Take(const SystemToast& message);
    void Take(const SocketPong& pong);

    template <class Message> void Raise(const Message& message);
    template <class Message> void TakeMetaAndRoster(const Message& message);
    template <class Message> void TakeLocalTeam(const Message& message);
    template <class Message> void MergeScores(const Message& message);
    void CountKill(int killerSlot, int victimSlot);

    CloudEvents& _events;
    RoundTripMeter& _meter;
    LiveRoom& _room;
};

} // namespace lumivex
