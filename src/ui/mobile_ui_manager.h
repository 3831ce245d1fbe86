#pragma once

#include "engine/object.h"
#include "ui/shell/screen_state.h"

#include <functional>
#include <memory>
#include <string_view>
#include <typeindex>
#include <vector>

namespace lumivex {

class FrameRateWatch; // shell/frame_rate_watch.h: the frame rate, and less quality in a battle that is too
                      // slow
class LoadingOverlay; // shell/loading_overlay.h: the picture that covers the loading of a map
class ModalShell;     // shell/modal_shell.h: the one open dialog
class OnlineLink;     // shell/online_link.h: what the interface asks of the cloud service
class ResultPopup;    // shell/result_popup.h: the workshop's result
class RootCanvas;     // shell/root_canvas.h: the canvas with its safe area and full-bleed layers
class SafeAreaFit;    // shell/safe_area_fit.h: fits everything to the device
class ScreenSwitch;   // shell/screen_switch.h: login, character select, lobby, battle
class ToastStack;     // shell/toast_stack.h: short messages
struct RoomState;     // rooms/room_state.h: the rooms, parties and the queue that the player is in

/// When a feature steps within the interface's frame.
enum class TickStep {
    Queue,  ///< the search for a match
    Screen, ///< what the current screen shows live
    Season  ///< snow
};

/// The interface. It owns the shell and every feature of the screens, and steps them in a fixed order.
///
/// A feature is a class of its own. `AddUiFeatures` (features.cpp) makes them all before anything is built;
/// in its constructor a feature registers what it builds, steps, and does when screens change. Other features
/// reach it by its type: `ui.Find<ShopTab>()`.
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
    /// Subscribes anew to the events of all managers that exist by now.
    void HookEvents();
    /// Once, when all screens and overlays stand and before one is shown.
    eng::Event<> Built{"Built"};

    RootCanvas& Root() { return *_root; }
    SafeAreaFit& SafeArea() { return *_safeArea; }
    ScreenSwitch& Screens() { return *_screens; }
    ToastStack& Toasts() { return *_toasts; }
    LoadingOverlay& Loading() { return *_loading; }
    ModalShell& Modals() { return *_modals; }
    FrameRateWatch& FrameRate() { return *_frameRate; }
    ResultPopup& Result() { return *_result; }
    RoomState& Rooms() { return *_rooms; }

    /// The cloud service, or none while there is no way to it.
    OnlineLink* Online() const { return _online; }
    void SetOnline(OnlineLink* link) { _online = link; }

    /// A feature lives as long as the interface; the last one added ends first.
    template <class F, class... Args> F& Add(Args&&... args) {
        auto made = std::make_shared<F>(std::forward<Args>(args)...);
        _features.emplace_back(typeid(F), made);
        return *made;
    }
    /// None where it isn't built.
    template <class F> F* Find() const {
        for (const auto& [type, feature] : _features) {
            if (type == typeid(F)) return static_cast<F*>(feature.get());
        }
        return nullptr;
    }

    /// Every frame, with unscaled seconds; within a step in order of adding.
    void OnTick(TickStep step, std::function<void(float)> run);
    /// Called by `HookEvents`; it subscribes to one event, or gives none while its manager doesn't exist.
    void OnHook(std::function<eng::Subscription()> subscribe);

    void wake() override;
    void start() override;
    void lateUpdate() override;
    void destroyedNow() override;

private:
    std::unique_ptr<RootCanvas> _root;
    std::unique_ptr<SafeAreaFit> _safeArea;
    std::unique_ptr<ToastStack> _toasts;
    std::unique_ptr<RoomState> _rooms;
    std::unique_ptr<ModalShell> _modals;
    std::unique_ptr<ScreenSwitch> _screens;
    std::unique_ptr<LoadingOverlay> _loading;
    std::unique_ptr<FrameRateWatch> _frameRate;
    std::unique_ptr<ResultPopup> _result;
    OnlineLink* _online = nullptr;
    bool _initialized = false;

    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> _features;
    std::vector<std::pair<TickStep, std::function<void(float)>>> _ticks;
    std::vector<std::function<eng::Subscription()>> _hooks;
    std::vector<eng::Subscription> _subscriptions;
};

/// All features of the screens, in the order in which they are built.
void AddUiFeatures(MobileUIManager& ui);

// What nearly everybody calls. Without an interface nothing happens.

/// A short message at the top of the screen. Names and lines of other players go through `eng::literal`
/// first.
void ShowToast(std::string_view message);
void ShowScreen(ScreenState state);
void CloseActiveModal();

} // namespace lumivex
