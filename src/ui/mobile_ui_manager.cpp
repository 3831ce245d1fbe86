#include "ui/mobile_ui_manager.h"

#include "engine/clock.h"
#include "settings/player_settings.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/frame_rate_watch.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/result_popup.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/toast_stack.h"

namespace lumivex {

static MobileUIManager* instance = nullptr;
MobileUIManager* MobileUIManager::Instance() { return instance; }

MobileUIManager::MobileUIManager()
    : _root(std::make_unique<RootCanvas>()), _safeArea(std::make_unique<SafeAreaFit>(*_root)),
      _toasts(std::make_unique<ToastStack>(*_root)), _rooms(std::make_unique<RoomState>()),
      _modals(std::make_unique<ModalShell>(*this)), _screens(std::make_unique<ScreenSwitch>(*this)),
      _loading(std::make_unique<LoadingOverlay>(*_root)), _frameRate(std::make_unique<FrameRateWatch>()),
      _result(std::make_unique<ResultPopup>()) {
    _toasts->InBattle = [this] { return _screens->Current() == ScreenState::Battle; };
}

MobileUIManager::~MobileUIManager() {
    _subscriptions.clear();
    while (!_features.empty()) _features.pop_back();
}

void MobileUIManager::wake() {
    if (instance) {
        eng::destroy(&object());
        return;
    }
    instance = this;
    AddUiFeatures(*this);
}

void MobileUIManager::destroyedNow() {
    if (instance == this) instance = nullptr;
}

void MobileUIManager::start() { InitializeUiSystem(); }

void MobileUIManager::InitializeUiSystem() {
    if (std::exchange(_initialized, true)) return;
    _root->BuildRootCanvas(object());
    _safeArea->UpdateSafeAreaIfChanged(true);
    if (!ChibiDynamicBackdropController::Instance())
        object().getOrAdd<ChibiDynamicBackdropController>()->EnsureInitialized();
    _screens->BuildScreens(_root->SafeAreaRect()->object());
    _loading->BuildLoadingOverlay();
    _toasts->BuildToastOverlay();
    HookEvents();
    LumivexSettings::Instance().ApplyAll();
    Built.raise();
    _screens->ShowScreen(ScreenState::Login);
}

void MobileUIManager::HookEvents() {
    _subscriptions.clear();
    for (const auto& subscribe : _hooks) {
        if (eng::Subscription made = subscribe()) _subscriptions.push_back(std::move(made));
    }
}

void MobileUIManager::OnTick(TickStep step, std::function<void(float)> run) {
    const auto after =
        std::find_if(_ticks.begin(), _ticks.end(), [&](const auto& t) { return t.first > step; });
    _ticks.emplace(after, step, std::move(run));
}

void MobileUIManager::OnHook(std::function<eng::Subscription()> subscribe) {
    _hooks.push_back(std::move(subscribe));
}

void MobileUIManager::lateUpdate() {
    const float dt = eng::unscaledDeltaTime();
    _safeArea->UpdateSafeAreaIfChanged(false);
    _frameRate->Measure(dt);
    _frameRate->StepBattleQuality(dt, _screens->Current() == ScreenState::Battle);
    _toasts->Step(dt);
    _result->Step(dt);
    for (std::size_t i = 0; i < _ticks.size(); ++i)
        eng::detail::guarded("the interface's frame", [&] { _ticks[i].second(dt); });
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
