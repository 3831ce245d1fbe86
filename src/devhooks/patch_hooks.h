#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>

/// Stages the patch updater's views and reads its counters.
namespace lumivex {

class LumivexPatchUpdater;

/// Opens the overlay with this status and no buttons, without a sync.
void BuildDownloaderOverlayForPreview(LumivexPatchUpdater& updater, std::string_view patchTitle,
                                      std::string_view detailLine, float progress01);
eng::Ref<eng::Object> DebugPatchOverlayRoot(LumivexPatchUpdater& updater);
/// Empty while the overlay is closed.
std::string DebugLastDisplayedTransferStats(LumivexPatchUpdater& updater);
int DebugLastDownloadedFileCount(const LumivexPatchUpdater& updater);

eng::Ref<eng::Object> DebugForceUpdateGateRoot(LumivexPatchUpdater& updater);
int DebugForceQuitInvokedCount(LumivexPatchUpdater& updater);

} // namespace lumivex
