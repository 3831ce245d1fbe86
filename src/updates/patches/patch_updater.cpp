/*
 * Decides when a sync may start and ties it to its overlay and the client lock. The component is
 * itself the `PatchState` that the sync writes to, so its entry points read `IsUpdating` directly
 * before they call `PatchSync::Start`. A check that the player asks for during a battle is noted,
 * and `update` starts it later. A running sync or a lock turns new starts away, except for the
 * required download, which takes the place of whatever runs.
 */
#include "updates/patches/patch_updater.h"

#include "engine/store.h"
#include "updates/overlays/update_overlays.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_sync.h"
#include "updates/update_settings.h"
#include "updates/updates_outside.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

eng::Ref<LumivexPatchUpdater> instance;

void ShowToast(const std::string& message) { OutsideOfUpdates().ShowToast(message); }

} // namespace

struct LumivexPatchUpdater::Features {
    // Members are built in the order of their declaration, so the sync receives an overlay and a
    // lock that already exist. Their callbacks refer to `sync` before it is built and must not run
    // until this constructor is done.
    explicit Features(LumivexPatchUpdater& updater)
        : overlay([this] { sync.Start(SyncMode::RequiredBase, {}); }, [this] { sync.GiveUp(); }),
          lock(updater, [this] { sync.Abort(); }), sync(updater, updater, overlay, lock) {}

    DownloaderOverlay overlay;
    ClientUpdateLock lock;
    PatchSync sync;
};

// Accepts a lower version too. A caller that wants to keep the higher one compares first, as
// `ConfirmUpToDate` does.
void StoreAssetVersion(PatchState& state, int version) {
    state.LatestAssetVersion = version;
    eng::preferences().setInt(kPrefAssetVersionKey, version);
    eng::preferences().flush();
}

LumivexPatchUpdater::LumivexPatchUpdater() : _features(std::make_unique<Features>(*this)) {}
LumivexPatchUpdater::~LumivexPatchUpdater() = default;

LumivexPatchUpdater* LumivexPatchUpdater::Instance() { return instance; }
ClientUpdateLock& LumivexPatchUpdater::Lock() { return _features->lock; }
DownloaderOverlay& LumivexPatchUpdater::Overlay() { return _features->overlay; }

void LumivexPatchUpdater::wake() {
    // A second updater removes its own object and leaves the first one in charge.
    if (instance && instance != this) {
        eng::destroy(&object());
        return;
    }
    instance = this;
    ManifestUrl = LoadUpdateSettings().ManifestUrl;
    LatestAssetVersion = std::max(eng::preferences().getInt(kPrefAssetVersionKey), 0);
}

void LumivexPatchUpdater::destroyedNow() {
    // Their buttons call this component.
    Overlay().DestroyOverlayNow();
    Lock().DestroyGate();
}

void LumivexPatchUpdater::update() {
    if (!IsUpdating && !HasPendingPostBattleHotfix) return;
    // A battle closes the overlay without stopping the sync. A noted check waits until both the
    // battle and the sync are over, and its mark is cleared as it starts, so one request leads to
    // one check.
    if (OutsideOfUpdates().InBattle())
        Overlay().DestroyOverlayNow();
    else if (!IsUpdating && std::exchange(HasPendingPostBattleHotfix, false))
        StartBackgroundIncrementalCheck(ShowToast);
}

void LumivexPatchUpdater::focusChanged(bool gained) {
    // A new window gains the focus too, without ever having lost it.
    const bool regained = std::exchange(_focusWasLost, !gained) && gained;
    // A return during a battle is passed over, not noted for later.
    if (regained && eng::playing() && !OutsideOfUpdates().InBattle()) StartBackgroundIncrementalCheck({});
}

bool LumivexPatchUpdater::IsBusyOrLocked() { return IsUpdating || Lock().IsForceUpdateLocked(); }

void LumivexPatchUpdater::BeginRequiredBaseDownload(std::function<void()> onReady) {
    _features->sync.SetReadyCallback(std::move(onReady));
    _features->sync.Start(SyncMode::RequiredBase, {});
}

void LumivexPatchUpdater::StartBootAutoPatchCheck(std::function<void()> onDone) {
    // The running sync keeps its own ready callback. This caller is answered at once, so that the
    // start of the game does not hang on a sync it did not begin.
    if (IsBusyOrLocked()) {
        if (onDone) onDone();
        return;
    }
    _features->sync.SetReadyCallback(std::move(onDone));
    _features->sync.Start(SyncMode::Visible, ShowToast);
}

void LumivexPatchUpdater::RunInteractivePatchCheck(StatusCallback statusCallback) {
    if (Lock().IsForceUpdateLocked()) return;
    // The battle is asked about before `IsUpdating`, so a request made while both hold is noted
    // and not just turned away.
    if (OutsideOfUpdates().InBattle()) {
        HasPendingPostBattleHotfix = true;
        if (statusCallback) statusCallback("Bản vá sẽ được kiểm tra ngay khi trận đấu kết thúc.");
    } else if (IsUpdating) {
        if (statusCallback) statusCallback("Đang tải bản vá tự cập nhật, vui lòng chờ giây lát...");
    } else {
        _features->sync.Start(SyncMode::Visible, std::move(statusCallback));
    }
}

void LumivexPatchUpdater::StartBackgroundIncrementalCheck(StatusCallback statusCallback) {
    if (!IsBusyOrLocked()) _features->sync.Start(SyncMode::Background, std::move(statusCallback));
}

} // namespace lumivex
