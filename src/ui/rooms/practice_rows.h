#pragma once
#include "net/network_state.h"
#include "net/room_records.h"
#include "ui/rooms/practice_state.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace lumivex {

class LumivexDataManager;

using PracticeRoomRef = std::shared_ptr<V508PracticeRoomModel>;

/// One row of the practice room browser.
struct CombinedRoomDisplayRow {
    /// A room of the cloud service, of the socket server or of this device.
    std::variant<CloudRoomDto, LobbyRoomEntry, PracticeRoomRef> Source;
    int DisplayNo = 0;
    std::string_view StatusText;
    bool IsInProgress = false;
    std::string RoomName, HostName, MapTitle;
    std::string_view WatchText = "Bật";
    GameMode EngineMode = GameMode::TeamBattle;
    std::string PlayersText;
    bool HasPassword = false;
};

struct PracticeRoomSources {
    std::span<const CloudRoomDto> Cloud;
    std::span<const LobbyRoomEntry> Server;
    std::span<const PracticeRoomRef> Local;
    bool SignedIn = false; ///< a player who is signed in sees cloud rooms only
};

/// Cloud rooms, then the socket server's, then the local ones; duplicates of a cloud room are skipped. The
/// filter may be `GameMode::Any`.
std::vector<CombinedRoomDisplayRow> BuildCombinedPracticeRoomRows(const PracticeRoomSources& sources,
                                                                  GameMode modeFilter,
                                                                  LumivexDataManager* dm);

/// The first map with this level id, or -1.
int FindMapIndexByLevelId(LumivexDataManager* dm, std::int64_t levelId);

} // namespace lumivex
