#pragma once

#include "engine/task.h"
#include "net/net_settings.h"

#include <functional>
#include <string>
#include <string_view>
#include <utility>

namespace lumivex {

class JsonValue;

/// Keeps an outdated client from playing. Once on, the lock stays on for the rest of the process.
class ClientUpdateLock {
public:
    /// The delayed quit runs on `owner`. `abortSync` is called whenever the lock is triggered.
    ClientUpdateLock(eng::Component& owner, std::function<void()> abortSync)
        : _owner(owner), _abortSync(std::move(abortSync)) {}

    bool IsForceUpdateLocked() const { return _locked; }
    const std::string& LatestRequiredVersion() const { return _requiredVersion; }
    int LatestRequiredBuild() const { return _requiredBuild; }
    int ForceQuitCount() const { return _forceQuitCount; }
    /// None while the lock is off.
    eng::Ref<eng::Object> Gate() const { return _gate; }

    /// True when this manifest turns the lock on; without a manifest, whether the lock is on.
    bool EvaluateManifestForceUpdate(const JsonValue& manifest, bool allowAutoQuit);
    /// Ends the sync, the sockets and the battle, and covers the screen.
    void TriggerMandatoryClientUpdateLock(std::string_view requiredVersion, int requiredBuild,
                                          bool autoQuitGame);
    void ForceQuitOutdatedApplication();

    void DestroyGate();
    /// For tests and staging only.
    void ResetForceUpdateLockForTesting();

private:
    eng::Routine AutoQuitOutdatedGameDelayed(float delaySec);

    eng::Component& _owner;
    std::function<void()> _abortSync;
    bool _locked = false, _autoQuitScheduledOnce = false;
    std::string _requiredVersion = kClientVersion;
    int _requiredBuild = kClientBuild;
    int _forceQuitCount = 0;
    eng::Ref<eng::Object> _gate;
    eng::RoutineHandle _autoQuit;
};

/// False when this client must be updated first. A manifest that cannot be fetched or read never locks.
eng::Task<bool> VerifyClientIsLatestAsync();

} // namespace lumivex
