/*
 * Runs the interface as one component that splits its state in two: a shell built once with the
 * manager, and a session that is thrown away and rebuilt after a return to the login screen. The
 * accessors lead to parts of either half, and the handlers and the frame step look features up at
 * the moment of use, so they reach the session that is current. Start-up builds the canvas, the
 * screens and the overlays and then subscribes to events, while each late update steps the
 * overlays first and then the shown screen. A renewal has to end routines, widgets and
 * subscriptions before it destroys the features they use.
 */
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
#include "progression/rewards/vip_pass.h"
#include "settings/player_settings.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/rooms/room_state.h"
#include "ui/screens/login_screen.h"
#include "ui/shell/frame_rate_watch.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/result_popup.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/shell/toast_stack.h"

#include <optional>
#include <utility>

namespace lumivex {

static MobileUIManager* instance = nullptr;
MobileUIManager* MobileUIManager::Instance() { return instance; }

// Members are built in the order of declaration, so Root must stay ahead of the parts that take it
// by reference. Screens, Season and Login receive the manager while `_shell` is still unset, so
// their constructors may keep the reference but must not call accessors such as `Root()`.
struct MobileUIManager::Shell {
    explicit Shell(MobileUIManager& ui) : Screens(ui), Season(ui), Login(ui) {}

    RootCanvas Root;
    SafeAreaFit SafeArea{Root};
    ToastStack Toasts{Root};
    LoadingOverlay Loading{Root};
    ModalShell Modals{Root};
    ScreenSwitch Screens;
    SeasonalTheme Season;
    FrameRateWatch FrameRate;
    ResultPopup Result;
    LoginScreen Login;
};

// Features comes last so that it is also destroyed first, while the lobby and room state it uses
// still exists. It is optional because it can only be built once `_session` points here: `Lobby()`
// and `Rooms()` go through that pointer.
struct MobileUIManager::Session {
    LobbyState Lobby;
    RoomState Rooms;
    /// Their constructors already use the state above.
    std::optional<UiFeatures> Features;
};

namespace {
// Has no behaviour of its own. It is a separate object to run routines on, so that destroying that
// object ends them together.
class SessionScope final : public eng::Component {};
} // namespace

MobileUIManager::MobileUIManager() : _shell(std::make_unique<Shell>(*this)) {
    Toasts().InBattle = [this] { return Screen() == ScreenState::Battle; };
    Toasts().DialogTitle = [this] { return Modals().Title(); };
    BeginSession();
}

MobileUIManager::~MobileUIManager() = default;

// The routine object comes first because `run` and `SessionRoutines` need it, and the features are
// built last because their constructors may already use both that and the state.
void MobileUIManager::BeginSession() {
    _sessionRoutines = eng::Object::create("Session", &object())->add<SessionScope>();
    _session = std::make_unique<Session>();
    _session->Features.emplace(*this);
}

void MobileUIManager::EndSession() {
    // Whoever calls this may be a feature of the session, or a widget that calls one.
    if (!_renewal.running()) _renewal = Component::run(RenewSession());
}

// Waits a frame so that the caller has returned before its objects go. After that there is no
// further wait, so no frame sees a session that is half replaced.
eng::Routine MobileUIManager::RenewSession() {
    co_await eng::nextFrame();
    // If another screen was shown in the meantime, the session is in use again and stays.
    if (Screen() != ScreenState::Login) co_return;
    // Keeps hold of the dialog across the close, so that it can be destroyed at once and not
    // outlive the features its widgets may call.
    const eng::Ref<eng::Object> dialog = Modals().Active();
    Modals().CloseActiveModal();
    eng::destroyNow(dialog);
    // Routines and widgets use the features, so they end first.
    eng::destroyNow(&_sessionRoutines->object());
    Screens().RemoveSessionScreens();
    // The handlers call `Features()`, which must not be reached between the reset below and the
    // new session.
    _subscriptions.clear();
    _session->Features.reset();
    BeginSession();
    // The battle controller and the game systems live outside the session, so what they remember
    // of the last player is cleared by hand.
    if (LumivexBattleController* battle = LumivexBattleController::Instance()) battle->ForgetChoices();
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) EndVipTrial(*systems);
    Screens().BuildSessionScreens();
    HookEvents();
    Features().Bridge.EnsureOnlineServiceEventsBound();
}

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
LoginScreen& MobileUIManager::Login() { return _shell->Login; }
LobbyState& MobileUIManager::Lobby() { return _session->Lobby; }
RoomState& MobileUIManager::Rooms() { return _session->Rooms; }
// Valid only once the features are completely built: a feature's constructor must not call this,
// since the optional is still empty then.
UiFeatures& MobileUIManager::Features() { return *_session->Features; }

// The first manager wins. A later one destroys its own object, and its `destroyedNow` leaves the
// pointer alone because that points to the other.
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

// The flag is set before the work, so a repeated or nested call returns at once.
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
    // Comes after the first safe area fit and the building of the screens, so a refit can't reach
    // `RefitScreen` before there are screens.
    HookEvents();
    LumivexSettings::Instance().ApplyAll();
    Season().ApplyStoredState();
    Screens().ShowScreen(ScreenState::Login);
    if (eng::playing()) Login().TryPollBrowserPreAuth();
}

// Called once only, so the battle controller has to exist by then; unlike the events, these links
// aren't made again later.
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
    // Asks the current instance and captures nothing, so the answer is simply false once the
    // manager is gone.
    outside.IsWorkshopPreviewActive = [] {
        return instance && instance->Features().Lobby.Stage().IsInEnhanceWorkshopPreview();
    };
}

// Clearing first keeps one handler per event however often this is called. A manager that doesn't
// exist yet is skipped and gets its handlers on a later call.
void MobileUIManager::HookEvents() {
    _subscriptions.clear();
    const auto hook = [this](auto& event, auto handler) {
        _subscriptions.push_back(event.subscribe(handler));
    };
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        hook(systems->OnSystemsChanged, [this] { Features().Lobby.HandleSystemsChanged(); });
        hook(systems->CardRemovedAtIndex, [this](int index) { Features().Cards.HandleCardRemoved(index); });
    }
    // The battle's toasts name other players.
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        hook(battle->Events().OnSupplyPickupToast,
             [](const std::string& text) { ShowToast(eng::literal(text)); });
    if (LumivexNetworkManager* network = LumivexNetworkManager::Instance())
        hook(network->Events().OnRoomListUpdated, [this] { Features().Bridge.HandleRoomListUpdated(); });
    hook(SafeArea().Refitted, [this] { RefitScreen(); });
    Features().Hud.HookEvents();
}

void MobileUIManager::RefitScreen() {
    if (Screen() == ScreenState::CharSelect) Features().CharSelect.Choice().ApplyCharSelectShowroomFraming();
    if (Screen() == ScreenState::Lobby) Features().Lobby.Stage().Refit();
}

// Uses unscaled time, so toasts, popups and the queue keep their pace when game time is slowed or
// stopped. The safe area goes first so that the later steps work with this frame's layout.
void MobileUIManager::lateUpdate() {
    const float dt = eng::unscaledDeltaTime();
    SafeArea().UpdateSafeAreaIfChanged(false);
    FrameRate().Measure(dt);
    FrameRate().StepBattleQuality(dt, Screen() == ScreenState::Battle);
    Toasts().Step(dt);
    Result().Step(dt);
    // Stands outside the switch because the queue and the bridge go on whichever screen is shown.
    Features().Arena.Queue.UpdateMatchmakingQueueTick(dt);
    Features().Bridge.Step();
    switch (Screen()) {
    case ScreenState::Login:
        Login().Step(dt);
        break;
    case ScreenState::CharSelect:
        break;
    case ScreenState::Lobby:
        Features().Lobby.Step(dt);
        break;
    case ScreenState::Battle:
        Features().Hud.UpdateBattleHudLive(dt);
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
