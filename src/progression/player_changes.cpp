#include "progression/player_changes.h"

#include <utility>

namespace lumivex {

void PlayerChanges::NotifyChanged() {
    SyncActiveCharacterProfile(true);
    OnSystemsChanged.raise();
}

void PlayerChanges::SyncActiveCharacterProfile(bool persistToPrefs) {
    if (_held == 0) return SaveActiveClass(persistToPrefs);
    _saveAsked = true;
    _persistAsked |= persistToPrefs;
}

void PlayerChanges::release() {
    if (--_held == 0 && std::exchange(_saveAsked, false))
        SaveActiveClass(std::exchange(_persistAsked, false));
}

} // namespace lumivex
