#pragma once

#include "engine/object.h"
#include "engine/task.h"
#include "ui/shell/screen_state.h"

#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace lumivex {

class FrameRateWatch; // shell/frame_rate_watch.h
class LoadingOverlay; // shell/loading_overlay.h
class LoginScreen;    // screens/login_screen.h
class ModalShell;     // shell/modal_shell.h
class ResultPopup;    // shell/result_popup.h
class RootCanvas;     // shell/root_canvas.h
class SafeAreaFit;    // shell/safe_area_fit.h
class ScreenSwitch;   // shell/screen_switch.h
class SeasonalTheme;  // shell/seasonal_theme.h
class ToastStack;     // shell/toast_stack.h
struct LobbyState;    // lobby/lobby_state.h
struct RoomState;     // rooms/room_state.h
struct UiFeatures;    // features.h

/// The interface. It owns the shell, which lasts as long as the game, and the session, which lasts as long as
/// a sign-in: the features of all screens but the login, their shared state, and the routines that they run.
/// So nothing that a feature remembers reaches the next account, and nothing has to be reset.
///
/// This header offers what every feature may use and does not change when one is added: a feature is a member
/// of `UiFeatures`, and other folders reach it through `routes/`. The order of the start-up is in
/// `InitializeUiSystem`, of a frame in `lateUpdate`, of a screen switch in `ScreenSwitch::ShowScreen`.
class MobileUIManager final : public eng::Component {
public:
    /// After the camera has moved: name plates sit where it sees them.
    static constexpr int lateUpdateOrder = 10;

    MobileUIManager();
    ~MobileUIManager() override;

    /// None before the start and after the end of the game.
    static MobileUIManager* Instance();

    /// Builds everything once and shows the login screen; the first frame does it by itself.
    void InitializeUiSystem();
    /// Resubscribes to the events of all managers that exist by now.
    void HookEvents();

    /// Call when the player is back at the login screen. The next frame begins with a new session.
    void EndSession();
    /// Starts a routine that ends with the session. Those of `Component::run` go on to the end of the game.
    template <class Work> eng::RoutineHandle run(Work&& work) {
        return _sessionRoutines->run(std::forward<Work>(work));
    }
    /// For what is only handed a component to run its routines on.
    eng::Component& SessionRoutines() { return *_sessionRoutines; }

    /// The screen that is shown.
    ScreenState Screen() const;

    RootCanvas& Root();
    SafeAreaFit& SafeArea();
    ScreenSwitch& Screens();
    ToastStack& Toasts();
    LoadingOverlay& Loading();
    ModalShell& Modals();
    SeasonalTheme& Season();
    FrameRateWatch& FrameRate();
    ResultPopup& Result();
    LobbyState& Lobby();
    RoomState& Rooms();
    LoginScreen& Login();
    /// For the ordered calls, the routes, staging hooks and tests; not for features.
    UiFeatures& Features();

    void wake() override;
    void start() override;
    void lateUpdate() override;
    void destroyedNow() override;

private:
    struct Shell;
    struct Session;
    void BeginSession();
    eng::Routine RenewSession();
    void LinkBattle();
    void RefitScreen();

    std::unique_ptr<Shell> _shell;
    std::unique_ptr<Session> _session;
    eng::Ref<eng::Component> _sessionRoutines;
    eng::RoutineHandle _renewal;
    std::vector<eng::Subscription> _subscriptions;
    bool _initialized = false;
};

// What nearly everybody calls. Without an interface nothing happens.

/// A short message at the top of the screen. Names and lines of other players go through `eng::literal`
/// first.
void ShowToast(std::string_view message);
void ShowScreen(ScreenState state);
void CloseActiveModal();

} // namespace lumivex
