/*
 * Compares the client with a manifest's requirement and, when it falls short, stops play and puts
 * up a gate that leads to quitting. VerifyClientIsLatestAsync fetches a manifest and feeds it to
 * the lock, which then triggers itself. Triggering again is allowed: it replaces the gate but
 * schedules the automatic quit just once.
 */
#include "updates/patches/client_update_lock.h"

#include "engine/platform.h"
#include "engine/text.h"
#include "net/network_manager.h"
#include "updates/overlays/update_overlays.h"
#include "updates/patches/patch_manifest.h"
#include "updates/patches/patch_updater.h"
#include "updates/updates_outside.h"

#include <algorithm>

namespace lumivex {

bool ClientUpdateLock::EvaluateManifestForceUpdate(const JsonValue& manifest, bool allowAutoQuit) {
    if (!manifest.IsObject()) return _locked;
    const std::optional<ClientRequirement> required = FindUnmetClientRequirement(manifest);
    if (required) TriggerMandatoryClientUpdateLock(required->Version, required->Build, allowAutoQuit);
    // False here means that this manifest demands nothing; a lock set earlier stays on. Callers
    // that need the lock's state must ask IsForceUpdateLocked.
    return required.has_value();
}

void ClientUpdateLock::TriggerMandatoryClientUpdateLock(std::string_view requiredVersion, int requiredBuild,
                                                        bool autoQuitGame) {
    constexpr float kAutoQuitSeconds = 2.2f;
    _locked = true;
    _requiredVersion = eng::blank(requiredVersion) ? kClientVersion : eng::trim(requiredVersion);
    // A version can be the sole reason for the lock, so the build shown is never below the
    // client's own.
    _requiredBuild = std::max(requiredBuild, kClientBuild);
    _abortSync();
    if (LumivexNetworkManager* const network = LumivexNetworkManager::Instance()) network->DisconnectAll();
    if (const UpdatesOutside& outside = OutsideOfUpdates(); outside.InBattle()) outside.EnterShowroomMode();
    DestroyGate();
    _gate = BuildNonDismissibleForceUpdateGate([this] { ForceQuitOutdatedApplication(); });
    // The exchange stands last so that a trigger without auto-quit, or outside play, doesn't use
    // up the one scheduled quit.
    if (autoQuitGame && eng::playing() && !std::exchange(_autoQuitScheduledOnce, true))
        _autoQuit = _owner.run(AutoQuitOutdatedGameDelayed(kAutoQuitSeconds));
}

eng::Routine ClientUpdateLock::AutoQuitOutdatedGameDelayed(float delaySec) {
    co_await eng::waitSeconds(delaySec);
    ForceQuitOutdatedApplication();
}

void ClientUpdateLock::ForceQuitOutdatedApplication() {
    ++_forceQuitCount;
    eng::quit(0);
}

void ClientUpdateLock::DestroyGate() { eng::destroy(std::exchange(_gate, nullptr)); }

eng::Task<bool> VerifyClientIsLatestAsync() {
    constexpr float kTimeoutSeconds = 4;
    const eng::Ref<LumivexPatchUpdater> updater = LumivexPatchUpdater::Instance();
    if (!updater) co_return true;
    if (updater->Lock().IsForceUpdateLocked()) co_return false;

    const ManifestRequest request(updater->ManifestUrl, kTimeoutSeconds);
    co_await request.Finished();
    // The updater may have gone during the wait, so the reference is tested again before use.
    if (!updater) co_return true;
    updater->Lock().EvaluateManifestForceUpdate(request.Parse(), true);
    co_return !updater->Lock().IsForceUpdateLocked();
}

} // namespace lumivex
