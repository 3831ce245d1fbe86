/*
 * Defines what each phase of the start does and in which order. Small functions wrap each
 * manager's creation in the common step signature, and three constant lists arrange them: managers
 * first, then one of two interface lists. The order matters because later steps use the instances
 * that earlier ones created.
 */
#include "app/start_order.h"

#include "app/layer_links.h"
#include "app/network_links.h"
#include "app/update_links.h"
#include "audio/sound_synthesizer.h"
#include "audio/voice_chat_controller.h"
#include "battle/battle_controller.h"
#include "content/data_manager.h"
#include "engine/object.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/mobile_ui_manager.h"
#include "updates/hotfix/hotfix_engine.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/patch_updater.h"

#include <array>

namespace lumivex {

namespace {

/// Adds a manager to the root; its `wake` has run when this returns.
template <class Manager> void Add(eng::Object& root) { root.getOrAdd<Manager>(); }

// The links come first, as their wake fills the hooks of the update code. They are passed into the
// store's creation so that the rules are subscribed before its first load.
void AddContentStore(eng::Object& root) {
    UpdateLinks& links = *root.getOrAdd<UpdateLinks>();
    root.add<LumivexDataManager>(
        [&links](LumivexDataManager& content) { links.ApplyRulesAfterEachLoad(content); });
}

void AddPackStreamer(eng::Object& root) {
    // The streamer has to exist before the next line, which subscribes to its event through its
    // instance.
    root.getOrAdd<WebGlResourceStreamer>();
    root.getOrAdd<UpdateLinks>()->ShowStreamedArtInShowroom();
}

void ApplyLiveRules(eng::Object&) { ApplyHotfixToDataManager(); }

// The updater was already added among the managers, so this normally finds it and only starts the
// check.
void CheckForPatches(eng::Object& root) { root.getOrAdd<LumivexPatchUpdater>()->StartBootAutoPatchCheck(); }

/// It has its own object, which is destroyed before the root: its last save needs the other managers.
void AddCloudClient(eng::Object&) { LumivexCloudOnlineService::EnsureExists(); }

void ShowShowroom(eng::Object& root) {
    // Without a battle controller the step does nothing.
    if (const auto battle = root.get<LumivexBattleController>()) battle->EnsureCameraAndShowroom();
}

/// The login screen's sky is created before anything else is shown.
void AddBackdrop(eng::Object& root) {
    root.getOrAdd<ChibiDynamicBackdropController>()->SetBackdropScene(true, 0);
}

void AddInterface(eng::Object& root) { root.getOrAdd<MobileUIManager>()->InitializeUiSystem(); }

// LayerLinks follows the content store and the game systems because its wake dereferences both.
// The network links follow the cloud client and the battle controller, which they connect.
const std::array kManagers{
    StartStep{"LumivexDataManager", AddContentStore},
    StartStep{"LumivexPatchUpdater", Add<LumivexPatchUpdater>},
    StartStep{"WebGlResourceStreamer", AddPackStreamer},
    StartStep{"LumivexNetworkManager", Add<LumivexNetworkManager>},
    StartStep{"LumivexCloudOnlineService", AddCloudClient},
    StartStep{"LumivexGameSystems", Add<LumivexGameSystems>},
    StartStep{"LayerLinks", Add<LayerLinks>},
    StartStep{"MobileSoundSynthesizer", Add<MobileSoundSynthesizer>},
    StartStep{"LumivexBattleController", Add<LumivexBattleController>},
    StartStep{"LumivexVoiceChatController", Add<LumivexVoiceChatController>},
    StartStep{"network links", LinkNetworkAndBattle},
    StartStep{"live rules, now that every manager can take them", ApplyLiveRules},
    StartStep{"camera and showroom", ShowShowroom},
    StartStep{"ChibiDynamicBackdropController", AddBackdrop},
};

// The patch check runs last, when the interface that can show its messages exists.
const std::array kInterface{
    StartStep{"MobileUIManager", AddInterface},
    StartStep{"patch check", CheckForPatches},
};

// Backdrop and showroom already ran among the managers, before the content had arrived, so they
// run again here. There is no patch check in this list.
const std::array kAfterDownload{
    StartStep{"ChibiDynamicBackdropController", AddBackdrop},
    StartStep{"MobileUIManager", AddInterface},
    StartStep{"camera and showroom", ShowShowroom},
};

} // namespace

// The spans refer to arrays that live until the program ends. The arrays are filled during static
// initialisation, so static initialisers in other files must not call these functions.
std::span<const StartStep> ManagerSteps() { return kManagers; }
std::span<const StartStep> InterfaceSteps() { return kInterface; }
std::span<const StartStep> AfterDownloadSteps() { return kAfterDownload; }

} // namespace lumivex
