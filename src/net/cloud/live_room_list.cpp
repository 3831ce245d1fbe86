/*
 * Keeps the announced rooms and park channels and hands the rooms on to the lobby screens. An
 * update filters the rooms into LiveRooms, rebuilds the network manager's mirror from that
 * filtered list, then replaces the parks and raises the event last, so its listeners find both
 * lists up to date.
 */
#include "net/cloud/live_room_list.h"

#include "content/game_mode.h"
#include "engine/text.h"
#include "net/cloud/cloud_state.h"
#include "net/network_manager.h"

#include <algorithm>
#include <limits>

namespace lumivex {
namespace {

constexpr int kFirstUnnumberedUid = 101;

// `position` is the room's place in the mirror and only matters without a room number: an
// unnumbered room at position 2 gets the uid 103.
LobbyRoomEntry MirrorOf(const CloudRoomDto& room, int position) {
    // The player count is capped by the room's own limit, itself held to 255 so that the cast to a
    // byte can't wrap: 300 players of 300 show as 255.
    const int maxShownPlayers =
        std::clamp<int>(room.maxPlayers, kMinRoomSize, std::numeric_limits<std::uint8_t>::max());
    return {.RoomUid = room.roomNo >= 1 ? room.roomNo : position + kFirstUnnumberedUid,
            .CloudRoomId = room.roomId,
            .MapIndex = room.mapIndex,
            .EngineMode = room.engineMode,
            .RoomState = room.status == RoomStatus::Playing     ? kRoomStatePlaying
                         : room.status == RoomStatus::Countdown ? kRoomStateCountdown
                                                                : kRoomStateWaiting,
            .RoomName = room.roomName,
            .MapName = room.mapTitle,
            .GameType = EngineModeToPcGameType(room.engineMode),
            .HostName = room.hostName,
            .UsePassword = room.hasPassword,
            .MaxPlayers = static_cast<std::uint8_t>(std::clamp(room.maxPlayers, kMinRoomSize, kMaxRoomSize)),
            .CurrentPlayers = static_cast<std::uint8_t>(std::min(room.curPlayers, maxShownPlayers))};
}

} // namespace

std::uint8_t EngineModeToPcGameType(GameMode engineMode) {
    switch (engineMode) {
    case GameMode::Domination:
        return 1;
    case GameMode::CaptureTheFlag:
        return 2;
    case GameMode::FreeForAll:
        return 4;
    case GameMode::BossRaid:
        return 7;
    case GameMode::Treasure:
        return 3;
    case GameMode::Zombie:
        return 9;
    case GameMode::Park:
        return 15;
    default:
        return 0;
    }
}

void LiveRoomList::UpdateLiveRoomsAndParks(const std::optional<std::vector<CloudRoomDto>>& rooms,
                                           const std::vector<CloudParkChannelDto>& parks) {
    // Absent rooms differ from an empty list, which clears both LiveRooms and the mirror.
    if (rooms) {
        LiveRooms.clear();
        for (const CloudRoomDto& room : *rooms) {
            if (room.curPlayers > 0 && !eng::equalCaseless(room.category, "party")) LiveRooms.push_back(room);
        }
        // Without a network manager only the mirror is skipped; LiveRooms is already replaced.
        if (LumivexNetworkManager* const network = LumivexNetworkManager::Instance()) {
            std::vector<LobbyRoomEntry>& mirror = network->State().Rooms;
            mirror.clear();
            for (const CloudRoomDto& room : LiveRooms)
                mirror.push_back(MirrorOf(room, static_cast<int>(mirror.size())));
        }
    }
    if (!parks.empty()) LiveParks = parks;
    _events.OnRoomsOrParksUpdated.raise();
}

} // namespace lumivex
