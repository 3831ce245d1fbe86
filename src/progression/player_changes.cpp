/*
 * Saves changes at once or, while a save batch is open, records the request and saves when the
 * last batch ends. `OnSystemsChanged` is not deferred.
 */
#include "progression/player_changes.h"

#include <utility>

namespace lumivex {

void PlayerChanges::NotifyChanged() {
    SyncActiveCharacterProfile(true);
    OnSystemsChanged.raise();
}

void PlayerChanges::SyncActiveCharacterProfile(bool persistToPrefs) {
    if (_held == 0) return SaveActiveClass(persistToPrefs);
    _saveRequested = true;
    _persistRequested |= persistToPrefs;
}

void PlayerChanges::release() {
    if (--_held == 0 && std::exchange(_saveRequested, false))
        SaveActiveClass(std::exchange(_persistRequested, false));
}

} // namespace lumivex
