/*
 * Runs a real patch sync against a service in the same process and reports the longest frame, not
 * the duration of the download. A large file is written to the service's folder, the updater is
 * started, and frames run until it is done, while time and resident memory are sampled after each.
 * The run fails if the file does not arrive or memory grows too much.
 */
#include "benchmarks/target.h"

#include "engine/clock.h"
#include "engine/scene/frame_hooks.h"
#include "engine/store.h"
#include "net/net_settings.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/temp_folder.h"
#include "tools/local_service/service.h"
#include "updates/patches/patch_updater.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <thread>
#include <utility>

namespace {

using namespace lumivex;

const Target download{"Download/megabytes:100/iterations:1/manual_time", 200};
constexpr double kMaxGrowthMegabytes = 32;

// Resident memory in millions of bytes: 10,000 pages of 4096 bytes give 40.96. If the file can't
// be read, both counts stay 0 and so does the result.
double ResidentMegabytes() {
    long pages = 0, residentPages = 0;
    std::ifstream("/proc/self/statm") >> pages >> residentPages;
    return static_cast<double>(residentPages * sysconf(_SC_PAGESIZE)) / 1e6;
}

void WriteLargeFile(const std::string& file, std::int64_t megabytes) {
    // One block of a million bytes is written again and again, so 100 megabytes are 100,000,000
    // bytes on disk but never in memory at once.
    const eng::Bytes megabyte(1'000'000, 0x5A);
    const auto writer = eng::files::Writer::open(file, eng::files::Writer::Mode::Truncate);
    for (std::int64_t i = 0; i < megabytes; ++i) writer->write(megabyte);
}

/// The longest frame of a sync that downloads one file over loopback, checks its digest and installs it. The
/// service runs in this process, so its memory counts too.
void Download(benchmark::State& state) {
    const PreferencesInMemory preferences;
    const TempFolder content, data;
    eng::files::setFolders(data.path(), LUMIVEX_PACKAGE);
    eng::files::createFolders(content / "patches");
    WriteLargeFile(content / "patches/large.bin", state.range(0));
    const local_service::Service service({.contentFolder = content.path()});
    CurrentNetSettings().SetServiceUrl(service.Url());
    const eng::Ref<LumivexPatchUpdater> updater = eng::Object::create("Updater")->add<LumivexPatchUpdater>();
    eng::clocks::fixFrameTime(0);
    // An earlier benchmark may have started the renderer, whose time is not the download's.
    eng::detail::FrameHooks& hooks = eng::detail::frameHooks();
    // The exchange empties the hook and keeps the old one, which is put back after the scene is
    // cleared.
    const auto drawCameras = std::exchange(hooks.drawCameras, nullptr);
    const auto drawOverlays = std::exchange(hooks.drawOverlays, nullptr);

    for (auto _ : state) {
        // Opens the overlay, whose images are no part of the download.
        updater->StartBootAutoPatchCheck();
        eng::runFrame();
        // Read after the overlay's first frame, so that its memory belongs to the baseline.
        const double before = ResidentMegabytes();
        double peak = before;
        std::int64_t longestFrame = 0;
        while (updater->IsUpdating) {
            const std::int64_t start = eng::nanoTicks();
            eng::runFrame();
            longestFrame = std::max(longestFrame, eng::nanoTicks() - start);
            peak = std::max(peak, ResidentMegabytes());
            // Lies outside the timed span; it leaves the processor to the service and the transfer
            // between frames.
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        // Nanoseconds to the seconds that the library expects: 200,000,000 become 0.2.
        state.SetIterationTime(static_cast<double>(longestFrame) * 1e-9);
        state.counters["grownMB"] = peak - before;
        if (updater->LastDownloadedFileCount != 1) state.SkipWithError("the file did not arrive");
        // The limit is about a third of the 100 MB file, so holding the whole download in memory
        // would fail.
        if (peak - before >= kMaxGrowthMegabytes) state.SkipWithError("the process grew by 32 MB or more");
    }
    eng::clearScene();
    hooks.drawCameras = drawCameras;
    hooks.drawOverlays = drawOverlays;
    CurrentNetSettings() = {};
}
BENCHMARK(Download)
    ->ArgName("megabytes")
    ->Arg(100)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
