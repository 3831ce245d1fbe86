#pragma once

#include "engine/object.h"
#include "ui/rooms/practice_room.h"

#include <memory>
#include <string>
#include <vector>

namespace lumivex {

/// Where the player waits or searches for a match; the lobby's first tab shows it.
struct RoomState {
    int LobbyTab = 0; ///< 0 to 7
    int ArenaSubView =
        0; ///< 0 hub, 1 practice browser, 2 practice room, 3 party, 4 expedition, 5 zombie, 6 park

    std::shared_ptr<V508PracticeRoomModel> ActivePracticeRoom;
    std::vector<std::shared_ptr<V508PracticeRoomModel>> LocalPracticeRooms;

    bool InChienTruongParty = false;
    std::string ActivePartyRoomId;
    std::vector<std::string> ChienTruongPartyMembers;

    int VienChinhViewState = 0; ///< 2 inside an expedition room
    std::vector<std::string> VienChinhCoopMates;

    bool LocalRoomReady = false;
    /// The player left a running battle.
    bool AbandonedBattleMidMatch = false;

    struct Queue {
        bool Open = false;
        eng::Ref<eng::Object> Overlay;
        int SessionSeq = 0; ///< work of an older search sees another number and stops
        bool LaunchingBattle = false, MatchStartedFromServer = false;
        std::vector<eng::Subscription> ServerEvents;
    } MatchQueue;
};

} // namespace lumivex
