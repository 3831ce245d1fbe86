/*
 * Turns practice rooms from three sources, the cloud service, the socket server and the local
 * models, into rows of one common shape. An overload of RowOf converts each source, and
 * BuildCombinedPracticeRoomRows applies the mode filter and joins the results in that order. Cloud
 * rooms come first because their ids decide which later entries are duplicates.
 */
#include "ui/rooms/practice_rows.h"

#include "content/maps/map_level.h"
#include "engine/text.h"
#include "ui/rooms/mode_tables.h"
#include "ui/rooms/room_context.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

// The row texts view these constants.
constexpr std::string_view kWaiting = "Chờ", kPlaying = "Đang đấu", kCountingDown = "Đếm ngược";

std::string NameOrNumber(const std::string& name, int number) {
    return name.empty() ? format("Phòng #{0}", number) : name;
}

// The position is the place in the source list before filtering, so a numberless room keeps its
// number when the mode filter changes. A record with 9 players in a room for 8 reads 8/8, and one
// with none would read 1/8.
CombinedRoomDisplayRow RowOf(const CloudRoomDto& room, int position, LumivexDataManager* dm) {
    const int capacity = std::max(room.maxPlayers, kMinRoomSize);
    const bool inMatch = IsInMatch(room.status);
    return {.Source = room,
            .DisplayNo = room.roomNo > 0 ? room.roomNo : position + kFirstRoomNumber,
            .StatusText = room.status == RoomStatus::Countdown ? kCountingDown
                          : inMatch                            ? kPlaying
                                                               : kWaiting,
            .IsInProgress = inMatch,
            .RoomName = NameOrNumber(room.roomName, room.roomNo),
            .HostName = room.hostName.empty() ? kDefaultHostName : room.hostName,
            .MapTitle = room.mapTitle.empty() ? MapTitleOfIndex(dm, room.mapIndex) : room.mapTitle,
            .EngineMode = room.engineMode,
            .PlayersText = format("{0}/{1}", std::clamp(room.curPlayers, 1, capacity), capacity),
            .HasPassword = room.hasPassword};
}

// Any state other than waiting counts as being played; this source has no countdown text. For a
// level that isn't found the index is -1, and the room's own map name goes along as the
// alternative title.
CombinedRoomDisplayRow RowOf(const LobbyRoomEntry& room, int position, LumivexDataManager* dm) {
    const bool inMatch = room.RoomState != kRoomStateWaiting;
    return {.Source = room,
            .DisplayNo = room.RoomId() > 0 ? room.RoomId() : position + 1,
            .StatusText = inMatch ? kPlaying : kWaiting,
            .IsInProgress = inMatch,
            .RoomName = NameOrNumber(room.RoomName, room.RoomId()),
            .HostName = room.HostName.empty() ? kDefaultHostName : room.HostName,
            .MapTitle = MapTitleOfIndex(dm, FindMapIndexByLevelId(dm, room.LevelId),
                                        room.MapName.empty() ? kRandomMapTitle : room.MapName),
            .EngineMode = PcGameTypeToCoreEngineMode(room.GameType),
            .PlayersText =
                format("{0}/{1}", room.CurrentPlayers, std::max<int>(room.MaxPlayers, kMinRoomSize)),
            .HasPassword = room.UsePassword};
}

// Expects a room that is not null; the caller checks it. The player count is fixed at 1.
CombinedRoomDisplayRow RowOf(const PracticeRoomRef& room, LumivexDataManager* dm) {
    return {.Source = room,
            .DisplayNo = room->RoomNumber,
            .StatusText = room->InProgress ? kPlaying : kWaiting,
            .IsInProgress = room->InProgress,
            .RoomName = room->RoomName,
            .HostName = room->HostName,
            .MapTitle = MapTitleOfIndex(dm, room->IsRandomMap ? kRandomMap : room->MapIndex),
            .WatchText = room->CanWatch ? "Bật" : "Tắt",
            .EngineMode = room->EngineMode,
            .PlayersText = format("1/{0}", room->MaxPlayers),
            .HasPassword = !room->Password.empty()};
}

} // namespace

// Gives the first index whose level has this id, passing over indexes without a record, or -1 if
// there is none.
int FindMapIndexByLevelId(LumivexDataManager* dm, std::int64_t levelId) {
    for (int i = 0; i < MapLevelCount(dm); ++i) {
        if (const MapLevelRecord* map = MapLevelAt(dm, i); map && map->LevelId == levelId) return i;
    }
    return -1;
}

std::vector<CombinedRoomDisplayRow> BuildCombinedPracticeRoomRows(const PracticeRoomSources& sources,
                                                                  GameMode modeFilter,
                                                                  LumivexDataManager* dm) {
    std::vector<CombinedRoomDisplayRow> rows;
    // Tells whether the row passed the filter, so that the cloud loop notes the ids of rooms that
    // are really listed and no others.
    const auto add = [&](CombinedRoomDisplayRow row) {
        if (modeFilter != GameMode::Any && modeFilter != row.EngineMode) return false;
        rows.push_back(std::move(row));
        return true;
    };
    OrderedSet listed;
    for (int i = 0; i < std::ssize(sources.Cloud); ++i) {
        const CloudRoomDto& room = sources.Cloud[i];
        const bool practice = room.category.empty() || equalCaseless(room.category, kCategoryPractice);
        // The conditions run from left to right, so the id is noted only after the row was added.
        // Empty ids stay out; otherwise one such room would hide all later entries that have no
        // cloud id.
        if (practice && room.curPlayers > 0 && add(RowOf(room, i, dm)) && !room.roomId.empty())
            listed.add(room.roomId);
    }
    // A signed-in player sees cloud rooms alone, even if there are none.
    if (sources.SignedIn) return rows;
    for (int i = 0; i < std::ssize(sources.Server); ++i) {
        const LobbyRoomEntry& room = sources.Server[i];
        if (room.CurrentPlayers > 0 && !listed.contains(room.CloudRoomId)) add(RowOf(room, i, dm));
    }
    for (const PracticeRoomRef& room : sources.Local) {
        // Null entries are skipped before RowOf dereferences them.
        if (room && !listed.contains(room->CloudRoomId)) add(RowOf(room, dm));
    }
    return rows;
}

} // namespace lumivex
