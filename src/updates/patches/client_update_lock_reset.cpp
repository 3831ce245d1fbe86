#include "updates/patches/client_update_lock.h"

namespace lumivex {

// This stands in a source file of its own, so that the linker leaves it out of the game.
void ClientUpdateLock::ResetForceUpdateLockForTesting() {
    _autoQuit.stop();
    _locked = _autoQuitScheduledOnce = false;
    _forceQuitCount = 0;
    _requiredVersion = kClientVersion;
    _requiredBuild = kClientBuild;
    DestroyGate();
}

} // namespace lumivex
