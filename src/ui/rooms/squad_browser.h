#pragma once
#include "engine/task.h"
#include "net/room_records.h"

#include <functional>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace lumivex {

class LumivexDataManager;
class RoomContext;

/// One listed expedition squad.
struct ExpeditionRoomRow {
    int Number = 0;
    std::string Name, Host, MapTitle, Players;
    bool Elite = false;
    int StageIndex = 0;
    std::string RoomId;
    bool Playing = false, Locked = false;
};

struct SquadFilter {
    enum class Difficulty { All, Normal, Elite };
    /// Parts of the host's name and the map's title, in any case; a blank one matches everything.
    std::string Host, Map;
    Difficulty Wanted = Difficulty::All;
};

std::vector<ExpeditionRoomRow> BuildExpeditionRoomRows(std::span<const CloudRoomDto> liveRooms,
                                                       const SquadFilter& filter, LumivexDataManager* dm);

/// The list of open expedition squads, from which the player joins one.
class SquadBrowser {
public:
    /// `createSquad` is what the join button does while the list is empty.
    SquadBrowser(RoomContext& context, std::function<void()> createSquad)
        : _context(context), _createSquad(std::move(createSquad)) {}

    void Build(eng::Object* root);

private:
    void BuildFilter(eng::Object* panel);
    void BuildTable(eng::Object* panel);
    void Close();
    void JoinOrCreate();
    eng::Routine Join(ExpeditionRoomRow row, std::string password);
    void EnterRunningRaid(bool countingDown);

    RoomContext& _context;
    std::function<void()> _createSquad;
    SquadFilter _filter;
    std::vector<ExpeditionRoomRow> _rows; ///< as last drawn; the join button acts on these
    std::string _selectedRoom;            ///< its id
    int _selected = 0;                    ///< where it was, for when it is gone
};

} // namespace lumivex
