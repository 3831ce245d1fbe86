/*
 * Forwards preview and inspection calls to the patch updater's overlay and update lock. The
 * downloader overlay is built before its texts and progress are set, since the labels have to
 * exist by then. Apart from that preview, the calls only read.
 */
#include "devhooks/patch_hooks.h"

#include "engine/ui.h"
#include "updates/overlays/update_overlays.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_updater.h"

namespace lumivex {

void BuildDownloaderOverlayForPreview(LumivexPatchUpdater& updater, std::string_view patchTitle,
                                      std::string_view detailLine, float progress01) {
    updater.Overlay().BuildDownloaderOverlay();
    updater.Overlay().SetUi(patchTitle, detailLine, progress01);
}

eng::Ref<eng::Object> DebugPatchOverlayRoot(LumivexPatchUpdater& updater) { return updater.Overlay().Root(); }

std::string DebugLastDisplayedTransferStats(LumivexPatchUpdater& updater) {
    // Reads the label that is on screen, so the result is the text as displayed and not the
    // numbers behind it. A null label gives an empty string.
    const eng::Ref<eng::Text> label = updater.Overlay().Dock().Detail;
    return label ? label->text() : std::string();
}

int DebugLastDownloadedFileCount(const LumivexPatchUpdater& updater) {
    return updater.LastDownloadedFileCount;
}

eng::Ref<eng::Object> DebugForceUpdateGateRoot(LumivexPatchUpdater& updater) { return updater.Lock().Gate(); }

int DebugForceQuitInvokedCount(LumivexPatchUpdater& updater) { return updater.Lock().ForceQuitCount(); }

} // namespace lumivex
