#include "app/bootstrap.h"
#include "battle/battle_controller.h"
#include "benchmarks/target.h"
#include "content/data_manager.h"
#include "devhooks/cloud_hooks.h"
#include "engine/canvas/access.h"
#include "engine/canvas/render_data.h"
#include "engine/clock.h"
#include "engine/platform.h"
#include "engine/scene/frame_hooks.h"
#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "progression/game_systems.h"
#include "progression/profiles/account_grants.h"
#include "progression/profiles/class_slots.h"
#include "tests/support/temp_folder.h"
#include "ui/features.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/root_canvas.h"

#include <fmt/format.h>

#include <chrono>
#include <utility>
#include <vector>

namespace {

using namespace lumivex;

constexpr int kSwitches = 40, kFirstVisitFrames = 10;

const std::vector<Target> targets = [] {
    std::vector<Target> all;
    for (int tab = 0; tab < kLobbyTabCount; ++tab)
        all.emplace_back(fmt::format("LobbyTab/{}/iterations:{}/manual_time", tab, kSwitches), 200);
    return all;
}();

/// The whole game in the lobby, with an account that owns everything and without a service.
MobileUIManager& EnterGrownLobby() {
    static const TempFolder data;
    eng::startPlatform({.offscreen = true, .dataFolder = data.path(), .packageFolder = LUMIVEX_PACKAGE});
    CurrentNetSettings().SetServiceUrl("http://127.0.0.1:1");
    // A frame of fixed length does not sleep until the next one is due.
    eng::clocks::fixFrameTime(1 / 60.0f);
    AutoCreateOnBoot();
    DebugSimulateAuthenticatedSessionForVerification(LumivexCloudOnlineService::EnsureExists(), "alice", "",
                                                     false);
    LumivexGameSystems& systems = *LumivexGameSystems::Instance();
    systems.Slots().SaveCharacterToClassSlot(Occupation::Guardian, "alice", 0, 0, 30);
    systems.Grants().GrantFullOfflineTestAccountResources(LumivexDataManager::Instance());
    LumivexBattleController::Instance()->ApplyOccupationDefaults(Occupation::Guardian);
    ShowScreen(ScreenState::Lobby);
    return *MobileUIManager::Instance();
}

/// From the tap on a tab that was open before to the finished list of draw calls. The time to switch back to
/// another tab is not counted.
void SwitchLobbyTab(benchmark::State& state) {
    MobileUIManager& ui = EnterGrownLobby();
    eng::detail::FrameHooks& hooks = eng::detail::frameHooks();
    const auto drawCameras = std::exchange(hooks.drawCameras, nullptr);
    eng::Canvas& canvas = *ui.Root().Canvas();
    const auto show = [&](LobbyTab tab) {
        ui.Features().Lobby.SelectTab(tab);
        eng::runFrame();
        eng::canvas::Access::renderData(canvas)->assemble(canvas, eng::kAllLayers);
    };
    const auto measured = static_cast<LobbyTab>(state.range(0));
    const LobbyTab other = measured == LobbyTab::Arena ? LobbyTab::Depot : LobbyTab::Arena;
    // The first visit is not measured. It lasts a few frames, over which the deck renders its portraits.
    show(measured);
    for (int frame = 0; frame < kFirstVisitFrames; ++frame) eng::runFrame();
    for (auto _ : state) {
        show(other);
        const auto start = std::chrono::steady_clock::now();
        show(measured);
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    hooks.drawCameras = drawCameras;
    eng::clearScene();
}
BENCHMARK(SwitchLobbyTab)
    ->Name("LobbyTab")
    ->DenseRange(0, kLobbyTabCount - 1)
    ->UseManualTime()
    ->Iterations(kSwitches)
    ->Unit(benchmark::kMicrosecond);

} // namespace
