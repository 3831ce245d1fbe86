/*
 * Passes requests from the screens on to the patch updater, the pack streamer and the toasts, and
 * does nothing where the receiver has no instance.
 */
#include "ui/shell/update_link.h"

#include "engine/ui_text.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/toast_stack.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_updater.h"

namespace lumivex {

// A lock that is already set ends the matter without the awaited version check.
eng::Task<bool> PassVersionGateAsync() {
    if (auto* updater = LumivexPatchUpdater::Instance(); updater && updater->Lock().IsForceUpdateLocked()) {
        updater->Lock().ForceQuitOutdatedApplication();
        co_return false;
    }
    co_return co_await VerifyClientIsLatestAsync();
}

void RunInteractivePatchCheck() {
    if (auto* updater = LumivexPatchUpdater::Instance()) updater->RunInteractivePatchCheck(ShowUpdateToast);
}

void ShowUpdateToast(const std::string& message) {
    if (auto* ui = MobileUIManager::Instance()) ui->Toasts().ShowToast(eng::literal(message));
}

// A request made before the streamer has booted is dropped, not queued, so the caller has to ask
// again.
void RequestPackGroupInBackground(std::string_view group) {
    if (auto* streamer = WebGlResourceStreamer::Instance(); streamer && streamer->IsBootReady())
        streamer->RequestGroupInBackground(group);
}

} // namespace lumivex
