#include "ui/mobile_ui_manager.h"

#include "engine/clock.h"
#include "settings/player_settings.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/routes.h"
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
}

void MobileUIManager::HookEvents() { _subscriptions.clear(); }

void MobileUIManager::lateUpdate() {
    const float dt = eng::unscaledDeltaTime();
    SafeArea().UpdateSafeAreaIfChanged(false);
    FrameRate().Measure(dt);
    FrameRate().StepBattleQuality(dt, Screen() == ScreenState::Battle);
    Toasts().Step(dt);
    Result().Step(dt);
    UpdateMatchmakingQueueTick(dt);
    switch (Screen()) {
    case ScreenState::Login:
        break;
    case ScreenState::CharSelect:
        break;
    case ScreenState::Lobby:
        break;
    case ScreenState::Battle:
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
