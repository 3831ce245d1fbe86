#pragma once

#include "net/lobby_records.h"
#include "net/room_records.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace lumivex {

struct CloudEvents;

/// The game type that the room list shows. It differs from a map's protocol game type on purpose.
std::uint8_t EngineModeToPcGameType(GameMode engineMode);

/// The rooms and park channels that the service last announced.
class LiveRoomList {
public:
    explicit LiveRoomList(CloudEvents& events) : _events(events) {}

    /// Without empty rooms and parties.
    std::vector<CloudRoomDto> LiveRooms;
    std::vector<CloudParkChannelDto> LiveParks;

    /// Absent rooms and an empty park list leave what is there. Mirrors the rooms into the network manager
    /// and always raises `OnRoomsOrParksUpdated`.
    void UpdateLiveRoomsAndParks(const std::optional<std::vector<CloudRoomDto>>& rooms,
                                 const std::vector<CloudParkChannelDto>& parks);

private:
    CloudEvents& _events;
};

} // namespace lumivex
