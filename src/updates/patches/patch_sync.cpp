/*
 * Carries one sync from the manifest to the reloaded content, as a chain of coroutines that share
 * the patch state, the overlay and one `Batch`. The manifest is fetched and judged first, the
 * files that the player lacks are gathered into the batch, and the batch is then downloaded and
 * applied. Downloads may go on during a battle, but the routines that change loaded content first
 * wait for its end. Unless the client lock takes over, a sync ends in `Finish`, which calls the
 * ready callback, or in `OfferRetry`, which leaves that callback and `IsUpdating` pending until
 * the player decides.
 */
#include "updates/patches/patch_sync.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/store.h"
#include "engine/text.h"
#include "updates/hotfix/hotfix_engine.h"
#include "updates/overlays/update_overlays.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_state.h"
#include "updates/transfer.h"
#include "updates/updates_outside.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace lumivex {
namespace {

// In seconds. The other modes can go on with stored content after 7; a required sync has none to
// fall back on and gets 15.
constexpr float kRequiredManifestTimeout = 15, kManifestTimeout = 7;
// How long each status stays on the screen, in seconds.
constexpr float kCheckingPause = 0.18f, kUpToDatePause = 0.55f, kAppliedPause = 0.7f;

/// A mounted base archive with this many entries is complete, wherever it lies.
bool IsMountedBaseArchive(const PendingOtaFile& file) {
    // The comparisons are strict: 1000 main entries are not enough, 1001 are. Size and hash play
    // no part here, so an archive that passes is not fetched again even if the manifest lists
    // another hash.
    constexpr int kMainEntries = 1000, kVietnameseEntries = 100;
    LumivexDataManager* const content = LumivexDataManager::Instance();
    // Without a data manager nothing can be seen as mounted, and the caller goes on to check the
    // stored file.
    if (file.Kind != OtaFileKind::Base || !content) return false;
    const ArchiveStore& archives = content->Archives();
    if (eng::equalCaseless(file.FileName, "Lumivex.pde")) return archives.MainPdeEntryCount() > kMainEntries;
    return eng::equalCaseless(file.FileName, "Lumivex_vi_vn.pde") &&
           archives.ViPdeEntryCount() > kVietnameseEntries;
}

bool ListsBaseArchive(const PatchManifest& manifest) {
    return std::ranges::any_of(manifest.Files,
                               [](const PendingOtaFile& file) { return file.Kind == OtaFileKind::Base; });
}

void CreateContentFolders() {
    // A folder that cannot be created fails the downloads into it.
    for (const std::string& folder : {PersistentPdeDir(), HotConfigDir(), HotBundleDir()})
        eng::files::createFolders(folder);
}

// Looks again each frame. Callers have to do their work before they next suspend, since a battle
// may begin in any later frame.
eng::Routine WaitForEndOfBattle() {
    while (OutsideOfUpdates().InBattle()) co_await eng::nextFrame();
}

} // namespace

// The old routine is stopped first, because it reads the mode and the message callback that are
// replaced here. The ready callback and `_filesAwaitReload` are left as they are, so a retry still
// answers whoever began the first attempt and still loads the files which that attempt brought.
void PatchSync::Start(SyncMode mode, std::function<void(const std::string&)> onMessage) {
    _routine.stop();
    _mode = mode;
    _onMessage = std::move(onMessage);
    _state.LastDownloadedFileCount = 0;
    _state.IsUpdating = true;
    _routine = _owner.run(RunFullPatchSyncCoroutine());
}

// The reload comes before `Finish`, whose ready callback then meets the archives that did arrive.
// If none arrived, the reload does nothing.
void PatchSync::GiveUp() {
    ReloadIfFilesArrived();
    Finish();
}

// The ready callback is dropped before `Finish`, which would call it otherwise.
// `_filesAwaitReload` survives, so the next sync can still load what has arrived.
void PatchSync::Abort() {
    _routine.stop();
    _onReadyCallback = nullptr;
    Finish();
}

eng::Routine PatchSync::RunFullPatchSyncCoroutine() {
    const bool required = _mode == SyncMode::RequiredBase;
    if (_mode != SyncMode::Background) {
        OpenOverlay();
        _overlay.SetUi("🔄 ĐANG KIỂM TRA DỮ LIỆU TỰ CẬP NHẬT...",
                       "Đang kết nối máy chủ vá lỗi tự động Cloudflare Edge...", 0.06f);
        co_await eng::waitSeconds(kCheckingPause);
    }

    const ManifestRequest request(AppendCacheBuster(_state.ManifestUrl),
                                  required ? kRequiredManifestTimeout : kManifestTimeout);
    co_await request.Finished();
    if (!request.Succeeded()) {
        if (required)
            OfferRetry("KHÔNG THỂ KẾT NỐI MÁY CHỦ TẢI TÀI NGUYÊN",
                       "Lỗi mạng: " + request.Error() + "\nVui lòng kiểm tra Wi-Fi / 4G rồi bấm Thử Lại.");
        else
            co_await KeepStoredContent();
        co_return;
    }

    const JsonValue root = request.Parse();
    // The demand on the client is judged before any file is looked at. A root that is no object
    // skips the lock and is refused by `ReadPatchManifest` just below.
    if (root.IsObject() && _lock.EvaluateManifestForceUpdate(root, true)) co_return;
    // This takes the configured address, without the cache buster, because it decides whether
    // entries may name local files.
    const std::optional<PatchManifest> manifest = ReadPatchManifest(root, _state.ManifestUrl);
    // Without archives there is no game to go on with.
    const bool usable = manifest && (!required || _state.InMemoryMode || ListsBaseArchive(*manifest));
    if (!usable) {
        if (required)
            OfferRetry("LỖI ĐỊNH DẠNG MANIFEST", "Bấm Thử Lại sau giây lát.");
        else
            Finish();
        co_return;
    }
    // A manifest without a version keeps the known one: with 12 known, 12 is compared and stored
    // again.
    const int assetVersion = manifest->AssetVersion.value_or(_state.LatestAssetVersion);
    // Title and notes are set before the download, because `TitleOr` reads the title for the
    // overlay.
    _state.LastPatchTitle = manifest->TitleFor(assetVersion);
    _state.LastPatchNotes = manifest->PatchNotes;

    Batch batch;
    co_await ListMissingFiles(*manifest, assetVersion, batch);
    if (batch.Downloads.empty()) {
        co_await ConfirmUpToDate(assetVersion);
        co_return;
    }
    co_await DownloadBatch(batch);
    // A required batch with a failure has already offered a retry. Applying it would store the
    // version and call the ready callback while an archive is missing. The other modes apply
    // whatever has arrived.
    if (!required || batch.FailedCount == 0) co_await ApplyBatch(batch, assetVersion);
}

eng::Routine PatchSync::ListMissingFiles(const PatchManifest& manifest, int assetVersion, Batch& batch) {
    // Only used in memory mode, where no file can be compared and the version has to decide. A
    // background sync with 7 stored and 8 in the manifest fetches again; with 8 and 8 it does not.
    // The other modes fetch regardless.
    const bool memoryIsStale =
        _mode != SyncMode::Background || eng::preferences().getInt(kPrefAssetVersionKey) < assetVersion;
    if (!_state.InMemoryMode) CreateContentFolders();
    for (const PendingOtaFile& file : manifest.Files) {
        if (_state.InMemoryMode) {
            if (!memoryIsStale || file.Kind == OtaFileKind::Base || file.Kind == OtaFileKind::Patch) continue;
        } else {
            if (IsMountedBaseArchive(file)) continue;
            // The lambda holds its own copy of the entry, so the work in the background does not
            // reach into the manifest.
            auto check = [file] { return IsFileSatisfied(file.DestPath, file.ExpectedSize, file.Sha256); };
            if (co_await eng::runBackground(check)) continue;
        }
        batch.Downloads.push_back({.File = file});
        // An unknown size adds 0, so this total can be too low. `DownloadBatch` raises it as files
        // arrive.
        batch.TotalBytes += file.ExpectedSize;
    }
}

eng::Routine PatchSync::KeepStoredContent() {
    co_await WaitForEndOfBattle();
    ApplyHotfixIfChanged();
    Finish("Đang sử dụng dữ liệu bản vá mới nhất đã lưu (" + ActiveVersionBadgeText() + ").");
}

eng::Routine PatchSync::ConfirmUpToDate(int assetVersion) {
    co_await WaitForEndOfBattle();
    // Remembered before the version is stored, so that a changed badge is noticed below even when
    // no hotfix was applied.
    const std::string shownVersion = ActiveVersionBadgeText();
    // An older manifest cannot lower the version here: with 9 known and 7 listed, 9 is stored.
    if (const int latest = std::max(_state.LatestAssetVersion, assetVersion); latest > 0)
        StoreAssetVersion(_state, latest);
    // Files left over from a failed attempt are loaded first. That full reload makes the hotfix
    // step and the notice unnecessary, so both are skipped after it.
    if (!ReloadIfFilesArrived() && (ApplyHotfixIfChanged() || ActiveVersionBadgeText() != shownVersion))
        OutsideOfUpdates().OnLiveHotfixApplied();
    // The updater closes the overlay when a battle begins, and then there is nothing to pause for.
    if (_mode != SyncMode::Background && _overlay.Root()) {
        _overlay.SetUi("✓ DỮ LIỆU TỰ CẬP NHẬT ĐÃ Ở BẢN MỚI NHẤT (100%)",
                       "Phiên bản hiện tại: " + ActiveVersionBadgeText(), 1);
        co_await eng::waitSeconds(kUpToDatePause);
    }
    Finish("✓ Đã đồng bộ dữ liệu tự cập nhật mới nhất (" + ActiveVersionBadgeText() + ")!");
}

eng::Routine PatchSync::DownloadBatch(Batch& batch) {
    const auto count = static_cast<int>(batch.Downloads.size());
    // A background sync shows its overlay from here on. During a battle nothing is opened and the
    // download goes on unseen.
    OpenOverlay();
    _overlay.SetUi(TitleOr("ĐANG TỰ ĐỘNG CẬP NHẬT BẢN VÁ MỚI"),
                   batch.TotalBytes < 1 ? eng::format("0.00 MB   •   Đang kết nối ({0} gói)...", count)
                                        : FormatDownloadStatsText(0, batch.TotalBytes, 0),
                   0.02f);
    const std::string title =
        TitleOr(_state.InMemoryMode ? "ĐANG CẬP NHẬT BẢN VÁ TRỰC TUYẾN" : "ĐANG TỰ ĐỘNG CẬP NHẬT BẢN VÁ");

    std::int64_t doneBytes = 0;
    int index = 0;
    for (FileDownload& download : batch.Downloads) {
        download.Index = ++index;
        download.TotalCount = count;
        // Filled in just before each download, since the files before it may have raised the
        // total.
        download.BatchCompletedBytes = doneBytes;
        download.BatchTotalBytes = batch.TotalBytes;
        // The title is captured by value because the callback stays in the caller's batch after
        // this routine has returned.
        download.ShowProgress = [this, title](const std::string& detail, float fraction) {
            _overlay.SetUi(title, detail, fraction);
        };
        if (_state.InMemoryMode)
            co_await DownloadToMemoryForWebGl(download);
        else
            co_await DownloadWithRangeResume(download);

        if (download.Ok) {
            // Keeps the progress within its total. With one file of 100 bytes and one of unknown
            // size the total starts at 100; if the second brings 40 bytes, done and total both
            // become 140.
            doneBytes += std::max(download.Bytes, download.File.ExpectedSize);
            batch.TotalBytes = std::max(batch.TotalBytes, doneBytes);
            ++_state.LastDownloadedFileCount;
            // Marked per file, so that a later failure in the batch does not hide what has already
            // arrived.
            _filesAwaitReload = true;
            continue;
        }
        ++batch.FailedCount;
        if (_mode == SyncMode::RequiredBase) {
            OfferRetry("TẢI TÀI NGUYÊN BỊ GIÁN ĐOẠN", "Không tải được " + download.File.Label +
                                                          " — bấm Thử Lại để tải tiếp phần còn thiếu!");
            co_return;
        }
    }
}

eng::Routine PatchSync::ApplyBatch(const Batch& batch, int assetVersion) {
    // A battle may also begin in the frame that shows this status.
    do {
        co_await WaitForEndOfBattle();
        _overlay.SetUi("ĐANG NẠP BẢN VÁ & ĐỒNG BỘ HỆ THỐNG...",
                       batch.TotalBytes < 1 ? "Hoàn tất 100%"
                                            : FormatDownloadStatsText(batch.TotalBytes, batch.TotalBytes, 0),
                       0.98f);
        // Gives the status a frame to appear, since the installation and the reload below run
        // without a pause.
        co_await eng::nextFrame();
    } while (OutsideOfUpdates().InBattle());

    // In memory there are no files to compare, so only the old version makes the next sync ask again.
    if (!_state.InMemoryMode || batch.FailedCount == 0) StoreAssetVersion(_state, assetVersion);
    // The bodies were held back until now so that no battle sees them arrive. They have to be in
    // place before the reload.
    for (const FileDownload& download : batch.Downloads) {
        if (_state.InMemoryMode && download.Ok) InstallInMemory(download.File, download.Body);
    }
    ReloadIfFilesArrived();

    const std::string& title = _state.LastPatchTitle;
    const int arrived = _state.LastDownloadedFileCount;
    std::string message;
    if (batch.FailedCount == 0) {
        _overlay.SetUi("✓ TẢI & ÁP DỤNG DỮ LIỆU TỰ CẬP NHẬT HOÀN TẤT (100%)",
                       eng::format("Đã cập nhật thành công {0} ({1} gói)!", title, arrived), 1);
        message = eng::format("✓ Đã tự cập nhật & áp dụng {0} ({1} gói)!", title, arrived);
    } else {
        message =
            eng::format("{0} còn thiếu {1} gói, sẽ tải tiếp ở lần kiểm tra sau.", title, batch.FailedCount);
        // Counts packages instead of bytes: 3 arrived and 1 missing fill the bar to 0.75.
        _overlay.SetUi("CHƯA TẢI ĐỦ DỮ LIỆU TỰ CẬP NHẬT", message,
                       FractionOf(arrived, arrived + batch.FailedCount, 0));
    }
    if (_overlay.Root()) co_await eng::waitSeconds(kAppliedPause);
    Finish(message);
}

void PatchSync::OpenOverlay() {
    if (!OutsideOfUpdates().InBattle()) _overlay.BuildDownloaderOverlay();
}

std::string PatchSync::TitleOr(std::string_view otherwise) const {
    return _state.LastPatchTitle.empty() ? std::string(otherwise) : eng::upper(_state.LastPatchTitle);
}

void PatchSync::OfferRetry(std::string_view title, std::string_view detail) {
    // `IsUpdating` stays set: another sync would finish and start the game without its archives.
    OpenOverlay();
    _overlay.SetUi(title, detail, 0, true, true);
}

bool PatchSync::ReloadIfFilesArrived() {
    // Testing the mark also clears it, so the files of several attempts lead to a single reload.
    if (!std::exchange(_filesAwaitReload, false)) return false;
    FullHotReloadAllSystems(!_state.InMemoryMode);
    return true;
}

// `IsUpdating` is cleared before the ready callback runs, so that the callback may start another
// sync. The callback is taken out of its member first: it is called once, and one that is set from
// inside it is kept.
void PatchSync::Finish(const std::string& message) {
    if (_onMessage && !message.empty()) _onMessage(message);
    _overlay.DestroyOverlayNow();
    _state.IsUpdating = false;
    if (const auto onReady = std::exchange(_onReadyCallback, nullptr)) onReady();
}

} // namespace lumivex
