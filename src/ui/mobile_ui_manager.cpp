#include "ui/mobile_ui_manager.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "engine/clock.h"
#include "engine/ui_text.h"
#include "net/network_manager.h"
#include "net/network_state.h"
#include "progression/game_systems.h"
#include "settings/player_settings.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/frame_rate_watch.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/result_popup.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/shell/toast_stack.h"

#include <utility>

namespace lumivex {

static MobileUIManager* instance = nullptr;
MobileUIManager* MobileUIManager::Instance() { return instance; }

struct MobileUIManager::Shell {
    explicit Shell(MobileUIManager& ui) : Screens(ui), Season(ui) {}

    RootCanvas Root;
    SafeAreaFit SafeArea{Root};
    ToastStack Toasts{Root};
    LoadingOverlay Loading{Root};
    ModalShell Modals{Root};
    ScreenSwitch Screens;
    SeasonalTheme Season;
    FrameRateWatch FrameRate;
    ResultPopup Result;
    LobbyState Lobby;
    RoomState Rooms;
};

MobileUIManager::MobileUIManager() : _shell(std::make_unique<Shell>(*this)) {
    Toasts().InBattle = [this] { return Screen() == ScreenState::Battle; };
    Toasts().DialogTitle = [this] { return Modals().Title(); };
    _features = std::make_unique<UiFeatures>(*this);
}

MobileUIManager::~MobileUIManager() = default;

ScreenState MobileUIManager::Screen() const { return _shell->Screens.Current(); }
RootCanvas& MobileUIManager::Root() { return _shell->Root; }
SafeAreaFit& MobileUIManager::SafeArea() { return _shell->SafeArea; }
ScreenSwitch& MobileUIManager::Screens() { return _shell->Screens; }
ToastStack& MobileUIManager::Toasts() { return _shell->Toasts; }
LoadingOverlay& MobileUIManager::Loading() { return _shell->Loading; }
ModalShell& MobileUIManager::Modals() { return _shell->Modals; }
SeasonalTheme& MobileUIManager::Season() { return _shell->Season; }
FrameRateWatch& MobileUIManager::FrameRate() { return _shell->FrameRate; }
ResultPopup& MobileUIManager::Result() { return _shell->Result; }
LobbyState& MobileUIManager::Lobby() { return _shell->Lobby; }
RoomState& MobileUIManager::Rooms() { return _shell->Rooms; }

void MobileUIManager::wake() {
    if (instance) {
        eng::destroy(&object());
        return;
    }
    instance = this;
}

void MobileUIManager::destroyedNow() {
    if (instance == this) instance = nullptr;
}

void MobileUIManager::start() { InitializeUiSystem(); }

void MobileUIManager::InitializeUiSystem() {
    if (std::exchange(_initialized, true)) return;
    LinkBattle();
    Root().BuildRootCanvas(object());
    SafeArea().UpdateSafeAreaIfChanged(true);
    if (!ChibiDynamicBackdropController::Instance())
        object().getOrAdd<ChibiDynamicBackdropController>()->EnsureInitialized();
    Screens().BuildScreens(Root().SafeAreaRect()->object());
    Loading().BuildLoadingOverlay();
    Toasts().BuildToastOverlay();
    HookEvents();
    LumivexSettings::Instance().ApplyAll();
    Season().ApplyStoredState();
    Screens().ShowScreen(ScreenState::Login);
    if (eng::playing()) _features->Login.TryPollBrowserPreAuth();
}

void MobileUIManager::LinkBattle() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!battle) return;
    // The canvas is bound to the overlay camera.
    battle->EnsureCameraAndShowroom();
    BattleOutside& outside = battle->Outside();
    outside.IsBackdropActive = [] {
        const auto* backdrop = ChibiDynamicBackdropController::Instance();
        return backdrop && backdrop->IsBackdropActive();
    };
    outside.IsWorkshopPreviewActive = [] {
        return instance && instance->Features().Lobby.Stage().IsInEnhanceWorkshopPreview();
    };
}

void MobileUIManager::HookEvents() {
    _subscriptions.clear();
    const auto hook = [this](auto& event, auto handler) {
        _subscriptions.push_back(event.subscribe(handler));
    };
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        hook(systems->OnSystemsChanged, [this] { _features->Lobby.HandleSystemsChanged(); });
        hook(systems->CardRemovedAtIndex, [this](int index) { _features->Cards.HandleCardRemoved(index); });
    }
    // The battle's toasts name other players.
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        hook(battle->Events().OnSupplyPickupToast,
             [](const std::string& text) { ShowToast(eng::literal(text)); });
    if (LumivexNetworkManager* network = LumivexNetworkManager::Instance())
        hook(network->Events().OnRoomListUpdated, [this] { _features->Bridge.HandleRoomListUpdated(); });
    hook(SafeArea().Refitted, [this] { RefitScreen(); });
    _features->Hud.HookEvents();
}

void MobileUIManager::RefitScreen() {
    if (Screen() == ScreenState::CharSelect) _features->CharSelect.Choice().ApplyCharSelectShowroomFraming();
    if (Screen() == ScreenState::Lobby) _features->Lobby.Stage().Refit();
}

void MobileUIManager::lateUpdate() {
    const float dt = eng::unscaledDeltaTime();
    SafeArea().UpdateSafeAreaIfChanged(false);
    FrameRate().Measure(dt);
    FrameRate().StepBattleQuality(dt, Screen() == ScreenState::Battle);
    Toasts().Step(dt);
    Result().Step(dt);
    _features->Arena.Queue.UpdateMatchmakingQueueTick(dt);
    _features->Bridge.Step();
    switch (Screen()) {
    case ScreenState::Login:
        _features->Login.Step(dt);
        break;
    case ScreenState::CharSelect:
        break;
    case ScreenState::Lobby:
        _features->Lobby.Step(dt);
        break;
    case ScreenState::Battle:
        _features->Hud.UpdateBattleHudLive(dt);
        break;
    }
    Season().StepUiChristmasSnowfall(dt);
}

void ShowToast(std::string_view message) {
    if (instance) instance->Toasts().ShowToast(message);
}
void ShowScreen(ScreenState state) {
    if (instance) instance->Screens().ShowScreen(state);
}
void CloseActiveModal() {
    if (instance) instance->Modals().CloseActiveModal();
}

} // namespace lumivex
