/*
 * Connects the screens to the patch updater, the pack streamer and the loaded content. Nothing is
 * cached here: a function asks for the current updater, streamer or UI manager when it runs.
 * Messages travel from the updater to the toasts, and download progress from the streamer to the
 * loading overlay.
 */
#include "ui/shell/content_updates.h"

#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "content/sprites/sprite_library.h"
#include "engine/ui_text.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/screens/login_screen.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/toast_stack.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_updater.h"

namespace lumivex {
namespace {

/// The screens are built once, so their images would otherwise show the old art until the next start.
void ReloadArchiveImages(const eng::Object* canvas) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content || !canvas) return;
    for (const eng::Ref<eng::Image>& image : canvas->getAllInSubtree<eng::Image>(true))
        image->setSprite(content->Sprites().Reloaded(image->sprite()));
}

} // namespace

// The lock is checked first, so a locked client quits without asking for the latest version. The
// false result still stops a caller that is waiting at the gate.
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

void OnLiveHotfixApplied() {
    MobileUIManager* ui = MobileUIManager::Instance();
    if (!ui) return;
    // Existing widgets get their new sprites first, then the screens take in the archives. The
    // current screen is asked for after that, and only login and lobby need a further step.
    ReloadArchiveImages(ui->Root().CanvasObject());
    ui->Screens().RebuildWithArrivedArchives();
    if (ui->Screen() == ScreenState::Login) ui->Login().ShowHotfixNotice();
    if (ui->Screen() == ScreenState::Lobby) RefreshHeaderAndPanel();
}

void RequestPackGroupInBackground(std::string_view group) {
    // A request made before the streamer is ready is dropped, not queued.
    if (auto* streamer = WebGlResourceStreamer::Instance(); streamer && streamer->IsBootReady())
        streamer->RequestGroupInBackground(group);
}

// The routine keeps references to both arguments across its wait, so they must outlive it.
eng::Routine StreamPacksOfSelectedMap(const MatchSetup& setup, LoadingOverlay& overlay) {
    WebGlResourceStreamer* const streamer = WebGlResourceStreamer::Instance();
    if (!streamer || !streamer->IsBootReady()) co_return;
    const std::vector<MapLevelRef>& maps = LumivexDataManager::Instance()->Maps().MapLevels;
    // A negative index turns into a huge unsigned number, so the single size comparison below also
    // catches -1. The streamer then gets an empty code.
    const auto index = static_cast<std::size_t>(setup.SelectedMapIndex);
    const eng::Routine stream = streamer->CoEnsureGroupsForBattle(
        index < maps.size() ? maps[index]->Code : std::string(), setup.SelectedMapDisplayName,
        [&overlay](float fraction, const std::string& label) {
            overlay.SetBattleLoadingProgress(fraction, label);
        });
    co_await stream;
}

} // namespace lumivex
