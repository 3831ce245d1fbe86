#pragma once

#include "ui/hud/hud_widgets.h"

namespace lumivex {
struct RoomState;
}

namespace lumivex::hud {

/// The card that pauses the battle and offers the way out of it.
class PauseMenu {
public:
    explicit PauseMenu(RoomState& rooms) : _rooms(rooms) {}

    void Build(eng::Object& panel);
    void Open();
    /// Hides the card and lets the battle go on.
    void Close();
    bool IsShown() const { return _overlay->active(); }

private:
    void LeaveBattle();

    RoomState& _rooms;
    ObjectRef _overlay;
};

} // namespace lumivex::hud
