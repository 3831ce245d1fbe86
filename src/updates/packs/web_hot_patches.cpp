/*
 * Fetches the patch manifest, downloads the hot configurations and then the hot bundles it lists,
 * one at a time, and installs each in memory before content is reloaded and hotfixes are applied.
 * The steps run as one coroutine and share the PatchState and a count of installed files, which
 * decides whether a reload is needed. Without a readable manifest the run ends early, while a
 * single file that fails just leaves the count as it was. Progress climbs from 0.91 to 0.995 and
 * goes to both the callback and the page.
 */
#include "updates/packs/web_hot_patches.h"

#include "content/data_manager.h"
#include "engine/network.h"
#include "engine/text.h"
#include "updates/hotfix/hotfix_engine.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/file_download.h"
#include "updates/patches/patch_state.h"
#include "updates/transfer.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

constexpr float kManifestTimeout = 10, kConfigTimeout = 12, kBundleTimeout = 35;
constexpr std::string_view kPageStage = "OTA_PATCH";

class WebHotPatches {
public:
    WebHotPatches(PatchState& state, BootProgressCallback onProgress)
        : _state(state), _onProgress(std::move(onProgress)) {}

    eng::Routine Run() {
        if (_onProgress)
            _onProgress("ĐANG KIỂM TRA DỮ LIỆU TỰ CẬP NHẬT TRỰC TUYẾN...",
                        "Kết nối máy chủ bản vá tự động Cloudflare Edge...", 0.91f, false);
        NotifyJsProgress(kPageStage, "Đang kiểm tra dữ liệu tự cập nhật trực tuyến...", 0.91f);
        const ManifestRequest request(AppendCacheBuster(_state.ManifestUrl), kManifestTimeout);
        co_await request.Finished();
        const std::optional<PatchManifest> manifest = ReadPatchManifest(request.Parse(), _state.ManifestUrl);
        if (!manifest) co_return;

        // The larger number wins, so an older manifest can't lower the version: a state at 12 that
        // meets a manifest with 9 stays at 12. A manifest without a version counts as 0.
        _state.LatestAssetVersion = std::max(_state.LatestAssetVersion, manifest->AssetVersion.value_or(0));
        _state.LastPatchTitle = manifest->TitleFor(_state.LatestAssetVersion);
        _state.LastPatchNotes = manifest->PatchNotes;
        // The state already has the new version, title and notes here, but nothing gets downloaded
        // or stored.
        if (!LumivexDataManager::Instance()) co_return;

        co_await FetchConfigs(*manifest);
        co_await FetchBundles(*manifest);
        _state.LastDownloadedFileCount = _arrived;
        if (_state.LatestAssetVersion > 0) StoreAssetVersion(_state, _state.LatestAssetVersion);
        // Reloading waits until both groups are through, so content is rebuilt once rather than
        // per file, and not at all when nothing was installed.
        if (_arrived > 0) ReloadContentFromMemory();
        ApplyHotfixIfChanged();
        Report("✓ CẬP NHẬT DỮ LIỆU MỚI NHẤT HOÀN TẤT",
               eng::format("✓ Đã áp dụng {0} ({1} gói tự cập nhật)!", _state.LastPatchTitle, _arrived),
               0.995f);
        co_await eng::waitSeconds(0.45f);
    }

private:
    static eng::HttpOptions RequestFor(const PendingOtaFile& file, float timeoutSeconds) {
        eng::HttpOptions options(AppendCacheBuster(file.Url));
        options.timeoutSeconds = timeoutSeconds;
        return options;
    }

    void Report(std::string_view stage, std::string_view detail, float fraction) const {
        if (_onProgress) _onProgress(stage, detail, fraction, false);
        NotifyJsProgress(kPageStage, detail, fraction);
    }

    // An empty body is refused before the digest test, because MatchesDigestAsync accepts any body
    // when the manifest gives no digest.
    eng::Routine Install(const PendingOtaFile& file, const eng::HttpRequest& request) {
        if (!request.succeeded() || request.body().empty()) co_return;
        const eng::Task<bool> check = MatchesDigestAsync(request.body(), file.Sha256);
        if (!co_await check) co_return;
        InstallInMemory(file, request.body());
        ++_arrived;
    }

    eng::Routine FetchConfigs(const PatchManifest& manifest) {
        for (const PendingOtaFile& file : manifest.Files) {
            if (file.Kind != OtaFileKind::HotConfig) continue;
            Report("ĐANG TẢI DỮ LIỆU TỰ CẬP NHẬT...",
                   eng::format("[Bản Vá #{0}] Đang tải cấu hình tự cập nhật {1}...",
                               _state.LatestAssetVersion, file.FileName),
                   0.93f);
            const eng::HttpRequest request(RequestFor(file, kConfigTimeout));
            co_await request.finished();
            co_await Install(file, request);
        }
    }

    eng::Routine FetchBundles(const PatchManifest& manifest) {
        // A filtered copy, so that index and size count bundles alone in the ratio below.
        std::vector<PendingOtaFile> bundles = manifest.Files;
        std::erase_if(bundles,
                      [](const PendingOtaFile& file) { return file.Kind != OtaFileKind::HotBundle; });
        for (std::size_t index = 0; index < bundles.size(); ++index) {
            const PendingOtaFile& file = bundles[index];
            const eng::HttpRequest request(RequestFor(file, kBundleTimeout));
            TransferRate rate(kMemoryRateWeight);
            while (!request.done()) {
                const std::int64_t bytes = request.receivedBytes();
                rate.SampleEvery(kStreamSampleSeconds, bytes);
                // With 4 bundles, the second one half done gives (1 + 0.5) / 4 = 0.375, reported
                // as 0.94 + 0.05 * 0.375, about 0.959. The divisor can't be 0, since the loop body
                // needs at least one bundle.
                const float ratio =
                    (static_cast<float>(index) + request.progress()) / static_cast<float>(bundles.size());
                Report("ĐANG TẢI GÓI DỮ LIỆU TỰ CẬP NHẬT...",
                       FormatDownloadStatsText(bytes, file.ExpectedSize, rate.BytesPerSecond()),
                       0.94f + 0.05f * ratio);
                co_await eng::nextFrame();
            }
            co_await Install(file, request);
        }
    }

    PatchState& _state;
    BootProgressCallback _onProgress;
    int _arrived = 0;
};

} // namespace

eng::Routine CoSyncWebGlHotPatches(PatchState& state, BootProgressCallback bootProgressCb) {
    // The object lives in this coroutine's frame, which keeps the members that Run uses valid
    // across its waits. The state is held by reference and must outlive the routine.
    WebHotPatches patches(state, std::move(bootProgressCb));
    co_await patches.Run();
}

} // namespace lumivex
