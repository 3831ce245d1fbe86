/*
 * Fills the hooks through which update and network code reach the battle, the interface and each
 * other. The hooks are set in wake, before most managers exist; the lambdas therefore look up
 * their instance at each call and do nothing, or answer false, when there is none. Two further
 * methods subscribe to the content store and the pack streamer, and those subscriptions stay in
 * the component.
 */
#include "app/update_links.h"

#include "battle/battle_controller.h"
#include "battle/match/class_defaults.h"
#include "battle/match/lobby_entry.h"
#include "battle/match/match_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "net/cloud/online_shop.h"
#include "net/cloud_service.h"
#include "net/net_outside.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/content_updates.h"
#include "updates/hotfix/hotfix_engine.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_updater.h"
#include "updates/updates_outside.h"

#include <utility>

namespace lumivex {
namespace {

void RefreshShowroomHero() {
    // Packs can be mounted before the battle controller exists; then there is no hero to refresh.
    if (auto* battle = LumivexBattleController::Instance()) battle->Match().Lobby().ShowNewlyMountedArt();
}

void LinkBattleAndInterface(UpdatesOutside& outside) {
    outside.InBattle = [] {
        // The loading screen already holds parts of the content.
        const auto* battle = LumivexBattleController::Instance();
        auto* ui = MobileUIManager::Instance();
        // Either condition is enough, so an update also counts the player as in battle while the
        // loading screen is up, before the match itself has started.
        return (battle && battle->State().Match->InBattle) || (ui && ui->Rooms().Queue.IsLoadingIntoBattle);
    };
    outside.ApplyOccupationDefaults = [] {
        if (auto* battle = LumivexBattleController::Instance())
            battle->Match().Classes().TakeChangedContent();
    };
    outside.EnterShowroomMode = [] {
        auto* battle = LumivexBattleController::Instance();
        // The showroom is entered only out of a running battle; otherwise the call changes
        // nothing.
        if (battle && battle->State().Match->InBattle) battle->EnterShowroomMode();
    };
    outside.ShowToast = ShowUpdateToast;
    outside.OnLiveHotfixApplied = [] {
        OnLiveHotfixApplied();
        // The shop was rebuilt without the service's changes.
        if (auto* cloud = SignedInCloud()) cloud->Shop().FetchAndApplyOnlineShopOverridesAsync();
    };
}

void LinkNetwork(NetOutside& outside) {
    outside.IsForceUpdateLocked = [] {
        auto* updater = LumivexPatchUpdater::Instance();
        // A missing updater reads as not locked.
        return updater && updater->Lock().IsForceUpdateLocked();
    };
    outside.VerifyClientIsLatestAsync = VerifyClientIsLatestAsync;
    outside.TriggerMandatoryClientUpdateLock = [](const std::string& version, int build, bool autoQuitGame) {
        if (auto* updater = LumivexPatchUpdater::Instance())
            updater->Lock().TriggerMandatoryClientUpdateLock(version, build, autoQuitGame);
    };
    // There are three outcomes. Without an updater the request is dropped. During a running update
    // only the pending flag is set. Otherwise a check starts and takes over the callback. In the
    // first two cases onStatus is never called, so the caller must not wait for it.
    outside.StartBackgroundIncrementalCheck = [](LumivexPatchUpdater::StatusCallback onStatus) {
        auto* updater = LumivexPatchUpdater::Instance();
        if (!updater) return;
        // A running sync may have read its manifest before this release.
        if (updater->IsUpdating)
            updater->HasPendingPostBattleHotfix = true;
        else
            updater->StartBackgroundIncrementalCheck(std::move(onStatus));
    };
    outside.MarkPendingPostBattleHotfix = [] {
        // This only leaves a mark on the updater and starts nothing itself.
        if (auto* updater = LumivexPatchUpdater::Instance()) updater->HasPendingPostBattleHotfix = true;
    };
    outside.ApplyHotfixShopRules = ApplyHotfixShopRules;
}

} // namespace

void UpdateLinks::wake() {
    // The hooks live outside this component, so they can be set before the managers they reach are
    // added.
    LinkBattleAndInterface(OutsideOfUpdates());
    LinkNetwork(OutsideOfNet());
}

// Assigning an empty value drops all hooks of the update code at once, including those to battle
// and interface.
void UpdateLinks::destroyedNow() { OutsideOfUpdates() = {}; }

void UpdateLinks::ApplyRulesAfterEachLoad(LumivexDataManager& content) {
    // The store is passed in rather than looked up, because this is called while it is being
    // created.
    _links.push_back(content.ConfigurationLoaded.subscribe(ApplyHotfixToDataManager));
}

void UpdateLinks::ShowStreamedArtInShowroom() {
    // The group's name is ignored: any mounted group may hold art that the hero in the showroom
    // uses.
    _links.push_back(WebGlResourceStreamer::Instance()->OnPackGroupMounted.subscribe(
        [](const std::string&) { RefreshShowroomHero(); }));
}

} // namespace lumivex
