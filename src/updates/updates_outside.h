#pragma once

#include <functional>
#include <string>

namespace lumivex {

/// What the content updates ask of the battle and the interface, which lie above them. `app/` sets them; the
/// defaults stand for managers that do not exist.
struct UpdatesOutside {
    std::function<bool()> InBattle = [] { return false; };
    /// Sets the selected class and its hero up again from the content. Not called during a battle.
    std::function<void()> ApplyOccupationDefaults = [] {};
    /// Leaves the running battle.
    std::function<void()> EnterShowroomMode = [] {};

    /// The text may carry a patch's title as the server wrote it.
    std::function<void(const std::string&)> ShowToast = [](const std::string&) {};
    std::function<void()> OnLiveHotfixApplied = [] {};
};

inline UpdatesOutside& OutsideOfUpdates() {
    static UpdatesOutside outside;
    return outside;
}

} // namespace lumivex
