#pragma once

#include "engine/task.h"
#include "updates/patches/file_download.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace lumivex {

class ClientUpdateLock;
class DownloaderOverlay;
struct PatchState;

enum class SyncMode {
    RequiredBase, ///< like `Visible`, but a failure keeps the overlay open and offers a retry
    Visible,      ///< the overlay is shown from the check on
    Background,   ///< the overlay is shown only while something is downloaded
};

/// The flow of one sync: fetch the manifest, download what differs from the stored files, reload the content.
class PatchSync {
public:
    /// The routine runs on `owner`.
    PatchSync(eng::Component& owner, PatchState& state, DownloaderOverlay& overlay, ClientUpdateLock& lock)
        : _owner(owner), _state(state), _overlay(overlay), _lock(lock) {}

    /// Called once, when a sync finishes or the player gives up.
    void SetReadyCallback(std::function<void()> onReady) { _onReadyCallback = std::move(onReady); }
    /// Takes the place of a running sync. `onMessage` gets its closing message and may be empty.
    void Start(SyncMode mode, std::function<void(const std::string&)> onMessage);
    /// After a failed required download: goes on with the files that have arrived.
    void GiveUp();
    /// Stops the sync and closes the overlay; the ready callback is never called.
    void Abort();

private:
    struct Batch {
        std::vector<FileDownload> Downloads;
        std::int64_t TotalBytes = 0;
        int FailedCount = 0;
    };

    eng::Routine RunFullPatchSyncCoroutine();
    eng::Routine ListMissingFiles(const PatchManifest& manifest, int assetVersion, Batch& batch);
    eng::Routine KeepStoredContent();
    eng::Routine ConfirmUpToDate(int assetVersion);
    eng::Routine DownloadBatch(Batch& batch);
    eng::Routine ApplyBatch(const Batch& batch, int assetVersion);

    void OpenOverlay();
    /// The patch's title in capitals, else this one.
    std::string TitleOr(std::string_view otherwise) const;
    void OfferRetry(std::string_view title, std::string_view detail);
    bool ReloadIfFilesArrived();
    void Finish(const std::string& message = {});

    eng::Component& _owner;
    PatchState& _state;
    DownloaderOverlay& _overlay;
    ClientUpdateLock& _lock;

    SyncMode _mode = SyncMode::Background;
    eng::RoutineHandle _routine;
    std::function<void(const std::string&)> _onMessage;
    std::function<void()> _onReadyCallback;
    /// Outlasts a failed attempt, whose files are not listed again by the next one.
    bool _filesAwaitReload = false;
};

} // namespace lumivex
