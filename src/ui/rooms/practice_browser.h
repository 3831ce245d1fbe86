#pragma once
#include "engine/task.h"
#include "ui/rooms/mode_tables.h"
#include "ui/rooms/practice_rows.h"

#include <string>
#include <vector>

namespace lumivex {

class RoomContext;

/// The list of practice rooms, from which the player joins a room or its running match.
class PracticeBrowser {
public:
    explicit PracticeBrowser(RoomContext& context) : _context(context) {}

    void BuildV508PracticeRoomBrowserView(eng::Object& panel);
    /// Asks for the password of a locked cloud room first.
    void EnterSelectedPracticeRoom(const CombinedRoomDisplayRow& row, bool spectateToast);
    /// The next build shows it selected.
    void SelectRow(int index);

private:
    void CollectRows();
    void BuildFilter(eng::Object* parent);
    void BuildTable(eng::Object* parent);
    void BuildButtons(eng::Object* parent);
    void GoBack();
    void Watch();
    void OpenNewRoomSetup();
    void EnterOrCreate();

    eng::Routine Enter(CombinedRoomDisplayRow row, std::string password, bool spectateToast);
    void EnterRunningMatch(const V508PracticeRoomModel& room, bool countingDown);
    void WaitInRoom(const V508PracticeRoomModel& room, bool spectateToast);

    RoomContext& _context;
    std::vector<CombinedRoomDisplayRow> _rows; ///< as last drawn; the buttons act on these
    GameMode _modeFilter = GameMode::Any;
    std::string _selectedRoom; ///< its id
    int _selected = 0;         ///< where it was, for when it is gone
};

} // namespace lumivex
